/*
 * Derives facts about the device from the engine's device info and the app settings. Init stores
 * the platform and the default quality, so it must run before code that relies on isMobile or
 * DefaultLowQuality. The size queries calculate their result on each call, whereas the device id
 * is kept in memory after its first use.
 */
#include "game/shell/x_platform.h"

#include "engine/base/codecs.h"
#include "engine/base/text.h"
#include "engine/device/device.h"
#include "game/shell/app_settings.h"
#include "game/shell/dbg.h"
#include "game/shell/local_storage.h"

#include <algorithm>
#include <cmath>

using namespace engine;

namespace {

constexpr std::string_view kDeviceId = "DeviceId";

// GPUs that are too slow for full quality. Longer names that contain one of these match, too.
constexpr std::string_view kWeakGpus[] = {
    "PowerVR Rogue GE8320", "PowerVR Rogue GM9446", "Adreno (TM) 505", "Adreno (TM) 506", "Adreno (TM) 512",
    "Adreno (TM) 610",      "Adreno (TM) 612",      "Adreno (TM) 613", "Adreno (TM) 616", "Adreno (TM) 618",
    "Adreno (TM) 619",      "Adreno (TM) 642L",     "Mali-T830",       "Mali-G52",        "Mali-G57",
};

// Unknown values are 0 and don't count as too low.
bool isBelow(int value, int needed) { return value > 0 && value < needed; }

bool isWeak(const DeviceInfo& info) {
  for (const std::string_view gpu : kWeakGpus)
    if (info.gpu.find(gpu) != std::string::npos) return true;
  // One low value is enough. The limits themselves still pass: 4 cores are fine, 3 are weak.
  return isBelow(info.cores, 4) || isBelow(info.memory, 4000) || isBelow(info.gpuMemory, 2000);
}

} // namespace

void XPlatform::Init() {
  Platform = static_cast<EPlatform>(AppSettings::Get().platform);
  const DeviceInfo& info = device().info;
  DefaultLowQuality = isWeak(info);
  Dbg::Log(formatText("{0} cores, {1} MB, GPU {2} with {3} MB, textures up to {4}: {5} quality", info.cores,
                      info.memory, info.gpu, info.gpuMemory, info.maxTextureSize, DefaultLowQuality ? "low" : "full"));
}

float XPlatform::DeviceDiagonalSizeInInches() {
  const DeviceInfo& info = device().info;
  if (info.dpi <= 0) return 0;
  // For example, 1080 x 2400 pixels at 400 DPI have a diagonal of about 2632 pixels, or 6.6
  // inches.
  return std::hypot(static_cast<float>(info.width), static_cast<float>(info.height)) / info.dpi;
}

bool XPlatform::CheckIsTablet() {
  const DeviceInfo& info = device().info;
  const auto [shorter, longer] = std::minmax(info.width, info.height);
  // The proportions rule out large phones: 2400 is more than twice 1080, so that device is no
  // tablet despite its 6.6 inches. With unknown DPI the size is 0 and the result false.
  return longer < 2 * shorter && DeviceDiagonalSizeInInches() > 6.5f;
}

const std::string& XPlatform::GetDeviceId() {
  // Allocated and never freed, so that the returned reference stays valid even while other statics
  // are destroyed at exit.
  static auto& id = *new std::string;
  if (!id.empty()) return id;
  const StoredText stored = LocalStorage::Read(kDeviceId);
  id = stored ? stored.text : hex(randomBytes(16));
  if (!stored) LocalStorage::Put(kDeviceId, id);
  return id;
}
