/*
 * Shows the sign-in days and lets the player collect the reward that is due. UISign creates one
 * UISignItem per entry of the sign list and rebuilds them when its trigger fires. An item handles
 * its own claim and reports success through a callback, which closes the window.
 */
#include "game/screens/activities/ui_sign.h"

#include "engine/base/text.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/module.h"
#include "game/meta/progression/sign_system.h"
#include "game/screens/city/city_modules.h"
#include "game/shell/dbg.h"
#include "game/ui/model/ui_image.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_reward_icon.h"
#include "game/ui/widgets/ui_reward_panel.h"

using namespace engine;

WINDOW(UISign, "UI/Lobby/UISign")
WINDOW(UISignItem, "UI/Comps/UISignItem")
CITY_WINDOW(Sign, UISign::Show)

namespace {
constexpr vec4 kTodayColor{0, 0.75f, 0.2f, 1}, kOtherDayColor{0, 0.5f, 1, 1};
}

void UISign::Show() { G::UIManager->ShowWindow<UISign>(UILayer::view); }

void UISign::OnAwake() {
  findText("Bg/Title/Text")->setText(ItemsDeploy::GetDeploy(int(EModule::Sign))->GetName());
  Refresh();
}

void UISign::OnUpdate(float) {
  if (m_refreshTrigger.Fired()) Refresh();
}

void UISign::Refresh() {
  // The old items are closed before the new ones are created, or a refresh would double the list.
  for (const auto& day : m_days) day->close();
  m_days.clear();
  for (const UISignData& day : SignSystem::GetSignList())
    m_days.push_back(UISignItem::Create(findRect("Bg/Vert"), day, [this] { close(); }));
}

std::shared_ptr<UISignItem> UISignItem::Create(Node parent, const UISignData& data, Handler<> onClaim) {
  return G::UIManager->ShowWidget<UISignItem>(parent, data, onClaim);
}

void UISignItem::OnAwake(const UISignData& data, const Handler<>& onClaim) {
  // Claim marks the day whose reward can be collected now. It alone gets the focus frame, the
  // green background and a visible button.
  const bool today = data.state == ESignStage::Claim;
  const Ref<UIButton> claimButton = findButton("BtnOk");
  findText("Text_Day")->setText(formatText(G::R("第{0}天"), data.day));
  findObject("Icon_Check")->SetActive(data.state == ESignStage::Get);
  findObject("Focus")->SetActive(today);
  findImage("Bg")->color = today ? kTodayColor : kOtherDayColor;
  claimButton->SetActive(today);
  claimButton->setText(G::R("领取"));
  for (const ItemStruct& reward : data.rewards) UIRewardIcon::Create(findRect("Rewards"), reward);
  // Captures the callback by value, because the parameter is a reference that may not outlive
  // OnAwake.
  claimButton->clicks.add([onClaim] {
    const RpcResult result = SignSystem::RpcGetSignReward();
    // After an error the callback is not run, so the window stays open.
    if (result.Ret != 1) return Dbg::LogError(formatText("SignSystem.RpcGetSignReward error: {0}", result.Ret));
    UIRewardPanel::Show(result.Rewards);
    onClaim();
  });
}
