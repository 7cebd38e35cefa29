/*
 * Runs a battle for as long as its scene script exists. Creation fills the world and sets a shared
 * reference to the current battle; two main-loop handlers check that reference before they run the
 * battle's systems. Destruction clears the reference first, then the pool and the battle's
 * entities.
 */
#include "game/combat/presentation/fight.h"

#include "engine/base/maths.h"
#include "engine/device/device.h"
#include "engine/draw/renderer.h"
#include "engine/scene/loop.h"
#include "game/combat/presentation/res_pool.h"
#include "game/combat/presentation/view_manager.h"
#include "game/combat/world/cache_initial_system.h"
#include "game/combat/world/schedule.h"
#include "game/combat/world/templates.h"

namespace Combat {

SCRIPT(Fight)

namespace {

constexpr int kLowEndMemory = 4000; // MB
constexpr uint32_t kMaxEntities = 8192;

Ref<Fight> current;

bool isRunning() { return current && current->running(); }

// Registers the two phases of a battle in the main loop. Later calls do nothing.
void registerLoopHandlers() {
  static bool registered = false;
  if (std::exchange(registered, true)) return;
  Loop::on(Step::Begin, [](float dt) {
    if (isRunning()) RunInitialisation(BattleWorld(), dt);
  });
  Loop::on(Step::Simulate, [](float) {
    if (isRunning()) RunSimulation(BattleWorld());
  });
}

} // namespace

World& BattleWorld() {
  // Allocated and never deleted, so its destructor doesn't run at program exit.
  static World& world = *new World(kMaxEntities);
  return world;
}

Ref<Fight> Fight::Inst() { return current; }
int Fight::GetFps() { return current ? toInt(current->fps_) : 0; }
bool Fight::IsLowEndDevice() { return device().info.memory < kLowEndMemory; }

void Fight::created() {
  World& world = BattleWorld();
  // On failure this battle doesn't become the current one, so destroyed() returns early for it.
  if (!CacheInitialSystem::Build(world)) return;
  // Taken after the tables are built, so that they outlast the battle, and before the global
  // entity, so that it's swept with the rest.
  startStamp_ = world.creationStamp();
  MakeGlobalEntity(world);
  world.put(world.create({}), ViewObjectMgr{});
  ResPool::InitPool();
  current = *this;
  registerLoopHandlers();
}

void Fight::update(float) {
  ResPool::Fill();
  frameCount_ += drawsFrame();
  deltaTime_ += Loop::realFrameTime();
  if (deltaTime_ <= 1) return;
  fps_ = static_cast<float>(frameCount_) / deltaTime_;
  frameCount_ = 0;
  deltaTime_ = 0;
}

// Destroys the battle's entities together with the scene, because their views are destroyed in the same step.
void Fight::destroyed() {
  // A Fight that failed to start or was replaced must not sweep the current battle.
  if (current != Ref<Fight>(*this)) return;
  current = {};
  ResPool::DestroyAll();
  BattleWorld().sweep(startStamp_);
}

} // namespace Combat
