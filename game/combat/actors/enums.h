// Types of the events that are queued on buffs, creatures and guns.
#pragma once

namespace Combat {

enum class EBuffUpdate : int { None, Add, Remove, Overlap };

// Ids of the statuses in the Buff table.
enum class EBuffId : int { Curse = 1001, Fire = 1002, Ice = 1003, Paralysis = 1004, Poison = 1010 };

enum class ECreatureEvent : int {
  AddForce,               // ParamFloat3 force
  AddShield,              // Param1 flat amount, Param2 share of MaxHp, Param3 effect, Param4 break sound
  AddShieldCoolDown,      // Param1 seconds
  AddShieldRecoveryTimer, // Param1 seconds
  EnterFreeze,            // Param1 = 1: paralysis
  RemoveFreeze,
  PauseFps, // Param1 = 1: stops the animation, else resumes it
  // Restores a broken shield for 1 hit point.
  ManualShield,
  Cure,              // Param1 share of MaxHp, Param2 flat amount, Param3 = 1: show no number
  ResetHp,           // Param1 CurHp, Param2 MaxHp, Param3 ExtraHp
  AddMaxHp,          // Param1 share of OriginMaxHp, Param2 flat amount
  AddExtraHp,        // Param1 amount
  ResetSummonsAngle, // EntityValue a summon whose circle is to be spaced evenly
  AddScale,          // Param1 share of OriginScale, Param2 flat amount
  // Ids: Param1 gun, Param2 summon, Param4 victim, Param5 hero. Param3 ECreatureType of the victim.
  KillEnemy,
  ChangeGun, // Param1 gun, Param2 = 1: reset the clip
  // EntityValue summon, Param1 = 1: has MonsterAroundMove, Param2 = 1: has MonsterMoveFollowMaster, Param3 its CircleId
  SummonEntitiesDie,
  AddViewRange,      // Param1 factor
  ViewRangeColor,    // Param1 to Param4 colour
  UnbindDoodad,      // Param1 id of the doodad
  DisableAutoTarget, // Param1 = 1: automatic aim ignores the creature
  BanTurn,           // Param1 = 1: the creature does not turn
  SetInLaser,        // Param1 = 1: the creature aims a laser and does not turn
  Transport,         // ParamFloat3 position
  Blind,             // Param1 = 1: on
};

enum class EGunEvent : int {
  ResetClip,
  AddClip,         // Param1 bullets, Param2 change of capacity
  ManualReload,    // Param1 seconds
  Sync,            // InShoot, Dir, Param1 time at which shooting stopped
  EnableForceRate, // Param1 shots per second
  DisableForceRate,
};

} // namespace Combat
