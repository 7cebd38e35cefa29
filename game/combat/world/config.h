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
  // Shoot: gun id, range. Melee: seconds between two attacks, delay of the hit in seconds.
  float AttackParam1 = 0, AttackParam2 = 0, AttackParam3 = 0;
  FIELDS(MonsterAttackConfig, AttackMode, AttackParam1, AttackParam2, AttackParam3)
};

struct MonsterConfig {
  int Id = 0;
  float Scale = 0, CollisionDamageInterval = 0; // interval: seconds between two hits by contact; 0: no contact damage
  IntRandomArr CollisionHitSound;
  int CollisionHitEffect = 0,
      BornRes = 0; // effect with which the monster appears
  MonsterAttackConfig Attack;
  MonsterMoveConfig Move;
  EMonsterCollisionType CollisionType{};
  bool BanTurn = false,        // doesn't turn towards its target
      BanBuff = false,         // buffs can't be added
      BanAutoTarget = false,   // automatic aiming ignores the monster
      BanHurt = false,         // can't be hurt
      BanRepel = false,        // can't be knocked back
      BanHpBar = false,        // has no bar for its hit points
      BanOverDist = false;     // isn't moved back to the hero when it is too far away
  float HpFac = 0, AtkFac = 0, // multiply the hit points and the damage of the mission's monsters
      DelayDestroySec = 0;     // lifetime; 0: no limit
  int ResId = 0,               // view, a row of "Resource"
      DestroyResId = 0;        // effect that is shown when the corpse disappears; 0: none
  IntRandomArr DieSound;
  int Skill1 = 0, Skill2 = 0, Skill3 = 0;
  bool SkillWithScale = false,   // an elite's or a boss's bullets and skill effects are enlarged
      SpeedWithAtkSpeed = false, // a summon's attack speed also changes its movement
      DisableSummonDmg = false,  // its damage doesn't count as damage by summons
      DontCheckBullet = false;   // its bullets keep flying after its death
  FIELDS(MonsterConfig, Id, Scale, CollisionDamageInterval, CollisionHitEffect, BornRes, CollisionType, BanTurn,
         BanBuff, BanAutoTarget, BanHurt, BanRepel, BanHpBar, BanOverDist, HpFac, AtkFac, DelayDestroySec, ResId,
         DestroyResId, Skill1, Skill2, Skill3, SkillWithScale, SpeedWithAtkSpeed, DisableSummonDmg, DontCheckBullet)
};

// An affix: a special ability that an elite or a boss can get.
struct MonsterWordConfig {
  int Id = 0, SkillId = 0,
      Group = 0,                   // above 0: a monster gets only one affix of the group
      OpenLv = 0;                  // city level from which the affix is used
  bool DisableBoss = false,        // bosses can't get the affix
      DisableInSummonSelf = false; // copies that the monster summons of itself don't get the affix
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
  float ReactionForce = 0, ReactionRadius = 0; // strength and range with which a hurt hero pushes enemies away
  int Skill1 = 0, Skill2 = 0, Skill3 = 0, Skill4 = 0, Skill5 = 0;
  FIELDS(PlayerConfig, Id, Scale, MoveSpeed, PickupRadius, BaseHp, UpgradeEffect, UpgradeSound, HitEffect, HitSound,
         DieEffect, DieSound, ReviveEffect, ReviveSound, ReactionForce, ReactionRadius, Skill1, Skill2, Skill3, Skill4,
         Skill5)
};

// An item that monsters of one type can drop.
struct DropInfo {
  int DropItemId = 0;
  float Prob = 0; // weight in the random choice
  int Count = 0;
};

// Drops and buffs that all monsters of one type have.
struct MonsterTypeConfig {
  bool Enable = true;
  ECreatureType Id{};
  std::vector<DropInfo> Drop1, Drop2; // a monster drops one random entry of each list
  std::vector<int> addBuffs;          // ids of the buffs with which the monsters start
};

// A row of "Bullet": a bullet or, if IsDoodad is set, an area or trap on the ground.
struct BulletConfig {
  int Id = 0, ResourceId = 0,
      ClassId = 0;          // group of bullets to which a buff can be limited
  EDamageWith DamageWith{}; // category to which the damage also belongs, besides DamageClass
  // Dist: range in units. HitForce: strength of the knockback.
  float Scale = 0, Dist = 0, Velocity = 0, Acceleration = 0, BombRadius = 0, HitForce = 0;
  bool BanHit = false,     // flies through creatures
      BanTurn = false,     // the picture is not rotated to the direction of flight
      LRTurn = false;      // with BanTurn: the picture is mirrored if the bullet flies to the left
  int BombDoodadId = 0,    // doodad that the explosion leaves behind
      HitBuffId = 0;       // buff that the victims get
  float HitBuffTime = 0;   // duration of that buff in seconds
  bool CanDestroy = false, // the hero can destroy the bullet if a monster has fired it
      IsDoodad = false;
  float DoodadContTime = 0;         // duration of the doodad in seconds
  bool DoodadOverExplosion = false; // a trap explodes at the end of its duration
  int DamageCheckBuffId = 0;        // above 0: the doodad hurts only creatures with this buff
  float DoodadInterval = 0;         // seconds between two hits on a creature; 0: the doodad is a trap
  int DoodadScaleWithBullet = 0;    // above 0: the area grows with the buffs that enlarge this bullet
  int HorizCount = 0;               // number of parallel bullets in a shot
  float HorizParam = 0;             // distance between parallel bullets in units
  int SplitCount = 0;               // number of bullets in a fan
  float SplitParam = 0;             // degrees between two bullets of the fan
  int SplitBulletId = 0, PenetratingCount = 0, BounceCount = 0, BombEffectId = 0, HitEffectId = 0;
  EDamageCalc DamageCalc{};
  EDamageType DamageClass{}; // type of the damage
  float DamageFactor = 0;
  int HitSound = 0, BombSound = 0;
  ECameraShake BombCameraShake{};
  int Clockwise = 0;        // 1: turns clockwise, -1: counterclockwise, 0: flies straight
  float ClockwiseSpeed = 0; // radians per second
  bool HitSameTeam = false; // also hits the shooter's own team
  FIELDS(BulletConfig, Id, ResourceId, ClassId, DamageWith, Scale, Dist, Velocity, Acceleration, BombRadius, HitForce,
         BanHit, BanTurn, LRTurn, BombDoodadId, HitBuffId, HitBuffTime, CanDestroy, IsDoodad, DoodadContTime,
         DoodadOverExplosion, DamageCheckBuffId, DoodadInterval, DoodadScaleWithBullet, HorizCount, HorizParam,
         SplitCount, SplitParam, SplitBulletId, PenetratingCount, BounceCount, BombEffectId, HitEffectId, DamageCalc,
         DamageClass, DamageFactor, HitSound, BombSound, BombCameraShake, Clockwise, ClockwiseSpeed, HitSameTeam)
};

// Changes a flying bullet: when the trigger fires, both actions run. What the numbered parameters mean depends on the
// trigger or action, see actors/bullet_behaviour_systems.cpp.
struct BulletBehaviourConfig {
  int Id = 0, BulletId = 0;
  EBulletBehaviourTrigger TriggerAction{}; // event that starts the actions
  double TriggerParam1 = 0, TriggerParam2 = 0, TriggerParam3 = 0;
  EBulletBehaviourAction Action{};
  double Param1 = 0, Param2 = 0, Param3 = 0; // parameters of Action
  EBulletBehaviourAction Action2{};
  double Param2_1 = 0, Param2_2 = 0, Param2_3 = 0; // parameters of Action2
  FIELDS(BulletBehaviourConfig, Id, BulletId, TriggerAction, TriggerParam1, TriggerParam2, TriggerParam3, Action,
         Param1, Param2, Param3, Action2, Param2_1, Param2_2, Param2_3)
};

struct DropItemConfig {
  int Id = 0, ResourceId = 0;
  float Scale = 0, Speed = 0, Acceleration = 0;
  int PickupSound = 0;    // copied from the column PickSound
  float DestroyDelay = 0; // seconds after which the item disappears; 0: never
  bool CanMagnet = false; // flies to the hero from a distance
  int InMapLevel = 0;     // above 0: an arrow at the edge of the screen points to the item
  EDropItemAction Action{};
  double Param1 = 0, Param2 = 0, Param3 = 0, Param4 = 0; // parameters of Action, see hero/drops.cpp
  int PickEffect = 0;                                    // effect that is shown when the item is picked up
  bool AutoPick = false;
  FIELDS(DropItemConfig, Id, ResourceId, Scale, Speed, Acceleration, DestroyDelay, CanMagnet, InMapLevel, Action,
         Param1, Param2, Param3, Param4, PickEffect, AutoPick)
};

struct GunConfig {
  int Id = 0;
  float ShootModelBack = 0, // recoil: distance by which a shot moves the gun back, in units
      MoveSpeedFactor = 0;  // multiplies the hero's speed while he shoots
  int SkillId = 0;          // skill that the hero gets with the gun
  float ViewRange = 0;      // radius of the hero's light
  EFireMode FireMode{};
  // What these parameters mean depends on FireMode, see FactoryHelper::CreateGun.
  float FireModeParam1 = 0, FireModeParam2 = 0, FireModeParam3 = 0, FireModeParam4 = 0, FireModeParam5 = 0,
        FireModeParam6 = 0, FireModeParam7 = 0, FireModeParam8 = 0;
  int MuzzleResourceId = 0;
  float FireRate = 0;              // shots per second
  int BulletId = 0, ClipCount = 0; // ClipCount: ammunition in a full clip
  float ReloadRate = 0,            // duration of reloading in seconds
      ScatteringAngle = 0,         // degrees over which shots scatter at random
      AutoReloadWait = 0;          // seconds without a shot after which the gun reloads
  IntRandomArr ShootSound, ReloadSound;
  int BulletCost = 0; // ammunition that a shot uses up
  ECameraShake CameraShake{};
  bool MuzzleLoop = false;        // the muzzle effect is looped while the gun shoots
  BuffType TargetCheckBuffType{}; // enemies that already have enough buffs of this type are targeted last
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
  bool OverlapBanTime = false; // a further layer doesn't restart the duration
  float Duration = 0;          // seconds
  int LayerLimit = 0,          // how many times the buff can be stacked on one creature
      EffectId = 0,            // looped effect while the buff lasts
      RemoveEffectId = 0;      // effect that is shown when the buff ends
  ::BuffType BuffType{};
  bool BanOverlap = false,     // with all layers present, adding the buff again doesn't restart the duration
      EffectRotByMove = false; // the looped effect points against the creature's movement
  int IsDebuff = 0;            // 1: the buff harms the creature
  // What these parameters mean depends on BuffType, see actors/buff_types.cpp.
  double Param1 = 0, Param2 = 0, Param3 = 0, Param4 = 0, Param5 = 0, Param6 = 0;
  FIELDS(BuffConfig, Id, DamageType, OverlapBanTime, Duration, LayerLimit, EffectId, RemoveEffectId, BuffType,
         BanOverlap, EffectRotByMove, IsDebuff, Param1, Param2, Param3, Param4, Param5, Param6)
};

// Event that starts a skill. What the parameters mean depends on Method, see hero/skills/event_triggers.cpp and
// skill_trigger_system.cpp.
struct SkillTriggerConfig {
  ESkillTrigger Method{};
  float Param1 = 0, Param2 = 0, Param3 = 0, Param4 = 0, Param5 = 0, Param6 = 0, Param7 = 0, Param8 = 0;
};

// Choice of a skill's targets. What the parameters mean depends on Method, see hero/skills/skill_target_system.cpp.
struct SkillTargetConfig {
  ESkillTarget Method{};
  float Param1 = 0, Param2 = 0, Param3 = 0, Param4 = 0;
};

// Way from the trigger to the actions: immediately, after a delay, or when a bullet hits. What the parameters mean
// depends on Method, see hero/skills/skill_cast_system.cpp.
struct SkillCastConfig {
  ESkillCast Method{};
  float Param1 = 0, Param2 = 0, Param3 = 0;
};

// One action of a skill. What the parameters mean depends on Action: each action names its own in
// hero/skills/actions_*.cpp.
struct SkillActionConfig {
  ESkillAction Action{};
  float Param1 = 0, Param2 = 0, Param3 = 0, Param4 = 0, Param5 = 0, Param6 = 0, Param7 = 0, Param8 = 0;
};

struct SkillConfig {
  int Id = 0,
      CastCount = 0,       // how many times a trigger casts the skill
      MaxRecursion = 0,    // longest chain of skills that cast each other; 0: no limit
      MaxTriggerCount = 0, // how many times the skill can be triggered; 0: no limit
      Group = 0,           // a creature has only one skill of a group; 0: none
      BindingGroup = 0;    // skills of a binding group are added and removed together; 0: none
  SkillTriggerConfig Trigger;
  SkillTargetConfig Target;
  SkillCastConfig Cast;
  // Actions that run when the skill has been cast.
  SkillActionConfig End1, End2, End3, End4, End5, End6;
  FIELDS(SkillConfig, Id, CastCount, MaxRecursion, MaxTriggerCount, Group, BindingGroup)
};

// Experience, gold and distance from the hero of the monsters that one kind of wave creates.
struct SpawnParamConfig {
  ESpawnTemplate id{};
  float exp = 0, expFactor = 0, // chance to drop experience, and factor for its amount
      gold = 0, goldFactor = 0, // chance to drop gold, and factor for its amount
      dist = 0;                 // distance from the hero at which monsters appear
  FIELDS(SpawnParamConfig, id, exp, expFactor, gold, goldFactor, dist)
};

// Spawn templates of a mission. The templates in wave_all and wave_all2 apply to every wave. Each other column applies
// only to the wave with the number in its name.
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
