// The player's heroes: what they can do, and how they grow. They are named by their items.
#pragma once

#include "engine/async/task.h"
#include "game/meta/data/player_data.h"

#include <string>
#include <string_view>

struct HeroSystem {
  static std::shared_ptr<ItemStruct> GetHeroData(int heroItemId); // null when he is not owned
  static Records<ItemStruct> GetAllActiveHeroes();
  static int GetLevel(int heroItemId); // 1 when he is not owned
  static int GetStar(int heroItemId);
  static bool IsMaxStar(int heroItemId);
  static bool IsFullLevel(int heroItemId);     // no star would take him further
  static int GetMaxLevelLimit(int heroItemId); // with the star that he has
  static int GetDebrisItemId(int heroItemId);
  static int GetStarUpNeedDebris(int heroItemId);
  static std::vector<int> GetHeroStarSkills(int heroItemId);

  // ---- what skills add: of one hero, of all, and by owning them
  static float GetHeroAttr(const ItemStruct& hero, EAttr kind);
  static float GetHeroAddAttr(int heroItemId, EAttr kind);
  static float GetAllHeroesAddAttr(EAttr kind, bool containsUnlock);
  static float GetAllHeroesUnlockAddAttr(EAttr kind);
  static std::string GetUnlockAttrStr(int heroItemId);

  // ---- his figures, and what they are made of
  struct Stat {
    float value = 0, base = 0, factor = 0;
  };
  static Stat GetMoveSpeed(int heroItemId);
  static Stat GetPickupRange(int heroItemId);
  static int GetMaxHp(int heroItemId);
  struct Attack {
    float value = 0, unlock = 0, levelUp = 0, words = 0;
  };
  static Attack GetHeroAtk(int heroItemId);
  static float GetHeroAtkAfterLevelUp(int heroItemId);
  static float GetLevelUpAtk(int heroItemId);

  // ---- growing
  static bool CheckCanLevelUp(int heroItemId);
  static bool CheckCanStarUp(int heroItemId);
  // 1; -1: not owned, -2: as high as it goes, -3: no row for it, -4: it has no price, -5: something is missing
  static int RpcLevelUp(int heroItemId);
  static int RpcStarUp(int heroItemId);
  static RpcResult RpcResetLevel(int heroItemId); // gives back all that the levels took; -1: he has level 1

  // ---- his offer in the shop. -1: no such hero, -2: he is not sold
  static engine::Task<RpcResult> RpcPurchaseHero(int heroItemId);
  static std::vector<ItemStruct> OnPurchaseSuccess(std::string_view productId);
};
