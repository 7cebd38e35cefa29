/*
 * Builds the page of daily offers, boxes, gold and diamonds, keeps it current and runs the
 * purchases started from its cards. OnAwake fills the daily offers first, then starts a coroutine
 * that fills the other sections in turn, and OnUpdate drives the countdown. A tap on an offer
 * leads to a check, in some cases an ad or a dialog, then the request and the reward panel. The
 * handlers that wait for an ad or for the refresh dialog share m_busy, so they exclude each other.
 * After a wait the page may be gone, so coroutines test disposed before they touch its lists
 * again.
 */
#include "game/screens/shop/ui_shop.h"

#include "engine/base/text.h"
#include "engine/ui/layout.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/player.h"
#include "game/meta/data/shop_tables.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/shop/ad_system.h"
#include "game/meta/shop/shop_system.h"
#include "game/screens/city/city_modules.h"
#include "game/screens/shop/ui_no_ads.h"
#include "game/screens/shop/ui_shop_box.h"
#include "game/screens/shop/ui_shop_icon.h"
#include "game/shell/busy_guard.h"
#include "game/shell/dbg.h"
#include "game/shell/time_utils.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_scroll_rect.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_dialog.h"
#include "game/ui/widgets/ui_reward_panel.h"
#include "game/ui/widgets/ui_tips.h"

#include <algorithm>

using namespace engine;

WINDOW(UIShop, "UI/Lobby/Maincity/UIShop")
CITY_PAGE(Shop, UIShop)

namespace {

constexpr float kTimerInterval = 0.8f, kScrollTime = 0.25f, kScrollMargin = 50;
constexpr ListFillOptions kWithoutAnimation{.animatedCount = 0}; // these lists are below the visible part of the page
constexpr int kDiamond = static_cast<int>(EValueType::Diamond), kGold = static_cast<int>(EValueType::Gold);

std::string contentPath(std::string_view path) { return formatText("Scroll View/Viewport/Content/{0}", path); }

void showNotEnough(int itemId) {
  const ItemsDeploy* item = ItemsDeploy::GetDeploy(itemId);
  UITips::Show(formatText(G::R("{0}不足"), item ? item->GetName() : ""));
}

// A needModule of 0 or less means no condition. Otherwise the player must own at least one of that
// item.
bool isForSale(const ShopBoxDeploy& box) {
  return box.needModule <= 0 || ItemsSystem::hasEnoughItem(box.needModule, 1);
}

// Shows the rewards of a purchase, or logs an error with the name of the operation. Returns whether it succeeded.
bool showRewards(const RpcResult& result, std::string_view operation) {
  if (result.Ret == 1) UIRewardPanel::Show(result.Rewards);
  else Dbg::LogError(formatText("{0} error, ret: {1}", operation, result.Ret));
  return result.Ret == 1;
}

// Updates existing cards in place. If the set of offers itself changes, the list has to be filled
// again instead.
void refreshCards(const ListFill& cards) {
  for (const auto& card : cards.Entries<UIShopIcon>()) card->Refresh();
}

} // namespace

// ---- red dots

bool UIShop::CheckDailyRed() {
  // reads the saved offers, because RpcGetDailyShopItems may replace them by new ones
  const Records<ShopDailyItemData>& list = Player::Get(&PlayerData::shopDaily).list;
  // The projection compares the item of each deal, so only the diamond deal can light the dot.
  // Without such a deal there is no dot.
  const auto diamondDeal = std::ranges::find(list, kDiamond, [](const auto& deal) { return deal->itemId; });
  return diamondDeal != list.end() && ShopSystem::CheckCanBuyDaily(diamondDeal->get()).ret == 1;
}

bool UIShop::CheckBoxRed() {
  // These are the same two conditions that light the dots on the buttons in UIShopBox, so both
  // places must change together.
  return ShopBoxDeploy::First([](const ShopBoxDeploy& box) {
    return isForSale(box) &&
           (ShopSystem::CheckBoxCanAd(box.id) || ShopSystem::GetShopBoxCost(box.id).itemId != kDiamond);
  });
}

bool UIShop::CheckGoldRed() {
  // State 2 is gold that can be taken without an ad, state 1 gold that needs one. State 1 counts
  // only while IsNoAds holds for rewarded ads, so the dot does not invite players to watch an ad.
  const int state = ShopSystem::CheckCanGetFreeGold();
  return state == 2 || (state == 1 && AdSystem::IsNoAds(EAdType::Rewarded));
}

// ---- the page

void UIShop::Bind() {
  m_scroll = findScrollRect("Scroll View");
  m_timer = findText(contentPath("Daily/Next/Timer"));
  findText(contentPath("Daily/Title"))->setText(G::R("每日特惠"));
  findText(contentPath("Box/Title"))->setText(G::R("宝箱"));
  findText(contentPath("Gold/Title"))->setText(G::R("兑换金币"));
  findText(contentPath("Diamond/Title"))->setText(G::R("购买钻石"));
  const Ref<UIButton> refreshButton = findButton(contentPath("Daily/BtnRefresh"));
  refreshButton->setText(G::R("刷新"));
  refreshButton->clicks.add([this] { return OnClickRefresh(); });
  m_noAds = bindWidget<UIShopNoAds>(contentPath("NoAds"));
}

void UIShop::OnAwake() {
  findText(contentPath("Daily/BtnRefresh/Price"))
      ->setText(UIHelper::doTransNumTo_K_M(DailyShopDeploy::GetDeploy().refreshDiamond));
  m_noAds->Refresh();
  RefreshDaily();
  // The task is kept so that ScrollTo can wait for it. The page is already usable while the
  // sections fill.
  m_sectionsFilled = FillSections();
  // Shows the time at once instead of after the first interval of OnUpdate.
  RefreshTimer();
  GameEventCenter::Add(GameEvent::OnItemChange, this, &UIShop::OnItemChange);
  GameEventCenter::Add(GameEvent::OnLevelUp, this, &UIShop::OnLevelUp);
}

void UIShop::RefreshDaily() {
  const Ref<UIElement> grid = findObject(contentPath("Daily/Grid"));
  // Must come before GetDailyList, because this call may replace the saved offers. The stamp lets
  // onSwitch notice later that newer offers exist.
  m_dailyTm = ShopSystem::RpcGetDailyShopItems().lastTm;
  m_daily.Fill(grid, ShopSystem::GetDailyList(), [this, grid](const std::shared_ptr<ShopDailyItemData>& deal) {
    // The handler shares ownership of the deal, so a tap still refers to a valid object after the
    // saved list has been replaced.
    return UIShopIcon::Create(grid->node,
                              {EShopIconType::Daily, deal, 0, [this, deal] { return OnClickBuyDaily(deal); }});
  });
}

// Fills one section after another, to keep each frame short.
Task<> UIShop::FillSections() {
  co_await RefreshBoxes();
  if (!disposed) co_await RefreshGold();
  if (!disposed) co_await RefreshDiamonds();
}

// Runs again when an item that unlocks a box changes, so it collects the ids anew. It can be
// repeated because it adds no shelves.
Task<bool> UIShop::RefreshBoxes() {
  std::vector<int> boxes;
  for (const ShopBoxDeploy& box : ShopBoxDeploy::GetTable())
    if (isForSale(box)) boxes.push_back(box.id);
  const Ref<UIElement> grid = findObject(contentPath("Box/Grid"));
  return m_boxes.Fill(
      grid, boxes, [grid](int id) { return UIShopBox::Create(grid->node, id); }, kWithoutAnimation);
}

// Makes a section as high as its items need, with a shelf below each row.
void UIShop::AddShelves(std::string_view section, std::size_t itemCount) {
  // Each call adds shelves and height to what is already there, so a section may pass through here
  // only once. That is why later updates of the gold cards use refreshCards and not RefreshGold.
  const Node sectionNode = findRect(contentPath(section)), shelf = sectionNode.find("Shelf");
  const Ref<UIGridLayoutGroup> grid = findGridLayoutGroup(contentPath(section) + "/Grid");
  // Rounds up: 7 items in 3 columns give (7 + 2) / 3 = 3 rows, and 0 items give 0 rows.
  const int rows = (static_cast<int>(itemCount) + grid->columns - 1) / grid->columns;
  const float rowDistance = grid->cell.y + grid->gap.y;
  for (int row = 1; row < rows; ++row) {
    const Node nextShelf = shelf.clone(sectionNode);
    nextShelf.toFirst();
    // Row n lies n row distances below the first shelf. With cells 200 high and a gap of 20, row 2
    // is shifted by -440.
    nextShelf.setAnchoredPosition(shelf.anchoredPosition() - vec2(0, rowDistance * static_cast<float>(row)));
  }
  // The height in the layout already covers one row, so 3 rows add two distances. The lower limit
  // of 0 keeps an empty section from shrinking.
  sectionNode.setSize(sectionNode.size() + vec2(0, rowDistance * static_cast<float>(std::max(rows - 1, 0))));
}

Task<bool> UIShop::RefreshGold() {
  std::vector<int> rows{0}; // row 0 is the free gold
  for (const ShopGoldDeploy& row : ShopGoldDeploy::GetTable()) rows.push_back(row.id);
  AddShelves("Gold", rows.size());
  const Ref<UIElement> grid = findObject(contentPath("Gold/Grid"));
  return m_gold.Fill(
      grid, rows,
      [this, grid](int id) {
        // Id 0 is reserved for the free gold, so no row of the gold table may use it.
        if (id == 0)
          return UIShopIcon::Create(grid->node,
                                    {EShopIconType::AdGold, nullptr, 0, [this] { return OnClickAdGold(); }});
        return UIShopIcon::Create(grid->node, {EShopIconType::Gold, nullptr, id, [this, id] { OnClickBuyGold(id); }});
      },
      kWithoutAnimation);
}

Task<bool> UIShop::RefreshDiamonds() {
  const Ref<UIElement> grid = findObject(contentPath("Diamond/Grid"));
  const std::vector<const BuyDiamondDeploy*> rows = BuyDiamondDeploy::GetDeployList();
  AddShelves("Diamond", rows.size());
  return m_diamonds.Fill(
      grid, rows,
      [this, grid](const BuyDiamondDeploy* row) {
        return UIShopIcon::Create(grid->node, {EShopIconType::Diamond, nullptr, row->id,
                                               [this, id = row->id] { return OnClickBuyDiamond(id); }});
      },
      kWithoutAnimation);
}

void UIShop::OnUpdate(float deltaTime) {
  UIMainCityTab::OnUpdate(deltaTime);
  // Adds up frame times: with frames of 0.3 seconds, the third one reaches 0.9 and passes. The
  // remainder can be dropped because the countdown is computed from the remaining time and not
  // from this sum.
  if ((m_updateTimer += deltaTime) < kTimerInterval) return;
  m_updateTimer = 0;
  RefreshTimer();
}

void UIShop::RefreshTimer() {
  // On the call from OnAwake the gold cards may not exist yet. The loop over them then does
  // nothing.
  if (m_refreshTrigger.Fired()) {
    RefreshDaily();
    refreshCards(m_gold);
  }
  // The limit of 0 avoids a negative time between the end of the old offers and the arrival of new
  // ones.
  m_timer->setText(TimeUtils::FormatTime(std::max<int64_t>(ShopSystem::GetDailyLeftTime(), 0), "HH:mm:ss"));
}

void UIShop::onSwitch(bool isOn, const std::any& param) {
  if (!isOn) return;
  // The offers may have been replaced while another page was shown. Equal stamps mean that the
  // cards still match.
  if (ShopSystem::RpcGetDailyShopItems().lastTm != m_dailyTm) RefreshDaily();
  // Opened without a target, the page starts at the top, which is y = 1 in scroll coordinates.
  if (!param.has_value()) return m_scroll->setPosition({0, 1});
  // The pointer form of any_cast returns null for another type instead of throwing, so an unknown
  // parameter leaves the scroll position alone.
  const int* wantedItemId = std::any_cast<int>(&param);
  if (wantedItemId && (*wantedItemId == kDiamond || *wantedItemId == kGold))
    ScrollTo(*wantedItemId == kGold ? "Gold" : "Diamond");
}

Task<> UIShop::ScrollTo(std::string_view section) {
  co_await m_sectionsFilled; // the sections above the target have their final height only then
  if (disposed) co_return;
  // Applies the new section heights now. Otherwise the target position would be read from the old
  // layout.
  layoutNow(root->node);
  m_scroll->ScrollToTargetElement(findObject(contentPath(section))->node, true, kScrollTime, {Curve::Quad, Side::In},
                                  kScrollMargin);
}

void UIShop::OnItemChange(const ItemChangeData& data) {
  const int id = data.item->itemId;
  // Relies on Key1 to Key3 being consecutive values. The box buttons print the number of keys
  // owned, so they have to follow it.
  if (id >= static_cast<int>(EValueType::Key1) && id <= static_cast<int>(EValueType::Key3))
    for (const auto& box : m_boxes.Entries<UIShopBox>()) box->Refresh();
  // A refresh of existing cards could not add or remove a box, so the list is filled again.
  if (ShopBoxDeploy::First([=](const ShopBoxDeploy& box) { return box.needModule == id; })) RefreshBoxes();
}

void UIShop::OnLevelUp() { refreshCards(m_gold); } // the amount of gold depends on the player's level

// ---- buying

Task<> UIShop::OnClickBuyDaily(std::shared_ptr<ShopDailyItemData> deal) {
  // Holds m_busy until the coroutine ends. A second tap during the ad gets a false guard and is
  // ignored.
  const BusyGuard guard(m_busy);
  if (!guard) co_return;
  const ShopSystem::DealCheck check = ShopSystem::CheckCanBuyDaily(deal.get());
  // Code -5 means that the player cannot pay the price, which is looked up through the row of the
  // deal. Other failures end without a message.
  if (check.ret == -5) co_return showNotEnough(DailyShopRewardDeploy::GetDeploy(deal->tabId)->costId);
  if (check.ret != 1) co_return;
  // The ad is shown only for deals that need it, and any outcome except Reward ends here, before
  // the request is sent.
  if (check.isAd && co_await AdSystem::ShowAd(EAdScene::DailyShop, EAdType::Rewarded) != EAdBackCode::Reward) co_return;
  // The reward panel appears even if the page has closed meanwhile. Only the cards need the page.
  if (showRewards(ShopSystem::RpcBuyDaily(deal), "ShopSystem.RpcBuyDaily") && !disposed) refreshCards(m_daily);
}

Task<> UIShop::OnClickRefresh() {
  const BusyGuard guard(m_busy);
  if (!guard) co_return;
  if (!co_await UIDialog::Show(G::R("是否立即刷新每日特惠?"))) co_return;
  // Success brings new offers, so the daily list is rebuilt and not just refreshed.
  if (ShopSystem::RpcRefreshDailyShop() != 1) showNotEnough(kDiamond);
  else if (!disposed) RefreshDaily();
}

Task<> UIShop::OnClickBuyDiamond(int id) {
  // Nothing of the page is used after this wait, so no test of disposed is needed.
  const RpcResult result = co_await ShopSystem::RpcRechargeDiamond(id);
  if (result.Ret == 1) UIRewardPanel::Show(result.Rewards);
}

Task<> UIShop::OnClickAdGold() {
  const BusyGuard guard(m_busy);
  if (!guard) co_return;
  const int state = ShopSystem::CheckCanGetFreeGold();
  // Negative states mean that no gold can be taken now. State 2 passes both tests and goes
  // straight to the request without an ad.
  if (state < 0) co_return;
  if (state == 1 && co_await AdSystem::ShowAd(EAdScene::DailyGold, EAdType::Rewarded) != EAdBackCode::Reward) co_return;
  if (showRewards(ShopSystem::RpcAdGold(), "ShopSystem.RpcAdGold") && !disposed) refreshCards(m_gold);
}

void UIShop::OnClickBuyGold(int id) {
  const ShopGoldDeploy* row = ShopGoldDeploy::GetDeploy(id);
  if (!row) return;
  if (!ItemsSystem::hasEnoughItem(row->costId, row->costCount)) return showNotEnough(row->costId);
  // No card is refreshed, because a gold offer has no sold-out state and can be bought again.
  showRewards(ShopSystem::RpcBuyShopGold(id), "ShopSystem.OnClickBuyGold");
}
