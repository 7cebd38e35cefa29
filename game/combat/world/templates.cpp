/*
 * Builds the prototypes from which the battle's entities are made, and the global entity that
 * carries them. Prototypes with an EntityType start in basePrototype; makeCreature adds the state
 * that heroes and monsters share, and makeHero and makeMonster extend its result. MakeGlobalEntity
 * stores the finished set beside empty request lists and GlobalInitTag, one of the two components
 * that GlobalInitialSystem needs before it runs. A state that is switched on during the battle has
 * to be listed in its prototype here first.
 */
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

// One row for each group that is pushed and one column for each group that pushes it, in the order of BodyGroup. Each
// rule is {own, other}: the bodies are scaled by these factors before they are tested for an overlap; {} means no push.
// The hero and the monsters can overlap a little, because contact damage reaches only as far as the monster's body.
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
  Prototype prototype;
  prototype.put(LocalTransform{});
  prototype.put(EntityType{type});
  return prototype;
}

// Add components to a prototype. During the battle they're only enabled and disabled, never added or removed.
template<class... T> void addDisabled(Prototype& prototype) { (prototype.put(T{}, false), ...); }
// Like addDisabled, this puts a default value of each type, in the order of the template
// arguments. A component that needs another starting value has to be put by hand.
template<class... T> void addEnabled(Prototype& prototype) { (prototype.put(T{}), ...); }

// A component added here reaches both the hero and the monsters. One that only one of them uses
// belongs in makeHero or makeMonster.
Prototype makeCreature() {
  Prototype prototype = basePrototype(EEntityType::Creature);
  addEnabled<RepelCdTag, CreatureMuzzleLocal, SkillListeners>(prototype);
  // These lists start enabled but empty, so entries can be appended without enabling the list
  // first.
  addEnabled<List<SummonEntities>, List<SkillEntities>, List<BuffEntities>, List<CreatureEvents>,
             List<CreateDamageNumberBuffer>, List<HybridEvent>, List<BuffData>, List<BuffAppendData>, List<DebuffCd>>(
      prototype);
  // States and requests that a new creature doesn't have yet. If one of them were enabled here,
  // each hero and monster would start in that state.
  addDisabled<CreatureHitEffect, List<CreatureDotAction>, List<CreatureShootBullet>, CreatureShootLaser, EnterDieTag,
              EnterReviveTag, EnterHitTag, AttackerAbsorbTag, List<DamageBuffer>, List<DestroyEffectChild>, RepelTag,
              SkillDashAction, CollisionDamageCdTag, DisableHurtTag, AbsorbTag, ForceTargetTag, CreatureDashTag,
              DisableMoveTag, DisableHitForceTag, SkillAutoShootAllBullet, List<BuffDotDamage>,
              List<BuffCollisionDamage>>(prototype);
  return prototype;
}

Prototype makeHero() {
  Prototype prototype = makeCreature();
  // For pushing, the radius counts only against a Border, whose rule is {1, 1}: the hero's centre
  // is kept 0.4 units from the wall. In the other rules that involve him his factor is 0, so he is
  // tested as a point.
  prototype.put(Body{.radius = 0.4f, .layer = PhysicsLayers::Character, .group = uint8_t(BodyGroup::Hero)});
  addEnabled<BuffRowIndex, PlayerAttrCache, List<PlayerSummonAttrCache>, List<PlayerMapItemInfo>>(prototype);
  addDisabled<List<PickupBuffer>, PickupMagnetTag, PickupSkillTag, PickupGunTag, List<DpsCalcBuffer>>(prototype);
  return prototype;
}

// Unlike the hero's, this prototype has no Body, so it fixes neither the radius nor the collision
// group of a monster.
Prototype makeMonster() {
  Prototype prototype = makeCreature();
  addEnabled<List<MonsterDropInfo>, List<MonsterWordBuffer>, MonsterHitData, MonsterTarget, MonsterInitTag>(prototype);
  // The attack and removal states start disabled, as do the progress displays, whereas
  // MonsterInitTag above starts enabled.
  addDisabled<MonsterAttackTag, MonsterAttacking, MonsterDelayDestroy, MonsterBeforeDestroy, MonsterDestroyTag,
              MonsterDestroyBySpawnPointId, ProgressBarComponent, ProgressDotsComponent>(prototype);
  return prototype;
}

Prototype makeMapSide() {
  Prototype prototype = basePrototype(EEntityType::Map);
  // A half size of 0.5 gives a box of 1 by 1 units. The row of Border in kSeparationRules is
  // empty, so nothing pushes the wall itself.
  prototype.put(Body{.halfSize = vec2(0.5f), .layer = PhysicsLayers::Obstacle, .group = uint8_t(BodyGroup::Border)});
  return prototype;
}

Prototype makeGun() {
  Prototype prototype = basePrototype(EEntityType::Gun);
  addEnabled<List<GunEvents>, List<GunBulletEntities>>(prototype);
  // Both fire modes are present but disabled, so a new gun has no mode until one of them is
  // enabled.
  addDisabled<GunChargeMode, GunDefaultMode, List<DestroyEffectChild>, GunStartShootTag, GunStopShootTag>(prototype);
  return prototype;
}

Prototype makeBullet() {
  Prototype prototype = basePrototype(EEntityType::Bullet);
  addEnabled<List<BulletHitCreature>>(prototype);
  // Splitting and the behaviours are optional: a plain bullet carries these components too, but
  // leaves them disabled.
  addDisabled<BulletSplit, List<BulletBehavioursTrigger>, List<BulletBehaviourAction>, BulletReloadTag>(prototype);
  return prototype;
}

Prototype makeDoodad() {
  Prototype prototype = basePrototype(EEntityType::Doodad);
  // Nothing here is optional, so both timers and the empty hit list are enabled from the start.
  addEnabled<DoodadAliveTimer, DoodadAttackTimer, List<DoodadHitCreatures>>(prototype);
  return prototype;
}

Prototype makeEffect() {
  Prototype prototype = basePrototype(EEntityType::Effect);
  // Put by hand because Tile starts at 1 on both axes, which addEnabled can't set.
  prototype.put(MatOffsetTile{.Tile = vec2(1)});
  addDisabled<EffectDelayDestroy>(prototype);
  return prototype;
}

Prototype makeDropItem() {
  Prototype prototype = basePrototype(EEntityType::DropItem);
  addDisabled<DropItemFlyTag>(prototype);
  return prototype;
}

// Doesn't use basePrototype, because that would add an EntityType. The LocalTransform is therefore
// put separately.
Prototype makeSkill() {
  Prototype prototype;
  prototype.put(LocalTransform{});
  addEnabled<List<SkillTriggerData>>(prototype);
  addDisabled<List<SkillTargetTags>, List<SkillActionBuffer>, List<SkillTargetBuffer>, List<SkillEndBuffer>>(prototype);
  return prototype;
}

// Buffs have no position, so they need no LocalTransform.
Prototype makeBuff() {
  Prototype prototype;
  addDisabled<BuffTimeProperty, List<BuffUpdateBuffer>>(prototype);
  return prototype;
}

// Each field of GlobalTemplates needs its line here. A forgotten one would remain an empty
// Prototype, and entities made from it would lack their components without any error at this
// point.
GlobalTemplates makeTemplates() {
  GlobalTemplates templates;
  templates.Empty.put(LocalTransform{});
  templates.MapSide = makeMapSide();
  templates.Player = makeHero();
  templates.Monster = makeMonster();
  templates.Gun = makeGun();
  templates.Bullet = makeBullet();
  templates.Doodad = makeDoodad();
  templates.Effect = makeEffect();
  templates.DropItem = makeDropItem();
  templates.Skill = makeSkill();
  templates.Buff = makeBuff();
  return templates;
}

template<class... B> void addLists(World& world, Entity entity) { (world.put(entity, List<B>{}), ...); }

} // namespace

// CacheProperties isn't put here, and GlobalInitialSystem needs it as well as GlobalInitTag, so
// creating this entity alone doesn't start the set-up.
Entity MakeGlobalEntity(World& world) {
  const Entity global = world.create({});
  world.put(global, makeTemplates());
  // The lists exist before the set-up, so the heroes and starting monsters can be entered before
  // GlobalInitialSystem runs.
  addLists<BulletCreateBuffer, EffectCreateBuffer, SummonMonsterCreateBuffer, ProgressBarCreateBuffer,
           ProgressBarDotsBuffer, DropItemCreateBuffer, DoodadCreateBuffer, PlaySoundBuffer, SpawnFormationBuffer,
           DamageNumberCreateBuffer, CreateBuffData, CreateSkillBuffer, EntityDestroyBuffer, CreateMonsterBuffer,
           InitCharacters, StartMonsters, MonsterDieEvent, DynamicExpDropEvents, DynamicGoldDropEvents>(world, global);
  // Both shake tags are present but disabled, so a shake is requested by enabling a tag rather
  // than by adding one.
  world.put(global, ControllerShakeTag{}, false);
  world.put(global, PlayCameraShakeTag{}, false);
  world.put(global, GlobalInitTag{});
  return global;
}

} // namespace Combat
