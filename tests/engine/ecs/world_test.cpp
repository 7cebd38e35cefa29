/*
 * Checks the entity store: which entities a loop visits, how recorded commands are played back,
 * and what happens to components and indices when entities go. Most tests change a World directly
 * or record into its buffers initEnd and frameEnd, which take effect only with playBack(), and
 * then compare the visited values. Structural changes are refused while a loop runs, so the loops
 * here record them instead. The last tests cover transforms of attached entities and the running
 * of systems.
 */
#include "engine/base/log.h"
#include "engine/ecs/systems.h"
#include "engine/ecs/transform.h"
#include "engine/ecs/world.h"

#include <gmock/gmock.h>

#include <memory>
#include <string>

using namespace engine;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

struct Health {
  int value = 0;
};
struct Name {
  std::string text;
};
struct Hurt {};
struct Request {
  int id = 0;
};
struct Message {
  std::string text;
};
struct ViewLink {
  int view = 0;
  // A component with this constant stays when its entity is destroyed. The remnant keeps its index
  // until the component is dropped.
  static constexpr bool outlives = true;
};

// Collects the health values in the order of the visits. Q adds further conditions, such as
// Not<Hurt>, without passing those components to the function.
template<class... Q> std::vector<int> healths(World& world) {
  std::vector<int> found;
  world.each<Health, Q...>([&](Health& health) { found.push_back(health.value); });
  return found;
}

struct EntityWorld : testing::Test {
  World world;
  int errors = 0;
  // Declared after the counter that it changes, so the counter is ready before the first message.
  // The sink captures this, so the destructor has to remove it.
  int logSinkId = addLogSink([this](Log level, std::string_view) { errors += level == Log::Error; });

  ~EntityWorld() override { removeLogSink(logSinkId); }
  Entity make(int health) {
    const Entity entity = world.create({});
    world.put(entity, Health{health});
    return entity;
  }
};

TEST_F(EntityWorld, EachSkipsDisabledAbsentAndMarkedEntities) {
  const Entity a = make(1), b = make(2), c = make(3), d = make(4);
  world.put<Hurt>(a);
  // Present but disabled: an ordinary query and Not<Hurt> both treat b as if it had no Hurt, while
  // Present<Hurt> finds it.
  world.put<Hurt>(b, {}, false);
  world.put<Hurt>(d);
  world.markForDestroy(d);
  EXPECT_THAT(healths<>(world), ElementsAre(1, 2, 3));
  EXPECT_THAT(healths<Hurt>(world), ElementsAre(1));
  EXPECT_THAT(healths<Present<Hurt>>(world), ElementsAre(1, 2));
  EXPECT_THAT(healths<Not<Hurt>>(world), ElementsAre(2, 3));
  EXPECT_TRUE(world.alive(d) && world.pendingDestroy(d) && world.get<Health>(d) != nullptr);

  // Enabling, disabling and marking inside a loop affects the entities that it visits later.
  world.setEnabled<Hurt>(b, true);
  std::vector<int> visited;
  // The loop reaches a first, which disables Hurt on b before b has its turn, so 1 is the only
  // visit. Afterwards c is marked as well as d, which leaves 1 and 2.
  world.each<Hurt, Health>([&](Entity entity, Health& health) {
    visited.push_back(health.value);
    world.setEnabled<Hurt>(entity == a ? b : a, false);
    world.markForDestroy(c);
  });
  EXPECT_THAT(visited, ElementsAre(1));
  EXPECT_THAT(healths<>(world), ElementsAre(1, 2));
}

TEST_F(EntityWorld, EachVisitsEveryEnabledComponentOnce) {
  std::vector<int> expected;
  for (int i = 0; i < 1000; ++i) {
    const Entity entity = make(i);
    // Mixes single enabled entities (0, 97, 194 and so on), an unbroken run from 301 to 399, and
    // the very last one, so that skipping over gaps is tested along with dense parts.
    world.setEnabled<Health>(entity, i % 97 == 0 || (i > 300 && i < 400) || i == 999);
    if (world.isEnabled<Health>(entity)) expected.push_back(i);
  }
  EXPECT_EQ(healths<>(world), expected);
}

TEST_F(EntityWorld, CommandsSkipDestroyedEntities) {
  Prototype monster;
  monster.put(Health{5});
  monster.put(Name{"a slug with a name too long for the string itself"});
  monster.put(List<Message>{});
  monster.put<Hurt>({}, false);
  // The handle is valid for further commands at once, but the entity is not alive until playback.
  const Entity created = world.initEnd.create(monster);
  monster.put(Health{99}); // the recorded command keeps the old value
  const Entity destroyed = make(1);
  world.initEnd.append(created, Message{"first"});
  // This entity has no list and is destroyed further on in the same buffer. Neither this command
  // nor the put after the destruction may stop the commands that follow.
  world.initEnd.append(destroyed, Message{"it has no list"});
  world.initEnd.put(created, Name{"Bob"});
  world.initEnd.setEnabled<Hurt>(created, true);
  world.initEnd.destroy(destroyed);
  world.initEnd.put(destroyed, Name{"nobody"});
  world.initEnd.append(created, Message{"second"});
  EXPECT_TRUE(!world.alive(created) && world.get<Health>(created) == nullptr);
  world.playBack(world.initEnd);

  EXPECT_TRUE(world.alive(created) && !world.alive(destroyed));
  EXPECT_EQ(world.get<Health>(created)->value, 5);
  EXPECT_EQ(world.get<Name>(created)->text, "Bob");
  EXPECT_TRUE(world.isEnabled<Hurt>(created));
  ASSERT_EQ(world.get<List<Message>>(created)->size(), 2u);
  EXPECT_EQ(world.get<List<Message>>(created)->back().text, "second");

  const Entity next = world.create({});
  // The index is used again, but the handles differ, so the old handle does not reach the
  // components of the new entity.
  EXPECT_TRUE(next.index == destroyed.index && next != destroyed);
  EXPECT_EQ(world.get<Health>(destroyed), nullptr);
}

TEST_F(EntityWorld, CommandsNeverDisableNonemptyLists) {
  const Entity entity = make(1);
  world.put<List<Request>>(entity, {}, false);
  world.frameEnd.append(entity, Request{1});
  // Recorded after the append, so the list holds a request when this is played back. Disabling it
  // would hide that request from loops, so the command is ignored. Health has no such rule and is
  // disabled.
  world.frameEnd.setEnabled<List<Request>>(entity, false);
  world.frameEnd.setEnabled<Health>(entity, false);
  world.playBack(world.frameEnd);
  EXPECT_TRUE(world.isEnabled<List<Request>>(entity));
  EXPECT_FALSE(world.isEnabled<Health>(entity));
  world.get<List<Request>>(entity)->clear();
  world.frameEnd.setEnabled<List<Request>>(entity, false);
  world.playBack(world.frameEnd);
  EXPECT_FALSE(world.isEnabled<List<Request>>(entity));
}

TEST_F(EntityWorld, RefusesStructuralChangesInsideEach) {
  const Entity entity = make(1);
#ifdef __SANITIZE_ADDRESS__
  // With the address sanitizer, a structural change inside a loop ends the process. In other
  // builds it is refused with an error in the log, and the loop goes on.
  EXPECT_DEATH(world.each<Health>([&](Entity, Health&) { world.destroy(entity); }), "inside World::each");
#else
  world.frameEnd.put<Hurt>(entity);
  world.each<Health>([&](Entity, Health&) {
    EXPECT_FALSE(world.create({}));
    world.put<Hurt>(entity);
    world.drop<Health>(entity);
    world.destroy(entity);
    // Refused like the direct changes, but the recorded commands are kept: the playback after the
    // loop still adds Hurt.
    world.playBack(world.frameEnd);
    world.sweep({});
    // Recording is allowed inside a loop, as it does not touch the components being visited.
    for (int i = 0; i < 200; ++i) world.initEnd.create({});
    world.each<Present<Hurt>>([](Entity) { FAIL(); });
  });
  EXPECT_TRUE(world.alive(entity) && world.get<Hurt>(entity) == nullptr);
  EXPECT_GT(errors, 0);
  world.playBack(world.frameEnd);
  EXPECT_TRUE(world.isEnabled<Hurt>(entity));
#endif
}

TEST_F(EntityWorld, OutlivingComponentSurvivesItsEntity) {
  const Entity entity = make(1);
  world.put(entity, LocalTransform{});
  world.put(entity, ViewLink{7});
  world.markForDestroy(entity);
  world.destroy(entity);
  EXPECT_TRUE(!world.alive(entity) && world.get<Health>(entity) == nullptr);
  // The remnant is no longer alive, so destroying it again or giving it a component has no effect.
  world.destroy(entity);
  world.put(entity, Health{2});

  std::vector<int> views;
  // Remnants are found by a component that went with the entity: the view link is still there, the
  // transform is not.
  world.each<ViewLink, Not<WorldTransform>>([&](Entity remnant, ViewLink& link) {
    EXPECT_EQ(remnant, entity);
    views.push_back(link.view);
    world.frameEnd.drop<ViewLink>(remnant);
  });
  EXPECT_THAT(views, ElementsAre(7));
  world.playBack(world.frameEnd);
  EXPECT_EQ(world.singletonEntity<ViewLink>(), Entity{});
  // With its last outliving component dropped, the index is free again.
  EXPECT_EQ(make(3).index, entity.index);
}

TEST_F(EntityWorld, SweepKeepsEntitiesOlderThanTheStamp) {
  const Entity cache = make(1);
  // Taken after the cache entity was made, so that sweep() spares this entity and removes the
  // newer ones.
  const CreationStamp stamp = world.creationStamp();
  const auto playBattle = [&] {
    std::vector<uint32_t> indices;
    for (int i = 0; i < 5; ++i) indices.push_back(make(i).index);
    // No entity has Hurt, so this passes the empty entity, which has to be harmless.
    world.destroy(world.singletonEntity<Hurt>());
    const Entity withView = world.create({});
    world.put<ViewLink>(withView);
    world.destroy(withView);
    // Reserves an index for an entity that is still to be created. The sweep has to free it, too.
    indices.push_back(world.initEnd.create({}).index);
    world.frameEnd.put(cache, Health{9});
    world.sweep(stamp);
    // The sweep discards recorded commands, so both playbacks do nothing: the cache keeps health 1
    // instead of getting 9.
    world.playBack(world.initEnd);
    world.playBack(world.frameEnd);
    return indices;
  };
  const auto first = playBattle();
  EXPECT_THAT(healths<>(world), ElementsAre(1));
  EXPECT_EQ(world.singletonEntity<ViewLink>(), Entity{});
  // After a sweep, indices are given out in the same order again, so a repeated battle gets
  // identical ones.
  EXPECT_EQ(playBattle(), first);
}

TEST_F(EntityWorld, DestroysEveryComponentValueExactlyOnce) {
  const auto counter = std::make_shared<int>(0);
  struct Held {
    std::shared_ptr<int> count;
  };
  {
    World localWorld;
    Prototype prototype;
    prototype.put(Held{counter});
    prototype.put(List<Held>{Held{counter}});
    std::vector<Entity> entities;
    for (int i = 0; i < 200; ++i) entities.push_back(localWorld.create(prototype));
    for (int i = 0; i < 200; i += 3) localWorld.destroy(entities[static_cast<std::size_t>(i)]);
    localWorld.put(entities[1], Held{counter});
    localWorld.initEnd.put(entities[0], Held{counter});
    localWorld.initEnd.append(entities[0], Held{counter});
    localWorld.initEnd.append(entities[1], Held{counter});
    localWorld.playBack(localWorld.initEnd);
    // One for the counter itself, two in the prototype, two in each living entity, and one
    // appended. The loop destroys 0, 3, up to 198, which is 67 of 200, so 133 live. The put
    // replaces a value, and the commands for the destroyed entity are dropped with their values.
    EXPECT_EQ(counter.use_count(), 1 + 2 + 2 * 133 + 1);
    localWorld.initEnd.create(prototype);
    // These commands are not played back, so the world has to release their values in its
    // destructor.
    localWorld.initEnd.append(entities[1], Held{counter});
  }
  EXPECT_EQ(counter.use_count(), 1);
}

TEST_F(EntityWorld, ChildrenFollowParentAndStayWhenDetached) {
  const quat quarterTurn{std::sqrt(0.5f), 0, 0, std::sqrt(0.5f)};
  const Entity master = make(1), gun = make(2), muzzle = make(3);
  world.put(master, LocalTransform{{10, 0, 0}, 2, quarterTurn});
  // The rotation of all zeros counts as no rotation. The offset 1 is doubled by the master's scale
  // and turned from x to y, so the gun is at (10, 2).
  world.put(gun, LocalTransform{{1, 0, 0}, 0, {0, 0, 0, 0}});
  world.put(muzzle, LocalTransform{});
  world.attach(gun, master);
  world.attach(muzzle, gun);
  const auto positionOf = [&](Entity entity) { return world.get<WorldTransform>(entity)->position; };
  EXPECT_NEAR(positionOf(gun).x, 10, 1e-5);
  EXPECT_NEAR(positionOf(gun).y, 2, 1e-5);
  EXPECT_NEAR(world.get<WorldTransform>(muzzle)->rotation.z, quarterTurn.z, 1e-5) << "a scale of 0 keeps the rotation";

  // Writing to the local transform does not reach the children by itself: the muzzle stays at 10
  // until updateTransforms() runs.
  world.get<LocalTransform>(master)->position.x = 20;
  EXPECT_NEAR(positionOf(muzzle).x, 10, 1e-5);
  updateTransforms(world);
  EXPECT_NEAR(positionOf(muzzle).x, 20, 1e-5);

  world.attach(master, muzzle);
  EXPECT_EQ(errors, 1) << "cycles are refused";
  // Attaching to another parent also removes the entity from the children of the former one.
  world.attach(muzzle, master);
  EXPECT_THAT(*world.get<Children>(master), ElementsAre(gun, muzzle));
  EXPECT_THAT(*world.get<Children>(gun), IsEmpty());

  // The children are detached, not destroyed, and the gun keeps its place in the world although
  // its local position was relative to the master.
  world.destroy(master);
  EXPECT_TRUE(world.alive(gun) && world.get<Parent>(gun) == nullptr);
  updateTransforms(world);
  EXPECT_NEAR(positionOf(gun).y, 2, 1e-5);
  world.drop<LocalTransform>(gun);
  EXPECT_EQ(world.get<WorldTransform>(gun), nullptr);
}

TEST_F(EntityWorld, SystemRunsOnlyWithItsRequiredComponents) {
  // Static, so that the lambda below can count without capturing. It is reset because its value
  // outlasts a single run of the test.
  static int runs;
  runs = 0;
  // The exception of the first system must not keep the second one from running.
  const System phase[] = {{"Fails", [](World&) { throw std::runtime_error("broken"); }},
                          {"Counts", [](World&) { ++runs; }, needs<Health, Hurt>()}};
  const Entity entity = make(1);
  runSystems(world, phase);
  EXPECT_EQ(runs, 0);
  world.put<Hurt>(entity);
  runSystems(world, phase);
  EXPECT_EQ(runs, 1);
}

} // namespace
