/*
 * Runs the talent page, where the player draws talents for gold, learns one and can reset them
 * all. OnClickLearn pays for a draw or reuses the pending one, waits for UITalentChoose, then
 * highlights the learned icon and updates the buttons. OnClickReset asks first, then shows the
 * refund and redraws the page. Both hold m_busy across their waits, so neither can start while the
 * other is running.
 */
#include "game/screens/city/ui_talent_panel.h"

#include "engine/base/text.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/module.h"
#include "game/meta/data/powerup_tables.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/talent_system.h"
#include "game/screens/city/ui_talent_choose.h"
#include "game/screens/city/ui_talent_icon.h"
#include "game/shell/busy_guard.h"
#include "game/shell/g.h"
#include "game/ui/formats/ui_color_helper.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_dialog.h"
#include "game/ui/widgets/ui_reward_panel.h"
#include "game/ui/widgets/ui_tips.h"

using namespace engine;

namespace {

constexpr int kMinLevelsForReset = 10; // total talent levels from which a reset is offered

bool isAffordable() { return ItemsSystem::hasEnoughItem(EValueType::Gold, TalentSystem::GetCostGold()); }

} // namespace

EModule UITalentPanel::Module() const { return EModule::PowerUp; }

void UITalentPanel::Bind() {
  m_btnOk = findButton("BtnOk");
  m_btnRed = findObject("BtnOk/UpArrow");
  m_grid = findObject("Grid");
  m_btnReset = findButton("BtnReset");
  m_btnOk->clicks.add([this] { OnClickLearn(); });
  m_btnReset->clicks.add([this] { OnClickReset(); });
}

bool UITalentPanel::NeedRedTip() { return !TalentSystem::IsAllMaxLevel(0) && isAffordable(); }

void UITalentPanel::OnSwitchOn() {
  Refresh();
  RefreshReset();
}

void UITalentPanel::Refresh() {
  RefreshCostBtn();
  m_list.Fill(m_grid, TalentDeploy::GetDeployList(),
              [this](const TalentDeploy* talent) { return UITalentIcon::Create(m_grid->node, talent->id); });
}

// Offering random talents costs gold. Reopening an offer from which the player hasn't chosen yet is free.
void UITalentPanel::RefreshCostBtn() {
  // The maximum is checked only without a pending choice, so that an offer already drawn can still
  // be opened.
  const bool choicePending = !TalentSystem::GetTalentLastRandom().empty(),
             allAtMax = !choicePending && TalentSystem::IsAllMaxLevel(0);
  const bool enough = choicePending || isAffordable();
  m_btnRed->SetActive(enough && !allAtMax);
  // Lack of gold turns the price red but leaves the button enabled; the click then leads to the
  // tip in OnClickLearn. A pending choice shows a price of 0 in white.
  m_btnOk->SetEnable(!allAtMax);
  m_btnOk->setText(allAtMax ? G::R("已达最高")
                            : UIHelper::doTransNumTo_K_M(choicePending ? 0 : TalentSystem::GetCostGold()));
  m_btnOk->setTextColor(enough ? UIColorHelper::WhiteCs : UIColorHelper::RedCs);
}

Task<> UITalentPanel::OnClickLearn() {
  const BusyGuard guard(m_busy);
  if (!guard) co_return;
  // A pending offer counts as a successful draw (1) without a new request, so no gold is charged
  // twice for it.
  const int drawResult =
      TalentSystem::GetTalentLastRandom().empty() ? TalentSystem::RpcRandomTalents(false, TalentSystem::OFFER_SIZE) : 1;
  if (drawResult == -1)
    co_return UITips::Show(formatText(G::R("{0}不足"), ItemsDeploy::GetDeploy(int(EValueType::Gold))->GetName()));
  // Other failures show no message; only the button is brought up to date.
  if (drawResult != 1) co_return RefreshCostBtn();
  const int learned = co_await UITalentChoose::Show();
  // The panel may have been disposed while the choice was open, and its icons must not be touched
  // then.
  if (disposed) co_return;
  OnSelect(static_cast<ETalentId>(learned));
  // The list isn't rebuilt here, because its icons listen to OnTalentChange themselves.
  RefreshCostBtn();
  RefreshReset();
}

void UITalentPanel::OnSelect(ETalentId learned) {
  for (const auto& icon : m_list.Entries<UITalentIcon>()) {
    if (icon->TalentId != learned) continue;
    UIAniHelper::doStampBack(icon->root->node);
    // The offset is set only if PlayEffect returned a node.
    if (const Node flash = UIAniHelper::PlayEffect("LightFlash", icon->root->node)) flash.setAnchoredPosition({0, 50});
  }
}

// A total of 9 levels hides the button, 10 shows it.
void UITalentPanel::RefreshReset() { m_btnReset->SetActive(TalentSystem::GetTotalLevel() >= kMinLevelsForReset); }

Task<> UITalentPanel::OnClickReset() {
  const BusyGuard guard(m_busy);
  if (!guard) co_return;
  const std::string gold = UIHelper::doTransNumTo_K_M(TalentSystem::GetTotalCost());
  const std::string question =
      formatText(G::R("将等级重置将返还金币{0}, 但不会返还中途重选花费的钻石, 是否继续?"), gold);
  // Declining leaves everything as it was, since the reset is requested only after this answer.
  if (!co_await UIDialog::Show(question)) co_return;
  const RpcResult result = TalentSystem::RpcReset();
  if (result.Ret != 1) co_return;
  UIRewardPanel::Show(result.Rewards);
  // The refund is shown even if the panel is gone by now; only the redraw needs it. OnSwitchOn
  // also checks the reset button against the new total.
  if (!disposed) OnSwitchOn();
}
