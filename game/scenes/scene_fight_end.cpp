// SceneFight: settles the battle, shows its result and returns to the city.
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "game/meta/data/saved_fight.h"
#include "game/meta/progression/challenge_system.h"
#include "game/meta/progression/comment_system.h"
#include "game/meta/progression/endless_system.h"
#include "game/meta/progression/fight_system.h"
#include "game/meta/shop/ad_system.h"
#include "game/scenes/scene_fight.h"
#include "game/scenes/scene_loader.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/shell/pause_helper.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/widgets/ui_dialog.h"

using namespace engine;

namespace {

EAdScene adPlacementOf(EChallengeType type, int difficult) {
  switch (type) {
  case EChallengeType::Gold: return EAdScene::InterChallengeGold;
  case EChallengeType::Book: return EAdScene::InterChallengeBook;
  case EChallengeType::Slime: return EAdScene::InterSlime;
  case EChallengeType::Expedition: return EAdScene::InterExpedition;
  case EChallengeType::Daily: return EAdScene::InterDaily;
  case EChallengeType::Endless: return EAdScene::InterEndless;
  case EChallengeType::None: break;
  }
  switch (static_cast<EDifficult>(difficult)) {
  case EDifficult::Hard: return EAdScene::InterHard;
  case EDifficult::Evil: return EAdScene::InterEvil;
  default: return EAdScene::InterEasy;
  }
}

} // namespace

void SceneFight::DoMissionWin() {
  if (MissionId() == 1) AdSystem::PreloadReward(); // the result window offers to double the reward for an ad
  m_uiStack.push_back({EUIStack::MissionEnd, 1, 1});
}

// Returns to the city if the battle can't start, and deletes the saved fight, so that the player isn't asked to resume
// it.
Task<> SceneFight::LeaveUnplayable() {
  m_bMissionEnd = true;
  ChallengeSystem::RefundAttempt(ChallengeType());
  Lobby::Fight::SetData(nullptr);
  co_await UIDialog::Show(G::R("这场战斗无法开始。"), true);
  G::SceneManager->EnterMaincity(ChallengeType());
}

// Always ends in the city, even if settling the fight or a window throws.
Task<> SceneFight::DoMissionEnd(float delay, bool isWin) {
  if (std::exchange(m_bMissionEnd, true)) co_return;
  isWin |= won(); // the player may leave during the final animation of a victory
  co_await wait(delay);
  PauseHelper::Pause("DoMissionEnd");      // until the scene is left
  G::UIManager->CloseAbove(UILayer::main); // closes an open pause or skill window
  StoreHp();
  // After a victory, the gold on the ground flies to the hero. If the player leaves before, or if a window pauses the
  // battle, it doesn't reach him.
  if (won()) m_data->Runtime.PickGold += DataTransfer::UncollectedGold;
  bool rewardDoubled = false;
  try {
    const UIMissionEndRet answer = co_await ShowResult(isWin);
    if (answer == UIMissionEndRet::EndlessContinue) co_return; // the next stage opens its scene
    rewardDoubled = answer == UIMissionEndRet::ClickAd;
  } catch (...) {
    Dbg::LogException(std::current_exception());
  }
  G::SceneManager->EnterMaincity(ChallengeType());
  if (rewardDoubled && isWin) CommentSystem::OnMissionWin(MissionId());
}

Task<UIMissionEndRet> SceneFight::ShowResult(bool isWin) {
  const RpcResult result = FightSystem::Settle(*m_data, *m_tempData, isWin);
  if (result.Ret != 1) {
    Dbg::LogError(formatText("关卡结算错误, 错误码:{0}, missionId:{1} type:{2}", result.Ret, MissionId(),
                             enumName(ChallengeType())));
    co_await UIDialog::Show(formatText(G::R("未知错误, 错误码:{0}"), result.Ret), true);
    co_return UIMissionEndRet::None;
  }
  const UIMissionEndRet answer = co_await FightScreens::MissionEnd(isWin, ChallengeType(), self(), result.Rewards);
  if (answer == UIMissionEndRet::None && HasForcedAd())
    co_await AdSystem::RaceInterstitial(adPlacementOf(ChallengeType(), Difficult()));
  co_return answer;
}

// Returns whether an ad follows the result window. In an endless run, this depends on the stage that is played next,
// which ShowResult has already set.
bool SceneFight::HasForcedAd() const {
  if (ChallengeType() == EChallengeType::Endless) return EndlessSystem::IsAdDue(EndlessSystem::GetData().curr);
  return FightSystem::CheckHasForceAd(*m_data);
}
