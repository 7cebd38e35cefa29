// The player's guns: damage, bonuses and upgrades. The functions take the item id of a gun.
#pragma once

#include "engine/async/task.h"
#include "game/meta/data/player_data.h"

#include <string_view>

struct GunSystem {
  static std::shared_ptr<ItemStruct> GetGunData(int gunItemId); // null when it is not owned
  // Returns all guns that the player owns.
  static Records<ItemStruct> GetAllActiveGuns();
  static int GetLevel(int gunItemId);  // 1 when it is not owned
  static int GetRarity(int gunItemId); // 1 to 6, by its level

  static int GetLevelBulletDamage(int gunItemId, int level);
  static float GetBulletDamage(int gunItemId);

  // ---- bonus to an attribute from all guns that the player owns
  static float GetTotalUnlockAddAttr(EAttr attribute);  // bonus for owning the guns
  static float GetTotalLevelUpAddAttr(EAttr attribute); // bonus for the levels of the guns
  static float GetTotalAddAttr(EAttr attribute);        // sum of both bonuses
  struct Bonus {
    float value = 0;
    EAttr kind{}; // attribute that is increased
  };
  static Bonus GetGunLevelUpAddAttr(int gunItemId); // bonus of a single gun for its level

  // ---- upgrades
  static bool CheckGunCanLevelUp(int gunItemId);
  // Returns 1: done, -1: not owned, -2: at the highest level, -3: no row for the level, -4: too few pieces, -5: too few
  // other items
  static int RpcLevelUp(int gunItemId);
  static RpcResult RpcResetLevel(int gunItemId); // refunds what the levels cost; -1: not above level 1

  // ---- purchase in the store. Errors: -1: no such gun, -2: not for sale
  static engine::Task<RpcResult> RpcPurchaseGun(int gunItemId);
  static std::vector<ItemStruct> OnPurchaseSuccess(std::string_view productId); // grants the gun
};
