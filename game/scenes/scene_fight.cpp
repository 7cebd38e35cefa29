#include "game/scenes/scene_fight.h"

#include "engine/base/log.h"
#include "engine/base/maths.h"
#include "engine/base/text.h"
#include "game/combat/presentation/camera.h"
#include "game/combat/presentation/fight.h"
#include "game/meta/data/hero_tables.h"
#include "game/meta/data/powerup_tables.h"
#include "game/meta/data/saved_fight.h"
#include "game/meta/progression/logger.h"
#include "game/meta/progression/skill_select_helper.h"
#include "game/meta/progression/stage_system.h"
#include "game/shell/battle_event_center.h"
#include "game/shell/g.h"
#include "game/shell/game_init.h"
#include "game/shell/pause_helper.h"
#include "game/shell/sound.h"

#include <algorithm>

using namespace engine;

namespace {

constexpr float kVictoryGraceSeconds = 6; // how long after the time limit a victory still counts

// Adds `kills` to the count of a monster, gun or hero.
void addKills(std::vector<ValueKV>& rows, int id, int kills) {
  if (id <= 0) return;
  const auto row = std::ranges::find(rows, id, &ValueKV::id);
  if (row == rows.end()) rows.push_back({id, kills});
  else row->v += kills;
}

} // namespace

SceneFight::SceneFight(std::shared_ptr<FightStruct> fight, std::shared_ptr<FightTempData> statistics)
    : m_data(std::move(fight)), m_tempData(std::move(statistics)) {}

// ---- the scene

void SceneFight::OnInit() {
  if (const MissionDeploy* mission = MissionDeploy::GetDeploy(MissionId()))
    Combat::MainCamera::Init(mission->GetCameraDist());
  if (const SceneDeploy* sceneRow = SceneDeploy::GetDeploy(m_data->SceneId)) Sound::PlayMusic(sceneRow->Bgm);
  m_display = FightScreens::Display(self());
  DataTransfer::InFight = true;
  GameInit::Fadeout();
}

void SceneFight::OnUpdate(float deltaTime) {
  if (m_bMissionEnd) return;
  if (!m_waitingUI) UpdateUIStack();
  UpdateHpReportDelay();
  // Doesn't save in the last 5 seconds of the battle.
  if (m_tempData->SpendTime < m_tempData->TotalTime - 5) UpdateSave(deltaTime);
  UpdateFirstFightLog();
}

void SceneFight::OnLeave() {
  m_display = nullptr;
  DataTransfer::InFight = false;
}

// ---- start

Task<> SceneFight::OnPlayerInited() {
  co_await frames(10);
  // The battle was won already, but the game ended before it showed the result.
  if (won()) {
    PauseHelper::Pause("DoMissionEnd"); // no monsters may appear before the result
    m_hpRestorePending = true;          // keeps the saved hearts
    co_return DoMissionWin();
  }
  const bool resumed = m_data->FromResume;
  // A new player's first battle starts without a choice of skills.
  const bool isFirstBattle = !StageSystem::PassFirst();
  if (resumed || ChallengeType() == EChallengeType::Endless) RecoveryRuntime();
  LearnStartSkills();
  if (!isFirstBattle && !m_runtime().FirstSelected) {
    if (m_data->FirstFullCt > 0) m_uiStack.push_back({EUIStack::ChooseFullSkill, 0.4f, m_data->FirstFullCt});
    else
      m_uiStack.push_back(
          {EUIStack::StartSkillChoice, 0.4f, GetLevelAndProgress(GetRuntimeChr(CurrChrId()).Exp).level});
  }
  if (isFirstBattle && resumed) Lobby::Logger::LogFirstFight("resume", 0, 0, HeroItemId(), GunItemId(), {});
  if (!resumed && ChallengeType() != EChallengeType::Endless) SaveFight();
}

// Learns the skills that the mission's modifiers and the hero's chips grant, except those that a resumed battle already
// has.
void SceneFight::LearnStartSkills() {
  for (const int skill : GetWordParamList(EWordKey::InitSkillId))
    for (const FightChrData& hero : m_data->ChrList)
      if (std::ranges::count(GetChrLearnSkillList(hero.ChrId), skill) == 0) LearnNormalSkill(skill, hero.ChrId);
}

// ---- window queue

// Removes the first entry of the queue when its window is done, even after an exception. Until then the entry stays in
// the queue, so that a save includes it.
struct SceneFight::WindowQueueGuard {
  SceneFight& fight;
  explicit WindowQueueGuard(SceneFight& fight) : fight(fight) { fight.m_waitingUI = true; }
  ~WindowQueueGuard() {
    fight.m_uiStack.pop_front();
    fight.m_waitingUI = false;
  }
};

// Opens the next window of the queue and waits until it is closed.
Task<> SceneFight::UpdateUIStack() {
  if (m_uiStack.empty()) co_return;
  const WindowQueueGuard guard(*this);
  const UIStack entry = m_uiStack.front();
  switch (entry.type) {
  case EUIStack::StartSkillChoice: co_return co_await DoStartSelect(entry.delay, entry.param, CurrChrId());
  case EUIStack::ChooseFullSkill: co_return co_await DoStartSelectFull(entry.delay, entry.param, CurrChrId());
  case EUIStack::LevelUp: co_return co_await DoLevelUp(entry.delay, entry.param, CurrChrId());
  case EUIStack::Dead: co_return co_await DoPlayerDead(entry.delay, entry.param == 1);
  case EUIStack::MissionEnd: co_return co_await DoMissionEnd(entry.delay, entry.param == 1);
  }
}

// Queues a window in which the player chooses skills. After a victory, stores the choice instead, for the next stage of
// an endless run.
void SceneFight::AddChoice(const EarnedSkillChoice& choice) {
  const EUIStack window = choice.id == ESkillChoice::Level ? EUIStack::LevelUp : EUIStack::ChooseFullSkill;
  if (won()) m_data->Runtime.Choices.push_back(choice);
  else m_uiStack.push_back({window, 0.4f, choice.v});
}

// ---- events from the battle

void SceneFight::OnEvent(const EventData& event) {
  HandleEvent(event);
  if (m_display) m_display->OnEvent(event);
}

void SceneFight::HandleEvent(const EventData& event) {
  using enum EEventCommand;
  const int param1 = toInt(event.Param1), param2 = toInt(event.Param2), param3 = toInt(event.Param3);
  FightRuntime& runtime = m_data->Runtime;
  FightTempData& statistics = *m_tempData;

  switch (event.Command) {
  case PlayerInited: return void(OnPlayerInited());
  case MissionWin: return DoMissionWin();
  case InitFailed: return void(LeaveUnplayable());
  case Dead: return OnHeroDead();
  case BattleNotice: return OnBattleNotice(static_cast<EBattleNotice>(param1));
  case DailyBox1: return OpenDailyBox(1);
  case DailyBox2: return OpenDailyBox(2);
  case DailyBox3: return OpenDailyBox(3);

  // ---- the hero's state
  case AddExp: // in the slime hunt, each kill gives experience instead
    if (ChallengeType() != EChallengeType::Slime) this->AddExp(param1);
    return;
  case AddGold: runtime.PickGold += param1; return;
  case UI_GetSkillDebris: // shards are not collected in daily challenges
    if (ChallengeType() != EChallengeType::Daily) SkillSelectHelper::ActiveDebris(runtime, param1, param2);
    return;
  case SyncPlayerHp: m_curHp = param1, m_maxHp = param2, m_extraHp = param3; return;
  case SyncGlobalTime:
    statistics.SpendTime = event.Param1;
    statistics.TotalTime = event.Param2;
    m_curBossCount = param3;
    return;

  // ---- statistics for tasks
  case KillCount: return CountKills(param1, param2, param3);
  case SummonKillCount: statistics.SummonKill += param1; return;
  case GunKillCount: return addKills(statistics.GunKills, param2, param1);
  case HeroKillCount: return addKills(statistics.ChrKills, param2, param1);
  case OnSacrifice: ++runtime.Sacrifice; return;
  case FireMonster: ++statistics.FireCt; return;
  case IceMonster: ++statistics.IceCt; return;
  case VirusMonster: ++statistics.VirusCt; return;
  case PoisonMonster: ++statistics.PoisonCt; return;
  case InstallTrap: ++statistics.TrapCt; return;
  case SummonsCount: statistics.SummonCt = param1; return;
  default: return;
  }
}

void SceneFight::CountKills(int kills, int monster, int creatureType) {
  if (ChallengeType() == EChallengeType::Slime) AddExp(kills);
  m_data->Runtime.Kills += kills;
  m_tempData->Kills += kills;
  addKills(m_tempData->KillList, monster, kills);
  if (creatureType == static_cast<int>(ECreatureType::Elite)) m_tempData->KillElite += kills;
  if (creatureType == static_cast<int>(ECreatureType::Boss)) m_tempData->KillBoss += kills;
}

// The first two boxes let the player choose a series of skills. The third one ends the battle.
void SceneFight::OpenDailyBox(int box) {
  m_data->Runtime.DailyBox = box;
  if (box < 3) AddChoice({ESkillChoice::Series, 1});
}

void SceneFight::OnBattleNotice(EBattleNotice notice) {
  if (notice == EBattleNotice::TimeOver) DoTimeOver();
  if (notice == EBattleNotice::Sunrise && !won() && !m_bMissionEnd) OnVictory();
}

// Saves the victory, because the result window opens only after an animation. If the game ends before, the next start
// shows the result.
void SceneFight::OnVictory() {
  m_data->Runtime.Won = true;
  m_tempData->lyingGold = DataTransfer::UncollectedGold;
  StoreHp();
  StoreChoices(); // if the game ends now, the next stage of an endless run offers the open choices
  Lobby::Fight::SetData(m_data, m_tempData);
  // While the game runs, the open choices stay in the queue. The list is for choices that are earned from now on, see
  // AddChoice.
  m_data->Runtime.Choices.clear();
}

// Pauses the battle, and queues the result window a few seconds later. The delay gives the battle time to report a
// victory in the last moment, which still counts.
Task<> SceneFight::DoTimeOver() {
  PauseHelper::Pause("timeover");
  co_await wait(kVictoryGraceSeconds);
  m_uiStack.push_back({EUIStack::MissionEnd, 0, 0});
}

// ---- data for windows

int SceneFight::SpendTime() const { return toInt(m_tempData->SpendTime); }

const FightChrData* SceneFight::CurrChr() const { return FightUtils::ActiveHero(*m_data); }

const std::vector<int>& SceneFight::curChrChips() const {
  static const std::vector<int> noChips;
  const FightChrData* hero = CurrChr();
  return hero ? hero->Chips : noChips;
}

// Returns the fatigue of the selected hero, 0 to 1.
float SceneFight::ChrWeak() const {
  const FightChrData* hero = CurrChr();
  return hero ? hero->Weak : 0;
}
int SceneFight::GetLogCurrWeakNess() const { return toInt(ChrWeak() * 100); }

RuntimeChr& SceneFight::GetRuntimeChr(int chrId) {
  auto& heroes = m_data->Runtime.RuntimeChr;
  const auto hero = std::ranges::find(heroes, chrId, &RuntimeChr::ChrId);
  return hero != heroes.end() ? *hero : heroes.emplace_back(RuntimeChr{.ChrId = chrId});
}

// ---- effects of the mission's modifiers and the hero's chips

std::vector<float> SceneFight::ModifierValues(EWordKey key) const {
  std::vector<float> params;
  for (const int modifier : missionWords())
    if (const auto* row = MissionWordDeploy::GetDeploy(modifier); row && row->Key == key) params.push_back(row->Param1);
  for (const int chip : curChrChips())
    if (const auto* row = ChipListDeploy::GetDeploy(chip); row && row->Key == key) params.push_back(row->KeyParam);
  return params;
}

float SceneFight::GetSumWordParam(EWordKey key) const {
  float sum = 0;
  for (const float param : ModifierValues(key)) sum += param;
  return sum;
}

std::vector<int> SceneFight::GetWordParamList(EWordKey key) const {
  std::vector<int> params;
  for (const float param : ModifierValues(key)) params.push_back(toInt(param));
  return params;
}

// ---- actions of buttons

void SceneFight::DoManualShield() { BattleEventCenter::ManualShield(); }
