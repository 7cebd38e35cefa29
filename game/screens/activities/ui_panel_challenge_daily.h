// Daily challenge: three bosses with a reward box each, and rules that change every day.
#pragma once

#include "game/screens/activities/challenge_panel.h"

struct DailyChallengeBoxDeploy;

struct UIPanelChallengeDaily : TriesPanel {
  UIPanelChallengeDaily() : TriesPanel(EChallengeType::Daily) {}

  void Refresh() override;
  bool NeedRedTip() const override;

  void Bind() override;

private:
  std::vector<std::string_view> Rules() const override;
  bool CheckStart() const override;
  int Enter(int heroItemId, int gunItemId) override;
  // Shows the rules of the day.
  void RefreshWords();
  void RefreshBox();
  void OpenBox(const DailyChallengeBoxDeploy& box);
  Task<> OnClickRefresh(); // sells new rules for the day

  std::vector<std::shared_ptr<UIObject>> m_wordIcons, m_boxIcons; // rules of the day, and reward boxes
};

// A reward box: locked, ready to open, or claimed.
struct UIDailyBox : UIObject {
  static std::shared_ptr<UIDailyBox> Create(Node parent, const std::string& boxIcon, const std::string& name,
                                            const engine::Handler<>& onClick);

  void SetRed(bool on); // shows the red dot: the box can be opened
  void SetGet(bool on); // shows the label "claimed"

  void Bind() override {}
  void OnAwake(const std::string& boxIcon, const std::string& name, const engine::Handler<>& onClick);
};
