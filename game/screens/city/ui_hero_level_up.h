// Upgrades a hero, one level at a time, or resets him to level 1.
#pragma once

#include "engine/scene/tween.h"
#include "game/ui/model/popup_window.h"

struct UICost;

struct UIHeroLevelUp : PopupWindow {
  static void Show(int heroItemId);

  void Bind() override;
  void OnAwake(int heroItemId);

private:
  void Refresh();
  void ShowPerks(int level); // the skills that the hero gets at certain levels
  void LevelUp();
  void Celebrate(float atkBefore);
  Task<> ResetLevel();

  int m_heroItemId = 0;
  float m_atk = 0; // total attack, as displayed
  Node m_model;
  engine::Tween m_jumpTween, m_countTween;
  bool m_busy = false;
  Ref<UIButton> m_btnOk, m_btnReset;
  std::shared_ptr<UICost> m_firstCost, m_secondCost;
  std::vector<std::shared_ptr<UIObject>> m_perks;
};
