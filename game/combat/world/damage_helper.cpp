/*
 * Turns an attack and its victim into a damage result. CalcDamage picks a base amount, adds what
 * summons contribute, applies the hero's factors and the victim's hurt factor, and ends with the
 * critical roll; damage by maximum hit points leaves this path early. CalcDamageBuff collects the
 * bonuses for gun damage, for damage from the attack value and for each summon that lends its
 * attack. AttackSource lets an attack by a summon use its master's attributes while the code still
 * knows that a summon made it. The creatures are only read, but the shared random generator
 * advances.
 */
#include "game/combat/world/damage_helper.h"

#include "engine/base/log.h"
#include "game/combat/actors/buff_helper.h"
#include "game/combat/actors/gun_helper.h"
#include "game/combat/hero/hero.h"
#include "game/combat/monsters/monsters.h"
#include "game/combat/world/cache_helper.h"
#include "game/combat/world/creature_helper.h"
#include "game/combat/world/singletons.h"

#include <string>

namespace Combat {
namespace {

// The owner of an attack, whose attributes and buffs apply. For an attack by a summon that is its master.
struct AttackSource {
  AttackSource(World& world, Entity attacker)
      : Summon(world.get<SummonParent>(attacker)), Owner(CreatureHelper::OwnerOf(world, attacker)) {}
  // Null unless the attacker is a summon. In that case Owner is the attacker itself.
  const SummonParent* Summon;
  Entity Owner;
};

bool comesFromBullet(EDamageFrom from) {
  return from == EDamageFrom::Bullet || from == EDamageFrom::SkillBullet || from == EDamageFrom::Doodad;
}

// The parameter is a bullet id only for the sources that comesFromBullet accepts. For a buff it
// holds a BuffType, which must not be looked up as a bullet.
const BulletConfig* bulletOf(World& world, EDamageFrom from, int fromParam) {
  return comesFromBullet(from) ? CacheHelper::GetBulletConfig(world, fromParam) : nullptr;
}

// Drops the AddValue of the result, so use it only for buffs that work by factor.
float buffFactor(World& world, Entity creature, ::BuffType type, int checkInt = 0) {
  return BuffHelper::GetBuffResult(world, creature, type, {.checkInt = checkInt}).AddFactor;
}

// Categories to which an attack belongs in addition to its damage type.
struct ExtraCategories {
  bool IsSummon = false;
  EDamageWith DamageWith{};
};

// These categories only select hero attributes in heroAtkMultiplier and heroDamageFactor. CalcCrit
// and summonBonus go by SummonParent, so DisableSummonDmg has no effect on them.
ExtraCategories extraCategoriesOf(World& world, const AttackSource& source, const BulletConfig* bullet) {
  ExtraCategories extra{source.Summon != nullptr, bullet ? bullet->DamageWith : EDamageWith::None};
  if (source.Summon) {
    const MonsterConfig* config = CacheHelper::GetMonsterConfig(world, source.Summon->SelfSummonId);
    if (config && config->DisableSummonDmg) extra.IsSummon = false;
  }
  // Must come after the check above: a bullet marked Summon counts as a summon's attack even if
  // DisableSummonDmg is set or the hero fired it.
  if (extra.DamageWith == EDamageWith::Summon) extra.IsSummon = true;
  return extra;
}

// Returns a whole multiplier, not a bonus on top of 1: BulletAtk 1.2 and ElementAtk 0.3 give 1.5.
// The sum can be 0, for example for type None, and the caller then leaves the attack value
// unchanged.
float heroAtkMultiplier(const PlayerProperties& hero, const Attack& attack, const ExtraCategories& extra) {
  float sum = 0;
  switch (attack.DamageType) {
  case EDamageType::Element: sum = hero.ElementAtk; break;
  case EDamageType::Range: sum = hero.RangeAtk; break;
  case EDamageType::Bullet:
    sum = hero.BulletAtk;
    if (extra.DamageWith == EDamageWith::Range) sum += hero.RangeAtk;
    if (extra.DamageWith == EDamageWith::Element) sum += hero.ElementAtk;
    break;
  case EDamageType::None: break;
  }
  // A collision uses SummonAtk even if the hero itself is the attacker.
  return extra.IsSummon || attack.From == EDamageFrom::Collision ? sum + hero.SummonAtk : sum;
}

float heroDamageFactor(const PlayerProperties& hero, const Attack& attack, const ExtraCategories& extra) {
  // The shares are summed and then applied once: 0.2 from DamageFactor, 0.1 from BulletFactor and
  // 0.3 from SummonFactor make 0.6.
  float factor = hero.DamageFactor;
  if (attack.DamageType == EDamageType::Element) factor += hero.ElementFactor;
  if (attack.DamageType == EDamageType::Range) factor += hero.RangeFactor;
  if (attack.DamageType == EDamageType::Bullet) factor += hero.BulletFactor;
  if (extra.IsSummon || attack.From == EDamageFrom::Collision) factor += hero.SummonFactor;
  else if (extra.DamageWith == EDamageWith::Element) factor += hero.ElementFactor;
  else if (extra.DamageWith == EDamageWith::Range) factor += hero.RangeFactor;
  return factor;
}

// Returns the damage that follows from the attack value and from buffs. Some buffs add a share of the gun's damage to
// elemental attacks and to attacks of summons.
float damageFromAtkValue(World& world, Entity victim, const Attack& attack, const AttackSource& source,
                         const ExtraCategories& extra) {
  float atk = attack.AtkValue.Atk;
  // This only logs, and the calculation goes on with the value as it is.
  if (atk <= 0)
    log(Log::Error, "The attack value must be above 0, damage type " + std::to_string(int(attack.DamageType)));
  if (const PlayerProperties* hero = world.get<PlayerProperties>(source.Owner))
    if (const float multiplier = heroAtkMultiplier(*hero, attack, extra); multiplier > 0) atk *= multiplier;
  const DamageBonus bonus = DamageHelper::CalcDamageBuff(world, attack.DamageType, attack.From, attack.FromParam,
                                                         attack.Attacker, victim, attack.ForceDamageWith);
  // AddValue is not scaled by the hero's multiplier or by Factor, but AddFactor does apply to it.
  // Atk 10, multiplier 1.5, Factor 2 and AddValue 5 give 10 * 1.5 * 2 + 5 = 35 before AddFactor.
  float damage = BuffHelper::CalcFactor(atk * attack.Factor + bonus.AddValue, bonus.AddFactor);

  float gunShare = 0;
  if (source.Summon) {
    const float share =
        buffFactor(world, source.Owner, ::BuffType::SummonEntitiesDamageByBullet, source.Summon->SelfSummonId);
    if (share > 0) gunShare += share;
  }
  if (attack.DamageType == EDamageType::Element) {
    // FromParam goes into the filter only if it is a bullet id, otherwise 0 does.
    const float share = buffFactor(world, source.Owner, ::BuffType::ElementWithBulletDamage,
                                   comesFromBullet(attack.From) ? attack.FromParam : 0);
    if (share > 0) gunShare += share;
  }
  // Shares of 0.2 and 0.1 of a gun damage of 200 add 60. Gun damage already contains its own
  // buffs, so it is added after AddFactor. It is computed only when a share exists, because
  // GetGunDamage logs an error for an owner without a gun.
  if (gunShare > 0) damage += gunShare * DamageHelper::GetGunDamage(world, source.Owner, victim);
  return damage;
}

// Returns the damage bonus of a summon, from its master's buffs and the number of the master's summons.
float summonBonus(World& world, const SummonParent& summon) {
  // The count serves both as the limit check for SummonEntitiesDamage and as a multiplier: 3
  // summons at 0.1 each add 0.3. A master without a list counts as having 0.
  const List<SummonEntities>* summons = world.get<List<SummonEntities>>(summon.Value);
  const float count = summons ? float(summons->size()) : 0;
  return BuffHelper::GetBuffResult(world, summon.Value, ::BuffType::SummonEntitiesDamage,
                                   {.checkInt = summon.SelfSummonId, .lessLimitCheck = count})
             .AddFactor +
         count * buffFactor(world, summon.Value, ::BuffType::SummonEntitiesDamageByCount);
}

Entity findSummon(World& world, Entity master, int monsterId) {
  const List<SummonEntities>* summons = world.get<List<SummonEntities>>(master);
  if (!summons) return {};
  // The first match wins if the master has several summons of this kind. Entries without
  // CreatureProperties are passed over, so callers can rely on a found summon having them.
  for (const SummonEntities& summon : *summons) {
    const CreatureProperties* creature = world.get<CreatureProperties>(summon.Value);
    if (creature && creature->MonsterId == monsterId) return summon.Value;
  }
  return {};
}

} // namespace

DamageResult DamageHelper::CalcDamage(World& world, Entity victim, const Attack& attack) {
  // Damage by hit points ignores the attacker's attributes, HurtFactor and critical hits. MaxHp
  // 1000 and Factor 0.1 give 100 before the victim's PercentDamageFactor.
  if (attack.Calc == EDamageCalc::EnemyMaxHp) {
    const CreatureProperties* creature = world.get<CreatureProperties>(victim);
    if (!creature) return {};
    const float bonusFactor = buffFactor(world, victim, ::BuffType::PercentDamageFactor);
    return {.Damage = BuffHelper::CalcFactor(creature->MaxHp * attack.Factor, bonusFactor), .Percent = attack.Factor};
  }

  const AttackSource source(world, attack.Attacker);
  const ExtraCategories extra = extraCategoriesOf(world, source, bulletOf(world, attack.From, attack.FromParam));
  // A summon's attack uses its master's gun here. Factor is multiplied in on this path only,
  // because damageFromAtkValue applies it itself.
  float damage = attack.Calc == EDamageCalc::GunDamage ? GetGunDamage(world, source.Owner, victim) * attack.Factor
                                                       : damageFromAtkValue(world, victim, attack, source, extra);
  // Added before the steps below, so the hero's factors, HurtFactor and a critical hit also act on
  // this part.
  damage += GetDamageBySummonEntity(world, attack.Attacker, victim);
  if (const PlayerProperties* hero = world.get<PlayerProperties>(source.Owner)) {
    damage = BuffHelper::CalcFactor(damage, heroDamageFactor(*hero, attack, extra));
    // Weak 0.25 turns 100 into 100 / 1.25 = 80.
    if (hero->Weak > 0) damage /= 1 + hero->Weak;
  }
  damage = BuffHelper::CalcFactor(damage, buffFactor(world, victim, ::BuffType::HurtFactor));
  // Returns before CalcCrit, so no random number is drawn.
  if (attack.IgnoreCrit) return {.Damage = damage};
  // Passes the attacker and not its owner, because CalcCrit must still see whether it is a summon.
  return CalcCrit(world, attack.Attacker, attack.AtkValue.Crit, attack.DamageType, damage);
}

float DamageHelper::GetGunDamage(World& world, Entity attacker, Entity victim) {
  const GunProperties* gun = GunHelper::GetGun(world, attacker);
  const GunConfig* config = gun ? CacheHelper::GetGunConfig(world, gun->Id) : nullptr;
  if (!config) {
    log(Log::Error, "Can't compute gun damage: the attacker holds no gun");
    return 0;
  }
  // A gun without source damage counts as 1, so that the multiplier and the buffs still have
  // something to act on.
  float damage = gun->BulletSourceDamage > 0 ? gun->BulletSourceDamage : 1;
  if (const PlayerProperties* hero = world.get<PlayerProperties>(attacker)) {
    const BulletConfig* bullet = CacheHelper::GetBulletConfig(world, config->BulletId);
    const EDamageWith damageWith = bullet ? bullet->DamageWith : EDamageWith::None;
    // Uses the category of the gun's own bullet, since the attack that asks for gun damage may
    // come from another source. As in heroAtkMultiplier, the sum replaces the factor 1 only if it
    // is above 0.
    float multiplier = hero->BulletAtk;
    if (damageWith == EDamageWith::Summon) multiplier += hero->SummonAtk;
    if (damageWith == EDamageWith::Element) multiplier += hero->ElementAtk;
    if (damageWith == EDamageWith::Range) multiplier += hero->RangeAtk;
    if (multiplier > 0) damage *= multiplier;
  }
  const DamageBonus bonus =
      CalcDamageBuff(world, EDamageType::Bullet, EDamageFrom::Bullet, config->BulletId, attacker, victim);
  return BuffHelper::CalcFactor(damage + bonus.AddValue, bonus.AddFactor);
}

DamageBonus DamageHelper::CalcDamageBuff(World& world, EDamageType type, EDamageFrom from, int fromParam,
                                         Entity attacker, Entity victim, EDamageWith forceDamageWith) {
  // Some buffs below are read from the attacker and others from source.Owner. The two differ only
  // for a summon, so choose with care when adding a buff.
  const AttackSource source(world, attacker);
  const BulletConfig* bullet = bulletOf(world, from, fromParam);
  const int bulletId = bullet ? bullet->Id : 0;
  // A forced category wins over the bullet's row. With neither, none of the three category bonuses
  // applies.
  const EDamageWith damageWith = forceDamageWith != EDamageWith::None ? forceDamageWith
                                 : bullet                             ? bullet->DamageWith
                                                                      : EDamageWith::None;
  const CreatureProperties* creature = world.get<CreatureProperties>(attacker);
  DamageBonus bonus;
  const auto addBuff = [&](::BuffType buffType, const BuffFilter& filter) {
    const BuffResult result = BuffHelper::GetBuffResult(world, attacker, buffType, filter);
    bonus.AddFactor += result.AddFactor;
    bonus.AddValue += result.AddValue;
  };

  if (damageWith == EDamageWith::Summon)
    bonus.AddFactor += buffFactor(world, attacker, ::BuffType::SummonEntitiesDamage);
  if (damageWith == EDamageWith::Element) bonus.AddFactor += buffFactor(world, attacker, ::BuffType::ElementDamage);
  if (damageWith == EDamageWith::Range) bonus.AddFactor += buffFactor(world, attacker, ::BuffType::RangeDamage);
  if (source.Summon) bonus.AddFactor += summonBonus(world, *source.Summon);

  if (type == EDamageType::Element)
    bonus.AddFactor += BuffHelper::GetElementDamage(world, source.Owner, victim, bulletId);
  if (source.Summon && (type == EDamageType::Range || type == EDamageType::Bullet)) {
    // Such an attack gets no bonus for its type, but the other bonuses still count. GetGunDamage
    // asks for Bullet bonuses, which is why CalcDamage hands it the owner instead of the summon.
    log(Log::Error, "Summon " + std::to_string(source.Summon->SelfSummonId) +
                        " deals damage of a type that summons can't have: " + std::string(enumName(type)));
  } else if (type == EDamageType::Range) {
    addBuff(::BuffType::RangeDamage, {.checkInt = bulletId});
    const float bonusPerHeart = buffFactor(world, attacker, ::BuffType::RangeDamageByHeart, bulletId);
    // The bonus grows with the current hit points: CurHp 4 at 0.05 each adds 0.2.
    if (creature && bonusPerHeart > 0) bonus.AddFactor += creature->CurHp * bonusPerHeart;
  } else if (type == EDamageType::Bullet) {
    addBuff(
        ::BuffType::BulletDamage,
        {.checkInt = bulletId, .checkInt2 = bullet ? bullet->ClassId : 0, .hasBool = from == EDamageFrom::SkillBullet});
    if (creature)
      addBuff(::BuffType::BulletDamageMove, {.checkInt = CreatureHelper::GetMoveStateCode(creature->InMove)});
  }

  bonus.AddFactor += BuffHelper::GetBuffDamageByEnemyBuffType(world, from, fromParam, attacker, victim);
  const CreatureProperties* target = world.get<CreatureProperties>(victim);
  // In this filter isSummon tells whether the target is an elite, not whether the attacker is a
  // summon.
  if (target && (target->Type == ECreatureType::Elite || target->Type == ECreatureType::Boss))
    bonus.AddFactor += BuffHelper::GetBuffResult(world, source.Owner, ::BuffType::BossDamage,
                                                 {.isSummon = target->Type == ECreatureType::Elite})
                           .AddFactor;
  return bonus;
}

float DamageHelper::GetDamageBySummonEntity(World& world, Entity attacker, Entity victim) {
  const AttackSource source(world, attacker);
  float damage = 0;
  for (const BuffData* row : BuffHelper::GetRows(world, source.Owner, ::BuffType::DamageBySummonEntity)) {
    // A summon gains from a row only if ContainSummons is set and the row names another kind of
    // summon. Its own attack is therefore not added to itself.
    if (source.Summon && (!row->ContainSummons || row->CheckInt1 == source.Summon->SelfSummonId)) continue;
    const Entity summon = findSummon(world, source.Owner, row->CheckInt1);
    if (!summon) continue;
    // The summon takes the attacker's place, so its own buffs count. Type None leaves out the
    // bonuses for damage types.
    const DamageBonus bonus = CalcDamageBuff(world, EDamageType::None, EDamageFrom::None, 0, summon, victim);
    const float atk = world.get<CreatureProperties>(summon)->AtkValue.Atk;
    // Atk 50 and AddValue 10 make 60. Without an AddFactor in the bonus, a row with factor 0.5
    // then adds 30.
    damage += row->AddFactor * BuffHelper::CalcFactor(atk + bonus.AddValue, bonus.AddFactor);
  }
  return damage;
}

DamageResult DamageHelper::CalcCrit(World& world, Entity attacker, float critChance, EDamageType type, float damage) {
  const AttackSource source(world, attacker);
  int attackKind = 1; // attack type as numbered in buff rows: 1 bullet, 2 summon, 3 area, 4 element
  // Comes first because a summon's attack is kind 2 whatever its damage type. Type None stays at
  // 1.
  if (source.Summon) attackKind = 2;
  else if (type == EDamageType::Range) attackKind = 3;
  else if (type == EDamageType::Element) attackKind = 4;

  Random& random = *world.singleton<RandomSeeds>();
  // Both chances add up: 0.1 from the attack and 0.15 from buffs make 0.25, so a roll of 0.3 is a
  // normal hit.
  if (random.unit() > critChance + buffFactor(world, source.Owner, ::BuffType::Crit, attackKind))
    return {.Damage = damage};
  DamageResult result{.IsCrit = true};
  // A critical hit doubles the damage even without buffs. CritDamage 0.5 makes the multiplier 2.5.
  float multiplier = 2 + buffFactor(world, source.Owner, ::BuffType::CritDamage, attackKind);
  const BuffResult superCrit =
      BuffHelper::GetBuffResult(world, source.Owner, ::BuffType::SuperCrit, {.checkInt = attackKind});
  // This second roll happens only after a critical hit, so its chance is a share of those hits.
  // Param1 is added to the multiplier: 2.5 + 1 turns 100 into 350.
  result.IsSuperCrit = random.unit() <= superCrit.AddFactor;
  if (result.IsSuperCrit) multiplier += superCrit.Param1;
  result.Damage = damage * multiplier;
  return result;
}

} // namespace Combat
