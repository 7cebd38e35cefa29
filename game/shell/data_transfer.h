// Exchanges data between the battle and the lobby, which is everything outside battles. Each direction has a list of
// commands. The lobby also passes the parameters of the next battle, and the battle provides values that windows show.
// Neither side calls functions of the other.
#pragma once

#include "engine/base/types.h"
#include "game/shell/mission_param.h"

#include <map>
#include <vector>

// Commands between the battle and the lobby. The comments say what a command's parameters (Param1 to Param4 of
// EventData) mean. All parameters are floats, even ids and flags.
enum class EEventCommand : int {
  // ---- to the battle
  Pause,
  Unpause,
  ResetHp,            // sets the hit points: Param1 current, Param2 maximum, Param3 extra
  AddDropItem,        // Param1 item, Param2 distance from the hero
  AddSkill,           // Param1 skill, Param2 hero
  RemoveSkill,        // Param1 skill, Param2 hero
  Revive,             // Param1 increase of the maximum hit points
  OnSelectSkill,      // the player has chosen a skill: Param1 its rarity, 1 to 4
  ClickSkillJoystick, // the player taps the skill button
  UpgradeLevel,       // Param1 = 1: level up without effect and sound
  ResumeFightHp,      // same parameters as ResetHp
  ClearPlayerDps,     // restarts the measurement of the hero's damage per second
  RequestMonsters,    // fills DataTransfer::RuntimeEnemies
  ManualShield,       // restores the broken shield and costs 1 hit point
  ChangeGun,          // Param1 gun
  RequestSkillList,   // fills DataTransfer::RuntimeSkills
  RequestBuffList,    // fills DataTransfer::RuntimeBuffs
  AddMonster,         // Param1 monster, Param2 creature type, Param3 hit-point factor
  // flags: Param1 no damage numbers, Param2 transparent effects, Param3 low quality, Param4 few effects
  SettingChange,

  // ---- to the lobby
  AddGold,           // Param1 amount with the hero's bonuses, Param2 amount without them
  AddExp,            // same parameters as AddGold
  Dead,              // the hero has died
  SetSkillCd,        // Param1 elapsed seconds, Param2 whole cooldown
  SetSkillCdAuto,    // same parameters as SetSkillCd, for a skill that is cast automatically
  SyncGlobalTime,    // Param1 mission time, Param2 total time, Param3 number of living bosses
  SyncPlayerHp,      // hit points: Param1 current, Param2 maximum, Param3 extra
  SyncPlayerDps,     // Param1 damage per second
  SyncPlayerForward, // Param1 to Param3 direction in which the hero looks
  SyncPlayerShield,  // Param1 current strength, Param2 maximum, Param3 seconds until a broken shield recovers
  ShieldTimerAdd,    // the broken shield recovers earlier
  DailyBox1,         // DailyBox1 to DailyBox3: the hero picks up a reward box of a daily challenge
  DailyBox2,
  DailyBox3,
  BattleNotice, // Param1 EBattleNotice
  PickupMapItem,
  PickupHpItem,
  PickupMagnet,
  UI_GetSkillDebris, // the player gets a shard of a skill: Param1 SkillSelect row of the skill, Param2 shards needed
  UpdateFireKill,    // Param1 kills so far, Param2 kills needed
  UpdateBloodKill,   // same parameters as UpdateFireKill
  AddSkillLayerIcon, // adds a skill's icon to the hero's status: Param1 skill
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
  float Element = 0, Gun = 0, Range = 0; // element damage, gun damage and area damage
  std::map<int, float> Summons;          // damage of each summon, by monster id
  float ReloadTime = 0, ShootRate = 0, MoveSpeed = 0, ViewRange = 0, PickRange = 0;
  // For the gun: bullets in a shot, enemies that a bullet can fly through, and how often a bullet bounces.
  int SplitCount = 0, PeneCount = 0, BounceCount = 0;
  float GoldFactor = 0, FireDamage = 0, FireInterval = 0, IceTime = 0, SummonAtkSpeed = 0, CurseDamage = 0;
  float GunCrit = 0, GunCritDmg = 0, SummonCrit = 0, SummonCritDmg = 0;

  void Clear(); // resets the members up to PickRange, so that windows don't show values of the last battle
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
  // All in seconds. TotalTime: length of the mission. MissionTime: mission time so far, which can stop while a boss is
  // alive. Time: duration of the battle so far.
  static inline float TotalTime = 0, MissionTime = 0, Time = 0;
  static inline int TotalDropExp = 0, TotalDropGold = 0;     // dropped since the mission began
  static inline int UncollectedExp = 0, UncollectedGold = 0; // dropped, but not yet reported as picked up
  // KillBoss: number of killed bosses. EliteCount and BossCount: elites and bosses that are alive.
  static inline int KillBoss = 0, EliteCount = 0, BossCount = 0;
  static inline ::AttrCache AttrCache;

  // Empties the lists and resets the values of the last battle, except PlayerPos, InPause and the amounts of dropped
  // experience and gold. Keeps Params, too. Called whenever a scene is left.
  static void Clear();
  // Returns the total experience at which a battle level ends.
  static int GetLevelExp(int level);
};
