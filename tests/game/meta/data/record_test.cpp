/*
 * Checks that the player's record and the saved fight survive being written as JSON, stored and
 * read back. The tests put a record into Player::m_data, store it with Save or SaveImm, drop the
 * copy in memory with Player::Clear or restart, and let Player::data() read it again. They mostly
 * compare JSON text, for which Filler supplies the values. Damage and failing disks are simulated
 * by changing the storage folder directly, behind the back of LocalStorage.
 */
#include "engine/base/json.h"
#include "testkit/within_time.h"
#include "tests/game/meta/lobby.h"

using namespace engine;

namespace {

// Gives every field of a record a different value, including those of nested records.
struct Filler {
  // Goes up for containers and records too, not just for plain values. For a record, 1 is spent on
  // the record itself, so its first field gets 2.
  int counter = 0;

  template<class T> void fill(T& value) {
    ++counter;
    // Must come before the integral case, because bool is an integral type too and every counter
    // above 0 would become true. Bools and enums repeat after 2 or 3 values, so a mix-up between
    // two of them can go unnoticed.
    if constexpr (std::same_as<T, bool>) value = counter % 2;
    else if constexpr (std::is_enum_v<T>) value = static_cast<T>(counter % 3);
    else if constexpr (std::integral<T>) value = static_cast<T>(counter);
    else if constexpr (std::floating_point<T>) value = static_cast<T>(counter) + 0.377f;
    else if constexpr (std::same_as<T, std::string>) value = "Gerät \"" + std::to_string(counter) + "\"\n";
    else if constexpr (json::isList<T>) {
      value.clear();
      // Two elements, so that lost separators or a changed order show up in the text.
      for (int i = 0; i < 2; ++i) {
        typename T::value_type item{};
        fill(item);
        value.push_back(std::move(item));
      }
    } else if constexpr (json::isNullable<T>) {
      using Inner = std::remove_cvref_t<decltype(*value)>;
      // An optional is filled in place, while a smart pointer has no emplace() and takes a new
      // object. A type that contains itself through a list or pointer would recurse without end.
      if constexpr (requires { value.emplace(); }) value.emplace();
      else value = T(new Inner());
      fill(*value);
    } else {
      forEachField(value, [&](std::string_view, auto& field) { fill(field); });
    }
  }
};

using RecordTest = LobbyTest;

TEST_F(RecordTest, WritesAllFieldsInFixedOrder) {
  EXPECT_EQ(toJson(PlayerData()),
            R"({"player":null,"diff":1,"stages":[],"challenge":[],"endless":null,"newbee":null,"dailyTask":null,)"
            R"("achievement":null,"comment":null,"sign":null,"fund":null,"passport":null,"festival":null,"vip":null,)"
            R"("noAds":null,"shopDaily":null,"shopGold":null,"firstRecharge":null,"shopBox":[],"sweep":null,)"
            R"("power":null,"patrol":null,"threeDayPkg":null,"roulette":null,"monsterLib":null,"pkgs":null,)"
            R"("chip":null,"activity":null,"chipLocks":[],"bFirst":false,"talents":null,"items":[],"orders":[],)"
            R"("playTime":0,"itemIdSeq":0})");
}

TEST_F(RecordTest, RoundTripsEveryField) {
  PlayerData data;
  Filler().fill(data);
  const std::string text = toJson(data);
  // Compares text with text, so a field that is lost or altered in either direction makes the test
  // fail.
  EXPECT_EQ(toJson(*Player::ParseJson(text)), text);

  // The filled numbers are small counters, far below the limit for gold, so SafeClone has no
  // reason to reset anything.
  const auto copy = FightUtils::SafeClone(*data.endless->mid);
  EXPECT_EQ(toJson(*copy), toJson(*data.endless->mid));
  FightTempData statistics;
  Filler().fill(statistics);
  EXPECT_EQ(toJson(fromJson<FightTempData>(toJson(statistics))), toJson(statistics));
}

TEST_F(RecordTest, ReadsOldAndMalformedFields) {
  // The text mixes a key that the record does not have, nulls, a negative count and NaN, which
  // JSON does not allow. None of them may cost the player the rest of the record.
  const auto data = Player::ParseJson(
      R"({"player":{"deviceModel":null,"createTime":5},"tutorial":{"step":[1]},"endless":{"bestSec":61,)"
      R"("mid":{"TotalDropGold":2e10}},"items":[null,{"itemId":4,"ct":-7},{"itemId":2,"ct":7}],"stages":null,)"
      R"("challenge":[{"Type":4,"weak":[{"id":601,"v":20}],"cacheRwd":null}],"patrol":{"lastTm":NaN}})");
  EXPECT_FALSE(data->player->deviceModel);
  EXPECT_EQ(data->player->createTime, 5);
  EXPECT_EQ(data->endless->bestSec, 61);
  EXPECT_FALSE(data->endless->mid); // dropped, because no fight has so much gold
  // The null entry is dropped, so index 0 is item 4, whose count of -7 is read as 0.
  ASSERT_EQ(data->items.size(), 2u);
  EXPECT_EQ(data->items[0]->ct, 0);
  EXPECT_TRUE(data->stages.empty());
  EXPECT_EQ(data->challenge[0]->Type, EChallengeType::Expedition);
  EXPECT_EQ(data->diff, EDifficult::Normal);
  EXPECT_FALSE(data->roulette);
}

TEST_F(RecordTest, WritesHalfASecondAfterFirstChange) {
  Player::m_data = PlayerSystem::Create();
  Player::Save(false);
  runFrames(3);
  Player::Save(false);
  runFrames(2);
  // Frames last 0.1 s, so 3 + 2 of them make 0.5 s, and the record may not be stored before the
  // next frame.
  EXPECT_FALSE(LocalStorage::Contains("player"));
  runFrames(1);
  Player::m_data->playTime = 9;
  Player::Save(false);
  Player::Clear(); // writes the last change
  ASSERT_TRUE(Player::data());
  EXPECT_EQ(Player::data()->playTime, 9);
  // These 2 s are longer than the save delay, so a write left over from before Clear would change
  // the record here.
  runFrames(20);
  EXPECT_EQ(Player::data()->playTime, 9);
}

TEST_F(RecordTest, RetriesFailedWrite) {
  Player::m_data = PlayerSystem::Create();
  ASSERT_TRUE(LocalStorage::Flush()); // also writes the device id, which would otherwise create the folder again later
  const auto storageFolder = folder / "localstorage";
  std::filesystem::remove_all(storageFolder);
  // A plain file now has the folder's name, so nothing can be created inside it and writes fail.
  std::ofstream(storageFolder) << "no folder";
  Player::m_data->playTime = 9;
  Player::Save(false);
  EXPECT_TRUE(runUntil([&] { return hasLogged("LocalStorage Write Error"); }));
  restart(); // the record that could not be written is still in memory
  ASSERT_TRUE(Player::data());
  EXPECT_EQ(Player::data()->playTime, 9);
  std::filesystem::remove(storageFolder);
  // No further Save is called: the game must retry by itself once the obstacle is gone.
  EXPECT_TRUE(runUntil([&] { return std::filesystem::exists(storageFile("player")); }));
}

TEST_F(RecordTest, FallsBackToBackupWhenDamaged) {
  Player::m_data = PlayerSystem::Create();
  Player::m_data->playTime = 1;
  Player::SaveImm();
  Player::m_data->playTime = 2;
  // The second write keeps the previous record as the backup, so the backup has playTime 1 and the
  // main file 2.
  Player::SaveImm();
  const auto damage = [&](const char* name, const char* bytes) { std::ofstream(storageFile(name)) << bytes; };

  damage("player", "");
  Player::Clear();
  ASSERT_TRUE(Player::data());
  EXPECT_EQ(Player::data()->playTime, 1);

  // With both files damaged, data() must throw instead of returning null, which would look like a
  // new player.
  damage("player", "{\"player\":");
  damage("player.bak", "PK");
  Player::Clear();
  EXPECT_THROW(Player::data(), std::runtime_error);
  EXPECT_TRUE(Player::CheckEmpty());
  EXPECT_TRUE(Player::SaveImm()); // there is no record, so nothing is written
  EXPECT_THROW(Player::data(), std::runtime_error);
  EXPECT_FALSE(hasLogged("\"player\":")); // the log must not contain personal data

  // A stored null is valid and means that there is no record, so neither an exception nor the
  // backup is expected.
  damage("player", "null");
  EXPECT_FALSE(Player::data());
}

// Returns the record of a player who has played for very long: all fields are set, and there are many chips.
PlayerData largeRecord(int chips) {
  PlayerData data;
  Filler().fill(data);
  // For example, i = 76 gives the values 1000076, 23, 1, 11 and 2. The chips are added to the two
  // items from Filler.
  for (int i = 0; i < chips; ++i)
    data.items.push_back(std::make_shared<ItemStruct>(ItemStruct{1000000 + i, 23, 1, 10 * (i % 75) + 1, i % 5 + 1}));
  for (int i = 0; i < 200; ++i) data.monsterLib->killed.push_back({100 + i, 123456 + i});
  return data;
}

TEST_F(RecordTest, KeepsTwoMegabyteRecordIntact) {
  const PlayerData data = largeRecord(40000);
  const std::string text = toJson(data);
  ASSERT_GT(text.size(), 2000000u);
  Player::m_data = Player::ParseJson(text);
  ASSERT_TRUE(Player::SaveImm());
  Player::Clear();
  EXPECT_EQ(toJson(*Player::data()), text);
}

TEST_F(RecordTest, SavesLargeRecordWithinFiveMilliseconds) {
  Player::m_data = std::make_unique<PlayerData>(largeRecord(5000));
  // The fastest of ten rounds counts, so a single stall of the machine does not fail the test.
  double bestSeconds = 1;
  for (int i = 0; i < 10; ++i) {
    Player::m_data->itemIdSeq = 7000000 + i;
    Player::Save(false);
    // Uses up the 0.5 s delay, so that the save falls into the Update call that is timed below.
    runFrames(5);
    const auto start = std::chrono::steady_clock::now();
    Player::Update(0.1f);
    const std::chrono::duration<double> elapsed = std::chrono::steady_clock::now() - start;
    bestSeconds = std::min(bestSeconds, elapsed.count());
    // itemIdSeq is the last field of the record and differs in each round, so this ending proves
    // that the whole new text has arrived.
    const std::string recordEnd = "\"itemIdSeq\":" + std::to_string(7000000 + i) + "}";
    ASSERT_TRUE(runUntil([&] { return LocalStorage::Read("player").text.ends_with(recordEnd); }));
    runFrames(2);
  }
  EXPECT_TRUE(withinTime(bestSeconds * 1000, 5));
  RecordProperty("milliseconds", std::to_string(bestSeconds * 1000));
}

// ---- the saved fight

TEST_F(RecordTest, KeepsSavedFightUntilCleared) {
  auto fight = std::make_shared<FightStruct>();
  Filler().fill(*fight);
  auto statistics = std::make_shared<FightTempData>();
  statistics->KillList = {{101, 5}};
  Lobby::Fight::SetData(fight, statistics);
  restart();
  ASSERT_TRUE(Lobby::Fight::data());
  EXPECT_EQ(toJson(*Lobby::Fight::data()), toJson(*fight));
  EXPECT_EQ(Lobby::Fight::statistics()->KillList[0].v, 5);
  Player::m_data = PlayerSystem::Create();
  Player::m_data->playTime = 300; // stands for the reward that the fight has paid
  Player::Save(false);
  // The reward is still waiting to be written when the fight is cleared, and it must not be lost
  // with it.
  Lobby::Fight::SetData(nullptr);
  Player::Clear();
  EXPECT_EQ(Player::data()->playTime, 300);
  restart();
  EXPECT_FALSE(Lobby::Fight::data());
}

// Older versions stored the statistics of the saved fight in a file of their own.
TEST_F(RecordTest, ReadsFightStatisticsFromOldFile) {
  ASSERT_TRUE(LocalStorage::Write("fight", R"({"MissionId":3})"));
  // A fight without statistics does not count as saved. This result is not kept: the same call
  // succeeds once the second file exists.
  EXPECT_FALSE(Lobby::Fight::data());
  ASSERT_TRUE(LocalStorage::Write("fight_temp", R"({"SpendTime":60,"Kills":78})"));
  ASSERT_TRUE(Lobby::Fight::data());
  EXPECT_EQ(Lobby::Fight::statistics()->Kills, 78);
  Lobby::Fight::statistics()->Kills = 97;
  Lobby::Fight::SetData(Lobby::Fight::data(), Lobby::Fight::statistics());
  restart();
  EXPECT_EQ(Lobby::Fight::statistics()->Kills, 97);
}

TEST_F(RecordTest, DropsUnreadableFightAndReportsItOnce) {
  std::filesystem::create_directories(folder / "localstorage");
  std::ofstream(storageFile("fight")) << R"({"TotalDropGold":"much"})";
  EXPECT_FALSE(Lobby::Fight::data());
  EXPECT_EQ(std::ranges::count_if(logLines, [](const auto& line) { return line.find("\"fight\"") != line.npos; }), 1);
  EXPECT_EQ(LocalStorage::Read("fight").text, "null");
  // Writes the null to disk first, as a delayed write could otherwise replace the text that the
  // test puts into the file next.
  ASSERT_TRUE(LocalStorage::Flush());
  std::ofstream(storageFile("fight"))
      << R"({"TotalDropGold":Infinity,"Runtime":null,"ChrList":[null,{"ChrId":601}],"Statistics":{}})";
  // Infinity is read as 0 and the null character is dropped, so one character remains.
  ASSERT_TRUE(Lobby::Fight::data());
  EXPECT_EQ(Lobby::Fight::data()->TotalDropGold, 0);
  EXPECT_EQ(Lobby::Fight::data()->ChrList.size(), 1u);
}

TEST_F(RecordTest, DetectsImplausibleFightValues) {
  FightStruct fight;
  // Two characters, so that the checks on index 1 prove that more than the first one is examined.
  fight.ChrList.resize(2);
  EXPECT_FALSE(FightUtils::IsAbnormal(fight));
  fight.TotalDropGold = 1e9f;
  EXPECT_FALSE(FightUtils::IsAbnormal(fight));
  // 0.0f / 0.0f is NaN, for which every comparison with a limit is false, and 1 / 0.0f is
  // infinity.
  for (const float value : {2e9f, -2e9f, 0.0f / 0.0f, 1 / 0.0f}) {
    for (float* field :
         {&fight.TotalDropGold, &fight.ChrList[1].Props.BulletFactor, &fight.ChrList[1].Props.ElementFactor,
          &fight.ChrList[1].Props.DamageFactor, &fight.ChrList[1].Props.MoveSpeed}) {
      *field = value;
      EXPECT_TRUE(FightUtils::IsAbnormal(fight));
      *field = 0;
    }
    fight.TotalDropGold = value;
    EXPECT_EQ(FightUtils::SafeClone(fight)->TotalDropGold, 0);
    fight.TotalDropGold = 0;
  }
}

} // namespace
