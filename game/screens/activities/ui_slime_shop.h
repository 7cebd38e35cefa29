// The king changes proofs of dead slimes into useful things.
#pragma once

#include "game/ui/model/list_fill.h"
#include "game/ui/model/popup_window.h"

struct HuntingSlimeShopDeploy;

struct UISlimeShop : PopupWindow {
  static void Show();

  void OnAwake();

private:
  void OnBuySlimeShop();

  ListFill m_list;
};

// One of his wares: a tap buys it, one on its icon tells more about it.
struct UISlimeShopIcon : UIObject {
  static std::shared_ptr<UISlimeShopIcon> Create(Node parent, int dpId);

  void RefreshPrice();

  void Bind() override;
  void OnAwake(int dpId);

private:
  void Buy();

  int m_dpId = 0;
};
