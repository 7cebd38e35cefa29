// Battle enumerations that are not used in tables.
#pragma once

#include "engine/base/fields.h"

namespace Combat {

enum class ETeamId : int { Player = 1, Monster };
NAMES(ETeamId, Player, Monster)

enum class EEntityType : int { Creature, Doodad, Effect, DropItem, DamageNumber, Map, Bullet, Gun, ProgressBar };
NAMES(EEntityType, Creature, Doodad, Effect, DropItem, DamageNumber, Map, Bullet, Gun, ProgressBar)

// Source of a hit.
enum class EDamageFrom : int { None, Bullet, SkillBullet, Doodad, Buff, Collision };
NAMES(EDamageFrom, None, Bullet, SkillBullet, Doodad, Buff, Collision)

// Style of a damage number.
enum class ENumberType : int { None, Lighting, Fire, Curse, Melt, Range, Poison };
NAMES(ENumberType, None, Lighting, Fire, Curse, Melt, Range, Poison)

// What a skill does to the damage over time of a buff. CalcDot deals the remaining damage now, multiplied by a factor.
// AddDotTimer shortens the time until the next damage by a share. SetDotDamageFac sets a factor for further damage.
enum class EDotAction : int { None, CalcDot, AddDotTimer, SetDotDamageFac };
NAMES(EDotAction, None, CalcDot, AddDotTimer, SetDotDamageFac)

// Rows of the "Resource" table that the code uses directly.
enum class EResourceId : int {
  BornPurple = 33, // effect with which bosses, elites and formations appear
  WarningCircle = 1101,
  WarningLaser = 1102,
  WarningLine = 1103,
  AimResourceId = 10001, // marker on the target at which the hero aims
  DefaultNumber = 10002, // glyph of a damage number
  ProgressBar = 10003,   // a monster's health bar
  ProgressDots = 10004   // dots that show a monster's spores
};

} // namespace Combat
