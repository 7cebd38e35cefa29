/*
 * Draws one offer of the shop as a card and keeps its price tag current. Refresh chooses a method
 * by the type in m_args; that method looks up the table row and the item, fills in the product and
 * ends with one visible tag. For offers that have to wait, m_endTime starts a countdown in
 * OnUpdate, and its end leads back to Refresh. The card does not buy anything itself but calls the
 * handler passed to Create.
 */
#include "game/screens/shop/ui_shop_icon.h"

#include "engine/base/text.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/shop_tables.h"
#include "game/meta/shop/purchase_system.h"
#include "game/meta/shop/shop_system.h"
#include "game/screens/shop/ui_shop.h"
#include "game/shell/g.h"
#include "game/shell/time_utils.h"
#include "game/ui/formats/ui_color_helper.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_image.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/motion/icon_hint_ani.h"
#include "game/ui/motion/ui_ani_helper.h"
#include "game/ui/widgets/ui_rarity_bg.h"
#include "game/ui/widgets/ui_reward_icon.h"

#include <algorithm>

using namespace engine;

WINDOW(UIShopIcon, "UI/Comps/UIShopIcon")

namespace {

constexpr float kTimerInterval = 0.5f, kGunScale = 1.5f;

std::string amountText(int count) { return "X" + UIHelper::doTransNumTo_K_M(count); }

// Returns the table row for the next purchase, or the last row if all are used up.
template<class Row> const Row* nextRow(int purchased) {
  // Row ids must run from 1 without gaps. After 2 purchases this gives row 3; with 5 rows and 5
  // purchases, min(6, 5) stays at row 5.
  return Row::GetDeploy(std::min(purchased + 1, Row::GetTable().Count()));
}

} // namespace

std::shared_ptr<UIShopIcon> UIShopIcon::Create(Node parent, const Args& args) {
  return G::UIManager->ShowWidget<UIShopIcon>(parent, args);
}

void UIShopIcon::Bind() {
  m_rarity = findRarityBg("RarityBg");
  m_iconBtn = findButton("IconRoot");
  m_icon = findImage("IconRoot/Icon");
  m_card = findObject("IconRoot/BgCard");
  m_cardIcon = findImage("IconRoot/BgCard/Icon");
  m_name = findText("Text_Name");
  m_countText = findText("Text_Num");
  m_adIcon = findImage("AdIcon");
  // The same node as m_adIcon, held as a plain element so that ShowTag can compare and switch all
  // tags alike. The same goes for m_textTag and m_text.
  m_adTag = findObject("AdIcon");
  m_freeTag = findObject("TagFree");
  m_text = findText("Text");
  m_textTag = findObject("Text");
  m_priceTag = findObject("Price");
  m_priceText = findText("Price/Text_Price");
  m_priceIcon = findImage("Price/Icon");
  m_soldOutTag = findObject("Check");
  m_red = findObject("RedPoint");
  m_hint = root->node.getOrAdd<IconHintAni>();
}

void UIShopIcon::OnAwake(const Args& args) {
  m_args = args;
  findButton("")->clicks.add(args.onClick);
  if (args.daily) m_iconBtn->clicks.add([id = args.daily->itemId] { UIRewardIcon::ShowDetails({0, id}); });
  // Only daily offers show details when their icon is tapped. For other offers, a tap on the icon buys, like a tap on
  // the rest of the card.
  m_iconBtn->setEnabled(args.type == EShopIconType::Daily);
  // Ownership of the ad removal affects the red dot of the free gold, so the card is drawn again
  // when it changes.
  GameEventCenter::Add(GameEvent::OnNoAdsChange, this, &UIShopIcon::Refresh);
  Refresh();
}

void UIShopIcon::Refresh() {
  // Both are reset first because the methods below set them only when needed. Otherwise a dot or a
  // countdown would survive from the previous state.
  SetRed(false);
  m_endTime = 0;
  switch (m_args.type) {
  case EShopIconType::Daily:
    // The diamond deal has its own table with a row for each purchase and a waiting time between
    // them. Other deals can be bought once.
    return m_args.daily->itemId == static_cast<int>(EValueType::Diamond) ? RefreshDailyDiamond() : RefreshDaily();
  case EShopIconType::Diamond: return RefreshDiamond();
  case EShopIconType::AdGold: return RefreshAdGold();
  case EShopIconType::Gold: return RefreshGold();
  }
}

// ---- kinds of offers

void UIShopIcon::RefreshDailyDiamond() {
  ShopDailyItemData& deal = *m_args.daily;
  const DailyShopDiamondDeploy* row = nextRow<DailyShopDiamondDeploy>(deal.buyCt);
  const ItemsDeploy* item = ItemsDeploy::GetDeploy(deal.itemId);
  if (!row || !item) return;
  ShowItem(*item);
  m_countText->setText(amountText(row->count));
  // 1 means available now and -2 used up. All other codes are treated as waiting.
  const int ret = ShopSystem::CheckCanBuyDaily(&deal).ret;
  SetRed(ret == 1);
  if (ret == -2) return ShowTag(m_soldOutTag);
  if (ret == 1) return ShowAd();
  // With a lastTm of 1000 and a cd of 300, the wait ends at 1300.
  m_endTime = deal.lastTm + row->cd;
  // Draws the remaining time at once instead of after the next interval.
  UpdateCountdown();
}

void UIShopIcon::RefreshDaily() {
  const ShopDailyItemData& deal = *m_args.daily;
  const DailyShopRewardDeploy* row = DailyShopRewardDeploy::GetDeploy(deal.tabId);
  const ItemsDeploy* item = ItemsDeploy::GetDeploy(deal.itemId);
  if (!item) return;
  ShowItem(*item);
  m_countText->setText(amountText(deal.itemCt));
  // A deal whose row is missing has no known price, so it is shown as sold out too.
  if (deal.buyCt > 0 || !row) return ShowTag(m_soldOutTag);
  // A costId of 0 or less marks a deal that is paid with an ad.
  if (row->costId <= 0) return ShowAd();
  ShowPrice(row->costId, row->costCount);
}

void UIShopIcon::RefreshDiamond() {
  const BuyDiamondDeploy* row = BuyDiamondDeploy::GetDeploy(m_args.id);
  // Stays null if either the row or the item is missing, so one test covers both.
  const ItemsDeploy* item = row ? ItemsDeploy::GetDeploy(row->rewardId) : nullptr;
  if (!item) return;
  ShowProduct(item->GetName(), row->rewardCount, 3, row->icon);
  ShowText(PurchaseSystem::GetPrice(row->productId), UIColorHelper::ColorByName("amber"));
}

void UIShopIcon::RefreshAdGold() {
  const ShopGoldFreeDeploy* row = nextRow<ShopGoldFreeDeploy>(ShopSystem::GetShopFreeGoldData().buyCt);
  const ItemsDeploy* gold = ItemsDeploy::GetDeploy(static_cast<int>(EValueType::Gold));
  if (!row || !gold) return;
  ShowProduct(gold->GetName(), row->GetGoldCount(), 2, row->icon);
  // Uses the same rule as the red dot of the whole page, so the two agree.
  SetRed(UIShop::CheckGoldRed());
  // The codes mean: 1 an ad is needed, 2 free without an ad, -2 used up. In all other cases the
  // player has to wait until the end time.
  switch (ShopSystem::CheckCanGetFreeGold()) {
  case 1: return ShowAd();
  case 2: return ShowText(G::R("免费"), UIColorHelper::WhiteCs);
  case -2: return ShowTag(m_soldOutTag);
  default: m_endTime = ShopSystem::GetFreeGoldEndTime(); UpdateCountdown();
  }
}

void UIShopIcon::RefreshGold() {
  const ShopGoldDeploy* row = ShopGoldDeploy::GetDeploy(m_args.id);
  const ItemsDeploy* gold = ItemsDeploy::GetDeploy(static_cast<int>(EValueType::Gold));
  if (!row || !gold) return;
  // GetGoldCount is read on each refresh, which is how the amount follows the player's level.
  ShowProduct(gold->GetName(), row->GetGoldCount(), 2, row->icon);
  ShowPrice(row->costId, row->costCount);
}

void UIShopIcon::ShowProduct(std::string_view name, int count, int rarity, std::string_view icon) {
  m_name->setText(name);
  m_countText->setText(amountText(count));
  m_rarity->SetRarity(rarity);
  m_icon->SetSprite(icon);
}

void UIShopIcon::ShowItem(const ItemsDeploy& item) {
  m_name->setText(item.GetName());
  m_rarity->SetRarity(std::max(item.grade, 1));
  UIHelper::ShowItem({m_icon, m_card, m_cardIcon, kGunScale}, item);
}

// ---- price tag

void UIShopIcon::ShowTag(Ref<UIElement> shown) {
  // animates the check mark after a purchase
  if (shown == m_soldOutTag && !m_soldOutTag->node.active()) UIAniHelper::doBtnScale(m_soldOutTag->node.child(1));
  // The test above needs the previous state of the check mark, so the tags are switched only after
  // it. This way a card that is already sold out does not repeat the animation on each refresh.
  for (const Ref<UIElement>& tag : {m_adTag, m_textTag, m_priceTag, m_soldOutTag}) tag->SetActive(tag == shown);
  // The free label accompanies the ad icon and is hidden with every other tag.
  m_freeTag->SetActive(shown == m_adTag);
}

void UIShopIcon::ShowAd() {
  ShowTag(m_adTag);
  UIHelper::SetAdsIcon(m_adIcon);
}

void UIShopIcon::ShowText(std::string_view text, vec4 color) {
  ShowTag(m_textTag);
  m_text->setText(text);
  m_text->color = color;
}

void UIShopIcon::ShowPrice(int itemId, int count) {
  ShowTag(m_priceTag);
  UIHelper::SetItemIcon(m_priceIcon, ItemsDeploy::GetDeploy(itemId));
  m_priceText->setText(UIHelper::doTransNumTo_K_M(count));
}

void UIShopIcon::OnUpdate(float deltaTime) {
  // Without a countdown the timer stands still and the card costs almost nothing per frame.
  if (m_endTime == 0 || (m_timer += deltaTime) < kTimerInterval) return;
  m_timer = 0;
  UpdateCountdown();
}

void UIShopIcon::UpdateCountdown() {
  const int64_t left = m_endTime - TimeUtils::GetTimeStampSec();
  // 125 seconds are shown as 02:05.
  if (left > 0) return ShowText(TimeUtils::FormatTime(left, "mm:ss"), UIColorHelper::WhiteCs);
  m_endTime = 0;
  // The end of the wait can make the offer available, so the state is read again and a different
  // tag may appear.
  Refresh();
}

void UIShopIcon::SetRed(bool on) {
  m_red->SetActive(on);
  m_hint->EnableHint(on);
}
