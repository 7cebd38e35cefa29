// A bubble above the place that the player has just touched: a description, or what a box holds.
#pragma once

#include "game/ui/model/list_fill.h"
#include "game/ui/model/popup_window.h"

#include <vector>

struct ItemStruct;

// One of each kind is open at a time, until it is closed.
struct UIFloatingTips : PopupWindow {
  static std::shared_ptr<UIFloatingTips> Show(std::string_view text);
  static void OpenAtFinger(Node bubble); // any on the layer of tips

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
