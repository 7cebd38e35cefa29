// Configuration of battles: rows copied from the tables when the game starts, read-only afterwards, looked up by id.
#pragma once

#include "engine/base/fields.h"
#include "engine/ecs/world.h"
#include "game/combat/monsters/spawn.h"
#include "game/combat/world/creature.h"
#include "game/shell/table_enums.h"

#include <unordered_map>
#include <vector>

namespace Combat {
using namespace engine;

// Fields listed in FIELDS are copied from the table column of the same name. CacheInitialSystem fills the others.

struct MonsterAttackConfig {
  EMonsterAttackMode AttackMode{};
  float AttackParam1 = 0, AttackParam2 = 0, AttackParam3 = 0;
  FIELDS(MonsterAttackConfig, AttackMode, AttackParam1, AttackParam2, AttackParam3)
};

struct MonsterConfig {
  int Id = 0;
  float Scale = 0, CollisionDamageInterval = 0;
  IntRandomArr CollisionHitSound;
  int CollisionHitEffect = 0, BornRes = 0;
  MonsterAttackConfig Attack;
  MonsterMoveConfig Move;
  EMonsterCollisionType CollisionType{};
  bool BanTurn = false, BanBuff = false, BanAutoTarget = false, BanHurt = false, BanRepel = false, BanHpBar = false,
       BanOverDist = false;
  float HpFac = 0, AtkFac = 0, DelayDestroySec = 0;
  int ResId = 0, DestroyResId = 0;
  IntRandomArr DieSound;
  int Skill1 = 0, Skill2 = 0, Skill3 = 0;
  bool SkillWithScale = false, SpeedWithAtkSpeed = false, DisableSummonDmg = false, DontCheckBullet = false;
  FIELDS(MonsterConfig, Id, Scale, CollisionDamageInterval, CollisionHitEffect, BornRes, CollisionType, BanTurn,
         BanBuff, BanAutoTarget, BanHurt, BanRepel, BanHpBar, BanOverDist, HpFac, AtkFac, DelayDestroySec, ResId,
         DestroyResId, Skill1, Skill2, Skill3, SkillWithScale, SpeedWithAtkSpeed, DisableSummonDmg, DontCheckBullet)
};

struct MonsterWordConfig {
  int Id = 0, SkillId = 0, Group = 0, OpenLv = 0;
  bool DisableBoss = false, DisableInSummonSelf = false;
  FIELDS(MonsterWordConfig, Id, SkillId, Group, OpenLv, DisableBoss, DisableInSummonSelf)
};

// A row of "Character". The fields from UpgradeEffect on are equal for all heroes and come from row 1 of
// "CharacterCommon".
struct PlayerConfig {
  int Id = 0;
  float Scale = 0, MoveSpeed = 0, PickupRadius = 0;
  int BaseHp = 0;
  int UpgradeEffect = 0, UpgradeSound = 0, HitEffect = 0, HitSound = 0, DieEffect = 0, DieSound = 0, ReviveEffect = 0,
      ReviveSound = 0;
  float ReactionForce = 0, ReactionRadius = 0;
  int Skill1 = 0, Skill2 = 0, Skill3 = 0, Skill4 = 0, Skill5 = 0;
  FIELDS(PlayerConfig, Id, Scale, MoveSpeed, PickupRadius, BaseHp, UpgradeEffect, UpgradeSound, HitEffect, HitSound,
         DieEffect, DieSound, ReviveEffect, ReviveSound, ReactionForce, ReactionRadius, Skill1, Skill2, Skill3, Skill4,
         Skill5)
};

struct DropInfo {
  int DropItemId = 0;
  float Prob = 0;
  int Count = 0;
};

struct MonsterTypeConfig {
  bool Enable = true;
  ECreatureType Id{};
  std::vector<DropInfo> Drop1, Drop2;
  std::vector<int> addBuffs;
};

// A row of "Bullet": a bullet or, if IsDoodad is set, an area or trap on the ground.
struct BulletConfig {
  int Id = 0, ResourceId = 0, ClassId = 0;
  EDamageWith DamageWith{};
  float Scale = 0, Dist = 0, Velocity = 0, Acceleration = 0, BombRadius = 0, HitForce = 0;
  bool BanHit = false, BanTurn = false, LRTurn = false;
  int BombDoodadId = 0, HitBuffId = 0;
  float HitBuffTime = 0;
  bool CanDestroy = false, IsDoodad = false;
  float DoodadContTime = 0;
  bool DoodadOverExplosion = false;
  int DamageCheckBuffId = 0;
  float DoodadInterval = 0;
  int DoodadScaleWithBullet = 0;
  int HorizCount = 0;
  float HorizParam = 0;
  int SplitCount = 0;
  float SplitParam = 0;
  int SplitBulletId = 0, PenetratingCount = 0, BounceCount = 0, BombEffectId = 0, HitEffectId = 0;
  EDamageCalc DamageCalc{};
  EDamageType DamageClass{};
  float DamageFactor = 0;
  int HitSound = 0, BombSound = 0;
  ECameraShake BombCameraShake{};
  int Clockwise = 0;
  float ClockwiseSpeed = 0;
  bool HitSameTeam = false;
  FIELDS(BulletConfig, Id, ResourceId, ClassId, DamageWith, Scale, Dist, Velocity, Acceleration, BombRadius, HitForce,
         BanHit, BanTurn, LRTurn, BombDoodadId, HitBuffId, HitBuffTime, CanDestroy, IsDoodad, DoodadContTime,
         DoodadOverExplosion, DamageCheckBuffId, DoodadInterval, DoodadScaleWithBullet, HorizCount, HorizParam,
         SplitCount, SplitParam, SplitBulletId, PenetratingCount, BounceCount, BombEffectId, HitEffectId, DamageCalc,
         DamageClass, DamageFactor, HitSound, BombSound, BombCameraShake, Clockwise, ClockwiseSpeed, HitSameTeam)
};

struct BulletBehaviourConfig {
  int Id = 0, BulletId = 0;
  EBulletBehaviourTrigger TriggerAction{};
  double TriggerParam1 = 0, TriggerParam2 = 0, TriggerParam3 = 0;
  EBulletBehaviourAction Action{};
  double Param1 = 0, Param2 = 0, Param3 = 0;
  EBulletBehaviourAction Action2{};
  double Param2_1 = 0, Param2_2 = 0, Param2_3 = 0;
  FIELDS(BulletBehaviourConfig, Id, BulletId, TriggerAction, TriggerParam1, TriggerParam2, TriggerParam3, Action,
         Param1, Param2, Param3, Action2, Param2_1, Param2_2, Param2_3)
};

struct DropItemConfig {
  int Id = 0, ResourceId = 0;
  float Scale = 0, Speed = 0, Acceleration = 0;
  int PickupSound = 0; // copied from the column PickSound
  float DestroyDelay = 0;
  bool CanMagnet = false;
  int InMapLevel = 0;
  EDropItemAction Action{};
  double Param1 = 0, Param2 = 0, Param3 = 0, Param4 = 0;
  int PickEffect = 0;
  bool AutoPick = false;
  FIELDS(DropItemConfig, Id, ResourceId, Scale, Speed, Acceleration, DestroyDelay, CanMagnet, InMapLevel, Action,
         Param1, Param2, Param3, Param4, PickEffect, AutoPick)
};

struct GunConfig {
  int Id = 0;
  float ShootModelBack = 0, MoveSpeedFactor = 0;
  int SkillId = 0;
  float ViewRange = 0;
  EFireMode FireMode{};
  float FireModeParam1 = 0, FireModeParam2 = 0, FireModeParam3 = 0, FireModeParam4 = 0, FireModeParam5 = 0,
        FireModeParam6 = 0, FireModeParam7 = 0, FireModeParam8 = 0;
  int MuzzleResourceId = 0;
  float FireRate = 0;
  int BulletId = 0, ClipCount = 0;
  float ReloadRate = 0, ScatteringAngle = 0, AutoReloadWait = 0;
  IntRandomArr ShootSound, ReloadSound;
  int BulletCost = 0;
  ECameraShake CameraShake{};
  bool MuzzleLoop = false;
  BuffType TargetCheckBuffType{};
  FIELDS(GunConfig, Id, ShootModelBack, MoveSpeedFactor, SkillId, ViewRange, FireMode, FireModeParam1, FireModeParam2,
         FireModeParam3, FireModeParam4, FireModeParam5, FireModeParam6, FireModeParam7, FireModeParam8,
         MuzzleResourceId, FireRate, BulletId, ClipCount, ReloadRate, ScatteringAngle, AutoReloadWait, BulletCost,
         CameraShake, MuzzleLoop, TargetCheckBuffType)
};

struct ResourceConfig {
  int Id = 0;
  float Scale = 1; // copied from the column OriginScale; 1 if that is 0 or less
};

struct BuffConfig {
  int Id = 0;
  EDamageType DamageType{};
  bool OverlapBanTime = false;
  float Duration = 0;
  int LayerLimit = 0, EffectId = 0, RemoveEffectId = 0;
  ::BuffType BuffType{};
  bool BanOverlap = false, EffectRotByMove = false;
  int IsDebuff = 0;
  double Param1 = 0, Param2 = 0, Param3 = 0, Param4 = 0, Param5 = 0, Param6 = 0;
  FIELDS(BuffConfig, Id, DamageType, OverlapBanTime, Duration, LayerLimit, EffectId, RemoveEffectId, BuffType,
         BanOverlap, EffectRotByMove, IsDebuff, Param1, Param2, Param3, Param4, Param5, Param6)
};

struct SkillTriggerConfig {
  ESkillTrigger Method{};
  float Param1 = 0, Param2 = 0, Param3 = 0, Param4 = 0, Param5 = 0, Param6 = 0, Param7 = 0, Param8 = 0;
};

struct SkillTargetConfig {
  ESkillTarget Method{};
  float Param1 = 0, Param2 = 0, Param3 = 0, Param4 = 0;
};

struct SkillCastConfig {
  ESkillCast Method{};
  float Param1 = 0, Param2 = 0, Param3 = 0;
};

struct SkillActionConfig {
  ESkillAction Action{};
  float Param1 = 0, Param2 = 0, Param3 = 0, Param4 = 0, Param5 = 0, Param6 = 0, Param7 = 0, Param8 = 0;
};

struct SkillConfig {
  int Id = 0, CastCount = 0, MaxRecursion = 0, MaxTriggerCount = 0, Group = 0, BindingGroup = 0;
  SkillTriggerConfig Trigger;
  SkillTargetConfig Target;
  SkillCastConfig Cast;
  SkillActionConfig End1, End2, End3, End4, End5, End6;
  FIELDS(SkillConfig, Id, CastCount, MaxRecursion, MaxTriggerCount, Group, BindingGroup)
};

struct SpawnParamConfig {
  ESpawnTemplate id{};
  float exp = 0, expFactor = 0, gold = 0, goldFactor = 0, dist = 0;
  FIELDS(SpawnParamConfig, id, exp, expFactor, gold, goldFactor, dist)
};

struct MissionTemplateConfig {
  int id = 0, wave_all = 0, wave_all2 = 0, wave2 = 0, wave3 = 0, wave4 = 0, wave5 = 0, wave6 = 0, wave7 = 0, wave8 = 0,
      wave9 = 0, wave10 = 0, wave10_2 = 0;
  FIELDS(MissionTemplateConfig, id, wave_all, wave_all2, wave2, wave3, wave4, wave5, wave6, wave7, wave8, wave9, wave10,
         wave10_2)
};

// Glyph indices of the words "MISS" and "MELT", in reading order.
struct NumberIndexCache {
  IntRandomArr Miss, Melt;
};

// Rows of one table, in table order. If several rows have the same id, `find` returns the first.
template<class Row> class Rows {
public:
  void add(Row row) {
    int id;
    if constexpr (requires { row.Id; }) id = static_cast<int>(row.Id);
    else id = static_cast<int>(row.id);
    indexById_.try_emplace(id, rows_.size());
    rows_.push_back(std::move(row));
  }
  const Row* find(int id) const {
    const auto it = indexById_.find(id);
    return it == indexById_.end() ? nullptr : &rows_[it->second];
  }
  auto begin() const { return rows_.begin(); }
  auto end() const { return rows_.end(); }
  std::size_t size() const { return rows_.size(); }

private:
  std::vector<Row> rows_;
  std::unordered_map<int, std::size_t> indexById_;
};

// All configuration tables. A singleton on its own entity, which outlives the battles.
struct CacheProperties {
  Rows<Combat::MonsterConfig> MonsterConfig;
  Rows<Combat::MonsterWordConfig> MonsterWordConfig;
  Rows<Combat::PlayerConfig> PlayerConfig;
  Rows<Combat::MonsterTypeConfig> MonsterTypeConfig;
  Rows<Combat::BulletConfig> BulletConfig;
  Rows<Combat::BulletBehaviourConfig> BulletBehaviourConfig;
  Rows<Combat::DropItemConfig> DropItemConfig;
  Rows<Combat::GunConfig> GunConfig;
  Rows<Combat::BuffConfig> BuffConfig;
  Rows<Combat::ResourceConfig> ResourceConfig;
  Rows<Combat::SkillConfig> SkillConfig;
  Rows<Combat::SpawnParamConfig> SpawnParamConfig;
  Rows<Combat::MissionTemplateConfig> MissionTemplateConfig;
  Combat::NumberIndexCache NumberIndexCache;
};

} // namespace Combat
