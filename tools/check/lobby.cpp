// Checks the tables of the lobby: progress, shop and tasks. Also checks that they match the numbers written in texts
// and code.
#include "engine/base/text.h"
#include "game/meta/data/activity_tables.h"
#include "game/meta/data/challenge_tables.h"
#include "game/meta/data/hero_tables.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/module.h"
#include "game/meta/data/package_tables.h"
#include "game/meta/data/pass_tables.h"
#include "game/meta/data/powerup_tables.h"
#include "game/meta/data/shop_tables.h"
#include "game/meta/data/stage_tables.h"
#include "game/meta/data/task_tables.h"
#include "game/shell/battle_tables.h"
#include "game/shell/time_utils.h"
#include "tools/check/problems.h"
#include "tools/check/rules.h"

#include <algorithm>
#include <set>

using namespace engine;

namespace check {

namespace {

using enum EItemCategory;

// An id without a row in Items belongs to no category. Callers rely on this: checkMissionRewards
// asks about `item->id + 1` even when no such item exists.
bool hasCategory(int itemId, EItemCategory category) {
  const ItemsDeploy* row = ItemsDeploy::BaseDeploy::GetDeploy(itemId);
  return row && row->category == category;
}
template<class List> bool hasAny(const List& ids, EItemCategory category) {
  return std::ranges::any_of(ids, [&](int id) { return hasCategory(id, category); });
}
// Keeps only the ids: amounts are dropped, and an item that several rewards give counts once.
void addItemIds(std::set<int>& ids, const std::vector<ItemStruct>& items) {
  for (const ItemStruct& item : items) ids.insert(item.itemId);
}

// ---- items of a new player

std::set<int> initialItems() {
  // Besides checking the rows, this gathers their ids. checkModules treats them as unlocked from
  // the start, and checkClasses counts the skill classes among them.
  std::set<int> ids;
  for (const ItemsInitDeploy& row : ItemsInitDeploy::GetTable()) {
    ids.insert(row.id);
    require(hasCategory(row.id, Module) || hasCategory(row.id, Mission) || hasCategory(row.id, Gun) ||
                hasCategory(row.id, Hero) || hasCategory(row.id, SkillClass),
            row, "id", "only modules, missions, guns, heroes and skill classes can be given at every login");
  }
  // The first entry spells out std::pair because the type of the whole list is deduced from it;
  // the plain braces after it have no type of their own.
  for (const auto& [category, what] : {std::pair{Gun, "a gun"}, {Hero, "a hero"}})
    require(hasAny(ids, category), ItemsInitDeploy::TableName, formatText("new players need {0}", what));
  // 201 is the first mission. checkMissionRewards lets each mission open only the one after it, so
  // no `openItemId` leads to 201 and it has to be given here.
  require(ids.contains(101) && ids.contains(201), ItemsInitDeploy::TableName, "it needs the rows 101 and 201");
  return ids;
}

// Some challenges offer skills of all classes that the player owns. Checks that the player owns at least six classes
// when such a challenge opens, and at least one that no mission modifier forbids. `unlockingMission` is the mission
// whose reward opens the challenge, null if no mission does.
void checkClasses(std::set<int> ownedItemIds, const MissionRewardDeploy* unlockingMission, std::string_view challenge) {
  // Replays the missions in table order and collects their first rewards. The comparison comes
  // after the adding, so the rewards of `unlockingMission` itself count too. It compares
  // addresses, so the pointer has to point into this table and not to a copy of a row. The set is
  // a parameter by value, so the caller's initial items stay unchanged for the next challenge.
  for (const MissionRewardDeploy& row : MissionRewardDeploy::GetTable()) {
    // Without a mission only the initial items count. This is also the case for a challenge that a
    // level unlocks, because checkModules passes null for it.
    if (!unlockingMission) break;
    addItemIds(ownedItemIds, row.GetFirstRewards(EDifficult::Normal));
    if (&row == unlockingMission) break;
  }
  int classes = 0, alwaysAllowed = 0;
  for (const int id : ownedItemIds)
    if (hasCategory(id, SkillClass)) {
      // The item id of a skill class is its SkillClass id plus 700: item 703 is class 3.
      const SkillClassDeploy* row = SkillClassDeploy::GetDeploy(id - 700);
      const auto banned = [](ESkillClassType type) {
        return type == ESkillClassType::Range || type == ESkillClassType::Summon;
      };
      ++classes;
      // Adds 1 if neither of the two types is forbidden, otherwise 0. A class with the types Range
      // and something else is therefore not counted. An item without a row in SkillClass counts as
      // owned, but not as allowed.
      alwaysAllowed += row && !banned(row->type) && !banned(row->type2);
    }
  require(classes >= 6, ItemsInitDeploy::TableName,
          formatText("{0} opens before a player owns six classes", challenge));
  require(alwaysAllowed >= 1, ItemsInitDeploy::TableName,
          formatText("{0} opens before a player owns a class other than Range and Summon", challenge));
}

void checkModules(const std::set<int>& initialItemIds) {
  // Stays null if the table is empty. Otherwise it ends as the last row, whose rewards don't count
  // as a way to unlock a module below; checkMissionRewards names the reason, LoginFixData.
  const MissionRewardDeploy* lastMission = nullptr;
  for (const MissionRewardDeploy& row : MissionRewardDeploy::GetTable()) lastMission = &row;
  std::set<int> levelRewardIds;
  // Level 1 is left out, so a module that appears only in the rewards of that row still counts as
  // locked.
  for (const RoleLevelDeploy& row : RoleLevelDeploy::GetTable())
    if (row.level >= 2) addItemIds(levelRewardIds, row.GetRewards());
  for (const ItemsDeploy& item : ItemsDeploy::GetTable()) {
    require(item.category != None, item, "category", "it is missing");
    if (item.category != Module) continue;
    // Finds the first mission that gives the module, null if there is none. Only first rewards of
    // the difficulty Normal count, so a module that is given just for Hard or Evil is reported as
    // locked.
    const MissionRewardDeploy* rewardingMission = MissionRewardDeploy::First([&](const MissionRewardDeploy& row) {
      std::set<int> rewards;
      addItemIds(rewards, row.GetFirstRewards(EDifficult::Normal));
      return rewards.contains(item.id);
    });
    // One of three ways is enough: the initial items, a level from 2 on, or a mission before the
    // last one.
    require(initialItemIds.contains(item.id) || levelRewardIds.contains(item.id) ||
                (rewardingMission && rewardingMission != lastMission),
            item, "id", "no level and no mission unlocks this module");
    // Initial items are not part of this test: a module may be in ItemsInit and also be a reward.
    require(!rewardingMission || !levelRewardIds.contains(item.id), item, "id",
            "both a level and a mission unlock this module");
    // Item ids of modules are the values of EModule, which is why the id can be cast below. A
    // further challenge that offers skills of the player's own classes has to be added to this
    // list, or nobody checks its classes.
    constexpr EModule modulesNeedingClasses[] = {EModule::DailyChallenge, EModule::GoldChallenge,
                                                 EModule::BookChallenge};
    if (std::ranges::count(modulesNeedingClasses, static_cast<EModule>(item.id)) > 0)
      checkClasses(initialItemIds, rewardingMission, item.name);
  }
}

void checkMissionRewards() {
  // Counts on from 201 whatever the rows contain. After a gap all later missions are reported as
  // well: with 201, 203, 204 the expected ids are 201, 202, 203, so both 203 and 204 are wrong.
  int expectedId = 201;
  for (const ItemsDeploy* item : ItemsDeploy::GetListByCategory(Mission)) {
    const MissionRewardDeploy* row = MissionRewardDeploy::GetDeploy(item->id);
    require(item->id == expectedId++, *item, "id", "missions need consecutive ids");
    require(row && MissionDifficultWordDeploy::GetDeploy(item->id), *item, "id",
            "a mission needs rows in MissionReward and MissionDifficultWord");
    // A failed requirement is reported and the loop goes on, so a missing row has to be skipped
    // before it is dereferenced below.
    if (!row) continue;
    // The last mission is the one whose next id is not a mission. If missions end at 220, row 219
    // has to open 220, and row 220 has to have 0 because item 221 is no mission.
    const bool isLast = !hasCategory(item->id + 1, Mission);
    require(row->openItemId == (isLast ? 0 : item->id + 1), *row, "openItemId",
            "it has to be the next mission, 0 for the last one");
    for (const ItemStruct& reward : row->GetNormalRewards())
      require(!hasCategory(reward.itemId, Hero) && !hasCategory(reward.itemId, Gun), *row, "reward1",
              "heroes and guns can only be first rewards");
    // checkModules doesn't find every such case: it accepts a module of the last mission if the
    // player also has it from ItemsInit or from an earlier mission.
    std::set<int> rewards;
    addItemIds(rewards, row->GetFirstRewards(EDifficult::Normal));
    require(!isLast || !hasAny(rewards, Module), *row, "firstReward_1",
            "the last mission can't unlock modules: LoginFixData would not restore them");
  }
}

void checkLevels() {
  const int highest = RoleLevelDeploy::getMaxLevel();
  for (const RoleLevelDeploy& row : RoleLevelDeploy::GetTable()) {
    // Only a cost at either end is reported. The levels between them may have any cost, including
    // 0.
    require(row.costCount1 == 0 || (row.level != 1 && row.level != highest), row, "costCount1",
            "it has to be 0 for the first and the last level");
    require(ItemsFactorDeploy::GetDeploy(row.level), row, "level", "ItemsLevelFactor has no row for it");
    for (const ItemStruct& reward : row.GetRewards())
      require(reward.itemId != static_cast<int>(EValueType::Exp), row, "rewardId1", "a level can't give experience");
  }
}

void checkHeroes() {
  // The number of rows also serves as the highest star, so the ids have to run from 1 without
  // gaps. With six rows, row 6 is looked up below.
  const int stars = HeroStarUpDeploy::GetTable().Count();
  require(stars == 6, HeroStarUpDeploy::TableName, "it needs 6 rows, one for each star");
  // The number of rows in HeroLevelUp is taken as the highest level. With 100 rows, `maxLevel` of
  // the highest star has to be 100.
  if (const HeroStarUpDeploy* highestStar = HeroStarUpDeploy::GetDeploy(stars))
    require(highestStar->maxLevel == HeroLevelUpDeploy::GetTable().Count(), *highestStar, "maxLevel",
            "it has to be the last row of HeroLevelUp");
  // The closing brace is part of the searched text, so this finds placeholders whose names end in
  // _damage or _percent, such as {skill_damage}, but not {damage} or {percent_max}.
  for (const HeroSkillDeploy& skill : HeroSkillDeploy::GetTable()) {
    const bool showsDamage =
        skill.Desc.find("_damage}") != std::string::npos || skill.Desc.find("_percent}") != std::string::npos;
    require(!showsDamage || skill.DamagePercent != 0, skill, "DamagePercent",
            "it has to be set, because the text shows the damage");
  }
}

void checkTalentsAndChips() {
  // The id of a TalentProb row is a rarity. One positive value in `prob` or `prob2` is enough to
  // need a talent of that rarity with `unlockLevel` 0; talents that unlock later don't help a new
  // player.
  for (const TalentProbDeploy& row : TalentProbDeploy::GetTable())
    require((row.prob <= 0 && row.prob2 <= 0) || TalentDeploy::First([&](const TalentDeploy& talent) {
              return talent.rarity == row.id && talent.unlockLevel == 0;
            }),
            row, "prob", "it has to be 0: no talent of this rarity is available at the start");
  // Chips of one rarity merge into the next: if row 4 has a positive `mergeNeed`, ChipList needs
  // at least one row of rarity 5.
  for (const ChipMergeDeploy& row : ChipMergeDeploy::GetTable())
    require(row.mergeNeed <= 0 || !ChipListDeploy::GetDeployList(row.id + 1).empty(), row, "mergeNeed",
            "it has to be 0: ChipList has no rows of the next rarity");
  for (const ChipListDeploy& row : ChipListDeploy::GetTable())
    require(row.Desc.find("{0}") == std::string::npos || !row.Param1.empty(), row, "Param1",
            "it has to be set, because the text shows it");
  // Slots with another opening condition may leave `param1` at 0.
  for (const ChipSlotDeploy& row : ChipSlotDeploy::GetTable())
    require(row.openCond != EChipSlotOpen::ChipLibCount || row.param1 > 0, row, "param1", "it has to be above 0");
  // Counts different groups, not rows: ten chips of rarity 4 that share one group are still too
  // few.
  for (const int rarity : {4, 5}) {
    std::set<int> groups;
    for (const ChipListDeploy* chipRow : ChipListDeploy::GetDeployList(rarity)) groups.insert(chipRow->Group);
    require(groups.size() >= 2, ChipListDeploy::TableName,
            formatText("rarity {0} needs rows of at least two groups", rarity));
  }
}

// ---- the shop

// Some guns and heroes must be available only from boxes, so that players have a reason to open them.
void checkBoxExclusives() {
  // Gathers what players can get without a box. Normal rewards of missions are not needed here,
  // because checkMissionRewards forbids heroes and guns among them. A new source of heroes or guns
  // has to be added to this set, or an item that it gives would still pass as exclusive.
  std::set<int> availableElsewhere, inBoxes;
  for (const MissionRewardDeploy& row : MissionRewardDeploy::GetTable())
    for (const EDifficult difficult : {EDifficult::Normal, EDifficult::Hard, EDifficult::Evil})
      addItemIds(availableElsewhere, row.GetFirstRewards(difficult));
  for (const RoleLevelDeploy& row : RoleLevelDeploy::GetTable()) addItemIds(availableElsewhere, row.GetRewards());
  for (const FestivalRewardDeploy& row : FestivalRewardDeploy::GetTable())
    availableElsewhere.insert({row.reward1, row.reward2, row.reward3});
  for (const FirstRechargeDeploy& row : FirstRechargeDeploy::GetTable()) addItemIds(availableElsewhere, row.GetDrops());
  // `rewardTab` names a table of its own for each box, so the rewards are loaded by that name. The
  // ids of all boxes go into one set: an exclusive item in any box is enough.
  for (const ShopBoxDeploy& box : ShopBoxDeploy::GetTable())
    for (const ShopBoxRewardDeploy& row : TableDatabase::Load<ShopBoxRewardDeploy>(box.rewardTab))
      inBoxes.insert(row.rewardId);
  // An item is exclusive if a box has it, no other source gives it and it has no `productId`,
  // which would mean that it is sold directly. Hero 612 and gun 516, which checkFestival wants
  // among the festival rewards, can't count even if a box has them too.
  const auto hasExclusive = [&](EItemCategory category) {
    return std::ranges::any_of(inBoxes, [&](int id) {
      const CharacterDeploy* hero = CharacterDeploy::GetDeploy(id);
      const GunListDeploy* gun = GunListDeploy::GetDeploy(id);
      const bool isSold = category == Hero ? hero && !hero->productId.empty() : gun && !gun->productId.empty();
      return hasCategory(id, category) && !availableElsewhere.contains(id) && !isSold;
    });
  };
  require(hasExclusive(Hero), ShopBoxDeploy::TableName, "no box has a hero that is available only there");
  require(hasExclusive(Gun), ShopBoxDeploy::TableName, "no box has a gun that is available only there");
}

void checkBoxes() {
  for (const ShopBoxDeploy& box : ShopBoxDeploy::GetTable()) {
    // `weights` is the sum over all rewards, `guaranteed` the part of it that belongs to rewards
    // with `isBaodi`. Weights of 65 and 35, of which only the second has `isBaodi`, give 100 and
    // 35. The sum needs to be positive, not 100.
    float weights = 0, guaranteed = 0;
    for (const ShopBoxRewardDeploy& row : TableDatabase::Load<ShopBoxRewardDeploy>(box.rewardTab))
      weights += row.prob, guaranteed += row.isBaodi ? row.prob : 0;
    require(weights > 0, box, "rewardTab", "its table has no reward with a weight");
    // A box with `baodi` 0 or less skips this test. For the others, a reward with `isBaodi` but
    // weight 0 is not enough.
    require(box.baodi <= 0 || guaranteed > 0, box, "baodi", "no reward of its table has isBaodi");
    require(box.costDiamond > 0, box, "costDiamond", "it has to be above 0");
    require(box.costDiamond10 > 0, box, "costDiamond10", "it has to be above 0");
  }
  for (const DailyShopRewardDeploy& row : DailyShopRewardDeploy::GetTable())
    require(row.type >= 1 && row.type <= 3, row, "type", "it has to be 1, 2 or 3");
  // The row count of each type limits how many offers the shop can ask for. `type` is raised once
  // for each column, so the pairs have to stay in the order 1, 2, 3: a `type2Count` of 4 needs
  // four rows of type 2.
  const DailyShopDeploy& shop = DailyShopDeploy::GetDeploy();
  int type = 0;
  for (const auto& [column, count] :
       {std::pair{"type1Count", shop.type1Count}, {"type2Count", shop.type2Count}, {"type3Count", shop.type3Count}})
    require(static_cast<int>(DailyShopRewardDeploy::GetDeployList(++type).size()) >= count, shop, column,
            "DailyShopRewards has fewer rows of this type");
}

void checkPackages() {
  for (const PackageListDeploy& row : PackageListDeploy::GetTable()) {
    require(row.NeedModule == static_cast<int>(EModule::LimitPackage), row, "NeedModule",
            "it has to be 129, the module of packages");
    const bool isNew = row.id == EPackageType::NewHero || row.id == EPackageType::NewGun;
    require(!isNew || row.dynamicCount == 1, row, "dynamicCount", "it has to be 1 for NewHero and NewGun");
    // None stands for packages that are not named after an item; they skip the test. For Book and
    // Diamond it is enough that the item is among the rewards; its amount isn't tested.
    const EValueType namedAfter = row.id == EPackageType::Book      ? EValueType::AdapterBook
                                  : row.id == EPackageType::Diamond ? EValueType::Diamond
                                                                    : EValueType::None;
    require(namedAfter == EValueType::None ||
                std::ranges::count(row.GetDrops(), static_cast<int>(namedAfter), &ItemStruct::itemId),
            row, "reward1", "the item that the package is named after is missing");
  }
  // Counts reward entries, not different guns, so a gift that lists the same gun twice fails too.
  for (const FirstRechargeDeploy& row : FirstRechargeDeploy::GetTable()) {
    const std::vector<ItemStruct> gift = row.GetDrops();
    require(std::ranges::count_if(gift, [](const ItemStruct& item) { return hasCategory(item.itemId, Gun); }) == 1, row,
            "reward1", "the gift needs exactly one gun");
  }
}

void checkThreeDays() {
  for (const ThreeDayPackageDeploy& row : ThreeDayPackageDeploy::GetTable()) {
    // A result of 0 or less counts as an unreadable date. The end has to be later by at least one
    // second; an end equal to the start is reported.
    const int64_t start = TimeUtils::GetTimeStampFromStringSec(row.start);
    require(start > 0, row, "start", "it is not a valid date");
    require(TimeUtils::GetTimeStampFromStringSec(row.end) > start, row, "end", "the end has to be after the start");
    require(!ThreeDayPackageRewardDeploy::GetDeployList(row.RewardIdx).empty(), row, "RewardIdx",
            "ThreeDayPackageReward has no rows with this index");
  }
}

// Works for each table with the columns `count1` to `count3`, here the rewards of the pass and of
// the festival. The column number is raised before the name is built, so `count1` is reported as
// "count1" and not as "count0".
template<class Row> void checkRewardCounts(const Row& row) {
  int column = 0;
  for (const int count : {row.count1, row.count2, row.count3})
    ++column, require(count > 0, row, formatText("count{0}", column), "it has to be above 0");
}

void checkPassAndFund() {
  // The two paid passes exclude each other's price: Low is paid in diamonds, High through a store
  // product. Rows of other types pass without a test.
  for (const PassportDeploy& row : PassportDeploy::GetTable()) {
    if (row.id == EPassportType::Low)
      require(row.diamond > 0, row, "diamond", "it has to be above 0: this pass costs diamonds");
    if (row.id != EPassportType::High) continue;
    require(row.diamond == 0, row, "diamond", "it has to be 0: the store sells this pass");
    require(!row.productId.empty(), row, "productId", "it is missing: the store sells this pass");
  }
  for (const PassportRewardDeploy& row : PassportRewardDeploy::GetTable()) checkRewardCounts(row);
  for (const FestivalRewardDeploy& row : FestivalRewardDeploy::GetTable()) checkRewardCounts(row);

  for (const FundDeploy& row : FundDeploy::GetTable())
    require(row.page == 1 && (row.column == EFundColumn::Mid || row.column == EFundColumn::High), row, "column",
            "only Mid and High of page 1 are sold");
  require(FundDeploy::GetTable().Count() == 2, FundDeploy::TableName, "it needs the rows Mid and High");
  std::set<int> levels;
  for (const FundRewardDeploy& row : FundRewardDeploy::GetTable()) {
    require(row.page == 1, row, "page", "it has to be 1");
    // `insert` fails on the second row with the same level, so that row is reported and the first
    // one is not.
    require(levels.insert(row.level).second, row, "level", "duplicate level");
    require(row.diamond1 > 0 && row.diamond2 > 0 && row.diamond3 > 0, row, "diamond1",
            "all amounts have to be above 0");
  }
}

// Reports adapter books among rewards whose windows have space for only one kind of item. Instead of an adapter book,
// the player gets the books that his heroes need, which can be of several kinds.
void checkBooks(const Sheets& sheets) {
  // Reads the sheets instead of the loaded rows, so that it covers all columns whose names start
  // with "reward" without listing them. The three tables have to be in `sheets`, and each such
  // cell needs a number, because both are used without a test.
  for (const char* table : {"Other/Sign", "Challenge/DailyChallengeBox", "Task/WeeklyReward"})
    for (const Line& line : sheets.find(table)->second.lines)
      for (const Cell& cell : line.cells)
        if (cell.column.starts_with("reward") && cell.numbers[0] == static_cast<int>(EValueType::AdapterBook))
          addProblem(table, line.key, cell.column, "adapter books can't be shown here");
}

void checkServiceIds() {
  // Grows only for rows without a Google id. The first such row is accepted, the second and all
  // later ones are reported. A row with just one of its two ids is reported by the test before.
  int withoutIds = 0;
  for (const AchievementDeploy& row : AchievementDeploy::GetTable()) {
    require(row.google.empty() == row.ios_steam.empty(), row, "google", "one of its two ids is missing");
    if (row.google.empty() && ++withoutIds > 1)
      addProblem(row, "google", "only one achievement can be without platform ids");
  }
  // Of the challenges only these two are tested here, and a missing row is skipped. Endless has a
  // table of its own, so its leaderboard ids follow separately.
  for (const EChallengeType type : {EChallengeType::Slime, EChallengeType::Expedition})
    if (const ChallengeDeploy* row = ChallengeDeploy::GetDeploy(type))
      require(!row->rank_ios.empty() && !row->rank_android.empty(), *row, "rank_ios", "its leaderboard has no id");
  const EndlessDeploy& endless = EndlessDeploy::GetDeploy();
  require(!endless.rank_ios.empty() && !endless.rank_android.empty(), endless, "rank_ios", "its leaderboard has no id");
}

} // namespace

void checkProgress() {
  // This goes first because checkModules needs the set; the other checks don't depend on each
  // other.
  const std::set<int> initialItemIds = initialItems();
  checkModules(initialItemIds);
  checkMissionRewards();
  checkLevels();
  checkHeroes();
  checkTalentsAndChips();
}

void checkShop(const Sheets& sheets) {
  checkBoxExclusives();
  checkBoxes();
  checkPackages();
  checkThreeDays();
  checkPassAndFund();
  checkBooks(sheets);
  checkServiceIds();
}

namespace {

template<class Row> void checkConditions() {
  using enum ETaskCondition;
  // Conditions whose `param1` is a number that must not be 0. Conditions whose `param1` is an id,
  // such as PassNormal, are covered by the task parameters in meanings.cpp instead.
  constexpr ETaskCondition needingParam1[] = {EndlessMinute, GunCount,  HeroCount, SlimeKillCount,
                                              SummonsCount,  HeroLevel, HeroStar};
  for (const Row& row : Row::GetTable()) {
    require(row.condition != AutoFin || row.desc.find("{0}") == std::string::npos, row, "condition",
            "a task that is finished immediately can't have a count in its text");
    require(std::ranges::count(needingParam1, row.condition) == 0 || row.param1 > 0, row, "param1",
            "it has to be above 0");
  }
}

} // namespace

void checkTasks() {
  checkConditions<NewbeeTaskListDeploy>();
  checkConditions<DailyTaskDeploy>();
  checkConditions<AchievementDeploy>();
  checkConditions<FestivalTaskDeploy>();
  // Has to be complete before the weekly rewards are checked. Groups with counts of 2 and 3 make 5
  // tasks a day, so `needCount` can be at most 35.
  int tasksPerDay = 0;
  for (const DailyTaskGroupDeploy& group : DailyTaskGroupDeploy::GetTable()) {
    // Tasks with a positive `needItemId` don't count, because a player without that item can't get
    // them; the others alone have to fill the group.
    const auto rows = DailyTaskDeploy::GetListByGroup(group.id);
    require(std::ranges::count_if(rows, [](const DailyTaskDeploy* row) { return row->needItemId <= 0; }) >= group.count,
            group, "count", "the group has fewer tasks that are open to every player");
    tasksPerDay += group.count;
  }
  for (const WeeklyRewardDeploy& row : WeeklyRewardDeploy::GetTable())
    require(row.needCount <= 7 * tasksPerDay, row, "needCount", "a week has fewer tasks");
}

// ---- values that must match texts or code

namespace {

// `value` doesn't take part in the deduction of Value, so the type comes from the column alone and
// a literal of another type is converted to it. The comparison is exact, which suits values such
// as 0.5 that a float holds exactly. If the table has no row `id`, nothing is reported.
template<class Row, class Value>
void expect(int id, Value Row::*column, std::string_view name, std::type_identity_t<Value> value) {
  if (const Row* row = Row::GetTable().GetSection(id))
    require(row->*column == value, *row, name, formatText("it has to be {0}, as in texts and code", value));
}

// Takes the second of the last wave as the length, so the timeline has to be in ascending order.
// An unknown mission or one without waves gives 0, which the callers then report as a wrong
// length.
int missionSeconds(int missionId) {
  const MissionDeploy* mission = MissionDeploy::GetDeploy(missionId);
  const auto waves = mission ? mission->GetSpawnTimeLine() : std::vector<const SpawnTimelineDeploy*>();
  return waves.empty() ? 0 : waves.back()->Sec;
}

void checkFestival() {
  std::set<int> rewards, inBox;
  for (const FestivalRewardDeploy& row : FestivalRewardDeploy::GetTable())
    rewards.insert({row.reward1, row.reward2, row.reward3});
  for (const FestivalFinBoxDeploy& row : FestivalFinBoxDeploy::GetTable()) inBox.insert(row.rewardId);
  // Tested only while the gun exists, so that removing gun 516 from the game doesn't cause a
  // problem here. The same goes for hero 612 below.
  if (GunDeploy::GetDeploy(516))
    require(rewards.contains(516), FestivalRewardDeploy::TableName,
            "gun 516 is missing, but the festival window shows it");
  if (CharacterDeploy::GetDeploy(612))
    require(rewards.contains(612), FestivalRewardDeploy::TableName,
            "hero 612 is missing, but the festival window shows it");
  // All three kinds are needed. Items 22 and 21 count as hero and gun pieces, as do all items of
  // the two debris categories. A box with just 21 and 22 fails because it has no random chip.
  require((inBox.contains(22) || hasAny(inBox, HeroDebris)) && (inBox.contains(21) || hasAny(inBox, GunDebris)) &&
              hasAny(inBox, RandomChip),
          FestivalFinBoxDeploy::TableName, "it needs hero pieces, gun pieces and chips, which its text promises");
}

void checkNewbeeTasks() {
  // `days` ends as the highest day of any task, not as the number of different days. Tasks up to
  // day 7 need a time limit of 604800.
  const NewbeeTaskDeploy& event = NewbeeTaskDeploy::GetDeploy();
  int progress = 0, days = 0;
  for (const NewbeeTaskListDeploy& row : NewbeeTaskListDeploy::GetTable()) {
    progress += row.progress;
    days = std::max(days, row.day);
  }
  require(event.timeLimit == 86400 * days, event, "timeLimit", "it has to be 86400 for each day of tasks");
  require(progress >= event.needProgress, event, "needProgress", "all tasks together don't reach it");
}

} // namespace

void checkFixedValues() {
  // The first argument is the id of the row. The names are passed a second time as text because a
  // pointer to a member can't tell its name to the report.
  expect(1, &PatrolDeploy::maxTime, "maxTime", 43200);
  expect(1, &PatrolDeploy::quickFactor, "quickFactor", 0.5f);
  expect(1, &VipDeploy::day, "day", 30);
  if (const ChallengeDeploy* row = ChallengeDeploy::GetDeploy(EChallengeType::Expedition))
    require(row->weakAdd == 20, *row, "weakAdd", "it has to be 20, as in texts and code");
  const HuntingSlimeDeploy& hunt = HuntingSlimeDeploy::GetDeploy();
  require(missionSeconds(hunt.missionId) == 150, hunt, "missionId", "its waves have to last 150 seconds");
  for (const EndlessListDeploy& row : EndlessListDeploy::GetTable()) {
    require(missionSeconds(row.missionId) == 270, row, "missionId", "its waves have to last 270 seconds");
    // Stages 10 and 20 still belong to the lower amounts: 10 gives 5, 11 and 20 give 10, 21 gives
    // 15.
    require(row.heroDebrisCount == (row.id <= 10   ? 5
                                    : row.id <= 20 ? 10
                                                   : 15),
            row, "heroDebrisCount", "it has to be 5, from stage 11 on 10, from stage 21 on 15");
  }
  // Compares the whole list with its order, so swapped rows, an additional reward or a split
  // weight fail too. The weights add up to 100, so they can be printed as percentages without
  // conversion.
  if (const ShopBoxDeploy* box = ShopBoxDeploy::GetDeploy(3)) {
    std::vector<std::pair<int, float>> odds;
    for (const ShopBoxRewardDeploy& row : TableDatabase::Load<ShopBoxRewardDeploy>(box->rewardTab))
      odds.emplace_back(row.rewardId, row.prob);
    require(odds == decltype(odds){{802, 65.0f}, {803, 30.0f}, {804, 4.0f}, {805, 1.0f}}, *box, "rewardTab",
            "the shop prints the odds of the chips 802 to 805: 65, 30, 4, 1");
  }
  const RouletteDeploy& wheel = RouletteDeploy::GetDeploy();
  require(wheel.adCd >= 5, wheel, "adCd", "it has to be at least 5: the wheel turns for five seconds");
  require(RouletteRewardsDeploy::GetTable().Count() == 8, RouletteRewardsDeploy::TableName,
          "it needs 8 rows, one for each field of the wheel");
  require(SignDeploy::getMaxDay() == 7, SignDeploy::TableName, "it needs 7 days");
  checkFestival();
  checkNewbeeTasks();
}

} // namespace check
