// Types of the events that are queued on buffs, creatures and guns.
#pragma once

namespace Combat {

enum class EBuffUpdate : int { None, Add, Remove, Overlap }; // Overlap: adds a layer to a running buff

// Ids of the statuses in the Buff table.
enum class EBuffId : int { Curse = 1001, Fire = 1002, Ice = 1003, Paralysis = 1004, Poison = 1010 };

// Events for creatures. The comments name the fields of CreatureEvents that each event uses.
enum class ECreatureEvent : int {
  AddForce,               // ParamFloat3: force of the knockback
  AddShield,              // Param1: amount, Param2: added share of MaxHp, Param3: effect id, Param4: break sound id
  AddShieldCoolDown,      // Param1: seconds added to the time that broken shields need to recover
  AddShieldRecoveryTimer, // Param1: seconds by which a broken shield recovers earlier
  EnterFreeze,            // Param1 = 1: paralysis, else ice
  RemoveFreeze,           // ends ice and paralysis
  PauseFps,               // Param1 = 1: stops the animation, else resumes it
  // Restores a broken shield. Costs the creature 1 hit point.
  ManualShield,
  Cure,              // Param1: share of MaxHp, Param2: flat amount, Param3 = 1: shows no number
  ResetHp,           // Param1: CurHp, Param2: MaxHp, Param3: ExtraHp
  AddMaxHp,          // Param1: share of OriginMaxHp, Param2: flat amount
  AddExtraHp,        // Param1: amount
  ResetSummonsAngle, // EntityValue: a summon; all summons in its circle are spaced evenly again
  AddScale,          // Param1: share of OriginScale, Param2: flat amount
  // Reports a kill to the UI. Param1: gun id, Param2: id of the summon that killed, Param3: ECreatureType of the
  // victim, Param4: monster id of the victim, Param5: hero id.
  KillEnemy,
  ChangeGun, // Param1: gun id, Param2 = 1: recalculates the clip capacity
  // EntityValue: the dead summon, Param1 = 1: it had MonsterAroundMove, Param2 = 1: it had MonsterMoveFollowMaster,
  // Param3: its CircleId
  SummonEntitiesDie,
  AddViewRange,      // Param1: relative change, 0.5 adds 50 %
  ViewRangeColor,    // Param1 to Param4: red, green, blue, alpha
  UnbindDoodad,      // Param1: id of the attached doodad to remove
  DisableAutoTarget, // Param1 = 1: automatic aim ignores the creature
  BanTurn,           // Param1 = 1: the creature does not turn
  SetInLaser,        // Param1 = 1: the creature aims a laser and does not turn
  Transport,         // ParamFloat3: new position
  Blind,             // darkens the player's view. Param1 = 1: turns the hero's light off, else on again
};

// Events for guns. The comments name the fields of GunEvents that each event uses.
enum class EGunEvent : int {
  ResetClip,        // recalculates the clip capacity from the master's buffs
  AddClip,          // Param1: bullets to add, Param2: change of the clip capacity
  ManualReload,     // Param1: seconds until the reload ends
  Sync,             // InShoot: whether the master shoots, Dir: direction, Param1: time at which shooting stopped
  EnableForceRate,  // Param1: shots per second
  DisableForceRate, // returns to the normal fire rate
};

} // namespace Combat
