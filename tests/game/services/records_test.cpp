// Tests that log records reach the web service even after days without a network, and that a record that the service
// refuses doesn't block the others.
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/logger.h"
#include "game/services/post_data_queue.h"
#include "tests/game/services/phone.h"
#include "tests/scripted_service.h"

using namespace engine;
using Lobby::Logger;

namespace {

constexpr const char* kLogPath = "/vantor/log.php";

struct LogRecordsTest : PhoneTest {
  // Lies in the fixture's folder, which the base class has set up before this member is created.
  ScriptedService service{{.folder = (folder / "service").string()}};

  LogRecordsTest() {
    EXPECT_EQ(service.start(), "");
    // The address is known only once the service has started. The destructor clears it, as it is
    // global.
    URLS::Domain = service.address();
    G::Cfg.banLog = false;
  }
  ~LogRecordsTest() override { URLS::Domain.clear(); }

  // Returns the values of one field from all requests that the service has received, in the order of arrival.
  std::vector<std::string> receivedValues(std::string_view field) const {
    std::vector<std::string> values;
    for (const auto& request : service.requests())
      for (const auto& [key, value] : request.fields)
        if (key == field) values.push_back(value);
    return values;
  }
  static LogRecord makeRecord(int number) { return {{"number", std::to_string(number)}}; }
  using Values = std::vector<std::string>;
};

TEST_F(LogRecordsTest, IncludePlayerTimeAndAction) {
  Logger::Init();
  // These 30 seconds are the play time that the first record must contain.
  now += 30;
  Logger::LogHero("starup", 7, 1, 2);
  // Waits for the first record before sending another one, because records sent at the same time can arrive in any
  // order.
  ASSERT_TRUE(runUntil([&] { return service.requests().size() == 1; }, 20));
  now -= 500; // the clock was ahead and is set back
  Logger::LogSlime("end", 12, 60, 58, 7, 9, {3, 4});
  ASSERT_TRUE(runUntil([&] { return service.requests().size() == 2; }, 20));
  const std::string diamonds = std::to_string(ItemsSystem::GetItemCount(EValueType::Diamond));
  const std::string gold = std::to_string(ItemsSystem::GetItemCount(EValueType::Gold));
  const std::vector<std::pair<std::string, std::string>> expected{{"log_type", "log_hero"},
                                                                  {"playtime", "30"},
                                                                  {"diamond", diamonds},
                                                                  {"gold", gold},
                                                                  {"devid", XPlatform::GetDeviceId()},
                                                                  {"plat", "None"},
                                                                  {"sdkid", "-1"},
                                                                  {"ver", device().info.appVersion},
                                                                  {"act", "starup"},
                                                                  {"hero_id", "7"},
                                                                  {"before", "1"},
                                                                  {"after", "2"}};
  // Compares names, values and order of the fields, so a new or moved field has to be added here,
  // too.
  EXPECT_EQ(service.requests()[0].fields, expected);
  // Setting the clock back by 500 s neither lowers the play time nor makes it negative.
  EXPECT_EQ(receivedValues("playtime"), (Values{"30", "30"}));
  EXPECT_EQ(receivedValues("skills"), Values{"[3,4]"});
  EXPECT_EQ(player.playTime, 30);
}

TEST_F(LogRecordsTest, SendMilestoneEvents) {
  TimeUtils::HAS_SERVER_SYNC = false; // telemetry events don't need the server's time
  Logger::LogLevelUp(5);
  // Not a milestone: level 16, the lost mission, talent level 21 and the failed ad below leave no
  // event. They show that the events are filtered.
  Logger::LogLevelUp(16);
  Logger::LogMission("end", 5, 1, 60, true, 60, 1, 1, {});
  Logger::LogMission("end", 5, 1, 60, false, 60, 1, 1, {});
  Logger::LogAchievement("reward", 12);
  Logger::LogTalent("learn", 1, 1, 0, 20);
  Logger::LogTalent("learn", 1, 1, 0, 21);
  Logger::LogOpenBox("ten", 3);
  Logger::LogGun("levelup", 4, 1, 2);
  Logger::LogAd("Revive", "Error", false);
  runFrames(5);
  Values events;
  for (const auto& entry : telemetry->entries()) events.push_back(entry.text);
  EXPECT_EQ(events, (Values{"levelup_5", "mission_pass_5_1", // these two are app events for advertising
                            "levelup_5", "mission_pass_5_1", "achievement_reward12", "talent_lv_20", "open_box_ten_3",
                            "gun_levelTo_2", "gun_4_levelTo_2"}));
  EXPECT_TRUE(service.requests().empty());
}

TEST_F(LogRecordsTest, SurviveRestartWithoutNetwork) {
  // Nothing is expected to answer there, so each attempt to send fails. The real address is kept
  // for the second half of the test.
  const std::string address = std::exchange(URLS::Domain, "http://127.0.0.1:1");
  {
    PostDataQueue queue;
    // Numbers 0 to 2002 go in and the oldest three are dropped, which leaves 3 to 2002.
    for (int i = 0; i < 2003; ++i) queue.Enqueue(makeRecord(i)); // three more records than the queue keeps
    queue.SendQueue();
    ASSERT_TRUE(runUntil([&] { return hasLogged("2000 log records wait"); }, 20));
    pass(6);
  }
  const auto stored = fromJson<std::vector<LogRecord>>(LocalStorage::Read("log_cache").text);
  ASSERT_EQ(stored.size(), 2000u);
  // Record 3 was the oldest one left and so was tried first. Moving it behind 2002 lets the others
  // have their turn.
  EXPECT_EQ(stored.back()[0].Value, "3") << "a record that failed moves to the end";

  URLS::Domain = address;
  ASSERT_TRUE(
      LocalStorage::Write("log_cache", R"([[{"Key":"number","Value":"1"}],[],[{"Key":"number","Value":null}]])"));
  // The queue reads the stored records when it is created, so the file has to be written before.
  PostDataQueue queue;
  queue.Enqueue(makeRecord(2));
  queue.SendQueue();
  ASSERT_TRUE(runUntil([&] { return receivedValues("number").size() == 3; }, 20));
  // The empty record contributes no number, and the null value arrives as "-1". Neither stops the
  // record behind it, and the stored records go out before the new one.
  EXPECT_EQ(receivedValues("number"), (Values{"1", "-1", "2"}));
  ASSERT_TRUE(runUntil([&] { return LocalStorage::Read("log_cache").text == "[]"; }, 20))
      << "delivered records must leave the file";
}

TEST_F(LogRecordsTest, DropRecordAfterRepeatedRefusal) {
  // The failures are used up after 5 x 3 = 15 requests, so a sixth sending would succeed and show
  // up as an extra request.
  service.fail(kLogPath, {.status = 400}, 15); // the record is sent five times, with three attempts each
  PostDataQueue queue;
  queue.Enqueue(makeRecord(1));
  const auto reachesRequestCount = [&](std::size_t count) {
    // Asks for sending on every check, since a refused record waits until the queue is sent again.
    queue.SendQueue();
    return service.requests().size() == count;
  };
  ASSERT_TRUE(runUntil([&] { return reachesRequestCount(15); }, 60));
  queue.Enqueue(makeRecord(2));
  ASSERT_TRUE(runUntil([&] { return reachesRequestCount(16); }, 20));
  // The result is ignored on purpose: this only gives an unwanted 17th request five seconds to
  // arrive before the final count.
  runUntil([&] { return reachesRequestCount(17); }, 5);
  EXPECT_EQ(receivedValues("number").back(), "2");
  EXPECT_EQ(service.requests().size(), 16u);
}

TEST_F(LogRecordsTest, SetDamagedFileAside) {
  ASSERT_TRUE(LocalStorage::Write("log_cache", "{]"));
  PostDataQueue queue;
  EXPECT_TRUE(hasLogged("can't be read"));
  // The unreadable content is kept under another name, so it isn't lost when the queue writes its
  // file again.
  EXPECT_TRUE(std::filesystem::exists(storageFile("log_cache.damaged")));
  queue.Enqueue(makeRecord(1));
  queue.SendQueue();
  // The damaged file must not stop the queue from taking and delivering new records.
  EXPECT_TRUE(runUntil([&] { return receivedValues("number").size() == 1; }, 20));
}

} // namespace
