// The player's heroes. They are named by their items.
#pragma once

#include "game/meta/data/player_data.h"

struct CharacterDeploy;

struct HeroSystem {
  static std::vector<std::shared_ptr<ItemStruct>> GetAllActiveHeroes();
  static int GetLevel(int heroItemId); // 1 when he is not owned
  static int GetStar(int heroItemId);

  // ---- what skills add: of one hero, of all, and by owning them
  static float GetHeroAddAttr(int heroItemId, EAttr kind);
  static float GetAllHeroesAddAttr(EAttr kind, bool containsUnlock);
  static float GetAllHeroesUnlockAddAttr(EAttr kind);

  // ---- his figures, and what they are made of
  struct Figure {
    float value = 0, base = 0, factor = 0;
  };
  static Figure GetMoveSpeed(int heroItemId);
  static Figure GetPickupRange(int heroItemId);
  static int GetMaxHp(int heroItemId);
  struct Attack {
    float value = 0, unlock = 0, levelUp = 0, words = 0;
  };
  static Attack GetHeroAtk(int heroItemId);
};
