// The arena with the hero at its centre, for tests that run single systems.
#pragma once

#include "game/combat/actors/states.h"
#include "game/combat/world/physics_helper.h"
#include "game/combat/world/systems.h"
#include "tests/game/combat/arena.h"

namespace Combat {

// Lets a test run chosen systems with a chosen frame length. The constructor adds the empty lists
// that list() dereferences, and runFrame plays back initEnd and frameEnd, so a test can read the
// results as soon as it returns.
struct MonsterFixture : Arena {
  Entity hero = Arena::addHero();

  MonsterFixture() {
    const Entity cache = world.singletonEntity<CacheProperties>();
    world.put(cache, List<TimelineTable>{});
    world.put(cache, List<SpawnPoolConfig>{});
    world.put(cache, List<SpawnTemplateConfig>{});
    runFrames(1);
  }

  template<class B> List<B>& list() { return *world.singleton<List<B>>(); }

  Entity addMonster(vec3 position, ETeamId team = ETeamId::Monster, ECreatureType type = ECreatureType::Small) {
    MonsterSpawnParams params{
        .MonsterId = kMonster, .Hp = 10, .AtkValue = {1, 0, team}, .BornPos = position, .CenterPos = position};
    const Entity entity = FactoryHelper::CreateMonster(world, {.CreatureType = type}, params);
    // Plays back what the creation deferred, so the caller can read and add components on the
    // returned entity at once.
    world.playBack(world.initEnd);
    return entity;
  }

  // Runs one frame with only the given systems.
  template<class... Systems> void runFrame(float seconds = 1 / 64.0f) {
    // The default of 1/64 s is exact in binary, so 64 frames add up to exactly one second.
    singleton<FrameTime>().Delta = seconds;
    PhysicsHelper::GetBodies(world).rebuild(world);
    updateTransforms(world);
    (Systems::run(world), ...);
    world.playBack(world.initEnd);
    world.playBack(world.frameEnd);
  }
  template<class... Systems> void runFrames(int count) {
    for (int i = 0; i < count; ++i) runFrame<Systems...>();
  }
  using Arena::runFrames;
};

} // namespace Combat
