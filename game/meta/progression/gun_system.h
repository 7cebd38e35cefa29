// The player's guns. They are named by their items.
#pragma once

#include "game/meta/data/player_data.h"

struct GunSystem {
  static std::vector<std::shared_ptr<ItemStruct>> GetAllActiveGuns();
  static int GetLevel(int gunItemId); // 1 when it is not owned
  static float GetBulletDamage(int gunItemId);
  static float GetTotalAddAttr(EAttr kind); // what all guns add, by their levels and by owning them
};
