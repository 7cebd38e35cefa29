/*
 * Turns the data tables into a list of offers, each pairing a store product with the function that
 * grants it, and leads each paid purchase through grantPurchase. Purchases made now arrive there
 * from buy, purchases left over from an earlier session from GrantUnfinished. grantPurchase looks
 * the order up in the player's record, grants the offer, saves, and only then acknowledges it to
 * the store. The list is rebuilt for each lookup, so it always follows the tables. Granting needs
 * loaded player data; without it the purchase stays unacknowledged.
 */
#include "game/meta/shop/purchase_system.h"

#include "engine/base/text.h"
#include "engine/scene/loop.h"
#include "game/meta/data/hero_tables.h"
#include "game/meta/data/package_tables.h"
#include "game/meta/data/pass_tables.h"
#include "game/meta/data/player.h"
#include "game/meta/data/shop_tables.h"
#include "game/meta/progression/gun_system.h"
#include "game/meta/progression/hero_system.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/task_system.h"
#include "game/meta/shop/festival_system.h"
#include "game/meta/shop/fund_system.h"
#include "game/meta/shop/no_ads_system.h"
#include "game/meta/shop/package_system.h"
#include "game/meta/shop/passport_system.h"
#include "game/meta/shop/three_day_pkg_system.h"
#include "game/meta/shop/vip_system.h"
#include "game/shell/battle_tables.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/shell/player_prompts.h"

#include <algorithm>

using namespace engine;

namespace {

using Items = std::vector<ItemStruct>;
using enum EOfferKind;

// Number of orders that the record keeps, so that none is granted twice. The store repeats only recent purchases.
constexpr std::size_t kMaxOrders = 300;

struct Catalogue {
  std::vector<Offer> offers;

  // Rows without a product id are skipped, so callers can pass each table row unchecked. If two
  // rows share an id, the one added first wins, because GetOffer returns the first match.
  void add(const std::string& productId, EOfferKind kind, std::function<std::optional<Items>()> grant) {
    if (!productId.empty()) offers.push_back({productId, kind, std::move(grant)});
  }
  void addHeroesAndGuns();
  void addShop();
  void addPackages();
  void addRewardColumns();
};

// Returns nullopt if no items were granted, because the purchase has then failed.
std::optional<Items> nulloptIfEmpty(Items granted) {
  return granted.empty() ? std::nullopt : std::optional(std::move(granted));
}

// Makes the grant function of a product without items, such as a membership.
auto withoutItems(auto change) {
  // The result is an optional that holds an empty list. It must not be nullopt, which
  // grantPurchase takes as a failed grant.
  return [change] {
    change();
    return std::optional<Items>(std::in_place);
  };
}

void Catalogue::addHeroesAndGuns() {
  // The grant function keeps a reference to the row and runs after this loop has ended, so the
  // table's rows must stay in place.
  for (const CharacterDeploy& row : CharacterDeploy::GetTable())
    add(row.productId, Consumable, [&row] { return nulloptIfEmpty(HeroSystem::OnPurchaseSuccess(row.productId)); });
  for (const GunListDeploy& row : GunListDeploy::GetTable())
    add(row.productId, Consumable, [&row] { return nulloptIfEmpty(GunSystem::OnPurchaseSuccess(row.productId)); });
}

void Catalogue::addShop() {
  for (const BuyDiamondDeploy& row : BuyDiamondDeploy::GetTable())
    add(row.productId, Consumable,
        [&row] { return std::optional(ItemsSystem::AddItem(EReason::ShopRecharge, row.rewardId, row.rewardCount)); });
  const NoAdsDeploy& noAds = NoAdsDeploy::GetDeploy();
  const auto grantEndless = [] { return std::optional(NoAdsSystem::DoNoAdsEndlessReward()); };
  add(noAds.productId, NonConsumable, grantEndless);
  add(noAds.productIdLite, NonConsumable, withoutItems(NoAdsSystem::DoNoAdsLiteReward));
  add(noAds.productUpgrade, NonConsumable, grantEndless);
  add(VipDeploy::GetDeploy().productId, Consumable, withoutItems(VipSystem::DoVipReward));
}

void Catalogue::addPackages() {
  for (const PackageListDeploy& row : PackageListDeploy::GetTable())
    add(row.ProductId, Consumable, [type = row.id]() -> std::optional<Items> {
      // A copy, because granting may add packages. There is at most one of each type.
      const Records<PackageInfo> packages = PackageSystem::GetData().pkgs;
      // Looks for a package of this type that isn't bought yet, so a bought one is never granted a
      // second time from here.
      for (const auto& info : packages)
        if (info->type == static_cast<int>(type) && !info->purchase) return PackageSystem::DoPurchaseRewards(info);
      // Reached when the list has no unbought package of this type although the purchase is paid.
      return PackageSystem::GrantExpiredPackage(type);
    });
  add(ThreeDayPackagePurchaseDeploy::GetDeploy().ProductId, Consumable,
      withoutItems(ThreeDayPkgSystem::OnPurchaseSuccess));
}

void Catalogue::addRewardColumns() {
  for (const FundDeploy& row : FundDeploy::GetTable())
    add(row.productId, NonConsumable, withoutItems([&row] { FundSystem::DoPurchaseResult(row.page, row.column); }));
  // The row isn't passed on: each product of this table leads to the same DoPurchaseHigh.
  for (const PassportDeploy& row : PassportDeploy::GetTable())
    add(row.productId, Consumable, withoutItems(PassportSystem::DoPurchaseHigh));
  const FestivalDeploy& festival = FestivalDeploy::GetDeploy();
  add(festival.mid_productId, Consumable, withoutItems([] { FestivalSystem::DoPurchase(EFestivalType::Mid); }));
  add(festival.high_productId, Consumable, withoutItems([] { FestivalSystem::DoPurchase(EFestivalType::Plus); }));
}

bool isRecorded(const PlayerData& player, const std::string& orderId) {
  // Compares order ids and not products, because a consumable can be bought many times, each time
  // with a new order.
  return std::ranges::any_of(player.orders, [&](const OrderInfo& order) { return order.oId == orderId; });
}

// Grants a purchase and records its order in the same write. The store is notified only when that is on disk; until
// then it reports the purchase again.
RpcResult grantPurchase(OfferStore& store, const StorePurchase& purchase) {
  PlayerData* player = Player::data();
  if (!player) return {PurchaseSystem::kRefused, {}}; // it is granted later, in the main city
  RpcResult result{1, {}};
  // A recorded order skips the grant but still reaches the save and the acknowledgement below, and
  // returns 1 without items. This happens if the game ended after saving but before the store was
  // told.
  if (!isRecorded(*player, purchase.orderId)) {
    const std::optional<Offer> offer = PurchaseSystem::GetOffer(purchase.productId);
    // Removes the oldest order to make room: with 300 recorded, the new one takes the place of the
    // first.
    if (player->orders.size() >= kMaxOrders) player->orders.erase(player->orders.begin());
    // The order is added before the grant runs, because some grant functions save on their own. A
    // save with the items but without the order would let the purchase be granted again.
    player->orders.push_back({purchase.productId, offer ? static_cast<int>(offer->kind) : 0, purchase.orderId});
    std::optional<Items> granted = offer ? offer->grant() : std::nullopt;
    if (!granted) {
      // Nothing was granted, so the order must not count as done. It isn't acknowledged either, so
      // the next report of this purchase tries again.
      std::erase_if(player->orders, [&](const OrderInfo& order) { return order.oId == purchase.orderId; });
      Dbg::LogError(formatText("purchase is paid but can't be granted, productId:{0}", purchase.productId));
      return {PurchaseSystem::kRefused, {}};
    }
    result.Rewards = std::move(*granted);
    TaskSystem::OnTaskEvent(ETaskCondition::Purchase, 1);
  }
  Player::Save(true);
  // If the write fails, the result is still a success, as the player has the items in memory. The
  // store then repeats the purchase, and the recorded order prevents a second grant.
  if (Player::SaveImm()) store.acknowledge(purchase);
  return result;
}

RpcResult reportNotBought() {
  if (PlayerPrompts::ShowMessage) PlayerPrompts::ShowMessage(G::R("购买未完成"));
  return {PurchaseSystem::kRefused, {}};
}

Task<RpcResult> buy(std::string productId) {
  // The local pointer keeps the store alive while the coroutine waits for it.
  const std::shared_ptr<OfferStore> store = Ports::Store;
  const std::optional<Offer> offer = PurchaseSystem::GetOffer(productId);
  if (!store || !offer) co_return reportNotBought();
  constexpr double kStoreOpenTime = 2; // seconds until the store's own dialog covers the game
  static std::string pendingProduct;
  static double requestTime = 0;
  // Holds back a second tap on the same product within two seconds, without a message. After a tap
  // at 10.0, one at 11.5 is refused and one at 12.5 goes through, so a request that never returns
  // doesn't block the product for good.
  if (pendingProduct == productId && Loop::realTime() - requestTime < kStoreOpenTime)
    co_return RpcResult{PurchaseSystem::kRefused, {}};
  pendingProduct = productId;
  requestTime = Loop::realTime();
  const Result<StorePurchase> bought = co_await store->buy(productId, offer->kind);
  // Cleared on success and on failure, so the player can try again at once.
  pendingProduct.clear();
  if (bought) co_return grantPurchase(*store, *bought.value);
  Dbg::LogWarning(formatText("Purchase of {0} failed: {1}", productId, bought.error));
  co_return reportNotBought();
}

} // namespace

void PurchaseSystem::LogFailure(std::string_view action, int code) {
  if (code != kRefused) Dbg::LogError(formatText("{0} error, ret: {1}", action, code));
}

std::vector<Offer> PurchaseSystem::GetOffers() {
  Catalogue catalogue;
  catalogue.addHeroesAndGuns();
  catalogue.addShop();
  catalogue.addPackages();
  catalogue.addRewardColumns();
  // Returning a member isn't an implicit move, so the list would be copied without std::move.
  return std::move(catalogue.offers);
}

std::optional<Offer> PurchaseSystem::GetOffer(std::string_view productId) {
  // The loop keeps the temporary list alive, so an offer can be moved out of it.
  for (Offer& offer : GetOffers())
    if (offer.productId == productId) return std::move(offer);
  return std::nullopt;
}

std::string PurchaseSystem::GetPrice(const std::string& productId) {
  // An unknown product, a missing store and a store without a price all give an empty text and end
  // in the same error.
  std::string price = GetOffer(productId) && Ports::Store ? Ports::Store->price(productId) : "";
  if (!price.empty()) return price;
  Dbg::LogError("purchase get price error, productId:" + productId);
  return "???";
}

Task<RpcResult> PurchaseSystem::Buy(std::string productId) {
  // The id is moved into the parameter of buy, which the coroutine keeps for as long as it runs.
  return Scope::process().start([&] { return buy(std::move(productId)); });
}

Task<Items> PurchaseSystem::GrantUnfinished() {
  Items granted;
  const std::shared_ptr<OfferStore> store = Ports::Store;
  if (!store) co_return granted;
  const std::vector<StorePurchase> purchases = co_await store->unfinished();
  // A refused purchase adds no items and doesn't stop the ones after it.
  for (const StorePurchase& purchase : purchases)
    std::ranges::copy(grantPurchase(*store, purchase).Rewards, std::back_inserter(granted));
  co_return granted;
}
