// The hero's death and revival, and the saves from which a battle that was broken off goes on.
#include "engine/base/text.h"
#include "game/combat/presentation/fight.h"
#include "game/meta/data/saved_fight.h"
#include "game/meta/progression/logger.h"
#include "game/meta/progression/stage_system.h"
#include "game/meta/progression/task_system.h"
#include "game/meta/shop/vip_system.h"
#include "game/scenes/scene_fight.h"
#include "game/shell/battle_event_center.h"
#include "game/shell/dbg.h"
#include "game/shell/pause_helper.h"
#include "game/shell/sound.h"

#include <algorithm>

using namespace engine;

namespace {
constexpr float kSaveEvery = 30; // seconds of battle
}

// ---- saving

// Never while a boss lives: whoever comes back meets him again from the beginning.
Task<> SceneFight::SaveFight() {
  if (!CanSave()) co_return;
  BattleEventCenter::RequestMonsterList();
  co_await frames(1); // for its answer; later one it would miss what has happened since
  if (!CanSave()) co_return;
  m_tempData->enemies = DataTransfer::RuntimeEnemies;
  m_tempData->totalDropExp = DataTransfer::TotalDropExp;
  m_tempData->totalDropGold = DataTransfer::TotalDropGold;
  m_tempData->lyingExp = DataTransfer::LyingExp;
  m_tempData->lyingGold = DataTransfer::LyingGold;
  m_tempData->killBoss = DataTransfer::KillBoss;
  KeepHearts();
  KeepChoices();
  Dbg::LogWarning(compose("start save fight, exp:{0} gold {1}", m_tempData->totalDropExp, m_tempData->totalDropGold));
  Lobby::Fight::SetData(m_data, m_tempData);
}

void SceneFight::UpdateSave(float deltaTime) {
  if (PauseHelper::isPausing()) return;
  m_saveTimer += deltaTime;
  if (m_saveTimer < kSaveEvery) return;
  m_saveTimer = 0;
  SaveFight();
}

void SceneFight::KeepHearts() {
  if (m_heartsWait) return;
  RuntimeChr& hero = GetRuntimeChr(CurrChrId());
  hero.CurHp = m_curHp;
  hero.MaxHp = m_maxHp;
  hero.ExtraHp = m_extraHp;
}

// The experience of a level is saved, and so is the choice that it has brought. The one before the battle comes anyway.
void SceneFight::KeepChoices() {
  FightRuntime& runtime = m_data->Runtime;
  runtime.Choices.clear();
  for (const UIStack& entry : m_uiStack)
    if (entry.type == EUIStack::LevelUp) runtime.Choices.push_back({EChoice::Level, entry.param});
    else if (entry.type == EUIStack::ChooseFullSkill && runtime.FirstSelected)
      runtime.Choices.push_back({EChoice::Series, entry.param});
}

// ---- going on

void SceneFight::RecoveryRuntime() {
  FightRuntime& runtime = m_data->Runtime;
  for (const RuntimeChr& hero : runtime.RuntimeChr)
    for (const int skill : hero.List) BattleEventCenter::AddSkill(skill, hero.ChrId);

  m_heartsWait = true;
  for (const GainedChoice& choice : std::exchange(runtime.Choices, {})) AddChoice(choice);
  if (!m_data->FromResume) return void(ResetPlayerHp());
  // Nobody has to look for a box that lay on the street.
  if (ChallengeType() == EChallengeType::Daily)
    for (int box = runtime.DailyBox + 1; box <= m_tempData->killBoss; ++box) OpenDailyBox(box);
  const RuntimeChr& hero = GetRuntimeChr(CurrChrId());
  const bool fell = hero.MaxHp > 0 && hero.CurHp + hero.ExtraHp <= 0;
  if (!runtime.IsDead && !fell) return void(ResetPlayerHp());
  PauseHelper::Pause("DoPlayerDead"); // the battle has begun with a living hero
  m_uiStack.push_back({EUIStack::Dead, 1, 1});
}

// Skills that give hearts are learned in the first frames that are no pause; the hearts are counted after them.
Task<> SceneFight::ResetPlayerHp() {
  for (int frame = 0; frame < 20; frame += !PauseHelper::isPausing()) co_await frames(1);
  const RuntimeChr& hero = GetRuntimeChr(CurrChrId());
  if (hero.CurHp + hero.ExtraHp > 0) { // else it was never saved
    const auto number = [](int value) { return static_cast<float>(value); };
    DataTransfer::ToBattleEvents.push_back(
        {EEventCommand::ResetHp, number(hero.CurHp), number(hero.MaxHp), number(hero.ExtraHp)});
    co_await frames(4); // until the battle tells them itself
  }
  m_heartsWait = false;
}

// ---- death

// `again`: the fight was saved in this moment.
Task<> SceneFight::DoPlayerDead(float delay, bool again) {
  FightRuntime& runtime = m_data->Runtime;
  if (!again) {
    runtime.IsDead = true;
    ++runtime.DeadCt;
    SaveFight();
  }
  co_await wait(delay);
  if (m_sunrise || m_bMissionEnd) co_return; // he has won in his sleep
  if (!CheckCanRevive()) co_return m_uiStack.push_back({EUIStack::MissionEnd, 0, 0});

  const PauseReason pause("DoPlayerDead");
  Sound::PauseMusic(true);
  if (co_await FightScreens::Dead(self(), m_data->ReviveTotal - runtime.RevCt)) {
    LogFirstFight("revive");
    DoPlayerRevive(again);
  } else {
    m_uiStack.push_back({EUIStack::MissionEnd, 0, 0});
  }
}

void SceneFight::DoPlayerRevive(bool again) {
  const int moreHearts = VipSystem::CheckHasPermission(EVipPermission::ReviveCount) ? 1 : 0;
  if (again) {
    RuntimeChr& hero = GetRuntimeChr(CurrChrId());
    if (hero.MaxHp > 0) hero.CurHp = hero.MaxHp += moreHearts;
    ResetPlayerHp();
  } else {
    BattleEventCenter::Revive(moreHearts);
  }
  Sound::PauseMusic(false);
  m_data->Runtime.IsDead = false;
  ++m_data->Runtime.RevCt;
  TaskSystem::OnTaskEvent(ETaskCondition::Revive, 1);
  SaveFight();
}

// ---- how newcomers fare

void SceneFight::LogFirstFight(std::string_view act) {
  if (StageSystem::PassFirst()) return;
  Lobby::Logger::LogFirstFight(act, SpendTime(), Combat::Fight::GetFps(), HeroItemId(), GunItemId(),
                               GetChrLearnSkillList(CurrChrId()));
}

// Each minute of the first four.
void SceneFight::UpdateFirstFightLog() {
  const int minute = std::min(SpendTime() / 60, 4);
  if (minute <= m_loggedMinute) return;
  m_loggedMinute = minute;
  LogFirstFight("step" + std::to_string(minute));
}
