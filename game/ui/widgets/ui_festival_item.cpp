/*
 * Draws one level of the festival track and the box that follows the last level, and sends the
 * player's claims and purchases. Create opens a widget through the UI manager, Bind finds its
 * nodes, and OnAwake fills in the fixed parts before Refresh draws what depends on progress. No
 * progress is stored in the widgets: Refresh reads it anew from FestivalSystem, so it has to run
 * again after a change.
 */
#include "game/ui/widgets/ui_festival_item.h"

#include "engine/base/text.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/module.h"
#include "game/meta/data/package_tables.h"
#include "game/meta/shop/festival_system.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_screens.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_dialog.h"
#include "game/ui/widgets/ui_reward_panel.h"

using namespace engine;

WINDOW(UIFestivalItem, "UI/Comps/UIFestivalItem")
WINDOW(UIFestivalBox, "UI/Comps/UIFestivalBox")

namespace {
constexpr float kIconSize = 160; // width and height of a reward icon
} // namespace

std::shared_ptr<UIFestivalItem> UIFestivalItem::Create(Node parent, int level) {
  return G::UIManager->ShowWidget<UIFestivalItem>(parent, level);
}

void UIFestivalItem::Bind() {
  m_txtLevel = findText("LevelBg/Text_Num");
  m_notReached = findObject("LevelBg/Off");
  m_slider = findSlider("Slider");
  m_rewardGrid = findObject("RewardGrid");
  m_btnLine = findObject("Bg2");
  m_btnUnlock = findButton("Bg2/BtnUnlock");
  m_btnUnlock->clicks.add([this] { return OnClickBuy(); });
}

void UIFestivalItem::OnAwake(int level) {
  Id = level;
  m_txtLevel->setText(toText(level));
  m_btnUnlock->setText(G::R("解锁"));
  const FestivalRewardDeploy* row = FestivalRewardDeploy::GetDeploy(level);
  // A level without a table row gets its number and button text, but no icons and no Refresh.
  if (!row) return;
  for (const EFestivalType column : {EFestivalType::Free, EFestivalType::Mid, EFestivalType::Plus}) {
    const auto icon = UIRewardIcon::Create(m_rewardGrid->node, row->GetReward(column), {}, UIRewardIcon::Small);
    if (icon) icon->root->node.setSize({kIconSize, kIconSize});
    // Stored even if null: RefreshIcons and Claim turn the index in this list back into the
    // column, so skipping an entry would shift the later columns.
    m_rewardItems.push_back(icon);
  }
  Refresh();
}

void UIFestivalItem::Refresh() {
  const FestivalRewardDeploy *row = FestivalRewardDeploy::GetDeploy(Id),
                             *next = FestivalRewardDeploy::GetDeploy(Id + 1);
  m_notReached->SetActive(Id > FestivalSystem::GetCurrLevel());
  m_slider->SetActive(row && next);
  // The purchase is offered on the current level's row alone, and only if a next level exists and
  // this one has a price.
  m_btnLine->SetActive(next && Id == FestivalSystem::GetCurrLevel() && row && row->costDiamondPerExp > 0);
  // Share of the way from this level to the next. With needExp 100 here, 150 on the next level and
  // 120 exp, it is 20 / 50 = 0.4. The max keeps the divisor at 1 or more when two levels need the
  // same exp.
  if (row && next)
    m_slider->set(static_cast<float>(FestivalSystem::GetData().exp - row->needExp) /
                  static_cast<float>(std::max(next->needExp - row->needExp, 1)));
  RefreshIcons();
}

void UIFestivalItem::RefreshIcons() {
  for (std::size_t i = 0; i < m_rewardItems.size(); ++i) {
    const auto& icon = m_rewardItems[i];
    const auto column = static_cast<EFestivalType>(i);
    if (!icon) continue;
    const bool ready = FestivalSystem::CheckCanGet(Id, column);
    icon->SetRed(ready);
    icon->SetLock(!FestivalSystem::CheckPurchased(column));
    icon->SetGet(FestivalSystem::CheckHasGet(Id, column));
    // Set on each refresh, so that an icon loses its claim handler as soon as its reward can't be
    // claimed. The index is captured by value because the loop moves on.
    icon->SetOnClick(ready ? Handler<>([this, i] { Claim(static_cast<int>(i)); }) : Handler<>());
  }
}

void UIFestivalItem::Claim(int column) {
  const RpcResult result = FestivalSystem::RpcGetReward(static_cast<EFestivalType>(column), Id);
  // Only 1 means success. Any other code is logged and leaves the row as it was, without a reward
  // panel.
  if (result.Ret != 1) return Dbg::LogError(formatText("FestivalSystem.RpcGetReward error, ret:{0}", result.Ret));
  UIRewardPanel::Show(result.Rewards);
  Refresh();
}

Task<> UIFestivalItem::OnClickBuy() {
  // Uses the player's current level and not Id. Both are the same while the button shows, since
  // Refresh shows it only on the current level.
  const FestivalRewardDeploy* row = FestivalRewardDeploy::GetDeploy(FestivalSystem::GetCurrLevel());
  const ItemsDeploy* festival = ItemsDeploy::GetDeploy(static_cast<int>(EModule::Festival));
  if (!row) co_return;
  const FestivalSystem::Progress progress = FestivalSystem::GetCurrExpProgress();
  // Pays for the exp still missing: at 3 diamonds per exp with 20 of 50 collected, 3 * 30 = 90.
  const int price = row->costDiamondPerExp * (progress.toNextNeed - progress.curr);
  if (price <= 0) co_return; // this level can't be bought
  const std::string title = festival ? festival->GetName() : "";
  const std::string question = G::R("消耗钻石提升到下一等级?");
  // Nothing below runs unless the player confirms. The code after the wait uses no member of this
  // widget.
  if (!co_await UIDialogCost::Show(static_cast<int>(EValueType::Diamond), price, question, title)) co_return;
  if (const int ret = FestivalSystem::RpcDiamondBuyLevel(); ret != 1)
    Dbg::LogError(formatText("FestivalSystem.RpcDiamondBuyLevel error, ret:{0}", ret));
}

// ---- the box

std::shared_ptr<UIFestivalBox> UIFestivalBox::Create(Node parent) {
  return G::UIManager->ShowWidget<UIFestivalBox>(parent);
}

void UIFestivalBox::Bind() {
  m_slider = findSlider("Bg/Slider");
  m_sliderText = findText("Bg/Slider/Mask/txt");
  m_desc = findText("Bg/Desc");
  m_btnOpen = findButton("Bg/BtnClaim");
  m_btnOpenRed = findObject("Bg/BtnClaim/RedPoint");
  m_btnOpen->clicks.add([] {
    const RpcResult result = FestivalSystem::RpcOpenFinalBox();
    // UIScreens::OpenBox is a callback that can be unset, hence the test before the call.
    if (result.Ret == 1 && UIScreens::OpenBox)
      UIScreens::OpenBox(result.Rewards, FestivalDeploy::GetDeploy().boxOpenEffect);
  });
}

void UIFestivalBox::OnAwake() {
  m_btnOpen->setText(G::R("开启"));
  Refresh();
}

void UIFestivalBox::Refresh() {
  const int required = FestivalDeploy::GetDeploy().boxNeed, current = FestivalSystem::GetData().boxExp;
  // The number of rows in the reward table serves as the last level in this text.
  m_desc->setText(
      formatText(G::R("当等级达到{0}后,每获得{1}点经验就可以开启一次宝箱, 有几率获得英雄卡片, 枪械图纸以及芯片"),
                 FestivalRewardDeploy::GetTable().Count(), required));
  // A requirement of 0 gives an empty bar instead of a division by zero. With 150 of 500 the bar
  // stands at 0.3 and the text reads 150/500.
  m_slider->set(required > 0 ? static_cast<float>(current) / static_cast<float>(required) : 0);
  m_sliderText->setText(formatText("{0}/{1}", current, required));
  const bool ready = FestivalSystem::CheckCanOpenFinalBox();
  m_btnOpen->SetEnable(ready);
  m_btnOpenRed->SetActive(ready);
}
