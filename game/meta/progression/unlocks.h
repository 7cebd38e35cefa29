// Where locked things come from.
#pragma once

#include <string>

enum class EModule : int;

struct Unlocks {
  struct Unlock {
    bool known = false;
    std::string text; // "???" when unknown
  };
  static Unlock GetItemUnlockDesc(int itemId);
  static std::string GetModuleUnlockDesc(EModule module);
  struct GunHeroUnlock {
    std::string text;
    bool isShop = false; // nothing else than the shop's chests has it
  };
  static GunHeroUnlock GetGunHeroUnlockDesc(int itemId, bool isHero);
};
