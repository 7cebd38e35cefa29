// Upgrade window for a hero's stars: compares the hero before and after the upgrade.
#pragma once

#include "game/ui/model/popup_window.h"

struct UICost;

struct UIHeroStarUp : PopupWindow {
  static void Show(int heroItemId);

  void Bind() override;
  void OnAwake(int heroItemId);

private:
  void ShowNextStar(int star);
  void ShowTopStar();
  void StarUp();

  int m_heroItemId = 0;
  Ref<UIButton> m_btnStar;
  std::shared_ptr<UICost> m_pieceCost, m_itemCost;
};
