/*
 * Holds the table of buttons that lead from the fight page to other screens, and the rules for
 * showing, naming and opening them. The table is built once, but its checks and countdowns are
 * function pointers, so each call gives the current state. All() joins the configured buttons with
 * plain menu buttons for the remaining registered windows. IsShown, Label and Open use an entry's
 * own field if it is set and otherwise fall back on the module's item or window.
 */
#include "game/screens/city/btn_module_data.h"

#include "game/meta/data/items_tables.h"
#include "game/meta/data/module.h"
#include "game/meta/progression/achievement_system.h"
#include "game/meta/progression/bag_system.h"
#include "game/meta/progression/challenge_system.h"
#include "game/meta/progression/comment_system.h"
#include "game/meta/progression/daily_roulette_system.h"
#include "game/meta/progression/daily_task_system.h"
#include "game/meta/progression/ios_reward_system.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/monster_library_system.h"
#include "game/meta/progression/newbee_task_system.h"
#include "game/meta/progression/patrol_system.h"
#include "game/meta/progression/sign_system.h"
#include "game/meta/progression/stage_system.h"
#include "game/meta/shop/festival_system.h"
#include "game/meta/shop/first_recharge_pkg_system.h"
#include "game/meta/shop/fund_system.h"
#include "game/meta/shop/package_system.h"
#include "game/meta/shop/passport_system.h"
#include "game/meta/shop/vip_system.h"
#include "game/screens/city/city_modules.h"
#include "game/shell/time_utils.h"
#include "game/ui/widgets/ui_tips.h"

#include <algorithm>

namespace {

// A module counts as owned if the player has at least one of the item with the same id.
bool owns(EModule module) { return ItemsSystem::hasEnoughItem(module, 1); }

bool ownsAnyChallenge() {
  constexpr EModule kAll[] = {EModule::Challenge,      EModule::Endless,    EModule::DailyChallenge,
                              EModule::SlimeChallenge, EModule::Expedition, EModule::GoldChallenge,
                              EModule::BookChallenge};
  // One owned mode is enough to show the button, which opens the common Challenge window whichever
  // mode it is.
  return std::ranges::any_of(kAll, owns);
}
void openChallenges() {
  CityModules::OpenWindow(EModule::Challenge);
  GameEventCenter::Send(GameEvent::OnClickChallenge);
}

// Opening an offer clears its red dot.
void openFirstRecharge() {
  CityModules::OpenWindow(EModule::FirstRechargePkg);
  // Set before the event is sent, so that a listener that checks the red dot again can already see
  // the change.
  FirstRechargePkgSystem::ClickedFirstRecharge = true;
  GameEventCenter::Send(GameEvent::RefreshRedTip, EModule::FirstRechargePkg);
}
void openPackages() {
  CityModules::OpenWindow(EModule::LimitPackage);
  // The same order as in openFirstRecharge: first the flag, then the event.
  PackageSystem::Clicked = true;
  GameEventCenter::Send(GameEvent::RefreshRedTip, EModule::LimitPackage);
}
std::string packageCountdown() {
  int64_t end = 0;
  // Counts down to the end of the package that lasts longest. With packages ending in 600 and 3600
  // seconds, it shows 3600 seconds. Without packages `end` stays 0, the difference is negative and
  // the countdown is hidden.
  for (const auto& package : PackageSystem::GetPackageList()) end = std::max(end, package->endTm);
  const int64_t left = end - TimeUtils::GetTimeStampSec();
  return left > 0 ? TimeUtils::FormatTime(left, "HH:mm:ss") : "";
}

std::string festivalCountdown() {
  const int64_t left = FestivalSystem::GetEndTime() - TimeUtils::GetTimeStampSec();
  // From the moment of the end on, the text is empty, which hides the countdown.
  return left > 0 ? TimeUtils::GetLeftDay2(left) : "";
}

bool showsRatingButton() {
  // All three conditions must hold: the setting and the flag are both off, and the end time is
  // still ahead.
  return !G::Cfg.commentImm && !CommentSystem::ImmShowCommentFlag &&
         CommentSystem::GetEndTime() > TimeUtils::GetTimeStampSec();
}
std::string ratingCountdown() {
  // Leaves early if there is nothing to count, so the code below runs only while the data is
  // active.
  if (CommentSystem::ImmShowCommentFlag || !CommentSystem::GetData().active) return "";
  const int64_t left = CommentSystem::GetEndTime() - TimeUtils::GetTimeStampSec();
  if (left >= 0) return TimeUtils::FormatTime(left, "HH:mm:ss");
  // This function does more than format a text: the first call after the end time also switches
  // the rating offer off.
  CommentSystem::DisActive();
  return "";
}

std::vector<BtnModuleData> configuredButtons() {
  using enum EModule;
  using enum EModuleBtnSlot;
  // The order of entries is the display order. Fields must be named in the order in which
  // BtnModuleData declares them, and a lambda can't capture anything, because the fields are plain
  // function pointers. Without showCheck a button depends on ownership alone. Vip is listed twice
  // with opposite checks: on the right it offers membership to those without it, and in the menu
  // it leads members to their rewards, so the two are not shown together.
  return {
      {.module = Challenge,
       .slot = MidRight,
       .showCheck = ownsAnyChallenge,
       .redCheck = ChallengeSystem::NeedRedTipsAll,
       .onClick = openChallenges},
      {.module = HardMode,
       .slot = MidLeft,
       .showCheck = [] { return owns(HardMode) || owns(EvilMode); },
       .redCheck = StageSystem::HasGetRewardRed,
       .Name = "选择难度",
       .ManualIcon = true},
      {.module = IosFirstRwd,
       .slot = Left,
       .showCheck = IosRewardSystem::CheckOpen,
       .redCheck = IosRewardSystem::NeedRedTips,
       .Name = "首发庆典",
       .CheckSync = true},
      {.module = Patrol, .slot = Left, .redCheck = PatrolSystem::NeedRedTips, .CheckSync = true},
      {.module = DailyTask, .slot = Left, .redCheck = DailyTaskSystem::NeedRedTips, .CheckSync = true},
      {.module = NewbeeTask,
       .slot = Left,
       .showCheck = [] { return owns(NewbeeTask) && NewbeeTaskSystem::CheckValid(); },
       .redCheck = NewbeeTaskSystem::NeedRedTips,
       .CheckSync = true},
      {.module = Vip,
       .slot = Right,
       .showCheck = [] { return owns(Vip) && !VipSystem::InVip(); },
       .CheckSync = true}, // the purchase starts 30 days of membership, measured by the server time
      {.module = Passport,
       .slot = Right,
       .showCheck = PassportSystem::CheckOpen,
       .redCheck = PassportSystem::NeedRedTips,
       .CheckSync = true},
      {.module = Fund, .slot = Right, .redCheck = FundSystem::NeedRedTips},
      {.module = FirstRechargePkg,
       .slot = Right,
       .showCheck = [] { return owns(FirstRechargePkg) && FirstRechargePkgSystem::CheckFirstRecharge(); },
       .redCheck = FirstRechargePkgSystem::NeedRedTips,
       .onClick = openFirstRecharge},
      {.module = LimitPackage,
       .slot = Right,
       .showCheck = [] { return owns(LimitPackage) && !PackageSystem::GetPackageList().empty(); },
       .redCheck = PackageSystem::NeedRedTips,
       .onTimer = packageCountdown,
       .onClick = openPackages},
      {.module = Festival,
       .slot = Left,
       .showCheck = FestivalSystem::CheckShow,
       .redCheck = FestivalSystem::NeedRedTips,
       .onTimer = festivalCountdown,
       .CheckSync = true,
       .UseBg2 = true},
      {.module = Comment, .slot = Left, .showCheck = showsRatingButton, .onTimer = ratingCountdown},

      {.module = Vip,
       .slot = Extra,
       .showCheck = VipSystem::InVip,
       .redCheck = VipSystem::NeedRedTips,
       .Name = "VIP奖励",
       .CheckSync = true},
      {.module = Bag, .slot = Extra, .redCheck = BagSystem::NeedRedTips},
      {.module = Achievement, .slot = Extra, .redCheck = AchievementSystem::NeedRedTips},
      {.module = Sign, .slot = Extra, .redCheck = SignSystem::NeedRedTips, .CheckSync = true},
      {.module = Roulette, .slot = Extra, .redCheck = DailyRouletteSystem::NeedRedTips, .CheckSync = true},
      {.module = SkillLibrary, .slot = Extra},
      {.module = MonsterLibrary, .slot = Extra, .redCheck = MonsterLibrarySystem::NeedRedTips},
      {.module = Setting, .slot = Extra, .showCheck = [] { return true; }},
  };
}

// Adds a menu button for each registered window that has no button yet.
std::vector<BtnModuleData> withMenuButtons(std::vector<BtnModuleData> all) {
  // The search covers all slots, so a window that already has a button on the page gets no second
  // one in the menu. An added entry has only its module and slot: it appears if the module is
  // owned, takes its name from the item, has no red dot and opens the registered window.
  for (const EModule module : CityModules::Windows())
    if (std::ranges::find(all, module, &BtnModuleData::module) == all.end())
      all.push_back({.module = module, .slot = EModuleBtnSlot::Extra});
  return all;
}

} // namespace

const std::vector<BtnModuleData>& BtnModuleData::All() {
  // Built at the first call and never changed, so references to its entries stay valid. A window
  // registered after that call gets no automatic button, so the registrations must run first.
  static const std::vector<BtnModuleData> all = withMenuButtons(configuredButtons());
  return all;
}

// A showCheck replaces the ownership test and does not add to it. An entry that needs both, such
// as NewbeeTask, calls owns itself.
bool BtnModuleData::IsShown() const { return showCheck ? showCheck() : owns(module); }

std::string BtnModuleData::Label() const {
  // Name is a text id and goes through G::R. Without it the item's name is used, or an empty text
  // if the module has no row in the items table.
  if (!Name.empty()) return G::R(Name);
  const ItemsDeploy* item = ItemsDeploy::GetDeploy(static_cast<int>(module));
  return item ? item->GetName() : "";
}

bool BtnModuleData::Open() const {
  // Checked before onClick, so the rule also holds for entries with their own click handler.
  if (CheckSync && !TimeUtils::HAS_SERVER_SYNC) {
    UITips::Show(G::R("请联网后重试"));
    return false;
  }
  // The result only says that opening was not refused. If no window is registered, OpenWindow logs
  // an error and Open still returns true.
  onClick ? onClick() : CityModules::OpenWindow(module);
  return true;
}
