/*
 * Fills the two ad removal offers and carries out their purchases. Fill can be called again on the
 * same panels, and callers do so after a change of ownership. The Buy functions report success or
 * failure themselves and return only whether it worked, so that each screen decides what to
 * redraw.
 */
#include "game/screens/shop/no_ads_offers.h"

#include "engine/base/text.h"
#include "game/meta/data/shop_tables.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/shop/no_ads_system.h"
#include "game/meta/shop/purchase_system.h"
#include "game/shell/g.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_reward_icon.h"
#include "game/ui/widgets/ui_reward_panel.h"
#include "game/ui/widgets/ui_tips.h"

using namespace engine;

void NoAdsOffers::Fill(Node panels, std::string_view liteTitle, std::string_view endlessTitle) {
  const NoAdsDeploy& row = NoAdsDeploy::GetDeploy();
  const auto writeText = [&](std::string_view path, std::string_view text) {
    panels.find<UIText>(path)->setText(text);
  };
  writeText("Lite/Title", liteTitle);
  writeText("Lite/Label1/Desc", G::R("移除必看广告"));
  writeText("Lite/Label2/Desc",
            formatText(G::R("每天{0}次跳过广告机会"), UIHelper::doTransNumTo_K_M(row.liteDayFreeCount)));
  writeText("Endless/Title", endlessTitle);
  writeText("Endless/Label1/Desc", G::R("移除所有广告"));
  writeText("Endless/TitleRwd", G::R("额外奖励"));
  panels.find<UIButton>("Lite/Button_Price")->setText(PurchaseSystem::GetPrice(row.productIdLite));
  // An owner of Lite sees the price of the upgrade. BuyEndless makes the same choice, and the two
  // must stay in step, or the player would be charged for another product than the one shown.
  panels.find<UIButton>("Endless/Button_Price")
      ->setText(PurchaseSystem::GetPrice(NoAdsSystem::IsNoAdsLite() ? row.productUpgrade : row.productId));

  // The slot is emptied before the new icon is created, or repeated fills would pile up icons.
  const Node slot = panels.find("Endless/UIRewardIcon");
  for (Node child = slot.firstChild(); child; child = child.next()) child.destroy();
  UIRewardIcon::Create(slot, ItemsSystem::newStruct(EValueType::Diamond, row.diamond))->root->node.setSize(slot.size());
}

Task<bool> NoAdsOffers::BuyLite() {
  const int ret = co_await NoAdsSystem::RpcPurchaseLiteNoAds();
  // Lite brings no rewards, only a result code, so a short tip replaces the reward panel.
  if (ret == 1) UITips::Show(G::R("激活成功"), 2, true);
  else PurchaseSystem::LogFailure("NoAdsSystem.RpcPurchaseLiteNoAds", ret);
  co_return ret == 1;
}

Task<bool> NoAdsOffers::BuyEndless() {
  // Read before the purchase, which may itself change what the player owns.
  const bool upgrade = NoAdsSystem::IsNoAdsLite();
  const Task<RpcResult> purchase =
      upgrade ? NoAdsSystem::RpcPurchaseNoAdsUpgrade() : NoAdsSystem::RpcPurchaseEndlessNoAds();
  const RpcResult result = co_await purchase;
  if (result.Ret == 1) UIRewardPanel::Show(result.Rewards);
  else PurchaseSystem::LogFailure("NoAdsOffers.BuyEndless", result.Ret);
  co_return result.Ret == 1;
}
