// Don't reorder the float additions: battles start from these values and must be reproducible.
#include "game/meta/progression/ui_attr_helper.h"

#include "engine/base/maths.h"
#include "engine/base/text.h"
#include "game/meta/data/hero_tables.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/powerup_tables.h"
#include "game/meta/progression/chip_system.h"
#include "game/meta/progression/gun_system.h"
#include "game/meta/progression/hero_system.h"
#include "game/meta/progression/talent_system.h"
#include "game/meta/shop/vip_system.h"
#include "game/shell/battle_tables.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"

using namespace engine;

namespace {

// Part of element, area and summon attack through attackValue; bullet attack comes from the gun
// alone.
constexpr float kBaseAtk = 10;

// Returns null for an unknown item, so callers must test the result before reading the row.
const GunDeploy* gunRow(int gunItemId) {
  const ItemsDeploy* item = ItemsDeploy::GetDeploy(gunItemId);
  return item ? item->GetGunDeploy() : nullptr;
}

float attackValue(EAttr attr) {
  // With 5 from the heroes and 3 from the guns, the attack is 18.
  return HeroSystem::GetAllHeroesAddAttr(attr, false) + GunSystem::GetTotalAddAttr(attr) + kBaseAtk;
}
// Returns the hero's damage factor for one kind of damage.
float damageFactor(int heroItemId, EAttr attribute) {
  // The bonuses are added to 1 and don't multiply each other: 0.25 from the hero, 0.5 for all
  // damage and 0.25 for this kind give a factor of 2.
  return HeroSystem::GetHeroAtk(heroItemId).value + 1 + UIAttrHelper::GetTotalAttr(EAttr::DamageFactor) +
         UIAttrHelper::GetTotalAttr(attribute);
}

int sumOfChipEffects(EWordKey key) {
  int sum = 0;
  // Equipped chips with the same key add up. An id without a row is skipped.
  for (const int id : ChipSystem::GetCurrSuitChipIds())
    if (const auto* effect = findRowOrLog<ChipListDeploy>(id); effect && effect->Key == key)
      sum += toInt(effect->KeyParam);
  return sum;
}
int vipBonus(EVipPermission permission) {
  // Without the permission the bonus is 0, and its parameter isn't read.
  return VipSystem::CheckHasPermission(permission) ? toInt(VipSystem::GetPermissionParam(permission)) : 0;
}

} // namespace

float UIAttrHelper::GetTotalAttr(EAttr attr) {
  const bool hasTalent = attr >= EAttr::BulletFactor && attr <= EAttr::PickRangeFactor;
  // The cast relies on the two enums: from BulletFactor to PickRangeFactor, each attribute must
  // have the same number as the talent that raises it. Attributes outside this range get nothing
  // from talents.
  const float talent = hasTalent ? TalentSystem::GetValuePercent(static_cast<ETalentId>(attr)) : 0;
  return talent + HeroSystem::GetAllHeroesAddAttr(attr, false) + GunSystem::GetTotalAddAttr(attr);
}

std::string UIAttrHelper::GetAttrName(EAttr attr) {
  switch (attr) {
  case EAttr::BulletFactor: return G::R("全局子弹伤害");
  case EAttr::ElementFactor: return G::R("全局元素伤害");
  case EAttr::SummonFactor: return G::R("全局部署物伤害");
  case EAttr::RangeFactor: return G::R("全局区域伤害");
  case EAttr::DamageFactor: return G::R("全局伤害加成");
  case EAttr::GoldFactor: return G::R("掉落金币");
  case EAttr::PickRangeFactor: return G::R("拾取范围");
  case EAttr::SummonAtk: return G::R("部署物攻击力");
  case EAttr::ElementAtk: return G::R("元素攻击力");
  case EAttr::RangeAtk: return G::R("区域攻击力");
  case EAttr::HeroAtk: return G::R("攻击");
  case EAttr::MaxHp: return G::R("最大血量");
  case EAttr::MoveSpeedFactor:
  case EAttr::MoveSpeed: return G::R("移动速度");
  case EAttr::None: break;
  }
  // Reached for None and for any value without a case. A new attribute needs a case above before
  // its name is asked for.
  throw std::out_of_range(formatText("attribute {0} has no name", static_cast<int>(attr)));
}

// ---- attack and damage. "Range" means area damage.

float UIAttrHelper::GetElementAtk() { return attackValue(EAttr::ElementAtk); }
float UIAttrHelper::GetRangeAtk() { return attackValue(EAttr::RangeAtk); }
float UIAttrHelper::GetSummonAtk() { return attackValue(EAttr::SummonAtk); }
float UIAttrHelper::GetBulletAtk(int gunItemId) { return GunSystem::GetBulletDamage(gunItemId); }

float UIAttrHelper::GetBulletDamage(int heroItemId, int gunItemId) {
  // An attack of 50 with a factor of 2 gives 100.
  return GetBulletAtk(gunItemId) * damageFactor(heroItemId, EAttr::BulletFactor);
}
float UIAttrHelper::GetElementDamage(int heroItemId) {
  return GetElementAtk() * damageFactor(heroItemId, EAttr::ElementFactor);
}
float UIAttrHelper::GetRangeDamage(int heroItemId) {
  return GetRangeAtk() * damageFactor(heroItemId, EAttr::RangeFactor);
}
float UIAttrHelper::GetSummonDamage(int heroItemId) {
  return GetSummonAtk() * damageFactor(heroItemId, EAttr::SummonFactor);
}

float UIAttrHelper::GetFinalGunDamage(int heroItemId, int gunItemId) {
  const GunDeploy* gun = gunRow(gunItemId);
  const BulletDeploy* bullet = gun ? findRowOrLog<BulletDeploy>(gun->BulletId) : nullptr;
  // The factor already holds the 1, the hero's part and the general damage bonus. The cases below
  // therefore add just the bonus of their own kind; calling damageFactor again would count those
  // parts twice.
  float atk = GetBulletAtk(gunItemId), factor = damageFactor(heroItemId, EAttr::BulletFactor);
  switch (bullet ? bullet->DamageWith : EDamageWith::None) {
  case EDamageWith::None: break;
  case EDamageWith::Range: atk += GetRangeAtk(), factor += GetTotalAttr(EAttr::RangeFactor); break;
  case EDamageWith::Element: atk += GetElementAtk(), factor += GetTotalAttr(EAttr::ElementFactor); break;
  case EDamageWith::Summon: atk += GetSummonAtk(), factor += GetTotalAttr(EAttr::SummonFactor); break;
  }
  // For example, bullet attack 20 and area attack 12 make 32, and a factor of 1.5 plus an area
  // bonus of 0.25 makes 1.75. The product is 56, and a bullet with DamageFactor 0.5 brings it to
  // 28. Without a bullet row, that last factor is 1.
  return atk * factor * (bullet ? bullet->DamageFactor : 1);
}

// ---- values for the UI

HeroAttr UIAttrHelper::GetHeroAttr(int heroItemId) {
  // The values are assigned by position, so their order must match the members of HeroAttr.
  return {HeroSystem::GetMaxHp(heroItemId), HeroSystem::GetMoveSpeed(heroItemId).value,
          HeroSystem::GetPickupRange(heroItemId).value};
}

std::string UIAttrHelper::GetSpeedDesc(float speed) {
  // The limits differ: 2.9 itself is already fast, while 2.2 itself is still slow. A speed of 2.5
  // is medium.
  return G::R(speed >= 2.9f ? "快" : speed > 2.2f ? "中等" : "慢");
}

GunAttr UIAttrHelper::GetGunAttr(int gunItemId) {
  GunAttr attr;
  const GunDeploy* gun = gunRow(gunItemId);
  const BulletDeploy* bullet = gun ? findRowOrLog<BulletDeploy>(gun->BulletId) : nullptr;
  // Without a gun or bullet row, the UI gets the default values of GunAttr.
  if (!bullet) return attr;
  // Some guns name a second bullet that carries the damage; the others use the bullet they fire.
  const BulletDeploy* damage = gun->DamageBulletId > 0 ? findRowOrLog<BulletDeploy>(gun->DamageBulletId) : bullet;
  attr.Damage = GetBulletAtk(gunItemId);
  attr.ReloadTime = gun->ReloadRate;
  attr.ShootSpeed = gun->FireRate;
  attr.ClipCount = gun->ClipCount;
  attr.ViewRange = gun->ViewRange;
  attr.Split = bullet->SplitCount;
  // The values filled in so far remain valid when the row of the damage bullet is missing.
  if (!damage) return attr;
  // A fired bullet that doesn't split shows the damage bullet's HorizCount instead: SplitCount 0
  // and HorizCount 3 give 3.
  if (attr.Split <= 0) attr.Split = damage->HorizCount;
  attr.BombRange = damage->BombRadius;
  attr.DamageWith = damage->DamageWith;
  return attr;
}

int UIAttrHelper::GetMissionBossId(int missionId) {
  const auto* mission = findRowOrLog<MissionDeploy>(missionId);
  const auto* waveTemplate = mission ? findRowOrLog<MissionTemplateDeploy>(mission->TemplateId) : nullptr;
  const auto* pool = mission ? findRowOrLog<SpawnMonsterPoolDeploy>(mission->PoolId) : nullptr;
  // 0 stands for no boss, here and at the end.
  if (!waveTemplate || !pool) return 0;
  // The first of the two waves that leads to a monster decides. A wave of 0 isn't set, and one
  // without a spawn row or with an empty group passes the turn to the next.
  for (const int wave : {waveTemplate->wave10, waveTemplate->wave10_2}) {
    const auto* spawn = wave > 0 ? findRowOrLog<SpawnTemplateDeploy>(wave) : nullptr;
    if (!spawn) continue;
    if (const std::vector<int>& monsters = pool->GetByType(spawn->PoolName); !monsters.empty()) return monsters[0];
  }
  return 0;
}

// ---- limits of one battle

int UIAttrHelper::GetReviveCount() {
  // One revive is free. A VIP bonus of 1 and two chips with 1 each raise it to 4.
  return 1 + vipBonus(EVipPermission::ReviveCount) + sumOfChipEffects(EWordKey::AddRevive);
}
int UIAttrHelper::GetSacrificeCount() { return sumOfChipEffects(EWordKey::Sacrifice); }
// Two reselections are the base; chips add to them.
int UIAttrHelper::GetAdReselectCount() { return 2 + sumOfChipEffects(EWordKey::AddSkillReselect); }
// Comes from the VIP permission alone, so it is 0 without it.
int UIAttrHelper::GetFreeReselectCount() { return vipBonus(EVipPermission::FreeSkillSelect); }
