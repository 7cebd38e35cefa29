// Moves items: when the hero approaches, they first drift away, then turn and fly to the hero.
#include "game/combat/hero/drops.h"
#include "engine/base/maths.h"
#include "engine/ecs/transform.h"
#include "game/combat/actors/buff_helper.h"
#include "game/combat/hero/hero_systems.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/cache_helper.h"
#include "game/combat/world/requests.h"
#include "game/shell/data_transfer.h"

namespace Combat {
namespace {

constexpr float kTouchRange = 0.7f;    // distance at which items without CanMagnet are picked up
constexpr float kAutoCollectDelay = 3; // seconds until items with AutoPick fly to the hero
constexpr float kCollectRange = 0.5f;  // distance at which a flying item is collected
// Caps only the flight toward the hero; drifting away starts at the item's own speed.
constexpr float kMaxSpeed = 15;
constexpr float kMaxDriftTime = 1; // seconds
constexpr float kFlashTime = 1, kFlashScale = 1.25f;

// Callers compare this with a squared range, which spares the square root.
float distanceSquared(vec3 a, vec3 b) { return glm::dot(a - b, a - b); }

// The new tag keeps its defaults BackAniFlag = false and TimeSpent = 0, so each flight begins with
// the drift away from the hero.
void startFlight(World& world, Entity item, float speed) {
  world.frameEnd.put(item, DropItemFlyTag{.Speed = speed});
  world.frameEnd.setEnabled<DropItemIdleTag>(item, false);
}

// Removes the arrow at the screen edge that points to the item.
void removeArrow(World& world, const DropItemProperties& item, vec3 position) {
  auto* arrows = world.get<List<PlayerMapItemInfo>>(LocalPlayer(world));
  // Without a list the loop starts at 0 and does nothing. An arrow holds no reference to its item,
  // so row id and exact x and y identify it, and only one match is removed.
  for (std::size_t i = arrows ? arrows->size() : 0; i-- > 0;) {
    const PlayerMapItemInfo& arrow = (*arrows)[i];
    if (arrow.DropItemId == item.Id && vec2(arrow.Pos) == vec2(position)) return arrows->removeAt(i);
  }
}

// Moves the item away from the hero, slowing down. Returns true when it has to turn back.
bool driftAway(DropItemFlyTag& fly, vec3& position, vec3 hero, float acceleration, float dt) {
  fly.TimeSpent += dt;
  // With speed 5, acceleration 10 and 0.1 s a frame, the item moves 0.5, 0.4 and 0.2 while its
  // speed falls to 4, 2 and -1. The fourth call then reports the turn.
  const bool turnsBack = fly.Speed <= 0 || fly.TimeSpent > kMaxDriftTime;
  // The time is shared by both phases. Resetting it lets flyToHero build up speed from the start,
  // and leaves the speed unchanged in this last drift step.
  if (turnsBack) fly.TimeSpent = 0;
  position += normalizeOrZero(position - hero) * (fly.Speed * dt);
  fly.Speed -= acceleration * fly.TimeSpent;
  return turnsBack;
}

// Moves the item toward the hero, speeding up, but never past the hero.
void flyToHero(DropItemFlyTag& fly, vec3& position, vec3 hero, float acceleration, float dt) {
  // The remaining distance limits the step. At speed 15 and 0.1 s a frame the step would be 1.5,
  // but with 1 left the item stops exactly at the hero.
  const float step = std::min(fly.Speed * dt, glm::length(hero - position));
  position += normalizeOrZero(hero - position) * step;
  fly.TimeSpent += dt;
  // An acceleration of 0 or less counts as 1, so that items without one in the table still gain
  // speed and reach the hero.
  fly.Speed = std::min(fly.Speed + (acceleration > 0 ? acceleration : 1) * fly.TimeSpent, kMaxSpeed);
}

// Only queues the item's effect on the hero as a PickupBuffer. Sound and flash are optional and
// skipped when their ids are 0.
void collect(World& world, Entity entity, const DropItemProperties& item, const DropItemConfig& config) {
  const Entity hero = LocalPlayer(world);
  if (config.PickupSound > 0) Request(world, PlaySoundBuffer{.SoundId = config.PickupSound});
  if (config.PickEffect > 0) {
    EffectCreateBuffer flash;
    flash.ResourceId = config.PickEffect;
    flash.DelayDestroy = kFlashTime;
    flash.Scale = kFlashScale;
    flash.Parent = hero;
    Request(world, flash);
  }
  // Only values above 0 override the table: with 10 in the table, a dynamic 25 gives 25, while a
  // dynamic 0 gives 10.
  const auto paramOr = [](int dynamic, double tableValue) { return dynamic > 0 ? dynamic : tableValue; };
  world.frameEnd.append(hero, PickupBuffer{.Action = config.Action,
                                           .DropItemId = config.Id,
                                           .Param1 = paramOr(item.DynamicParam1, config.Param1),
                                           .Param2 = paramOr(item.DynamicParam2, config.Param2),
                                           .Param3 = paramOr(item.DynamicParam3, config.Param3),
                                           .Param4 = paramOr(item.DynamicParam4, config.Param4)});
  // Disabled directly and not through frameEnd, so that the item cannot be collected a second time
  // while its destruction is pending.
  world.setEnabled<DropItemFlyTag>(entity, false);
  RequestDestroy(world, entity);
}

} // namespace

void CountUncollected(World& world, const DropItemProperties& item, int sign) {
  const DropItemConfig* config = CacheHelper::GetDropItemConfig(world, item.Id);
  if (!config) return;
  // Follows the same rule as collect, so the total matches what the item pays out. DynamicParam1
  // must not change between adding and subtracting, or the total drifts. With sign -1, no dynamic
  // value and 5 in the table, the amount is -5.
  const int amount = sign * (item.DynamicParam1 > 0 ? item.DynamicParam1 : toInt(config->Param1));
  if (config->Action == EDropItemAction::AddExp) world.singleton<DynamicExpData>()->Uncollected += amount;
  if (config->Action == EDropItemAction::AddGold) world.singleton<DynamicGoldData>()->Uncollected += amount;
}

void DropItemPickupSystem::run(World& world) {
  const GlobalTime& time = *world.singleton<GlobalTime>();
  const Entity hero = LocalPlayer(world);
  // The local player must exist with LocalTransform and PlayerProperties, as neither is checked.
  const vec3 centre = world.get<LocalTransform>(hero)->position;
  const float pickupRange =
      BuffHelper::CalcFactor(world.get<PlayerProperties>(hero)->PickRange,
                             BuffHelper::GetBuffResult(world, hero, BuffType::PickupRange).AddFactor);
  world.each<DropItemIdleTag, DropItemProperties, LocalTransform>(
      [&](Entity entity, const DropItemIdleTag& idle, const DropItemProperties& item, const LocalTransform& transform) {
        const float range = item.CanMagnet ? pickupRange : kTouchRange;
        // Range is tested before age, so an item that the hero reaches in the frame of its expiry
        // is still picked up.
        if (distanceSquared(transform.position, centre) < range * range) return startFlight(world, entity, item.Speed);
        const float age = time.Time - idle.CreateTime;
        // Expiry comes before automatic collection: an IsAuto item with a DestroyDelay of 2
        // vanishes before its 3 s are over, while one with 5 flies off at 3.
        if (item.DestroyDelay > 0 && age >= item.DestroyDelay) {
          removeArrow(world, item, transform.position);
          // The item leaves the ground without being collected, so its amount must come off the
          // total, or a resumed fight would put it down again.
          CountUncollected(world, item, -1);
          return RequestDestroy(world, entity);
        }
        if (idle.IsAuto && age >= kAutoCollectDelay) startFlight(world, entity, item.Speed);
      });
}

// Works once per enabled tag: it starts the flight of the items in the radius, then switches the
// tag off, even if none was near.
void PlayerPickupMagnetSystem::run(World& world) {
  world.each<PickupMagnetTag, PlayerProperties, LocalTransform>(
      [&](Entity hero, const PickupMagnetTag& magnet, const PlayerProperties&, const LocalTransform& heroTransform) {
        world.each<DropItemIdleTag, DropItemProperties, LocalTransform>([&](Entity entity, const DropItemIdleTag&,
                                                                            const DropItemProperties& item,
                                                                            const LocalTransform& transform) {
          if (distanceSquared(transform.position, heroTransform.position) >= magnet.Radius * magnet.Radius) return;
          const DropItemConfig* config = CacheHelper::GetDropItemConfig(world, item.Id);
          // Reads CanMagnet and the speed from the table row, whereas DropItemPickupSystem uses
          // the values stored on the item.
          if (config && config->CanMagnet) startFlight(world, entity, config->Speed);
        });
        world.frameEnd.setEnabled<PickupMagnetTag>(hero, false);
        world.frameEnd.append(hero, UIUpdateBuffer{EEventCommand::PickupMagnet});
      });
}

void DropItemFlySystem::run(World& world) {
  const vec3 hero = world.get<LocalTransform>(LocalPlayer(world))->position;
  const float dt = FrameDelta(world);
  world.each<DropItemFlyTag, DropItemProperties, LocalTransform>(
      [&](Entity entity, DropItemFlyTag& fly, const DropItemProperties& item, LocalTransform& transform) {
        const DropItemConfig* config = CacheHelper::GetDropItemConfig(world, item.Id);
        if (!config) return;
        // Once driftAway returns true the flag stays set, so an item never drifts twice.
        // Collection is tested only after that and before moving, so an item that arrives in this
        // run is collected in a later one.
        if (!fly.BackAniFlag) fly.BackAniFlag = driftAway(fly, transform.position, hero, config->Acceleration, dt);
        else if (distanceSquared(transform.position, hero) <= kCollectRange * kCollectRange)
          collect(world, entity, item, *config);
        else flyToHero(fly, transform.position, hero, config->Acceleration, dt);
      });
}

} // namespace Combat
