// Moves guns along with their master, reloads them, and removes them when the master no longer exists.
#include "engine/ecs/transform.h"
#include "game/combat/actors/bullets.h"
#include "game/combat/actors/gun_helper.h"
#include "game/combat/actors/states.h"
#include "game/combat/actors/systems.h"
#include "game/combat/hero/skills/skill_helper.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/cache_helper.h"
#include "game/combat/world/creature_helper.h"
#include "game/combat/world/factory_helper.h"

namespace Combat {
namespace {

void startReload(World& world, Entity entity, GunProperties& gun, const GunConfig& config) {
  gun.InReload = true;
  // Fixed when the reload starts, so buffs that come or go later do not change the running reload.
  // The master gets the same duration with the event.
  gun.InReloadTime = GunHelper::CalcReloadTime(world, config, gun, gun.Master);
  world.frameEnd.append(gun.Master, HybridEvent{EHybridEvent::StartReload, gun.InReloadTime});
  // Makes GunFireDefaultSystem end the muzzle flame and the laser beam although the master may
  // still be shooting.
  world.setEnabled<GunStopShootTag>(entity, true);
  SkillHelper::DoSkillTrigger(world, gun.Master, {.Type = ESkillTrigger::OnReload});
}

void endReload(World& world, Entity entity, GunProperties& gun, const GunConfig& config,
               const List<GunBulletEntities>& bullets) {
  // The clip is filled and InReload cleared before the trigger below, so skills that react to
  // AfterReload find a gun that is ready.
  gun.CurrClip = gun.MaxClip;
  gun.InReload = false;
  if (const int sound = CacheHelper::RandomInt(world, config.ReloadSound); sound > 0)
    Request(world, PlaySoundBuffer{.SoundId = sound});
  SkillHelper::DoSkillTrigger(world, gun.Master, {.Type = ESkillTrigger::AfterReload});
  if (gun.InShoot) world.setEnabled<GunStartShootTag>(entity, true); // restarts muzzle flame and charge
  // Marks the bullets still in flight at this moment. The run has removed dead entries from the
  // list just before.
  for (const GunBulletEntities& bullet : bullets) world.frameEnd.setEnabled<BulletReloadTag>(bullet.Value, true);
}

bool needsReload(World& world, const GunProperties& gun, const GunConfig& config) {
  // Too few bullets for one shot start a reload at once, even while the master shoots. A partly
  // used clip waits until shooting has stopped for AutoReloadWait seconds: with a stop at 10 and a
  // wait of 2, the reload starts at time 12.
  if (gun.CurrClip < config.BulletCost) return true;
  return !gun.InShoot && gun.CurrClip < gun.MaxClip &&
         world.singleton<GlobalTime>()->Time - gun.StopShootTimestamp >= config.AutoReloadWait;
}

} // namespace

void GunReloadSystem::run(World& world) {
  const float dt = FrameDelta(world);
  world.each<GunProperties, Present<List<GunBulletEntities>>, LocalTransform>(
      [&](Entity entity, GunProperties& gun, List<GunBulletEntities>& bullets, LocalTransform& transform) {
        const CreatureProperties* const owner = world.get<CreatureProperties>(gun.Master);
        // Comes before all else because the rest needs the owner. The effects are removed before
        // the gun itself is destroyed.
        if (owner == nullptr) {
          FactoryHelper::RemoveAllEffect(world, entity);
          return RequestDestroy(world, entity);
        }
        // For a paused monster the reload time stands still too, and the gun keeps its place.
        if (CreatureHelper::IsPausedMonster(world, *owner)) return;
        const GunConfig* const config = CacheHelper::GetGunConfig(world, gun.Id);
        if (config == nullptr) return;
        // Goes backwards, so a removal does not make the loop skip an entry that it has not
        // visited yet.
        for (std::size_t i = bullets.size(); i-- > 0;)
          if (!world.alive(bullets[i].Value)) bullets.removeAt(i);

        const bool shootsAllAround = world.isEnabled<SkillAutoShootAllBullet>(gun.Master);
        // While a skill shoots in all directions, the gun sits at the master's own position
        // instead of at the muzzle.
        if (const WorldTransform* const master = world.get<WorldTransform>(gun.Master))
          transform.position =
              master->position + (shootsAllAround ? vec3(0) : CreatureHelper::GetLocalMuzzlePos(world, gun.Master));
        if (shootsAllAround) return; // no reload while a skill empties the clip

        // One step per frame: a gun whose reload ends here is not tested for a new reload until
        // the next frame.
        if (gun.InReload) {
          gun.InReloadTime -= dt;
          if (gun.InReloadTime <= 0) endReload(world, entity, gun, *config, bullets);
        } else if (needsReload(world, gun, *config)) startReload(world, entity, gun, *config);
      });
}

} // namespace Combat
