// One more star is taken out of the sky: the hero now, and with it.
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
  std::shared_ptr<UICost> m_pieces, m_item;
};
