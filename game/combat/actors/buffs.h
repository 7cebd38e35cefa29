// A buff is an entity that belongs to a creature. It writes rows into the lists on its master; everybody else reads the
// rows, through BuffHelper.
#pragma once

#include "engine/ecs/world.h"
#include "game/combat/actors/enums.h"
#include "game/shell/table_enums.h"

namespace Combat {
using namespace engine;

// ---- on the buff

struct BuffProperties {
  int BuffId = 0;
  ::BuffType BuffType{};
  Entity Attacker; // who is credited with what the buff does; may be gone
  Entity Master;   // who carries it
  int Layer = 1;
  uint32_t LoopEffectUid = 0; // effect shown while the buff lasts
};

// Off: the buff lasts until it is removed.
struct BuffTimeProperty {
  float StartTime = 0; // battle time of the start or the last refresh
  float ContTime = 0;  // 0 once the time is up
};

// List, on while it holds something.
struct BuffUpdateBuffer {
  EBuffUpdate Value{};
};

// ---- on the creature

// List: the creature's buffs in order of creation.
struct BuffEntities {
  Entity Value;
};

// List: the modifiers in force. A filter field of 0 or false lets every reader count the row.
struct BuffData {
  ::BuffType BuffType{};
  int BuffId = 0; // removing the buff removes all its rows
  float AddFactor = 0;
  float AddValue = 0;
  bool NeedBool = false;
  float FloatParam = 0;
  int CheckInt1 = 0;
  int CheckInt2 = 0;
  bool ContainSummons = false;
  float NeedLessLimit = 0;
  float NeedMaxLimit = 0;
  bool InfluenceSkill = false; // DamageByEnemyBuff only: skill bullets profit too
};

// A hero late in a battle carries a hundred rows and is asked for sums all the time. This leads from a type to its
// rows; BuffHelper keeps it.
struct BuffRowIndex {
  uint32_t Rows = 0;     // the length of the list that it was made from; 0: out of date
  uint16_t First[160]{}; // by type: its first row, counted from 1
  List<uint16_t> Next;   // by row: the next one of its type
};

// List: ids that the creature passes on with its bullets, doodads and summons.
struct BuffAppendData {
  int BuffId = 0;
  ::BuffType BuffType{};
  int Append1 = 0, Append2 = 0, Append3 = 0, Append4 = 0;
  int CheckInt1 = 0;
  float Param1 = 0;
  bool UseParentAtk = false;
};

// List: debuffs that may not come back yet.
struct DebuffCd {
  int BuffId = 0;
  float Cont = 0;
};

} // namespace Combat
