/*
 * Decides which web service the game talks to. A configured address has precedence; without one, a
 * WebService starts inside the game and its own address goes into URLS::Domain.
 */
#include "game/shell/embedded_service.h"

#include "engine/device/device.h"
#include "game/shell/app_settings.h"
#include "game/shell/dbg.h"
#include "game/shell/remote_config.h"
#include "game/shell/time_utils.h"
#include "service/web_service.h"

#include <memory>

namespace {
std::unique_ptr<WebService> service;
}

void EmbeddedService::Open() {
  const AppSettings& settings = AppSettings::Get();
  // Trailing slashes are cut below, so an entry that consists only of slashes counts as no
  // address.
  URLS::Domain = settings.service;
  while (URLS::Domain.ends_with('/')) URLS::Domain.pop_back();
  if (!URLS::Domain.empty() || service) return;
  service = std::make_unique<WebService>(ServiceSettings{.folder = (engine::device().playerFolder / "service").string(),
                                                         .key = settings.serviceKey,
                                                         .maxRecordBytes = 64 << 20,
                                                         .workers = 2,
                                                         .clock = [] { return TimeUtils::DeviceClock(); }});
  // A problem is only logged: the service object and its address are kept, and the game goes on.
  const std::string problem = service->start();
  URLS::Domain = service->address();
  if (!problem.empty()) Dbg::LogError("The built-in web service has a problem: " + problem);
}

void EmbeddedService::Close() { service = nullptr; }
