// Expedition: battles that get harder with each victory and make the chosen hero tired.
#pragma once

#include "game/screens/activities/challenge_panel.h"

struct UIHeroIcon;

struct UIPanelChallengeExpedition : TriesPanel {
  UIPanelChallengeExpedition() : TriesPanel(EChallengeType::Expedition) {}

  void Refresh() override;
  bool NeedRedTip() const override;

  void Bind() override;

private:
  std::vector<std::string_view> Rules() const override;
  std::string Title() const override;
  std::string_view CountText() const override { return "剩余挑战次数:{0}"; }
  Task<int> ChooseHero() override; // returns the hero chosen on the panel
  int Enter(int heroItemId, int gunItemId) override;
  void RefreshHeroInfo();
  Task<> OnClickChangeHero();

  std::shared_ptr<UIHeroIcon> m_heroIcon;
};
