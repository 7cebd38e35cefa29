// A bubble above the last touch position, with a text or the possible contents of a box.
#pragma once

#include "game/ui/model/list_fill.h"
#include "game/ui/model/popup_window.h"

#include <vector>

struct ItemStruct;

// Opening a bubble closes the previous one of its class.
struct UIFloatingTips : PopupWindow {
  static std::shared_ptr<UIFloatingTips> Show(std::string_view text);
  static void OpenAtFinger(Node bubble); // works for any node on the layer `tips`

  void OnShown() override { OpenAtFinger(root->node); }

  void Bind() override;
  void OnAwake(std::string_view text);

protected:
  Ref<UIText> m_text;

private:
  static inline std::weak_ptr<UIFloatingTips> Inst;
};

struct UIFloatingTipsRewards : PopupWindow {
  static std::shared_ptr<UIFloatingTipsRewards> Show(const std::vector<ItemStruct>& drops);

  void Bind() override;
  void OnAwake(const std::vector<ItemStruct>& drops);
  void OnShown() override { UIFloatingTips::OpenAtFinger(root->node); }

private:
  static inline std::weak_ptr<UIFloatingTipsRewards> Inst;

  Ref<UIElement> m_grid;
  ListFill m_list;
};
