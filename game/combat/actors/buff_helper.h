// Queries the modifiers that buffs put on a creature, and requests to add or remove buffs.
#pragma once

#include "engine/base/frame_memory.h"
#include "game/combat/actors/buffs.h"
#include "game/combat/world/enums.h"

namespace Combat {

// A queued request to add a buff, defined in world/requests.h.
struct CreateBuffData;

// The situation for which modifiers are summed up, for example a hit by a certain bullet. A modifier counts only if the
// situation meets its conditions: the fields of BuffData that begin with Need or Check.
struct BuffFilter {
  int checkInt = 0;  // what the modifiers are summed for: an id or enum value, compared with BuffData::CheckInt1
  int checkInt2 = 0; // a second id or enum value, compared with BuffData::CheckInt2
  // Whether the condition of modifiers with NeedBool is met. The buff type decides what the condition is, for example
  // that the creature has a shield.
  bool hasBool = false;
  bool isSummon = false; // counts only modifiers with ContainSummons
  // An amount, for example the number of summons. Modifiers count only if it is at most their NeedLessLimit.
  float lessLimitCheck = 0;
  // A value of the caller, for example the clip capacity. A modifier counts only if this value is at least its
  // NeedMaxLimit, which is a minimum despite its name.
  float maxLimitCheck = 0;
};

struct BuffResult {
  float AddFactor = 0;   // sum of the relative changes: 0.5 adds 50 %
  float AddValue = 0;    // sum of the amounts
  float Param1 = 0;      // FloatParam of the last matching modifier
  bool HasMatch = false; // whether any modifier matched
};

// An id that one of the creature's buffs gives to its bullets, doodads or summons, and that buff's Param1.
struct BuffAppendInfo {
  int Id = 0;
  float Param1 = 0;
};

struct BuffHelper {
  // Scales a value by a bonus: +1 doubles it, -1 halves it. The result never reaches 0 or changes its sign.
  static float CalcFactor(float value, float addFactor) {
    if (addFactor > 0) return value * (1.0f + addFactor);
    if (addFactor < 0) return value / (1.0f - addFactor);
    return value;
  }

  // Sums the creature's modifiers of one type that match the filter.
  static BuffResult GetBuffResult(World& world, Entity creature, ::BuffType type, const BuffFilter& filter = {});
  // Returns whether the creature has a modifier of this type that matches the filter.
  static bool HasRow(World& world, Entity creature, ::BuffType type, const BuffFilter& filter = {}) {
    return GetBuffResult(world, creature, type, filter).HasMatch;
  }
  // Returns the creature's modifiers of one type, in the order in which they were added.
  static FrameList<const BuffData*> GetRows(World& world, Entity creature, ::BuffType type);
  // Returns the ids that buffs of one type add to the creature's bullets, doodads or summons (see BuffAppendData). A
  // buff can be limited to one bullet or monster id.
  static FrameList<BuffAppendInfo> GetBuffAppend(World& world, Entity creature, ::BuffType type,
                                                 int bulletOrMonsterId = 0, bool useParentAtk = false);
  // The next two functions return the damage bonus of one hit, which depends on the victim's buffs. 0.5 means 50 % more
  // damage.
  static float GetElementDamage(World& world, Entity creature, Entity enemy, int bulletId);
  static float GetBuffDamageByEnemyBuffType(World& world, EDamageFrom from, int fromParam, Entity attacker,
                                            Entity hitCreature);
  // Returns how much the master's buffs change a summon's attack speed (0.5: 50 % faster).
  static float GetSummonAtkSpeedFactor(World& world, Entity summon);

  static bool CheckHasBuffType(World& world, ::BuffType type, Entity creature);
  static bool CheckHasBuffId(World& world, int buffId, Entity creature);
  // Returns how often the buff is stacked on the creature, or 0 if the creature does not have it.
  static int GetBuffLayer(World& world, int buffId, Entity creature);
  // Returns the seconds until the creature's buff ends, or 0 if the buff has no end or the creature does not have it.
  static float GetLeftTime(World& world, int buffId, Entity creature);

  // Requests a buff, which starts in the next frame. contTime: seconds, 0 for the duration in the Buff table, below 0
  // for no end.
  static void AppendCreateBuffData(World& world, int buffId, Entity creature, Entity attacker, float contTime = 0);
  // If the attacker is a summon, gives the victim the buffs that the master's buffs add to hits of this summon.
  static void CheckSummonEntitiesAppendBuff(World& world, Entity attacker, Entity hitCreature);
  // Handles one buff request: checks immunity and cool-down, then adds a layer or creates the buff. Called by
  // FactoryBuffSystem.
  static void AddBuff(World& world, const CreateBuffData& request);

  static void RemoveAllBuff(World& world, Entity creature);
  static void RemoveBuffById(World& world, int buffId, Entity creature);
  static void RemoveBuffByType(World& world, ::BuffType type, Entity creature);
};

} // namespace Combat
