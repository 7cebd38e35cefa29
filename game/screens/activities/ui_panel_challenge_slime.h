// Slime hunt: kill as many slimes as possible in 2.5 minutes. Each one gives a token for the slime shop.
#pragma once

#include "game/screens/activities/challenge_panel.h"

struct ItemChangeData;

struct UIPanelChallengeSlime : TriesPanel {
  UIPanelChallengeSlime() : TriesPanel(EChallengeType::Slime) {}

  void Refresh() override;
  void RefreshTodayCount() override;
  bool NeedRedTip() const override;

  void Bind() override;

private:
  std::vector<std::string_view> Rules() const override;
  int Enter(int heroItemId, int gunItemId) override;
  void RefreshCurrency();
  void OnItemChange(const ItemChangeData& data);
  Task<> Sweep();
};
