// A bubble above the place that the player has just touched: a description, or what a box holds.
#pragma once

#include "game/ui/model/ui_object.h"

#include <vector>

struct ItemStruct;

// One of each kind is open at a time, until it is closed.
struct UIFloatingTips : UIObject {
  static std::shared_ptr<UIFloatingTips> Show(std::string_view text);
  static void OpenAtFinger(Node bubble); // any on the layer of tips, whose size is known

  void Bind() override;
  void OnAwake(std::string_view text);

protected:
  Ref<UIText> m_text;

private:
  static inline std::weak_ptr<UIFloatingTips> Inst;
};

struct UIFloatingTipsRewards : UIObject {
  static std::shared_ptr<UIFloatingTipsRewards> Show(const std::vector<ItemStruct>& drops);

  void Bind() override;
  void OnAwake(const std::vector<ItemStruct>& drops);

private:
  static inline std::weak_ptr<UIFloatingTipsRewards> Inst;

  Ref<UIElement> m_grid;
};
