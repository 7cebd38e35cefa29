#include "game/meta/progression/gun_system.h"

#include "engine/base/maths.h"
#include "game/meta/data/hero_tables.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/progression/items_system.h"
#include "game/shell/battle_tables.h"

#include <algorithm>

using namespace engine;

Records<ItemStruct> GunSystem::GetAllActiveGuns() { return ItemsSystem::GetItemsByCategory(EItemCategory::Gun); }

int GunSystem::GetLevel(int gunItemId) {
  const auto gun = ItemsSystem::GetItem(gunItemId);
  return gun ? gun->lv : 1;
}

float GunSystem::GetBulletDamage(int gunItemId) {
  const ItemsDeploy* item = ItemsDeploy::GetDeploy(gunItemId);
  const GunDeploy* gun = item ? item->GetGunDeploy() : nullptr;
  const GunLevelUpDeploy* level = GunLevelUpDeploy::GetDeploy(GetLevel(gunItemId));
  if (!gun || !level) return 0;
  return static_cast<float>(roundEven(gun->BaseAtk * (1 + level->bulletDamage)));
}

float GunSystem::GetTotalAddAttr(EAttr kind) {
  float byOwning = 0, byLevels = 0;
  for (const auto& gun : GetAllActiveGuns()) {
    const ItemsDeploy* item = ItemsDeploy::GetDeploy(gun->itemId);
    const GunListDeploy* row = item ? item->GetGunListDeploy() : nullptr;
    if (!row) continue;
    if (row->unlockType == kind) byOwning += row->unlockValue;
    if (const GunLevelUpDeploy* level = GunLevelUpDeploy::GetDeploy(std::max(gun->lv, 1));
        level && row->otherDamageType == kind)
      byLevels += level->otherDamage;
  }
  return byOwning + byLevels;
}
