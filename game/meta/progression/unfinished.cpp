// Rules whose bodies come next.
#include "game/meta/data/player.h"
#include "game/meta/progression/bag_system.h"
#include "game/meta/progression/chip_system.h"
#include "game/meta/progression/gun_system.h"
#include "game/meta/progression/hero_system.h"
#include "game/meta/progression/level_system.h"
#include "game/meta/progression/monster_library_system.h"
#include "game/meta/progression/power_system.h"
#include "game/meta/progression/talent_system.h"

using namespace engine;

// Defines methods of the bag, item, level, power, hero, gun, chip, talent and monster library
// systems, many of which answer with a constant whatever their arguments are. The live answers
// come from two sources: references into the player's data through Player::Part, and item lookups
// through ItemsSystem, which hold heroes, guns, chips, missions and the power count. Requests that
// return a result code give a negative number and no reward items, and they leave the player's
// data as it was. Callers can therefore take the same path as for a refused request.
Records<ItemStruct> BagSystem::GetBagList() { return {}; }

Records<ItemStruct> ItemsSystem::GetMissions() { return GetItemsByCategory(EItemCategory::Mission); }
std::shared_ptr<ItemStruct> ItemsSystem::getMission(int) { return nullptr; }
// Answers false even for an empty list, so a caller that asks before paying stops here.
bool ItemsSystem::hasEnoughItems(const std::vector<ItemStruct>&) { return false; }
// Takes nothing and reports failure. Callers must not hand out what the cost was meant to pay for.
bool ItemsSystem::costItems(EReason, const std::vector<ItemStruct>&) { return false; }
// Leaves the first list as it is, so neither new entries nor added counts appear in it.
void ItemsSystem::merge(std::vector<ItemStruct>&, const std::vector<ItemStruct>&) {}
int ItemsSystem::RandomBook(int, int, int, int, int) { return 5; }
// Both ends belong to the range: 11 and 15 are normal books, 10 and 16 are not.
bool ItemsSystem::IsNormalBook(int itemId) { return itemId >= 11 && itemId <= 15; }

float LevelSystem::GetLevelPercent() { return 0; }
std::vector<ItemStruct> LevelSystem::rpcGetRewards(int, bool) { return {}; }

// The reference points into the player's data, so a write through it changes that data directly,
// without a setter.
PowerStruct& PowerSystem::GetData() { return Player::Part(&PlayerData::power); }
// The amount of power is an item count and is not read from the struct that GetData returns. Code
// that changes power has to change the item.
int PowerSystem::GetCurrPower() { return ItemsSystem::GetItemCount(EValueType::Power); }
int64_t PowerSystem::GetNextTime() { return -1; }
bool PowerSystem::CostPower(int) { return false; }
int PowerSystem::GetMaxBuyCount() { return 0; }
int PowerSystem::GetBuyPowerLeftCount() { return 0; }
int PowerSystem::GetBuyCost() { return 0; }
// Gives the same -2 as RpcBuyPower, so the check and the request agree.
int PowerSystem::CheckCanBuyPower() { return -2; }
RpcResult PowerSystem::RpcBuyPower() { return {-2, {}}; }
int PowerSystem::GetAdLeftCount() { return 0; }
bool PowerSystem::CheckCanAdPower() { return false; }
RpcResult PowerSystem::RpcAdGetPower() { return {-1, {}}; }

// Heroes are items, so the item id alone finds the record. GetGunData does the same for guns.
std::shared_ptr<ItemStruct> HeroSystem::GetHeroData(int heroItemId) { return ItemsSystem::GetItem(heroItemId); }
bool HeroSystem::IsMaxStar(int) { return false; }
bool HeroSystem::IsFullLevel(int) { return false; }
int HeroSystem::GetMaxLevelLimit(int) { return 1; }
int HeroSystem::GetDebrisItemId(int) { return 0; }
// A need of 0 does not make the step free, because CheckCanStarUp still answers false.
int HeroSystem::GetStarUpNeedDebris(int) { return 0; }
std::vector<int> HeroSystem::GetHeroStarSkills(int) { return {}; }
// Zero is neutral in a sum of bonuses, but it would wipe out a product if used as a factor.
float HeroSystem::GetHeroAttr(const ItemStruct&, EAttr) { return 0; }
std::string HeroSystem::GetUnlockAttrStr(int) { return ""; }
float HeroSystem::GetLevelUpAtk(int) { return 0; }
bool HeroSystem::CheckCanLevelUp(int) { return false; }
bool HeroSystem::CheckCanStarUp(int) { return false; }
int HeroSystem::RpcLevelUp(int) { return -1; }
int HeroSystem::RpcStarUp(int) { return -1; }
RpcResult HeroSystem::RpcResetLevel(int) { return {-1, {}}; }
// The co_return makes this a coroutine, so the caller has to await the task to read the code. No
// purchase is started.
Task<RpcResult> HeroSystem::RpcPurchaseHero(int) { co_return RpcResult{-1, {}}; }
// An empty list means that no items are granted for the product.
std::vector<ItemStruct> HeroSystem::OnPurchaseSuccess(std::string_view) { return {}; }

std::shared_ptr<ItemStruct> GunSystem::GetGunData(int gunItemId) { return ItemsSystem::GetItem(gunItemId); }
int GunSystem::GetRarity(int) { return 1; }
int GunSystem::GetLevelBulletDamage(int, int) { return 0; }
float GunSystem::GetTotalUnlockAddAttr(EAttr) { return 0; }
float GunSystem::GetTotalLevelUpAddAttr(EAttr) { return 0; }
// The braces value-initialize the bonus, so callers get a complete object and need no null check.
GunSystem::Bonus GunSystem::GetGunLevelUpAddAttr(int) { return {}; }
bool GunSystem::CheckGunCanLevelUp(int) { return false; }
int GunSystem::RpcLevelUp(int) { return -1; }
RpcResult GunSystem::RpcResetLevel(int) { return {-1, {}}; }
Task<RpcResult> GunSystem::RpcPurchaseGun(int) { co_return RpcResult{-1, {}}; }
std::vector<ItemStruct> GunSystem::OnPurchaseSuccess(std::string_view) { return {}; }

Records<ItemStruct> ChipSystem::GetChipList() { return ItemsSystem::GetItemsByCategory(EItemCategory::Chip); }
void ChipSystem::GmAddChipAll() {}
void ChipSystem::RpcSwitchSuit(int) {}
int ChipSystem::RpcEquipChip(int, int, int) { return -1; }
// The code is -3 here but -1 in RpcEquipChip. Test for a negative value rather than for one number
// when both are handled together.
int ChipSystem::RpcUnEquipChip(int, int) { return -3; }
int ChipSystem::RpcLockChip(int) { return -1; }
int ChipSystem::RpcUnlockChip(int) { return -1; }
Records<ItemStruct> ChipSystem::GetFreeChips() { return {}; }
ChipSystem::PrepareMergeChipInfo ChipSystem::PrepareMergeData(const Records<ItemStruct>&) { return {}; }
bool ChipSystem::CheckCanAutoMerge() { return false; }
RpcResult ChipSystem::RpcAutoMergeChips() { return {-1, {}}; }
RpcResult ChipSystem::RpcAddChip(int, EReason) { return {-2, {}}; }
int ChipSystem::RpcRandomChipWord(int) { return -1; }
bool ChipSystem::NeedRedTips() { return false; }

// Refers to the list inside the player's talent data. GetTalentLastRandom refers to another member
// of the same data, so changes to one leave the other alone.
std::vector<ValueKV>& TalentSystem::GetData() { return Player::Part(&PlayerData::talents).list; }
std::vector<int>& TalentSystem::GetTalentLastRandom() { return Player::Part(&PlayerData::talents).last; }
int TalentSystem::GetTalentMaxLevel(ETalentId) { return 0; }
bool TalentSystem::IsAllMaxLevel(int) { return false; }
int TalentSystem::GetTotalLevel() { return 0; }
int TalentSystem::GetLevelCostGold(int) { return 0; }
int TalentSystem::GetCostGold() { return 0; }
int TalentSystem::GetTotalCost() { return 0; }
int TalentSystem::RandResult(bool, const std::vector<int>&) { return 0; }
int TalentSystem::RpcRandomTalents(bool, int) { return -3; }
int TalentSystem::RpcRandomAd(int) { return -3; }
int TalentSystem::RpcLearnTalent(int) { return -1; }
RpcResult TalentSystem::RpcReset() { return {-1, {}}; }

MonsterLibStruct& MonsterLibrarySystem::GetData() { return Player::Part(&PlayerData::monsterLib); }
// Drops the kill list, which fits GetMonsterKillCount answering 0 for each monster.
void MonsterLibrarySystem::OnMissionEnd(const std::vector<ValueKV>&) {}
int MonsterLibrarySystem::GetMonsterKillCount(int) { return 0; }
bool MonsterLibrarySystem::CheckMonsterCardUnlock(int) { return false; }
bool MonsterLibrarySystem::HasGetReward(int) { return false; }
int MonsterLibrarySystem::GetMonsterActiveCount() { return 0; }
// The pointer is not read, so null is accepted.
bool MonsterLibrarySystem::CheckMonsterCardRedDot(const std::vector<int>*) { return false; }
RpcResult MonsterLibrarySystem::RpcGetAllMonsterCardReward() { return {-1, {}}; }
