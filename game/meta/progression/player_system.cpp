/*
 * Builds a minimal record for a new player and repairs a loaded one at the login. LoginFixData
 * runs its steps in a fixed order: missing parts, then items, then the selections and rewards that
 * refer to those items. Later steps dereference what earlier ones have created. Items are granted
 * through grantIfMissing, so repeating the repair doesn't add one that the player still owns.
 * CountLoginDay and TryFixAchievement work on the same record: the first reports a login to the
 * tasks, the second compares finished achievements with the games service.
 */
#include "game/meta/progression/player_system.h"

#include "engine/base/codecs.h"
#include "engine/base/text.h"
#include "engine/device/device.h"
#include "game/meta/data/hero_tables.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/player.h"
#include "game/meta/data/stage_tables.h"
#include "game/meta/data/task_tables.h"
#include "game/meta/progression/achievement_system.h"
#include "game/meta/progression/gun_system.h"
#include "game/meta/progression/hero_system.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/level_system.h"
#include "game/meta/progression/stage_system.h"
#include "game/meta/progression/task_system.h"
#include "game/services/ports.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/shell/time_utils.h"
#include "game/shell/x_platform.h"

#include <algorithm>
#include <stdexcept>

using namespace engine;

namespace {

bool owns(int itemId) { return ItemsSystem::hasEnoughItem(itemId, 1); }

void grantIfMissing(int itemId) {
  // Grants a single item, whatever count the reward that lists it has.
  if (!owns(itemId)) ItemsSystem::AddItem(EReason::Register, itemId, 1);
}

// Grants the rewards that the player lacks, if they belong to the given categories.
void grantMissing(const std::vector<ItemStruct>& rewards, std::initializer_list<EItemCategory> categories) {
  // The filter matters for things that can be used up: a spent currency would look missing and be
  // granted again at each login. Rewards without a row in the Items table are skipped.
  for (const ItemStruct& reward : rewards)
    if (const ItemsDeploy* row = ItemsDeploy::GetDeploy(reward.itemId);
        row && std::ranges::count(categories, row->category))
      grantIfMissing(reward.itemId);
}

// Two overloads let fixParts call createIfNull on every field: owning pointers choose this one,
// and fields of other types the empty one below.
template<class T> void createIfNull(std::unique_ptr<T>& part) {
  if (!part) part = std::make_unique<T>();
}
template<class T> void createIfNull(T&) {}

// The id is 16 random bytes written as 32 hex digits, so it doesn't depend on the device id.
std::unique_ptr<PlayerStruct> newIdentity() {
  return std::make_unique<PlayerStruct>(PlayerStruct{.deviceId = XPlatform::GetDeviceId(),
                                                     .deviceModel = device().info.model,
                                                     .createTime = TimeUtils::GetTimeStampSec(),
                                                     .id = hex(randomBytes(16))});
}

// ---- steps of LoginFixData

void fixParts(PlayerData& data) {
  // The identity and the newbee event must be handled before the loop over all fields, which would
  // fill them with plain defaults: a player without an id, and an event that isn't switched off.
  if (!data.player) data.player = newIdentity();
  if (!data.player->deviceModel) data.player->deviceModel = device().info.model;
  if (!data.newbee) { // the record is from an older version, so the player is not new
    data.newbee = std::make_unique<NewbeeTaskStruct>();
    data.newbee->active = false;
  }
  forEachField(data, [](std::string_view, auto& part) { createIfNull(part); });
}

void fixItems(PlayerData& data) {
  // Runs first, because the loop at the end dereferences the table row of each remaining item.
  data.items.removeIf([](const ItemStruct& item) { return !ItemsDeploy::BaseDeploy::GetDeploy(item.itemId); });
  // Raises the sequence to the highest id in use before items are granted below: with a sequence
  // of 5 and an item 9, it becomes 9.
  for (const auto& item : data.items) data.itemIdSeq = std::max(data.itemIdSeq, item->eid);
  for (const ItemsInitDeploy& row : ItemsInitDeploy::GetTable()) grantIfMissing(row.id);
  // At least 1, because std::clamp needs an upper bound that isn't below the lower one, and an
  // empty table could give 0.
  const int gunLevels = std::max(GunLevelUpDeploy::GetMaxLevel(), 1);
  const int heroLevels = std::max(HeroLevelUpDeploy::GetTable().Count(), 1);
  const int stars = std::max(HeroStarUpDeploy::GetMaxStar(), 1);
  for (const auto& item : data.items) {
    const EItemCategory category = ItemsDeploy::GetDeploy(item->itemId)->category;
    if (category != EItemCategory::Gun && category != EItemCategory::Hero) continue;
    // Stars and levels outside the tables are pulled back: with 100 levels, level 0 becomes 1 and
    // level 120 becomes 100.
    item->ra = std::clamp(item->ra, 1, stars);
    item->lv = std::clamp(item->lv, 1, category == EItemCategory::Gun ? gunLevels : heroLevels);
  }
}

void fixSelection(int& selected, const std::vector<std::shared_ptr<ItemStruct>>& owned, const char* typeName) {
  // Keeps a selection that the player owns, else takes the first owned item. If there is none, the
  // old value stays and an error is logged.
  if (selected > 0 && owns(selected)) return;
  if (owned.empty()) Dbg::LogError(formatText("player not has any {0}?", typeName));
  else selected = owned.front()->itemId;
}

void fixStages(PlayerData& data) {
  if (data.diff < EDifficult::Normal || data.diff > EDifficult::Evil) data.diff = EDifficult::Normal;
  // Read after fixItems, so the items that every player starts with are included.
  const auto guns = GunSystem::GetAllActiveGuns(), heroes = HeroSystem::GetAllActiveHeroes();
  for (const EDifficult difficult : {EDifficult::Normal, EDifficult::Hard, EDifficult::Evil}) {
    const int diff = static_cast<int>(difficult);
    auto found = std::ranges::find(data.stages, diff, [](const auto& stage) { return stage->diff; });
    if (found == data.stages.end()) {
      data.stages.push_back(std::make_shared<StageStruct>());
      // push_back may have invalidated the iterators, so the new entry is looked up again from the
      // end.
      found = std::prev(data.stages.end());
      (*found)->diff = diff;
    }
    StageStruct& stage = **found;
    fixSelection(stage.gun, guns, "gun");
    fixSelection(stage.hero, heroes, "heroes");
    if (stage.sel <= 0) stage.sel = PlayerSystem::FIRST_MISSION_ITEM_ID;
  }
}

// Deselects the hero and the gun of each challenge if the player no longer owns them. The challenge then uses the hero
// and the gun that are selected for missions.
void fixChallenges(PlayerData& data) {
  const auto clearIfNotOwned = [](int& selected) {
    // 0 stands for no selection of its own and is left alone.
    if (selected != 0 && !owns(selected)) selected = 0;
  };
  for (const auto& challenge : data.challenge) clearIfNotOwned(challenge->heroId), clearIfNotOwned(challenge->gunId);
  // fixParts has created `endless` if the record lacked it.
  clearIfNotOwned(data.endless->hero), clearIfNotOwned(data.endless->gun);
}

void fixMissionRewards() {
  for (const MissionRewardDeploy& row : MissionRewardDeploy::GetTable()) {
    // Rows without an openItemId are skipped entirely, including their first rewards.
    if (row.openItemId <= 0) continue;
    if (StageSystem::CheckPassed(row.id, EDifficult::Normal)) grantIfMissing(row.openItemId);
    // First rewards are restored only if the player has claimed them. Otherwise they can still be
    // claimed in the normal way.
    if (StageSystem::CheckFirstRewardHasGet(row.id, EDifficult::Normal))
      grantMissing(row.GetFirstRewards(EDifficult::Normal), {EItemCategory::SkillClass, EItemCategory::Module});
  }
}

void fixLevelRewards() {
  // Goes through all levels up to the current one, because a module may have been added to a level
  // that the player passed long ago.
  for (int level = 1; level <= LevelSystem::currLevel(); ++level)
    if (const RoleLevelDeploy* row = RoleLevelDeploy::GetDeploy(level))
      grantMissing(row->GetRewards(), {EItemCategory::Module});
}

} // namespace

std::unique_ptr<PlayerData> PlayerSystem::Create() {
  auto data = std::make_unique<PlayerData>();
  data->player = newIdentity();
  // Must be set here: fixParts takes a record without this part for an old one and switches the
  // event off. It creates the other parts at the login.
  data->newbee = std::make_unique<NewbeeTaskStruct>();
  return data;
}

void PlayerSystem::LoginFixData() {
  PlayerData* data = Player::data();
  // With an empty table all items would look obsolete and be deleted.
  if (!data || ItemsDeploy::GetTable().Count() == 0)
    throw std::runtime_error("can't repair the player's record: it is missing, or the Items table is empty");
  // Must come first, because the steps below use the parts without checking them for null.
  fixParts(*data);
  fixItems(*data);
  fixStages(*data);
  fixChallenges(*data);
  fixMissionRewards();
  fixLevelRewards();

  // Comes after the repair, because the task event works on the repaired record.
  CountLoginDay();
  Player::Save(false);
}

void PlayerSystem::CountLoginDay() {
  // The day stamp lets only the first call of a day through, so frequent calls still count one
  // login.
  if (!TimeUtils::ResetIfElapsed(Player::Get(&PlayerData::player).lastLoginTm, EPeriod::Day)) return;
  TaskSystem::OnTaskEvent(ETaskCondition::Login, 1);
}

Task<> PlayerSystem::TryFixAchievement() {
  // The local copy keeps the service alive during the wait below, even if the port is replaced
  // meanwhile.
  const std::shared_ptr<GameCentre> centre = Ports::GameCentre;
  if (!centre || !centre->signedIn()) co_return;
  const auto achievements = co_await withTimeout(centre->achievements(), 7);
  // The player's record may be gone after the wait, so it is checked again here.
  if (!achievements || Player::CheckEmpty()) co_return;
  for (const AchievementDeploy* row : AchievementDeploy::GetDeployList()) {
    const std::string& id = G::ios ? row->ios_steam : row->google;
    const bool reported = std::ranges::any_of(
        *achievements, [&](const auto& achievement) { return achievement.id == id && achievement.done; });
    // An empty id means that the achievement has no counterpart on this platform.
    if (!id.empty() && !reported && AchievementSystem::RpcCheckAchievementFinished(row->id)) centre->unlock(id);
  }
}
