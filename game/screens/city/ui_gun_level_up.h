// Upgrades a gun, one level at a time.
#pragma once

#include "engine/scene/tween.h"
#include "game/ui/model/popup_window.h"

struct UICost;

struct UIGunLevelUp : PopupWindow {
  static void Show(int gunItemId);

  void Bind() override;
  void OnAwake(int gunItemId);

private:
  void Refresh();
  void LevelUp();

  int m_gunItemId = 0;
  engine::Tween m_countTween;
  Ref<UIButton> m_btnOk;
  std::shared_ptr<UICost> m_pieceCost, m_itemCost;
};
