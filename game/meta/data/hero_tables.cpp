#include "game/meta/data/hero_tables.h"

#include "engine/base/text.h"
#include "game/meta/progression/stage_system.h"
#include "game/meta/progression/ui_attr_helper.h"
#include "game/shell/data_transfer.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/ui/formats/ui_color_helper.h"
#include "game/ui/formats/ui_helper.h"

using namespace engine;

int HeroStarUpDeploy::GetMaxStar() { return Highest(&HeroStarUpDeploy::id, -1); }
int HeroLevelUpDeploy::GetMaxStar() { return Highest(&HeroLevelUpDeploy::id, -1); }

std::vector<ItemStruct> HeroLevelUpDeploy::GetCostItems() const {
  return itemLines({{costItemId1, costItemCount1}, {costItemId2, costItemCount2}});
}

// ---- skills

const HeroSkillDeploy* HeroSkillDeploy::GetDeployBySkillId(int skillId) {
  return First([&](const HeroSkillDeploy& row) { return row.SkillId == skillId; });
}

namespace {

bool has(const std::string& text, std::string_view mark) { return text.find(mark) != std::string::npos; }

// The damage behind a mark of a skill's text: in battle as it is now, else that of the chosen hero and gun.
float damageOf(std::string_view mark) {
  if (DataTransfer::InFight) {
    if (mark == "{gun_damage}") return DataTransfer::AttrCache.Gun;
    if (mark == "{element_damage}") return DataTransfer::AttrCache.Element;
    if (mark == "{range_damage}") return DataTransfer::AttrCache.Range;
  }
  const EDifficult difficult = StageSystem::GetCurDifficult();
  const int hero = StageSystem::GetCurrHero(difficult), gun = StageSystem::GetCurrGun(difficult);
  if (mark == "{gun_damage}") return UIAttrHelper::GetBulletDamage(hero, gun);
  if (mark == "{element_damage}") return UIAttrHelper::GetElementDamage(hero);
  if (mark == "{range_damage}") return UIAttrHelper::GetRangeDamage(hero);
  return UIAttrHelper::GetSummonDamage(hero);
}

} // namespace

std::string HeroSkillDeploy::GetDesc() const {
  std::string text =
      replaced(G::R(Desc), "{0}", IsPercent ? UIHelper::toPercent(AddValue) : UIHelper::formatFloat(AddValue));
  if (has(text, "{damage_percent}")) {
    if (DamagePercent == 0) Dbg::LogError(compose("get skill desc error, damage percent is 0, id:{0}", id));
    text = replaced(text, "{damage_percent}", UIColorHelper::AddGreenLabel(UIHelper::toPercent(DamagePercent)));
  }
  for (const std::string_view mark : {"{gun_damage}", "{element_damage}", "{range_damage}", "{summon_damage}"})
    if (has(text, mark)) {
      const std::string damage = UIHelper::doTransNumTo_K_M(damageOf(mark) * DamagePercent);
      text = replaced(text, mark, UIColorHelper::AddGreenLabel(damage));
    }
  return text;
}

// ---- guns

const GunListDeploy* GunListDeploy::GetDeployByDebrisId(int debrisId) {
  return First([&](const GunListDeploy& row) { return row.debrisId == debrisId; });
}

int GunLevelUpDeploy::GetMaxLevel() { return Highest(&GunLevelUpDeploy::id, 0); }
