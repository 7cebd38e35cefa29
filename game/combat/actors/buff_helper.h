// Queries the modifiers that buffs put on a creature, and requests to add or remove buffs.
#pragma once

#include "engine/base/frame_memory.h"
#include "game/combat/actors/buffs.h"
#include "game/combat/world/enums.h"

namespace Combat {

struct CreateBuffData;

// The situation in which modifiers are summed. They count only if it meets their conditions (see BuffData).
struct BuffFilter {
  int checkInt = 0;  // compared with BuffData::CheckInt1
  int checkInt2 = 0; // compared with BuffData::CheckInt2
  // Required by modifiers with NeedBool. The meaning depends on their type, for example that the creature has a shield.
  bool hasBool = false;
  bool isSummon = false; // counts only modifiers with ContainSummons
  // A modifier counts only if lessLimitCheck is at most its NeedLessLimit, and maxLimitCheck at least its NeedMaxLimit.
  float lessLimitCheck = 0;
  float maxLimitCheck = 0;
};

struct BuffResult {
  float AddFactor = 0;
  float AddValue = 0;
  float Param1 = 0;      // FloatParam of the last matching modifier
  bool HasMatch = false; // whether any modifier matched
};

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
  static bool HasRow(World& world, Entity creature, ::BuffType type, const BuffFilter& filter = {}) {
    return GetBuffResult(world, creature, type, filter).HasMatch;
  }
  // Returns the creature's modifiers of one type, in the order in which they were added.
  static FrameList<const BuffData*> GetRows(World& world, Entity creature, ::BuffType type);
  // Returns the ids that buffs of one type add to the creature's bullets, doodads or summons (see BuffAppendData).
  static FrameList<BuffAppendInfo> GetBuffAppend(World& world, Entity creature, ::BuffType type,
                                                 int bulletOrMonsterId = 0, bool useParentAtk = false);
  // Return a bonus factor for the damage of one hit, which depends on the victim's buffs.
  static float GetElementDamage(World& world, Entity creature, Entity enemy, int bulletId);
  static float GetBuffDamageByEnemyBuffType(World& world, EDamageFrom from, int fromParam, Entity attacker,
                                            Entity hitCreature);
  static float GetSummonAtkSpeedFactor(World& world, Entity summon);

  static bool CheckHasBuffType(World& world, ::BuffType type, Entity creature);
  static bool CheckHasBuffId(World& world, int buffId, Entity creature);
  static int GetBuffLayer(World& world, int buffId, Entity creature);
  // Returns the seconds until the creature's buff ends, or 0 if the buff has no end or the creature does not have it.
  static float GetLeftTime(World& world, int buffId, Entity creature);

  // Requests a buff, which starts in the next frame. contTime: seconds, 0 for the duration in the Buff table, below 0
  // for no end.
  static void AppendCreateBuffData(World& world, int buffId, Entity creature, Entity attacker, float contTime = 0);
  // Applies the buffs that the master's buffs add to hits of its summons.
  static void CheckSummonEntitiesAppendBuff(World& world, Entity attacker, Entity hitCreature);
  // Handles one buff request: checks immunity and cool-down, then adds a layer or creates the buff. Called by
  // FactoryBuffSystem.
  static void AddBuff(World& world, const CreateBuffData& request);

  static void RemoveAllBuff(World& world, Entity creature);
  static void RemoveBuffById(World& world, int buffId, Entity creature);
  static void RemoveBuffByType(World& world, ::BuffType type, Entity creature);
};

} // namespace Combat
