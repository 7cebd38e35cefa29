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
  int gun = 0;
  for (const ItemStruct& reward : FirstRechargeDeploy::GetDeploy().GetDrops()) {
    UIRewardIcon::Create(middle, reward)->root->node.setSize({kIconSize, kIconSize});
    const ItemsDeploy* item = ItemsDeploy::GetDeploy(reward.itemId);
    if (item && item->category == EItemCategory::Gun) gun = reward.itemId;
  }
  if (gun > 0) GunOffer::Show(findObject("Bg/Top")->node, gun, true);
  findButton("Bg/Top/BtnInfo")->clicks.add([gun] { UIScreens::GunInfo(gun); });

  const bool ready = FirstRechargePkgSystem::CheckCanGetFirstRecharge();
  const Ref<UIButton> go = findButton("Bg/BtnGo"), get = findButton("Bg/BtnGet");
  go->SetActive(!ready);
  get->SetActive(ready);
  go->setText(G::R("去看看"));
  get->setText(G::R("领取奖励"));
  get->clicks.add([this] { Claim(); });
  go->clicks.add([this] {
    close();
    GameEventCenter::Send(GameEvent::SwitchToTab, UIMainCity::OnSwitchTabParams{EModule::Shop});
  });
}

void UIPurchasePackage::Claim() {
  const RpcResult result = FirstRechargePkgSystem::RpcGetFirstRecharge();
  if (result.Ret != 1)
    return Dbg::LogError(formatText("FirstRechargePkgSystem.RpcGetFirstRecharge error, ret:{0}", result.Ret));
  UIRewardPanel::Show(result.Rewards);
  close();
}
