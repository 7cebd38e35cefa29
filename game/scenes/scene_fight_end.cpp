// The end of a battle: it is settled once, its result is shown, and the player is led back to the city.
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/progression/challenge_system.h"
#include "game/meta/progression/comment_system.h"
#include "game/meta/progression/endless_system.h"
#include "game/meta/progression/fight_system.h"
#include "game/meta/progression/task_system.h"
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

EAdScene placementOf(EChallengeType type, int difficult) {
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

// Guns and heroes are counted by their own tables; tasks name their items.
void tellTasks(ETaskCondition condition, EItemCategory category, const std::vector<ValueKV>& kills) {
  for (const ValueKV& row : kills)
    if (const ItemsDeploy* item = ItemsDeploy::GetDeployByTableId(category, row.id))
      TaskSystem::OnTaskEvent(condition, row.v, static_cast<float>(item->id));
}

void tellTasks(const FightTempData& fight) {
  using enum ETaskCondition;
  const std::pair<ETaskCondition, int> counts[] = {
      {FireMonster, fight.FireCt},
      {VirusMonster, fight.VirusCt},
      {PoisonMonster, fight.PoisonCt},
      {IceMonster, fight.IceCt},
      {SummonKillMonster, fight.SummonKill},
      {InstallTrap, fight.TrapCt},
      {KillBoss, fight.KillBoss},
      {KillEliteBoss, fight.KillBoss + fight.KillElite},
      {KillMonster, fight.Kills},
  };
  for (const auto& [condition, count] : counts) TaskSystem::OnTaskEvent(condition, count);
  TaskSystem::OnTaskEvent(SummonsCount, 1, static_cast<float>(fight.SummonCt));
  tellTasks(GunKillMonster, EItemCategory::Gun, fight.GunKills);
  tellTasks(HeroKillMonster, EItemCategory::Hero, fight.ChrKills);
}

} // namespace

void SceneFight::DoMissionWin() {
  if (MissionId() == 1) AdSystem::PreloadReward(); // for the offer to double the reward
  m_uiStack.push_back({EUIStack::MissionEnd, 1, 1});
}

// Whatever goes wrong on the way, it ends in the city.
Task<> SceneFight::DoMissionEnd(float delay, bool isWin) {
  if (std::exchange(m_bMissionEnd, true)) co_return;
  isWin |= m_sunrise; // whoever leaves while the sun rises has won, too
  co_await wait(delay);
  PauseHelper::Pause("DoMissionEnd");     // until the scene is left
  G::UIManager->CloseOver(UILayer::main); // a break, a choice: too late
  KeepHearts();
  tellTasks(*m_tempData);
  bool doubled = false;
  try {
    const UIMissionEndRet answer = co_await ShowResult(isWin);
    if (answer == UIMissionEndRet::EndlessContinue) co_return; // the next stage opens its scene
    doubled = answer == UIMissionEndRet::ClickAd;
  } catch (...) {
    Dbg::LogException(std::current_exception());
  }
  G::SceneManager->EnterMaincity(ChallengeType());
  if (doubled && isWin) CommentSystem::OnMissionWin(MissionId());
}

Task<UIMissionEndRet> SceneFight::ShowResult(bool isWin) {
  const RpcResult result = Settle(isWin);
  if (result.Ret != 1) {
    Dbg::LogError(compose("关卡结算错误, 错误码:{0}, missionId:{1} type:{2}", result.Ret, MissionId(),
                          enumName(ChallengeType())));
    co_await UIDialog::Show(compose(G::R("未知错误, 错误码:{0}"), result.Ret), true);
    co_return UIMissionEndRet::None;
  }
  const UIMissionEndRet answer = co_await FightScreens::MissionEnd(isWin, ChallengeType(), self(), result.Rewards);
  if (answer == UIMissionEndRet::None && HasForcedAd())
    co_await AdSystem::RaceInterstitial(placementOf(ChallengeType(), Difficult()));
  co_return answer;
}

RpcResult SceneFight::Settle(bool isWin) {
  const FightStruct& fight = *m_data;
  const FightTempData& statistics = *m_tempData;
  const int hero = HeroItemId(), gun = GunItemId();
  const std::vector<int>& skills = GetChrLearnSkillList(CurrChrId());
  switch (fight.Type) {
  case EChallengeType::Gold:
  case EChallengeType::Book:
    return ChallengeSystem::RpcHuntingEnd(fight.Type, fight, statistics, isWin, hero, gun, skills);
  case EChallengeType::Slime: return ChallengeSystem::RpcSlimeEnd(fight, statistics, hero, gun, skills);
  case EChallengeType::Expedition:
    return ChallengeSystem::RpcExpeditionEnd(fight, statistics, isWin, hero, gun, skills, GetLogCurrWeakNess());
  case EChallengeType::Daily:
    return ChallengeSystem::RpcDailyChallengeEnd(fight.TotalDropGold, m_data->Runtime, statistics, isWin, hero, gun,
                                                 skills);
  case EChallengeType::Endless: {
    const auto end = EndlessSystem::RpcEndlessEnd(fight, statistics, isWin, hero, gun, skills);
    return {end.Ret, end.Rewards};
  }
  case EChallengeType::None: break;
  }
  return FightSystem::RpcMissionEnd(fight.MissionId, static_cast<EDifficult>(fight.Difficult), fight.Runtime,
                                    statistics, fight.TotalDropGold, isWin, hero, gun, skills);
}

// The endless run has moved on to its next stage by now, or back to the first.
bool SceneFight::HasForcedAd() const {
  if (ChallengeType() != EChallengeType::Endless) return FightSystem::CheckHasForceAd(*m_data);
  return G::Cfg.adEndless != -1 && EndlessSystem::GetData().curr >= G::Cfg.adEndless;
}
