// The hero's figures for the battle's windows. Nothing in the battle itself reads them.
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

constexpr float kCritDamage = 2;                // times the damage, before buffs
constexpr int kBulletCrit = 1, kSummonCrit = 2; // what rows of critical hits are matched against

// The summon that strikes with a bullet of its own, whatever its row says.
constexpr int kBulletStriker = 404, kItsBullet = 20;

// Bundles what the helpers below need for one hero. It holds references to components, so it must
// not outlive the callback that creates it.
struct Sheet {
  World& world;
  Entity hero;
  const PlayerProperties& player;
  const CreatureProperties& creature;

  BuffResult sum(BuffType type, const BuffFilter& filter = {}) const {
    return BuffHelper::GetBuffResult(world, hero, type, filter);
  }
  float factor(BuffType type, const BuffFilter& filter = {}) const { return sum(type, filter).AddFactor; }
  // Weak is stored as a positive number and applied as a negative factor; 0 or less leaves the
  // damage as it is.
  float weakened(float damage) const { return player.Weak > 0 ? BuffHelper::CalcFactor(damage, -player.Weak) : damage; }
};

// Adds a half before converting, so 7.6 becomes 8.1 and then 8.
float rounded(float x) { return static_cast<float>(toInt(x + 0.5f)); }

// Returns null if either the gun's row or its bullet's row is missing.
const BulletConfig* bulletOfGun(const Sheet& s, int gunId) {
  const GunConfig* gun = CacheHelper::GetGunConfig(s.world, gunId);
  return gun ? CacheHelper::GetBulletConfig(s.world, gun->BulletId) : nullptr;
}

// The summons' share is added before the factor, so the hero's bonuses scale it too. Without a gun
// it is the whole damage.
float gunDamage(const Sheet& s, const GunProperties* gun, float bySummons) {
  const BulletConfig* bullet = gun ? bulletOfGun(s, gun->Id) : nullptr;
  // Bonuses are summed and applied once, not one after another: BulletFactor 0.2, DamageFactor 0.1
  // and RangeFactor 0.3 give 0.6 for a Range bullet. With DamageWith None or no bullet row, only
  // the first two count.
  float factor = s.player.BulletFactor + s.player.DamageFactor;
  if (bullet) switch (bullet->DamageWith) {
    case EDamageWith::Range: factor += s.player.RangeFactor; break;
    case EDamageWith::Element: factor += s.player.ElementFactor; break;
    case EDamageWith::Summon: factor += s.player.SummonFactor; break;
    case EDamageWith::None: break;
    }
  const float damage = bySummons + (gun ? DamageHelper::GetGunDamage(s.world, s.hero, {}) : 0);
  return rounded(s.weakened(BuffHelper::CalcFactor(damage, factor)));
}

float typeDamage(const Sheet& s, EDamageType type, float atk, float factor, float bySummons) {
  const DamageBonus bonus = DamageHelper::CalcDamageBuff(s.world, type, EDamageFrom::None, 0, s.hero, {});
  // Buffs act on the attack value alone: 10 with an AddValue of 5 is scaled as 15. The summons'
  // share joins afterwards, so only the player's factors and Weak affect it.
  const float damage = bySummons + BuffHelper::CalcFactor(atk + bonus.AddValue, bonus.AddFactor);
  return rounded(s.weakened(BuffHelper::CalcFactor(damage, factor + s.player.DamageFactor)));
}

// One tick of a status that the hero applies.
float tickDamage(const Sheet& s, const BuffConfig& buff) {
  // The row's parameters are read as Status, so only rows of such buffs may be passed in.
  const Status status = paramsOf<Status>(buff);
  const Attack attack{.DamageType = buff.DamageType,
                      .From = EDamageFrom::Buff,
                      .FromParam = static_cast<int>(buff.BuffType),
                      .Attacker = s.hero,
                      .Calc = status.Calc,
                      .Factor = status.Factor,
                      .AtkValue = {.Atk = 1, .Crit = 0, .Team = s.creature.AtkValue.Team},
                      .IgnoreCrit = true}; // a steady figure, and no draw from the battle's random source
  // The AttackerDotDamage bonus is applied on top of CalcDamage's result and is matched by the row
  // id, while FromParam above carries the buff type.
  return BuffHelper::CalcFactor(DamageHelper::CalcDamage(s.world, s.hero, attack).Damage,
                                s.factor(BuffType::AttackerDotDamage, {.checkInt = buff.Id}));
}

// A status whose row is missing keeps its previous figures.
void statusFigures(const Sheet& s, PlayerAttrCache& sheet) {
  const auto row = [&](EBuffId id) { return CacheHelper::GetBuffConfig(s.world, static_cast<int>(id)); };
  if (const BuffConfig* fire = row(EBuffId::Fire)) {
    sheet.FireDamage = tickDamage(s, *fire);
    sheet.FireInterval = BuffHelper::CalcFactor(paramsOf<Status>(*fire).Interval,
                                                s.factor(BuffType::AttackerDotInterval, {.checkInt = fire->Id}));
  }
  if (const BuffConfig* curse = row(EBuffId::Curse)) sheet.CurseDamage = tickDamage(s, *curse);
  if (const BuffConfig* ice = row(EBuffId::Ice)) {
    // This filter takes the buff type, unlike the two dot filters, which take the row id. Swapping
    // them would match the wrong buffs.
    const BuffResult longer = s.sum(BuffType::AttackerBuffTime, {.checkInt = static_cast<int>(ice->BuffType)});
    // Added seconds come first and are scaled too: a Duration of 2 with an AddValue of 1 is scaled
    // as 3.
    sheet.IceTime = BuffHelper::CalcFactor(ice->Duration + longer.AddValue, longer.AddFactor);
  }
}

// The attack value starts at 1, is scaled by the hero's SummonCount buffs and then multiplied by
// the monster's AtkFac. Critical hits are left out to keep the figure steady.
int summonDamage(const Sheet& s, Entity summon, int monsterId) {
  Attack attack{.Attacker = summon, .IgnoreCrit = true};
  attack.AtkValue = {.Atk = BuffHelper::CalcFactor(1, s.factor(BuffType::SummonCount)), .Team = ETeamId::Player};
  const MonsterConfig* monster = CacheHelper::GetMonsterConfig(s.world, monsterId);
  const BulletConfig* bullet = nullptr;
  if (monster) {
    attack.AtkValue.Atk *= monster->AtkFac;
    // For monsters that shoot, AttackParam1 is the id of their gun, whose bullet then determines
    // the damage.
    if (monster->Attack.AttackMode == EMonsterAttackMode::Shoot)
      bullet = bulletOfGun(s, toInt(monster->Attack.AttackParam1));
  }
  // Applies only if the row yielded no bullet. From is set here already, so the strike counts as
  // bullet damage even if the bullet's row cannot be found.
  if (!bullet && monster && monsterId == kBulletStriker) {
    bullet = CacheHelper::GetBulletConfig(s.world, kItsBullet);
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

void summonFigures(const Sheet& s, List<PlayerSummonAttrCache>& figures) {
  const auto* summons = s.world.get<List<SummonEntities>>(s.hero);
  if (!summons) return;
  // Cleared only once the hero is known to have a summon list. An empty list empties the figures,
  // a missing one leaves them unchanged.
  figures.clear();
  for (const auto& [summon] : *summons) {
    const auto* monster = s.world.get<MonsterProperties>(summon);
    // Dereferences monster, so it may only be called after the null check in the condition below.
    const auto known = [&](const PlayerSummonAttrCache& figure) { return figure.MonsterId == monster->Id; };
    // The first summon of each monster id stands for all of its kind: ids 7, 7 and 9 give two
    // entries.
    if (monster && std::none_of(figures.begin(), figures.end(), known))
      figures.push({monster->Id, summonDamage(s, summon, monster->Id)});
  }
}

void fill(const Sheet& s, PlayerAttrCache& sheet) {
  // Calculated once, because the gun, element and range damage all include it.
  const float bySummons = DamageHelper::GetDamageBySummonEntity(s.world, s.hero, {});
  const auto* gun = s.world.get<GunProperties>(s.creature.EquipGun);
  sheet.GunDamage = gunDamage(s, gun, bySummons);
  sheet.ElementDamage = typeDamage(s, EDamageType::Element, s.player.ElementAtk, s.player.ElementFactor, bySummons);
  sheet.RangeDamage = typeDamage(s, EDamageType::Range, s.player.RangeAtk, s.player.RangeFactor, bySummons);
  // Without a gun or its row, the reload time and fire rate keep their last values, while
  // GunDamage above is still updated.
  if (const GunConfig* config = gun ? CacheHelper::GetGunConfig(s.world, gun->Id) : nullptr) {
    sheet.ReloadTime = GunHelper::CalcReloadTime(s.world, *config, *gun, s.hero);
    sheet.ShootRate = GunHelper::CalcFireRate(s.world, config->FireRate, s.hero);
  }
  sheet.ViewRange = s.player.ViewRange;
  sheet.PickRange = BuffHelper::CalcFactor(s.player.PickRange, s.factor(BuffType::PickupRange));
  sheet.MoveSpeed = CreatureHelper::CalcCharacterMoveSpeed(s.world, s.hero);

  const BuffResult split = s.sum(BuffType::BulletSplit);
  // The added splits are converted to a whole number before the factor applies, and the result is
  // converted again. The next two counts use AddValue alone and ignore factors.
  sheet.SplitCount = toInt(BuffHelper::CalcFactor(static_cast<float>(toInt(split.AddValue)), split.AddFactor));
  sheet.PeneCount = toInt(s.sum(BuffType::BulletPenetratingCount).AddValue);
  sheet.BounceCount = toInt(s.sum(BuffType::BulletBounce).AddValue);
  // The second part grows with each lost health point: at 7 of 10 health, a GoldFactorByLostHp of
  // 0.1 adds 0.3. At full health it adds nothing.
  sheet.GoldFactor =
      s.factor(BuffType::GoldFactor) + (s.creature.MaxHp - s.creature.CurHp) * s.factor(BuffType::GoldFactorByLostHp);
  statusFigures(s, sheet);

  const auto* summons = s.world.get<List<SummonEntities>>(s.hero);
  const float count = summons ? static_cast<float>(summons->size()) : 0;
  // The number of summons both filters the buffs and multiplies the second one. With 4 summons,
  // factors of 0.2 and 0.05 give 0.2 + 4 * 0.05 = 0.4.
  sheet.SummonAtkSpeed = s.factor(BuffType::SummonEntitiesAttackSpeed, {.lessLimitCheck = count}) +
                         count * s.factor(BuffType::SummonEntitiesAttackSpeedByCount, {.lessLimitCheck = count});
  sheet.GunCrit = s.factor(BuffType::Crit, {.checkInt = kBulletCrit});
  // Shown as a complete multiplier: buffs of 0.5 give 2.5. The chance above has no such base and
  // is 0 without buffs.
  sheet.GunCritDmg = s.factor(BuffType::CritDamage, {.checkInt = kBulletCrit}) + kCritDamage;
  sheet.SummonCrit = s.factor(BuffType::Crit, {.checkInt = kSummonCrit});
  sheet.SummonCritDmg = s.factor(BuffType::CritDamage, {.checkInt = kSummonCrit}) + kCritDamage;
}

} // namespace

// Recalculates the figures in each run instead of tracking changes, so new buffs, guns or summons
// need no notification.
void PlayerAttrCacheSystem::run(World& world) {
  world.each<PlayerAttrCache, List<PlayerSummonAttrCache>, PlayerProperties, CreatureProperties>(
      [&](Entity hero, PlayerAttrCache& sheet, List<PlayerSummonAttrCache>& summons, const PlayerProperties& player,
          const CreatureProperties& creature) {
        const Sheet s{world, hero, player, creature};
        fill(s, sheet);
        summonFigures(s, summons);
      });
}

// Moves the queued hits into the running total. The list must be cleared afterwards, or the same
// hits would be added again.
void PlayerDpsCalcSystem::run(World& world) {
  world.each<List<DpsCalcBuffer>, LocalPlayerTag>([&](Entity hero, List<DpsCalcBuffer>& hits, LocalPlayerTag& total) {
    float damage = 0;
    for (const DpsCalcBuffer& hit : hits) damage += hit.Damage;
    total.DpsTotalDamage += damage;
    hits.clear();
    // Switching the empty list off keeps this system from visiting the hero until it is enabled
    // again.
    world.setEnabled<List<DpsCalcBuffer>>(hero, false);
  });
}

} // namespace Combat
