// Fight page: the player selects a mission, a hero and a gun, and starts the battle.
#pragma once

#include "game/screens/city/ui_fight_base.h"

#include <array>
#include <memory>
#include <vector>

struct UIGunIcon;
struct UIHeroIcon;
struct UIMainStageIcon;
struct UIMissionWord;
struct UIScrollRect;
enum class EDifficult : int;

struct UIFight : UIFightBase {
  // Returns the index of the mission to show first: one with an unclaimed reward, or else the one played last (with
  // `preferNewest`: the newest one). -1 if there are no missions.
  int GetAutoSelectIndex(bool preferNewest);
  void DelaySwitchTo(bool animated, bool preferNewest); // scrolls to the mission that GetAutoSelectIndex returns
  void DelaySwitchToIdx(bool animated, int index);
  void DelaySwitchToSweep(bool animated); // scrolls to the newest mission that can be swept
  bool EnterSelectedMission();            // returns false if no battle starts

  void onSwitch(bool isOn, const std::any& param) override;
  void Bind() override;
  void OnAwake();

protected:
  void OnItemChange(const ItemChangeData& data) override;

private:
  EDifficult CurDiff() const;

  void RefreshStageIcons();
  std::shared_ptr<UIMainStageIcon> SelectedStage() const; // null if the selected mission is locked
  Task<> DoSwitchTo(bool animated, int index);
  void SetStageVisible(int index, bool visible);
  void OnSelected();
  void OnDragged();
  void HideMissionControls();
  static void PopIn(Node control);
  void RefreshArrows();
  void RefreshWords(int missionItemId); // shows the special rules of the mission

  // A sweep collects the rewards of a passed mission without a battle.
  void RefreshSweep();
  void RefreshSweepTips(); // shows a hint if another mission can be swept
  void RefreshSweepRed();  // updates the red dots and the price of sweeps
  void RefreshPowerText(); // shows the player's stamina

  void RefreshCurrSelected(); // updates the icons of the selected hero and gun
  Task<> ChangeHero();
  Task<> ChangeGun();
  Task<> ClaimFirstReward();
  void OnDifficultChange();

  Ref<UIButton> m_btnStart, m_btnGetFirstReward, m_btnRematch, m_btnLeft, m_btnRight;
  // m_sweepTips: a hint that opens another mission, which can be swept; m_wordRoot: the special rules
  Node m_sweepRoot, m_sweepTips, m_wordRoot;
  std::array<Node, 8> m_missionControls; // all nodes that belong to the selected mission

  std::shared_ptr<UIHeroIcon> m_curHeroIcon;
  std::shared_ptr<UIGunIcon> m_curGunIcon;
  Ref<UIButton> m_btnChangeGun, m_btnChangeHero;

  // Scrolls through the missions.
  Ref<UIScrollRect> m_stateScroll;
  Node m_gridStage;
  std::vector<std::shared_ptr<UIMainStageIcon>> m_stageItems;
  int m_unlockedCount = 0; // number of unlocked missions in `m_stageItems`; a locked one may follow
  // Special rules of the selected mission.
  std::vector<std::shared_ptr<UIMissionWord>> m_lstWord;

  Ref<UIButton> m_btnSweep;
  Ref<UIElement> m_btnSweepRed, m_sweepTipsRed;
  Ref<UIText> m_txtPower, m_btnSweepCost;
  bool m_wasShown = false, m_busy = false;
};
