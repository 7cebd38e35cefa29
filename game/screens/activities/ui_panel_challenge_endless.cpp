/*
 * Shows the best result, the ranking and the possible rewards of endless mode, and starts or
 * continues a run. Whether a saved run exists decides the layout of the buttons and whether a new
 * start needs a confirmation. Both buttons lead through coroutines that wait for the hero and gun
 * choices before they call EndlessSystem; they share m_busy, so one cannot begin while the other
 * is waiting.
 */
#include "game/screens/activities/ui_panel_challenge_endless.h"

#include "engine/base/text.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/progression/endless_system.h"
#include "game/meta/progression/sdk.h"
#include "game/screens/city/ui_change_gun.h"
#include "game/screens/city/ui_change_hero.h"
#include "game/shell/busy_guard.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/shell/time_utils.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_dialog.h"

#include <algorithm>

using namespace engine;

namespace {

// widths of the start button, alone and next to the continue button
constexpr float kWideButtonWidth = 628, kNarrowButtonWidth = 300;

// A stored battle alone is not enough: curr counts from 1, so at 1 no mission has been passed and
// there is nothing to continue.
bool hasSavedRun() {
  const EndlessStruct& data = EndlessSystem::GetData();
  return data.mid && data.curr > 1;
}

// The pickers return item ids, while the characters of a battle are listed by table id, so the id
// is translated through the hero's item row. An unknown hero or a missing battle gives false.
bool isHeroInRun(int heroItemId) {
  const ItemsDeploy* hero = ItemsDeploy::GetDeploy(heroItemId);
  const FightStruct* fight = EndlessSystem::GetData().mid.get();
  return hero && fight && std::ranges::count(fight->ChrList, hero->tableId, &FightChrData::ChrId) > 0;
}

} // namespace

std::vector<std::string_view> UIPanelChallengeEndless::Rules() const {
  return {
      "1.无限生存模式，敌人强度将随着生存时间不断提升。",
      "2.每生存5分钟可选择继续挑战或主动中断；若选择中断，下次可从当前进度继续游戏。",
      "3."
      "每生存1分钟可获得1个随机英雄碎片；总生存时间超过50分钟后，每分钟奖励提升至2个；超过100分钟后，每分钟奖励提升至3"
      "个。",
      "4.该模式无挑战次数与体力限制，可无限次进入挑战。",
      "5.每生存5分钟可选择是否更换为新英雄；若更换，新英雄将加入战斗，原英雄会作为随从一同作战。"};
}

void UIPanelChallengeEndless::Bind() {
  ChallengePanel::Bind();
  findButton("Btns/BtnOk")->clicks.add([this] { return OnClickStart(); });
  findButton("Btns/BtnGoOn")->clicks.add([this] { return OnClickContinue(); });
  findButton("Rank/BtnOk")->clicks.add([] { return Lobby::Sdk::OpenRank(EndlessSystem::GetRankName()); });
}

void UIPanelChallengeEndless::Refresh() {
  ChallengePanel::Refresh();
  const EndlessStruct& data = EndlessSystem::GetData();
  findText("Rank/MyBest")->setText(formatText(G::R("最佳成绩:{0}"), TimeUtils::FormatTime(data.bestSec, "mm:ss")));
  RefreshRank(EndlessSystem::GetRankName());

  findText("RewardTitle")->setText(G::R("可能获得奖励"));
  // One piece of each hero serves as a sample of what may drop; the count of 1 is not a promised
  // amount.
  std::vector<ItemStruct> pieces;
  for (const ItemsDeploy* piece : ItemsDeploy::GetListByCategory(EItemCategory::HeroDebris))
    pieces.push_back({.itemId = piece->id, .ct = 1});
  ShowRewardIcons("Scroll View/Viewport/Rewards", pieces, false);

  const Ref<UIButton> start = findButton("Btns/BtnOk");
  start->setText(hasSavedRun() ? G::R("从头开始") : G::R("开始"));
  // The start button gives up width to make room for the continue button: 300 with a saved run,
  // 628 without.
  start->node.setSize({hasSavedRun() ? kNarrowButtonWidth : kWideButtonWidth, start->node.height()});
  findObject("Btns/BtnOk/Alone")->SetActive(!hasSavedRun());
  findButton("Btns/BtnGoOn")->SetActive(hasSavedRun());
  findText("Btns/BtnGoOn/Text")->setText(G::R("继续"));
  // The mission in progress does not count: with curr at 4, three full missions have been
  // survived.
  const int survivedSeconds = (data.curr - 1) * EndlessSystem::PerMissionSec;
  findText("Btns/BtnGoOn/Desc")
      ->setText(formatText(G::R("从{0}继续游戏"), TimeUtils::FormatTime(survivedSeconds, "mm:ss")));
}

Task<> UIPanelChallengeEndless::OnClickStart() {
  const BusyGuard guard(m_busy);
  if (!guard || !IsUnlocked()) co_return;
  // Without a saved run there is nothing to lose, so the question is skipped. Refusing ends here,
  // before the pickers open and before EnterEndless is called.
  if (hasSavedRun() && !co_await UIDialog::Show(G::R("是否放弃当前进度从头开始?"))) co_return;
  const int hero = co_await UIChangeHero::Show(EndlessSystem::GetCurHero(), true);
  const int gun = co_await UIChangeGun::Show(EndlessSystem::GetCurGun(), true);
  if (const int ret = EndlessSystem::EnterEndless(hero, gun); ret != 1)
    Dbg::LogError(formatText("EndlessSystem.EnterEndless error, ret:{0}", ret));
}

Task<> UIPanelChallengeEndless::OnClickContinue() {
  const BusyGuard guard(m_busy);
  if (!guard || !IsUnlocked()) co_return;
  const int hero = co_await UIChangeHero::Show(EndlessSystem::GetCurHero(), true, false, true);
  int gun = 0; // 0: the hero keeps the gun he has in the run
  // A hero who already fights in the run skips the gun picker, and the 0 is passed on. A hero new
  // to the run needs a gun first.
  if (!isHeroInRun(hero)) gun = co_await UIChangeGun::Show(EndlessSystem::GetCurGun(), true, true);
  if (const int ret = EndlessSystem::ContinueEndless(hero, gun); ret != 1)
    Dbg::LogError(formatText("EndlessSystem.ContinueEndless error, ret:{0}", ret));
}
