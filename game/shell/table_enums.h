// All enumerations used in table columns. The tables contain the members' names, so renaming a member breaks them.
#pragma once

#include "engine/base/fields.h"

#include <string_view>
#include <vector>

// Returns the member with this name, and adds it if it doesn't exist. Needs a membersOf that returns a vector.
template<class Enum> Enum findOrAddMember(std::string_view name) {
  std::vector<engine::Member>& members = membersOf(Enum{});
  for (const engine::Member& member : members)
    if (member.name == name) return static_cast<Enum>(member.value);
  members.push_back({name, members.back().value + 1});
  return static_cast<Enum>(members.back().value);
}

// clang-format off

// Kind of a creature. Small: ordinary monster. Character: hero. Fence: obstacle that creatures can't enter.
enum class ECreatureType : int { Small, Elite, Boss, Box, Summon, Character, Fence };
NAMES(ECreatureType, Small, Elite, Boss, Box, Summon, Character, Fence)

// Place of a chunk in the map: inside it or at one of its edges.
enum class EMapChunkSide : int { Center, Up, Down, Left, Right };
NAMES(EMapChunkSide, Center, Up, Down, Left, Right)

// Effects of mission modifiers and chips. The tables call modifiers "words".
enum class EWordKey : int {
  None,
  InitSkillId,      // the hero starts with a skill
  ExtraSkillSelect, // the player chooses more skills at a time
  DisableSummon,    // no skills with summons are offered
  DisableRange,     // no skills with area damage are offered
  SetTimeFactor,    // changes the speed of the mission time
  AddSkillReselect, // more rerolls of the offered skills
  AddRevive,        // more revivals
  ManualShield,     // the player restores a broken shield with a button, for 1 hit point
  Sacrifice         // a summon dies in place of the hero
};
NAMES(EWordKey, None, InitSkillId, ExtraSkillSelect, DisableSummon, DisableRange, SetTimeFactor, AddSkillReselect,
  AddRevive, ManualShield, Sacrifice)

enum class EMonsterAttackMode : int { None, Shoot, Melee };
NAMES(EMonsterAttackMode, None, Shoot, Melee)

// How a monster moves. Each mode has a source file in game/combat/monsters.
enum class EMonsterMoveMode : int {
  None, Direct,
  KeepDist,             // walks up to a circle around the target, then along it
  Round,                // circles around its master
  RandomEnemy,          // moves from one random enemy to the next
  ToFormationCenter,    // the formation closes in on its centre
  PatrolEnemyDirection, // aims at the target once and runs a fixed distance
  PatrolLR,             // moves left and right across the target
  FollowMaster
};
std::vector<engine::Member>& membersOf(EMonsterMoveMode);

// Collision body of a monster.
enum class EMonsterCollisionType : int {
  Default,
  None,      // neither pushes nor is pushed
  Character, // immovable: pushes other monsters, but is not pushed
  Surround,  // for monsters in a ring around the hero
  Fence_Vert, Fence_Horiz,
  Empty // no collision body at all: bullets can't hit it either
};
NAMES(EMonsterCollisionType, Default, None, Character, Surround, Fence_Vert, Fence_Horiz, Empty)

// How a gun shoots.
enum class EFireMode : int {
  Default, Laser,
  Charge, // each shot must be charged first
  // one shot in every few uses a different bullet
  ChangeBullet
};
NAMES(EFireMode, Default, Laser, Charge, ChangeBullet)

// Strength with which the camera shakes.
enum class ECameraShake : int { None, Tiny, Small, Medium, Big };
NAMES(ECameraShake, None, Tiny, Small, Medium, Big)

// Event that changes a flying bullet.
enum class EBulletBehaviourTrigger : int {
  None, Delay,
  OnVelocityLess, // the bullet has become slower than a given speed
  OnReload,       // the gun that fired the bullet was reloaded
  OnHitFence,     // the bullet hits a wall
  OnHeadingOver   // not used
};
NAMES(EBulletBehaviourTrigger, None, Delay, OnVelocityLess, OnReload, OnHitFence, OnHeadingOver)

// How a flying bullet changes.
enum class EBulletBehaviourAction : int {
  None, SetVelocity,
  SetClockWise,        // flies in a curve
  AimPlayer,           // turns toward the hero once
  SetPenetratingCount, // number of creatures that it can fly through
  Explosion,
  HeadingToNearEnemy, // follows the nearest enemy
  HeadingToPlayer,    // follows the hero
  SetBanHit,          // starts or stops flying through creatures without hitting them
  LocalRotate,        // its picture rotates
  WarningCircle,      // shows the area of its explosion
  Bounce              // bounces off the wall
};
NAMES(EBulletBehaviourAction, None, SetVelocity, SetClockWise, AimPlayer, SetPenetratingCount, Explosion,
  HeadingToNearEnemy, HeadingToPlayer, SetBanHit, LocalRotate, WarningCircle, Bounce)

// Second category of damage, besides its EDamageType. Bonuses to this category apply to the damage, too. Range is
// damage to an area.
enum class EDamageWith : int { None, Range, Element, Summon };
NAMES(EDamageWith, None, Range, Element, Summon)

// What damage is calculated from.
enum class EDamageCalc : int {
  RoleDamage, // the attack of the creature
  EnemyMaxHp, // a share of the victim's maximum hit points
  GunDamage   // the damage of the hero's gun
};
NAMES(EDamageCalc, RoleDamage, EnemyMaxHp, GunDamage)

// Type of damage. Range is damage to an area.
enum class EDamageType : int { None, Bullet, Range, Element };
NAMES(EDamageType, None, Bullet, Range, Element)

// What a spawn template adds to a battle.
enum class ESpawnTemplate : int {
  Normal, Box, Elite, EliteBoss, Boss, Boss2, Boss3, Rush,
  Surround,         // a ring of monsters around the hero
  Group,            // monsters that appear close together
  NoticeLargeEnemy, // no monsters: announces many enemies
  NoticeTimeOver,   // no monsters: announces that the time is over
  DailyBoss1,       // DailyBoss1 to DailyBoss3: bosses of daily challenges
  DailyBoss2, DailyBoss3
};
NAMES(ESpawnTemplate, Normal, Box, Elite, EliteBoss, Boss, Boss2, Boss3, Rush, Surround, Group, NoticeLargeEnemy,
  NoticeTimeOver, DailyBoss1, DailyBoss2, DailyBoss3)

// Each monster pool has one list of monsters for each of these purposes.
enum class ESpawnPoolType : int { normal, boss1, boss2, boss3, rush, surround, group, special1, special2, elite,
  elite_boss, bomb, surround_shoot, box };
NAMES(ESpawnPoolType, normal, boss1, boss2, boss3, rush, surround, group, special1, special2, elite, elite_boss, bomb,
  surround_shoot, box)

// What the hero gets for an item that he picks up in a battle.
enum class EDropItemAction : int {
  None, AddHp, AddGold, AddExp,
  Magnet,     // attracts all items
  CastSkill,  // a skill for some seconds
  AddSkillUI, // no effect
  ChangeGun,  // another gun for some seconds
  DailyBox1,  // DailyBox1 to DailyBox3: reward boxes of daily challenges
  DailyBox2, DailyBox3
};
NAMES(EDropItemAction, None, AddHp, AddGold, AddExp, Magnet, CastSkill, AddSkillUI, ChangeGun, DailyBox1, DailyBox2,
  DailyBox3)

// Kind of damage that a class of skills deals. Range is damage to an area.
enum class ESkillClassType : int { None, Bullet, Range, Element, Summon };
NAMES(ESkillClassType, None, Bullet, Range, Element, Summon)

// How a skill gets from its chosen targets to its actions: immediately, after a delay or with a bullet.
enum class ESkillCast : int {
  None,
  Imminently, // immediately
  Bullet,     // when a bullet hits
  DelayCast   // after some seconds
};
NAMES(ESkillCast, None, Imminently, Bullet, DelayCast)

// Event that starts a skill. "Master" is the creature that has the skill.
enum class ESkillTrigger : int {
  None,
  OnCreate, // the master gets the skill
  Delay,
  Interval, // every few seconds
  OnHit,    // the master is hit
  PressKey, // the player taps the skill button
  BulletHitEnemy, SummonHitEnemy,
  OnShootLastBullet,  // the clip becomes empty
  OnShootBulletCount, // after a number of shots
  OnReload,           // reloading begins
  AfterReload,        // reloading ends
  AddBuffToEnemy, KillEnemy,
  KillEnemyViaBuff, // damage over time kills an enemy
  AfterSkillCast,   // another skill was cast
  OnHpLessThan, OnHpMoreThan,
  OnHpLoss,  // a given share of the hit points was lost
  AfterCure, // the master was healed
  OnMove1M,  // the master has moved by one unit
  OnPickupExp, OnPickupGold,
  OnPickHp, // the hero picks up a heart
  OnLevelUp,
  OnAddClip, // bullets were added to the clip
  OnShieldBreak,
  OnNearbyHatred, // the monster's target is near
  OnDead, OnRevive, OnBulletBounce,
  OnBulletPene, // a bullet flies through an enemy
  OnBulletExplosion, OnTrapTrigger, OnCrit, OnSummonCrit, OnSummonMonster,
  OnHeartToBlackCure, // something tried to heal the master, but the buff HeartToBlack prevented it
  OnDotHitEnemy,      // damage over time hurts an enemy
  HpChange            // not for tables: the event that checks OnHpLessThan, OnHpMoreThan and OnHpLoss
};
NAMES(ESkillTrigger, None, OnCreate, Delay, Interval, OnHit, PressKey, BulletHitEnemy, SummonHitEnemy,
  OnShootLastBullet, OnShootBulletCount, OnReload, AfterReload, AddBuffToEnemy, KillEnemy, KillEnemyViaBuff,
  AfterSkillCast, OnHpLessThan, OnHpMoreThan, OnHpLoss, AfterCure, OnMove1M, OnPickupExp, OnPickupGold, OnPickHp,
  OnLevelUp, OnAddClip, OnShieldBreak, OnNearbyHatred, OnDead, OnRevive, OnBulletBounce, OnBulletPene,
  OnBulletExplosion, OnTrapTrigger, OnCrit, OnSummonCrit, OnSummonMonster, OnHeartToBlackCure, OnDotHitEnemy,
  HpChange)

// Targets of a skill: creatures or positions. "Self" is the creature that has the skill.
enum class ESkillTarget : int {
  None, Self,
  SelfSummon, // summons of the creature that has the skill
  NearEnemy,
  NearEnemyRandomPoint, // a random position near the nearest enemy
  SelfCircle,           // positions in a circle around the creature
  RandomEnemy, RandomPoint,
  LocalPlayerRandom, // a random position near the hero
  BornRandom,        // a random position near the creature's spawn point
  SelfFaceForward,   // a position in front of the creature
  SelfBackForward,   // a position behind the creature
  SelfLeftForward,   // a position left of the creature
  SelfRightForward,  // a position right of the creature
  SelfMoveForward,   // a position in the direction in which the creature moves
  PrevTarget,        // target of the skill that cast this skill
  TriggerTarget,     // creature of the event that started the skill
  TriggerPos,        // position of the event that started the skill
  StartPos,          // position where the skill starts
  AllEnemies,
  ViewRangeEnemies // enemies in the hero's light
};
NAMES(ESkillTarget, None, Self, SelfSummon, NearEnemy, NearEnemyRandomPoint, SelfCircle, RandomEnemy, RandomPoint,
  LocalPlayerRandom, BornRandom, SelfFaceForward, SelfBackForward, SelfLeftForward, SelfRightForward, SelfMoveForward,
  PrevTarget, TriggerTarget, TriggerPos, StartPos, AllEnemies, ViewRangeEnemies)

// What a skill does. Each action is a struct with this name in game/combat/hero/skills/actions_*.cpp. "Master" is the
// creature that has the skill.
enum class ESkillAction : int {
  None,
  Doodad,       // creates an area or trap on the ground
  UnbindDoodad, // removes an area that is attached to the master
  ShootDoodad,  // creates an area or trap that moves toward the target
  ShootBullet,
  ShootBulletMuzzle,        // shoots in all directions
  ShootBulletCurrGun,       // shoots with the bullet of the master's gun
  ShootBulletCurrGunNoPene, // like ShootBulletCurrGun, but the bullets don't fly through enemies
  ShootBulletCurrGunPlayFx, // like ShootBulletCurrGun, with the gun's effects
  ShootAllBullet,           // the gun empties its clip in all directions
  ShootLaser, Explosion, AddBuff, AddRandomBuff,
  AddBuffRange, // adds a buff to all enemies in an area
  RemoveBuff, CastSkill, Cure, PlayEffect,
  PlayMasterRim, // shows a rim light around the master
  PlayMuzzleEffect, Dash,
  SummonMonster, // creates a summon that fights for the master
  CreateMonster, // creates monsters that are independent of the master
  SummonSelf,    // creates a copy of the master
  Damage,
  DamageAoe,              // damages all enemies in an area
  AddViewRange,           // enlarges the hero's light
  ViewRangeDamage,        // damages all enemies in the hero's light
  ViewRangeColor,         // colours the hero's light
  DestroyViewRangeBullet, // destroys monsters' bullets in the hero's light
  Blind,                  // turns the hero's light off or on
  StopMove,
  DisableAutoTarget, // automatic aim ignores the master
  WarningLine,       // WarningLine, WarningLaser and WarningCircle show where an attack will hit
  WarningLaser, WarningCircle,
  AbsorbEnemy, // pulls enemies to a position
  Taunt,       // makes enemies attack a position
  AddClip,     // adds bullets to the clip
  AddMaxHp,
  AddExtraHp, // adds hit points that healing can't restore once they are lost
  AddShield,
  AddScale,  // enlarges the master
  Execution, // kills an ordinary monster with few hit points
  DropItem, PlaySound, PlayShootAni, PlayShootAni2,
  PlayAtkAni, // starts the attack animation of a monster
  ExitAtkAni, // ends the attack animation of a monster
  ImmediatelyDie,
  PauseFps,    // stops or resumes the master's animation
  BindSkill,   // gives another skill to the master
  UnbindSkill, // removes a skill from the master
  Transport,   // teleports the master
  SpawnFormation,
  TheWorld,               // stops all monsters for some seconds
  SetMasterActive,        // shows or hides the master
  BanShoot,               // the gun stops shooting
  CalcDot,                // deals the remaining damage of a buff immediately
  AddDotTimer,            // makes a buff deal its next damage earlier
  SetDotDamageFac,        // multiplies the damage over time of a buff
  CalcSpore,              // deals the damage that the target's Spore buffs have stored
  UI_ActiveSkillDebris,   // the player gets a shard of a skill
  UI_ActiveFireKill,      // updates the displayed number of kills by fire
  UI_AddSkillLayerIcon,   // adds the skill's icon to the hero's status
  UI_ActiveBloodSkill,    // updates the displayed number of kills for the blood skill
  AddShieldCoolDown,      // broken shields recover later
  AddShieldRecoveryTimer, // the broken shield recovers earlier
  HeartToBlack,           // converts the hero's hit points to extra hit points, which healing can't restore
  CameraShake
};
std::vector<engine::Member>& membersOf(ESkillAction);

// What a buff changes about the creature that has it. Names with "Summon" concern the creature's summons. Names with
// "Attacker" concern what its attacks cause: damage over time, buffs and doodads. Names with "MissionBuff" concern the
// whole battle.
//
// Dot: damage over time. Doodad: area or trap on the ground.
enum class BuffType : int {
  None, ShootRate, ReloadSpeed,
  ReloadTime,           // seconds added to reloading
  ForceReloadTime,      // replaces the duration of reloading
  ShootRate_TheWorld,   // added to ShootRate while the action TheWorld stops all monsters
  ReloadSpeed_TheWorld, // added to ReloadSpeed while the action TheWorld stops all monsters
  ClipCount,            // capacity of the clip
  ForceSetClipCount,    // replaces the capacity of the clip
  BulletHitForce,       // strength of the knockback
  BulletScale, BulletPenetratingCount, BulletBounce,
  BulletSplit,      // bullets in a fan
  BulletSplitHoriz, // parallel bullets
  BulletSpeed, BulletExplosionRange,
  BulletScreenBounce, // bullets bounce off the edges of the screen
  DoodadMoveSpeed, DamageBySummonEntity,
  DamageByEnemyBuff, // damage to enemies that have a given buff
  PickupRange,
  CureHpFactor, // effect of healing
  MoveSpeed, ShootingMoveSpeed,
  DebuffCd,            // seconds until the same debuff can be added again
  PercentDamageFactor, // damage that the creature suffers as a share of its maximum hit points
  AbsorbTimeFactor,    // how long the skill action AbsorbEnemy can pull the creature
  Invincible,
  GenerateCollisionDamage,     // damages enemies around the creature
  SummonDestroyBullet,         // summons destroy monsters' bullets
  ViewRangeMonsterBulletSpeed, // speed of monsters' bullets in the hero's light
  ActiveDotDamage, AttackerDotInterval, AttackerDotDamage,
  AttackerDotDamageWithPoison, // damage over time to poisoned victims
  AttackerPoisonMoveSpeed,     // speed of poisoned victims
  AttackerBuffTime,            // duration of the buffs that the creature adds
  AttackerDoodadFrequency,     // how often the creature's doodads (areas on the ground) hit
  AttackerDoodadRange, AttackerDoodadTime,
  AttackerDoodadTeamBuff, // the creature's doodads add buffs to its own team
  AppendBuffToDoodad,     // the creature's doodads add a buff to the enemies they hit
  AppendBuffToBullet,     // the creature's bullets add a buff to the enemies they hit
  ShootAllBulletSpeed,
  SkillTriggerInterval, // seconds between two castings
  SkillPressKeyCd,      // cooldown of the skill button
  OnMove1MFrequency,    // how often skills with the trigger OnMove1M start
  SummonCount,
  AppendBuffToSummonAttack,     // the creature's summons add a buff to the enemies they hit
  SummonEntitiesDamageByBullet, // adds a share of the gun's damage to the damage of summons
  SummonEntitiesBulletSplit, SummonEntitiesAttackSpeed, SummonEntitiesDamage,
  SummonEntitiesDamageByCount,      // more damage by summons for each summon that the creature has
  SummonEntitiesAttackSpeedByCount, // faster attacks by summons for each summon that the creature has
  SummonHitForce, AddExpFactor, DisableCollisionDamage, GoldFactor,
  GoldFactorByLostHp, // more gold for each lost hit point
  PickHpCount,
  ImmuneDie, // the creature can't die
  Crit,      // chance of a critical hit
  CritDamage, SuperCrit,
  Dodge,                  // chance to avoid a hit
  StandShootNoBulletCost, // chance that a shot uses no ammunition while the hero stands still
  MoveShootNoBulletCost,  // chance that a shot uses no ammunition while the hero moves
  SummonScale,
  ImmuneBuffType,    // buffs of a given type can't be added
  ChangeBombEffect,  // replaces the effect of explosions
  ChangeDoodadResId, // replaces the picture of doodads (areas on the ground)
  ChangeBulletId,    // replaces a bullet by another
  ReflectBullet,
  ForceShieldCoolDown, // replaces the seconds that a broken shield needs to recover
  BulletDamage,
  BulletDamageMove, // bullet damage only while the creature moves, or only while it stands still
  ElementDamage, RangeDamage,
  RangeDamageByHeart, // more area damage for each hit point
  HurtFactor,         // damage that the creature suffers
  FirstBlood,         // the first bullet of a full clip is much stronger
  BossDamage,         // damage to bosses
  ChangeBounceType,
  ElementWithBulletDamage, // adds a share of the gun's damage to element damage
  DirectDamageToExplosion, // the skill action Damage hits all enemies in an area instead of one creature
  HeartToBlack,            // the creature can't be healed; a higher maximum adds extra hit points instead
  DisableHp,               // neither healing nor a higher maximum adds hit points
  PlayerDoubleHurt,        // each hit costs the hero 2 hit points, not 1
  MissionBuff_Wind,
  MissionBuff_SmallCount, // number of ordinary monsters
  MissionBuff_EliteCount, MissionBuff_BossCount,
  MissionBuff_BossWord, // number of special abilities (affixes) that bosses get
  MissionBuff_MonsterSpeed,
  MissionBuff_DisableBuff, // buffs of a given type can't be added
  MissionBuff_MonsterShield,
  Curse = 1001, // deals its damage once, just before it ends
  FireDot, Freeze, Paralysis,
  Spore = 1009, // stores damage until the skill action CalcSpore deals it
  PoisonDot
};
std::vector<engine::Member>& membersOf(BuffType);

// clang-format on
