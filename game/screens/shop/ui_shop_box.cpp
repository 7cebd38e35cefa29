/*
 * Shows one box with its contents and odds and opens it for keys, diamonds or an ad. OnAwake fills
 * the fixed parts once and then calls Refresh, which sets everything that changes: guarantee,
 * prices and ad button. The three buttons end in the same request, and OnOpened shows its rewards
 * and refreshes the widget. While the opening for an ad cools down, OnUpdate redraws only the ad
 * button.
 */
#include "game/screens/shop/ui_shop_box.h"

#include "engine/base/maths.h"
#include "engine/base/text.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/shop_tables.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/shop/ad_system.h"
#include "game/meta/shop/shop_system.h"
#include "game/screens/shop/ui_open_box.h"
#include "game/shell/busy_guard.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/shell/time_utils.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/refresh_trigger.h"
#include "game/ui/model/ui_image.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_button_ad.h"
#include "game/ui/widgets/ui_rarity_bg.h"
#include "game/ui/widgets/ui_tips.h"

using namespace engine;

WINDOW(UIShopBox, "UI/Comps/UIShopBox")
WINDOW(UIShopOdds, "UI/Comps/UIShopOdds")

namespace {

constexpr float kTimerInterval = 0.5f;
constexpr int kChipBox = 3;           // id of the chip box. Its description lists odds by rarity instead of items.
constexpr int kOddsPerRow = 6;        // items in a row of odds
constexpr float kOddsRowHeight = 138; // height of a row of odds
constexpr int kDiamond = static_cast<int>(EValueType::Diamond);

} // namespace

void UIShopOdds::OnAwake(const ShopBoxRewardDeploy* row, float chance) {
  const ItemsDeploy* item = ItemsDeploy::GetDeploy(row->rewardId);
  if (!item) return;
  // Grades below 1 are drawn with the background of rarity 1.
  findRarityBg("Rarity")->SetRarity(std::max(item->grade, 1));
  UIHelper::SetItemIcon(findImage("Icon"), item);
  findText("Count")->setText(row->rewardCount > 1 ? UIHelper::doTransNumTo_K_M(row->rewardCount) : "");
  // A chance of 0.01234 becomes 12.34, is rounded to 12 and divided to 1.2 percent.
  findText("Chance")->setText(
      // one decimal place, to distinguish the small odds of rare items
      UIHelper::withPercentSign(UIHelper::formatFloat(roundEven(chance * 1000) / 10)));
}

std::shared_ptr<UIShopBox> UIShopBox::Create(Node parent, int boxId) {
  return G::UIManager->ShowWidget<UIShopBox>(parent, boxId);
}

void UIShopBox::Bind() {
  m_guaranteeText = findText("Baodi");
  m_btnOpenOne = findButton("Btn1");
  m_btnOpenTen = findButton("Btn10");
  m_btnAd = findButton("BtnAd");
  m_btnAd->node.getOrAdd<UIButtonAd>();
  m_btnAd->clicks.add([this] { return OpenForAd(); });
  m_btnOpenOne->clicks.add([this] {
    // The cost is read at the tap, because m_boxId is not set yet during Bind and the currency can
    // change between keys and diamonds.
    const ShopSystem::BoxCost cost = ShopSystem::GetShopBoxCost(m_boxId);
    Open(cost.itemId, cost.count, false);
  });
  // Ten openings are paid in diamonds, even if a single one currently costs keys.
  m_btnOpenTen->clicks.add([this] { Open(kDiamond, ShopBoxDeploy::GetDeploy(m_boxId)->costDiamond10, true); });
}

void UIShopBox::OnAwake(int boxId) {
  m_boxId = boxId;
  const ShopBoxDeploy* row = ShopBoxDeploy::GetDeploy(boxId);
  if (!row) return;
  findText("Title")->setText(G::R(row->name));
  findRarityBg("BgRarity")->SetRarity(row->rarity);
  findImage("Glow/Icon")->SetSprite(row->icon);
  findObject("Glow/fx")->SetActive(row->rarity > 1);
  findText("Btn10/Title10")->setText(G::R("连续10次"));
  // Adds widgets and height, so it belongs here and not in Refresh, which runs repeatedly.
  ShowContents(*row);
  Refresh();
}

void UIShopBox::ShowContents(const ShopBoxDeploy& row) {
  std::string desc = G::R(row.desc);
  // These percentages are fixed text, independent of the reward table, and add up to 100. A change
  // of the odds has to be repeated here.
  if (row.id == kChipBox)
    for (const char* line : {"精良品质: 65%", "稀有品质: 30%", "史诗品质: 4%", "传奇品质: 1%"})
      desc += "\n" + G::R(line);
  findText("DescBg/Desc")->setText(desc);
  if (row.id == kChipBox) return;
  const auto rewards = ShopBoxRewardDeploy::GetDeployList(row.rewardTab);
  // The prob values are weights and need not add up to 1. Weights of 1, 3 and 4 have the sum 8 and
  // give chances of 0.125, 0.375 and 0.5. If the sum is 0, the chances are shown as 0 instead of
  // dividing by it.
  float sum = 0;
  for (const ShopBoxRewardDeploy* reward : rewards) sum += reward->prob;
  const Node odds = findObject("Odds")->node;
  for (const ShopBoxRewardDeploy* reward : rewards)
    G::UIManager->ShowWidget<UIShopOdds>(odds, reward, sum > 0 ? reward->prob / sum : 0);
  // 6 rewards give 5 / 6 = 0 extra rows, 7 give 1 and 13 give 2, which adds 276 to the height. The
  // cast to int comes before the subtraction so that an empty list gives -1 / 6 = 0 and not a huge
  // unsigned number.
  const int extraRows = (static_cast<int>(rewards.size()) - 1) / kOddsPerRow; // rows after the first
  root->node.setSize(root->node.size() + vec2(0, kOddsRowHeight * static_cast<float>(extraRows)));
}

void UIShopBox::Refresh() {
  const ShopBoxDeploy* row = ShopBoxDeploy::GetDeploy(m_boxId);
  if (!row) return;
  const int drawsToGuarantee = ShopSystem::GetBoxBaodi(m_boxId);
  // A count of 0 means that there is no guarantee to announce, so the line is hidden.
  m_guaranteeText->SetActive(drawsToGuarantee > 0);
  if (drawsToGuarantee > 0) m_guaranteeText->setText(formatText(G::R(row->baodiTxt), drawsToGuarantee));

  const ShopSystem::BoxCost cost = ShopSystem::GetShopBoxCost(m_boxId);
  const bool paidWithKeys = cost.itemId != kDiamond;
  UIHelper::SetItemIcon(findImage("Btn1/Icon"), ItemsDeploy::GetDeploy(cost.itemId));
  // Keys are shown as owned and needed, such as 3/1, diamonds as the price alone.
  findText("Btn1/Text")
      ->setText(paidWithKeys ? formatText("{0}/{1}", ItemsSystem::GetItemCount(cost.itemId), cost.count)
                             : toText(cost.count));
  findObject("Btn1/RedPoint")->SetActive(paidWithKeys);
  // A box without a price for ten openings has no such button.
  m_btnOpenTen->SetActive(row->costDiamond10 > 0);
  findText("Btn10/Text")->setText(toText(row->costDiamond10));
  RefreshAd(*row);
}

void UIShopBox::RefreshAd(const ShopBoxDeploy& row) {
  m_btnAd->SetActive(row.freeCd > 0);
  const bool ready = ShopSystem::CheckBoxCanAd(m_boxId);
  // Starts or stops the updates in OnUpdate. Boxes without a cooldown value have no ad button and
  // never need them.
  m_adCoolingDown = row.freeCd > 0 && !ready;
  m_btnAd->SetEnable(ready);
  findObject("BtnAd/RedPoint")->SetActive(ready);
  const int64_t left = std::max<int64_t>(ShopSystem::GetBoxAdEndTime(m_boxId) - TimeUtils::GetTimeStampSec(), 0);
  // There are three cases: ready, waiting, and neither, when no time is left but the box still
  // cannot be opened for an ad. A wait of 3725 seconds shows 01:02:05, one of 125 seconds shows
  // 02:05.
  findText("BtnAd/Text")
      ->setText(ready      ? G::R("免费")
                : left > 0 ? TimeUtils::FormatTime(left, left >= TimeUtils::HOUR ? "HH:mm:ss" : "mm:ss")
                           : RefreshTrigger::UsedUpText("00:00"));
}

void UIShopBox::OnUpdate(float deltaTime) {
  if (!m_adCoolingDown || (m_timer += deltaTime) < kTimerInterval) return;
  m_timer = 0;
  // The row exists here, because m_adCoolingDown is set only by RefreshAd, which gets a row that
  // was found before.
  RefreshAd(*ShopBoxDeploy::GetDeploy(m_boxId));
}

// ---- opening the box

void UIShopBox::Open(int itemId, int count, bool tenTimes) {
  const ItemsDeploy* currency = ItemsDeploy::GetDeploy(itemId);
  if (currency && !ItemsSystem::hasEnoughItem(itemId, count))
    return UITips::Show(formatText(G::R("{0}不足"), currency->GetName()));
  // Runs to the end without waiting, so it needs no busy guard, unlike OpenForAd.
  OnOpened(ShopSystem::RpcOpenBox(m_boxId, false, tenTimes));
}

Task<> UIShopBox::OpenForAd() {
  const BusyGuard guard(m_busy);
  if (!guard) co_return;
  if (co_await AdSystem::ShowAd(EAdScene::ShopBox, EAdType::Rewarded) == EAdBackCode::Reward)
    OnOpened(ShopSystem::RpcOpenBox(m_boxId, true, false));
}

void UIShopBox::OnOpened(const RpcResult& result) {
  if (result.Ret == 1) UIOpenBox::Show(result.Rewards, ShopBoxDeploy::GetDeploy(m_boxId)->openEffect);
  else Dbg::LogError(formatText("ShopSystem.RpcOpenBox error, ret: {0}", result.Ret));
  // Refreshes after a failure too, so that the buttons show the current state. The widget may have
  // been closed while an ad was running.
  if (!disposed) Refresh();
}
