// A battle with as many monsters, bullets and damage numbers as the game ever shows at the same time.
#pragma once

#include "game/combat/actors/bullets.h"
#include "game/combat/world/requests.h"
#include "tests/game/combat/presentation/battle_fixture.h"

namespace Combat {

struct Crowd : BattleFixture {
  static constexpr int kMonsterCount = 1000, kBulletCount = 300, kDamageNumberCount = 100;

  Crowd() : BattleFixture(1, 1e6f) {
    constexpr int rows[] = {101, 102, 103, 105, 107, 108};
    for (int i = 0; i < kMonsterCount; ++i) {
      const vec3 position = ellipsePoint(i) * 0.3f * std::sqrt(static_cast<float>(i) + 9);
      MonsterSpawnParams params{
          .MonsterId = rows[i % 6], .Hp = 1e9f, .AtkValue = {1}, .BornPos = position, .CenterPos = position};
      FactoryHelper::CreateMonster(world, {}, params);
    }
    world.playBack(world.initEnd);
    for (int i = 0; i < 60; ++i) runFrame();
  }

  // Replaces the bullets and damage numbers that have disappeared, then runs a frame.
  void runFrame() {
    for (int i = count<BulletProperties>(); i < kBulletCount; ++i)
      world.append(GlobalEntity(world), BulletCreateBuffer{.BulletId = GunDeploy::GetDeploy(kGun)->BulletId,
                                                           .ShootPos = ellipsePoint(i) * 3.0f,
                                                           .Direction = ellipsePoint(i + 1),
                                                           .ParentCreature = hero,
                                                           .AtkValue = {1, 0, ETeamId::Player}});
    for (int i = count<DamageNumberProperties>(); i < kDamageNumberCount; ++i)
      world.append(GlobalEntity(world),
                   DamageNumberCreateBuffer{
                       .Number = 42, .Position = ellipsePoint(i) * 4.0f, .ToScale = 1, .Color = {1, 1, 0, 1}});
    runFrames(1);
    DataTransfer::ToLobbyEvents.clear();
  }

private:
  // Returns a point on an ellipse with the screen's proportions. Points with consecutive numbers are one golden angle
  // apart, which spreads them evenly.
  static vec3 ellipsePoint(int i) {
    const float angle = static_cast<float>(i) * 2.399963f;
    return {std::cos(angle), 1.6f * std::sin(angle), 0};
  }
};

} // namespace Combat
