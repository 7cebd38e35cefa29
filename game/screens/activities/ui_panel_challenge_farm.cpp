/*
 * Shows the current level of a farming challenge with its rewards, and lets the player sweep the
 * previous level without a battle. The base panel handles the tries, and the book and gold
 * variants supply their own rewards and red dot.
 */
#include "game/screens/activities/ui_panel_challenge_farm.h"

#include "engine/base/text.h"
#include "game/meta/data/challenge_tables.h"
#include "game/meta/progression/challenge_system.h"
#include "game/shell/g.h"
#include "game/ui/model/ui_text.h"

using namespace engine;

void UIPanelChallengeFarm::Bind() {
  TriesPanel::Bind();
  findObject("BtnInfo")->SetActive(false);
  findButton("Btns/BtnOk")->clicks.add([this] { Sweep(); });
}

void UIPanelChallengeFarm::Refresh() {
  TriesPanel::Refresh();
  const int level = ChallengeSystem::GetData(Type).diff;
  findText("Name/txt")->setText(formatText(G::R("第{0}层"), level));
  findButton("Btns/BtnOk")->setText(G::R("扫荡上一关"));
  // At level 1 there is no earlier level to sweep, so the button is hidden.
  findObject("Btns/BtnOk")->SetActive(level > 1);
  ShowRewardIcons("Rewards", Rewards());
}

void UIPanelChallengeFarm::RefreshTodayCount() {
  TriesPanel::RefreshTodayCount();
  findButton("Btns/BtnOk")->SetEnable(AttemptsLeft() > 0);
}

void UIPanelChallengeFarm::Sweep() {
  // A sweep has to pass the same check as a start.
  if (!CheckStart()) return;
  ShowRewards(ChallengeSystem::RpcHuntingSweep(Type), "RpcHuntingSweep");
  RefreshTodayCount();
}

int UIPanelChallengeFarm::Enter(int heroItemId, int gunItemId) {
  return ChallengeSystem::EnterHunting(Type, heroItemId, gunItemId);
}

// ---- rewards

bool UIPanelChallengeFarmBook::NeedRedTip() const { return ChallengeSystem::NeedRed_Book(); }
// Books take the rewards stored with the challenge data, while gold looks up the drops of the
// current level.
std::vector<ItemStruct> UIPanelChallengeFarmBook::Rewards() const { return ChallengeSystem::GetData(Type).cacheRwd; }

bool UIPanelChallengeFarmGold::NeedRedTip() const { return ChallengeSystem::NeedRed_Gold(); }
std::vector<ItemStruct> UIPanelChallengeFarmGold::Rewards() const {
  const ChallengeListDeploy* level =
      ChallengeDeploy::GetDeploy(Type)->GetMissionDeploy(ChallengeSystem::GetData(Type).diff);
  // A level without a row shows no rewards.
  return level ? level->GetDrops() : std::vector<ItemStruct>();
}
