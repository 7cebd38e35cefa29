// Texts that tell the player how to get locked items and features.
#pragma once

#include <string>

enum class EModule : int;

struct Unlocks {
  struct Unlock {
    // False if neither a mission nor a player level gives the item.
    bool known = false;
    std::string text; // "???" when unknown
  };
  static Unlock GetItemUnlockDesc(int itemId);
  static std::string GetModuleUnlockDesc(EModule module);
  struct GunHeroUnlock {
    std::string text;
    bool isShop = false; // whether the item can be bought in the shop
  };
  static GunHeroUnlock GetGunHeroUnlockDesc(int itemId, bool isHero);
};
