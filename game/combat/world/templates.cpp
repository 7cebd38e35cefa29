#include "game/combat/world/templates.h"

#include "engine/ecs/transform.h"
#include "game/combat/actors/buffs.h"
#include "game/combat/actors/guns.h"
#include "game/combat/actors/states.h"
#include "game/combat/hero/drops.h"
#include "game/combat/hero/hero.h"
#include "game/combat/hero/skills.h"
#include "game/combat/monsters/monsters.h"
#include "game/combat/presentation/views.h"
#include "game/combat/world/physics_helper.h"
#include "game/combat/world/requests.h"

namespace Combat {

// Contact damage reaches only as far as the monster's body (see factory_monster.cpp), so the hero and the monsters have
// to be able to overlap a little.
const SeparationRule kSeparationRules[8][8] = {
    /* Free        */ {},
    /* Ordinary    */ {{}, {1, 1}, {}, {1, 1}, {}, {}, {0.75f, 0}},
    /* Surrounding */ {{}, {}, {}, {}, {}, {}, {0.6f, 0}},
    /* Standing    */ {},
    /* Fence       */ {},
    /* Border      */ {},
    /* Hero        */ {{}, {}, {}, {0, 0.9f}, {0, 0.9f}, {1, 1}, {}},
};

namespace {

Prototype basePrototype(EEntityType type) {
  Prototype model;
  model.put(LocalTransform{});
  model.put(EntityType{type});
  return model;
}

// Add components that are later enabled and disabled, but never added or removed.
template<class... T> void addDisabled(Prototype& model) { (model.put(T{}, false), ...); }
template<class... T> void addEnabled(Prototype& model) { (model.put(T{}), ...); }

Prototype creature() {
  Prototype model = basePrototype(EEntityType::Creature);
  addEnabled<RepelCdTag, CreatureMuzzleLocal, SkillListeners>(model);
  addEnabled<List<SummonEntities>, List<SkillEntities>, List<BuffEntities>, List<CreatureEvents>,
             List<CreateDamageNumberBuffer>, List<HybridEvent>, List<BuffData>, List<BuffAppendData>, List<DebuffCd>>(
      model);
  addDisabled<CreatureHitEffect, List<CreatureDotAction>, List<CreatureShootBullet>, CreatureShootLaser, EnterDieTag,
              EnterReviveTag, EnterHitTag, AttackerAbsorbTag, List<DamageBuffer>, List<DestroyEffectChild>, RepelTag,
              SkillDashAction, CollisionDamageCdTag, DisableHurtTag, AbsorbTag, ForceTargetTag, CreatureDashTag,
              DisableMoveTag, DisableHitForceTag, SkillAutoShootAllBullet, List<BuffDotDamage>,
              List<BuffCollisionDamage>>(model);
  return model;
}

Prototype hero() {
  Prototype model = creature();
  model.put(Body{.radius = 0.4f, .layer = PhysicsLayers::Character, .group = uint8_t(BodyGroup::Hero)});
  addEnabled<BuffRowIndex, PlayerAttrCache, List<PlayerSummonAttrCache>, List<PlayerMapItemInfo>>(model);
  addDisabled<List<PickupBuffer>, PickupMagnetTag, PickupSkillTag, PickupGunTag, List<DpsCalcBuffer>>(model);
  return model;
}

Prototype monster() {
  Prototype model = creature();
  addEnabled<List<MonsterDropInfo>, List<MonsterWordBuffer>, MonsterHitData, MonsterTarget, MonsterInitTag>(model);
  addDisabled<MonsterAttackTag, MonsterAttacking, MonsterDelayDestroy, MonsterBeforeDestroy, MonsterDestroyTag,
              MonsterDestroyBySpawnPointId, ProgressBarComponent, ProgressDotsComponent>(model);
  return model;
}

Prototype mapSide() {
  Prototype model = basePrototype(EEntityType::Map);
  model.put(Body{.halfSize = vec2(0.5f), .layer = PhysicsLayers::Obstacle, .group = uint8_t(BodyGroup::Border)});
  return model;
}

Prototype gun() {
  Prototype model = basePrototype(EEntityType::Gun);
  addEnabled<List<GunEvents>, List<GunBulletEntities>>(model);
  addDisabled<GunChargeMode, GunDefaultMode, List<DestroyEffectChild>, GunStartShootTag, GunStopShootTag>(model);
  return model;
}

Prototype bullet() {
  Prototype model = basePrototype(EEntityType::Bullet);
  addEnabled<List<BulletHitCreature>>(model);
  addDisabled<BulletSplit, List<BulletBehavioursTrigger>, List<BulletBehaviourAction>, BulletReloadTag>(model);
  return model;
}

Prototype doodad() {
  Prototype model = basePrototype(EEntityType::Doodad);
  addEnabled<DoodadAliveTimer, DoodadAttackTimer, List<DoodadHitCreatures>>(model);
  return model;
}

Prototype effect() {
  Prototype model = basePrototype(EEntityType::Effect);
  model.put(MatOffsetTile{.Tile = vec2(1)});
  addDisabled<EffectDelayDestroy>(model);
  return model;
}

Prototype dropItem() {
  Prototype model = basePrototype(EEntityType::DropItem);
  addDisabled<DropItemFlyTag>(model);
  return model;
}

Prototype skill() {
  Prototype model;
  model.put(LocalTransform{});
  addEnabled<List<SkillTriggerData>>(model);
  addDisabled<List<SkillTargetTags>, List<SkillActionBuffer>, List<SkillTargetBuffer>, List<SkillEndBuffer>>(model);
  return model;
}

// Buffs have no position.
Prototype buff() {
  Prototype model;
  addDisabled<BuffTimeProperty, List<BuffUpdateBuffer>>(model);
  return model;
}

GlobalTemplates templates() {
  GlobalTemplates templates;
  templates.Empty.put(LocalTransform{});
  templates.MapSide = mapSide();
  templates.Player = hero();
  templates.Monster = monster();
  templates.Gun = gun();
  templates.Bullet = bullet();
  templates.Doodad = doodad();
  templates.Effect = effect();
  templates.DropItem = dropItem();
  templates.Skill = skill();
  templates.Buff = buff();
  return templates;
}

template<class... B> void addLists(World& world, Entity entity) { (world.put(entity, List<B>{}), ...); }

} // namespace

Entity MakeGlobalEntity(World& world) {
  const Entity global = world.create({});
  world.put(global, templates());
  addLists<BulletCreateBuffer, EffectCreateBuffer, SummonMonsterCreateBuffer, ProgressBarCreateBuffer,
           ProgressBarDotsBuffer, DropItemCreateBuffer, DoodadCreateBuffer, PlaySoundBuffer, SpawnFormationBuffer,
           DamageNumberCreateBuffer, CreateBuffData, CreateSkillBuffer, EntityDestroyBuffer, CreateMonsterBuffer,
           InitCharacters, StartMonsters, MonsterDieEvent, DynamicExpDropEvents, DynamicGoldDropEvents>(world, global);
  world.put(global, ControllerShakeTag{}, false);
  world.put(global, PlayCameraShakeTag{}, false);
  world.put(global, GlobalInitTag{});
  return global;
}

} // namespace Combat
