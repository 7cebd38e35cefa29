// A small battle for tests: one hero, monsters that don't move, table rows made by the test, and frames of equal
// length.
//
//   Arena arena;
//   arena.config().BulletConfig.add({.Id = 7, .Dist = 5, .Velocity = 10});
//   const Entity hero = arena.addHero();
//   const Entity monster = arena.addMonster({3, 0, 0}, 100);
//   arena.hit(monster, 30, hero);
//   arena.runFrames(2);
//   EXPECT_EQ(arena.creature(monster).CurHp, 70);
#pragma once

#include "engine/base/frame_memory.h"
#include "engine/ecs/transform.h"
#include "game/combat/actors/buff_helper.h"
#include "game/combat/actors/guns.h"
#include "game/combat/monsters/monsters.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/factory_helper.h"
#include "game/combat/world/schedule.h"
#include "game/combat/world/templates.h"

#include <algorithm>
#include <cmath>

namespace Combat {

class Arena {
public:
  // Ids of the table rows that the constructor adds. Tests can add more rows through config(). If several rows have the
  // same id, the first one counts.
  static constexpr int kHero = 601, kGun = 501, kBullet = 1001, kMonster = 101, kResource = 1;
  static constexpr int kWalker = 102; // walks straight towards the hero

  World world;
  float frameTime = 1.0f / 64; // seconds; a power of two, so that sums of frame times are exact

  Arena() {
    world.put(cache_, CacheProperties{});
    CacheProperties& rows = config();
    for (const int id :
         {kResource, int(EResourceId::BornPurple), int(EResourceId::AimResourceId), int(EResourceId::DefaultNumber),
          int(EResourceId::ProgressBar), int(EResourceId::ProgressDots)})
      rows.ResourceConfig.add({.Id = id});
    rows.PlayerConfig.add({.Id = kHero, .Scale = 1, .MoveSpeed = 4, .PickupRadius = 2, .BaseHp = 3});
    rows.GunConfig.add({.Id = kGun,
                        .MoveSpeedFactor = 1,
                        .ViewRange = 8,
                        .FireRate = 4,
                        .BulletId = kBullet,
                        .ClipCount = 12,
                        .ReloadRate = 1,
                        .BulletCost = 1});
    rows.BulletConfig.add({.Id = kBullet,
                           .ResourceId = kResource,
                           .Scale = 0.5f,
                           .Dist = 8,
                           .Velocity = 16,
                           .DamageClass = EDamageType::Bullet,
                           .DamageFactor = 1});
    rows.MonsterConfig.add({.Id = kMonster, .Scale = 1, .HpFac = 1, .AtkFac = 1, .ResId = kResource});
    rows.MonsterConfig.add({.Id = kWalker,
                            .Scale = 1,
                            .Move = {.MoveMode = EMonsterMoveMode::Direct, .MoveParam1 = 1, .MoveParam2 = 1},
                            .HpFac = 1,
                            .AtkFac = 1,
                            .ResId = kResource});

    for (const ::BuffType status :
         {::BuffType::Curse, ::BuffType::FireDot, ::BuffType::Freeze, ::BuffType::Paralysis, ::BuffType::PoisonDot})
      rows.BuffConfig.add({.Id = int(status), .Duration = 3, .LayerLimit = 1, .BuffType = status});

    const Entity global = MakeGlobalEntity(world);
    world.drop<GlobalInitTag>(global);
    world.put(global, GlobalInitialized{});
    world.put(global, RandomSeeds{Random::seeded(1)});
    world.put(global, InputProperties{});
    world.put(global, DynamicExpData{});
    world.put(global, DynamicGoldData{});
    world.put(global, GlobalTime{.TotalTime = 600, .TimeFactor = 1});
    world.put(global, GlobalMonsterPause{});
    world.put(global, GlobalClearMonsterTag{}, false);
    world.put(global, SettingData{});
    world.put(global, GlobalData{.MapChunkSize = 20,
                                 .PlayerProps = {.UseChrId = kHero},
                                 .MonsterProps = {.BaseHp = 1, .BaseAtk = 1},
                                 .ScreenBound = {-100, -100, 100, 100}});
  }
  ~Arena() { clearFrameMemory(); }

  CacheProperties& config() { return *world.get<CacheProperties>(cache_); }

  // Creates the local hero, whom most systems need. All attack values are 1.
  Entity addHero(vec3 position = vec3(0), int gun = kGun, float hearts = 3) {
    InitCharacters info{.ChrId = kHero, .GunId = gun};
    info.Props.MoveSpeed = 4;
    info.Props.MaxHp = hearts;
    info.Props.BulletAtk = info.Props.ElementAtk = info.Props.RangeAtk = info.Props.SummonAtk = 1;
    const Entity entity = FactoryHelper::CreateCharacter(world, info, true, position, 0);
    world.playBack(world.initEnd);
    world.put(entity, List<UIUpdateBuffer>{});
    return entity;
  }

  Entity addMonster(vec3 position, float hp = 100, ECreatureType type = ECreatureType::Small,
                    int monsterId = kMonster) {
    SpawnMonsterProperties spawn;
    spawn.CreatureType = type;
    MonsterSpawnParams params;
    params.MonsterId = monsterId;
    params.Hp = hp;
    params.AtkValue = {1, 0, ETeamId::Monster};
    params.BornPos = params.CenterPos = position;
    const Entity entity = FactoryHelper::CreateMonster(world, spawn, params);
    world.playBack(world.initEnd);
    return entity;
  }

  // Requests a buff, which is added in the next frame.
  void requestBuff(Entity creature, int buffId, Entity attacker = {}) {
    world.append(GlobalEntity(world), CreateBuffData{creature, buffId, attacker});
  }
  // Adds a permanent modifier immediately. A buff would add the same modifier in the next frame and remove it when it
  // ends.
  void addModifier(Entity creature, BuffData modifier) { world.append(creature, modifier); }

  // Queues a request to create an entity, for example a bullet. It is handled in the next frame.
  template<class R> void sendRequest(R request) { world.append(GlobalEntity(world), std::move(request)); }

  void shoot(Entity shooter, vec3 direction) {
    GunProperties& gun = *world.get<GunProperties>(creature(shooter).EquipGun);
    gun.InShoot = true;
    gun.ShootDirection = direction;
  }

  void hit(Entity victim, float damage, Entity attacker = {}) {
    world.append(victim, DamageBuffer{.DamageFrom = EDamageFrom::Bullet, .Damage = damage, .Attacker = attacker});
  }

  void runFrames(int count = 1) {
    for (int i = 0; i < count; ++i) {
      RunInitialisation(world, frameTime);
      RunSimulation(world);
      clearFrameMemory();
    }
  }
  void runSeconds(float time) { runFrames(int(std::lround(time / frameTime))); }

  template<class T> T& singleton() { return *world.singleton<T>(); }
  template<class T> T& component(Entity entity) { return *world.get<T>(entity); }
  CreatureProperties& creature(Entity entity) { return component<CreatureProperties>(entity); }
  vec3& position(Entity entity) { return component<LocalTransform>(entity).position; }
  template<class T> int count() {
    int number = 0;
    world.each<Present<T>>([&](T&) { ++number; });
    return number;
  }
  // Counts the visual effects that stay until they are removed. Effects whose removal is already requested don't count.
  int lastingEffects() {
    int number = 0;
    world.each<EffectProperties>([&](Entity effect, const EffectProperties& properties) {
      const Parent* const parent = world.get<Parent>(effect);
      const auto* const removals = parent ? world.get<List<DestroyEffectChild>>(parent->entity) : nullptr;
      const bool isRemoved =
          removals && std::any_of(removals->begin(), removals->end(),
                                  [&](const DestroyEffectChild& child) { return child.Uid == properties.Uid; });
      number += !isRemoved && !world.isEnabled<EffectDelayDestroy>(effect);
    });
    return number;
  }

private:
  Entity cache_ = world.create({});
};

} // namespace Combat
