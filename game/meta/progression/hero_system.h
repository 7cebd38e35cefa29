// The player's heroes: attributes, skills and upgrades. The functions take the item ids of heroes.
#pragma once

#include "engine/async/task.h"
#include "game/meta/data/player_data.h"

#include <string>
#include <string_view>

struct HeroSystem {
  static std::shared_ptr<ItemStruct> GetHeroData(int heroItemId); // null if he is not owned
  // Returns all heroes that the player owns.
  static Records<ItemStruct> GetAllActiveHeroes();
  static int GetLevel(int heroItemId); // 1 if he is not owned
  static int GetStar(int heroItemId);
  static bool IsMaxStar(int heroItemId);
  static bool IsFullLevel(int heroItemId);     // at the highest level that any star allows
  static int GetMaxLevelLimit(int heroItemId); // highest level that his star allows
  // Return the item id of the hero's pieces ("debris"), and how many of them the next star costs.
  static int GetDebrisItemId(int heroItemId);
  static int GetStarUpNeedDebris(int heroItemId);
  static std::vector<int> GetHeroStarSkills(int heroItemId); // skills that his stars have unlocked

  // ---- bonuses from skills. Functions with "Unlock" in their name refer to the bonus that all heroes get because the
  // player owns a certain hero.
  // Return the bonus that a single hero gets from his skills.
  static float GetHeroAttr(const ItemStruct& hero, EAttr attribute);
  static float GetHeroAddAttr(int heroItemId, EAttr attribute);
  // Returns the sum of GetHeroAttr over all owned heroes. containsUnlock: adds the bonus for owning them.
  static float GetAllHeroesAddAttr(EAttr attribute, bool containsUnlock);
  static float GetAllHeroesUnlockAddAttr(EAttr attribute); // bonus for owning heroes
  static std::string GetUnlockAttrStr(int heroItemId);     // description of the bonus for owning him

  // ---- attributes, and the parts that they are computed from
  struct Stat {
    // value = base * (1 + factor)
    float value = 0, base = 0, factor = 0;
  };
  static Stat GetMoveSpeed(int heroItemId);
  static Stat GetPickupRange(int heroItemId);
  static int GetMaxHp(int heroItemId);
  // `value` is the sum of the others: `unlock` for owning heroes, `levelUp` for the hero's level, `words` for the
  // skills of all heroes.
  struct Attack {
    float value = 0, unlock = 0, levelUp = 0, words = 0;
  };
  static Attack GetHeroAtk(int heroItemId);
  static float GetHeroAtkAfterLevelUp(int heroItemId);
  static float GetLevelUpAtk(int heroItemId); // the part of GetHeroAtk that comes from the hero's level

  // ---- upgrades
  static bool CheckCanLevelUp(int heroItemId);
  static bool CheckCanStarUp(int heroItemId);
  // Return 1: done, -1: not owned, -2: at the maximum, -3: no table row for the next level or star, -4: the row has no
  // price, -5: too few items
  static int RpcLevelUp(int heroItemId);
  static int RpcStarUp(int heroItemId);
  static RpcResult RpcResetLevel(int heroItemId); // refunds what the levels cost; -1: at level 1

  // ---- purchase in the store. Errors: -1: no such hero, -2: not for sale
  static engine::Task<RpcResult> RpcPurchaseHero(int heroItemId);
  static std::vector<ItemStruct> OnPurchaseSuccess(std::string_view productId); // grants the hero
};
