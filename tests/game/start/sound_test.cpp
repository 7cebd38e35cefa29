/*
 * Plays sounds from a small replacement table on a device without output and checks voice counts,
 * cooldowns and music time. Time moves only when pass() steps the loop, so the expected times
 * follow from the steps. Sound and the table caches are global, so the fixture sets them up before
 * a test and clears them after it.
 */
#include "engine/audio/audio.h"
#include "engine/base/log.h"
#include "engine/device/device.h"
#include "engine/scene/loop.h"
#include "game/shell/sound.h"
#include "game/shell/table.h"
#include "game/shell/x_resource.h"

#include <gtest/gtest.h>

#include <filesystem>

using namespace engine;

namespace {

// Uses the sounds of the last build. Without a sound device, they advance with the frames.
class SoundTest : public testing::Test {
protected:
  SoundTest() {
    logToConsole(false);
    device().open({.backEnd = BackEnd::Null, .contentFolder = std::filesystem::absolute("build/content")});
    // Sound 33 has no file name, 34 names a file that doesn't exist, and 99 has no row. Clearing
    // the table cache afterwards keeps a table parsed earlier from hiding this text.
    XResource::ZipTextCache["Tables_Sound.tab"] =
        "\xEF\xBB\xBFid\turl\tvolume\tcd\n"
        "1\tMusic/city\t0.5\t0\n2\tMusic/battle\t1\t0\n"
        "31\tSound/31\t1\t0.5\n32\tSound/35\t1\t0\n33\t\t1\t0\n34\tnowhere\t1\t0\n";
    TableDatabase::ClearCache();
    Sound::Init();
  }
  ~SoundTest() override {
    Sound::ClearAll();
    pass(20);
    XResource::ZipTextCache.clear();
    TableDatabase::ClearCache();
    logToConsole(true);
  }
  static void pass(float seconds) {
    for (int i = 0; i < seconds * 20; ++i) Loop::step(0.05f);
  }
};

TEST_F(SoundTest, CooldownAppliesPerSound) {
  // The count is the total after the step. The second 31 falls within its cooldown of 0.5 s and
  // adds no voice.
  const struct {
    float before;
    int id, voices;
  } steps[] = {{0, 31, 1}, {0, 31, 1}, {0, 32, 2}, {0, 33, 2}, {0, 34, 2}, {0, 99, 2}};
  for (const auto& step : steps) {
    Sound::PlayAudioUI(step.id);
    EXPECT_EQ(Audio::voiceCount(), step.voices) << step.id;
  }
  // After 0.3 s the cooldown still runs, after 0.6 s it is over.
  pass(0.3f);
  EXPECT_FALSE(Sound::CheckCanPlay(31));
  pass(0.3f);
  EXPECT_TRUE(Sound::CheckCanPlay(31));
  Sound::PlayBattleAudio(31);
  EXPECT_FALSE(Sound::CheckCanPlay(31));
  Sound::ClearAll();
  EXPECT_TRUE(Sound::CheckCanPlay(31)) << "ClearAll must reset cooldowns";
}

TEST_F(SoundTest, PlaysOneMusicTrackAtATime) {
  EXPECT_EQ(Sound::GetBgmTime(), 0);
  Sound::PlayMusic(1);
  EXPECT_NEAR(Sound::GetBgmTime(), 0.6f, 0.01f);
  pass(1);
  EXPECT_NEAR(Sound::GetBgmTime(), 1.6f, 0.06f);
  Sound::PauseMusic(true);
  pass(1);
  EXPECT_NEAR(Sound::GetBgmTime(), 1.6f, 0.06f);
  // A new track replaces the paused one and plays at once.
  Sound::PlayMusic(2);
  EXPECT_EQ(Audio::voiceCount(), 1);
  EXPECT_NEAR(Sound::GetBgmTime(), 0.6f, 0.01f);
  // An unknown track leaves the current one playing: 0.6 + 0.5 = 1.1.
  Sound::PlayMusic(99);
  pass(0.5f);
  EXPECT_NEAR(Sound::GetBgmTime(), 1.1f, 0.06f);
  Sound::StopMusic();
  EXPECT_EQ(Audio::voiceCount(), 0);
}

TEST_F(SoundTest, MutedEffectsDoNotStopMusic) {
  Sound::SetGlobalAudioVolume(0);
  Sound::PlayAudioUI(31);
  Sound::PlayLoop(32);
  EXPECT_EQ(Audio::voiceCount(), 0);
  Sound::PlayMusic(1);
  EXPECT_EQ(Audio::voiceCount(), 1);
  Sound::SetGlobalAudioVolume(1);
  EXPECT_TRUE(Sound::CheckCanPlay(31)) << "a muted sound must not start its cooldown";

  // Closing the sound freezes the music where it is, and opening it continues from there.
  Sound::CloseSound();
  pass(1);
  EXPECT_NEAR(Sound::GetBgmTime(), 0.6f, 0.01f);
  EXPECT_FALSE(Sound::CheckCanPlay(31));
  Sound::OpenSound();
  pass(1);
  EXPECT_NEAR(Sound::GetBgmTime(), 1.6f, 0.06f);
}

TEST_F(SoundTest, LoopsUntilStopped) {
  Sound::PlayLoop(32);
  // A loop that already plays gets no second voice.
  Sound::PlayLoop(32);
  pass(30);
  EXPECT_EQ(Audio::voiceCount(), 1);
  Sound::StopLoop(31);
  EXPECT_EQ(Audio::voiceCount(), 1);
  Sound::StopLoop(32);
  EXPECT_EQ(Audio::voiceCount(), 0);
}

} // namespace
