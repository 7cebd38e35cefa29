/*
 * Takes daily tasks, achievements and new players' tasks through their whole course: small tables
 * are set, events are counted with TaskSystem::OnTaskEvent, rewards are claimed, and time passes
 * by changing now. A task's fin goes from 0 (unfinished) to 1 (finished) and 2 (claimed). The
 * return codes and the diamond balance show that nothing is paid twice. Reward 4 in the tables
 * means diamonds, so the expected balances are sums of the count columns.
 */
#include "engine/base/text.h"
#include "game/meta/data/module.h"
#include "game/meta/data/task_tables.h"
#include "game/meta/progression/achievement_system.h"
#include "game/meta/progression/daily_task_system.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/newbee_task_system.h"
#include "game/meta/progression/player_system.h"
#include "game/meta/progression/talent_system.h"
#include "game/meta/progression/task_system.h"
#include "game/shell/game_event.h"
#include "tests/game/meta/lobby.h"

using namespace engine;

namespace {

using enum ETaskCondition;

struct TasksTest : LobbyTest {
  PlayerData& data = loginNewPlayer();

  static std::string states(const Records<TaskItemStruct>& tasks) {
    std::string text;
    for (const auto& task : tasks) text += formatText("{0}:{1} ", task->id, task->fin);
    return text;
  }
  static int diamonds() { return ItemsSystem::GetItemCount(EValueType::Diamond); }
};

TEST_F(TasksTest, CountsOnlyMatchingEvents) {
  const struct {
    const char* name;
    BaseTaskDeploy row;
    ETaskCondition event;
    float param1, param2;
    bool matches;
  } cases[] = {
      {"another condition", {.condition = Revive}, OpenBox, 0, 0, false},
      {"almost five minutes", {.condition = EndlessMinute, .param1 = 5}, EndlessMinute, 4.98f, 0, false},
      {"five minutes", {.condition = EndlessMinute, .param1 = 5}, EndlessMinute, 5, 0, true},
      {"any gun", {.condition = GunKillMonster}, GunKillMonster, 501, 0, true},
      {"another gun", {.condition = GunKillMonster, .param1 = 502}, GunKillMonster, 501, 0, false},
      {"one hero of two", {.condition = HeroLevel, .param1 = 10, .param2 = 2}, HeroLevel, 12, 1, false},
      {"both heroes", {.condition = HeroLevel, .param1 = 10, .param2 = 2}, HeroLevel, 12, 2, true},
  };
  for (const auto& c : cases) {
    BaseTaskDeploy row = c.row;
    row.sum = 3;
    TaskItemStruct task;
    // With a sum of 3 and steps of 2, the first event reaches 2 and the second 4, so only the
    // second may report that the task is finished.
    EXPECT_FALSE(TaskSystem::DoTaskEvent(row, task, c.event, 2, c.param1, c.param2)) << c.name;
    EXPECT_EQ(TaskSystem::DoTaskEvent(row, task, c.event, 2, c.param1, c.param2), c.matches) << c.name;
    EXPECT_EQ(task.fin, c.matches ? 1 : 0) << c.name;
  }
}

TEST_F(TasksTest, ReplacesDailyTasksNextDay) {
  setTable("Task/DailyTaskGroup", "id count\n1 3\n2 1\n");
  // Task 3 needs item 699, which the player lacks, so the second group adds no task.
  setTable("Task/DailyTask", "id group condition sum reward1 count1 needItemId\n"
                             "1 1 Revive 1 4 10 _\n2 1 Revive 1 4 10 _\n3 2 Revive 1 4 10 699\n");
  setTable("Task/WeeklyReward", "id needCount reward1 count1\n1 2 4 100\n2 3 4 1000\n");
  EXPECT_TRUE(DailyTaskSystem::GetTaskList().empty()); // the feature is locked
  ItemsSystem::AddItem(EReason::GM, EModule::DailyTask, 1);
  // The first group has two tasks for three places, so one is repeated.
  EXPECT_EQ(DailyTaskSystem::GetTaskList().size(), 3u);

  TaskSystem::OnTaskEvent(Revive, 1);
  EXPECT_TRUE(DailyTaskSystem::NeedRedTips());
  // One of the two tasks is in the list twice, so three of these four claims pay 10 each,
  // whichever task it is.
  for (const int id : {1, 1, 2, 2}) DailyTaskSystem::RpcGetDailyTaskReward(id);
  EXPECT_EQ(diamonds(), 30);
  // Three claimed tasks meet both thresholds, 2 and 3, and a single call pays both rewards: 30 +
  // 100 + 1000.
  EXPECT_EQ(DailyTaskSystem::RpcGetWeeklyReward().Ret, 1);
  EXPECT_EQ(DailyTaskSystem::RpcGetWeeklyReward().Ret, -1);
  EXPECT_EQ(diamonds(), 1130);

  now += 86400;
  TaskSystem::OnTaskEvent(Revive, 1);
  const int finishedTask = DailyTaskSystem::GetTaskList()[0]->id;
  now += 86400;
  // The day has changed since the task was finished, so the claim meets a newly drawn list, in
  // which no task is finished.
  EXPECT_EQ(DailyTaskSystem::RpcGetDailyTaskReward(finishedTask).Ret, -1);
  now += 7 * 86400;
  EXPECT_FALSE(DailyTaskSystem::NeedRedTips());
  EXPECT_EQ(DailyTaskSystem::CheckWeelyCanGet(1), -1);
  EXPECT_EQ(diamonds(), 1130);
}

TEST_F(TasksTest, SkipsTalentTaskWhenAllMaxed) {
  setTable("Task/DailyTaskGroup", "id count\n1 2\n");
  setTable("Task/DailyTask",
           "id group condition sum reward1 count1 needItemId\n1 1 Powerup 1 4 10 _\n2 1 Revive 1 4 10 _\n");
  setTable("Powerup/Talent", "id maxLevel rarity\nAllDamage 2 1\n");
  ItemsSystem::AddItem(EReason::GM, EModule::DailyTask, 1);
  const auto learnTalent = [] {
    TalentSystem::GetTalentLastRandom() = {static_cast<int>(ETalentId::AllDamage)};
    TalentSystem::RpcLearnTalent(static_cast<int>(ETalentId::AllDamage));
  };
  learnTalent();
  now += 86400;
  // The level that was learned the day before does not count for the new tasks.
  EXPECT_EQ(states(DailyTaskSystem::GetTaskList()).find("1:1"), std::string::npos);
  learnTalent(); // learns the last level, which still counts for the task
  EXPECT_NE(states(DailyTaskSystem::GetTaskList()).find("1:1"), std::string::npos);
  now += 86400;
  // No talent can be raised any more, so task 1 is left out and task 2 fills both places.
  EXPECT_EQ(states(DailyTaskSystem::GetTaskList()), "2:0 2:0 ");
}

TEST_F(TasksTest, CountsLoginWhenTasksAreDrawn) {
  setTable("Task/DailyTaskGroup", "id count\n1 1\n");
  setTable("Task/DailyTask", "id group condition sum reward1 count1 needItemId\n1 1 Login 1 4 10 _\n");
  // The login comes before the feature is unlocked, so its event finds no task to count for. The
  // task must therefore be finished already when it is drawn.
  PlayerSystem::LoginFixData();
  ItemsSystem::AddItem(EReason::GM, EModule::DailyTask, 1);
  EXPECT_EQ(states(DailyTaskSystem::GetTaskList()), "1:1 ");
  now += 86400; // a day passes without a new login
  EXPECT_EQ(states(DailyTaskSystem::GetTaskList()), "1:1 ");
  PlayerSystem::LoginFixData();
  EXPECT_EQ(DailyTaskSystem::GetTaskList()[0]->p, 1);
}

// The record has tasks that are missing from the tables, and the day changes while an event is counted.
TEST_F(TasksTest, SurvivesUnknownTasksAndMidnight) {
  struct Listener : EventReceiver {
    // The handler moves to the next day and redraws the daily list while OnTaskEvent may still be
    // going through it.
    void onRefresh() {
      now += 86400;
      DailyTaskSystem::GetTaskList();
    }
  } listener;
  GameEventCenter::Add(GameEvent::RefreshRedTip, &listener, &Listener::onRefresh);
  ItemsSystem::AddItem(EReason::GM, EModule::DailyTask, 1);
  DailyTaskSystem::GetTaskList();
  // All drawn tasks become task 1, so that the events below match them whatever was drawn.
  for (auto& task : data.dailyTask->list) task->id = 1;
  data.dailyTask->list.insert(data.dailyTask->list.begin(), std::make_shared<TaskItemStruct>(TaskItemStruct{98765}));
  data.newbee->list = {std::make_shared<TaskItemStruct>(TaskItemStruct{98765, 0, 1})};

  const DailyTaskDeploy& row = *DailyTaskDeploy::GetDeploy(1);
  for (int i = 0; i < 2; ++i) TaskSystem::OnTaskEvent(row.condition, row.sum, 1000, 1000);
  // The unknown task must be logged exactly once, not for each event or lookup.
  EXPECT_EQ(std::ranges::count(logLines, "Task/DailyTask has no row for saved task 98765"), 1);
  data.newbee->activeTime = now;
  data.newbee->active = true;
  EXPECT_EQ(NewbeeTaskSystem::RpcGetTaskReward(98765).Ret, -1);
  EXPECT_EQ(DailyTaskSystem::RpcGetDailyTaskReward(98765).Ret, -1);
}

TEST_F(TasksTest, PaysAchievementsOnce) {
  setTable("Task/Achievement",
           "id condition sum reward1 count1 sort\n1 Revive 2 4 1 3\n2 Revive 1 4 10 2\n3 Sweep 1 4 100 1\n");
  data.achievement->list.clear();
  EXPECT_FALSE(AchievementSystem::RpcCheckAchievementFinished(2));
  TaskSystem::OnTaskEvent(Revive, 2);
  Records<TaskItemStruct> list = AchievementSystem::GetAchievementList();
  // The order follows the sort column.
  EXPECT_EQ(states(list), "3:0 2:1 1:1 ");
  EXPECT_EQ(AchievementSystem::RpcGetAchievementRewardOne(2).Ret, 1);
  EXPECT_EQ(AchievementSystem::RpcGetAchievementRewardOne(2).Ret, -1);
  TaskSystem::SortList(list);
  // SortList puts finished tasks first, then unfinished ones, then claimed ones. The list shares
  // its records with the saved data, so the claim shows up without fetching the list again.
  EXPECT_EQ(states(list), "1:1 3:0 2:2 ");
  EXPECT_EQ(AchievementSystem::RpcGetAchievementReward().Ret, 1);
  EXPECT_EQ(AchievementSystem::RpcGetAchievementReward().Ret, -1);
  // Task 2 paid 10 when it was claimed alone, so the collective claim added only the 1 of task 1.
  EXPECT_EQ(diamonds(), 11);
  EXPECT_TRUE(AchievementSystem::RpcCheckAchievementFinished(2));
}

TEST_F(TasksTest, OpensNewPlayerTasksDayByDay) {
  setTable("Task/NewbeeTask", "id needProgress rewardId rewardCount timeLimit\n1 30 4 1000 259200\n");
  setTable("Task/NewbeeTaskList",
           "id condition sum progress reward1 count1 day\n1 Revive 1 10 4 1 1\n2 Revive 1 20 4 10 3\n");
  TaskSystem::OnTaskEvent(Revive, 1); // counts even before the new player's tasks are unlocked
  EXPECT_EQ(NewbeeTaskSystem::RpcGetTaskReward(1).Ret, -4);

  // The new player's days are calendar days: unlocked at 23:30, the tasks reach day 2 only an hour
  // later, at 0:30.
  now = TimeUtils::GetLocalDayStart(now) + 86400 - 1800; // half an hour before midnight
  ItemsSystem::AddItem(EReason::GM, EModule::NewbeeTask, 1);
  EXPECT_TRUE(NewbeeTaskSystem::NeedRedTipsDay(1));
  // Task 2 is finished as well, but it stays closed until day 3.
  EXPECT_FALSE(NewbeeTaskSystem::NeedRedTipsDay(3));
  EXPECT_EQ(NewbeeTaskSystem::RpcGetTaskReward(1).Ret, 1);
  EXPECT_EQ(NewbeeTaskSystem::RpcGetTaskReward(1).Ret, -2);
  EXPECT_FALSE(NewbeeTaskSystem::NeedRedTips());
  // Task 1 has given 10 of the 30 progress needed; task 2 adds the other 20.
  EXPECT_EQ(NewbeeTaskSystem::RpcGetFinalReward().Ret, -1);
  now += 3600;
  EXPECT_EQ(NewbeeTaskSystem::GetCurrDayIndex(), 2);
  now += 86400;
  EXPECT_TRUE(NewbeeTaskSystem::NeedRedTips());
  EXPECT_EQ(NewbeeTaskSystem::RpcGetTaskReward(2).Ret, 1);
  EXPECT_EQ(NewbeeTaskSystem::RpcGetFinalReward().Ret, 1);
  EXPECT_EQ(NewbeeTaskSystem::RpcGetFinalReward().Ret, -3);
  EXPECT_EQ(diamonds(), 1011);
  now += 2 * 86400;
  // The limit of 259200 seconds is three days, and three days and one hour have passed since the
  // tasks were unlocked. The day index stays at 3.
  EXPECT_FALSE(NewbeeTaskSystem::CheckValid());
  EXPECT_EQ(NewbeeTaskSystem::GetCurrDayIndex(), 3);
}

} // namespace
