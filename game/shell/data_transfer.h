// Exchanges data between the battle and the lobby, which is everything outside battles: a list of commands for each
// direction, the parameters of the next battle, and the battle's values for windows. The two never call each other.
#pragma once

#include "engine/base/types.h"
#include "game/shell/mission_param.h"

#include <map>
#include <vector>

// Commands between the battle and the lobby. The comments name their parameters, which are all floats, even ids and
// flags.
enum class EEventCommand : int {
  // ---- to the battle
  Pause,
  Unpause,
  ResetHp,            // Param1 current, Param2 maximum, Param3 extra hit points
  AddDropItem,        // Param1 item, Param2 distance from the hero
  AddSkill,           // Param1 skill, Param2 hero
  RemoveSkill,        // Param1 skill, Param2 hero
  Revive,             // Param1 increase of the maximum hit points
  OnSelectSkill,      // Param1 rarity, 1 to 4
  ClickSkillJoystick, // the player taps the skill button
  UpgradeLevel,       // Param1 = 1: level up without effect and sound
  ResumeFightHp,      // same parameters as ResetHp
  ClearPlayerDps,     // restarts the measurement of the hero's damage per second
  RequestMonsters,    // fills RuntimeEnemies
  ManualShield,       // restores the broken shield, for 1 hit point
  ChangeGun,          // Param1 gun
  RequestSkillList,   // fills RuntimeSkills
  RequestBuffList,    // fills RuntimeBuffs
  AddMonster,         // Param1 monster, Param2 creature type, Param3 hit-point factor
  SettingChange,      // Param1 no damage numbers, Param2 transparent effects, Param3 low quality, Param4 few effects

  // ---- to the lobby
  AddGold,           // Param1 amount, Param2 amount before the hero's bonuses
  AddExp,            // same parameters as AddGold
  Dead,              // the hero has died
  SetSkillCd,        // Param1 elapsed seconds, Param2 whole cooldown
  SetSkillCdAuto,    // same parameters as SetSkillCd, for a skill that is cast automatically
  SyncGlobalTime,    // Param1 mission time, Param2 total time, Param3 number of living bosses
  SyncPlayerHp,      // Param1 current, Param2 maximum, Param3 extra
  SyncPlayerDps,     // Param1 damage per second
  SyncPlayerForward, // Param1 to Param3 direction in which the hero looks
  SyncPlayerShield,  // Param1 current, Param2 maximum, Param3 seconds until it recovers
  ShieldTimerAdd,    // the broken shield recovers earlier
  DailyBox1,         // DailyBox1 to DailyBox3: the hero picks up a reward box of a daily challenge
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
  PlayerInited,    // the hero has been created
  OnSacrifice,     // a summon has died in place of the hero
  KillCount,       // Param1 kills, Param2 monster, Param3 creature type
  SummonKillCount, // Param1 kills
  GunKillCount,    // Param1 kills, Param2 gun
  HeroKillCount,   // Param1 kills, Param2 hero
  FireMonster,     // FireMonster to PoisonMonster: a monster caught fire, was frozen, cursed or poisoned
  IceMonster,
  VirusMonster,
  PoisonMonster,
  InstallTrap,
  SummonsCount, // Param1 current number of summons
  InitFailed,   // the battle can't start
};

// A command with its parameters.
struct EventData {
  EEventCommand Command{};
  float Param1 = 0, Param2 = 0, Param3 = 0, Param4 = 0;
};

// A skill that a hero has in the running battle.
struct RuntimeSkills {
  int ChrId = 0;
  int SkillId = 0;
};

// A buff that a hero has in the running battle.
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
  float Element = 0, Gun = 0, Range = 0; // damage by elements, by the gun and to areas
  std::map<int, float> Summons;          // damage by summon
  float ReloadTime = 0, ShootRate = 0, MoveSpeed = 0, ViewRange = 0, PickRange = 0;
  // For the gun: bullets in a shot; enemies that a bullet can penetrate; how often it bounces.
  int SplitCount = 0, PeneCount = 0, BounceCount = 0;
  float GoldFactor = 0, FireDamage = 0, FireInterval = 0, IceTime = 0, SummonAtkSpeed = 0, CurseDamage = 0;
  float GunCrit = 0, GunCritDmg = 0, SummonCrit = 0, SummonCritDmg = 0;

  void Clear(); // removes the values of the last battle, which windows could show before the next battle sets new ones
};

// The data that the battle and the lobby share.
struct DataTransfer {
  static inline std::vector<EventData> ToBattleEvents, ToLobbyEvents;
  static inline bool InFight = false; // a battle is running
  static inline MissionParam Params;  // parameters of the next battle

  // ---- written only by the battle
  static inline std::vector<EnemyInfo> RuntimeEnemies;
  static inline std::vector<UIDropItemArrow> DropItemArrows;
  static inline std::vector<::RuntimeSkills> RuntimeSkills;
  static inline std::vector<::RuntimeBuffs> RuntimeBuffs;
  static inline engine::vec3 PlayerPos{0};
  static inline bool InPause = false; // the battle is paused
  // Seconds: length of the mission; mission time so far, which can stop while a boss is alive; time of the battle.
  static inline float TotalTime = 0, MissionTime = 0, Time = 0;
  static inline int TotalDropExp = 0, TotalDropGold = 0;     // dropped since the mission began
  static inline int UncollectedExp = 0, UncollectedGold = 0; // dropped, but not yet reported as picked up
  // KillBoss: number of killed bosses. EliteCount and BossCount: elites and bosses that are alive.
  static inline int KillBoss = 0, EliteCount = 0, BossCount = 0;
  static inline ::AttrCache AttrCache;

  // Called whenever a scene is left. Keeps Params, PlayerPos and the totals of dropped items.
  static void Clear();
  // Returns the total experience at which a battle level ends.
  static int GetLevelExp(int level);
};
