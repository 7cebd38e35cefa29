/*
 * Translates a row of the Buff table into the entry that stands for the buff on its creature,
 * reading nothing but the given config and changing nothing itself. The buff type alone selects
 * which of Param1 to Param6 lands in which field, because table columns have no fixed meaning
 * across types. The two switches share no type, so at most one of the functions yields a row for a
 * given config. The column order matches the FIELDS lists in buff_types.cpp, so a change to one
 * has to be made in the other.
 */
#include "game/combat/actors/buff_rows.h"

#include "engine/base/maths.h"

namespace Combat {

// Collects the six parameters, then lets one switch case fill the fields its type uses. Fields
// that a case doesn't set keep the defaults of BuffData.
std::optional<BuffData> ModifierOf(const BuffConfig& config) {
  const double params[] = {config.Param1, config.Param2, config.Param3, config.Param4, config.Param5, config.Param6};
  // Takes the parameter's number as in the table, from 1 to 6, hence the index i - 1: number(1)
  // reads Param1. The index isn't checked.
  const auto number = [&](int i) { return static_cast<float>(params[i - 1]); };
  const auto whole = [&](int i) { return toInt(params[i - 1]); };
  // Goes through an integer although the result is a float, for counts, limits and ids that are
  // stored in float fields.
  const auto wholeNumber = [&](int i) { return static_cast<float>(whole(i)); };
  // Only 1 counts as true: 0 and 2 both give false.
  const auto flag = [&](int i) { return whole(i) == 1; };

  // Type and id are set before the switch, so types without parameters can simply break and still
  // return a complete row.
  BuffData row{.BuffType = config.BuffType, .BuffId = config.Id};
  switch (config.BuffType) {
  // Nothing but its presence counts.
  case ::BuffType::Invincible:
  case ::BuffType::DisableCollisionDamage:
  case ::BuffType::ImmuneDie:
  case ::BuffType::ReflectBullet:
  case ::BuffType::HeartToBlack:
  case ::BuffType::DisableHp:
  case ::BuffType::PlayerDoubleHurt: break;

  // A factor.
  case ::BuffType::ReloadTime:
  case ::BuffType::BulletSpeed:
  case ::BuffType::PickupRange:
  case ::BuffType::CureHpFactor:
  case ::BuffType::ShootingMoveSpeed:
  case ::BuffType::PercentDamageFactor:
  case ::BuffType::AbsorbTimeFactor:
  case ::BuffType::ViewRangeMonsterBulletSpeed:
  case ::BuffType::AttackerPoisonMoveSpeed:
  case ::BuffType::ShootAllBulletSpeed:
  case ::BuffType::OnMove1MFrequency:
  case ::BuffType::SummonEntitiesDamageByCount:
  case ::BuffType::SummonEntitiesAttackSpeedByCount:
  case ::BuffType::AddExpFactor:
  case ::BuffType::GoldFactor:
  case ::BuffType::GoldFactorByLostHp:
  case ::BuffType::PickHpCount:
  case ::BuffType::Dodge:
  case ::BuffType::StandShootNoBulletCost:
  case ::BuffType::MoveShootNoBulletCost:
  case ::BuffType::HurtFactor:
  case ::BuffType::FirstBlood:
  case ::BuffType::MissionBuff_SmallCount:
  case ::BuffType::MissionBuff_EliteCount:
  case ::BuffType::MissionBuff_BossCount:
  case ::BuffType::MissionBuff_BossWord:
  case ::BuffType::MissionBuff_MonsterSpeed: row.AddFactor = number(1); break;

  // A factor for one case or id.
  case ::BuffType::ShootRate:
  case ::BuffType::ShootRate_TheWorld:
  case ::BuffType::BulletScale:
  case ::BuffType::BulletExplosionRange:
  case ::BuffType::DoodadMoveSpeed:
  case ::BuffType::AttackerDoodadFrequency:
  case ::BuffType::AttackerDoodadRange:
  case ::BuffType::AttackerDoodadTime:
  case ::BuffType::SkillTriggerInterval:
  case ::BuffType::SummonEntitiesDamageByBullet:
  case ::BuffType::Crit:
  case ::BuffType::CritDamage:
  case ::BuffType::BulletDamageMove:
  case ::BuffType::RangeDamage:
  case ::BuffType::RangeDamageByHeart:
  case ::BuffType::ElementWithBulletDamage:
    row.AddFactor = number(1);
    row.CheckInt1 = whole(2);
    break;
  case ::BuffType::AttackerDotInterval:
  case ::BuffType::AttackerDotDamage:
  case ::BuffType::AttackerDotDamageWithPoison:
  case ::BuffType::DirectDamageToExplosion:
    // The id comes first in these types, the reverse of the group above: Param1 = 12 and Param2 =
    // 0.5 give CheckInt1 = 12 and AddFactor = 0.5.
    row.AddFactor = number(2);
    row.CheckInt1 = whole(1);
    break;
  case ::BuffType::SummonHitForce:
    row.AddFactor = number(1);
    // The summon id is in the fourth column, since the second and third are unused for this type.
    row.CheckInt1 = whole(4);
    break;
  case ::BuffType::SuperCrit:
    row.AddFactor = number(1);
    row.CheckInt1 = whole(2);
    row.FloatParam = number(3);
    break;
  case ::BuffType::ElementDamage:
    row.AddFactor = number(1);
    row.CheckInt1 = whole(2);
    row.CheckInt2 = whole(3);
    break;
  case ::BuffType::BulletDamage:
    row.AddFactor = number(1);
    // The flag sits between the factor and the ids, which moves the ids to the third and fourth
    // columns.
    row.ContainSummons = flag(2);
    row.CheckInt1 = whole(3);
    row.CheckInt2 = whole(4);
    break;
  case ::BuffType::BossDamage:
    row.AddFactor = number(1);
    row.ContainSummons = flag(2);
    break;
  case ::BuffType::DamageBySummonEntity:
    row.AddFactor = number(2);
    row.CheckInt1 = whole(1);
    row.ContainSummons = flag(3);
    break;
  case ::BuffType::DamageByEnemyBuff:
    row.AddFactor = number(1);
    row.CheckInt1 = whole(2);
    row.NeedBool = flag(3);
    // Reads the fifth column because the fourth is unused.
    row.InfluenceSkill = flag(5);
    break;
  case ::BuffType::SummonEntitiesAttackSpeed:
  case ::BuffType::SummonEntitiesDamage:
    row.AddFactor = number(1);
    row.CheckInt1 = whole(2);
    row.NeedLessLimit = wholeNumber(3);
    break;

  // A factor that may need a shield.
  case ::BuffType::ReloadSpeed:
  // Sets just the extra limit, then falls through for the factor and the shield flag, which have
  // the same columns as in MoveSpeed.
  case ::BuffType::ReloadSpeed_TheWorld: row.NeedLessLimit = wholeNumber(3); [[fallthrough]];
  case ::BuffType::MoveSpeed:
    row.AddFactor = number(1);
    row.NeedBool = flag(2);
    break;

  // An amount.
  case ::BuffType::BulletPenetratingCount:
  case ::BuffType::BulletBounce:
  case ::BuffType::BulletScreenBounce:
  case ::BuffType::Spore: row.AddValue = wholeNumber(1); break;
  // Keeps the fraction, unlike the counts above, because this amount is in seconds.
  case ::BuffType::DebuffCd: row.AddValue = number(1); break;
  case ::BuffType::SkillPressKeyCd:
    row.AddValue = number(2);
    row.CheckInt1 = whole(1);
    break;

  // Both.
  case ::BuffType::BulletHitForce:
    row.AddFactor = number(1);
    row.AddValue = number(2);
    break;
  case ::BuffType::SummonCount:
    // The amount precedes the factor here: parameters 2 and 0.5 mean two more summons and a bonus
    // of 0.5.
    row.AddFactor = number(2);
    row.AddValue = wholeNumber(1);
    break;
  case ::BuffType::AttackerBuffTime:
    row.AddFactor = number(1);
    row.CheckInt1 = whole(2);
    row.AddValue = number(3);
    row.ContainSummons = flag(4);
    break;
  // Adds the summon id from the fourth column and shares the other three with BulletSplit.
  // Parameters 2, 5, 0.5 and 7 give AddValue = 2, FloatParam = 5, AddFactor = 0.5 and CheckInt1 =
  // 7.
  case ::BuffType::SummonEntitiesBulletSplit: row.CheckInt1 = whole(4); [[fallthrough]];
  case ::BuffType::BulletSplit:
    row.AddValue = wholeNumber(1);
    row.FloatParam = number(2);
    row.AddFactor = number(3);
    break;
  case ::BuffType::BulletSplitHoriz:
    // Holds a number of bullets despite the field's name, so it is read as a whole number.
    row.AddFactor = wholeNumber(1);
    row.FloatParam = number(2);
    break;
  case ::BuffType::MissionBuff_MonsterShield:
    row.AddValue = number(1);
    row.AddFactor = number(2);
    // A resource id kept in a float field. A float represents whole numbers exactly only up to
    // 16777216, so larger ids could change.
    row.FloatParam = wholeNumber(3);
    break;

  // A number that replaces another.
  case ::BuffType::ForceReloadTime:
  case ::BuffType::ForceShieldCoolDown: row.FloatParam = number(1); break;
  case ::BuffType::ForceSetClipCount:
  case ::BuffType::ChangeBounceType: row.FloatParam = wholeNumber(1); break;
  case ::BuffType::ChangeBulletId:
    row.CheckInt1 = whole(1);
    // The id of the replacement bullet, with the same limit on exact values in a float.
    row.FloatParam = wholeNumber(2);
    break;

  // What it is about.
  case ::BuffType::SummonDestroyBullet:
  case ::BuffType::ImmuneBuffType:
  case ::BuffType::MissionBuff_DisableBuff: row.CheckInt1 = whole(1); break;
  case ::BuffType::ActiveDotDamage:
    row.CheckInt1 = whole(1);
    row.FloatParam = number(2);
    row.NeedBool = flag(3);
    break;

  // A new modifier type needs its own case above, otherwise it ends here and yields no row.
  default: return std::nullopt;
  }
  return row;
}

// Works like ModifierOf, but for types whose ids go on to bullets, doodads and summons.
std::optional<BuffAppendData> PassedOnBy(const BuffConfig& config) {
  const int p1 = toInt(config.Param1), p2 = toInt(config.Param2), p3 = toInt(config.Param3);
  BuffAppendData row{.BuffId = config.Id, .BuffType = config.BuffType};
  switch (config.BuffType) {
  case ::BuffType::AttackerDoodadTeamBuff:
    row.CheckInt1 = p1;
    row.Append1 = p2;
    row.Append2 = p3;
    break;
  case ::BuffType::AppendBuffToDoodad:
    // The buff comes before the doodad it is limited to, the reverse of AttackerDoodadTeamBuff.
    row.Append1 = p1;
    row.CheckInt1 = p2;
    // Reads the config again instead of using p3, as the duration in seconds may have a fraction:
    // 2.5 stays 2.5. The row's Param1 is thus the table's Param3.
    row.Param1 = static_cast<float>(config.Param3);
    break;
  case ::BuffType::AppendBuffToBullet:
    row.CheckInt1 = p1;
    row.Append1 = p2;
    row.Append2 = p3;
    row.Append3 = toInt(config.Param4);
    row.Append4 = toInt(config.Param5);
    break;
  case ::BuffType::AppendBuffToSummonAttack:
    row.CheckInt1 = p1;
    row.Append1 = p2;
    break;
  case ::BuffType::ChangeBombEffect:
  case ::BuffType::ChangeDoodadResId:
    row.Append1 = p1;
    row.CheckInt1 = p2;
    break;
  default: return std::nullopt;
  }
  return row;
}

} // namespace Combat
