/*
 * Checks how settings get from a setter to the saved file, back after a restart, into the texts of
 * G::R and, during a fight, into events for the battle. restartLobby stands for the next start of
 * the game: it clears what is loaded and lets Setting::Init read the storage. XGameSetting,
 * DataTransfer and the device are global state that outlives a test, so values are put back by
 * hand.
 */
#include "game/shell/battle_tables.h"
#include "game/shell/data_transfer.h"
#include "game/shell/g.h"
#include "game/shell/x_game_setting.h"
#include "tests/game/meta/lobby.h"

using namespace engine;

namespace {

struct SettingTest : LobbyTest {
  SettingTest() {
    setTable("LanguageType", "id branch sys_lang\n1 zh_CN Chinese\n2 en_US English\n3 ar_AE Arabic\n");
    setTable("Language", "LocID zh_CN en_US ar_AE\n"
                         "开始 开始 Start ابدأ\n"
                         "金币 金币 Gold ذهب\n");
  }
  ~SettingTest() override { XGameSetting::LanguageBranch = "en_US"; }

  // Restarts the lobby with the saved settings.
  void restartLobby() {
    restart();
    Setting::Init();
  }
};

TEST_F(SettingTest, UsesDeviceLanguageByDefault) {
  for (const auto& [device, branch] : {std::pair{"Arabic", "ar_AE"}, {"Chinese", "zh_CN"}, {"Klingon", "en_US"}}) {
    engine::device().info.language = device;
    // Drops what the round before has saved, so that the device's language decides.
    LocalStorage::Clear();
    restartLobby();
    EXPECT_EQ(XGameSetting::LanguageBranch, branch);
  }
  engine::device().info.language = "English";
}

// Uses LobbyTest itself, so the rows are those of the game's table and not the three of
// SettingTest.
TEST_F(LobbyTest, MapsEveryLanguageToDeviceName) {
  ASSERT_GT(LanguageTypeDeploy::GetTable().Count(), 0);
  for (const LanguageTypeDeploy& row : LanguageTypeDeploy::GetTable())
    EXPECT_EQ(languageName(row.branch), row.sys_lang);
  EXPECT_EQ(languageName("zh_HK"), "ChineseTraditional");
}

TEST_F(SettingTest, SwitchesTextsWithLanguage) {
  restartLobby();
  const struct {
    const char *language, *start, *gold;
  } cases[] = {
      {"ar_AE", "ابدأ", "ذهب"}, {"zh_CN", "开始", "金币"}, {"en_US", "Start", "Gold"}, {"xx_XX", "Start", "Gold"}};
  for (const auto& c : cases) {
    Setting::SetLanguageId(c.language);
    restartLobby();
    EXPECT_EQ(G::R("开始"), c.start);
    EXPECT_EQ(G::R("金币"), c.gold);
    EXPECT_EQ(G::R("没有"), "没有");
  }
}

TEST_F(SettingTest, AppliesSavesAndSendsChangesToBattle) {
  restartLobby();
  DataTransfer::InFight = true;
  DataTransfer::ToBattleEvents.clear();
  Setting::SetBanHurtNumber(true);
  Setting::SetBanHurtNumber(true);
  Setting::SetLowEffect(true);
  Setting::SetVibration(false);
  Setting::SetMusicVolume(0.25f);
  // Five calls leave two events, so not each call of a setter reaches the battle.
  ASSERT_EQ(DataTransfer::ToBattleEvents.size(), 2u);
  const EventData& event = DataTransfer::ToBattleEvents[1];
  EXPECT_EQ(event.Command, EEventCommand::SettingChange);
  // One decimal digit for each parameter: 1001 means that Param1 and Param4 are 1 and the two
  // between are 0.
  EXPECT_EQ(event.Param1 + 10 * event.Param2 + 100 * event.Param3 + 1000 * event.Param4, 1001);
  DataTransfer::InFight = false;

  // Differs from the saved value, so the false below can come from the storage alone.
  XGameSetting::Vibration = true;
  restartLobby();
  EXPECT_FALSE(XGameSetting::Vibration);
  EXPECT_TRUE(XGameSetting::BanHurtNumber && XGameSetting::LowEffect);
  EXPECT_EQ(Setting::MusicVolume(), 0.25f);
  Setting::SetBanHurtNumber(false), Setting::SetLowEffect(false), Setting::SetVibration(true);
}

TEST_F(SettingTest, DefaultsMissingFieldsAndReplacesDamagedFile) {
  std::filesystem::create_directories(folder / "localstorage");
  std::ofstream(storageFile("setting")) << R"({"CameraShake":false})";
  restartLobby();
  EXPECT_EQ(Setting::AudioVolume(), 1);
  EXPECT_FALSE(Setting::CameraShake());
  std::ofstream(storageFile("setting")) << R"({"CameraShake":)";
  restartLobby();
  // The cut-off JSON is dropped as a whole, and the default true replaces the false read before.
  EXPECT_TRUE(Setting::CameraShake());
  restartLobby();
  EXPECT_TRUE(LocalStorage::Read("setting"));
}

} // namespace
