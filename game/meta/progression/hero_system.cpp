/*
 * Derives hero levels, stars, bonuses and attributes from inventory entries and the hero tables,
 * and carries out upgrades, level resets and store purchases. It keeps no state of its own: a hero
 * is an inventory entry whose `lv` holds his level and `ra` his star. nextLevel and nextStar make
 * the checks and build the prices for both the CheckCan and the Rpc functions, so the two can't
 * disagree. An upgrade pays first, then raises the number in the entry, and after that saves and
 * notifies the listeners.
 */
#include "game/meta/progression/hero_system.h"

#include "engine/base/maths.h"
#include "engine/base/text.h"
#include "game/meta/data/hero_tables.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/module.h"
#include "game/meta/data/player.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/logger.h"
#include "game/meta/progression/task_system.h"
#include "game/meta/progression/ui_attr_helper.h"
#include "game/meta/shop/purchase_system.h"
#include "game/shell/battle_tables.h"
#include "game/shell/dbg.h"
#include "game/shell/game_event.h"

#include <algorithm>

using namespace engine;

namespace {

// Goes from the item id to the items row and on to the character row. Null if either is missing,
// so callers have to check.
const CharacterDeploy* heroRowOf(int heroItemId) {
  const ItemsDeploy* item = ItemsDeploy::GetDeploy(heroItemId);
  return item ? item->GetHeroDeploy() : nullptr;
}

// Ids of 0 or less mean no skill and skip the lookup. A skill for another attribute adds 0, so
// callers can sum over a hero's skills without filtering them.
float skillBonus(int skill, EAttr attribute) {
  const HeroSkillDeploy* row = skill > 0 ? findRowOrLog<HeroSkillDeploy>(skill) : nullptr;
  return row && row->Type == attribute ? row->AddValue : 0;
}

// Whether a hero can get the next level or star, and its price. `result` is 1 if he can, else the error code of
// RpcLevelUp.
struct UpgradeStep {
  int result = 1;
  // Empty for the codes -1 to -4, filled for 1 and -5.
  std::vector<ItemStruct> price;
};

// The row of the current level holds the price of the next one: row 3 is paid to go from level 3
// to 4. RpcResetLevel relies on the same numbering.
UpgradeStep nextLevel(int heroItemId) {
  const auto hero = HeroSystem::GetHeroData(heroItemId);
  if (!hero) return {-1, {}};
  // The limit comes from the star, so a hero can stop here although the table has more levels. He
  // then needs a star first.
  if (hero->lv >= HeroSystem::GetMaxLevelLimit(heroItemId)) return {-2, {}};
  const HeroLevelUpDeploy* row = HeroLevelUpDeploy::GetDeploy(hero->lv);
  if (!row) return {-3, {}};
  const std::vector<ItemStruct> price = row->GetCostItems();
  // hasEnoughItems accepts an empty list, so without this check a row without a price would give a
  // free level.
  if (price.empty()) return {-4, {}};
  return {ItemsSystem::hasEnoughItems(price) ? 1 : -5, price};
}

UpgradeStep nextStar(int heroItemId) {
  const auto hero = HeroSystem::GetHeroData(heroItemId);
  if (!hero) return {-1, {}};
  if (HeroSystem::IsMaxStar(heroItemId)) return {-2, {}};
  // A star of 0 is priced from row 1, as in GetStarUpNeedDebris.
  const HeroStarUpDeploy* row = HeroStarUpDeploy::GetDeploy(std::max(hero->ra, 1));
  if (!row) return {-3, {}};
  std::vector<ItemStruct> price = makeItems({{row->costItemId, row->costItemCount}});
  // Without a character row the piece id is 0. hasEnoughItem rejects that id, so the result is -5.
  price.push_back(ItemsSystem::newStruct(HeroSystem::GetDebrisItemId(heroItemId), row->costDebrisCount));
  return {ItemsSystem::hasEnoughItems(price) ? 1 : -5, price};
}

// Call it after the entry has changed: the event carries just the item id, so listeners have to
// read the new level or star from the inventory.
void notifyChange(Event<int> event, int heroItemId) {
  Player::Save(false);
  GameEventCenter::Send(GameEvent::RefreshRedTip, EModule::Hero);
  GameEventCenter::Send(event, heroItemId);
}

} // namespace

std::shared_ptr<ItemStruct> HeroSystem::GetHeroData(int heroItemId) { return ItemsSystem::GetItem(heroItemId); }

Records<ItemStruct> HeroSystem::GetAllActiveHeroes() { return ItemsSystem::GetItemsByCategory(EItemCategory::Hero); }

int HeroSystem::GetLevel(int heroItemId) {
  const auto hero = GetHeroData(heroItemId);
  return hero ? hero->lv : 1;
}

int HeroSystem::GetStar(int heroItemId) {
  const auto hero = GetHeroData(heroItemId);
  return hero ? hero->ra : 1;
}

bool HeroSystem::IsMaxStar(int heroItemId) {
  const auto hero = GetHeroData(heroItemId);
  return hero && hero->ra >= HeroStarUpDeploy::GetMaxStar();
}

// Takes the number of rows as the top level, which requires levels numbered from 1 without gaps.
bool HeroSystem::IsFullLevel(int heroItemId) { return GetLevel(heroItemId) >= HeroLevelUpDeploy::GetTable().Count(); }

// A hero who is not owned gets the limit of star 1. A star without a row gives 0, which blocks
// levelling.
int HeroSystem::GetMaxLevelLimit(int heroItemId) {
  const HeroStarUpDeploy* row = HeroStarUpDeploy::GetDeploy(GetStar(heroItemId));
  return row ? row->maxLevel : 0;
}

int HeroSystem::GetDebrisItemId(int heroItemId) {
  const CharacterDeploy* row = heroRowOf(heroItemId);
  return row ? row->debrisItemId : 0;
}

// Returns how many pieces ("debris") the next star costs.
int HeroSystem::GetStarUpNeedDebris(int heroItemId) {
  const HeroStarUpDeploy* row = HeroStarUpDeploy::GetDeploy(std::max(GetStar(heroItemId), 1));
  return row ? row->costDebrisCount : 0;
}

std::vector<int> HeroSystem::GetHeroStarSkills(int heroItemId) {
  const auto hero = GetHeroData(heroItemId);
  const CharacterDeploy* row = hero ? heroRowOf(heroItemId) : nullptr;
  if (!row) return {};
  std::vector<int> skills = row->GetStarSkills();
  // The list has to be ordered by star. With five skills, 2 stars keep the first two, 9 stars keep
  // all five, and a negative star keeps none.
  skills.resize(std::clamp<std::size_t>(std::max(hero->ra, 0), 0, skills.size()));
  return skills;
}

// ---- bonuses from skills

// Returns the bonus to an attribute from the skills that the hero has unlocked with his stars and levels.
float HeroSystem::GetHeroAttr(const ItemStruct& hero, EAttr attribute) {
  // Reads level and star from the struct passed in, not from the inventory, so
  // GetHeroAtkAfterLevelUp can ask for a level that the hero has not reached yet.
  const CharacterDeploy* row = heroRowOf(hero.itemId);
  if (!row) return 0;
  float sum = 0;
  // Star skills add up: 3 stars give the skills of stars 1, 2 and 3. Stars above 6 add nothing.
  for (int star = 1; star <= std::min(hero.ra, 6); ++star) sum += skillBonus(row->GetStarSkill(star), attribute);
  for (const auto& [level, skill] : row->GetLevelSkills())
    if (level <= hero.lv) sum += skillBonus(skill, attribute);
  return sum;
}

float HeroSystem::GetHeroAddAttr(int heroItemId, EAttr attribute) {
  const auto hero = GetHeroData(heroItemId);
  return hero ? GetHeroAttr(*hero, attribute) : 0;
}

float HeroSystem::GetAllHeroesAddAttr(EAttr attribute, bool containsUnlock) {
  float sum = 0;
  for (const auto& hero : GetAllActiveHeroes()) sum += GetHeroAttr(*hero, attribute);
  return containsUnlock ? sum + GetAllHeroesUnlockAddAttr(attribute) : sum;
}

// Returns the bonus to an attribute that all heroes get because the player owns certain heroes.
float HeroSystem::GetAllHeroesUnlockAddAttr(EAttr attribute) {
  // Depends on ownership alone; levels and stars play no part.
  float sum = 0;
  for (const auto& hero : GetAllActiveHeroes())
    if (const CharacterDeploy* row = heroRowOf(hero->itemId)) sum += skillBonus(row->unlockAttr, attribute);
  return sum;
}

// Returns the description of the bonus that the player gets for owning the hero.
std::string HeroSystem::GetUnlockAttrStr(int heroItemId) {
  const CharacterDeploy* row = heroRowOf(heroItemId);
  const HeroSkillDeploy* skill = row && row->unlockAttr > 0 ? findRowOrLog<HeroSkillDeploy>(row->unlockAttr) : nullptr;
  return skill ? skill->GetDesc() : "";
}

// ---- attributes

HeroSystem::Stat HeroSystem::GetMoveSpeed(int heroItemId) {
  const CharacterDeploy* row = heroRowOf(heroItemId);
  // The skill bonus is added before the factor applies. With 4 from the table, a bonus of 0.5 and
  // a factor of 0.2, the speed is 4.5 * 1.2 = 5.4.
  const float base = (row ? row->MoveSpeed : 0) + GetHeroAddAttr(heroItemId, EAttr::MoveSpeed);
  const float factor = UIAttrHelper::GetTotalAttr(EAttr::MoveSpeedFactor);
  return {base * (1 + factor), base, factor};
}

HeroSystem::Stat HeroSystem::GetPickupRange(int heroItemId) {
  const CharacterDeploy* row = heroRowOf(heroItemId);
  // Unlike the move speed, the base is the plain table value, without a bonus from skills.
  const float base = row ? row->PickupRadius : 0;
  const float factor = UIAttrHelper::GetTotalAttr(EAttr::PickRangeFactor);
  return {base * (1 + factor), base, factor};
}

int HeroSystem::GetMaxHp(int heroItemId) {
  const CharacterDeploy* row = heroRowOf(heroItemId);
  // Converted after summing, so fractions of single skills add up first: two bonuses of 0.5 give 1
  // HP.
  return (row ? row->BaseHp : 0) + toInt(GetHeroAddAttr(heroItemId, EAttr::MaxHp));
}

// `atk` is the total for a level, not the gain over the previous one, so one row is enough.
float HeroSystem::GetLevelUpAtk(int heroItemId) {
  const auto hero = GetHeroData(heroItemId);
  const HeroLevelUpDeploy* row = hero ? HeroLevelUpDeploy::GetDeploy(std::max(hero->lv, 1)) : nullptr;
  return row ? row->atk : 0;
}

HeroSystem::Attack HeroSystem::GetHeroAtk(int heroItemId) {
  Attack attack;
  attack.levelUp = GetLevelUpAtk(heroItemId);
  attack.unlock = GetAllHeroesUnlockAddAttr(EAttr::HeroAtk);
  // Sums over all owned heroes, so upgrading one hero can raise the attack of the others. `false`
  // leaves out the unlock bonus, which is already in `unlock` and would count twice.
  attack.words = GetAllHeroesAddAttr(EAttr::HeroAtk, false);
  attack.value = attack.words + (attack.levelUp + attack.unlock);
  return attack;
}

// Swaps the level part and adds the hero's own skills that the new level unlocks. With a value of
// 100, of which 50 from the level, a next row of 60 and a new skill worth 5, the result is 100 +
// 10 + 5 = 115. The star's level limit is not checked.
float HeroSystem::GetHeroAtkAfterLevelUp(int heroItemId) {
  const Attack current = GetHeroAtk(heroItemId);
  const auto hero = GetHeroData(heroItemId);
  const HeroLevelUpDeploy* row = hero ? HeroLevelUpDeploy::GetDeploy(hero->lv + 1) : nullptr;
  if (!row) return current.value;
  // Works on a copy, so the preview leaves the inventory entry as it is.
  ItemStruct upgraded = *hero;
  ++upgraded.lv;
  const float addedBonus = GetHeroAttr(upgraded, EAttr::HeroAtk) - GetHeroAttr(*hero, EAttr::HeroAtk);
  return current.value + (row->atk - current.levelUp) + addedBonus;
}

// ---- upgrades

bool HeroSystem::CheckCanLevelUp(int heroItemId) { return nextLevel(heroItemId).result == 1; }
bool HeroSystem::CheckCanStarUp(int heroItemId) { return nextStar(heroItemId).result == 1; }

int HeroSystem::RpcLevelUp(int heroItemId) {
  const auto [result, price] = nextLevel(heroItemId);
  if (result != 1) return result;
  // Paying notifies item listeners, who still see the old level at this point.
  ItemsSystem::costItems(EReason::HeroLevelUp, price);
  // The entry can't be null here, as nextLevel returns 1 only for an owned hero.
  const int level = ++GetHeroData(heroItemId)->lv;
  notifyChange(GameEvent::HeroLevelUp, heroItemId);
  TaskSystem::OnHeroLevelUp(level);
  Lobby::Logger::LogHero("levelup", heroItemId, level - 1, level);
  return 1;
}

int HeroSystem::RpcStarUp(int heroItemId) {
  const auto [result, price] = nextStar(heroItemId);
  if (result != 1) return result;
  ItemsSystem::costItems(EReason::HeroStarUp, price);
  const int star = ++GetHeroData(heroItemId)->ra;
  notifyChange(GameEvent::HeroStarUp, heroItemId);
  TaskSystem::OnHeroStarUp(star);
  Lobby::Logger::LogHero("starup", heroItemId, star - 1, star);
  return 1;
}

RpcResult HeroSystem::RpcResetLevel(int heroItemId) {
  const int level = GetLevel(heroItemId);
  // Also covers heroes who are not owned, since GetLevel gives 1 for them. The entry can therefore
  // be dereferenced below.
  if (level < 2) return {-1, {}};
  std::vector<ItemStruct> paid;
  // Sums the prices of the levels gained: a hero at level 4 gets back rows 1, 2 and 3. Rows that
  // are missing are skipped, and stars are not refunded.
  for (int i = 1; i < level; ++i)
    if (const HeroLevelUpDeploy* row = findRowOrLog<HeroLevelUpDeploy>(i))
      ItemsSystem::merge(paid, row->GetCostItems());
  // Set before the refund, so listeners to the refunded items already see level 1.
  GetHeroData(heroItemId)->lv = 1;
  RpcResult result{1, ItemsSystem::addItems(EReason::HeroResetLv, paid)};
  // The same event as for a level-up, so its listeners can't assume that the level has risen.
  notifyChange(GameEvent::HeroLevelUp, heroItemId);
  Lobby::Logger::LogHero("resetlv", heroItemId, level, 1);
  return result;
}

// ---- purchase

Task<RpcResult> HeroSystem::RpcPurchaseHero(int heroItemId) {
  // Starts the purchase and grants nothing itself; OnPurchaseSuccess finds the hero again by his
  // product id.
  const CharacterDeploy* row = heroRowOf(heroItemId);
  if (!row) co_return RpcResult{-1, {}};
  if (row->productId.empty()) co_return RpcResult{-2, {}};
  co_return co_await PurchaseSystem::Buy(row->productId);
}

std::vector<ItemStruct> HeroSystem::OnPurchaseSuccess(std::string_view productId) {
  // The first match wins, so product ids have to be unique. The check for an empty id keeps it
  // from matching heroes who are not for sale.
  const CharacterDeploy* row =
      CharacterDeploy::First([&](const auto& hero) { return !productId.empty() && hero.productId == productId; });
  const ItemsDeploy* item = row ? ItemsDeploy::GetDeployByTableId(EItemCategory::Hero, row->id) : nullptr;
  if (!item) {
    Dbg::LogError(formatText("purchase hero error, productId:{0}", productId));
    return {};
  }
  // If the player already owns the hero, he gets pieces, and the list holds both the hero and the
  // pieces.
  std::vector<ItemStruct> granted = ItemsSystem::AddItem(EReason::Purchase, item->id, 1);
  GameEventCenter::Send(GameEvent::RefreshRedTip, EModule::Hero);
  Player::Save(true);
  return granted;
}
