/*
 * Forwards milestones and ad revenue to the telemetry port. Init sets started_, which both senders
 * check first.
 */
#include "game/services/meta_sdk.h"

#include "game/shell/dbg.h"

using namespace engine;

Task<> MetaSdk::Init() {
  // Without a port, started_ stays false. That is why the senders use the port without a null
  // check.
  if (const auto telemetry = Ports::Telemetry) started_ = co_await telemetry->startAppEvents();
  if (!started_) Dbg::LogWarning("App events are unavailable in this run");
}

void MetaSdk::LogEvent(std::string_view eventName) {
  if (started_) Ports::Telemetry->appEvent(eventName);
}

void MetaSdk::LogAdRevenue(const AdEvent& paid) {
  if (!started_) return;
  // Replaces empty fields: a payment without a currency is reported in "USD".
  const auto textOr = [](const std::string& text, const char* fallback) { return text.empty() ? fallback : text; };
  Ports::Telemetry->appEvent("AdImpression", paid.amount,
                             {{"fb_currency", textOr(paid.currency, "USD")},
                              {"ad_network", textOr(paid.network, "unknown")},
                              {"ad_unit", textOr(paid.format, "unknown")},
                              {"placement", textOr(paid.placement, "none")},
                              {"precision", textOr(paid.precision, "none")}});
}
