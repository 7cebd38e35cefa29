/*
 * Turns what the player does into progress on tasks. OnTaskEvent passes an event on to four task
 * systems and then saves; the methods for items, levels and stars translate their changes into
 * such events. DoTaskEvent is the step for one task: it compares the event with the table row,
 * adds to the progress and marks the task as finished once the goal is reached. That mark, `fin`,
 * also decides which tasks DoTaskEvents skips and how SortList orders them.
 */
#include "game/meta/progression/task_system.h"

#include "engine/base/maths.h"
#include "engine/base/text.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/player.h"
#include "game/meta/progression/achievement_system.h"
#include "game/meta/progression/daily_task_system.h"
#include "game/meta/progression/gun_system.h"
#include "game/meta/progression/hero_system.h"
#include "game/meta/progression/newbee_task_system.h"
#include "game/meta/shop/festival_system.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/shell/numbers.h"

#include <algorithm>
#include <array>
#include <utility>

using namespace engine;

namespace {

using enum ETaskCondition;

// Tests the event's parameters against those of the row; DoTaskEvent has already matched the
// condition itself.
bool meetsCondition(const BaseTaskDeploy& row, float param1, float param2) {
  switch (row.condition) {
  case EndlessMinute:
  case GunCount:
  case HeroCount:
  case SlimeKillCount:
  case SummonsCount: return param1 >= row.param1;
  case HeroLevel:
  case HeroStar:
    // row.param1 is the level or star, row.param2 the number of heroes that must have it. For a
    // row with 10 and 3, the event of the third hero to reach level 10 brings 10 and 3 and passes.
    return row.param1 <= static_cast<float>(toInt(param1)) && row.param2 <= static_cast<float>(toInt(param2));
  case PassNormal:
  case HeroKillMonster:
  // A row with 0 accepts any id. Ids travel as floats, so both sides are compared as integers.
  case GunKillMonster: return row.param1 == 0 || toInt(row.param1) == toInt(param1);
  default: return true;
  }
}

// Returns how many heroes have at least this level or star.
float countHeroes(int ItemStruct::*field, int minValue) {
  const auto heroes = HeroSystem::GetAllActiveHeroes();
  return static_cast<float>(
      std::ranges::count_if(heroes, [=](const auto& hero) { return (*hero).*field >= minValue; }));
}

} // namespace

void TaskSystem::OnTaskEvent(ETaskCondition condition, int count, float param1, float param2) {
  AchievementSystem::OnTaskEvent(condition, count, param1, param2);
  DailyTaskSystem::OnTaskEvent(condition, count, param1, param2);
  NewbeeTaskSystem::OnTaskEvent(condition, count, param1, param2);
  FestivalSystem::OnTaskEvent(condition, count, param1, param2);
  // One save after all four systems have taken in the event.
  Player::Save(false);
}

void TaskSystem::OnItemChange(const ItemChangeData& data) {
  // Only gains count: a change of 0 or less leaves the row null and ends the method.
  const ItemsDeploy* row = data.change > 0 ? ItemsDeploy::GetDeploy(data.item->itemId) : nullptr;
  if (!row) return;
  // The event carries the number of guns now owned as param1, which meetsCondition compares with
  // the number the row asks for.
  if (row->category == EItemCategory::Gun)
    OnTaskEvent(GunCount, 1, static_cast<float>(GunSystem::GetAllActiveGuns().size()));
  if (row->category == EItemCategory::Hero)
    OnTaskEvent(HeroCount, 1, static_cast<float>(HeroSystem::GetAllActiveHeroes().size()));
}

void TaskSystem::OnHeroLevelUp(int curLevel) {
  // Two events, because some tasks count the level-ups themselves and others ask how many heroes
  // have reached a level.
  OnTaskEvent(HeroLevelUp, 1);
  OnTaskEvent(HeroLevel, 1, static_cast<float>(curLevel), countHeroes(&ItemStruct::lv, curLevel));
}

void TaskSystem::OnHeroStarUp(int curStar) {
  OnTaskEvent(HeroStar, 1, static_cast<float>(curStar), countHeroes(&ItemStruct::ra, curStar));
}

bool TaskSystem::DoTaskEvent(const BaseTaskDeploy& row, TaskItemStruct& task, ETaskCondition condition, int count,
                             float param1, float param2) {
  if (condition != row.condition) return false;
  // Such a condition is logged and adds no progress, but the test of the goal below still runs.
  if (condition == AutoFin || enumName(condition).empty())
    Dbg::LogError(formatText("error no process taskCondition:{0}", static_cast<int>(condition)));
  else if (meetsCondition(row, param1, param2)) task.p += static_cast<float>(count);
  // Returns true only for the event that moves fin from 0 to 1. With sum 3 and progress 2, a count
  // of 1 finishes the task; a later call returns false.
  if (task.p < static_cast<float>(row.sum) || task.fin != 0) return false;
  task.fin = 1;
  return true;
}

std::string TaskSystem::GetTaskDesc(const BaseTaskDeploy& row) {
  if (enumName(row.condition).empty()) {
    Dbg::LogError(formatText("not define task desc:{0}", static_cast<int>(row.condition)));
    return "";
  }
  const std::string text = G::R(row.desc), sum = Numbers::doTransNumTo_K_M(row.sum);
  switch (row.condition) {
  case AutoFin: return text;
  case EndlessMinute:
  case GunCount:
  case HeroCount:
  case PassNormal:
  case SlimeKillCount:
  case SummonsCount: return formatText(text, Numbers::doTransNumTo_K_M(row.param1));
  case HeroLevel:
  // The number of heroes fills the first placeholder and the level or star the second, the reverse
  // of their order in the row.
  case HeroStar: return formatText(text, toInt(row.param2), Numbers::doTransNumTo_K_M(row.param1));
  case HeroKillMonster:
  case GunKillMonster:
    // With 0 the task accepts any hero or gun, so its text has no placeholder for a name and the
    // sum comes first.
    if (row.param1 != 0) {
      const ItemsDeploy* item = ItemsDeploy::GetDeploy(toInt(row.param1));
      return formatText(text, item ? item->GetName() : "", sum);
    }
    return formatText(text, sum);
  default: return formatText(text, sum);
  }
}

void TaskSystem::SortList(Records<TaskItemStruct>& list) {
  // Sort position for each value of TaskItemStruct::fin. 0: unfinished, 1: reward can be claimed, 2: claimed.
  constexpr std::array kSortOrder{1, 0, 2};
  // Ties are broken by ascending id. The clamp keeps the index inside the array when a saved fin
  // is out of range; 5, for example, sorts like 2.
  std::ranges::stable_sort(
      list, {}, [&](const auto& task) { return std::pair(kSortOrder[std::clamp(task->fin, 0, 2)], task->id); });
}
