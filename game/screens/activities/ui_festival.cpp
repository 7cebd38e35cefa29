/*
 * Shows the festival's reward track and its daily tasks on two tabs. OnAwake draws the header,
 * starts the asynchronous filling of the track, sets up the task list and then registers for
 * events. From then on OnUpdate advances the countdowns once a second and closes the window when
 * the festival is over. Purchases and claims go to FestivalSystem, and the event handlers redraw
 * the affected parts. Those handlers can run before the track is complete, so they must cope with
 * missing rows and a missing final box.
 */
#include "game/screens/activities/ui_festival.h"

#include "engine/base/text.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/module.h"
#include "game/meta/data/package_tables.h"
#include "game/meta/shop/festival_system.h"
#include "game/meta/shop/purchase_system.h"
#include "game/screens/city/city_modules.h"
#include "game/screens/shop/ui_open_box.h"
#include "game/shell/time_utils.h"
#include "game/shell/ui_sound.h"
#include "game/shell/x_platform.h"
#include "game/ui/formats/ui_color_helper.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_image.h"
#include "game/ui/model/ui_screens.h"
#include "game/ui/model/ui_scroll_rect.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/motion/tween_helper.h"
#include "game/ui/widgets/ui_festival_item.h"
#include "game/ui/widgets/ui_reward_panel.h"
#include "game/ui/widgets/ui_tips.h"

#include <algorithm>

using namespace engine;

WINDOW(UIFestival, "UI/Lobby/UIFestival")
CITY_WINDOW(Festival, [] { UIFestival::Show(); })

namespace {

constexpr float kTimerInterval = 1, kEntranceTime = 0.2f, kBarAnimationTime = 0.4f, kScrollTime = 0.25f;
constexpr Ease kScrollEase{Curve::Quad, Side::In};

// Ties a paid column to its product and widgets. productId is a pointer to a member of
// FestivalDeploy, so the id is read from the current row when the price is needed.
struct PaidRewardColumn {
  EFestivalType type;
  std::string FestivalDeploy::*productId;
  const char *buttonPath, *titlePath;
};
constexpr PaidRewardColumn kOffers[] = {
    {EFestivalType::Mid, &FestivalDeploy::mid_productId, "MidReward/BtnFund1", "MidReward/Bg/C/Title"},
    {EFestivalType::Plus, &FestivalDeploy::high_productId, "MidReward/BtnFund2", "MidReward/Bg/D/Title"}};

// True if the rewards of all three columns have been collected; a single open one makes it false.
bool isLevelClaimed(int level) {
  constexpr EFestivalType kColumns[] = {EFestivalType::Free, EFestivalType::Mid, EFestivalType::Plus};
  return std::ranges::all_of(kColumns, [=](EFestivalType type) { return FestivalSystem::CheckHasGet(level, type); });
}

} // namespace

// Outside the festival no window opens. FestivalEnd is sent instead, as OnUpdate does when the
// festival ends while the window is open.
void UIFestival::Show(int) {
  if (FestivalSystem::IsFestivalActive()) G::UIManager->ShowWindow<UIFestival>(UILayer::view);
  else GameEventCenter::Send(GameEvent::FestivalEnd);
}

void UIFestival::Bind() {
  m_timer = findText("TopBg/Timer/Text");
  m_taskTimer = findText("MidQuest/Next/Timer/Text");
  m_levelBar = findSlider("TopBg/lv");
  m_exp = findText("TopBg/lv/txt");
  m_level = findText("TopBg/lv/LevelBg/Text_Num");
  m_scroll = findScrollRect("MidReward/ScrollView");
  m_rewardGrid = findObject("MidReward/ScrollView/Viewport/Content");
  findButton("BtnClose")->clicks.add([this] { close(); });
  findButton("Top2/Tab1")->clicks.add([this] { ShowTab(false); });
  findButton("Top2/Tab2")->clicks.add([this] { ShowTab(true); });
  findButton("TopBg/BtnHero")->clicks.add([] { UIScreens::HeroInfo(HERO_ITEM_ID); });
  findButton("TopBg/GunIcon")->clicks.add([] { UIScreens::GunInfo(GUN_ITEM_ID); });
  findButton("MidReward/BtnClaimAll")->clicks.add([this] { ClaimAll(); });
  // The buttons aren't changed here. RefreshBtns swaps them for the "activated" titles when
  // OnFestivalRefreshed runs.
  for (const PaidRewardColumn& offer : kOffers)
    findButton(offer.buttonPath)->clicks.add([type = offer.type] { FestivalSystem::RpcPurchaseColumn(type); });
}

void UIFestival::OnAwake() {
  // Comes before the task list is filled, so that RefreshDaily further down reads tasks that are
  // up to date.
  FestivalSystem::TryRefreshTask();
  findText("TopBg/Title/txt")->setText(ItemsDeploy::NameOf(static_cast<int>(EModule::Festival)));
  findText("MidReward/Bg/B/Title/Txt")->setText(G::R("免费"));
  findButton("MidReward/BtnClaimAll")->setText(G::R("一键领取"));
  findButton("Top2/Tab1")->setText(G::R("奖励"));
  findButton("Top2/Tab2")->setText(G::R("今日任务"));
  for (const PaidRewardColumn& offer : kOffers)
    findText(formatText("{0}/Txt", offer.titlePath))->setText(G::R("已激活"));
  ShowTab(false);
  RefreshModels();
  // RefreshExp, reached through OnFestivalRefreshed, animates the bar from here to its real value.
  m_levelBar->set(0);
  OnFestivalRefreshed();
  // Not awaited: OnAwake goes on while the rows are being created.
  FillRewards();
  m_tasks.Init(findObject("MidQuest/ScrollView/Viewport/Content"),
               {.From = UITaskItem::EFromType::Festival,
                .Claim = FestivalSystem::RpcGetTaskReward,
                .Error = "FestivalSystem.RpcGetTaskReward error, ret:",
                .OnClaimed = [this](const std::vector<ItemStruct>& rewards) { OnTaskClaimed(rewards); }});
  // Needs the Init above, which gives the list its parent and its claim function.
  RefreshDaily();
  GameEventCenter::Add(GameEvent::RefreshRedTip, this, &UIFestival::OnRefreshRedTip);
  GameEventCenter::Add(GameEvent::FestivalRefrshed, this, &UIFestival::OnFestivalRefreshed);
  GameEventCenter::Add(GameEvent::FestivalTaskRefrshed, this, &UIFestival::RefreshDaily);
  UISound::Play(EUISound::OpenView);
}

void UIFestival::OnUpdate(float deltaTime) {
  // RefreshTimer resets the sum, so the rest of this method runs about once a second and not in
  // each frame.
  if ((m_updateTimer += deltaTime) < kTimerInterval) return;
  RefreshTimer();
  if (!m_refreshTrigger.Fired(FestivalSystem::GetEndTime())) return;
  // The trigger is also given the festival's end time. If the festival is still active when it
  // fires, just the tasks are renewed. Otherwise the window closes first and FestivalEnd follows.
  if (FestivalSystem::IsFestivalActive()) return FestivalSystem::TryRefreshTask();
  close();
  GameEventCenter::Send(GameEvent::FestivalEnd);
}

void UIFestival::RefreshTimer() {
  m_updateTimer = 0;
  const int64_t now = TimeUtils::GetTimeStampSec();
  // After the end the difference is negative, such as -5, and is shown as 0.
  m_timer->setText(TimeUtils::GetLeftDay3(std::max<int64_t>(FestivalSystem::GetEndTime() - now, 0)));
  m_taskTimer->setText(TimeUtils::FormatTime(TimeUtils::GetDayEnd() - now, "HH:mm:ss"));
}

// Both tab contents stay in the window and are merely shown or hidden, so switching tabs loads
// nothing.
void UIFestival::ShowTab(bool showTasks) {
  findObject("MidReward")->SetActive(!showTasks);
  findObject("MidQuest")->SetActive(showTasks);
  for (const auto& [tab, chosen] : {std::pair{"Top2/Tab1", !showTasks}, {"Top2/Tab2", showTasks}}) {
    findObject(formatText("{0}/On", tab))->SetActive(chosen);
    findButton(tab)->setTextColor(UIColorHelper::ColorByName(chosen ? "night" : "cream"));
  }
}

void UIFestival::RefreshModels() {
  UIHelper::SetItemIcon(findImage("TopBg/GunIcon"), ItemsDeploy::GetDeploy(GUN_ITEM_ID));
  const Node hero = UIHelper::CreateHeroModel(HERO_ITEM_ID, findRect("TopBg/modelSlot"));
  // The final position must be read before the shift. The model starts 3 units to the right and
  // moves back, and the Back curve overshoots a little before it settles.
  const vec2 position = hero.anchoredPosition();
  hero.setAnchoredPosition(position + vec2(3, 0));
  TweenHelper::DoAnchorPos(hero, position, kEntranceTime, {.ease = {Curve::Back, Side::Out}});
}

// ---- reward track

Task<> UIFestival::FillRewards() {
  std::vector<int> levels;
  for (const FestivalRewardDeploy* row : FestivalRewardDeploy::GetDeployList()) levels.push_back(row->id);
  const auto make = [this](int level) { return UIFestivalItem::Create(m_rewardGrid->node, level); };
  // If the filling doesn't complete, there is neither a box nor scrolling.
  if (!co_await m_icons.Fill(m_rewardGrid, std::move(levels), make, {.animatedCount = 0})) co_return;
  // Created after the rows, so it is the last entry of the grid. ScrollToNew needs it as a target.
  m_boxPanel = UIFestivalBox::Create(m_rewardGrid->node);
  co_await frames(2); // until the layout has placed the rows
  // The window may have been closed during the two frames.
  if (!disposed) ScrollToNew();
}

// Scrolls to the first level with a reward to claim, or else to the first one whose rewards are not all claimed. The
// level before it stays visible.
void UIFestival::ScrollToNew() {
  const auto rows = m_icons.Entries<UIFestivalItem>();
  // 0 means that there is no reward to claim at the moment, and the loop below then looks for the
  // first unfinished level. With 30 rows that are all claimed it stops at 31, which is past the
  // last row and leads to the final box.
  std::size_t targetLevel = FestivalSystem::GetNextCanRewardLevel();
  if (targetLevel == 0)
    for (targetLevel = 1; targetLevel <= rows.size() && isLevelClaimed(static_cast<int>(targetLevel));) ++targetLevel;
  if (targetLevel > rows.size())
    m_scroll->ScrollToTargetElement(m_boxPanel->root->node, true, kEntranceTime, kScrollEase);
  else if (targetLevel > 1)
    m_scroll->ScrollToTargetElement(rows[targetLevel - 2]->root->node, true, kScrollTime, kScrollEase);
}

void UIFestival::OnRefreshRedTip(EModule module) {
  if (module != EModule::Festival) return;
  RefreshRedDots();
  RefreshExp();
}

// Redraws everything that depends on the festival's progress or purchases, except the tasks, which
// have an event of their own.
void UIFestival::OnFestivalRefreshed() {
  OnRefreshRedTip(EModule::Festival);
  RefreshBtns();
  RefreshTimer();
  for (const auto& row : m_icons.Entries<UIFestivalItem>()) row->Refresh();
  // Still null during OnAwake and while FillRewards is working.
  if (m_boxPanel) m_boxPanel->Refresh();
}

void UIFestival::RefreshRedDots() {
  const bool hasReward = FestivalSystem::CheckRewardRedTips();
  findObject("Top2/Tab1/RedPoint")->SetActive(hasReward);
  findObject("MidReward/BtnClaimAll/RedPoint")->SetActive(hasReward);
  findObject("Top2/Tab2/RedPoint")->SetActive(FestivalSystem::CheckTaskRedTips());
}

// At the maximum level there is no next goal, so the bar is full and the numbers are empty. Below
// it the label shows the level being worked towards: at level 4 it says 5.
void UIFestival::RefreshExp() {
  const bool isMaxLevel = FestivalSystem::IsMaxLevel();
  const FestivalSystem::Progress progress = FestivalSystem::GetCurrExpProgress();
  TweenHelper::DoSlider(m_levelBar, isMaxLevel ? 1 : progress.fraction(), kBarAnimationTime);
  m_exp->setText(isMaxLevel ? "" : formatText("{0}/{1}", progress.curr, progress.toNextNeed));
  m_level->setText(toText(FestivalSystem::GetCurrLevel() + (isMaxLevel ? 0 : 1)));
}

// Each paid column shows either its button or its "activated" title, never both.
void UIFestival::RefreshBtns() {
  const FestivalDeploy& festival = FestivalDeploy::GetDeploy();
  for (const PaidRewardColumn& offer : kOffers) {
    const bool purchased = FestivalSystem::CheckPurchased(offer.type);
    findObject(offer.titlePath)->SetActive(purchased);
    findObject(offer.buttonPath)->SetActive(!purchased);
    if (purchased) continue;
    // On platforms without a store, GetPrice returns "free". That would look as if the column were open already, so the
    // button says "unlock".
    const bool hasStorePrices = XPlatform::isMobile();
    findButton(offer.buttonPath)
        ->setText(hasStorePrices ? PurchaseSystem::GetPrice(festival.*offer.productId) : G::R("解锁"));
  }
}

// One press collects either the level rewards or the final box. The box is tried after the level
// request returned something other than 1, so with both available it takes a second press.
void UIFestival::ClaimAll() {
  if (const RpcResult levels = FestivalSystem::RpcGetAllReward(); levels.Ret == 1) {
    UIRewardPanel::Show(levels.Rewards);
    return;
  }
  if (!FestivalSystem::CheckCanOpenFinalBox()) return UITips::Show(G::R("没有奖励可以领取"));
  const RpcResult box = FestivalSystem::RpcOpenFinalBox();
  if (box.Ret == 1) UIOpenBox::Show(box.Rewards, FestivalDeploy::GetDeploy().boxOpenEffect);
}

// ---- daily tasks

void UIFestival::RefreshDaily() { m_tasks.Update(FestivalSystem::GetTaskList()); }

// Just the first reward flies to the level bar. The bar itself moves when RefreshExp runs on the
// next RefreshRedTip event.
void UIFestival::OnTaskClaimed(const std::vector<ItemStruct>& rewards) {
  if (!rewards.empty()) UIAniHelper::PlayItemFly(rewards.front(), m_levelBar->node.worldPosition());
}
