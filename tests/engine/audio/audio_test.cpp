// Most tests run without a sound device, where the playback positions advance with the frames.
#include "engine/audio/audio.h"
#include "engine/base/resources.h"
#include "testkit/within_time.h"

#include <AL/alc.h>
#include <gtest/gtest.h>
#include <sndfile.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>
#include <thread>
#include <vector>

using namespace engine;

namespace {

// Every sample of the test sounds has this value, so the peak of a recording shows directly at
// what volume it was played.
constexpr short kAmplitude = 1000;

class AudioTest : public testing::Test {
protected:
  // The process id in the folder name keeps test processes that run at the same time apart.
  // Opening the audio with false leaves it without a device, so Audio::step alone moves the
  // playback.
  AudioTest() {
    folder_ = std::filesystem::temp_directory_path() / ("sounds-" + std::to_string(getpid()));
    std::filesystem::create_directories(folder_);
    Resources::setFolder(folder_.string());
    writeSound("short", 0.5f);
    writeSound("track", 2);
    writeSound("music", 8);
    std::ofstream(folder_ / "damaged.ogg") << "this is no sound";
    Audio::open(false);
  }
  ~AudioTest() override { std::filesystem::remove_all(folder_); }

  void writeSound(const std::string& name, float seconds) {
    SF_INFO info{};
    info.samplerate = 8000;
    info.channels = 1;
    info.format = SF_FORMAT_WAV | SF_FORMAT_PCM_16;
    SNDFILE* file = sf_open((folder_ / (name + ".wav")).c_str(), SFM_WRITE, &info);
    // A constant signal at 8000 samples a second: 0.5 seconds give 4000 samples, 8 seconds 64000.
    const std::vector<short> data(static_cast<size_t>(8000 * seconds), kAmplitude);
    sf_writef_short(file, data.data(), static_cast<sf_count_t>(data.size()));
    sf_close(file);
  }

  std::filesystem::path folder_;
};

TEST_F(AudioTest, TrackPositionAdvancesAndLoops) {
  Channel music;
  music.setVolume(0.4f);
  music.play(loadClip("track"), true);
  EXPECT_FLOAT_EQ(music.volume(), 0.4f);
  // Five steps make 2.5 seconds, which is 0.5 seconds into the second round of the 2-second track.
  for (int i = 0; i < 5; ++i) Audio::step(0.5f);
  EXPECT_NEAR(music.seconds(), 0.5f, 1e-4f);
  // The channel's own pause and the global one are independent. The first step runs under the
  // former, the second under the latter, and neither may move the position.
  music.pause(true);
  Audio::step(1);
  Audio::pauseAll(true);
  music.pause(false);
  Audio::step(1);
  Audio::pauseAll(false);
  EXPECT_NEAR(music.seconds(), 0.5f, 1e-4f);
  // Playing on a busy channel replaces the looping track. The new clip lasts 0.5 seconds and does
  // not repeat, so a step of 0.6 ends it.
  music.play(loadClip("short"), false);
  Audio::step(0.6f);
  EXPECT_FALSE(music.playing());
}

TEST_F(AudioTest, SoundsNeverEvictMusic) {
  Channel music, battle;
  music.play(loadClip("track"), true);
  for (int i = 0; i < 100; ++i) battle.playOnce(loadClip("short"));
  // The limit of 32 voices includes the music, so most of the 100 sounds find no room of their
  // own. After 0.6 seconds the short sounds are over and the music is the one voice left.
  EXPECT_EQ(Audio::voiceCount(), 32);
  EXPECT_TRUE(music.playing());
  Audio::step(0.6f);
  EXPECT_EQ(Audio::voiceCount(), 1);
}

TEST_F(AudioTest, PlaysMonoSoundsAtFullVolume) {
  // The player's alsoft.conf sets the output file, the game's alsoft.conf the sample format.
  const std::filesystem::path outputFile = folder_ / "heard.wav";
  for (const char* subfolder : {"sound", "player"}) std::filesystem::create_directories(folder_ / subfolder);
  // Both files name an output file. The recording appears in the expected place only if the
  // player's value wins over /dev/null, while the sample type must still come from the game's
  // file.
  std::ofstream(folder_ / "sound/alsoft.conf") << "channels=stereo\nsample-type=int16\n[wave]\nfile=/dev/null";
  std::ofstream(folder_ / "player/alsoft.conf") << "[wave]\nfile=" << outputFile.string();
  setenv("XDG_CONFIG_HOME", (folder_ / "player").c_str(), 1);
  setenv("ALSOFT_DRIVERS", "wave", 1); // a device that writes to a file
  Audio::open(true);
  Channel channel;
  channel.playOnce(loadClip("short"));
  // The device plays in real time, so it needs a moment to write something. The clip lasts longer
  // than this wait.
  std::this_thread::sleep_for(std::chrono::milliseconds(200));
  Audio::close();

  SF_INFO info{};
  SNDFILE* file = sf_open(outputFile.c_str(), SFM_READ, &info);
  ASSERT_TRUE(file);
  EXPECT_EQ(info.format & SF_FORMAT_SUBMASK, SF_FORMAT_PCM_16);
  // A frame holds one sample for each output channel, hence the product.
  std::vector<short> samples(static_cast<size_t>(info.frames * info.channels));
  sf_readf_short(file, samples.data(), info.frames);
  sf_close(file);
  // The maximum of an empty range must not be dereferenced, so the test ends here if nothing was
  // recorded.
  ASSERT_FALSE(samples.empty());
  // A mono sound shared between two speakers at equal power would peak near 707 instead of 1000.
  EXPECT_NEAR(*std::ranges::max_element(samples), kAmplitude, 2);
}

TEST_F(AudioTest, FindsSoundServerStartedLater) {
  const std::filesystem::path settings = folder_ / "asound.conf", server = folder_ / "server.conf";
  const std::string outputFile = (folder_ / "heard").string();
  // ALSA reads the second file through this hook and ignores that it is still missing, so at first
  // there is no default device to open.
  std::ofstream(settings) << "@hooks [ { func load files [ \"" << server.string() << "\" ] errors false } ]";
  setenv("ALSA_CONFIG_PATH", settings.c_str(), 1);
  setenv("ALSOFT_DRIVERS", "alsa", 1);
  Audio::open(true);
  if (alcGetCurrentContext()) GTEST_SKIP() << "must run alone: an earlier test opened another sound driver";
  // From now on a default device exists, which writes what it plays to a file. Audio::step has to
  // find it without another call of open, and the existence of that file proves that it did.
  std::ofstream(server) << "pcm.!default { type file format raw slave.pcm { type null } file \"" << outputFile
                        << "\" }";
  Audio::step(2);
  Audio::close();
  EXPECT_TRUE(std::filesystem::exists(outputFile));
}

TEST_F(AudioTest, PositionFollowsDeviceAndContinuesWithoutIt) {
  setenv("ALSOFT_DRIVERS", "null", 1); // a silent device that plays at real speed
  Audio::open(true);
  Channel music, loop;
  music.play(loadClip("music"), true);
  loop.play(loadClip("track"), true);
  const auto start = std::chrono::steady_clock::now();
  const auto secondsPassed = [&] {
    return std::chrono::duration<float>(std::chrono::steady_clock::now() - start).count();
  };
  // The steps add up to about 0.05 seconds while 0.5 seconds pass, so a position near the clock
  // can only come from the device.
  while (secondsPassed() < 0.5f) {
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
    Audio::step(0.001f);
  }
  EXPECT_TRUE(withinTime(std::abs(music.seconds() - secondsPassed()) * 1000, 150));
  EXPECT_TRUE(withinTime(std::abs(loop.seconds() - secondsPassed()) * 1000, 150));

  Audio::close();
  const float position = music.seconds();
  // Without the device the steps count again. The music stands near 0.5 seconds, so 7 more stay
  // within its 8 seconds and it does not wrap.
  Audio::step(7);
  EXPECT_NEAR(music.seconds(), position + 7, 1e-3f);
  Audio::open(true);
  std::this_thread::sleep_for(std::chrono::milliseconds(100));
  Audio::step(0.001f);
  // The reopened device must continue from the position reached in the meantime, not from the
  // start or from where the device was closed.
  EXPECT_GT(music.seconds(), position + 7);
  // About 0.4 seconds are left until the repeat. The limit of 100 rounds, at least one second,
  // keeps a stuck position from hanging the test.
  for (int i = 0; i < 100 && music.seconds() > 7; ++i) { // until the music repeats
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
    Audio::step(0.001f);
  }
  EXPECT_LT(music.seconds(), 1);
  Audio::close();
}

TEST_F(AudioTest, MissingAndDamagedSoundsStaySilent) {
  Channel channel;
  channel.playOnce(loadClip("nothing"));
  EXPECT_EQ(Audio::voiceCount(), 0);
  // The damaged file exists, unlike the one before, so the voices are counted only after a step
  // has had the chance to drop it.
  channel.playOnce(loadClip("damaged"));
  Audio::step(0.1f);
  EXPECT_EQ(Audio::voiceCount(), 0);
}

} // namespace
