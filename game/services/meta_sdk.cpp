#include "game/services/meta_sdk.h"

#include "game/shell/dbg.h"

using namespace engine;

Task<> MetaSdk::Init() {
  if (const auto telemetry = Ports::Telemetry) started_ = co_await telemetry->startAppEvents();
  if (!started_) Dbg::LogWarning("App events are unavailable in this run");
}

void MetaSdk::LogEvent(std::string_view eventName) {
  if (started_) Ports::Telemetry->appEvent(eventName);
}

void MetaSdk::LogAdRevenue(const AdEvent& paid) {
  if (!started_) return;
  const auto orElse = [](const std::string& text, const char* otherwise) { return text.empty() ? otherwise : text; };
  Ports::Telemetry->appEvent("AdImpression", paid.amount,
                             {{"fb_currency", orElse(paid.currency, "USD")},
                              {"ad_network", orElse(paid.network, "unknown")},
                              {"ad_unit", orElse(paid.format, "unknown")},
                              {"placement", orElse(paid.placement, "none")},
                              {"precision", orElse(paid.precision, "none")}});
}
