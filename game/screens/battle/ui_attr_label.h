// Rows for lists of attributes: UIAttrLabel shows a name and a value, UIAttrLabelDesc a sentence.
#pragma once

#include "game/ui/model/ui_object.h"

enum class EAttrLabelStyle : int { Normal, Gun };

struct UIAttrLabel : UIObject {
  static std::shared_ptr<UIAttrLabel> Create(Node parent, std::string_view title, std::string_view desc,
                                             engine::Handler<> onClick = {},
                                             EAttrLabelStyle style = EAttrLabelStyle::Normal);

  void Bind() override;
  void OnAwake(std::string_view title, std::string_view desc, const engine::Handler<>& onClick);

private:
  Ref<UIText> m_name, m_desc;
  Ref<UIButton> m_btn;
};
struct UIAttrLabel2 : UIAttrLabel {}; // the same row, but with its own template, which is used for guns

struct UIAttrLabelDesc : UIObject {
  static std::shared_ptr<UIAttrLabelDesc> Create(Node parent, std::string_view desc, engine::Handler<> onClick = {});

  void Bind() override;
  void OnAwake(std::string_view desc, const engine::Handler<>& onClick);

private:
  Ref<UIText> m_name;
  Ref<UIButton> m_btn;
};
