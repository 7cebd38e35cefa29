// Reading what buffs do to a creature, and asking for buffs to come and go.
#pragma once

#include "engine/base/frame_memory.h"
#include "game/combat/actors/buffs.h"
#include "game/combat/world/enums.h"

namespace Combat {

struct CreateBuffData;

// What the reader knows about the situation. Rows with a condition count only when it is met.
struct BuffFilter {
  int checkInt = 0;  // for CheckInt1
  int checkInt2 = 0; // for CheckInt2
  bool hasBool = false;
  bool isSummon = false; // only rows that reach summons
  float lessLimitCheck = 0;
  float maxLimitCheck = 0;
};

struct BuffResult {
  float AddFactor = 0;
  float AddValue = 0;
  float Param1 = 0;  // FloatParam of the last row counted
  bool BHas = false; // there was one
};

struct BuffAppendInfo {
  int Id = 0;
  float Param1 = 0;
};

struct BuffHelper {
  // +1 doubles, -1 halves: no factor reaches zero or turns the sign.
  static float CalcFactor(float value, float addFactor) {
    if (addFactor > 0) return value * (1.0f + addFactor);
    if (addFactor < 0) return value / (1.0f - addFactor);
    return value;
  }

  // The sum over the creature's rows of one type.
  static BuffResult GetBuffResult(World& world, Entity creature, ::BuffType type, const BuffFilter& filter = {});
  static bool HasRow(World& world, Entity creature, ::BuffType type, const BuffFilter& filter = {}) {
    return GetBuffResult(world, creature, type, filter).BHas;
  }
  // The rows themselves, in order.
  static FrameList<const BuffData*> GetRows(World& world, Entity creature, ::BuffType type);
  // The ids that the creature's rows of one type pass on.
  static FrameList<BuffAppendInfo> GetBuffAppend(World& world, Entity creature, ::BuffType type, int checkInt = 0,
                                                 bool useParentAtk = false);
  static float GetElementDamage(World& world, Entity creature, Entity enemy, int bulletId);
  static float GetBuffDamageByEnemyBuffType(World& world, EDamageFrom from, int fromParam, Entity attacker,
                                            Entity hitCreature);
  static float GetSummonAtkSpeedFactor(World& world, Entity summon);

  static bool CheckHasBuffType(World& world, ::BuffType type, Entity creature);
  static bool CheckHasBuffId(World& world, int buffId, Entity creature);
  static int GetBuffLayer(World& world, int buffId, Entity creature);
  // Seconds until the creature's buff ends; 0 for one without an end.
  static float GetLeftTime(World& world, int buffId, Entity creature);

  // Asks for a buff; contTime 0 takes the time of its row.
  static void AppendCreateBuffData(World& world, int buffId, Entity creature, Entity attacker, float contTime = 0);
  // The hits of a summon pass on what its master's buffs say.
  static void CheckSummonEntitiesAppendBuff(World& world, Entity attacker, Entity hitCreature);
  // Serves one such request: protection, cool-down, layers. For the buff factory.
  static void AddBuff(World& world, const CreateBuffData& request);

  static void RemoveAllBuff(World& world, Entity creature);
  static void RemoveBuffById(World& world, int buffId, Entity creature);
  static void RemoveBuffByType(World& world, ::BuffType type, Entity creature);
};

} // namespace Combat
