/*
 * Holds what the challenge panels share: texts, lock state, reward icons and rank, plus the path
 * from the start button into a battle. Bind connects the buttons and stores those that Refresh
 * needs, so it has to run first. Refresh can then be repeated whenever the player's data changes.
 * Subclasses supply texts, the choice of hero and the actual start through virtual methods.
 * TriesPanel::Start ties these together: check, choose hero, choose gun, Enter.
 */
#include "game/screens/activities/challenge_panel.h"

#include "engine/base/text.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/module.h"
#include "game/meta/progression/challenge_system.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/sdk.h"
#include "game/screens/activities/ui_buy_count.h"
#include "game/screens/activities/ui_help.h"
#include "game/screens/city/ui_change_gun.h"
#include "game/screens/city/ui_change_hero.h"
#include "game/shell/busy_guard.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/shell/x_platform.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/refresh_trigger.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_reward_icon.h"
#include "game/ui/widgets/ui_reward_panel.h"
#include "game/ui/widgets/ui_tips.h"

using namespace engine;

// The switch has no default case, so a compiler that checks enums can report a new challenge type
// without a module. None ends at the last return.
EModule ChallengePanel::ModuleOf(EChallengeType type) {
  switch (type) {
  case EChallengeType::Gold: return EModule::GoldChallenge;
  case EChallengeType::Book: return EModule::BookChallenge;
  case EChallengeType::Slime: return EModule::SlimeChallenge;
  case EChallengeType::Expedition: return EModule::Expedition;
  case EChallengeType::Daily: return EModule::DailyChallenge;
  case EChallengeType::Endless: return EModule::Endless;
  case EChallengeType::None: break;
  }
  return EModule::None;
}

std::string ChallengePanel::NameOf(EChallengeType type) {
  // The module's number is also the id of its row in the items table. Without a row the name is
  // empty.
  const ItemsDeploy* row = ItemsDeploy::GetDeploy(static_cast<int>(ModuleOf(type)));
  return row ? row->GetName() : "";
}

void ChallengePanel::Bind() {
  findButton("BtnInfo")->clicks.add([this] {
    std::string text;
    // Puts a blank line between rules, but none before the first: "A" and "B" become "A\n\nB". The
    // text is built on each tap, so it follows what Rules() returns at that moment.
    for (const std::string_view rule : Rules()) text += (text.empty() ? "" : "\n\n") + G::R(rule);
    UIHelp::Show(text);
  });
}

void ChallengePanel::Refresh() {
  findText("Title/txt")->setText(Title());
  findObject("Lock")->SetActive(!IsUnlocked());
  if (!IsUnlocked()) findText("Lock/Text")->setText(UIHelper::GetModuleUnlockDesc(ModuleOf(Type)));
}

// A module counts as unlocked when the player owns at least one of it as an item.
bool ChallengePanel::IsUnlocked() const { return ItemsSystem::hasEnoughItem(ModuleOf(Type), 1); }

// `board` is taken by value, because the coroutine still needs it after the caller's argument may
// be gone.
Task<> ChallengePanel::RefreshRank(std::string board) {
  for (const char* part : {"Rank/MyRank", "Rank/BtnOk"}) findObject(part)->SetActive(XPlatform::isMobile());
  if (!XPlatform::isMobile()) co_return; // no leaderboards on this platform
  findText("Rank/MyRank")->setText(G::R("暂无排名"));
  findButton("Rank/BtnOk")->setText(G::R("排行榜"));
  const auto myRank = co_await Lobby::Sdk::GetMyRankInfo(board);
  // The placeholder set above stays if there is no answer or the rank is "/". The panel may have
  // been closed during the request, hence the check of `disposed`.
  if (myRank && myRank->rank != "/" && !disposed)
    findText("Rank/MyRank")->setText(formatText(G::R("我的排名:{0}"), myRank->rank));
}

void ChallengePanel::ShowRewardIcons(std::string_view path, const std::vector<ItemStruct>& items, bool showCounts) {
  // One list holds the icons of every path, so a call replaces the icons of the previous call,
  // even if that one used another path.
  for (const auto& icon : m_rewardIcons) icon->close();
  m_rewardIcons.clear();
  for (const ItemStruct& item : items) {
    const auto icon =
        UIRewardIcon::Create(findObject(path)->node, item, {}, showCounts ? UIRewardIcon::Plain : UIRewardIcon::Small);
    // An item for which no icon could be created is left out; the others still appear.
    if (!icon) continue;
    if (!showCounts) icon->HideCount();
    m_rewardIcons.push_back(icon);
  }
}

void ChallengePanel::ShowRewards(const RpcResult& result, std::string_view operation) {
  // 1 means success. Other codes go to the log, and no reward window opens.
  if (result.Ret != 1) return Dbg::LogError(formatText("ChallengeSystem.{0} error:{1}", operation, result.Ret));
  UIRewardPanel::Show(result.Rewards);
}

// ---- attempts

void TriesPanel::Bind() {
  ChallengePanel::Bind();
  m_btnStart = findButton("Btns/BtnGoOn");
  m_btnStartRed = findObject("Btns/BtnGoOn/RedPoint");
  m_btnStart->clicks.add([this] { return Start(); });
  findButton("Count/BtnBuy")->clicks.add([this] { BuyAttempt(); });
}

void TriesPanel::Refresh() {
  ChallengePanel::Refresh();
  m_btnStart->setText(G::R("开始"));
  RefreshTodayCount();
}

// Separate from Refresh, so that a bought attempt can update the count without touching the rest.
// With 0 left, the red dot disappears and the start button is disabled.
void TriesPanel::RefreshTodayCount() {
  const int left = AttemptsLeft();
  findText("Count/Name")->setText(formatText(G::R(CountText()), left));
  m_btnStartRed->SetActive(left > 0);
  m_btnStart->SetEnable(left > 0);
}

int TriesPanel::AttemptsLeft() const { return ChallengeSystem::GetTodayLeftCount(Type); }

// Refuses a locked challenge silently and shows a tip only for used-up attempts. The attempts are
// counted again here, because the button's state dates from the last refresh.
bool TriesPanel::CheckStart() const {
  if (!IsUnlocked()) return false;
  if (AttemptsLeft() > 0) return true;
  UITips::Show(RefreshTrigger::UsedUpText(G::R("今日次数已经用完")));
  return false;
}

Task<int> TriesPanel::ChooseHero() { return UIChangeHero::Show(ChallengeSystem::GetHeroId(Type), true); }

Task<> TriesPanel::Start() {
  // The guard lives until the coroutine ends, so a second tap during the hero or gun dialog does
  // nothing. It is tested before CheckStart, which keeps such a tap from showing a tip.
  const BusyGuard guard(m_busy);
  if (!guard || !CheckStart()) co_return;
  const int hero = co_await ChooseHero();
  const int gun = co_await UIChangeGun::Show(ChallengeSystem::GetGunId(Type), true);
  if (const int ret = Enter(hero, gun); ret != 1)
    Dbg::LogError(formatText("{0}: starting the challenge failed, ret:{1} (expected 1)", enumName(Type), ret));
}

void TriesPanel::BuyAttempt() {
  if (!IsUnlocked()) return;
  // The purchase may finish after this panel has gone. The weak pointer covers a destroyed panel,
  // `disposed` one that is closed but still referenced.
  UIBuyCount::Show(Type, [this, weak = weak_from_this()] {
    if (const auto panel = weak.lock(); panel && !panel->disposed) RefreshTodayCount();
  });
}
