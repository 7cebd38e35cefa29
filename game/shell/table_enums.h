// All enumerations used in table columns. The tables contain the members' names, so renaming a member breaks them.
#pragma once

#include "engine/base/fields.h"

#include <string_view>
#include <vector>

// Like NAMES, but other source files can add members with findOrAddMember.
#define EXTENSIBLE_NAMES(Enum, ...)                                                                                    \
  inline std::vector<engine::Member>& membersOf(Enum) {                                                                \
    using enum Enum;                                                                                                   \
    static constexpr auto known = engine::detail::members(#__VA_ARGS__, std::array{__VA_ARGS__});                      \
    static std::vector<engine::Member> members(known.begin(), known.end());                                            \
    return members;                                                                                                    \
  }
// Returns the member with this name, and adds it if it doesn't exist.
template<class Enum> Enum findOrAddMember(std::string_view name) {
  std::vector<engine::Member>& members = membersOf(Enum{});
  for (const engine::Member& member : members)
    if (member.name == name) return static_cast<Enum>(member.value);
  members.push_back({name, members.back().value + 1});
  return static_cast<Enum>(members.back().value);
}

// clang-format off

enum class ECreatureType : int { Small, Elite, Boss, Box, Summon, Character, Fence };
NAMES(ECreatureType, Small, Elite, Boss, Box, Summon, Character, Fence)

enum class EMapChunkSide : int { Center, Up, Down, Left, Right };
NAMES(EMapChunkSide, Center, Up, Down, Left, Right)

enum class EWordKey : int { None, InitSkillId, ExtraSkillSelect, DisableSummon, DisableRange, SetTimeFactor,
  AddSkillReselect, AddRevive, ManualShield, Sacrifice };
NAMES(EWordKey, None, InitSkillId, ExtraSkillSelect, DisableSummon, DisableRange, SetTimeFactor, AddSkillReselect,
  AddRevive, ManualShield, Sacrifice)

enum class EMonsterAttackMode : int { None, Shoot, Melee };
NAMES(EMonsterAttackMode, None, Shoot, Melee)

enum class EMonsterMoveMode : int { None, Direct, KeepDist, Round, RandomEnemy, ToFormationCenter,
  PatrolEnemyDirection, PatrolLR, FollowMaster };
EXTENSIBLE_NAMES(EMonsterMoveMode, None, Direct, KeepDist, Round, RandomEnemy, ToFormationCenter, PatrolEnemyDirection, PatrolLR,
  FollowMaster)

enum class EMonsterCollisionType : int { Default, None, Character, Surround, Fence_Vert, Fence_Horiz, Empty };
NAMES(EMonsterCollisionType, Default, None, Character, Surround, Fence_Vert, Fence_Horiz, Empty)

enum class EFireMode : int { Default, Laser, Charge, ChangeBullet };
NAMES(EFireMode, Default, Laser, Charge, ChangeBullet)

enum class ECameraShake : int { None, Tiny, Small, Medium, Big };
NAMES(ECameraShake, None, Tiny, Small, Medium, Big)

enum class EBulletBehaviourTrigger : int { None, Delay, OnVelocityLess, OnReload, OnHitFence, OnHeadingOver };
NAMES(EBulletBehaviourTrigger, None, Delay, OnVelocityLess, OnReload, OnHitFence, OnHeadingOver)

enum class EBulletBehaviourAction : int { None, SetVelocity, SetClockWise, AimPlayer, SetPenetratingCount, Explosion,
  HeadingToNearEnemy, HeadingToPlayer, SetBanHit, LocalRotate, WarningCircle, Bounce };
NAMES(EBulletBehaviourAction, None, SetVelocity, SetClockWise, AimPlayer, SetPenetratingCount, Explosion,
  HeadingToNearEnemy, HeadingToPlayer, SetBanHit, LocalRotate, WarningCircle, Bounce)

enum class EDamageWith : int { None, Range, Element, Summon };
NAMES(EDamageWith, None, Range, Element, Summon)

enum class EDamageCalc : int { RoleDamage, EnemyMaxHp, GunDamage };
NAMES(EDamageCalc, RoleDamage, EnemyMaxHp, GunDamage)

enum class EDamageType : int { None, Bullet, Range, Element };
NAMES(EDamageType, None, Bullet, Range, Element)

enum class ESpawnTemplate : int { Normal, Box, Elite, EliteBoss, Boss, Boss2, Boss3, Rush, Surround, Group,
  NoticeLargeEnemy, NoticeTimeOver, DailyBoss1, DailyBoss2, DailyBoss3 };
NAMES(ESpawnTemplate, Normal, Box, Elite, EliteBoss, Boss, Boss2, Boss3, Rush, Surround, Group, NoticeLargeEnemy,
  NoticeTimeOver, DailyBoss1, DailyBoss2, DailyBoss3)

enum class ESpawnPoolType : int { normal, boss1, boss2, boss3, rush, surround, group, special1, special2, elite,
  elite_boss, bomb, surround_shoot, box };
NAMES(ESpawnPoolType, normal, boss1, boss2, boss3, rush, surround, group, special1, special2, elite, elite_boss, bomb,
  surround_shoot, box)

enum class EDropItemAction : int { None, AddHp, AddGold, AddExp, Magnet, CastSkill, AddSkillUI, ChangeGun, DailyBox1,
  DailyBox2, DailyBox3 };
NAMES(EDropItemAction, None, AddHp, AddGold, AddExp, Magnet, CastSkill, AddSkillUI, ChangeGun, DailyBox1, DailyBox2,
  DailyBox3)

enum class ESkillClassType : int { None, Bullet, Range, Element, Summon };
NAMES(ESkillClassType, None, Bullet, Range, Element, Summon)

enum class ESkillCast : int { None, Imminently, Bullet, DelayCast };
NAMES(ESkillCast, None, Imminently, Bullet, DelayCast)

enum class ESkillTrigger : int { None, OnCreate, Delay, Interval, OnHit, PressKey, BulletHitEnemy, SummonHitEnemy,
  OnShootLastBullet, OnShootBulletCount, OnReload, AfterReload, AddBuffToEnemy, KillEnemy, KillEnemyViaBuff,
  AfterSkillCast, OnHpLessThan, OnHpMoreThan, OnHpLoss, AfterCure, OnMove1M, OnPickupExp, OnPickupGold, OnPickHp,
  OnLevelUp, OnAddClip, OnShieldBreak, OnNearbyHatred, OnDead, OnRevive, OnBulletBounce, OnBulletPene,
  OnBulletExplosion, OnTrapTrigger, OnCrit, OnSummonCrit, OnSummonMonster, OnHeartToBlackCure, OnDotHitEnemy, HpChange
  };
NAMES(ESkillTrigger, None, OnCreate, Delay, Interval, OnHit, PressKey, BulletHitEnemy, SummonHitEnemy,
  OnShootLastBullet, OnShootBulletCount, OnReload, AfterReload, AddBuffToEnemy, KillEnemy, KillEnemyViaBuff,
  AfterSkillCast, OnHpLessThan, OnHpMoreThan, OnHpLoss, AfterCure, OnMove1M, OnPickupExp, OnPickupGold, OnPickHp,
  OnLevelUp, OnAddClip, OnShieldBreak, OnNearbyHatred, OnDead, OnRevive, OnBulletBounce, OnBulletPene,
  OnBulletExplosion, OnTrapTrigger, OnCrit, OnSummonCrit, OnSummonMonster, OnHeartToBlackCure, OnDotHitEnemy,
  HpChange)

enum class ESkillTarget : int { None, Self, SelfSummon, NearEnemy, NearEnemyRandomPoint, SelfCircle, RandomEnemy,
  RandomPoint, LocalPlayerRandom, BornRandom, SelfFaceForward, SelfBackForward, SelfLeftForward, SelfRightForward,
  SelfMoveForward, PrevTarget, TriggerTarget, TriggerPos, StartPos, AllEnemies, ViewRangeEnemies };
NAMES(ESkillTarget, None, Self, SelfSummon, NearEnemy, NearEnemyRandomPoint, SelfCircle, RandomEnemy, RandomPoint,
  LocalPlayerRandom, BornRandom, SelfFaceForward, SelfBackForward, SelfLeftForward, SelfRightForward, SelfMoveForward,
  PrevTarget, TriggerTarget, TriggerPos, StartPos, AllEnemies, ViewRangeEnemies)

enum class ESkillAction : int { None, Doodad, UnbindDoodad, ShootDoodad, ShootBullet, ShootBulletMuzzle,
  ShootBulletCurrGun, ShootBulletCurrGunNoPene, ShootBulletCurrGunPlayFx, ShootAllBullet, ShootLaser, Explosion,
  AddBuff, AddRandomBuff, AddBuffRange, RemoveBuff, CastSkill, Cure, PlayEffect, PlayMasterRim, PlayMuzzleEffect,
  Dash, SummonMonster, CreateMonster, SummonSelf, Damage, DamageAoe, AddViewRange, ViewRangeDamage, ViewRangeColor,
  DestroyViewRangeBullet, Blind, StopMove, DisableAutoTarget, WarningLine, WarningLaser, WarningCircle, AbsorbEnemy,
  Taunt, AddClip, AddMaxHp, AddExtraHp, AddShield, AddScale, Execution, DropItem, PlaySound, PlayShootAni,
  PlayShootAni2, PlayAtkAni, ExitAtkAni, ImmediatelyDie, PauseFps, BindSkill, UnbindSkill, Transport, SpawnFormation,
  TheWorld, SetMasterActive, BanShoot, CalcDot, AddDotTimer, SetDotDamageFac, CalcSpore, UI_ActiveSkillDebris,
  UI_ActiveFireKill, UI_AddSkillLayerIcon, UI_ActiveBloodSkill, AddShieldCoolDown, AddShieldRecoveryTimer,
  HeartToBlack, CameraShake };
EXTENSIBLE_NAMES(ESkillAction, None, Doodad, UnbindDoodad, ShootDoodad, ShootBullet, ShootBulletMuzzle, ShootBulletCurrGun,
  ShootBulletCurrGunNoPene, ShootBulletCurrGunPlayFx, ShootAllBullet, ShootLaser, Explosion, AddBuff, AddRandomBuff,
  AddBuffRange, RemoveBuff, CastSkill, Cure, PlayEffect, PlayMasterRim, PlayMuzzleEffect, Dash, SummonMonster,
  CreateMonster, SummonSelf, Damage, DamageAoe, AddViewRange, ViewRangeDamage, ViewRangeColor, DestroyViewRangeBullet,
  Blind, StopMove, DisableAutoTarget, WarningLine, WarningLaser, WarningCircle, AbsorbEnemy, Taunt, AddClip, AddMaxHp,
  AddExtraHp, AddShield, AddScale, Execution, DropItem, PlaySound, PlayShootAni, PlayShootAni2, PlayAtkAni,
  ExitAtkAni, ImmediatelyDie, PauseFps, BindSkill, UnbindSkill, Transport, SpawnFormation, TheWorld, SetMasterActive,
  BanShoot, CalcDot, AddDotTimer, SetDotDamageFac, CalcSpore, UI_ActiveSkillDebris, UI_ActiveFireKill,
  UI_AddSkillLayerIcon, UI_ActiveBloodSkill, AddShieldCoolDown, AddShieldRecoveryTimer, HeartToBlack, CameraShake)

enum class BuffType : int { None, ShootRate, ReloadSpeed, ReloadTime, ForceReloadTime, ShootRate_TheWorld,
  ReloadSpeed_TheWorld, ClipCount, ForceSetClipCount, BulletHitForce, BulletScale, BulletPenetratingCount,
  BulletBounce, BulletSplit, BulletSplitHoriz, BulletSpeed, BulletExplosionRange, BulletScreenBounce, DoodadMoveSpeed,
  DamageBySummonEntity, DamageByEnemyBuff, PickupRange, CureHpFactor, MoveSpeed, ShootingMoveSpeed, DebuffCd,
  PercentDamageFactor, AbsorbTimeFactor, Invincible, GenerateCollisionDamage, SummonDestroyBullet,
  ViewRangeMonsterBulletSpeed, ActiveDotDamage, AttackerDotInterval, AttackerDotDamage, AttackerDotDamageWithPoison,
  AttackerPoisonMoveSpeed, AttackerBuffTime, AttackerDoodadFrequency, AttackerDoodadRange, AttackerDoodadTime,
  AttackerDoodadTeamBuff, AppendBuffToDoodad, AppendBuffToBullet, ShootAllBulletSpeed, SkillTriggerInterval,
  SkillPressKeyCd, OnMove1MFrequency, SummonCount, AppendBuffToSummonAttack, SummonEntitiesDamageByBullet,
  SummonEntitiesBulletSplit, SummonEntitiesAttackSpeed, SummonEntitiesDamage, SummonEntitiesDamageByCount,
  SummonEntitiesAttackSpeedByCount, SummonHitForce, AddExpFactor, DisableCollisionDamage, GoldFactor,
  GoldFactorByLostHp, PickHpCount, ImmuneDie, Crit, CritDamage, SuperCrit, Dodge, StandShootNoBulletCost,
  MoveShootNoBulletCost, SummonScale, ImmuneBuffType, ChangeBombEffect, ChangeDoodadResId, ChangeBulletId,
  ReflectBullet, ForceShieldCoolDown, BulletDamage, BulletDamageMove, ElementDamage, RangeDamage, RangeDamageByHeart,
  HurtFactor, FirstBlood, BossDamage, ChangeBounceType, ElementWithBulletDamage, DirectDamageToExplosion,
  HeartToBlack, DisableHp, PlayerDoubleHurt, MissionBuff_Wind, MissionBuff_SmallCount, MissionBuff_EliteCount,
  MissionBuff_BossCount, MissionBuff_BossWord, MissionBuff_MonsterSpeed, MissionBuff_DisableBuff,
  MissionBuff_MonsterShield, Curse = 1001, FireDot, Freeze, Paralysis, Spore = 1009, PoisonDot };
EXTENSIBLE_NAMES(BuffType, None, ShootRate, ReloadSpeed, ReloadTime, ForceReloadTime, ShootRate_TheWorld, ReloadSpeed_TheWorld,
  ClipCount, ForceSetClipCount, BulletHitForce, BulletScale, BulletPenetratingCount, BulletBounce, BulletSplit,
  BulletSplitHoriz, BulletSpeed, BulletExplosionRange, BulletScreenBounce, DoodadMoveSpeed, DamageBySummonEntity,
  DamageByEnemyBuff, PickupRange, CureHpFactor, MoveSpeed, ShootingMoveSpeed, DebuffCd, PercentDamageFactor,
  AbsorbTimeFactor, Invincible, GenerateCollisionDamage, SummonDestroyBullet, ViewRangeMonsterBulletSpeed,
  ActiveDotDamage, AttackerDotInterval, AttackerDotDamage, AttackerDotDamageWithPoison, AttackerPoisonMoveSpeed,
  AttackerBuffTime, AttackerDoodadFrequency, AttackerDoodadRange, AttackerDoodadTime, AttackerDoodadTeamBuff,
  AppendBuffToDoodad, AppendBuffToBullet, ShootAllBulletSpeed, SkillTriggerInterval, SkillPressKeyCd,
  OnMove1MFrequency, SummonCount, AppendBuffToSummonAttack, SummonEntitiesDamageByBullet, SummonEntitiesBulletSplit,
  SummonEntitiesAttackSpeed, SummonEntitiesDamage, SummonEntitiesDamageByCount, SummonEntitiesAttackSpeedByCount,
  SummonHitForce, AddExpFactor, DisableCollisionDamage, GoldFactor, GoldFactorByLostHp, PickHpCount, ImmuneDie, Crit,
  CritDamage, SuperCrit, Dodge, StandShootNoBulletCost, MoveShootNoBulletCost, SummonScale, ImmuneBuffType,
  ChangeBombEffect, ChangeDoodadResId, ChangeBulletId, ReflectBullet, ForceShieldCoolDown, BulletDamage,
  BulletDamageMove, ElementDamage, RangeDamage, RangeDamageByHeart, HurtFactor, FirstBlood, BossDamage,
  ChangeBounceType, ElementWithBulletDamage, DirectDamageToExplosion, HeartToBlack, DisableHp, PlayerDoubleHurt,
  MissionBuff_Wind, MissionBuff_SmallCount, MissionBuff_EliteCount, MissionBuff_BossCount, MissionBuff_BossWord,
  MissionBuff_MonsterSpeed, MissionBuff_DisableBuff, MissionBuff_MonsterShield, Curse, FireDot, Freeze, Paralysis,
  Spore, PoisonDot)

// clang-format on
