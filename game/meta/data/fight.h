// A fight as it is saved, so that it can go on later: how it began, and what the hero has learned and gained so far.
#pragma once

#include "game/meta/data/item_struct.h"
#include "game/shell/mission_param.h"

#include <vector>

struct RuntimeChr {
  int ChrId = 0;
  std::vector<int> List; // learned skills, in order
  int Exp = 0;
  int CurHp = 0, MaxHp = 0, ExtraHp = 0; // at the last save
  int Fresh = 0;                         // so many of his skills, the last ones, have not yet acted on these hearts
  FIELDS(RuntimeChr, ChrId, List, Exp, CurHp, MaxHp, ExtraHp, Fresh)
};

// A skill that comes in shards.
struct SkillDebrisData {
  int needCount = 0, currCount = 0;
  int skillId = 0; // row of the shard
  bool bLearn = false;
  FIELDS(SkillDebrisData, needCount, currCount, skillId, bLearn)
};

// A choice of skills that the hero has gained and not yet made. Saved fights hold these numbers.
enum class EChoice : int { Series = 1, Level = 2 };
NAMES(EChoice, Series, Level)

struct GainedChoice {
  EChoice id{};
  int v = 0; // how many series, or the level that has brought it
  FIELDS(GainedChoice, id, v)
};

struct FightRuntime {
  bool FirstSelected = false; // the opening choice was made
  int PickGold = 0;
  int DeadCt = 0, RevCt = 0;
  bool IsDead = false;              // waits for revival or defeat
  int FreeReroll = 0, AdReroll = 0; // used up
  int Kills = 0;
  int Sacrifice = 0;
  int DailyBox = 0;
  std::vector<::RuntimeChr> RuntimeChr;
  std::vector<SkillDebrisData> SkillDebrisList;
  std::vector<GainedChoice> Choices;
  FIELDS(FightRuntime, FirstSelected, PickGold, DeadCt, RevCt, IsDead, FreeReroll, AdReroll, Kills, Sacrifice, DailyBox,
         RuntimeChr, SkillDebrisList, Choices)
};

struct FightChrData {
  int ChrId = 0, GunId = 0;
  std::vector<int> Skills;    // from the beginning
  std::vector<int> Chips;     // words
  int MSkill = 0, ASkill = 0; // hero skills: with a button, and by itself
  float Weak = 0;             // share
  ChrProps Props;
  FIELDS(FightChrData, ChrId, GunId, Skills, Chips, MSkill, ASkill, Weak, Props)
};

struct FightStruct {
  bool FromResume = false;
  int ResumeCt = 0;
  int Difficult = 0; // EDifficult, or the level of a challenge
  EChallengeType Type{};
  int MissionId = 0, SceneId = 0;
  int AdReroll = 0, FreeReroll = 0, ReviveTotal = 0, SacrificeCt = 0; // allowed
  float TotalDropGold = 0;
  ::PlayerProps PlayerProps;
  ::MonsterProps MonsterProps;
  std::vector<int> MissionWords;
  std::vector<FightChrData> ChrList;
  FightRuntime Runtime;
  int HeroItemId = 0, GunItemId = 0;
  int FirstFullCt = 0;         // above 0: begins with a choice among so many whole series of skills
  std::vector<int> NormalPool; // monsters, like the five below
  int Boss1 = 0, Boss2 = 0, Boss3 = 0;
  int Special1 = 0, Elite = 0;
  int No = 0; // how many the player has ended with this one
  FIELDS(FightStruct, FromResume, ResumeCt, Difficult, Type, MissionId, SceneId, AdReroll, FreeReroll, ReviveTotal,
         SacrificeCt, TotalDropGold, PlayerProps, MonsterProps, MissionWords, ChrList, Runtime, HeroItemId, GunItemId,
         FirstFullCt, NormalPool, Boss1, Boss2, Boss3, Special1, Elite, No)
};

// What the fight counts, for tasks and the last window.
struct FightTempData {
  float SpendTime = 0, TotalTime = 0;
  std::vector<ValueKV> KillList, GunKills, ChrKills; // monster, gun or hero: how many
  int Kills = 0, SummonKill = 0, KillBoss = 0, KillElite = 0;
  int FireCt = 0, IceCt = 0, VirusCt = 0, PoisonCt = 0; // killed by
  int TrapCt = 0, SummonCt = 0;
  std::vector<EnemyInfo> enemies; // alive at the last save
  int totalDropExp = 0, totalDropGold = 0;
  int lyingExp = 0, lyingGold = 0; // of these, what the hero had not got yet
  int killBoss = 0;                // as the battle counts
  FIELDS(FightTempData, SpendTime, TotalTime, KillList, GunKills, ChrKills, Kills, SummonKill, KillBoss, KillElite,
         FireCt, IceCt, VirusCt, PoisonCt, TrapCt, SummonCt, enemies, totalDropExp, totalDropGold, lyingExp, lyingGold,
         killBoss)
};
