/*
 * Finds out where a locked item or feature comes from and turns that into a text for the player.
 * The search through the mission and level rewards comes first and is cached per item id. Modules
 * share the id space of items, so a feature is looked up like any other item. Heroes and guns go
 * on through further sources, from the first recharge to the festival, and end at the shop.
 */
#include "game/meta/progression/unlocks.h"

#include "engine/base/text.h"
#include "game/meta/data/hero_tables.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/module.h"
#include "game/meta/data/package_tables.h"
#include "game/meta/data/stage_tables.h"
#include "game/meta/data/task_tables.h"
#include "game/meta/progression/newbee_task_system.h"
#include "game/meta/progression/stage_system.h"
#include "game/meta/shop/festival_system.h"
#include "game/shell/battle_tables.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"

#include <algorithm>
#include <unordered_map>

using namespace engine;

namespace {

bool containsItem(const std::vector<ItemStruct>& items, int itemId) {
  return std::ranges::any_of(items, [=](const ItemStruct& item) { return item.itemId == itemId; });
}
// An id without a table row gives an empty name, so the texts built from it keep their form but
// lack the name.
std::string nameOf(int itemId) {
  const ItemsDeploy* item = ItemsDeploy::GetDeploy(itemId);
  return item ? item->GetName() : std::string();
}

// The first mission and the player level whose rewards include an item; 0 if there is none. Cached, because every
// locked icon needs them and the tables never change.
struct UnlockSource {
  int mission = 0, level = 0;
};
const UnlockSource& findUnlockSource(int itemId) {
  static std::unordered_map<int, UnlockSource> sources;
  // An entry with two zeros is also a finished answer, so items without a source are not searched
  // again. References to the entries stay valid when the map grows, which allows returning one.
  const auto [it, isNew] = sources.try_emplace(itemId);
  UnlockSource& source = it->second;
  if (!isNew) return source;
  // The test for 0 keeps the first match in table order. If rows 3 and 7 both include the item,
  // the result stays 3.
  for (const MissionRewardDeploy& row : MissionRewardDeploy::GetTable())
    if (source.mission == 0 && containsItem(row.GetFirstRewards(EDifficult::Normal), itemId)) source.mission = row.id;
  for (const RoleLevelDeploy& row : RoleLevelDeploy::GetTable())
    if (source.level == 0 && containsItem(row.GetRewards(), itemId)) source.level = row.level;
  return source;
}

// Returns the text for items that are prizes of the festival. It includes the player level that unlocks the festival.
std::string festivalText() {
  // The level is 0 if no level reward includes the festival, and the text then shows a question
  // mark instead.
  const int level = findUnlockSource(static_cast<int>(EModule::Festival)).level;
  return formatText(G::R("{0}({1})"), nameOf(static_cast<int>(EModule::Festival)),
                    formatText(G::R("{0}级"), level > 0 ? toText(level) : "?"));
}

} // namespace

Unlocks::Unlock Unlocks::GetItemUnlockDesc(int itemId) {
  const UnlockSource& source = findUnlockSource(itemId);
  // A reward that is ready to be claimed goes first. Otherwise the player would be told to pass a
  // mission that is already passed.
  if (source.mission > 0 && StageSystem::CheckCanGetFirstReward(source.mission, EDifficult::Normal))
    return {true, G::R("领取奖励")};
  if (source.mission > 0) return {true, formatText(G::R("通过{0}解锁"), nameOf(source.mission))};
  // Reached only without a mission, so a mission wins over a level when both give the item.
  if (source.level > 0) return {true, formatText(G::R("Lv.{0} 解锁"), source.level)};
  return {false, "???"};
}

std::string Unlocks::GetModuleUnlockDesc(EModule module) {
  const Unlock unlock = GetItemUnlockDesc(static_cast<int>(module));
  if (!unlock.known) Dbg::LogError(formatText("GetModuleUnlockDesc error, module:{0}", enumName(module)));
  return unlock.text;
}

// The order of the checks decides the answer, because the first source that matches returns. Only
// the shop text at the end collects several sources.
Unlocks::GunHeroUnlock Unlocks::GetGunHeroUnlockDesc(int itemId, bool isHero) {
  if (const Unlock unlock = GetItemUnlockDesc(itemId); unlock.known) return {unlock.text};
  if (containsItem(FirstRechargeDeploy::GetDeploy().GetDrops(), itemId)) return {G::R("首充礼包")};
  if (const ItemsDeploy* item = ItemsDeploy::GetDeploy(itemId)) {
    const CharacterDeploy* hero = isHero ? item->GetHeroDeploy() : nullptr;
    const GunListDeploy* gun = isHero ? nullptr : item->GetGunListDeploy();
    // An item sold as a product of its own gets just the text for "locked", and isShop stays
    // false.
    if ((hero && !hero->productId.empty()) || (gun && !gun->productId.empty())) return {G::R("未解锁")};
  }
  for (const FestivalRewardDeploy& row : FestivalRewardDeploy::GetTable())
    if (row.reward1 == itemId || row.reward2 == itemId || row.reward3 == itemId)
      // The festival takes place only once. Limited-time packages offer missed prizes later.
      return FestivalSystem::IsOver() ? GunHeroUnlock{nameOf(static_cast<int>(EModule::LimitPackage)), true}
                                      : GunHeroUnlock{festivalText()};

  // The last resort for heroes and guns that matched nothing above, even if no table mentions
  // them.
  GunHeroUnlock shop{G::R("商城宝箱"), true};
  if (NewbeeTaskDeploy::GetDeploy().rewardId == itemId && NewbeeTaskSystem::CheckValid())
    shop.text += "\n" + G::R("新手挑战");
  if (std::ranges::any_of(AchievementDeploy::GetTable(),
                          [=](const AchievementDeploy& row) { return containsItem(row.GetDrops(), itemId); }))
    shop.text += "\n" + G::R("成就奖励");
  return shop;
}
