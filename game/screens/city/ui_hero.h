// Hero page: lists all heroes and shows the selected one.
#pragma once

#include "game/screens/city/ui_card_page.h"

struct UIHeroValues;
struct UIUnlockInfo;

struct UIHero : UICardPage {
  UIHero();

  bool NeedRedTip() override;
  void SelectHero(int heroItemId, bool bForce = false);

  void Bind() override;
  void OnAwake();

private:
  int SelectedForMissions() const override;
  // Gives the base class the same path as a click on a card, so both go through the checks in
  // SelectHero.
  void Select(int itemId, bool force) override { SelectHero(itemId, force); }
  void RefreshList() override;
  void RefreshIconsReds() override;
  Task<RpcResult> Purchase(int itemId) override;
  // This and RefreshSkillIcons work on m_curItemId, so a hero must be selected first.
  void RefreshUpgradeButtons();
  void RefreshSkillIcons();
  void ShowAttackDetails() const;

  Ref<UIElement> m_heroList;
  Ref<UIButton> m_btnStarUp, m_btnLevelUp;
  std::shared_ptr<UIHeroValues> m_values;
  std::shared_ptr<UIUnlockInfo> m_unlockInfo;
  // Icons for the 3-star and 5-star skills, closed and created anew whenever a hero is shown.
  std::vector<std::shared_ptr<UIObject>> m_skillIcons;
};
