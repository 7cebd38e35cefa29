/*
 * Lets the player view, enter and sweep the slime challenge. Bind attaches the handlers, Refresh
 * fills in the panel, and RefreshTodayCount and RefreshCurrency update parts that change more
 * often. The token count follows item change events, so a purchase in the shop reaches it without
 * a full refresh.
 */
#include "game/screens/activities/ui_panel_challenge_slime.h"

#include "engine/base/text.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/progression/challenge_system.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/sdk.h"
#include "game/screens/activities/ui_slime_shop.h"
#include "game/shell/busy_guard.h"
#include "game/shell/g.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_dialog.h"

using namespace engine;

namespace {
constexpr int kSlimeToken = static_cast<int>(EValueType::Slime);
} // namespace

bool UIPanelChallengeSlime::NeedRedTip() const { return ChallengeSystem::NeedRed_Slime(); }

std::vector<std::string_view> UIPanelChallengeSlime::Rules() const {
  return {"1.关卡限时2分30秒，请在规定时间内尽可能多地击杀史莱姆。",
          "2.累计击杀达到指定数量后，可获得一次技能选择机会。",
          "3.根据击杀的史莱姆总数发放「史莱姆讨伐证明」，可在史莱姆商店中兑换奖励。"};
}

void UIPanelChallengeSlime::Bind() {
  TriesPanel::Bind();
  findButton("Btns/BtnOk")->clicks.add(UISlimeShop::Show);
  findButton("BtnSweep")->clicks.add([this] { return Sweep(); });
  findButton("Rank/BtnOk")->clicks.add([this] { return Lobby::Sdk::OpenRank(ChallengeSystem::GetRankName(Type)); });
  GameEventCenter::Add(GameEvent::OnItemChange, this, &UIPanelChallengeSlime::OnItemChange);
}

void UIPanelChallengeSlime::Refresh() {
  TriesPanel::Refresh();
  findButton("Btns/BtnOk")->setText(G::R("兑换商店"));
  findButton("BtnSweep")->setText(G::R("扫荡"));
  const int best = ChallengeSystem::GetData(Type).best;
  findText("Rank/MyBest")->setText(formatText(G::R("最佳成绩:{0}"), UIHelper::doTransNumTo_K_M(best)));
  RefreshRank(ChallengeSystem::GetRankName(Type));
  RefreshCurrency();
}

void UIPanelChallengeSlime::RefreshTodayCount() {
  TriesPanel::RefreshTodayCount();
  const auto sweep = findButton("BtnSweep");
  // A sweep pays by the best result, so the button is hidden until there is one. Once the attempts
  // are used up, it stays visible but disabled.
  sweep->SetActive(ChallengeSystem::GetData(Type).best > 0);
  sweep->SetEnable(AttemptsLeft() > 0);
}

void UIPanelChallengeSlime::RefreshCurrency() {
  findText("Currency/Name")->setText("x" + UIHelper::doTransNumTo_K_M(ItemsSystem::GetItemCount(kSlimeToken)));
}

void UIPanelChallengeSlime::OnItemChange(const ItemChangeData& data) {
  if (data.item->itemId == kSlimeToken) RefreshCurrency();
}

int UIPanelChallengeSlime::Enter(int heroItemId, int gunItemId) {
  return ChallengeSystem::EnterSlimeFarm(heroItemId, gunItemId);
}

Task<> UIPanelChallengeSlime::Sweep() {
  const BusyGuard guard(m_busy);
  // The guard lives until the coroutine ends, so a second tap cannot open another dialog while the
  // first one waits for its answer.
  if (!guard || !IsUnlocked()) co_return;
  // The best result doubles as the number of tokens offered: with a best of 250, the dialog
  // promises 250.
  const std::string question =
      formatText(G::R("根据你的最佳成绩, 扫荡将获得{0}个「{1}」, 是否继续?"), ChallengeSystem::GetData(Type).best,
                 ItemsDeploy::GetDeploy(kSlimeToken)->GetName());
  if (!co_await UIDialog::Show(question)) co_return;
  ShowRewards(ChallengeSystem::RpcSlimeSweep(), "RpcSlimeSweep");
  // The panel may have been disposed while the dialog was open, and its widgets must not be
  // touched then.
  if (!disposed) RefreshTodayCount();
}
