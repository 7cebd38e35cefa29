#include "game/start/app.h"

#include "engine/audio/audio.h"
#include "engine/base/files.h"
#include "engine/base/maths.h"
#include "engine/draw/renderer.h"
#include "engine/scene/loop.h"
#include "engine/scene/template.h"
#include "game/meta/shop/ad_system.h"
#include "game/services/ports.h"
#include "game/shell/app_settings.h"
#include "game/shell/dbg.h"
#include "game/shell/embedded_service.h"
#include "game/shell/game_init.h"
#include "game/shell/local_storage.h"
#include "game/shell/x_platform.h"

#include <algorithm>
#include <cstdio>
#include <optional>

using namespace engine;

namespace {
std::optional<FileLock> instanceLock;
}

std::string App::Open(const DeviceSettings& settings) {
  if (const std::string problem = device().open(settings); !problem.empty()) return problem;
  instanceLock.reset();
  instanceLock.emplace((device().playerFolder / "running").string());
  if (instanceLock->heldElsewhere())
    return "Vantor is running already"; // two games would overwrite each other's records
  AppSettings::Read();
  XPlatform::Init();
  Audio::open(settings.backEnd == BackEnd::Window);
  // The desktop's services include a store without payment, so phones must not use them.
  if (!Ports::Telemetry && !XPlatform::isMobile()) Ports::OpenDesktop();
  Dbg::SetReporter([telemetry = Ports::Telemetry](std::string_view text) {
    if (telemetry) telemetry->report(text);
  });
#ifndef __ANDROID__ // reloads changed templates while the game runs
  if (settings.backEnd == BackEnd::Window) Templates::watch();
#endif
  openScene("Scenes/Start");
  return GameInit::Inst ? "" : "Vantor's content is missing: build it with tools/prepare";
}

void App::Frame(float elapsed) {
  // Seconds. Longer frames are interruptions, for example loading: most of the time is skipped, so that the battle and
  // the animations hardly advance unseen.
  constexpr float kMaxFrameTime = 0.25f, kInterruptionTime = 0.1f;
  const float time = elapsed <= kMaxFrameTime ? elapsed : kInterruptionTime;
  const int steps = std::max(toInt(roundEven(time * 60)), 1);
  for (int i = 1; i <= steps; ++i) {
    setDrawing(true, i == steps);
    Loop::step(time / static_cast<float>(steps));
  }
}

void App::Close() {
  Loop::close();
  // writes the records that the lobby stored when it closed
  [[maybe_unused]] const bool written = LocalStorage::Flush();
  EmbeddedService::Close();
  AdSystem::Backend = nullptr; // its destructor removes a listener from the device, which is closed below
  Audio::close();
  device().close();
  instanceLock.reset();
}

int App::Run(const DeviceSettings& settings) {
  if (const std::string problem = Open(settings); !problem.empty()) {
    std::fprintf(stderr, "%s\n", problem.c_str());
    return 1;
  }
  device().onAppEvent([](AppEvent event) {
    if (event != AppEvent::Background && event != AppEvent::Foreground) return;
    Audio::pauseAll(event == AppEvent::Background);
    device().keepAwake(event == AppEvent::Foreground); // the screen may turn off while the game is in the background
  });
  device().run(Frame);
  Close();
  return GameInit::Failed ? 1 : 0;
}
