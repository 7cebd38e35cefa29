// Challenge window: three tabs with two challenges each.
#pragma once

#include "game/screens/activities/challenge_panel.h"
#include "game/ui/model/refresh_trigger.h"

#include <array>

enum class EModule : int;
struct UITabBottom;

// The two challenge panels of a tab. They slide in when the tab is opened.
struct ChallengePage : UIObject {
  void OnSwitchOn();
  void OnSwitchOff();
  void Refresh();
  bool NeedRedTip() const;

protected:
  void SetPanels(std::shared_ptr<ChallengePanel> first, std::shared_ptr<ChallengePanel> second);

private:
  struct Card {
    std::shared_ptr<ChallengePanel> panel;
    engine::vec2 position; // position after the slide, restored if the slide is stopped early
  };
  std::array<Card, 2> m_cards;
};

struct UIChallengeSurvivor : ChallengePage {
  void Bind() override;
};
struct UIChallengeDaily : ChallengePage {
  void Bind() override;
};
struct UIChallengeFarm : ChallengePage {
  void Bind() override;
};

struct UIChallenge : UIObject {
  enum class ETabType : int { None, Survivor, Daily, Farm };
  static void Show(ETabType tab);
  static void ShowAgain(EChallengeType played); // opens the tab of the challenge that was just played

  void Bind() override;
  void OnAwake(ETabType tab);
  void OnUpdate(float deltaTime) override;

private:
  struct Tab {
    ETabType type{};
    std::shared_ptr<UITabBottom> button;
    std::shared_ptr<ChallengePage> page;
  };
  void ChangePanel(ETabType tab);
  void RefreshRedTips();
  void OnRefreshRedTip(EModule module);

  std::array<Tab, 3> m_tabs;
  ETabType m_curTab = ETabType::None;
  RefreshTrigger m_refreshTrigger;
};
