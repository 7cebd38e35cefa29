// Buff types that only add modifiers. Game rules look the modifiers up by the type names registered here, which the
// Buff table uses, too.
#include "game/combat/actors/buff_types.h"

#include "engine/base/text.h"

namespace Combat {

bool registerBuffs(std::string_view names, BuffKind kind) {
  for (const std::string_view name : split(names, ',')) {
    kind.Member = findOrAddMember<::BuffType>(trimmed(name));
    BuffKinds::add(kind);
  }
  return true;
}

void writeRow(const BuffContext& c, BuffData row) {
  auto* const rows = c.world.get<List<BuffData>>(c.buff.Master);
  if (rows == nullptr) return;
  row.BuffType = c.config.BuffType;
  row.BuffId = c.buff.BuffId;
  if (c.remove) removeRows(*rows, row.BuffId);
  else rows->push(row);
  if (BuffRowIndex* const index = c.world.get<BuffRowIndex>(c.buff.Master)) index->Rows = 0;
}

void writeRow(const BuffContext& c, BuffAppendData row) {
  auto* const rows = c.world.get<List<BuffAppendData>>(c.buff.Master);
  if (rows == nullptr) return;
  row.BuffType = c.config.BuffType;
  row.BuffId = c.buff.BuffId;
  if (c.remove) removeRows(*rows, row.BuffId);
  else rows->push(row);
}

namespace {

// ---- buff types without parameters: game rules only check whether the creature has one

struct Presence {};
BUFFS(Presence, Invincible, DisableCollisionDamage, ImmuneDie, ReflectBullet, HeartToBlack, DisableHp, PlayerDoubleHurt)

// ---- buff types with a factor

struct Factor {
  float AddFactor = 0; // relative change, chance or number; depends on the buff type
  FIELDS(Factor, AddFactor)
};
BUFFS(Factor, ReloadTime, BulletSpeed, PickupRange, CureHpFactor, ShootingMoveSpeed, PercentDamageFactor,
      AbsorbTimeFactor, ViewRangeMonsterBulletSpeed, AttackerPoisonMoveSpeed, ShootAllBulletSpeed, OnMove1MFrequency,
      SummonEntitiesDamageByCount, SummonEntitiesAttackSpeedByCount, AddExpFactor, GoldFactor, GoldFactorByLostHp,
      PickHpCount, Dodge, StandShootNoBulletCost, MoveShootNoBulletCost, HurtFactor, FirstBlood, MissionBuff_SmallCount,
      MissionBuff_EliteCount, MissionBuff_BossCount, MissionBuff_BossWord, MissionBuff_MonsterSpeed)

// ---- buff types with a factor for one case or id; a CheckInt1 of 0 applies to all

struct CaseFactor {
  float AddFactor = 0; // relative change; Crit and CritDamage: added to the chance or the damage factor
  // ShootRate and BulletDamageMove: 1 moving, 2 standing. Crit and CritDamage: 1 bullet, 2 summon, 3 area, 4 element.
  // BulletScale: bullet id.
  int CheckInt1 = 0;
  FIELDS(CaseFactor, AddFactor, CheckInt1)
};
BUFFS(CaseFactor, ShootRate, ShootRate_TheWorld, BulletScale, Crit, CritDamage, BulletDamageMove)

struct BulletFactor {
  float AddFactor = 0;       // relative change or share; depends on the buff type
  RowOf<"Bullet"> CheckInt1; // applies only to this bullet or doodad, 0: all
  FIELDS(BulletFactor, AddFactor, CheckInt1)
};
BUFFS(BulletFactor, BulletExplosionRange, DoodadMoveSpeed, AttackerDoodadFrequency, AttackerDoodadRange,
      AttackerDoodadTime, RangeDamage, RangeDamageByHeart, ElementWithBulletDamage)

struct SkillTriggerInterval {
  float AddFactor = 0;      // relative change of the trigger's frequency: 1 halves the interval
  RowOf<"Skill"> CheckInt1; // applies only to this skill, 0: all
  FIELDS(SkillTriggerInterval, AddFactor, CheckInt1)
};
BUFF(SkillTriggerInterval)

struct SummonEntitiesDamageByBullet {
  float AddFactor = 0;        // share of the gun's damage that is added to the summon's damage
  RowOf<"Monster"> CheckInt1; // applies only to this summon, 0: all
  FIELDS(SummonEntitiesDamageByBullet, AddFactor, CheckInt1)
};
BUFF(SummonEntitiesDamageByBullet)

struct DotFactor {
  NeededRow<"Buff"> CheckInt1; // buff whose damage over time is changed
  float AddFactor = 0;         // relative change of the interval or of the damage
  FIELDS(DotFactor, CheckInt1, AddFactor)
};
BUFFS(DotFactor, AttackerDotInterval, AttackerDotDamage, AttackerDotDamageWithPoison)

struct DirectDamageToExplosion {
  RowOf<"Bullet"> CheckInt1; // bullet whose direct hits become explosions, 0: all
  float AddFactor = 0;       // explosion radius
  FIELDS(DirectDamageToExplosion, CheckInt1, AddFactor)
};
BUFF(DirectDamageToExplosion)

struct SummonHitForce {
  float AddFactor = 0; // strength of the knockback when the summon touches an enemy
  Unused Second, Third;
  RowOf<"Monster"> CheckInt1; // applies only to this summon, 0: all
  FIELDS(SummonHitForce, AddFactor, Second, Third, CheckInt1)
};
BUFF(SummonHitForce)

struct SuperCrit {
  float AddFactor = 0;  // chance that a critical hit becomes a super critical hit
  int CheckInt1 = 0;    // source of the hit: 1 bullet, 2 summon, 3 area, 4 element; 0: all
  float FloatParam = 0; // added to the damage multiplier
  FIELDS(SuperCrit, AddFactor, CheckInt1, FloatParam)
};
BUFF(SuperCrit)

struct ElementDamage {
  float AddFactor = 0;       // relative change of the damage: 0.5 adds 50 %
  RowOf<"Bullet"> CheckInt1; // applies only to this bullet, 0: all
  RowOf<"Buff"> CheckInt2;   // buff that the victim needs to have
  FIELDS(ElementDamage, AddFactor, CheckInt1, CheckInt2)
};
BUFF(ElementDamage)

struct BulletDamage {
  float AddFactor = 0;         // relative change of the damage: 0.5 adds 50 %
  bool ContainSummons = false; // also applies to bullets of summons
  RowOf<"Bullet"> CheckInt1;   // applies only to this bullet, 0: all
  int CheckInt2 = 0;           // ClassId that the bullet needs to have, 0: any
  FIELDS(BulletDamage, AddFactor, ContainSummons, CheckInt1, CheckInt2)
};
BUFF(BulletDamage)

struct BossDamage {
  float AddFactor = 0;         // relative change of the damage
  bool ContainSummons = false; // despite its name: also applies against elites
  FIELDS(BossDamage, AddFactor, ContainSummons)
};
BUFF(BossDamage)

struct DamageBySummonEntity {
  NeededRow<"Monster"> CheckInt1; // summon whose damage is added to the hero's damage
  float AddFactor = 0;            // share of the summon's damage that is added
  bool ContainSummons = false;    // also added to the damage of other summons
  FIELDS(DamageBySummonEntity, CheckInt1, AddFactor, ContainSummons)
};
BUFF(DamageBySummonEntity)

struct DamageByEnemyBuff {
  float AddFactor = 0;    // relative change of the damage
  ::BuffType CheckInt1{}; // status that the victim needs to have
  bool NeedBool = false;  // despite its name: whether the buff also applies to summons
  Unused Fourth;
  bool InfluenceSkill = false; // also applies to bullets of skills
  FIELDS(DamageByEnemyBuff, AddFactor, CheckInt1, NeedBool, Fourth, InfluenceSkill)
};
BUFF(DamageByEnemyBuff)

struct SummonFactor {
  float AddFactor = 0;        // relative change of the damage or attack speed
  RowOf<"Monster"> CheckInt1; // applies only to this summon, 0: all
  int NeedLessLimit = 0;      // applies only up to this number of summons, 0: no limit
  FIELDS(SummonFactor, AddFactor, CheckInt1, NeedLessLimit)
};
BUFFS(SummonFactor, SummonEntitiesAttackSpeed, SummonEntitiesDamage)

// ---- buff types with a factor that can require a shield

struct MoveSpeed {
  float AddFactor = 0;   // relative change of the speed
  bool NeedBool = false; // applies only while the creature has a shield
  FIELDS(MoveSpeed, AddFactor, NeedBool)
};
BUFF(MoveSpeed)

struct ReloadSpeed {
  float AddFactor = 0;   // relative change of the speed
  bool NeedBool = false; // applies only while the creature has a shield
  int NeedLessLimit = 0; // not used
  FIELDS(ReloadSpeed, AddFactor, NeedBool, NeedLessLimit)
};
BUFFS(ReloadSpeed, ReloadSpeed, ReloadSpeed_TheWorld)

// ---- buff types with an amount

struct Count {
  int AddValue = 0; // added to the number in the buff type's name, for example the number of bounces
  FIELDS(Count, AddValue)
};
BUFFS(Count, BulletPenetratingCount, BulletBounce, BulletScreenBounce, Spore)

struct Wait {
  float AddValue = 0; // seconds
  FIELDS(Wait, AddValue)
};
BUFFS(Wait, DebuffCd)

struct SkillPressKeyCd {
  RowOf<"Skill"> CheckInt1; // applies only to this skill, 0: all
  float AddValue = 0;       // seconds added to the cool-down
  FIELDS(SkillPressKeyCd, CheckInt1, AddValue)
};
BUFF(SkillPressKeyCd)

// ---- buff types with a factor and an amount

struct BulletHitForce {
  float AddFactor = 0, AddValue = 0; // relative change, and amount added to the knockback
  FIELDS(BulletHitForce, AddFactor, AddValue)
};
BUFF(BulletHitForce)

struct SummonCount {
  int AddValue = 0;    // additional summons
  float AddFactor = 0; // bonus to the attack of the summons
  FIELDS(SummonCount, AddValue, AddFactor)
};
BUFF(SummonCount)

struct AttackerBuffTime {
  float AddFactor = 0;         // relative change of the duration
  ::BuffType CheckInt1{};      // buffs of this type last longer, None: all buffs
  float AddValue = 0;          // seconds added to the duration
  bool ContainSummons = false; // also applies to buffs that summons inflict
  FIELDS(AttackerBuffTime, AddFactor, CheckInt1, AddValue, ContainSummons)
};
BUFF(AttackerBuffTime)

struct Fan {
  int AddValue = 0;     // additional bullets
  float FloatParam = 0; // additional degrees between the bullets
  float AddFactor = 0;  // relative change of the number of bullets
  FIELDS(Fan, AddValue, FloatParam, AddFactor)
};
BUFFS(Fan, BulletSplit)

struct SummonEntitiesBulletSplit : Fan {
  RowOf<"Monster"> CheckInt1; // applies only to this summon, 0: all
  FIELDS_AFTER(Fan, SummonEntitiesBulletSplit, CheckInt1)
};
BUFF(SummonEntitiesBulletSplit)

struct BulletSplitHoriz {
  int AddFactor = 0;    // additional bullets
  float FloatParam = 0; // units between the bullets
  FIELDS(BulletSplitHoriz, AddFactor, FloatParam)
};
BUFF(BulletSplitHoriz)

struct MissionBuff_MonsterShield {
  float AddValue = 0, AddFactor = 0; // strength of the shield: an amount plus a share of MaxHp
  RowOf<"Resource"> FloatParam;      // effect of the shield
  FIELDS(MissionBuff_MonsterShield, AddValue, AddFactor, FloatParam)
};
BUFF(MissionBuff_MonsterShield)

// ---- buff types whose FloatParam replaces another value

struct Seconds {
  float FloatParam = 0; // replaces the usual time
  FIELDS(Seconds, FloatParam)
};
BUFFS(Seconds, ForceReloadTime, ForceShieldCoolDown)

struct ChangeBounceType {
  int FloatParam = 0; // not used: game rules only check whether the creature has this buff
  FIELDS(ChangeBounceType, FloatParam)
};
BUFF(ChangeBounceType)

struct ChangeBulletId {
  NeededRow<"Bullet"> CheckInt1, FloatParam; // bullet CheckInt1 is replaced by bullet FloatParam
  FIELDS(ChangeBulletId, CheckInt1, FloatParam)
};
BUFF(ChangeBulletId)

// ---- buff types with an id or a type

struct SummonDestroyBullet {
  RowOf<"Monster"> CheckInt1; // summon that destroys enemy bullets on contact, 0: all
  FIELDS(SummonDestroyBullet, CheckInt1)
};
BUFF(SummonDestroyBullet)

struct AgainstBuff {
  ::BuffType CheckInt1{}; // buffs of this type cannot be applied
  FIELDS(AgainstBuff, CheckInt1)
};
BUFFS(AgainstBuff, ImmuneBuffType, MissionBuff_DisableBuff)

struct ActiveDotDamage {
  NeededRow<"Buff"> CheckInt1; // buff whose damage over time uses the factor
  float FloatParam = 0;        // damage factor, used if the buff has none of its own
  bool NeedBool = false;       // applies only to small monsters
  FIELDS(ActiveDotDamage, CheckInt1, FloatParam, NeedBool)
};
BUFF(ActiveDotDamage)

// ---- buff types that pass ids on to the creature's bullets, doodads and summons

struct AttackerDoodadTeamBuff {
  RowOf<"Bullet"> CheckInt1;      // applies only to this doodad, 0: all
  RowOf<"Buff"> Append1, Append2; // buffs for the owner's team in the doodad's area
  FIELDS(AttackerDoodadTeamBuff, CheckInt1, Append1, Append2)
};
BUFF(AttackerDoodadTeamBuff)

struct AppendBuffToDoodad {
  NeededRow<"Buff"> Append1; // buff applied by the doodad's hits
  RowOf<"Bullet"> CheckInt1; // applies only to this doodad, 0: all
  float Param1 = 0;          // duration of the buff in seconds
  FIELDS(AppendBuffToDoodad, Append1, CheckInt1, Param1)
};
BUFF(AppendBuffToDoodad)

struct AppendBuffToBullet {
  RowOf<"Bullet"> CheckInt1;                        // applies only to this bullet, 0: all
  RowOf<"Buff"> Append1, Append2, Append3, Append4; // each hit applies one of these buffs at random
  FIELDS(AppendBuffToBullet, CheckInt1, Append1, Append2, Append3, Append4)
};
BUFF(AppendBuffToBullet)

struct AppendBuffToSummonAttack {
  RowOf<"Monster"> CheckInt1; // applies only to this summon, 0: all
  NeededRow<"Buff"> Append1;  // buff applied by the summon's hits
  FIELDS(AppendBuffToSummonAttack, CheckInt1, Append1)
};
BUFF(AppendBuffToSummonAttack)

struct OtherLook {
  NeededRow<"Resource"> Append1; // effect or picture that replaces the usual one
  RowOf<"Bullet"> CheckInt1;     // bullet or doodad whose effect or picture is replaced, 0: all
  FIELDS(OtherLook, Append1, CheckInt1)
};
BUFFS(OtherLook, ChangeBombEffect, ChangeDoodadResId)

} // namespace
} // namespace Combat
