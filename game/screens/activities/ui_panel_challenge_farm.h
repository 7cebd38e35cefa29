// Gold and book farms: levels of rising difficulty. The rewards of a passed level can be claimed again without a battle
// (a sweep).
#pragma once

#include "game/screens/activities/challenge_panel.h"

struct UIPanelChallengeFarm : TriesPanel {
  void Refresh() override;
  void RefreshTodayCount() override;

  void Bind() override;

protected:
  using TriesPanel::TriesPanel;

private:
  virtual std::vector<ItemStruct> Rewards() const = 0; // for winning the current level
  int Enter(int heroItemId, int gunItemId) override;
  void Sweep();
};

struct UIPanelChallengeFarmBook : UIPanelChallengeFarm {
  UIPanelChallengeFarmBook() : UIPanelChallengeFarm(EChallengeType::Book) {}
  bool NeedRedTip() const override;

private:
  std::vector<ItemStruct> Rewards() const override;
};

struct UIPanelChallengeFarmGold : UIPanelChallengeFarm {
  UIPanelChallengeFarmGold() : UIPanelChallengeFarm(EChallengeType::Gold) {}
  bool NeedRedTip() const override;

private:
  std::vector<ItemStruct> Rewards() const override;
};
