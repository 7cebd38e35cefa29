// Examples of windows with tasks: of the day, of the first week and of the festival, and achievements.
#include "engine/ui/player.h"
#include "game/meta/data/package_tables.h"
#include "game/meta/data/task_tables.h"
#include "game/meta/progression/achievement_system.h"
#include "game/meta/progression/daily_task_system.h"
#include "game/meta/progression/newbee_task_system.h"
#include "game/meta/shop/festival_system.h"
#include "game/screens/activities/ui_achievement.h"
#include "game/screens/activities/ui_daily_task.h"
#include "game/screens/activities/ui_festival.h"
#include "game/screens/activities/ui_newbee_task.h"
#include "game/shell/time_utils.h"
#include "tools/pictures/examples/examples.h"
#include "tools/pictures/examples/player.h"

namespace {

// In seconds, to match GetTimeStampSec.
constexpr int64_t kDay = 86400;

// Sets the first task to finished, the last one to claimed, and all others to 60 %.
template<class Row> void setTaskStates(const Records<TaskItemStruct>& tasks) {
  for (std::size_t i = 0; i < tasks.size(); ++i) {
    TaskItemStruct& task = *tasks[i];
    // Five tasks get 1, 0, 0, 0, 2. A single task is both first and last and gets 1, because the
    // first condition wins. An empty list is left alone.
    task.fin = i == 0 ? 1 : i + 1 == tasks.size() ? 2 : 0;
    // Row must be the table that the tasks' ids belong to, as its `sum` is the goal. With a sum of
    // 10, finished and claimed tasks get 10 and the others 6.
    task.p = static_cast<float>(Row::GetDeploy(task.id)->sum) * (task.fin ? 1.0f : 0.6f);
  }
}

void beginFirstWeek(int points) {
  pictures::createPlayer();
  NewbeeTaskStruct& week = NewbeeTaskSystem::GetData();
  week.active = true;
  // Puts the start 172800 seconds back, so that days 2 and 3 have tasks to show as well as day 1.
  week.activeTime = TimeUtils::GetTimeStampSec() - 2 * kDay;
  week.p = points;
  for (const int day : {2, 3}) setTaskStates<NewbeeTaskListDeploy>(NewbeeTaskSystem::GetTaskList(day));
  // Day 1 is claimed completely, in contrast to the mixed states of the other two days.
  for (const auto& task : NewbeeTaskSystem::GetTaskList(1)) task->fin = 2;
  UINewbeeTask::Show();
}

void beginFestival(int exp) {
  pictures::createPlayer();
  TimeUtils::HAS_SERVER_SYNC = true;
  // Refreshes before the data is changed, so that a refresh can't overwrite the experience, the
  // claimed rewards and the task states set below.
  FestivalSystem::TryRefresh();
  FestivalStruct& festival = FestivalSystem::GetData();
  festival.exp = exp;
  festival.gets = {{1, 0}, {2, 0}, {3, 0}};
  setTaskStates<FestivalTaskDeploy>(festival.taskList);
  UIFestival::Show();
}

} // namespace

EXAMPLE("UIDailyTask", [] {
  pictures::createPlayer();
  setTaskStates<DailyTaskDeploy>(DailyTaskSystem::GetTaskList());
  // Half of the highest need puts the weekly progress in the middle: a highest need of 100 gives
  // 50. One reward is marked as claimed next to it.
  DailyTaskSystem::GetData().weekPt = WeeklyRewardDeploy::GetMaxNeed() / 2;
  DailyTaskSystem::GetData().weekGet = {1};
  UIDailyTask::Show();
})
EXAMPLE("UIAchievement", [] {
  pictures::createPlayer();
  setTaskStates<AchievementDeploy>(AchievementSystem::GetAchievementList());
  UIAchievement::Show();
})
EXAMPLE("UINewbeeTask", [] { beginFirstWeek(45); })
EXAMPLE("UINewbeeTask all", [] { beginFirstWeek(100); })
EXAMPLE("UIFestival", [] { beginFestival(340); })
EXAMPLE("UIFestival tasks", [] {
  // The window must be open before its second tab can be found and tapped.
  beginFestival(340);
  engine::player::tap(engine::ui.findDeep("UIFestival").find("Top2/Tab2"));
})
