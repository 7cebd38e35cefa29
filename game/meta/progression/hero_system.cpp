#include "game/meta/progression/hero_system.h"

#include "engine/base/maths.h"
#include "game/meta/data/hero_tables.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/ui_attr_helper.h"
#include "game/shell/battle_tables.h"

#include <algorithm>

using namespace engine;

namespace {

const CharacterDeploy* rowOf(int heroItemId) {
  const ItemsDeploy* item = ItemsDeploy::GetDeploy(heroItemId);
  return item ? item->GetHeroDeploy() : nullptr;
}

float valueOf(int skill, EAttr kind) {
  const HeroSkillDeploy* row = HeroSkillDeploy::GetDeploy(skill);
  return row && row->Type == kind ? row->AddValue : 0;
}

float skillsOf(const ItemStruct& hero, EAttr kind) {
  const CharacterDeploy* row = rowOf(hero.itemId);
  if (!row) return 0;
  float sum = 0;
  for (int star = 1; star <= std::min(hero.ra, 6); ++star) sum += valueOf(row->GetStarSkill(star), kind);
  for (const auto& [level, skill] : row->GetLevelSkills())
    if (level <= hero.lv) sum += valueOf(skill, kind);
  return sum;
}

} // namespace

Records<ItemStruct> HeroSystem::GetAllActiveHeroes() { return ItemsSystem::GetItemsByCategory(EItemCategory::Hero); }

int HeroSystem::GetLevel(int heroItemId) {
  const auto hero = ItemsSystem::GetItem(heroItemId);
  return hero ? hero->lv : 1;
}

int HeroSystem::GetStar(int heroItemId) {
  const auto hero = ItemsSystem::GetItem(heroItemId);
  return hero ? hero->ra : 1;
}

float HeroSystem::GetHeroAddAttr(int heroItemId, EAttr kind) {
  const auto hero = ItemsSystem::GetItem(heroItemId);
  return hero ? skillsOf(*hero, kind) : 0;
}

float HeroSystem::GetAllHeroesAddAttr(EAttr kind, bool containsUnlock) {
  float sum = 0;
  for (const auto& hero : GetAllActiveHeroes()) sum += skillsOf(*hero, kind);
  return containsUnlock ? sum + GetAllHeroesUnlockAddAttr(kind) : sum;
}

float HeroSystem::GetAllHeroesUnlockAddAttr(EAttr kind) {
  float sum = 0;
  for (const auto& hero : GetAllActiveHeroes())
    if (const CharacterDeploy* row = rowOf(hero->itemId); row && row->unlockAttr > 0)
      sum += valueOf(row->unlockAttr, kind);
  return sum;
}

HeroSystem::Figure HeroSystem::GetMoveSpeed(int heroItemId) {
  const CharacterDeploy* row = rowOf(heroItemId);
  const float base = (row ? row->MoveSpeed : 0) + GetHeroAddAttr(heroItemId, EAttr::MoveSpeed);
  const float factor = UIAttrHelper::GetTotalAttr(EAttr::MoveSpeedFactor);
  return {base * (1 + factor), base, factor};
}

HeroSystem::Figure HeroSystem::GetPickupRange(int heroItemId) {
  const CharacterDeploy* row = rowOf(heroItemId);
  const float base = row ? row->PickupRadius : 0;
  const float factor = UIAttrHelper::GetTotalAttr(EAttr::PickRangeFactor);
  return {base * (1 + factor), base, factor};
}

int HeroSystem::GetMaxHp(int heroItemId) {
  const CharacterDeploy* row = rowOf(heroItemId);
  return (row ? row->BaseHp : 0) + toInt(GetHeroAddAttr(heroItemId, EAttr::MaxHp));
}

HeroSystem::Attack HeroSystem::GetHeroAtk(int heroItemId) {
  Attack attack;
  if (const auto hero = ItemsSystem::GetItem(heroItemId))
    if (const HeroLevelUpDeploy* row = HeroLevelUpDeploy::GetDeploy(std::max(hero->lv, 1))) attack.levelUp = row->atk;
  attack.unlock = GetAllHeroesUnlockAddAttr(EAttr::HeroAtk);
  attack.words = GetAllHeroesAddAttr(EAttr::HeroAtk, false);
  attack.value = attack.words + (attack.levelUp + attack.unlock);
  return attack;
}
