// Base classes for the panels of the challenge window. Each panel shows the name, rules, rewards and start button of
// one challenge. While the challenge is locked, an overlay takes all taps.
#pragma once

#include "game/meta/data/enums.h"
#include "game/shell/mission_param.h"
#include "game/ui/model/ui_object.h"

#include <initializer_list>

enum class EModule : int;
struct ItemStruct;
struct RpcResult;

struct ChallengePanel : UIObject {
  static EModule ModuleOf(EChallengeType type);
  static std::string NameOf(EChallengeType type);

  virtual void Refresh();                           // updates everything from the player's data
  virtual bool NeedRedTip() const { return false; } // whether the challenge's tab shows a red dot

  void Bind() override;

protected:
  explicit ChallengePanel(EChallengeType type) : Type(type) {}

  virtual std::vector<std::string_view> Rules() const { return {}; } // text ids, shown by the info button
  virtual std::string Title() const { return NameOf(Type); }
  bool IsUnlocked() const;
  Task<> RefreshRank(std::string board);
  void ShowRewardIcons(std::string_view path, const std::vector<ItemStruct>& items, bool showCounts = true);
  static void ShowRewards(const RpcResult& result, std::string_view operation);

  const EChallengeType Type;
  bool m_busy = false; // a dialog or an ad of this panel is open

private:
  std::vector<std::shared_ptr<UIObject>> m_rewardIcons;
};

// The panel of a challenge with a limited number of attempts per day.
struct TriesPanel : ChallengePanel {
  void Refresh() override;
  virtual void RefreshTodayCount();

  void Bind() override;

protected:
  using ChallengePanel::ChallengePanel;

  // Returns the text id for the number of attempts left.
  virtual std::string_view CountText() const { return "今日剩余次数:{0}"; }
  virtual bool CheckStart() const; // shows the reason if the challenge can't start
  virtual Task<int> ChooseHero();
  virtual int Enter(int heroItemId, int gunItemId) = 0; // returns 1 if the battle starts
  int AttemptsLeft() const;

private:
  Task<> Start();
  void BuyAttempt();

  Ref<UIButton> m_btnStart;
  Ref<UIElement> m_btnStartRed; // red dot while attempts are left
};
