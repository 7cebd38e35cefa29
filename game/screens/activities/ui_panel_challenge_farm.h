// The farms of gold and of books: level after level, and a passed one can be swept.
#pragma once

#include "game/screens/activities/challenge_panel.h"

struct UIPanelChallengeFarm : TriesPanel {
  void Refresh() override;
  void RefreshTodayCount() override;

  void Bind() override;

protected:
  using TriesPanel::TriesPanel;

private:
  virtual std::vector<ItemStruct> Rewards() const = 0; // of a victory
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
