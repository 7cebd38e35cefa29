/*
 * Plays short simulated battles with one armed hero and checks when the gun fires, reloads,
 * follows buffs and gets replaced. A test calls arm first, because hero and gun are unset until
 * then. Trigger changes and requests are queued on entities, the arena's frames carry them out,
 * and the results are read from the bullet requests of the global entity and from GunProperties.
 * Time is counted in frames of 1/64 second, so 0.5 seconds are 32 frames.
 */
#include "tests/game/combat/arena.h"

#include "game/combat/actors/buff_helper.h"
#include "game/combat/actors/gun_helper.h"
#include "game/combat/actors/states.h"

#include <gmock/gmock.h>

using namespace Combat;

namespace {

// Base row that the tests copy and change. At four shots a second, the clip of 12 lasts about
// three seconds. A reload takes one second, and it starts by itself after one second without
// shooting.
GunConfig pistol() {
  return {
      .Id = 510, .FireRate = 4, .BulletId = 1, .ClipCount = 12, .ReloadRate = 1, .AutoReloadWait = 1, .BulletCost = 1};
}

struct Guns : testing::Test {
  Arena arena;
  // The id in gun is taken once, in arm. After a ChangeGun event it can name an entity that is
  // gone, so tests that swap guns read EquipGun again.
  Entity hero, gun;

  // Gives the hero a gun. Removes automatic aim, because the tests pull the trigger themselves.
  void arm(const GunConfig& config) {
    // The rows go into the tables before the hero is created, since addHero gets nothing but the
    // gun's id. Bullet 2 is there for the fire modes that switch to another bullet.
    arena.config().BulletConfig.add({.Id = 1, .Scale = 1, .Dist = 2, .Velocity = 10});
    arena.config().BulletConfig.add({.Id = 2, .Scale = 1, .Dist = 2, .Velocity = 10});
    arena.config().GunConfig.add(config);
    hero = arena.addHero(vec3(0), config.Id);
    arena.world.drop<PlayerAutoShoot>(hero);
    gun = arena.creature(hero).EquipGun;
    arena.runFrames(2);
  }
  void setTrigger(bool isPulled) {
    // The trigger state is kept in three places that have to agree: InShoot of the creature, the
    // start or stop tag of the gun, and a Sync event with the current time and a direction along
    // +x.
    arena.creature(hero).InShoot = isPulled;
    if (isPulled) arena.world.setEnabled<GunStartShootTag>(gun, true);
    else arena.world.setEnabled<GunStopShootTag>(gun, true);
    arena.world.append(gun, GunEvents{.Type = EGunEvent::Sync,
                                      .Param1 = arena.singleton<GlobalTime>().Time,
                                      .InShoot = isPulled,
                                      .Dir = {1, 0, 0}});
  }
  // Runs the battle for some seconds and returns the ids of the bullets that were fired meanwhile.
  std::vector<int> firedWithin(float seconds) {
    std::vector<int> ids;
    // A started frame counts in full: 0.6 seconds are 38.4 frames, so 39 are run. The requests are
    // collected after every single frame, because the next frame handles them.
    for (int i = 0; i < seconds / arena.frameTime; ++i) {
      arena.runFrames();
      for (const BulletCreateBuffer& shot : arena.component<List<BulletCreateBuffer>>(GlobalEntity(arena.world)))
        ids.push_back(shot.BulletId);
    }
    return ids;
  }
  GunProperties& gunState() { return arena.component<GunProperties>(gun); }
  void addBuff(BuffConfig config) {
    // If several rows share an id, the first one counts, so buffs within one test need different
    // ids.
    arena.config().BuffConfig.add(config);
    arena.sendRequest(CreateBuffData{hero, config.Id, hero});
    arena.runFrames(4);
  }
  void removeBuff(int id) {
    BuffHelper::RemoveBuffById(arena.world, id, hero);
    arena.runFrames(4);
  }
};

TEST_F(Guns, EmptyClipStartsReload) {
  GunConfig config = pistol();
  config.FireRate = 8;
  config.ClipCount = 4;
  arm(config);
  setTrigger(true);
  // Four shots at eight per second take about half a second, so the reload of one second begins
  // inside this window. The next 0.5 seconds lie fully within the reload, and the last window
  // contains its end.
  EXPECT_EQ(firedWithin(0.75f).size(), 4u);
  EXPECT_TRUE(gunState().InReload);
  EXPECT_EQ(firedWithin(0.5f).size(), 0u);
  EXPECT_GT(firedWithin(1).size(), 0u);
}

TEST_F(Guns, MonsterPauseStopsOnlyMonsterGuns) {
  arm(pistol());
  // The pause lasts 9 seconds, far longer than the two windows of 0.5 seconds, so it cannot run
  // out during the test.
  arena.singleton<GlobalMonsterPause>() = {.InMonsterPause = true, .ContTime = 9};
  setTrigger(true);
  EXPECT_GT(firedWithin(0.5f).size(), 0u) << "the pause does not stop the hero's gun";
  // The gun counts as a monster's gun as soon as its owner's attack value belongs to the monster
  // team.
  arena.creature(hero).AtkValue.Team = ETeamId::Monster;
  const float before = gunState().NextShootTime;
  EXPECT_EQ(firedWithin(0.5f).size(), 0u);
  EXPECT_EQ(gunState().NextShootTime, before) << "the cool-down does not run either";
}

// The buff FirstBlood makes the first shot of a full clip pierce. It also works for bullets with a PenetratingCount of
// -1, which ignore all other piercing buffs.
TEST_F(Guns, FirstBloodMakesFirstShotPierce) {
  GunConfig config = pistol();
  config.BulletId = 3;
  // With a speed of 1 and a range of 2, a bullet flies for about two seconds. The first two shots
  // are therefore still in flight when they are inspected after half a second.
  arena.config().BulletConfig.add({.Id = 3, .Scale = 1, .Dist = 2, .Velocity = 1, .PenetratingCount = -1});
  arm(config);
  arena.addModifier(hero, {.BuffType = ::BuffType::FirstBlood, .AddFactor = 1});
  arena.addModifier(hero, {.BuffType = ::BuffType::BulletPenetratingCount, .AddValue = 5});
  setTrigger(true);
  firedWithin(0.5f);
  std::vector<int> pierced;
  arena.world.each<BulletRunningData>(
      [&](BulletRunningData& flight) { pierced.push_back(flight.MaxPenetratingCount); });
  ASSERT_GE(pierced.size(), 2u);
  // This relies on each visiting the earlier bullet first. The second bullet keeps its -1,
  // although the other modifier would add 5.
  EXPECT_GE(pierced[0], 98);
  EXPECT_EQ(pierced[1], -1);
}

TEST_F(Guns, ShootingAgainCancelsAutomaticReload) {
  arm(pistol());
  setTrigger(true);
  firedWithin(0.6f);
  setTrigger(false);
  arena.runFrames();
  const int remainingBullets = gunState().CurrClip;
  EXPECT_LT(remainingBullets, 12);
  // The reload starts after one second of waiting and needs another second, so 1.5 seconds end in
  // the middle of it.
  arena.runSeconds(1.5f);
  EXPECT_TRUE(gunState().InReload);
  setTrigger(true);
  arena.runFrames(2);
  EXPECT_FALSE(gunState().InReload);
  // The cancelled reload has added no bullets, and the new shot has already taken one.
  EXPECT_EQ(gunState().CurrClip, remainingBullets - 1);
}

TEST_F(Guns, ChangeBulletModeReplacesEveryThirdShot) {
  GunConfig config = pistol();
  config.FireMode = EFireMode::ChangeBullet;
  config.FireModeParam1 = 3;
  // FireModeParam1 is the length of the cycle and FireModeParam2 the bullet that ends it. Seven
  // shots stay below the clip of 12, so no reload interrupts the sequence.
  config.FireModeParam2 = 2;
  config.FireRate = 16;
  arm(config);
  setTrigger(true);
  EXPECT_THAT(firedWithin(0.5f), testing::ElementsAre(1, 1, 2, 1, 1, 2, 1));
}

TEST_F(Guns, ChargeModeChargesBetweenShots) {
  GunConfig config = pistol();
  config.FireMode = EFireMode::Charge;
  config.FireModeParam1 = 2;
  config.FireModeParam2 = 0.5f;
  arm(config);
  setTrigger(true);
  // The bullets have id 2, from FireModeParam1, and not the BulletId of 1. Afterwards the charge
  // time of 0.5 seconds sets the pace: two shots in a second instead of four.
  EXPECT_THAT(firedWithin(0.25f), testing::ElementsAre(2)); // the first shot of a gun needs no charge
  EXPECT_THAT(firedWithin(1), testing::ElementsAre(2, 2));
  gunState().CurrClip = 0;
  arena.runFrames();
  auto& sounds = arena.component<List<PlaySoundBuffer>>(GlobalEntity(arena.world));
  // Drops the sounds queued so far, so that only those of the next 16 frames count. These are 0.25
  // seconds, well within the reload.
  sounds.clear();
  // Pulls the trigger during the reload. No charging sound may play then.
  arena.world.setEnabled<GunStartShootTag>(gun, true);
  arena.runFrames(16);
  EXPECT_TRUE(gunState().InReload && sounds.empty());
}

TEST_F(Guns, BuffsChangeFireRateAndReloadTime) {
  arm(pistol());
  const GunConfig config = pistol();
  const auto reloadTime = [&] { return GunHelper::CalcReloadTime(arena.world, config, gunState(), hero); };
  // With a CheckInt1 of 1, the buff only works while the hero moves.
  arena.world.append(hero, BuffData{.BuffType = ::BuffType::ShootRate, .AddFactor = 1, .CheckInt1 = 1});
  EXPECT_FLOAT_EQ(GunHelper::CalcFireRate(arena.world, 2, hero), 2);
  arena.creature(hero).InMove = true;
  // The factor is added to 1: 2 * (1 + 1) = 4.
  EXPECT_FLOAT_EQ(GunHelper::CalcFireRate(arena.world, 2, hero), 4);

  arena.world.append(hero, BuffData{.BuffType = ::BuffType::ReloadSpeed, .AddFactor = 1});
  // A speed bonus divides the time: 1 / (1 + 1) = 0.5. The ReloadTime buff is then added and not
  // multiplied, which gives 0.5 + 0.25 = 0.75 instead of 0.625. ForceReloadTime replaces the whole
  // result.
  EXPECT_FLOAT_EQ(reloadTime(), 0.5f);
  arena.world.append(hero, BuffData{.BuffType = ::BuffType::ReloadTime, .AddFactor = 0.25f});
  EXPECT_FLOAT_EQ(reloadTime(), 0.75f);
  arena.world.append(hero, BuffData{.BuffType = ::BuffType::ForceReloadTime, .FloatParam = 0.3f});
  EXPECT_FLOAT_EQ(reloadTime(), 0.3f);
}

// When a buff that changes the size of the clip ends, the size has to be computed again from the remaining buffs.
TEST_F(Guns, ClipCapacityReturnsWhenBuffsEnd) {
  arm(pistol());
  addBuff({.Id = 1, .BuffType = ::BuffType::ClipCount, .Param1 = -20});
  // 12 - 20 would be -8, but the size does not drop below 1. The next buff adds its 5 to this 1,
  // which gives 6. Once the first buff is gone, the size is 12 + 5 = 17.
  EXPECT_EQ(gunState().MaxClip, 1);
  addBuff({.Id = 2, .BuffType = ::BuffType::ClipCount, .Param1 = 5});
  EXPECT_EQ(gunState().MaxClip, 6);
  removeBuff(1);
  EXPECT_EQ(gunState().MaxClip, 17);
  addBuff({.Id = 3, .BuffType = ::BuffType::ForceSetClipCount, .Param1 = 3});
  EXPECT_EQ(gunState().MaxClip, 3);
  removeBuff(3);
  EXPECT_EQ(gunState().MaxClip, 17);
  removeBuff(2);
  EXPECT_EQ(gunState().MaxClip, 12);
}

TEST_F(Guns, UnknownGunIdKeepsCurrentGun) {
  arm(pistol());
  GunConfig other = pistol();
  other.Id = 511;
  arena.config().GunConfig.add(other);
  const auto changeGun = [&](float id) {
    arena.world.append(hero, CreatureEvents{.Type = ECreatureEvent::ChangeGun, .Param1 = id, .Param2 = 1});
    arena.runFrames(4);
    return arena.world.get<GunProperties>(arena.creature(hero).EquipGun);
  };
  // The lambda returns null if the equipped entity has no GunProperties, so this stops the test
  // before the pointer is used.
  ASSERT_NE(changeGun(999), nullptr);
  EXPECT_EQ(changeGun(999)->Id, 510);
  EXPECT_EQ(changeGun(511)->Id, 511);
  EXPECT_EQ(arena.count<GunProperties>(), 1);
}

// The skill empties the clip at a forced fire rate and shows an effect on the hero. Both have to end if the hero dies.
TEST_F(Guns, DeathEndsFiringInAllDirections) {
  arm(pistol());
  arena.config().ResourceConfig.add({7});
  const int before = arena.lastingEffects();
  arena.world.put(hero, SkillAutoShootAllBullet{.FireRate = 10, .RandomForward = true, .EffectId = 7});
  // Nobody pulls the trigger here, so the shots come from the skill alone. At ten shots a second,
  // the clip of 12 outlasts this half second, and the skill is still active when the hero dies.
  EXPECT_GE(firedWithin(0.5f).size(), 3u);
  EXPECT_GT(gunState().ForceShootRate, 0);
  EXPECT_EQ(arena.lastingEffects(), before + 1);
  arena.creature(hero).InDead = true;
  arena.runFrames(4);
  EXPECT_FLOAT_EQ(gunState().ForceShootRate, 0);
  EXPECT_EQ(arena.lastingEffects(), before);
}

TEST_F(Guns, LastOfSeveralGunChangesWins) {
  arm(pistol());
  for (const int id : {511, 512}) {
    GunConfig other = pistol();
    other.Id = id;
    arena.config().GunConfig.add(other);
    // Both events are queued before a frame runs, so they are handled together. Neither the first
    // gun nor gun 511 may remain as an entity.
    arena.world.append(hero, CreatureEvents{.Type = ECreatureEvent::ChangeGun, .Param1 = static_cast<float>(id)});
  }
  arena.runFrames(4);
  EXPECT_EQ(arena.count<GunProperties>(), 1);
  EXPECT_EQ(arena.component<GunProperties>(arena.creature(hero).EquipGun).Id, 512);
}

// The old gun requests its muzzle flame in the same frame in which it is replaced. The flame must not stay behind.
TEST_F(Guns, ChangingGunsRemovesMuzzleFlame) {
  GunConfig config = pistol();
  config.MuzzleResourceId = Arena::kResource;
  config.MuzzleLoop = true;
  arm(config);
  const int before = arena.lastingEffects();
  setTrigger(true);
  // The trigger and the change are queued without a frame between them. The new gun has the same
  // id as the old one, which is still a change of guns.
  arena.world.append(hero, CreatureEvents{.Type = ECreatureEvent::ChangeGun, .Param1 = 510});
  arena.runFrames(4);
  EXPECT_EQ(arena.lastingEffects(), before);
}

} // namespace
