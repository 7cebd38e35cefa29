// Slime shop: sells items for the tokens earned in the slime hunt.
#pragma once

#include "game/ui/model/list_fill.h"
#include "game/ui/model/popup_window.h"

struct HuntingSlimeShopDeploy;

struct UISlimeShop : PopupWindow {
  static void Show();

  void OnAwake();

private:
  void RefreshTokensAndPrices();

  ListFill m_list;
};

// An item for sale. A tap buys it; a tap on its icon shows details.
struct UISlimeShopIcon : UIObject {
  static std::shared_ptr<UISlimeShopIcon> Create(Node parent, int rowId);

  void RefreshPrice();

  void Bind() override;
  void OnAwake(int rowId);

private:
  void Buy();

  int m_dpId = 0; // row of HuntingSlimeShopDeploy
};
