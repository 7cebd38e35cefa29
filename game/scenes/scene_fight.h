// The lobby's half of a battle. It hears what the battle tells and sends it commands, never touching the simulation;
// keeps the fight's record and the display up to date; and leads through the moments in which the battle stands still:
// the choices of skills, the hero's death, the end. These wait in one queue and come one after another.
#pragma once

#include "engine/async/task.h"
#include "game/meta/data/fight.h"
#include "game/meta/data/item_struct.h"
#include "game/scenes/fight_screens.h"
#include "game/shell/battle_tables.h"
#include "game/shell/scene_base.h"

#include <deque>
#include <memory>
#include <optional>
#include <string_view>
#include <vector>

struct SkillOffer;

struct BattleLevel {
  int level = 1;
  int nextLevelNeed = 0; // shown after the slash; 0: nothing
  float percent = 0;     // of the way to the next level, 0 to 1
};

// Windows keep it as a shared_ptr; it outlives them.
struct SceneFight : SceneBase, engine::SharedTaskOwner {
  template<class T = void> using Task = engine::Task<T>;

  // The records are shared with the saved fight: what happens here is what is saved.
  SceneFight(std::shared_ptr<FightStruct> fight, std::shared_ptr<FightTempData> statistics);

  void OnInit() override;
  void OnUpdate(float deltaTime) override;
  void OnLeave() override;
  void OnEvent(const EventData& event) override;

  // ---- the fight, as windows show it
  const FightRuntime& m_runtime() const { return m_data->Runtime; }
  int MissionId() const { return m_data->MissionId; }
  int HeroItemId() const { return m_data->HeroItemId; }
  int GunItemId() const { return m_data->GunItemId; }
  EChallengeType ChallengeType() const { return m_data->Type; }
  int Difficult() const { return m_data->Difficult; } // EDifficult, or the level of a challenge
  int CurrChrId() const { return m_data->PlayerProps.UseChrId; }
  int FreeRerollTotal() const { return m_data->FreeReroll; }
  int AdRerollTotal() const { return m_data->AdReroll; }
  const std::vector<int>& missionWords() const { return m_data->MissionWords; }
  int SpendTime() const;
  int killBossCount() const { return m_tempData->KillBoss; }
  const std::vector<int>& curChrChips() const;
  const FightChrData* CurrChr() const;
  RuntimeChr& GetRuntimeChr(int chrId); // made when it is missing
  float ChrWeak() const;                // of the hero in use
  int GetLogCurrWeakNess() const;
  const std::vector<int>& GetChrLearnSkillList(int chrId) { return GetRuntimeChr(chrId).List; }

  // ---- words of the mission and of the hero's chips
  float GetSumWordParam(EWordKey key) const;
  std::vector<int> GetWordParamList(EWordKey key) const;

  // ---- experience and skills
  void AddExp(int exp);
  static int GetLevel(int totalExp);
  BattleLevel GetLevelAndProgress(int totalExp) const; // the slime hunt counts kills instead
  void GmAddLevel();
  bool DebugBanLevelUp = false;                               // levels come without a choice
  const std::vector<const SkillSelectDeploy*>& allowSkills(); // of the classes that the player owns
  void LearnNormalSkill(int skillId, int chrId);
  bool CheckSkillLearned(int skillId, int chrId) const; // fillers can be learned again and again
  bool CheckSkillCanLearn(int skillId, int chrId) const;

  // ---- what buttons do
  void DoManualShield();
  Task<> SaveFight(); // to go on with it after a restart
  // Settles the fight, shows the result and leads back to the city. Once it has begun, further calls do nothing.
  Task<> DoMissionEnd(float delay, bool isWin);
  bool ended() const { return m_bMissionEnd; }

private:
  enum class EUIStack : int { StartChoose, ChooseFullSkill, LevelUp, Dead, MissionEnd };
  struct UIStack {
    EUIStack type{};
    float delay = 0; // seconds before the window
    int param = 0;   // a level, a number of choices, or a flag
  };
  struct QueueGuard;

  std::shared_ptr<SceneFight> self() { return std::static_pointer_cast<SceneFight>(shared_from_this()); }
  std::vector<float> WordParams(EWordKey key) const;

  Task<> OnPlayerInited();
  void LearnStartSkills();
  Task<> UpdateUIStack();
  void AddChoice(const GainedChoice& choice);
  void Count(const EventData& event);
  void OnBattleNotice(EBattleNotice notice);
  Task<> DoTimeOver();
  void CountKills(int kills, int monster, int creatureType);
  void OpenDailyBox(int box);

  Task<> DoLevelUp(float delay, int level, int chrId);
  Task<int> DoSelectSkill(int level, int chrId);
  Task<> DoStartSelect(float delay, int level, int chrId);
  Task<> DoFirstSelectSkill(int level, int chrId);
  Task<> DoStartSelectFull(float delay, int totalCt, int chrId);
  Task<> DoSelectFullSkill(int chrId);
  SkillOffer MakeSkillOffer(int chrId);
  void LearnDebris(int skillId, int chrId);
  int FreeRerollsLeft() const { return m_data->FreeReroll - m_data->Runtime.FreeReroll; }
  int AdRerollsLeft() const { return m_data->AdReroll - m_data->Runtime.AdReroll; }
  bool CountReroll(int answer); // false when the answer is none

  bool CanSave() const { return m_curBossCount == 0 && !m_won && !m_bMissionEnd; }
  void UpdateSave(float deltaTime);
  void StoreHp();
  void DelayHpSave();
  void UpdateHpReportDelay();
  void StoreChoices();
  void RecoveryRuntime();
  Task<> ResetPlayerHp();
  void OnHeroDead();
  Task<> DoPlayerDead(float delay, bool resumed);
  void DoPlayerRevive(bool resumed);
  bool CheckCanRevive() const { return m_data->Runtime.RevCt < m_data->ReviveTotal; }
  void LogFirstFight(std::string_view act);
  void UpdateFirstFightLog();

  void DoMissionWin();
  Task<> LeaveUnplayable();
  Task<UIMissionEndRet> ShowResult(bool isWin);
  bool HasForcedAd() const;

  std::shared_ptr<FightStruct> m_data;
  std::shared_ptr<FightTempData> m_tempData;
  std::unique_ptr<FightDisplay> m_display;

  std::deque<UIStack> m_uiStack;
  bool m_waitingUI = false;   // its head is under way
  bool m_won = false;         // the night is won, and its end on the way
  bool m_bMissionEnd = false; // the settlement has begun
  int m_firstReselect = 2;    // other cards for the choice before the battle
  std::optional<std::vector<const SkillSelectDeploy*>> _allowSkills;

  // ---- as the battle has told last
  int m_curBossCount = 0;
  int m_curHp = 0, m_maxHp = 0, m_extraHp = 0;

  float m_saveTimer = 0;
  bool m_hpRestorePending = false; // the saved hearts are still to be given back, and the fresh skills after them
  int m_hpReportDelay = 0;         // frames of battle until it tells hearts that know of the last skill or revive
  int m_loggedMinute = 0;
};
