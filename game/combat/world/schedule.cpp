// The systems of a battle in their order, one table for each phase of a frame. The order decides which changes of the
// frame a system sees and which system uses the random source first, so moving a line changes every seeded battle.
#include "game/combat/world/schedule.h"

#include "engine/ecs/systems.h"
#include "engine/ecs/transform.h"
#include "game/combat/actors/systems.h"
#include "game/combat/hero/hero.h"
#include "game/combat/hero/hero_systems.h"
#include "game/combat/hero/skills/skill_systems.h"
#include "game/combat/hero/skills/skill_trigger_system.h"
#include "game/combat/monsters/systems.h"
#include "game/combat/presentation/systems.h"
#include "game/combat/presentation/view_manager.h"
#include "game/combat/world/config.h"
#include "game/combat/world/physics_helper.h"
#include "game/combat/world/singletons.h"
#include "game/combat/world/systems.h"
#include "game/combat/world/templates.h"

namespace Combat {
namespace {

// Most systems run only when the battle is set up and the hero exists.
const auto kBattleReady = needs<CacheProperties, GlobalInitialized, LocalPlayerTag>();
// Systems that update views also need the view manager.
const auto kViewsReady = needs<CacheProperties, GlobalInitialized, LocalPlayerTag, ViewObjectMgr>();

// Runs a system unless the battle is paused.
template<void (*run)(World&)> void unlessPaused(World& world) {
  if (!world.singleton<GlobalTime>()->InPause) run(world);
}

// clang-format off
#define SYSTEM(Name) {#Name, unlessPaused<Name::run>, kBattleReady}
#define ALWAYS(Name) {#Name, Name::run, kBattleReady} // also runs while the battle is paused
#define SHOWN(Name) {#Name, Name::run, kViewsReady}   // like ALWAYS, but needs the view manager

const System kInitialisation[] = {
    {"GlobalInitialSystem", GlobalInitialSystem::run, needs<CacheProperties, GlobalInitTag>()},
    ALWAYS(GlobalPauseSystem),
    ALWAYS(MissionEndSystem),
    SYSTEM(MissionClearMonsterSystem),

    ALWAYS(FactoryBuffSystem),
    SYSTEM(FactorySkillSystem),
    ALWAYS(FactoryMonsterSystem),
    ALWAYS(FactoryDropItemSystem),
    ALWAYS(FactoryBulletSystem),
    ALWAYS(FactoryDoodadSystem),
    ALWAYS(FactoryEffectSystem),
    ALWAYS(FactoryDamageNumberSystem),
    SHOWN(FactoryMainThreadSystem),
    {"MapGenerateSystem", MapGenerateSystem::run, needs<MapProperties>()},
    SYSTEM(SpawnTimelineInitSystem),
    ALWAYS(SpawnDynamicSystem),
    SYSTEM(SpawnMonsterSystem),
    ALWAYS(SpawnMonsterDestroySystem),
    {"SpawnLocalPlayerSystem", SpawnLocalPlayerSystem::run, needs<CacheProperties, GlobalInitialized, GlobalData>()},
    ALWAYS(PlayerInitialSystem),
    ALWAYS(MonsterInitialSystem),
    SHOWN(HybridLinkSystem),
};

const System kSimulation[] = {
    SYSTEM(DoodadHitCreaturesSystem),
    SYSTEM(DoodadSystem),

    SYSTEM(GunEventSystem),
    SYSTEM(GunFireDefaultSystem),
    SYSTEM(GunFireChargeSystem),
    SYSTEM(GunReloadSystem),

    SYSTEM(BulletCheckMasterSystem),
    SYSTEM(BulletDirectMoveSystem),
    SYSTEM(BulletSplitSystem),
    SYSTEM(BulletBehaviourTriggerSystem),
    SYSTEM(BulletBehaviourActionSystem),
    SYSTEM(BulletHitSystem),
    SYSTEM(BulletBombSystem),

    ALWAYS(SkillOtherSystem),
    SYSTEM(SkillTriggerSystem),
    SYSTEM(SkillTargetSystem),
    SYSTEM(SkillCastSystem),
    SYSTEM(SkillActionSystem),

    SYSTEM(BuffUpdateSystem), // before BuffRemoveSystem, because a new layer can extend an expired buff
    SYSTEM(BuffRemoveSystem),

    SYSTEM(CreatureDamageSystem),
    SYSTEM(CreatureDotActionSystem),
    SYSTEM(CreatureDotDamageSystem),
    SYSTEM(CreatureCollisionDamageCDSystem),
    SYSTEM(CreatureCollisionDamageSystem),
    SYSTEM(CreatureHitEffectControlSystem),
    SYSTEM(CreatureDebuffCdSystem),
    SYSTEM(CreatureEventProcessSystem),
    SYSTEM(CreatureForceTargetSystem),
    SYSTEM(CreatureDisableHitForceSystem),
    SYSTEM(CreatureDisableHurtSystem),
    SYSTEM(CreatureDisableMoveSystem),
    SYSTEM(CreatureRepelSystem),
    SYSTEM(CreatureRepelCdSystem),
    SYSTEM(CreatureDashEnterSystem),
    SYSTEM(CreatureDashUpdateSystem),
    SYSTEM(CreatureAttackerAbsorbSystem),
    SYSTEM(CreatureAbsorbSystem),
    SYSTEM(CreatureShieldRecoverySystem),
    SYSTEM(CreatureShootSkillBulletSystem),
    SYSTEM(CreatureShootAllBulletSystem),
    SYSTEM(CreatureShootLaserSystem),
    SYSTEM(CreatureDamageNumberSystem),

    ALWAYS(InputSystem),
    SYSTEM(PlayerMoveSystem),
    SYSTEM(PlayerAutoTargetSystem),
    SYSTEM(PlayerShootSystem),
    SYSTEM(PlayerHitSystem),
    SYSTEM(PlayerDeadSystem),
    SYSTEM(PlayerReviveSystem),
    // Before PlayerPickupSystem, so that a new gun can be picked up in the frame in which the old one expires.
    SYSTEM(PlayerPickupGunSystem),
    SYSTEM(PlayerPickupSkillSystem),
    SYSTEM(PlayerPickupSystem),
    ALWAYS(PlayerPickupMagnetSystem),
    ALWAYS(PlayerAttrCacheSystem),
    SYSTEM(PlayerDpsCalcSystem),

    SYSTEM(MonsterHatredSystem),
    SYSTEM(MonsterHitSystem),
    SYSTEM(MonsterUpdateBlendSystem),
    SYSTEM(MonsterHudSyncSystem),
    SYSTEM(MonsterMoveSystem),
    SYSTEM(MonsterTeleportSystem),
    SYSTEM(MonsterAttackSystem),
    SYSTEM(MonsterDeadSystem),
    SYSTEM(MonsterBeforeDestroySystem),
    SYSTEM(MonsterDelayDieSystem),
    SYSTEM(MonsterDestroySystem),

    SYSTEM(DropItemPickupSystem),
    SYSTEM(DropItemFlySystem),
    ALWAYS(EffectAutoForwardSystem),
    SYSTEM(EffectDelayDestroySystem),
    SYSTEM(AnimationDamageNumber),
    SYSTEM(AnimationEntityFollow),
    SYSTEM(AnimationEntityRotate),
    SYSTEM(AnimationEntityScale),
    SYSTEM(AnimationEntityStretch),
    SYSTEM(AnimationRotateSystem),

    SHOWN(HybridBulletSystem),
    SHOWN(HybridDamageNumberSystem),
    SHOWN(HybridDoodadSystem),
    SHOWN(HybridDropItemSystem),
    SHOWN(HybridEffectSystem),
    SHOWN(HybridMonsterSystem),
    SHOWN(HybridPlayerSystem),
    SHOWN(HybridProgressBarSystem),
    SHOWN(HybridCommonSystem), // after HybridPlayerSystem, which has to report the ammunition before other events
    SHOWN(ViewObjectMgrSystem),

    {"InitFailedSystem", InitFailedSystem::run, needs<GlobalInitFailed>()},
    SHOWN(UISystem),
    ALWAYS(EffectLinkSystem),
    ALWAYS(EffectDestroyByUidSystem),
    SHOWN(CameraSystem),
    ALWAYS(CreatureEntitiesDestroySystem),
    ALWAYS(EntityDestroySystem),
};
// clang-format on

} // namespace

void RunInitialisation(World& world, float delta) {
  if (world.singleton<FrameTime>() == nullptr) {
    const Entity clock = world.create({});
    world.put(clock, FrameTime{});
    world.put(clock, CollisionWorld{std::make_unique<Bodies>()});
  }
  world.singleton<FrameTime>()->Delta = delta;
  runSystems(world, kInitialisation);
  world.playBack(world.initEnd);
}

void RunSimulation(World& world) {
  if (!world.singleton<FrameTime>())
    return; // if a battle is opened in the middle of a frame, it starts with the next frame
  Bodies& bodies = PhysicsHelper::GetBodies(world);
  bodies.rebuild(world);
  const GlobalTime* const clock = world.singleton<GlobalTime>();
  if (clock && !clock->InPause) bodies.separate(world, kSeparationRules);
  updateTransforms(world);
  runSystems(world, kSimulation);
  world.playBack(world.frameEnd);
}

} // namespace Combat
