/*
 * Searches the upgrade tables for the highest star or level, and for the row that a battle skill
 * or a gun's pieces belong to.
 */
#include "game/meta/data/hero_tables.h"

int HeroStarUpDeploy::GetMaxStar() { return Highest(&HeroStarUpDeploy::id, -1); }
int HeroLevelUpDeploy::GetMaxStar() { return Highest(&HeroLevelUpDeploy::id, -1); }

std::vector<ItemStruct> HeroLevelUpDeploy::GetCostItems() const {
  return makeItems({{costItemId1, costItemCount1}, {costItemId2, costItemCount2}});
}

// ---- skills

const HeroSkillDeploy* HeroSkillDeploy::GetDeployBySkillId(int skillId) {
  // Rows without a battle skill have SkillId 0, so passing 0 matches the first of those.
  return First([&](const HeroSkillDeploy& row) { return row.SkillId == skillId; });
}

// ---- guns

const GunListDeploy* GunListDeploy::GetDeployByDebrisId(int debrisId) {
  return First([&](const GunListDeploy& row) { return row.debrisId == debrisId; });
}

int GunLevelUpDeploy::GetMaxLevel() { return Highest(&GunLevelUpDeploy::id, 0); }
