// A buff is an entity that belongs to a creature. It adds modifiers to lists on that creature, and game rules read them
// through BuffHelper.
#pragma once

#include "engine/ecs/world.h"
#include "game/combat/actors/enums.h"
#include "game/shell/table_enums.h"

namespace Combat {
using namespace engine;

// ---- components of buffs

struct BuffProperties {
  int BuffId = 0; // row id in the table "Buff"
  ::BuffType BuffType{};
  Entity Attacker;            // credited with the buff's damage; may no longer exist
  Entity Master;              // the creature that has the buff
  int Layer = 1;              // how often the buff is stacked
  uint32_t LoopEffectUid = 0; // looping effect shown while the buff lasts, 0: none
};

// Enabled only if the buff has a time limit.
struct BuffTimeProperty {
  float StartTime = 0; // battle time of the start or the last refresh
  float ContTime = 0;  // duration in seconds; set to 0 when the buff has expired
};

// An entry in the buff's list of queued updates. The list is enabled while it has entries.
struct BuffUpdateBuffer {
  EBuffUpdate Value{};
};

// ---- components of creatures that can have buffs

// An entry in the creature's list of buffs, oldest first.
struct BuffEntities {
  Entity Value;
};

// One modifier that a buff has added to its creature, for example 20 % more damage. Each creature has a list of them.
// Fields that begin with Need or Check are conditions, compared with a BuffFilter; 0 and false mean no condition.
struct BuffData {
  ::BuffType BuffType{};
  int BuffId = 0;        // the buff that added the modifier; when this buff ends, the modifier is removed
  float AddFactor = 0;   // relative change of a value: 0.5 adds 50 %
  float AddValue = 0;    // amount that is added to a value
  bool NeedBool = false; // applies only if BuffFilter::hasBool is true
  float FloatParam = 0;  // additional number, which depends on the buff type
  int CheckInt1 = 0;     // required BuffFilter::checkInt: an id or enum value that depends on the buff type, 0: any
  int CheckInt2 = 0;     // required BuffFilter::checkInt2, 0: any
  // Also applies to summons. In modifiers of the type BossDamage: also applies to damage against elites.
  bool ContainSummons = false;
  // Condition: BuffFilter::lessLimitCheck is at most this value.
  float NeedLessLimit = 0;
  // Condition: BuffFilter::maxLimitCheck is at least this value. Despite its name, this is a minimum.
  float NeedMaxLimit = 0;
  bool InfluenceSkill = false; // DamageByEnemyBuff only: also strengthens bullets of skills
};

// Finds the modifiers (BuffData) of one buff type without a search, because a hero can have a hundred modifiers, and
// they are summed many times a frame. Maintained by BuffHelper.
struct BuffRowIndex {
  uint32_t Rows = 0;     // length of the modifier list for which the index was built; 0: outdated
  uint16_t First[160]{}; // for each type, the number of its first modifier, counted from 1; 0: none
  List<uint16_t> Next;   // for each modifier, the number of the next one of its type; 0: none
};

// An entry in the creature's list of ids that its buffs pass on to its bullets, doodads and summons. For example, the
// ids Append1 to Append4 can be buffs that the hits of its bullets apply.
struct BuffAppendData {
  int BuffId = 0;
  ::BuffType BuffType{};
  int Append1 = 0, Append2 = 0, Append3 = 0, Append4 = 0; // ids that the buff passes on, 0: none
  int CheckInt1 = 0; // only for the bullet, doodad or summon with this id, 0: for all
  float Param1 = 0;  // number that is passed on with the ids, for example seconds
  // if true, the ids apply only to attacks that use the attack values of the parent
  bool UseParentAtk = false;
};

// The cool-down of one debuff. Until it is over, the debuff cannot be applied to the creature again. Each creature has
// a list of them. Cont: remaining seconds, which count down after the debuff has ended.
struct DebuffCd {
  int BuffId = 0;
  float Cont = 0;
};

} // namespace Combat
