// Exchanges data between the battle and the lobby, which is everything outside battles: a list of commands for each
// direction, the parameters of the next battle, and the battle's values for windows. The two never call each other.
#pragma once

#include "engine/base/types.h"
#include "game/shell/mission_param.h"

#include <map>
#include <vector>

// All parameters are floats, including ids and flags.
enum class EEventCommand : int {
  // ---- to the battle
  Pause,
  Unpause,
  ResetHp,       // Param1 current, Param2 maximum, Param3 extra hit points
  AddDropItem,   // Param1 item, Param2 distance from the hero
  AddSkill,      // Param1 skill, Param2 hero
  RemoveSkill,   // Param1 skill, Param2 hero
  Revive,        // Param1 increase of the maximum hit points
  OnSelectSkill, // Param1 rarity, 1 to 4
  ClickSkillJoystick,
  UpgradeLevel,  // Param1 = 1: level up without effect and sound
  ResumeFightHp, // same parameters as ResetHp
  ClearPlayerDps,
  RequestMonsters, // fills RuntimeEnemies
  ManualShield,
  ChangeGun,        // Param1 gun
  RequestSkillList, // fills RuntimeSkills
  RequestBuffList,  // fills RuntimeBuffs
  AddMonster,       // Param1 monster, Param2 creature type, Param3 hit-point factor
  SettingChange,    // Param1 no damage numbers, Param2 transparent effects, Param3 low quality, Param4 few effects

  // ---- to the lobby
  AddGold, // Param1 amount, Param2 amount before the hero's bonuses
  AddExp,  // same parameters as AddGold
  Dead,
  SetSkillCd,     // Param1 elapsed seconds, Param2 whole cooldown
  SetSkillCdAuto, // same parameters as SetSkillCd, for a skill that is cast automatically
  SyncGlobalTime, // Param1 mission time, Param2 total time, Param3 number of living bosses
  SyncPlayerHp,   // Param1 current, Param2 maximum, Param3 extra
  SyncPlayerDps,
  SyncPlayerForward,
  SyncPlayerShield, // Param1 current, Param2 maximum, Param3 timer
  ShieldTimerAdd,
  DailyBox1,
  DailyBox2,
  DailyBox3,
  BattleNotice, // Param1 EBattleNotice
  PickupMapItem,
  PickupHpItem,
  PickupMagnet,
  UI_GetSkillDebris, // Param1 SkillSelect row of the skill, Param2 shards needed for it
  UpdateFireKill,    // Param1 kills, Param2 kills needed
  UpdateBloodKill,   // same parameters as UpdateFireKill
  AddSkillLayerIcon, // Param1 skill
  MissionWin,
  PlayerHit,
  PlayerInited,
  OnSacrifice,
  KillCount,       // Param1 kills, Param2 monster, Param3 creature type
  SummonKillCount, // Param1 kills
  GunKillCount,    // Param1 kills, Param2 gun
  HeroKillCount,   // Param1 kills, Param2 hero
  FireMonster,
  IceMonster,
  VirusMonster,
  PoisonMonster,
  InstallTrap,
  SummonsCount, // Param1 current number of summons
  InitFailed,   // the battle can't start
};

struct EventData {
  EEventCommand Command{};
  float Param1 = 0, Param2 = 0, Param3 = 0, Param4 = 0;
};

struct RuntimeSkills {
  int ChrId = 0;
  int SkillId = 0;
};

struct RuntimeBuffs {
  int ChrId = 0;
  int BuffId = 0;
};

// An item on the ground, shown by an arrow at the screen's edge.
struct UIDropItemArrow {
  int DropItemId = 0;
  engine::vec3 Position{0};
};

// The hero's attributes, for windows that open during a battle.
struct AttrCache {
  float Element = 0, Gun = 0, Range = 0;
  std::map<int, float> Summons; // damage by summon
  float ReloadTime = 0, ShootRate = 0, MoveSpeed = 0, ViewRange = 0, PickRange = 0;
  int SplitCount = 0, PeneCount = 0, BounceCount = 0;
  float GoldFactor = 0, FireDamage = 0, FireInterval = 0, IceTime = 0, SummonAtkSpeed = 0, CurseDamage = 0;
  float GunCrit = 0, GunCritDmg = 0, SummonCrit = 0, SummonCritDmg = 0;

  void Clear(); // resets the attributes that windows may show before the next battle has set them
};

struct DataTransfer {
  static inline std::vector<EventData> ToBattleEvents, ToLobbyEvents;
  static inline bool InFight = false;
  static inline MissionParam Params; // parameters of the next battle

  // ---- written only by the battle
  static inline std::vector<EnemyInfo> RuntimeEnemies;
  static inline std::vector<UIDropItemArrow> DropItemArrows;
  static inline std::vector<::RuntimeSkills> RuntimeSkills;
  static inline std::vector<::RuntimeBuffs> RuntimeBuffs;
  static inline engine::vec3 PlayerPos{0};
  static inline bool InPause = false;
  static inline float TotalTime = 0, MissionTime = 0, Time = 0;
  static inline int TotalDropExp = 0, TotalDropGold = 0;
  static inline int UncollectedExp = 0, UncollectedGold = 0; // dropped, but not yet reported as picked up
  static inline int KillBoss = 0, EliteCount = 0, BossCount = 0;
  static inline ::AttrCache AttrCache;

  // Called whenever a scene is left. Keeps Params, PlayerPos and the totals of dropped items.
  static void Clear();
  // Returns the total experience at which a battle level ends.
  static int GetLevelExp(int level);
};
