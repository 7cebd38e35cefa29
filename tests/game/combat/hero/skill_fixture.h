// Fixture for tests of skills: the arena with a hero at the origin and an enemy 5 units away.
#pragma once

#include "engine/base/maths.h"
#include "game/combat/actors/bullets.h"
#include "game/combat/hero/skills/skill_helper.h"
#include "game/combat/presentation/views.h"
#include "game/combat/world/physics_helper.h"
#include "game/shell/math_helper.h"
#include "tests/game/combat/arena.h"

#include <gtest/gtest.h>

#include <set>

using namespace Combat;

struct SkillFixture : Arena {
  static constexpr int kSkill = 1, kLoudGun = 502, kMuzzle = 33, kShotSound = 44, kSporeBuff = int(::BuffType::Spore);
  static constexpr float kReload = 2, kViewRange = 6;
  // Number of frames from the request of a skill until it has chosen its targets, until it is cast, and until its
  // actions have run.
  static constexpr int kToTarget = 2, kToCast = 3, kToAction = 5;

  // The two bullets belong to monsters: one is inside the hero's view range, one is outside.
  Entity hero, gun, enemy, sporeBuff, nearBullet, farBullet;
  const vec3 enemyPos{3, 4, 0};

  SkillFixture() {
    config().PlayerConfig = {};
    config().PlayerConfig.add({.Id = kHero, .ReactionForce = 5, .ReactionRadius = 6});
    config().GunConfig.add({.Id = kLoudGun,
                            .ViewRange = kViewRange,
                            .MuzzleResourceId = kMuzzle,
                            .FireRate = 4,
                            .BulletId = kBullet,
                            .ClipCount = 10,
                            .ReloadRate = kReload,
                            .ShootSound = {{kShotSound}},
                            .BulletCost = 1});
    hero = Arena::addHero({}, kLoudGun, 5);
    gun = creature(hero).EquipGun;
    enemy = addMonster(enemyPos);
    creature(enemy).CurHp = 20;
    addModifier(enemy, {.BuffType = ::BuffType::Spore, .BuffId = kSporeBuff, .AddValue = 30});
    sporeBuff = world.create(world.singleton<GlobalTemplates>()->Buff);
    world.put(sporeBuff,
              BuffProperties{.BuffId = kSporeBuff, .BuffType = ::BuffType::Spore, .Master = enemy, .Layer = 2});
    world.append(enemy, BuffEntities{sporeBuff});
    nearBullet = monsterBullet({5, 0, 0});
    farBullet = monsterBullet({7, 0, 0});
    runFrames(3); // until all entities are initialised
    world.singleton<GlobalTime>()->Time = 0.5f;
    for (const Entity each : {hero, enemy}) list<HybridEvent>(each).clear();
    list<UIUpdateBuffer>(hero).clear();
  }

  Entity global() const { return GlobalEntity(world); }
  template<class T> List<T>& list(Entity entity) { return *world.get<List<T>>(entity); }
  template<class R> List<R>& requests() { return list<R>(global()); }

  // Adds a skill with the given table row to the creature. By default it fires once when it is created, casts
  // immediately, and runs one round.
  void giveSkill(Entity master, SkillConfig row) {
    row.Id = row.Id == 0 ? kSkill : row.Id;
    if (row.CastCount == 0) row.CastCount = 1;
    if (row.Trigger.Method == ESkillTrigger::None) row.Trigger.Method = ESkillTrigger::OnCreate;
    if (row.Cast.Method == ESkillCast::None) row.Cast.Method = ESkillCast::Imminently;
    config().SkillConfig.add(row);
    SkillHelper::AddSkill(world, master, row.Id, {.Atk = 1, .Team = creature(master).AtkValue.Team}, {});
    world.playBack(world.frameEnd);
  }
  // Returns the creature's newest skill.
  Entity newestSkill(Entity master) { return list<SkillEntities>(master).back().Value; }

private:
  Entity monsterBullet(vec3 position) {
    const Entity bullet = world.create({});
    world.put(bullet, LocalTransform{.position = position});
    world.put(bullet, MonsterBulletTag{});
    return bullet;
  }
};
