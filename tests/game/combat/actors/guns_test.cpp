#include "tests/game/combat/arena.h"

#include "game/combat/actors/buff_helper.h"
#include "game/combat/actors/gun_helper.h"
#include "game/combat/actors/states.h"

#include <gmock/gmock.h>

using namespace Combat;

namespace {

GunConfig pistol() {
  return {
      .Id = 510, .FireRate = 4, .BulletId = 1, .ClipCount = 12, .ReloadRate = 1, .AutoReloadWait = 1, .BulletCost = 1};
}

struct Guns : testing::Test {
  Arena arena;
  Entity hero, gun;

  // Gives the hero a gun. Automatic aim is removed, because the tests control the shooting.
  void arm(const GunConfig& config) {
    arena.config().BulletConfig.add({.Id = 1, .Scale = 1, .Dist = 2, .Velocity = 10});
    arena.config().BulletConfig.add({.Id = 2, .Scale = 1, .Dist = 2, .Velocity = 10});
    arena.config().GunConfig.add(config);
    hero = arena.hero(vec3(0), config.Id);
    arena.world.drop<PlayerAutoShoot>(hero);
    gun = arena.creature(hero).EquipGun;
    arena.frames(2);
  }
  void hold(bool trigger) {
    arena.creature(hero).InShoot = trigger;
    if (trigger) arena.world.setEnabled<GunStartShootTag>(gun, true);
    else arena.world.setEnabled<GunStopShootTag>(gun, true);
    arena.world.append(gun, GunEvents{.Type = EGunEvent::Sync,
                                      .Param1 = arena.singleton<GlobalTime>().Time,
                                      .InShoot = trigger,
                                      .Dir = {1, 0, 0}});
  }
  // Returns the ids of the bullets fired in the given seconds.
  std::vector<int> fired(float seconds) {
    std::vector<int> ids;
    for (int i = 0; i < seconds / arena.frameTime; ++i) {
      arena.frames();
      for (const BulletCreateBuffer& shot : arena.component<List<BulletCreateBuffer>>(GlobalEntity(arena.world)))
        ids.push_back(shot.BulletId);
    }
    return ids;
  }
  GunProperties& state() { return arena.component<GunProperties>(gun); }
  void buff(BuffConfig config) {
    arena.config().BuffConfig.add(config);
    arena.sendRequest(CreateBuffData{hero, config.Id, hero});
    arena.frames(4);
  }
  void unbuff(int id) {
    BuffHelper::RemoveBuffById(arena.world, id, hero);
    arena.frames(4);
  }
};

TEST_F(Guns, EmptyClipStartsReload) {
  GunConfig config = pistol();
  config.FireRate = 8;
  config.ClipCount = 4;
  arm(config);
  hold(true);
  EXPECT_EQ(fired(0.75f).size(), 4u);
  EXPECT_TRUE(state().InReload);
  EXPECT_EQ(fired(0.5f).size(), 0u);
  EXPECT_GT(fired(1).size(), 0u);
}

TEST_F(Guns, MonsterPauseStopsOnlyMonsterGuns) {
  arm(pistol());
  arena.singleton<GlobalMonsterPause>() = {.InMonsterPause = true, .ContTime = 9};
  hold(true);
  EXPECT_GT(fired(0.5f).size(), 0u) << "the pause does not stop the hero's gun";
  arena.creature(hero).AtkValue.Team = ETeamId::Monster;
  const float before = state().NextShootTime;
  EXPECT_EQ(fired(0.5f).size(), 0u);
  EXPECT_EQ(state().NextShootTime, before) << "the cool-down does not run either";
}

// With FirstBlood, the first shot of a full clip pierces, even if a PenetratingCount of -1 excludes other buffs.
TEST_F(Guns, FirstBloodMakesFirstShotPierce) {
  GunConfig config = pistol();
  config.BulletId = 3;
  arena.config().BulletConfig.add({.Id = 3, .Scale = 1, .Dist = 2, .Velocity = 1, .PenetratingCount = -1});
  arm(config);
  arena.addModifier(hero, {.BuffType = ::BuffType::FirstBlood, .AddFactor = 1});
  arena.addModifier(hero, {.BuffType = ::BuffType::BulletPenetratingCount, .AddValue = 5});
  hold(true);
  fired(0.5f);
  std::vector<int> pierced;
  arena.world.each<BulletRunningData>(
      [&](BulletRunningData& flight) { pierced.push_back(flight.MaxPenetratingCount); });
  ASSERT_GE(pierced.size(), 2u);
  EXPECT_GE(pierced[0], 98);
  EXPECT_EQ(pierced[1], -1);
}

TEST_F(Guns, ShootingAgainCancelsAutomaticReload) {
  arm(pistol());
  hold(true);
  fired(0.6f);
  hold(false);
  arena.frames();
  const int left = state().CurrClip;
  EXPECT_LT(left, 12);
  arena.seconds(1.5f);
  EXPECT_TRUE(state().InReload);
  hold(true);
  arena.frames(2);
  EXPECT_FALSE(state().InReload);
  EXPECT_EQ(state().CurrClip, left - 1);
}

TEST_F(Guns, ChangeBulletModeReplacesEveryThirdShot) {
  GunConfig config = pistol();
  config.FireMode = EFireMode::ChangeBullet;
  config.FireModeParam1 = 3;
  config.FireModeParam2 = 2;
  config.FireRate = 16;
  arm(config);
  hold(true);
  EXPECT_THAT(fired(0.5f), testing::ElementsAre(1, 1, 2, 1, 1, 2, 1));
}

TEST_F(Guns, ChargeModeChargesBetweenShots) {
  GunConfig config = pistol();
  config.FireMode = EFireMode::Charge;
  config.FireModeParam1 = 2;
  config.FireModeParam2 = 0.5f;
  arm(config);
  hold(true);
  EXPECT_THAT(fired(0.25f), testing::ElementsAre(2)); // the first shot of a gun needs no charge
  EXPECT_THAT(fired(1), testing::ElementsAre(2, 2));
  state().CurrClip = 0;
  arena.frames();
  auto& sounds = arena.component<List<PlaySoundBuffer>>(GlobalEntity(arena.world));
  sounds.clear();
  arena.world.setEnabled<GunStartShootTag>(gun, true); // shooting starts again
  arena.frames(16);
  EXPECT_TRUE(state().InReload && sounds.empty());
}

TEST_F(Guns, BuffsChangeFireRateAndReloadTime) {
  arm(pistol());
  const GunConfig config = pistol();
  const auto reload = [&] { return GunHelper::CalcReloadTime(arena.world, config, state(), hero); };
  // CheckInt1 = 1: only while moving.
  arena.world.append(hero, BuffData{.BuffType = ::BuffType::ShootRate, .AddFactor = 1, .CheckInt1 = 1});
  EXPECT_FLOAT_EQ(GunHelper::CalcFireRate(arena.world, 2, hero), 2);
  arena.creature(hero).InMove = true;
  EXPECT_FLOAT_EQ(GunHelper::CalcFireRate(arena.world, 2, hero), 4);

  arena.world.append(hero, BuffData{.BuffType = ::BuffType::ReloadSpeed, .AddFactor = 1});
  EXPECT_FLOAT_EQ(reload(), 0.5f);
  arena.world.append(hero, BuffData{.BuffType = ::BuffType::ReloadTime, .AddFactor = 0.25f});
  EXPECT_FLOAT_EQ(reload(), 0.75f);
  arena.world.append(hero, BuffData{.BuffType = ::BuffType::ForceReloadTime, .FloatParam = 0.3f});
  EXPECT_FLOAT_EQ(reload(), 0.3f);
}

// When a buff that changes the clip ends, the capacity has to follow from the remaining buffs.
TEST_F(Guns, ClipCapacityReturnsWhenBuffsEnd) {
  arm(pistol());
  buff({.Id = 1, .BuffType = ::BuffType::ClipCount, .Param1 = -20});
  EXPECT_EQ(state().MaxClip, 1);
  buff({.Id = 2, .BuffType = ::BuffType::ClipCount, .Param1 = 5});
  EXPECT_EQ(state().MaxClip, 6);
  unbuff(1);
  EXPECT_EQ(state().MaxClip, 17);
  buff({.Id = 3, .BuffType = ::BuffType::ForceSetClipCount, .Param1 = 3});
  EXPECT_EQ(state().MaxClip, 3);
  unbuff(3);
  EXPECT_EQ(state().MaxClip, 17);
  unbuff(2);
  EXPECT_EQ(state().MaxClip, 12);
}

TEST_F(Guns, UnknownGunIdKeepsCurrentGun) {
  arm(pistol());
  GunConfig other = pistol();
  other.Id = 511;
  arena.config().GunConfig.add(other);
  const auto take = [&](float id) {
    arena.world.append(hero, CreatureEvents{.Type = ECreatureEvent::ChangeGun, .Param1 = id, .Param2 = 1});
    arena.frames(4);
    return arena.world.get<GunProperties>(arena.creature(hero).EquipGun);
  };
  ASSERT_NE(take(999), nullptr);
  EXPECT_EQ(take(999)->Id, 510);
  EXPECT_EQ(take(511)->Id, 511);
  EXPECT_EQ(arena.count<GunProperties>(), 1);
}

// If the hero dies while emptying the clip, the forced fire rate and the effect on the hero have to end.
TEST_F(Guns, DeathEndsFiringInAllDirections) {
  arm(pistol());
  arena.config().ResourceConfig.add({7});
  const int before = arena.lastingEffects();
  arena.world.put(hero, SkillAutoShootAllBullet{.FireRate = 10, .RandomForward = true, .EffectId = 7});
  EXPECT_GE(fired(0.5f).size(), 3u);
  EXPECT_GT(state().ForceShootRate, 0);
  EXPECT_EQ(arena.lastingEffects(), before + 1);
  arena.creature(hero).InDead = true;
  arena.frames(4);
  EXPECT_FLOAT_EQ(state().ForceShootRate, 0);
  EXPECT_EQ(arena.lastingEffects(), before);
}

TEST_F(Guns, LastOfSeveralGunChangesWins) {
  arm(pistol());
  for (const int id : {511, 512}) {
    GunConfig other = pistol();
    other.Id = id;
    arena.config().GunConfig.add(other);
    arena.world.append(hero, CreatureEvents{.Type = ECreatureEvent::ChangeGun, .Param1 = static_cast<float>(id)});
  }
  arena.frames(4);
  EXPECT_EQ(arena.count<GunProperties>(), 1);
  EXPECT_EQ(arena.component<GunProperties>(arena.creature(hero).EquipGun).Id, 512);
}

// The muzzle flame is requested in the frame in which the gun is replaced.
TEST_F(Guns, ChangingGunsRemovesMuzzleFlame) {
  GunConfig config = pistol();
  config.MuzzleResourceId = Arena::kResource;
  config.MuzzleLoop = true;
  arm(config);
  const int before = arena.lastingEffects();
  hold(true);
  arena.world.append(hero, CreatureEvents{.Type = ECreatureEvent::ChangeGun, .Param1 = 510});
  arena.frames(4);
  EXPECT_EQ(arena.lastingEffects(), before);
}

} // namespace
