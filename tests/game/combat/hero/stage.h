// A hero at the origin, a foe 5 away and one skill: the smallest battle in which a skill shows what it does.
#pragma once

#include "engine/base/maths.h"
#include "engine/ecs/transform.h"
#include "game/combat/actors/buffs.h"
#include "game/combat/actors/bullets.h"
#include "game/combat/actors/guns.h"
#include "game/combat/hero/hero.h"
#include "game/combat/hero/skills/skill_helper.h"
#include "game/combat/monsters/monsters.h"
#include "game/combat/presentation/views.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/config.h"
#include "game/combat/world/physics_helper.h"
#include "game/combat/world/requests.h"
#include "game/combat/world/schedule.h"
#include "game/combat/world/templates.h"
#include "game/shell/math_helper.h"

#include <gtest/gtest.h>

#include <set>

using namespace Combat;

// The constructor builds the whole battle by hand and runs no frame: first the configuration, then
// the global entity, then the hero with a gun, the foe and the bullets. A test then calls
// giveSkill, runs a few frames and reads the lists of the skill or of the global entity.
struct Stage {
  // Rows of the configuration
  static constexpr int kSkill = 1, kBullet = 7, kGun = 501, kHero = 601, kMonster = 61, kSporeBuff = 1009;
  static constexpr int kMuzzle = 33, kShotSound = 44;
  // The range of 6 lies between the two bullets at 5 and 7. It takes in the foe too, whose
  // distance is the root of 3 * 3 + 4 * 4, which is 5.
  static constexpr float kReload = 2, kViewRange = 6;
  // Frames from the request of a skill to its targets, to its cast, and to what its actions leave behind.
  static constexpr int kToTarget = 2, kToCast = 3, kToAction = 5;

  World world;
  Entity hero, gun, foe, spores, nearBullet, farBullet;
  vec3 foePos{3, 4, 0};

  Stage() {
    // Inside the constructor, this local hides the accessor config(). It is moved into the world
    // below, so its rows have to be added before that.
    CacheProperties config;
    config.PlayerConfig.add({.Id = kHero, .ReactionForce = 5, .ReactionRadius = 6});
    config.MonsterConfig.add({.Id = kMonster, .HpFac = 1, .AtkFac = 1});
    config.BulletConfig.add({.Id = kBullet, .DamageFactor = 10});
    config.GunConfig.add({.Id = kGun,
                          .ViewRange = kViewRange,
                          .MuzzleResourceId = kMuzzle,
                          .FireRate = 4,
                          .BulletId = kBullet,
                          .ClipCount = 10,
                          .ReloadRate = kReload,
                          .ShootSound = {{kShotSound}},
                          .BulletCost = 1});
    for (const EBuffId id : {EBuffId::Curse, EBuffId::Fire, EBuffId::Ice})
      config.BuffConfig.add({.Id = static_cast<int>(id), .BuffType = static_cast<::BuffType>(id)});
    world.put(world.copy({}), std::move(config));
    world.put(MakeGlobalEntity(world), GlobalInitialized{});
    world.drop<GlobalInitTag>(global());
    world.put(global(), GlobalTime{.Time = 0.5f, .TimeFactor = 1});
    world.put(global(), GlobalData{.PlayerProps = {.UseChrId = kHero}});
    world.put(global(), GlobalMonsterPause{});
    world.put(global(), InputProperties{});
    // The fixed seed gives the same random choices in each run.
    world.put(global(), RandomSeeds{Random::seeded(7)});
    world.put(global(), SettingData{});

    // Gun and hero name each other, as Master and EquipGun, so both entities must exist before
    // either is filled in.
    gun = world.copy(templates().Gun);
    hero = world.copy(templates().Player);
    world.put(gun,
              GunProperties{.Id = kGun, .Master = hero, .DefaultBulletId = kBullet, .CurrClip = 10, .MaxClip = 10});
    world.put(hero, LocalPlayerTag{});
    world.put(hero, List<UIUpdateBuffer>{});
    world.put(hero, PlayerProperties{.Id = kHero, .IsLocalPlayer = true, .ViewRange = kViewRange});
    world.put(hero, PlayerAutoShoot{});
    // This has to come before EquipGun is set, because it puts a whole new CreatureProperties, in
    // which the gun would be lost.
    world.put(hero, being(ECreatureType::Character, ETeamId::Player, 5));
    creature(hero).EquipGun = gun;

    foe = world.copy(templates().Monster);
    // MonsterInitTag marks a monster that still awaits its set-up. Without it,
    // MonsterInitialSystem leaves the values below alone.
    world.drop<MonsterInitTag>(foe);
    world.put(foe, LocalTransform{.position = foePos});
    world.put(foe, Body{.round = 0.4f, .layer = PhysicsLayers::Monster});
    world.put(foe, MonsterProperties{.Id = kMonster, .SpawnHp = 100, .BornPos = foePos});
    world.put(foe, being(ECreatureType::Small, ETeamId::Monster, 100));
    // Lowers the 100 hit points from being() to a fifth of the maximum.
    creature(foe).CurHp = 20;
    // The spores exist twice: as a BuffData entry on the foe, and as a buff entity with two layers
    // that is listed in BuffEntities. Both carry kSporeBuff and have to agree.
    world.append(foe, BuffData{.BuffType = ::BuffType::Spore, .BuffId = kSporeBuff, .AddValue = 30});
    spores = world.copy(templates().Buff);
    world.put(spores, BuffProperties{.BuffId = kSporeBuff, .BuffType = ::BuffType::Spore, .Master = foe, .Layer = 2});
    world.append(foe, BuffEntities{spores});

    nearBullet = monsterBullet({5, 0, 0});
    farBullet = monsterBullet({7, 0, 0});
  }

  Entity global() const { return GlobalEntity(world); }
  GlobalTemplates& templates() { return *world.one<GlobalTemplates>(); }
  CacheProperties& config() { return *world.one<CacheProperties>(); }
  // The pointer is dereferenced unchecked, here and in the neighbouring accessors, so the
  // component must already exist.
  CreatureProperties& creature(Entity entity) { return *world.get<CreatureProperties>(entity); }
  template<class T> List<T>& list(Entity entity) { return *world.get<List<T>>(entity); }
  template<class R> List<R>& requests() { return list<R>(global()); }

  // Gives the creature a skill of its own row; what `row` leaves open is: once, at the start, at once, one round.
  void giveSkill(Entity master, SkillConfig row) {
    // The row is a copy, so filling its gaps doesn't change the caller's. A second skill needs an
    // Id of its own, or both rows get 1.
    row.Id = row.Id == 0 ? kSkill : row.Id;
    if (row.CastCount == 0) row.CastCount = 1;
    if (row.Trigger.Method == ESkillTrigger::None) row.Trigger.Method = ESkillTrigger::OnCreate;
    if (row.Cast.Method == ESkillCast::None) row.Cast.Method = ESkillCast::Imminently;
    // AddSkill receives just the id, so the row must be in the configuration first.
    config().SkillConfig.add(row);
    SkillHelper::AddSkill(world, master, row.Id, {.Atk = 1, .Team = creature(master).AtkValue.Team}, {});
    // Plays the commands recorded in frameEnd, so that the request is in place before the first
    // frame that the kTo constants count.
    world.play(world.frameEnd);
  }
  // The creature's newest skill.
  Entity skill(Entity master) { return list<SkillEntities>(master).back().Value; }

  // Initialisation receives the length of the frame and runs before the simulation. At the default
  // length, 30 frames make half a second.
  void frames(int count, float seconds = 1 / 60.0f) {
    for (int i = 0; i < count; ++i) {
      RunInitialisation(world, seconds);
      RunSimulation(world);
    }
  }

private:
  // The one value fills original, current and maximum hit points, so the creature starts unhurt.
  static CreatureProperties being(ECreatureType type, ETeamId team, float hp) {
    return {.Type = type, .AtkValue = {1, 0, team}, .OriginMaxHp = hp, .CurHp = hp, .MaxHp = hp};
  }
  Entity monsterBullet(vec3 position) {
    const Entity bullet = world.copy({});
    world.put(bullet, LocalTransform{.position = position});
    world.put(bullet, MonsterBulletTag{});
    return bullet;
  }
};
