// The player's guns: what they do, and how they grow. They are named by their items.
#pragma once

#include "engine/async/task.h"
#include "game/meta/data/player_data.h"

#include <string_view>

struct GunSystem {
  static std::shared_ptr<ItemStruct> GetGunData(int gunItemId); // null when it is not owned
  static Records<ItemStruct> GetAllActiveGuns();
  static int GetLevel(int gunItemId);  // 1 when it is not owned
  static int GetRarity(int gunItemId); // its frame, which follows the level

  static int GetLevelBulletDamage(int gunItemId, int level);
  static float GetBulletDamage(int gunItemId);

  // ---- what all guns add: by owning them, by their levels, and both
  static float GetTotalUnlockAddAttr(EAttr kind);
  static float GetTotalLevelUpAddAttr(EAttr kind);
  static float GetTotalAddAttr(EAttr kind);
  struct Bonus {
    float value = 0;
    EAttr kind{};
  };
  static Bonus GetGunLevelUpAddAttr(int gunItemId); // of one gun by its level

  // ---- growing
  static bool CheckGunCanLevelUp(int gunItemId);
  // 1; -1: not owned, -2: as high as it goes, -3: no row for it, -4: too few pieces, -5: something else is missing
  static int RpcLevelUp(int gunItemId);
  static RpcResult RpcResetLevel(int gunItemId); // gives back all that the levels took; -1: it has level 1

  // ---- its offer in the shop. -1: no such gun, -2: it is not sold
  static engine::Task<RpcResult> RpcPurchaseGun(int gunItemId);
  static std::vector<ItemStruct> OnPurchaseSuccess(std::string_view productId);
};
