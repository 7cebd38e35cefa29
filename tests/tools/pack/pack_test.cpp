// Tests the program tools/pack through its command line, and the rendering of music.
#include "testkit/temp_folder.h"
#include "tools/pack/sound.h"

#include <dlfcn.h>
#include <fluidsynth.h>
#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <thread>

// Replaces a function that the synthesiser library calls while it initialises shared data. The delay gives other
// threads the time to use the data too early, which the content builder must prevent by a lock.
void fluid_mod_set_source1(fluid_mod_t* mod, int source, int flags) {
  static std::atomic<bool> begun;
  if (!begun.exchange(true)) std::this_thread::sleep_for(std::chrono::milliseconds(400));
  static const auto set = reinterpret_cast<decltype(&fluid_mod_set_source1)>(dlsym(RTLD_NEXT, __func__));
  set(mod, source, flags);
}

namespace {

namespace fs = std::filesystem;

TEST(PackProgram, RejectsOutputLinkedOutsideTheProject) {
  const fs::path buildFolder = fs::read_symlink("/proc/self/exe").parent_path().parent_path().parent_path();
  const TempFolder folder("vantor-pack");
  const fs::path& testFolder = folder.path;
  fs::create_directories(testFolder / "project/content/tables");
  fs::create_directories(testFolder / "other/content/templates");
  fs::create_directory_symlink(testFolder / "other", testFolder / "project/build");
  const std::string program = (buildFolder / "tools/pack").string();
  const std::string call = "cd '" + (testFolder / "project").string() + "' && '" + program + "' 2>/dev/null";
  EXPECT_NE(std::system(call.c_str()), 0);
  EXPECT_EQ(std::distance(fs::recursive_directory_iterator(testFolder / "other"), {}), 2)
      << "the other folder must not change";
}

TEST(Music, RejectsClippingPieces) {
  const TempFolder folder("vantor-music");
  const fs::path music = folder.path / "content/sound/music";
  fs::create_directories(music);
  fs::copy_file("content/sound/music/score.py", music / "score.py");
  std::ofstream(music / "../effects.json") << R"({"timbres": {}, "sounds": {}})";
  for (const auto& [name, loudness] : {std::pair("soft", 20), {"softer", 15}, {"shout", 127}})
    std::ofstream(music / (std::string(name) + ".py"))
        << "from score import Score\n"
        << "song = Score(tempo=240, bars=1)\n"
        << "song.part(60).play(1, 'C4+E4+G4+C5 - - -', loud=" << loudness << ")\n"
        << "song.write()\n";

  for (const int expectedBuilds : {2, 0}) { // the second run retries only the piece that failed, and it fails again
    pack::Builder builder(folder.path / "content", folder.path / "out");
    pack::addSounds(builder);
    testing::internal::CaptureStderr();
    builder.run();
    const std::string errors = testing::internal::GetCapturedStderr();
    EXPECT_EQ(builder.builtCount(), expectedBuilds) << errors;
    EXPECT_EQ(builder.errorCount(), 1) << errors;
    EXPECT_NE(errors.find("shout.py: this piece clips"), std::string::npos) << errors;
  }
}

} // namespace
