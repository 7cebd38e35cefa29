// Runs a battle with the game's own content, but without a window.
#pragma once

#include "engine/base/log.h"
#include "engine/device/device.h"
#include "engine/ecs/transform.h"
#include "engine/scene/loop.h"
#include "engine/scene/template.h"
#include "engine/scene/tree.h"
#include "game/combat/actors/states.h"
#include "game/combat/monsters/monsters.h"
#include "game/combat/presentation/camera.h"
#include "game/combat/presentation/fight.h"
#include "game/combat/presentation/view_manager.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/factory_helper.h"
#include "game/shell/battle_tables.h"
#include "game/shell/data_transfer.h"
#include "game/shell/x_resource.h"

#include <gtest/gtest.h>

#include <bit>
#include <cmath>

namespace Combat {

// Starts a fight by filling DataTransfer::Params and opening the fight scene, then advances it in
// fixed steps of 1/60 s, so a test decides exactly how much battle time passes. Tests spawn or
// kill creatures between steps, and the effects appear in the frames that follow. The world and
// DataTransfer are shared by the whole process, so only one fixture may exist at a time, and the
// destructor clears up for the next.
struct BattleFixture {
  static constexpr int kHero = 601, kGun = 501, kSlime = 101;
  static constexpr float kFrame = 1.0f / 60;

  World& world = BattleWorld();
  Entity hero;

  explicit BattleFixture(int mission = 1, float hearts = 4) {
    // Must come first, because the deploy rows read below are loaded from the content tables.
    openContent();
    const MissionDeploy& row = *MissionDeploy::GetDeploy(mission);
    HeroData data{.HeroId = kHero, .GunId = kGun};
    data.Props.MoveSpeed = CharacterDeploy::GetDeploy(kHero)->MoveSpeed;
    data.Props.MaxHp = hearts;
    data.Props.PickRange = 2;
    data.Props.BulletAtk = data.Props.ElementAtk = data.Props.RangeAtk = data.Props.SummonAtk = 40;
    DataTransfer::Params = {.MissionId = mission, .SceneId = row.SceneId, .TotalDropGold = 300, .TimeFactor = 1};
    DataTransfer::Params.PlayerProps.UseChrId = kHero;
    DataTransfer::Params.MonsterProps = {row.Hp, row.Hp};
    DataTransfer::Params.Heroes = {data};
    openScene("Scenes/FightScene");
    runFrames(1);
    MainCamera::Init(10);
    runFrames(3);
    hero = LocalPlayer(world);
  }
  ~BattleFixture() {
    closeScene();
    runFrames(1);
    // Cleared after the closing frame, so that whatever this frame still writes is erased too.
    DataTransfer::Clear();
  }

  static void openContent() {
    // A static local, so the device and tables are opened once per process and shared by later
    // fixtures.
    static const bool open = [] {
      device().open({.backEnd = BackEnd::Null, .contentFolder = "build/content"});
      return XResource::CacheTableFolder("content/tables");
    }();
    if (!open) std::abort();
  }

  void runFrames(int count) {
    for (int i = 0; i < count; ++i) Loop::step(kFrame);
  }
  // Rounds to the nearest frame, so 0.4 s gives 24 frames even if the division yields slightly
  // less.
  void runSeconds(float time) { runFrames(static_cast<int>(std::lround(time / kFrame))); }

  // Creates a monster that can't move, and its view.
  Entity addMonster(vec3 position, float hp = 1e6f, int monsterId = kSlime) {
    MonsterSpawnParams params{
        .MonsterId = monsterId, .Hp = hp, .AtkValue = {1}, .BornPos = position, .CenterPos = position};
    const Entity entity = FactoryHelper::CreateMonster(world, {}, params);
    // Carries out the recorded creation before the tag is put on the entity.
    world.playBack(world.initEnd);
    world.put(entity, DisableMoveTag{});
    runFrames(2);
    return entity;
  }
  // Only marks the creature. Its death is handled in the following frames, so run some before
  // checking.
  void kill(Entity creature) { world.put(creature, EnterDieTag{}); }

  View viewOf(Entity entity) {
    const HybridTransform* link = world.get<HybridTransform>(entity);
    return link ? link->View : View();
  }
  // The entity must have a view that carries this script, as neither pointer is checked.
  template<class Script> Script& scriptOf(Entity entity) { return *viewOf(entity)->node.get<Script>(); }
  template<class T> int count() {
    int number = 0;
    world.each<Present<T>>([&](T&) { ++number; });
    return number;
  }

  // Returns a hash of the positions and hit points of all creatures, and of the state of the random number generator.
  uint64_t stateHash() {
    uint64_t hash = 0;
    // Mixes the exact bits, so the slightest difference counts. The multiplication makes the order
    // of the creatures matter as well.
    const auto mix = [&](float value) { hash = (hash ^ std::bit_cast<uint32_t>(value)) * 0x100000001b3; };
    world.each<CreatureProperties, LocalTransform>([&](const CreatureProperties& creature, const LocalTransform& at) {
      for (const float value : {creature.CurHp, at.position.x, at.position.y}) mix(value);
    });
    return hash ^ world.singleton<RandomSeeds>()->state;
  }
};

// Collects the errors that are logged during its lifetime.
struct ErrorLog {
  std::vector<std::string> lines;
  // Declared after lines, so the list exists before the sink can write to it. The sink keeps this
  // pointer, so the object must stay where it is.
  int sink = addLogSink([this](Log level, std::string_view text) {
    if (level == Log::Error || level == Log::Exception) lines.emplace_back(text);
  });
  ~ErrorLog() { removeLogSink(sink); }
};

} // namespace Combat
