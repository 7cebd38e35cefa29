/*
 * Applies settings to the sound, the renderer and the vibration motor. SetLowQuality picks the low
 * or high resolution, and RefreshGameResolutions turns it into a render height, on mobile
 * platforms only.
 */
#include "game/shell/x_game_setting.h"

#include "engine/base/maths.h"
#include "engine/base/text.h"
#include "engine/device/device.h"
#include "engine/draw/renderer.h"
#include "game/shell/dbg.h"
#include "game/shell/sound.h"
#include "game/shell/x_platform.h"

using namespace engine;

namespace {
bool lowQuality = false;
}

bool XGameSetting::LowQuality() { return lowQuality; }

void XGameSetting::SetLowQuality(bool on) {
  RefreshGameResolutions(on ? EResolution::Low : EResolution::High);
  lowQuality = on;
}

void XGameSetting::SetAudioVolume(float volume) { Sound::SetGlobalAudioVolume(volume); }
void XGameSetting::SetMusicVolume(float volume) { Sound::SetGlobalMusicVolume(volume); }

void XGameSetting::RefreshGameResolutions(EResolution resolution) {
  const DeviceInfo& info = device().info;
  // A width of 0 would lead to a division by zero below.
  if (!XPlatform::isMobile() || info.width <= 0) return;
  // Indexed by EResolution, so the order must stay Low, Mid, High.
  constexpr int widths[] = {640, 720, 1080};
  const int width = widths[static_cast<int>(resolution)];
  // Keeps the screen's proportions: 1080 x 2400 pixels at Low become 640 x 1422.
  const int height =
      toInt(static_cast<float>(info.height) / static_cast<float>(info.width) * static_cast<float>(width));
  setRenderHeight(height);
  Dbg::Log(formatText("Render resolution {0} x {1}", width, height));
}

const std::string& XGameSetting::GetSystemLanguage() { return device().info.language; }

void PhoneVibrateHelper::Vibrate(int pattern) {
  if (XGameSetting::Vibration) device().vibrate(pattern);
}
