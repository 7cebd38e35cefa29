/*
 * Fills a popup with one icon per drop of the gift and claims the gift on a button press. The
 * icons come from GetDrops, whereas the reward panel shows what the claim itself returned.
 */
#include "game/screens/activities/ui_ios_reward.h"

#include "engine/base/text.h"
#include "game/meta/progression/ios_reward_system.h"
#include "game/screens/city/city_modules.h"
#include "game/shell/dbg.h"
#include "game/ui/widgets/ui_reward_icon.h"
#include "game/ui/widgets/ui_reward_panel.h"
#include "game/ui/widgets/ui_tips.h"

WINDOW(UIIosReward, "UI/Lobby/UIIosReward")
CITY_WINDOW(IosFirstRwd, UIIosReward::Show)

void UIIosReward::Show() { G::UIManager->ShowWindow<UIIosReward>(UILayer::view); }

void UIIosReward::Bind() {
  PopupWindow::Bind();
  findButton("Bg/BtnGo")->clicks.add([this] { Claim(); });
}

void UIIosReward::OnAwake() {
  for (const ItemStruct& reward : IosRewardSystem::GetDrops()) UIRewardIcon::Create(findRect("Bg/Middle"), reward);
}

void UIIosReward::Claim() {
  const RpcResult result = IosRewardSystem::RpcGetReward();
  // The window stays open after -1 or an error code; a result of 1 shows the rewards and closes
  // it.
  if (result.Ret == -1) return UITips::Show(G::R("你已经领取过了"));
  if (result.Ret != 1)
    return Dbg::LogError(engine::formatText("IosRewardSystem.RpcGetReward error, ret: {0}", result.Ret));
  UIRewardPanel::Show(result.Rewards);
  close();
}
