/*
 * Adds the rules of the day and the boss reward boxes to the panel for challenges with limited
 * tries. Refresh redraws both rows of icons from ChallengeSystem, closing the old widgets first. A
 * tap on a box either claims it or previews its content, and unclaimed boxes block the next start.
 * New rules can be bought with diamonds after a confirmation, and then the words alone are
 * redrawn.
 */
#include "game/screens/activities/ui_panel_challenge_daily.h"

#include "engine/base/text.h"
#include "game/meta/data/challenge_tables.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/progression/challenge_system.h"
#include "game/screens/city/ui_mission_word.h"
#include "game/shell/battle_tables.h"
#include "game/shell/busy_guard.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/ui/model/ui_image.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_dialog.h"
#include "game/ui/widgets/ui_floating_tips.h"
#include "game/ui/widgets/ui_tips.h"

using namespace engine;

WINDOW(UIDailyBox, "UI/Comps/UIDailyBox")

namespace {

constexpr int kDiamond = static_cast<int>(EValueType::Diamond);

// Clearing the list after closing keeps repeated refreshes from stacking new icons beside old ones
// or closing a widget twice.
void closeAll(std::vector<std::shared_ptr<UIObject>>& widgets) {
  for (const auto& widget : widgets) widget->close();
  widgets.clear();
}

} // namespace

bool UIPanelChallengeDaily::NeedRedTip() const { return ChallengeSystem::NeedRed_Daily(); }

std::vector<std::string_view> UIPanelChallengeDaily::Rules() const {
  return {"1.进入关卡后可一次性选择4个满级技能系列，战斗过程中无法再次升级或选择技能。",
          "2.关卡内共设有3个Boss，每击败1个Boss后，可额外选择一个系列技能。",
          "3.每击败1个Boss即可开启1个宝箱，击败全部3个Boss后可领取全部挑战奖励。",
          "4.每日挑战次数有限，无论挑战成功或失败都会消耗次数（可通过观看广告或消耗钻石增加次数）。"};
}

void UIPanelChallengeDaily::Bind() {
  TriesPanel::Bind();
  findButton("BtnRefresh")->clicks.add([this] { return OnClickRefresh(); });
}

void UIPanelChallengeDaily::Refresh() {
  TriesPanel::Refresh();
  findText("RewardTitle")->setText(G::R("击杀Boss获得奖励:"));
  RefreshWords();
  RefreshBox();
}

// Shows the special rules ("words") of the current challenge.
void UIPanelChallengeDaily::RefreshWords() {
  closeAll(m_wordIcons);
  // An id without a row in the table is skipped, so fewer icons than ids can appear.
  for (const int id : ChallengeSystem::GetData(Type).words)
    if (const MissionWordDeploy* word = MissionWordDeploy::GetDeploy(id))
      m_wordIcons.push_back(UIMissionWord::Create(findObject("Words")->node, word->IsGood, G::R(word->Desc)));
}

void UIPanelChallengeDaily::RefreshBox() {
  closeAll(m_boxIcons);
  for (const DailyChallengeBoxDeploy* box : DailyChallengeBoxDeploy::GetDeployList()) {
    const auto icon =
        UIDailyBox::Create(findObject("Box")->node, box->Icon, G::R(box->Name), [this, box] { OpenBox(*box); });
    if (!icon) continue;
    // These calls come after Create, because OnAwake of the box switches both marks off.
    icon->SetRed(ChallengeSystem::CheckDailyBoxCanGet(box->id));
    icon->SetGet(ChallengeSystem::CheckDailyBoxHasGet(box->id));
    m_boxIcons.push_back(icon);
  }
}

void UIPanelChallengeDaily::OpenBox(const DailyChallengeBoxDeploy& box) {
  // A box that cannot be claimed, be it still locked or already emptied, just shows its rewards as
  // floating tips and sends no request.
  if (!ChallengeSystem::CheckDailyBoxCanGet(box.id)) {
    UIFloatingTipsRewards::Show(box.GetRewards(true));
    return;
  }
  ShowRewards(ChallengeSystem::RpcGetDailyBox(box.id), "RpcGetDailyBox");
  // Runs whatever the claim returned, so the marks follow the state that ChallengeSystem holds
  // now.
  RefreshBox();
}

Task<> UIPanelChallengeDaily::OnClickRefresh() {
  const BusyGuard guard(m_busy);
  // Stops a second tap while the dialog of the first is open, and any tap while the challenge is
  // locked.
  if (!guard || !IsUnlocked()) co_return;
  const std::string diamondName = ItemsDeploy::GetDeploy(kDiamond)->GetName();
  if (!co_await UIDialogCost::Show(kDiamond, DailyChallengeDeploy::GetDeploy().refreshCost,
                                   formatText(G::R("花费{0}刷新为新的词条?"), diamondName), NameOf(Type)))
    co_return;
  // A result of -1 means too few diamonds. Otherwise the words are redrawn, unless the panel was
  // disposed of while the dialog was open; its nodes must not be touched then.
  if (ChallengeSystem::RpcManualRefreshDailyWords() == -1) UITips::Show(formatText(G::R("{0}不足"), diamondName));
  else if (!disposed) RefreshWords();
}

// The checks of the base class come first, and if they fail the box tip is not shown. Unclaimed
// boxes then stop the start until the player has opened them.
bool UIPanelChallengeDaily::CheckStart() const {
  if (!TriesPanel::CheckStart()) return false;
  if (!ChallengeSystem::CheckAnyDailyBoxNotClaim()) return true;
  UITips::Show(G::R("请先领取所有奖励"));
  return false;
}

int UIPanelChallengeDaily::Enter(int heroItemId, int gunItemId) {
  return ChallengeSystem::EnterDailyChallenge(heroItemId, gunItemId);
}

// ---- reward boxes

std::shared_ptr<UIDailyBox> UIDailyBox::Create(Node parent, const std::string& boxIcon, const std::string& name,
                                               const Handler<>& onClick) {
  return G::UIManager->ShowWidget<UIDailyBox>(parent, boxIcon, name, onClick);
}

void UIDailyBox::OnAwake(const std::string& boxIcon, const std::string& name, const Handler<>& onClick) {
  SetRed(false);
  SetGet(false);
  findText("IconGet/Txt")->setText(G::R("已领取"));
  findText("Name")->setText(name);
  findImage("Icon")->SetSprite(boxIcon);
  findButton("")->clicks.add(onClick);
}

void UIDailyBox::SetRed(bool on) { findObject("RedPoint")->SetActive(on); }
void UIDailyBox::SetGet(bool on) { findObject("IconGet")->SetActive(on); }
