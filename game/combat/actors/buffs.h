// A buff is an entity that belongs to a creature. It adds modifiers to lists on that creature, and game rules read them
// through BuffHelper.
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
  Entity Attacker; // credited with the buff's damage; may no longer exist
  Entity Master;   // the creature that has the buff
  int Layer = 1;
  uint32_t LoopEffectUid = 0; // looping effect shown while the buff lasts, 0: none
};

// Switched off if the buff has no time limit.
struct BuffTimeProperty {
  float StartTime = 0; // battle time of the start or the last refresh
  float ContTime = 0;  // seconds; 0 once expired
};

// List of queued updates. Switched on while not empty.
struct BuffUpdateBuffer {
  EBuffUpdate Value{};
};

// ---- on the creature

// List: the creature's buffs in order of creation.
struct BuffEntities {
  Entity Value;
};

// List of the creature's active modifiers. The fields Need... and Check... are conditions (see BuffFilter); 0 and false
// mean none.
struct BuffData {
  ::BuffType BuffType{};
  int BuffId = 0; // the buff that added it and removes it when it ends
  float AddFactor = 0;
  float AddValue = 0;
  bool NeedBool = false;
  float FloatParam = 0;
  int CheckInt1 = 0;
  int CheckInt2 = 0;
  // Also applies to summons. In modifiers of the type BossDamage: also applies to damage against elites.
  bool ContainSummons = false;
  // Maximum for BuffFilter::lessLimitCheck, and minimum for maxLimitCheck.
  float NeedLessLimit = 0;
  float NeedMaxLimit = 0;
  bool InfluenceSkill = false; // DamageByEnemyBuff only: also strengthens bullets of skills
};

// Index from a buff type to its modifiers, because a hero can have a hundred of them, and they are summed many times a
// frame. Maintained by BuffHelper.
struct BuffRowIndex {
  uint32_t Rows = 0;     // length of the list when it was indexed; 0: outdated
  uint16_t First[160]{}; // for each type, the number of its first modifier, counted from 1; 0: none
  List<uint16_t> Next;   // for each modifier, the number of the next one of its type; 0: none
};

// List of ids that buffs pass on to the creature's bullets, doodads and summons, for example the buffs that their hits
// apply.
struct BuffAppendData {
  int BuffId = 0;
  ::BuffType BuffType{};
  int Append1 = 0, Append2 = 0, Append3 = 0, Append4 = 0;
  int CheckInt1 = 0;
  float Param1 = 0;
  // Skipped unless the caller of GetBuffAppend passes useParentAtk.
  bool UseParentAtk = false;
};

// List of debuffs that cannot be applied again for Cont seconds, counted from the end of the debuff.
struct DebuffCd {
  int BuffId = 0;
  float Cont = 0;
};

} // namespace Combat
