// The saved state of a fight, from which it can be resumed: its setup, and what the hero has learned and gained so far.
#pragma once

#include "game/meta/data/item_struct.h"
#include "game/shell/mission_param.h"

#include <vector>

// A hero's progress during the fight.
struct RuntimeChr {
  int ChrId = 0;
  std::vector<int> List; // learned skills, in order
  int Exp = 0;
  int CurHp = 0, MaxHp = 0, ExtraHp = 0; // hit points at the last save
  // Number of newly learned skills, at the end of List, whose extra hearts are not yet included in CurHp and MaxHp.
  int Fresh = 0;
  FIELDS(RuntimeChr, ChrId, List, Exp, CurHp, MaxHp, ExtraHp, Fresh)
};

// Progress of a skill that is learned by collecting shards.
struct SkillDebrisData {
  int needCount = 0, currCount = 0; // shards needed and collected
  int skillId = 0;                  // the shard's row in the SkillSelect table
  bool bLearn = false;              // the skill was learned
  FIELDS(SkillDebrisData, needCount, currCount, skillId, bLearn)
};

// Kinds of skill choices: between whole series of skills, or between single skills at a new level. Saved fights store
// the numbers, so a number must never change its meaning.
enum class ESkillChoice : int { Series = 1, Level = 2 };
NAMES(ESkillChoice, Series, Level)

struct EarnedSkillChoice {
  ESkillChoice id{};
  int v = 0; // Series: how many series are offered; Level: the level that earned the choice
  FIELDS(EarnedSkillChoice, id, v)
};

// What has happened in the fight so far.
struct FightRuntime {
  bool FirstSelected = false; // the skill choice at the start of the fight was made
  int PickGold = 0;           // gold collected
  // Numbers of deaths and revivals.
  int DeadCt = 0, RevCt = 0;
  bool IsDead = false;              // waits for revival or defeat
  bool Won = false;                 // the battle is won, but its rewards are not paid yet
  int FreeReroll = 0, AdReroll = 0; // rerolls used so far
  int Kills = 0;                    // monsters killed
  // How often a summon has died instead of the hero.
  int Sacrifice = 0;
  // Number of boxes won in the daily challenge.
  int DailyBox = 0;
  std::vector<::RuntimeChr> RuntimeChr;         // progress of each hero
  std::vector<SkillDebrisData> SkillDebrisList; // progress of skills that are learned by collecting shards
  std::vector<EarnedSkillChoice> Choices;       // skill choices that the player has earned but not made yet
  FIELDS(FightRuntime, FirstSelected, PickGold, DeadCt, RevCt, IsDead, Won, FreeReroll, AdReroll, Kills, Sacrifice,
         DailyBox, RuntimeChr, SkillDebrisList, Choices)
};

struct FightChrData { // a hero's equipment and attributes at the start of the fight
  int ChrId = 0, GunId = 0;
  std::vector<int> Skills;    // battle skills that the hero has from the start
  std::vector<int> Chips;     // ids of chip effects
  int MSkill = 0, ASkill = 0; // hero skills: MSkill has a button, ASkill is automatic
  float Weak = 0;             // fatigue from expeditions; 0: none
  ChrProps Props;             // the hero's attributes
  FIELDS(FightChrData, ChrId, GunId, Skills, Chips, MSkill, ASkill, Weak, Props)
};

// A saved fight: its setup, and the progress in `Runtime`.
struct FightStruct {
  // Whether the fight was resumed, and how often.
  bool FromResume = false;
  int ResumeCt = 0;
  int Difficult = 0; // EDifficult, or the level of a challenge
  EChallengeType Type{};
  int MissionId = 0, SceneId = 0;
  // Limits for this fight: rerolls for ads, free rerolls, revivals, and how often a summon dies instead of the hero.
  int AdReroll = 0, FreeReroll = 0, ReviveTotal = 0, SacrificeCt = 0;
  float TotalDropGold = 0;     // gold that monsters drop during the whole fight
  ::PlayerProps PlayerProps;   // values for the hero whom the player steers
  ::MonsterProps MonsterProps; // health and attack of the monsters
  // Ids of the mission's modifiers.
  std::vector<int> MissionWords;
  std::vector<FightChrData> ChrList; // the heroes
  FightRuntime Runtime;              // progress so far
  int HeroItemId = 0, GunItemId = 0; // items of the selected hero and gun
  int FirstFullCt = 0;               // how many skill series the player chooses at the start; 0: none
  std::vector<int> NormalPool;       // monster ids, as in the next five fields
  int Boss1 = 0, Boss2 = 0, Boss3 = 0;
  int Special1 = 0, Elite = 0;
  int No = 0; // number of this fight, counted from the player's first one
  FIELDS(FightStruct, FromResume, ResumeCt, Difficult, Type, MissionId, SceneId, AdReroll, FreeReroll, ReviveTotal,
         SacrificeCt, TotalDropGold, PlayerProps, MonsterProps, MissionWords, ChrList, Runtime, HeroItemId, GunItemId,
         FirstFullCt, NormalPool, Boss1, Boss2, Boss3, Special1, Elite, No)
};

// Statistics of a fight, for tasks and the result window.
struct FightTempData {
  // Seconds played, and length of the whole fight.
  float SpendTime = 0, TotalTime = 0;
  std::vector<ValueKV> KillList, GunKills, ChrKills; // kills per monster, gun and hero id
  // Kills: of all monsters, by summons, of bosses, and of elite monsters.
  int Kills = 0, SummonKill = 0, KillBoss = 0, KillElite = 0;
  int FireCt = 0, IceCt = 0, VirusCt = 0, PoisonCt = 0; // kills by element
  // TrapCt: traps installed; SummonCt: number of living summons when a summon last appeared.
  int TrapCt = 0, SummonCt = 0;
  std::vector<EnemyInfo> enemies;          // alive at the last save
  int totalDropExp = 0, totalDropGold = 0; // all experience and gold dropped so far
  int lyingExp = 0, lyingGold = 0;         // part of the dropped amounts that still lies on the ground
  int killBoss = 0;                        // all dead bosses; KillBoss counts only those killed by a hit
  FIELDS(FightTempData, SpendTime, TotalTime, KillList, GunKills, ChrKills, Kills, SummonKill, KillBoss, KillElite,
         FireCt, IceCt, VirusCt, PoisonCt, TrapCt, SummonCt, enemies, totalDropExp, totalDropGold, lyingExp, lyingGold,
         killBoss)
};
