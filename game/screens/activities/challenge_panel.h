// A stall of the night fair: one challenge, with its name, its rules and the way into the battle. While its module is
// closed so is its shutter, which takes every tap.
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

  virtual void Refresh(); // all of it, from the record
  virtual bool NeedRedTip() const { return false; }

  void Bind() override;

protected:
  explicit ChallengePanel(EChallengeType type) : Type(type) {}

  virtual std::vector<std::string_view> Rules() const { return {}; } // ids of their texts
  virtual std::string Title() const { return NameOf(Type); }
  bool IsOpen() const;
  Task<> RefreshRank(std::string board);
  void AddIcons(std::string_view path, const std::vector<ItemStruct>& items, bool counted = true);
  static void ShowRewards(const RpcResult& result, std::string_view operation);

  const EChallengeType Type;
  bool m_busy = false; // the player is choosing

private:
  std::vector<std::shared_ptr<UIObject>> m_rewardIcons;
};

// One with a number of attempts a day.
struct TriesPanel : ChallengePanel {
  void Refresh() override;
  virtual void RefreshTodayCount();

  void Bind() override;

protected:
  using ChallengePanel::ChallengePanel;

  virtual std::string_view CountText() const { return "今日剩余次数:{0}"; }
  virtual bool CheckStart() const; // tells the player why not
  virtual Task<int> ChooseHero();
  virtual int Enter(int heroItemId, int gunItemId) = 0; // 1: the battle comes
  int LeftCount() const;

private:
  Task<> Start();
  void BuyCount();

  Ref<UIButton> m_btnStart;
  Ref<UIElement> m_btnStartRed;
};
