// Endless mode: starts a new run or continues the saved one.
#pragma once

#include "game/screens/activities/challenge_panel.h"

struct UIPanelChallengeEndless : ChallengePanel {
  UIPanelChallengeEndless() : ChallengePanel(EChallengeType::Endless) {}

  void Refresh() override;

  void Bind() override;

private:
  std::vector<std::string_view> Rules() const override;
  Task<> OnClickStart();
  Task<> OnClickContinue();
};
