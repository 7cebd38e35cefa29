// Computes the hero's stats for the battle UI. The battle itself does not use them.
#include "engine/base/maths.h"
#include "game/combat/actors/buff_helper.h"
#include "game/combat/actors/buff_types.h"
#include "game/combat/actors/gun_helper.h"
#include "game/combat/hero/hero_systems.h"
#include "game/combat/monsters/monsters.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/cache_helper.h"
#include "game/combat/world/creature_helper.h"
#include "game/combat/world/damage_helper.h"

#include <algorithm>

namespace Combat {
namespace {

// Turns the hero's attributes, buffs and config rows into the numbers that the UI shows.
// PlayerAttrCacheSystem wraps each hero in a StatContext; fill then writes the single stats, and
// fillSummonStats writes one damage value for each type of summon. Gun, element and range damage
// share their last steps: relative bonus, weakening, rounding. PlayerDpsCalcSystem works apart
// from this and moves the local hero's list of new damage into the running total.
constexpr float kCritDamage = 2; // damage factor of critical hits, before buffs
// Values of CheckInt1 in the buffs Crit and CritDamage: 1 for hits of bullets, 2 for hits of summons.
constexpr int kBulletCrit = 1, kSummonCrit = 2;

// Summon 404 attacks with bullet 20, but its Monster row does not name this bullet.
constexpr int kSummonWithBullet = 404, kSummonBullet = 20;

// Bundles what the helpers below need for one hero. It holds references, so it must not outlive
// the callback in PlayerAttrCacheSystem that builds it.
struct StatContext {
  World& world;
  Entity hero;
  const PlayerProperties& player;
  const CreatureProperties& creature;

  BuffResult sum(BuffType type, const BuffFilter& filter = {}) const {
    return BuffHelper::GetBuffResult(world, hero, type, filter);
  }
  // Gives only the relative part of the buff result. Use sum where AddValue counts too, as for the
  // duration of Ice.
  float factor(BuffType type, const BuffFilter& filter = {}) const { return sum(type, filter).AddFactor; }
  // The negative factor makes CalcFactor divide, in line with the note at Weak: damage 30 with
  // Weak 0.5 gives 30 / 1.5 = 20.
  float weakened(float damage) const { return player.Weak > 0 ? BuffHelper::CalcFactor(damage, -player.Weak) : damage; }
};

// Adds one half so that dropping the fraction rounds to the nearest whole number: 12.6 becomes
// 13.1, then 13. This holds for values from 0 up.
float rounded(float x) { return static_cast<float>(toInt(x + 0.5f)); }

// Goes from the gun's row to the row of its bullet. The result is null if either row is missing,
// so callers must test it.
const BulletConfig* bulletOfGun(const StatContext& s, int gunId) {
  const GunConfig* gun = CacheHelper::GetGunConfig(s.world, gunId);
  return gun ? CacheHelper::GetBulletConfig(s.world, gun->BulletId) : nullptr;
}

float gunDamage(const StatContext& s, const GunProperties* gun, float summonBonus) {
  const BulletConfig* bullet = gun ? bulletOfGun(s, gun->Id) : nullptr;
  float factor = s.player.BulletFactor + s.player.DamageFactor;
  // The bullet's DamageWith can bring in one more bonus, so attributes for areas, elements or
  // summons may also raise the gun's damage.
  if (bullet) switch (bullet->DamageWith) {
    case EDamageWith::Range: factor += s.player.RangeFactor; break;
    case EDamageWith::Element: factor += s.player.ElementFactor; break;
    case EDamageWith::Summon: factor += s.player.SummonFactor; break;
    case EDamageWith::None: break;
    }
  const float damage = summonBonus + (gun ? DamageHelper::GetGunDamage(s.world, s.hero, {}) : 0);
  return rounded(s.weakened(BuffHelper::CalcFactor(damage, factor)));
}

float typeDamage(const StatContext& s, EDamageType type, float atk, float factor, float summonBonus) {
  const DamageBonus bonus = DamageHelper::CalcDamageBuff(s.world, type, EDamageFrom::None, 0, s.hero, {});
  const float damage = summonBonus + BuffHelper::CalcFactor(atk + bonus.AddValue, bonus.AddFactor);
  return rounded(s.weakened(BuffHelper::CalcFactor(damage, factor + s.player.DamageFactor)));
}

// Returns the damage of one tick of a status that the hero applies.
float tickDamage(const StatContext& s, const BuffConfig& buff) {
  const Status status = paramsOf<Status>(buff);
  // Describes the tick as a hit by the hero with the attack value fixed at 1, so that the status's
  // own Calc and Factor shape the result.
  const Attack attack{.DamageType = buff.DamageType,
                      .From = EDamageFrom::Buff,
                      .FromParam = static_cast<int>(buff.BuffType),
                      .Attacker = s.hero,
                      .Calc = status.Calc,
                      .Factor = status.Factor,
                      .AtkValue = {.Atk = 1, .Crit = 0, .Team = s.creature.AtkValue.Team},
                      .IgnoreCrit = true}; // gives a stable result and leaves the battle's random sequence unchanged
  return BuffHelper::CalcFactor(DamageHelper::CalcDamage(s.world, s.hero, attack).Damage,
                                s.factor(BuffType::AttackerDotDamage, {.checkInt = buff.Id}));
}

void fillStatusStats(const StatContext& s, PlayerAttrCache& stats) {
  const auto row = [&](EBuffId id) { return CacheHelper::GetBuffConfig(s.world, static_cast<int>(id)); };
  // If the row of a status is missing, its stats stay as they were.
  if (const BuffConfig* fire = row(EBuffId::Fire)) {
    stats.FireDamage = tickDamage(s, *fire);
    // The filter takes the row id of the buff here, but the buff type in the lookup for Ice below.
    // The two are not interchangeable.
    stats.FireInterval = BuffHelper::CalcFactor(paramsOf<Status>(*fire).Interval,
                                                s.factor(BuffType::AttackerDotInterval, {.checkInt = fire->Id}));
  }
  if (const BuffConfig* curse = row(EBuffId::Curse)) stats.CurseDamage = tickDamage(s, *curse);
  if (const BuffConfig* ice = row(EBuffId::Ice)) {
    const BuffResult durationBonus = s.sum(BuffType::AttackerBuffTime, {.checkInt = static_cast<int>(ice->BuffType)});
    stats.IceTime = BuffHelper::CalcFactor(ice->Duration + durationBonus.AddValue, durationBonus.AddFactor);
  }
}

int summonDamage(const StatContext& s, Entity summon, int monsterId) {
  Attack attack{.Attacker = summon, .IgnoreCrit = true};
  // Starts from 1 raised by the SummonCount bonus, then multiplies by AtkFac: a bonus of 0.5 and
  // AtkFac 4 give 1.5 * 4 = 6.
  attack.AtkValue = {.Atk = BuffHelper::CalcFactor(1, s.factor(BuffType::SummonCount)), .Team = ETeamId::Player};
  const MonsterConfig* monster = CacheHelper::GetMonsterConfig(s.world, monsterId);
  const BulletConfig* bullet = nullptr;
  if (monster) {
    attack.AtkValue.Atk *= monster->AtkFac;
    // AttackParam1 is read as a gun id in the mode Shoot only.
    if (monster->Attack.AttackMode == EMonsterAttackMode::Shoot)
      bullet = bulletOfGun(s, toInt(monster->Attack.AttackParam1));
  }
  if (!bullet && monster && monsterId == kSummonWithBullet) {
    bullet = CacheHelper::GetBulletConfig(s.world, kSummonBullet);
    // Set here as well, so that the source counts as a bullet even if the bullet's row is missing
    // and the block below is skipped.
    attack.From = EDamageFrom::Bullet;
  }
  if (bullet) {
    attack.DamageType = bullet->DamageClass;
    attack.From = EDamageFrom::Bullet;
    attack.FromParam = bullet->Id;
    attack.Calc = bullet->DamageCalc;
    attack.Factor = bullet->DamageFactor;
  }
  return toInt(DamageHelper::CalcDamage(s.world, {}, attack).Damage + 0.5f);
}

void fillSummonStats(const StatContext& s, List<PlayerSummonAttrCache>& stats) {
  const auto* summons = s.world.get<List<SummonEntities>>(s.hero);
  if (!summons) return;
  // The list is rebuilt with one entry for each type, taken from the first summon of that type:
  // summons with the ids 7, 7 and 9 give two entries.
  stats.clear();
  for (const auto& [summon] : *summons) {
    const auto* monster = s.world.get<MonsterProperties>(summon);
    const auto isListed = [&](const PlayerSummonAttrCache& entry) { return entry.MonsterId == monster->Id; };
    // The null test must stay first, because isListed reads monster.
    if (monster && std::none_of(stats.begin(), stats.end(), isListed))
      stats.push({monster->Id, summonDamage(s, summon, monster->Id)});
  }
}

void fill(const StatContext& s, PlayerAttrCache& stats) {
  // Computed once, as it is part of the base of gun, element and range damage alike.
  const float summonBonus = DamageHelper::GetDamageBySummonEntity(s.world, s.hero, {});
  const auto* gun = s.world.get<GunProperties>(s.creature.EquipGun);
  stats.GunDamage = gunDamage(s, gun, summonBonus);
  stats.ElementDamage = typeDamage(s, EDamageType::Element, s.player.ElementAtk, s.player.ElementFactor, summonBonus);
  stats.RangeDamage = typeDamage(s, EDamageType::Range, s.player.RangeAtk, s.player.RangeFactor, summonBonus);
  // Without a gun or its row, the reload time and fire rate keep their last values.
  if (const GunConfig* config = gun ? CacheHelper::GetGunConfig(s.world, gun->Id) : nullptr) {
    stats.ReloadTime = GunHelper::CalcReloadTime(s.world, *config, *gun, s.hero);
    stats.ShootRate = GunHelper::CalcFireRate(s.world, config->FireRate, s.hero);
  }
  stats.ViewRange = s.player.ViewRange;
  stats.PickRange = BuffHelper::CalcFactor(s.player.PickRange, s.factor(BuffType::PickupRange));
  stats.MoveSpeed = CreatureHelper::CalcCharacterMoveSpeed(s.world, s.hero);

  const BuffResult split = s.sum(BuffType::BulletSplit);
  // Cut to a whole number both before and after the factor: 3 additional bullets with a factor of
  // 0.5 give 4.5, shown as 4.
  stats.SplitCount = toInt(BuffHelper::CalcFactor(static_cast<float>(toInt(split.AddValue)), split.AddFactor));
  stats.PeneCount = toInt(s.sum(BuffType::BulletPenetratingCount).AddValue);
  stats.BounceCount = toInt(s.sum(BuffType::BulletBounce).AddValue);
  // Grows with each lost hit point: 0.2 plus 3 lost points * 0.1 gives 0.5. earnGold in
  // pickups.cpp uses the same sum, so change both together.
  stats.GoldFactor =
      s.factor(BuffType::GoldFactor) + (s.creature.MaxHp - s.creature.CurHp) * s.factor(BuffType::GoldFactorByLostHp);
  fillStatusStats(s, stats);

  const auto* summons = s.world.get<List<SummonEntities>>(s.hero);
  const float count = summons ? static_cast<float>(summons->size()) : 0;
  // The number of summons is both the value checked against the buffs' limit and a multiplier:
  // with 4 summons, 0.1 + 4 * 0.05 = 0.3.
  stats.SummonAtkSpeed = s.factor(BuffType::SummonEntitiesAttackSpeed, {.lessLimitCheck = count}) +
                         count * s.factor(BuffType::SummonEntitiesAttackSpeedByCount, {.lessLimitCheck = count});
  stats.GunCrit = s.factor(BuffType::Crit, {.checkInt = kBulletCrit});
  // The buffs add to the base factor: 0.5 + 2 gives critical hits 2.5 times the damage.
  stats.GunCritDmg = s.factor(BuffType::CritDamage, {.checkInt = kBulletCrit}) + kCritDamage;
  stats.SummonCrit = s.factor(BuffType::Crit, {.checkInt = kSummonCrit});
  stats.SummonCritDmg = s.factor(BuffType::CritDamage, {.checkInt = kSummonCrit}) + kCritDamage;
}

} // namespace

void PlayerAttrCacheSystem::run(World& world) {
  world.each<PlayerAttrCache, List<PlayerSummonAttrCache>, PlayerProperties, CreatureProperties>(
      [&](Entity hero, PlayerAttrCache& stats, List<PlayerSummonAttrCache>& summons, const PlayerProperties& player,
          const CreatureProperties& creature) {
        const StatContext s{world, hero, player, creature};
        fill(s, stats);
        fillSummonStats(s, summons);
      });
}

void PlayerDpsCalcSystem::run(World& world) {
  world.each<List<DpsCalcBuffer>, LocalPlayerTag>([&](Entity hero, List<DpsCalcBuffer>& hits, LocalPlayerTag& total) {
    float damage = 0;
    for (const DpsCalcBuffer& hit : hits) damage += hit.Damage;
    total.DpsTotalDamage += damage;
    // Must follow the sum at once, or the same entries would be added again in the next run.
    hits.clear();
    world.setEnabled<List<DpsCalcBuffer>>(hero, false);
  });
}

} // namespace Combat
