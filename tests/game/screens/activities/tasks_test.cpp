// Tests of the windows with task lists.
#include "game/meta/data/module.h"
#include "game/meta/progression/achievement_system.h"
#include "game/meta/progression/daily_task_system.h"
#include "game/meta/shop/festival_system.h"
#include "game/screens/activities/ui_achievement.h"
#include "game/screens/activities/ui_daily_task.h"
#include "game/screens/activities/ui_festival.h"
#include "tests/game/screens/city/city_fixture.h"

using namespace engine;

namespace {

struct TaskWindows : CityFixture {
  static inline int64_t now = 0;
  int64_t (*const originalClock)() = TimeUtils::DeviceClock;

  TaskWindows() {
    // Noon is far from both midnights, so adding 86400 seconds crosses exactly one of them.
    now = TimeUtils::GetDayStart() + 12 * 3600;
    TimeUtils::DeviceClock = [] { return now; };
    for (const EModule module : {EModule::DailyTask, EModule::Achievement, EModule::Festival}) give(module);
  }
  ~TaskWindows() override { TimeUtils::DeviceClock = originalClock; }

  // Searches for the window by name at each call, so it also works after a window was closed and
  // opened again.
  static Node window(const char* name, std::string_view path) { return ui.findDeep(name).find(path); }
};

TEST_F(TaskWindows, ClaimedTasksMoveToTheEnd) {
  // The list shares its items with the task system: setting `fin` here changes the stored task,
  // and the claim below can be read back through it.
  const Records<TaskItemStruct> today = DailyTaskSystem::GetTaskList();
  today.front()->fin = 1;
  UIDailyTask::Show();
  pass(1);
  // `first` refers to the row itself, not to its position, so it can still be used after the row
  // has moved.
  const Node list = window("UIDailyTask", "Bg/Scroll View/Viewport/Content"), first = list.child(0);
  tap(first.find("BtnClaim"));
  // `fin` goes from 1 (finished) to 2 (claimed).
  EXPECT_EQ(today.front()->fin, 2);
  EXPECT_EQ(first.siblingIndex(), list.childCount() - 1);
  EXPECT_TRUE(first.find("Icon_Check").active());
  EXPECT_EQ(DailyTaskSystem::GetData().weekPt, 1);

  now += 86400;
  pass(2);
  // `today` still holds yesterday's tasks, which makes the comparison possible.
  EXPECT_NE(DailyTaskSystem::GetTaskList(), today);
  EXPECT_EQ(list.childCount(), static_cast<int>(DailyTaskSystem::GetTaskList().size()));
  // A row that was reused from yesterday must not keep its check mark.
  for (int i = 0; i < list.childCount(); ++i) EXPECT_FALSE(list.child(i).find("Icon_Check").active());
}

TEST_F(TaskWindows, ClaimAllWorksWhileTheListFills) {
  const Records<TaskItemStruct> all = AchievementSystem::GetAchievementList();
  // One task near the start and one further down, so that the claim meets rows at different stages
  // of the filling.
  all[1]->fin = all[4]->fin = 1;
  UIAchievement::Show();
  // Short enough that the list is still being filled when the button is tapped.
  pass(0.25f);
  tap(window("UIAchievement", "Bottom/BtnClaim"));
  pass(2);
  // Both tasks are claimed: 2 + 2.
  EXPECT_EQ(all[1]->fin + all[4]->fin, 4);
  EXPECT_EQ(window("UIAchievement", "Scroll View/Viewport/Content").childCount(), static_cast<int>(all.size()));
}

TEST_F(TaskWindows, FestivalRefreshesDailyUntilItEnds) {
  // The festival's data has to be brought up to date before the window shows it.
  FestivalSystem::TryRefresh();
  UIFestival::Show();
  pass(1);
  const Records<TaskItemStruct> today = FestivalSystem::GetTaskList();
  now += 86400;
  pass(2);
  EXPECT_NE(FestivalSystem::GetTaskList(), today);
  EXPECT_EQ(window("UIFestival", "MidQuest/ScrollView/Viewport/Content").childCount(),
            static_cast<int>(FestivalSystem::GetTaskList().size()));
  // One second before the end. Frames pass below, but the clock stands still, so the timer keeps
  // showing one second.
  now = FestivalSystem::GetEndTime() - 1;
  pass(1.5f);
  EXPECT_EQ(textOf(window("UIFestival", "TopBg/Timer/Text")), "00时00分01秒");
  // Now exactly the end time: the festival is over at that second, not after it.
  ++now;
  pass(1.5f);
  EXPECT_FALSE(ui.findDeep("UIFestival"));
  UIFestival::Show(); // the button that opens the window may still be there after the festival
  runFrames(2);
  EXPECT_FALSE(ui.findDeep("UIFestival"));
}

} // namespace
