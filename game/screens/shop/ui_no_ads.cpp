/*
 * Presents the ad removal offers in a window and in a section of the shop page, both filled by
 * NoAdsOffers. The window redraws itself after its own purchases, whereas the section waits for
 * OnNoAdsChange.
 */
#include "game/screens/shop/ui_no_ads.h"

#include "game/meta/shop/no_ads_system.h"
#include "game/screens/shop/no_ads_offers.h"
#include "game/shell/g.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"

using namespace engine;

WINDOW(UINoAds, "UI/Lobby/UINoAds")

void UINoAds::Show() { G::UIManager->ShowWindow<UINoAds>(UILayer::view); }

void UINoAds::OnAwake() {
  findButton("Bg/Vert/Lite/Button_Price")->clicks.add([this] { return BuyLite(); });
  findButton("Bg/Vert/Endless/Button_Price")->clicks.add([this] { return BuyEndless(); });
  Refresh();
}

void UINoAds::Refresh() {
  const bool lite = NoAdsSystem::IsNoAdsLite();
  NoAdsOffers::Fill(findObject("Bg/Vert")->node, G::R("移除广告Lite"), G::R("移除广告大礼包"));
  // Once Lite is owned, its card goes and only the upgrade remains.
  findObject("Bg/Vert/Lite")->SetActive(!lite);
  findText("Bg/Vert/Endless/TxtUpgrade")->setText(lite ? G::R("您已经购买了Lite, 现在升级立享优惠") : "");
}

Task<> UINoAds::BuyLite() {
  // The window stays open after Lite, because the upgrade can still be bought.
  if (co_await NoAdsOffers::BuyLite() && !disposed) Refresh();
}
Task<> UINoAds::BuyEndless() {
  // After Endless nothing is left to sell here, so the window closes; a failed purchase keeps it
  // open.
  if (co_await NoAdsOffers::BuyEndless()) close();
}

// ---- on the shop page

void UIShopNoAds::Bind() {
  findText("Title/Text")->setText(G::R("免广告"));
  findText("Grid/Lite/Actived")->setText(G::R("已经激活"));
  findText("Grid/Endless/TxtUpgrade/Txt")->setText(G::R("现在升级立享优惠"));
  findButton("Grid/Lite/Button_Price")->clicks.add(NoAdsOffers::BuyLite);
  findButton("Grid/Endless/Button_Price")->clicks.add(NoAdsOffers::BuyEndless);
  // The buttons above ignore the purchase result, so this event is what updates the section.
  GameEventCenter::Add(GameEvent::OnNoAdsChange, this, &UIShopNoAds::Refresh);
}

void UIShopNoAds::Refresh() {
  root->SetActive(!NoAdsSystem::IsNoAdsEndless());
  // With the section hidden, there is no need to fill it.
  if (NoAdsSystem::IsNoAdsEndless()) return;
  const bool lite = NoAdsSystem::IsNoAdsLite();
  NoAdsOffers::Fill(findObject("Grid")->node, G::R("移除广告Lite"), G::R("免广告礼包"));
  // Unlike the window, the section keeps the Lite card and swaps its price for the "activated"
  // label.
  findObject("Grid/Lite/Button_Price")->SetActive(!lite);
  findObject("Grid/Lite/Actived")->SetActive(lite);
  findObject("Grid/Endless/TxtUpgrade")->SetActive(lite);
}
