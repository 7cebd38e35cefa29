// Descriptions of hero skills and battle skills, with the current damage filled in.
#include "engine/base/text.h"
#include "game/meta/data/hero_tables.h"
#include "game/meta/progression/stage_system.h"
#include "game/meta/progression/ui_attr_helper.h"
#include "game/shell/battle_tables.h"
#include "game/shell/data_transfer.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/shell/numbers.h"
#include "game/shell/text_colors.h"

using namespace engine;

namespace {

bool contains(const std::string& text, std::string_view placeholder) {
  return text.find(placeholder) != std::string::npos;
}

// Returns the damage for a placeholder: in a battle the current value, else that of the selected hero and gun.
float damageOf(std::string_view placeholder) {
  // The battle's cache serves three placeholders. {summon_damage} passes through to the
  // calculation below, also during a battle.
  if (DataTransfer::InFight) {
    if (placeholder == "{gun_damage}") return DataTransfer::AttrCache.Gun;
    if (placeholder == "{element_damage}") return DataTransfer::AttrCache.Element;
    if (placeholder == "{range_damage}") return DataTransfer::AttrCache.Range;
  }
  const EDifficult difficult = StageSystem::GetCurDifficult();
  const int hero = StageSystem::GetCurrHero(difficult), gun = StageSystem::GetCurrGun(difficult);
  if (placeholder == "{gun_damage}") return UIAttrHelper::GetBulletDamage(hero, gun);
  if (placeholder == "{element_damage}") return UIAttrHelper::GetElementDamage(hero);
  if (placeholder == "{range_damage}") return UIAttrHelper::GetRangeDamage(hero);
  // Of the placeholders that fillInDamage passes, just {summon_damage} gets this far.
  return UIAttrHelper::GetSummonDamage(hero);
}

// damagePercent is a factor: with 1.5 and a gun damage of 200, {gun_damage} shows 300, while
// {damage_percent} shows the factor itself as a percentage.
std::string fillInDamage(std::string text, float damagePercent, int id) {
  if (contains(text, "{damage_percent}")) {
    // The error is only logged. The text is still completed, and its damage values come out as 0.
    if (damagePercent == 0) Dbg::LogError(formatText("get skill desc error, damage percent is 0, id:{0}", id));
    text = replaced(text, "{damage_percent}", TextColors::AddGreenLabel(Numbers::toPercent(damagePercent)));
  }
  for (const std::string_view placeholder : {"{gun_damage}", "{element_damage}", "{range_damage}", "{summon_damage}"})
    if (contains(text, placeholder)) {
      // damageOf is called just for placeholders that the text contains, so no unused damage is
      // calculated.
      const std::string damage = Numbers::doTransNumTo_K_M(damageOf(placeholder) * damagePercent);
      text = replaced(text, placeholder, TextColors::AddGreenLabel(damage));
    }
  return text;
}

} // namespace

// AddValue goes into {0}, as a percentage or a plain number depending on IsPercent, before the
// damage placeholders are filled in.
std::string HeroSkillDeploy::GetDesc() const {
  const std::string value = IsPercent ? Numbers::toPercent(AddValue) : Numbers::formatFloat(AddValue);
  return fillInDamage(replaced(G::R(Desc), "{0}", value), DamagePercent, id);
}

std::string SkillSelectDeploy::GetDesc() const {
  std::string text = G::R(desc);
  // A missing text is logged with its key, and the empty text is still returned.
  if (text.empty()) Dbg::LogError(formatText("skill get desc error, id:{0} source:{1}", id, desc));
  return fillInDamage(std::move(text), DamagePercent, id);
}
