/*
 * Checks decisions that depend on the device, by overwriting the global device info and asking
 * XPlatform again, as well as the stored device id. The last test feeds small tables with broken
 * references into the resource cache, runs the spawn check of the debug window and compares the
 * lines it logs. Device info, cache and log settings are global, so the order of setting, reading
 * and restoring them matters.
 */
#include "engine/base/log.h"
#include "engine/device/device.h"
#include "game/shell/local_storage.h"
#include "game/shell/table.h"
#include "game/shell/x_platform.h"
#include "game/shell/x_resource.h"
#include "game/ui/widgets/debug_gui.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>

using namespace engine;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

TEST(Platform, WeakDevicesDefaultToLowQuality) {
  logToConsole(false);
  device().open({.backEnd = BackEnd::Null});
  // The first two rows are good enough. The next four are weak for one reason each: 3 cores, 3900
  // memory, 1900 graphics memory, or the name of the graphics chip. Zeros mean unknown and must
  // not count as weak.
  const struct {
    const char* gpu;
    int cores, memory, gpuMemory;
    bool lowQuality;
  } cases[] = {
      {"Adreno (TM) 740", 8, 12000, 4000, false},
      {"Adreno (TM) 740", 6, 6000, 3000, false},
      {"Adreno (TM) 740", 3, 6000, 3000, true},
      {"Adreno (TM) 740", 8, 3900, 3000, true},
      {"Adreno (TM) 740", 8, 12000, 1900, true},
      {"Mali-G57 MC2", 8, 12000, 4000, true},
      {"", 0, 0, 0, false}, // all values are unknown, as on some desktops
  };
  for (const auto& expected : cases) {
    DeviceInfo& info = device().info;
    info.gpu = expected.gpu;
    info.cores = expected.cores;
    info.memory = expected.memory;
    info.gpuMemory = expected.gpuMemory;
    // Init derives the default from the current device info, so it must run again after each
    // change.
    XPlatform::Init();
    EXPECT_EQ(XPlatform::DefaultLowQuality, expected.lowQuality) << expected.gpu << " " << expected.cores;
  }
  logToConsole(true);
}

TEST(Platform, DetectsTabletsBySizeAndAspectRatio) {
  // The diagonal of 1200 x 1600 is 2000 pixels. At 200 dpi this is 10 inches, a tablet in both
  // orientations; exactly 6.5 inches is not enough. The 1000 x 2000 screen measures 22 inches but
  // is too long. Without a dpi value the size is unknown, and the answer is no.
  const struct {
    int width, height;
    float dpi;
    bool isTablet;
  } cases[] = {
      {1200, 1600, 200, true},  {1600, 1200, 200, true}, {1200, 1600, 2000 / 6.5f, false},
      {1000, 2000, 100, false}, {1200, 1600, 0, false},
  };
  for (const auto& expected : cases) {
    device().info.width = expected.width;
    device().info.height = expected.height;
    device().info.dpi = expected.dpi;
    EXPECT_EQ(XPlatform::CheckIsTablet(), expected.isTablet) << expected.width << " " << expected.dpi;
  }
}

TEST(Platform, StoresDeviceId) {
  const std::string folder = testing::TempDir() + "vantor-device-" + std::to_string(getpid());
  LocalStorage::SetFolder(folder);
  const std::string id = XPlatform::GetDeviceId();
  EXPECT_EQ(id.size(), 32u);
  // The id must be stored by the same call that returns it, or the next start would get another
  // one.
  EXPECT_EQ(LocalStorage::Read("DeviceId").text, id);
  LocalStorage::Clear();
  std::filesystem::remove_all(folder);
}

TEST(SpawnTableCheck, ReportsBrokenReferences) {
  logToConsole(false);
  const auto setTable = [](const std::string& name, const std::string& text) {
    // The reader finds a table under this name, with underscores for the folder separators. The
    // byte order mark declares the text as UTF-8.
    XResource::ZipTextCache["Tables_" + name + ".tab"] = "\xEF\xBB\xBF" + text;
  };
  // Mission 1 is valid, 2 names a missing template and 3 a missing pool. Mission 4 also names a
  // missing pool, but its template is 0, and no line is expected for it.
  setTable("Mission", "id\tTemplateId\tPoolId\n1\t1\t1\n2\t9\t1\n3\t1\t9\n4\t0\t9\n");
  // The template uses the waves 5, 6 and 7. Wave 5 is valid, 6 asks for a pool column that isn't
  // there, and 7 has no row at all.
  setTable("MonsterSpawn_MissionTemplate", "id\twave_all\twave2\twave3\n1\t5\t6\t7\n");
  setTable("MonsterSpawn_Pool", "id\tnormal\n1\t101\n");
  setTable("MonsterSpawn_Template", "id\tPoolName\n5\tnormal\n6\trush\n");
  TableDatabase::ClearCache();
  std::vector<std::string> lines;
  const int sink = addLogSink([&](Log, std::string_view line) { lines.emplace_back(line); });
  DebugGUI::checkSpawnValid();
  // The sink writes to a local list and must be removed before that list is destroyed.
  removeLogSink(sink);
  EXPECT_THAT(lines, ElementsAre(HasSubstr("poolName:rush"), HasSubstr("空模板"), HasSubstr("missionId:2 tempId:9"),
                                 HasSubstr("missionId:3 PoolId:9")));
  XResource::ZipTextCache.clear();
  TableDatabase::ClearCache();
  logToConsole(true);
}

} // namespace
