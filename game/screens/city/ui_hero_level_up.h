// Evening study: a hero learns, level by level.
#pragma once

#include "game/ui/model/popup_window.h"

struct UICost;

struct UIHeroLevelUp : PopupWindow {
  static void Show(int heroItemId);

  void Bind() override;
  void OnAwake(int heroItemId);

private:
  void Refresh();
  void ShowPerks(int level);
  void LevelUp();
  Task<> ResetLevel();

  int m_heroItemId = 0;
  bool m_busy = false;
  Ref<UIButton> m_btnOk, m_btnReset;
  std::shared_ptr<UICost> m_costA, m_costB;
  std::vector<std::shared_ptr<UIObject>> m_perks;
};
