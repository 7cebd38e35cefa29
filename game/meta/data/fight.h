// The running state of a fight as it is saved: what the hero has learned and gained so far.
#pragma once

#include "engine/base/fields.h"

#include <vector>

struct RuntimeChr {
  int ChrId = 0;
  std::vector<int> List; // learned skills, in order
  int Exp = 0;
  int CurHp = 0, MaxHp = 0, ExtraHp = 0; // at the last save
  FIELDS(RuntimeChr, ChrId, List, Exp, CurHp, MaxHp, ExtraHp)
};

// A skill that comes in shards.
struct SkillDebrisData {
  int needCount = 0, currCount = 0;
  int skillId = 0; // row of the shard
  bool bLearn = false;
  FIELDS(SkillDebrisData, needCount, currCount, skillId, bLearn)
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
  FIELDS(FightRuntime, FirstSelected, PickGold, DeadCt, RevCt, IsDead, FreeReroll, AdReroll, Kills, Sacrifice, DailyBox,
         RuntimeChr, SkillDebrisList)
};
