/*
 * Shows the rewards for a first purchase and, depending on whether they can be claimed, a button
 * that claims them or one that leads to the shop. OnAwake builds everything once and doesn't check
 * the state again while the window is open. Claim shows the rewards that the request returned, not
 * those of the table.
 */
#include "game/screens/shop/ui_purchase_package.h"

#include "engine/base/text.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/module.h"
#include "game/meta/data/package_tables.h"
#include "game/meta/shop/first_recharge_pkg_system.h"
#include "game/screens/city/city_modules.h"
#include "game/screens/city/ui_main_city.h"
#include "game/screens/shop/gun_offer.h"
#include "game/shell/dbg.h"
#include "game/ui/model/ui_screens.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_reward_icon.h"
#include "game/ui/widgets/ui_reward_panel.h"

using namespace engine;

WINDOW(UIPurchasePackage, "UI/Lobby/UIPurchasePackage")
CITY_WINDOW(FirstRechargePkg, UIPurchasePackage::Show)

namespace {
constexpr float kIconSize = 160;
}

void UIPurchasePackage::Show() { G::UIManager->ShowWindow<UIPurchasePackage>(UILayer::view); }

void UIPurchasePackage::OnAwake() {
  const ItemsDeploy* module = ItemsDeploy::GetDeploy(static_cast<int>(EModule::FirstRechargePkg));
  findText("Bg/Title/Text")->setText(module ? module->GetName() : "");
  findText("Bg/Desc2")->setText(G::R("充值任意金额领取奖励"));

  const Node middle = findObject("Bg/Middle")->node;
  // Stays 0 if no reward is a gun, and the gun display is then left as it is. With several guns,
  // the last one is shown.
  int gunItemId = 0;
  for (const ItemStruct& reward : FirstRechargeDeploy::GetDeploy().GetDrops()) {
    UIRewardIcon::Create(middle, reward)->root->node.setSize({kIconSize, kIconSize});
    const ItemsDeploy* item = ItemsDeploy::GetDeploy(reward.itemId);
    if (item && item->category == EItemCategory::Gun) gunItemId = reward.itemId;
  }
  if (gunItemId > 0) GunOffer::Show(findObject("Bg/Top")->node, gunItemId, true);
  findButton("Bg/Top/BtnInfo")->clicks.add([gunItemId] { UIScreens::GunInfo(gunItemId); });

  // Read once for both buttons, so exactly one of them is visible.
  const bool ready = FirstRechargePkgSystem::CheckCanGetFirstRecharge();
  const Ref<UIButton> shopButton = findButton("Bg/BtnGo"), claimButton = findButton("Bg/BtnGet");
  shopButton->SetActive(!ready);
  claimButton->SetActive(ready);
  shopButton->setText(G::R("去看看"));
  claimButton->setText(G::R("领取奖励"));
  claimButton->clicks.add([this] { Claim(); });
  shopButton->clicks.add([this] {
    // Closes this window first, then asks the city screen by event to switch to the shop tab.
    close();
    GameEventCenter::Send(GameEvent::SwitchToTab, UIMainCity::OnSwitchTabParams{EModule::Shop});
  });
}

void UIPurchasePackage::Claim() {
  const RpcResult result = FirstRechargePkgSystem::RpcGetFirstRecharge();
  // A failed claim is logged and leaves the window open, so the button can be pressed again.
  if (result.Ret != 1)
    return Dbg::LogError(formatText("FirstRechargePkgSystem.RpcGetFirstRecharge error, ret:{0}", result.Ret));
  UIRewardPanel::Show(result.Rewards);
  close();
}
