// Enumerations of the battle's world that no table column holds.
#pragma once

#include "engine/base/fields.h"

namespace Combat {

enum class ETeamId : int { Player = 1, Monster };
NAMES(ETeamId, Player, Monster)

enum class EEntityType : int { Creature, Doodad, Effect, DropItem, DamageNumber, Map, Bullet, Gun, ProgressBar };
NAMES(EEntityType, Creature, Doodad, Effect, DropItem, DamageNumber, Map, Bullet, Gun, ProgressBar)

// What a hit came from.
enum class EDamageFrom : int { None, Bullet, SkillBullet, Doodad, Buff, Collision };
NAMES(EDamageFrom, None, Bullet, SkillBullet, Doodad, Buff, Collision)

// How a damage number looks.
enum class ENumberType : int { None, Lighting, Fire, Curse, Melt, Range, Poison };
NAMES(ENumberType, None, Lighting, Fire, Curse, Melt, Range, Poison)

// What can be done at once to the damage over time that a buff deals.
enum class EDotAction : int { None, CalcDot, AddDotTimer, SetDotDamageFac };
NAMES(EDotAction, None, CalcDot, AddDotTimer, SetDotDamageFac)

// Rows of the resource table that the code itself asks for.
enum class EResourceId : int {
  BornPurple = 33,
  WarningCircle = 1101,
  WarningLaser = 1102,
  WarningLine = 1103,
  AimResourceId = 10001,
  DefaultNumber = 10002,
  ProgressBar = 10003,
  ProgressDots = 10004
};

} // namespace Combat
