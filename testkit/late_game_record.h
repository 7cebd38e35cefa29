// The record of a player after half a year: 12 heroes, 12 guns, 2,000 items, which are mostly chips, and unfinished
// tasks. It is generated from the tables, so it is always up to date. Used by tests, benchmarks, tools/pictures, and
// the scripted play-throughs of tools/journey (command "record late").
//
//   Player::m_data = LateGameRecord(); // after loading the tables
//   PlayerSystem::LoginFixData();
#pragma once

#include "engine/base/json.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/package_tables.h"
#include "game/meta/data/player_data.h"
#include "game/meta/data/powerup_tables.h"
#include "game/meta/data/task_tables.h"
#include "game/meta/progression/player_system.h"
#include "game/meta/shop/package_system.h"
#include "game/shell/battle_tables.h"
#include "game/shell/g.h"
#include "game/shell/local_storage.h"
#include "game/shell/table.h"
#include "game/shell/time_utils.h"
#include "game/shell/x_resource.h"

#include <algorithm>
#include <filesystem>
#include <memory>

namespace late {

// Creates all tasks of a table. Every third one is finished, and half of these are claimed. All others are completed to
// 60 % of their goal.
template<class Row> Records<TaskItemStruct> createTasks() {
  Records<TaskItemStruct> list;
  int i = 0;
  for (const Row& row : Row::GetTable()) {
    const int state = i % 3 == 0 ? 1 + i % 2 : 0;
    list.push_back(std::make_shared<TaskItemStruct>(
        TaskItemStruct{row.id, static_cast<float>(row.sum) * (state ? 1.0f : 0.6f), state}));
    ++i;
  }
  return list;
}

inline int ownedCount(const ItemsDeploy& row) {
  switch (row.id) {
  case static_cast<int>(EValueType::Exp): return 60000;
  case static_cast<int>(EValueType::Gold): return 1254300;
  case static_cast<int>(EValueType::Power): return 48;
  case static_cast<int>(EValueType::Diamond): return 34500;
  case static_cast<int>(EValueType::Slime): return 5200;
  default: return 12 + row.id * 37 % 460;
  }
}

inline void fillInventory(PlayerData& data, int itemCount) {
  const auto add = [&](int itemId, int count, int level = 0, int rarity = 0) {
    data.items.push_back(std::make_shared<ItemStruct>(ItemStruct{++data.itemIdSeq, itemId, count, level, rarity}));
  };
  int upgradableCount = 0;
  for (const ItemsDeploy& row : ItemsDeploy::GetTable()) {
    using enum EItemCategory;
    switch (row.category) {
    case Chip:
    case RandomChip: break;
    case Hero: add(row.id, 1, 12 + upgradableCount * 7 % 60, 6 - upgradableCount % 4), ++upgradableCount; break;
    case Gun: add(row.id, 1, 5 + upgradableCount * 5 % 40, 1), ++upgradableCount; break;
    case Module:
    case Mission:
    case SkillClass: add(row.id, 1); break;
    default: add(row.id, ownedCount(row));
    }
  }
  const auto chipRows = ChipListDeploy::GetDeployList(0);
  for (std::size_t i = 0; !chipRows.empty() && static_cast<int>(data.items.size()) < itemCount; ++i) {
    const ChipListDeploy& chipRow = *chipRows[i % chipRows.size()];
    add(static_cast<int>(EValueType::Chip), 1, chipRow.id, chipRow.Rarity);
    if (i % 50 == 0) data.chipLocks.push_back(data.itemIdSeq);
  }
}

inline void fillChips(PlayerData& data) {
  data.chip = std::make_unique<ChipStruct>();
  for (const ChipListDeploy* chipRow : ChipListDeploy::GetDeployList(0)) data.chip->libs.push_back(chipRow->id);
  const auto chipSuit = std::make_shared<ChipSuitStruct>();
  std::vector<int> groups; // two chips of one group can't be equipped together
  for (const auto& entry : data.items) {
    const ChipListDeploy* chipRow =
        entry->itemId == static_cast<int>(EValueType::Chip) ? ChipListDeploy::GetDeploy(entry->lv) : nullptr;
    if (!chipRow || chipRow->Rarity < 3 || std::ranges::count(groups, chipRow->Group)) continue;
    groups.push_back(chipRow->Group);
    chipSuit->chips.push_back(
        std::make_shared<ChipSlotStruct>(ChipSlotStruct{static_cast<int>(groups.size()), entry->eid}));
    if (groups.size() == 6) break;
  }
  data.chip->suits.push_back(chipSuit);
}

// Adds many won missions of the first difficulty, and fewer of the harder ones.
inline void fillMissions(PlayerData& data) {
  const auto missions = ItemsDeploy::GetListByCategory(EItemCategory::Mission);
  for (const auto& [difficulty, passed] : {std::pair{1, 18}, {2, 9}, {3, 3}}) {
    const auto difficultyProgress = std::make_shared<StageStruct>();
    difficultyProgress->diff = difficulty;
    for (int i = 0; i <= passed && i < static_cast<int>(missions.size()); ++i) {
      difficultyProgress->sel = missions[i]->id;
      const bool won = i < passed;
      difficultyProgress->list.push_back(std::make_shared<StageInfo>(
          StageInfo{difficultyProgress->sel, won ? 600.0f : 345.0f, won, won && i + 1 < passed}));
    }
    data.stages.push_back(difficultyProgress);
  }
}

} // namespace late

inline std::unique_ptr<PlayerData> LateGameRecord(int itemCount = 2000) {
  constexpr int64_t kDay = 86400;
  const int64_t now = TimeUtils::GetTimeStampSec();
  std::unique_ptr<PlayerData> data = PlayerSystem::Create();
  data->player->createTime = now - 180 * kDay;
  data->player->lastLoginTm = now - kDay;
  data->playTime = 400000;
  data->bFirst = true;
  late::fillInventory(*data, itemCount);
  late::fillChips(*data);
  late::fillMissions(*data);

  data->talents = std::make_unique<TalentStruct>();
  for (const TalentDeploy& talent : TalentDeploy::GetTable())
    data->talents->list.push_back({static_cast<int>(talent.id), talent.maxLevel * 2 / 3});
  data->monsterLib = std::make_unique<MonsterLibStruct>();
  for (const MonsterDeploy& monster : MonsterDeploy::GetTable())
    if (monster.libType > 0) data->monsterLib->killed.push_back({monster.id, monster.id * 31 % 5000});

  // The next opening of this box has a guaranteed reward.
  data->shopBox.push_back(std::make_shared<ShopBoxStruct>(ShopBoxStruct{2, now - kDay, 29}));

  data->pkgs = std::make_unique<PackageStruct>();
  data->pkgs->pkgs.push_back(std::make_shared<PackageInfo>(
      PackageInfo{.param = 602,
                  .type = static_cast<int>(EPackageType::HeroPackage),
                  .endTm = now + 6 * 3600,
                  .nextTm = now + 4 * kDay,
                  .productId = PackageListDeploy::GetDeploy(EPackageType::HeroPackage)->ProductId,
                  .cacheRewards = PackageSystem::GetPackageDrops(EPackageType::HeroPackage, 602)}));

  data->newbee->active = false;
  data->dailyTask = std::make_unique<DailyTaskStruct>();
  data->dailyTask->lastTm = data->dailyTask->weekTm = now;
  data->dailyTask->list = late::createTasks<DailyTaskDeploy>();
  data->dailyTask->list.resize(std::min<std::size_t>(data->dailyTask->list.size(), 8));
  data->dailyTask->weekPt = 60;
  data->achievement = std::make_unique<AchievementStruct>();
  data->achievement->list = late::createTasks<AchievementDeploy>();
  data->sign = std::make_unique<SignStruct>(SignStruct{.day = 3, .lastTm = now - kDay});
  data->vip = std::make_unique<VipStruct>(VipStruct{.inVip = true, .endTime = now + 20 * kDay});
  data->patrol = std::make_unique<PatrolStruct>(PatrolStruct{.lastTm = now - 5 * 3600});
  return data;
}

// Writes the record into a player's folder. Call it before the game starts. Returns false if a file can't be read or
// written.
inline bool StoreLateGameRecord(const std::filesystem::path& playerFolder) {
  if (!XResource::CacheTableFolder("content/tables")) return false;
  LocalStorage::SetFolder((playerFolder / "localstorage").string());
  const std::string text = engine::toJson(*LateGameRecord());
  TableDatabase::ClearCache();
  XResource::ZipTextCache.clear();
  return LocalStorage::Write(G::SAVE_PLAYER, text);
}
