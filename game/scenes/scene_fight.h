// The scene of a battle, without the simulation: it only receives the simulation's events and sends it commands. Keeps
// the fight record and the display up to date. Opens the windows that pause the battle, one at a time: skill choices,
// revive, result.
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

// Level and progress of the hero in this battle.
struct BattleLevel {
  int level = 1;
  int nextLevelNeed = 0; // total kills for the next level of the slime hunt; 0: not shown
  float percent = 0;     // progress to the next level, 0 to 1
};

// The scene of a battle. Windows share its ownership, because they may still be open when the scene is left.
struct SceneFight : SceneBase, engine::SharedTaskOwner {
  template<class T = void> using Task = engine::Task<T>;

  // Shares both records with the saved fight and changes them during the battle, so that each save contains the current
  // state.
  SceneFight(std::shared_ptr<FightStruct> fight, std::shared_ptr<FightTempData> statistics);

  void OnInit() override;
  void OnUpdate(float deltaTime) override;
  void OnLeave() override;
  void OnEvent(const EventData& event) override;

  // ---- data for windows
  const FightRuntime& m_runtime() const { return m_data->Runtime; } // the player's progress in this battle
  int MissionId() const { return m_data->MissionId; }
  int HeroItemId() const { return m_data->HeroItemId; }
  int GunItemId() const { return m_data->GunItemId; }
  EChallengeType ChallengeType() const { return m_data->Type; }
  int Difficult() const { return m_data->Difficult; }            // EDifficult, or the level of a challenge
  int CurrChrId() const { return m_data->PlayerProps.UseChrId; } // the selected hero
  // A reroll replaces the offered skills with others. Limits for the whole battle: free rerolls, and rerolls for ads.
  int FreeRerollTotal() const { return m_data->FreeReroll; }
  int AdRerollTotal() const { return m_data->AdReroll; }
  const std::vector<int>& missionWords() const { return m_data->MissionWords; } // ids of the mission's modifiers
  int SpendTime() const;                                                        // seconds since the battle began
  int killBossCount() const { return m_tempData->KillBoss; }
  const std::vector<int>& curChrChips() const; // chip ids of the selected hero
  const FightChrData* CurrChr() const;         // the selected hero
  RuntimeChr& GetRuntimeChr(int chrId);        // adds the hero if missing
  float ChrWeak() const;                       // fatigue of the selected hero, 0 to 1; slows him and reduces his damage
  int GetLogCurrWeakNess() const;              // ChrWeak() in percent, for logs
  const std::vector<int>& GetChrLearnSkillList(int chrId) { return GetRuntimeChr(chrId).List; } // learned skills

  // ---- effects of the mission's modifiers ("mission words") and of the selected hero's chips
  float GetSumWordParam(EWordKey key) const;             // sum of all effects of this kind
  std::vector<int> GetWordParamList(EWordKey key) const; // value of each effect, such as a skill id

  // ---- experience and skills
  void AddExp(int exp);
  static int GetLevel(int totalExp);
  BattleLevel GetLevelAndProgress(int totalExp) const;        // in the slime hunt, totalExp is the number of kills
  void GmAddLevel();                                          // cheat for developers: gains one level
  bool DebugBanLevelUp = false;                               // for developers: new levels open no choice of skills
  const std::vector<const SkillSelectDeploy*>& allowSkills(); // skills of the classes that the player owns
  void LearnNormalSkill(int skillId, int chrId);
  bool CheckSkillLearned(int skillId, int chrId) const; // always false for skills that can be learned repeatedly
  bool CheckSkillCanLearn(int skillId, int chrId) const;

  // ---- actions of buttons
  void DoManualShield(); // restores the hero's broken shield for one heart
  Task<> SaveFight();    // lets the player resume the battle after a restart
  // Settles the fight, shows the result and returns to the city. Only the first call has an effect.
  Task<> DoMissionEnd(float delay, bool isWin);
  bool ended() const { return m_bMissionEnd; }
  bool won() const { return m_runtime().Won; } // true from the beginning of the victory's animation

private:
  // Types of the windows that open during a battle. They wait in a queue, so that only one is open at a time.
  enum class EUIStack : int { StartSkillChoice, ChooseFullSkill, LevelUp, Dead, MissionEnd };
  struct UIStack { // an entry of the queue
    EUIStack type{};
    float delay = 0; // seconds until the window opens
    // The meaning depends on the type. ChooseFullSkill: how many series of skills the player may choose. Dead: 1 if the
    // battle was resumed. MissionEnd: 1 if the battle was won. Other types: the hero's level.
    int param = 0;
  };
  struct WindowQueueGuard; // removes a window from the queue when it is done

  std::shared_ptr<SceneFight> self() { return std::static_pointer_cast<SceneFight>(shared_from_this()); }
  std::vector<float> ModifierValues(EWordKey key) const;

  Task<> OnPlayerInited(); // starts or resumes the battle when the hero exists
  void LearnStartSkills();
  // Opens the next window of the queue and waits until it is closed.
  Task<> UpdateUIStack();
  void AddChoice(const EarnedSkillChoice& choice); // queues a choice of skills
  void HandleEvent(const EventData& event);
  void OnBattleNotice(EBattleNotice notice);
  void OnVictory();
  Task<> DoTimeOver(); // ends the battle when its time is up
  void CountKills(int kills, int monster, int creatureType);
  void OpenDailyBox(int box);

  // These functions let the player choose skills: DoLevelUp after a new level, DoStartSelect before the battle, and
  // DoStartSelectFull before the battle or after opening a box. `delay`: seconds until the window opens.
  Task<> DoLevelUp(float delay, int level, int chrId);
  Task<int> DoSelectSkill(int level, int chrId);
  Task<> DoStartSelect(float delay, int level, int chrId);
  Task<> DoFirstSelectSkill(int level, int chrId);
  // `totalCt`: how many skill series the player may choose
  Task<> DoStartSelectFull(float delay, int totalCt, int chrId);
  Task<> DoSelectFullSkill(int chrId);
  SkillOffer MakeSkillOffer(int chrId); // collects the conditions that decide which skills are offered
  void AddSkillShard(int skillId, int chrId);
  int FreeRerollsLeft() const { return m_data->FreeReroll - m_data->Runtime.FreeReroll; }
  int AdRerollsLeft() const { return m_data->AdReroll - m_data->Runtime.AdReroll; }
  bool CountReroll(int answer); // false if the answer isn't a reroll

  bool CanSave() const { return m_curBossCount == 0 && !won() && !m_bMissionEnd; }
  void UpdateSave(float deltaTime);
  void StoreHp();     // copies the reported hearts into the fight record
  void DelayHpSave(); // stops storing the hearts until a new skill or a revive has taken effect
  void UpdateHpReportDelay();
  void StoreChoices();    // copies the skill choices that are still open into the saved fight
  void RecoveryRuntime(); // restores the skills, hearts and open choices of a saved battle
  Task<> ResetPlayerHp(); // sends the saved hearts to the resumed battle
  void OnHeroDead();
  Task<> DoPlayerDead(float delay, bool resumed); // offers to revive the hero
  void DoPlayerRevive(bool resumed);
  bool CheckCanRevive() const { return m_data->Runtime.RevCt < m_data->ReviveTotal; }
  void LogFirstFight(std::string_view act); // `act`: name of the event
  void UpdateFirstFightLog();

  void DoMissionWin();
  Task<> LeaveUnplayable(); // returns to the city if the battle can't start
  Task<UIMissionEndRet> ShowResult(bool isWin);
  bool HasForcedAd() const; // whether an ad follows the result

  std::shared_ptr<FightStruct> m_data;       // state of this fight, which is saved
  std::shared_ptr<FightTempData> m_tempData; // statistics of the battle
  std::unique_ptr<FightDisplay> m_display;

  std::deque<UIStack> m_uiStack; // queue of windows to open
  bool m_waitingUI = false;      // the first entry of m_uiStack is being handled
  bool m_bMissionEnd = false;    // DoMissionEnd has started
  int m_firstReselect = 2;       // rerolls left for the choice before the battle
  // Result of allowSkills(), empty until the first call.
  std::optional<std::vector<const SkillSelectDeploy*>> _allowSkills;

  // ---- last values reported by the battle
  int m_curBossCount = 0;                      // living bosses
  int m_curHp = 0, m_maxHp = 0, m_extraHp = 0; // hearts

  float m_saveTimer = 0; // seconds since the last save
  // True from the resume of a battle until ResetPlayerHp has sent it the saved hearts.
  bool m_hpRestorePending = false;
  // Battle frames until the reported hearts include the effect of the last skill or revive.
  int m_hpReportDelay = 0;
  int m_loggedMinute = 0; // last minute that UpdateFirstFightLog has logged
};
