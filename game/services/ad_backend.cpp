/*
 * Loads and shows ads per type and turns each showing into one result. A loading task waits for
 * the network's start, creates a slot if needed and repeats failed attempts if the options ask for
 * it; `play` shows the slot and waits. The network's events come in through onEvent, which records
 * reward, end and deadline in the Ad, where `play` reads them. Loading and showing share the
 * TypeState of their type, whose flags keep a second task of the same kind out.
 */
#include "game/services/ad_backend.h"

#include "engine/audio/audio.h"
#include "engine/base/text.h"
#include "engine/device/device.h"
#include "engine/scene/loop.h"
#include "game/services/meta_sdk.h"
#include "game/shell/busy_guard.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/shell/time_utils.h"

#include <algorithm>

using namespace engine;

namespace {

// Seconds until a loaded ad expires.
constexpr int64_t kAdLifetime = 3600;
constexpr float kLoadTimeout = 60, kShowTimeout = 300;
// Seconds to wait for an event after an ad was started or the game has returned to the foreground.
constexpr float kEventTimeout = 30;
constexpr float kLateRewardDelay = 0.5f; // seconds; some networks report the reward just after the ad was closed
constexpr int kMaxRetryDelay = 300;

// Returns the delay in seconds before the next attempt to load: 10 after the first failure, doubled after each further
// one, at most kMaxRetryDelay.
float retryDelay(int failures) { return static_cast<float>(std::min(5 << std::min(failures, 6), kMaxRetryDelay)); }

// Mutes the game while an ad covers it.
class MuteGuard {
public:
  explicit MuteGuard(AdNetwork* network) : network_(network) { set(true); }
  ~MuteGuard() { set(false); }
  // A copy would end the mute as soon as the first of the two objects is destroyed.
  MuteGuard(const MuteGuard&) = delete;

private:
  void set(bool on) const { network_ ? network_->setPauseGame(on) : Audio::pauseAll(on); }
  AdNetwork* network_;
};

} // namespace

struct AdBackend::Ad {
  AdSlot slot;
  int64_t loadedAt = 0;
  // State while the ad is shown:
  bool earned = false;              // the player has earned the reward
  std::optional<AdEvent::Kind> end; // how the ad has ended: closed or failed
  double deadline = 0;              // real time at which `play` stops waiting for the end
};

AdBackend::AdBackend(std::shared_ptr<AdNetwork> network, AdOptions options)
    : network_(std::move(network)), options_(std::move(options)) {
  started_ = Scope::process().start([this] { return start(); });
  eventListener_ = device().onAppEvent([this](AppEvent event) {
    if (event != AppEvent::Foreground) return;
    // Moves the deadline in either direction: an ad opened at 100 seconds has the deadline 400; a
    // return to the game at 200 makes it 230, one at 390 makes it 420.
    for (const TypeState& state : states_)
      if (state.ad) state.ad->deadline = Loop::realTime() + kEventTimeout;
  });
}

AdBackend::~AdBackend() {
  // The handler captures `this` and reads states_, so it has to go before the members do.
  device().removeAppEventHandler(eventListener_);
  endTasks();
}

Task<bool> AdBackend::start() {
  if (!network_) co_return false;
  const Result<std::string> adapters = co_await network_->start(options_.key);
  Dbg::Log(formatText("Ads: {0}", adapters ? *adapters.value : adapters.error));
  if (!adapters) co_return false;
  // Loads await the result of this task, so none of them reaches the network before the privacy
  // flags are set.
  for (const auto& [key, value] : options_.privacy) network_->setPrivacy(key, value);
  co_return true;
}

// ---- loading

void AdBackend::load(EAdType type) {
  Scope::process().start([&] { return loadWithRetries(type, 0); });
}

Task<> AdBackend::loadWithRetries(EAdType type, float delay) {
  TypeState& state = stateOf(type);
  // tryLoad may destroy the ad in the state, which at this point is still being shown.
  if (state.showing) co_return;
  if (state.loading) co_return state.loadDelay.cancel(); // the running task skips its delay
  const BusyGuard loading(state.loading);
  if (!co_await started_) co_return;
  if (adUnitId(type).empty()) co_return Dbg::LogErrorOnce("Ads: the settings have no ad unit id");
  for (int failures = 1; !isReady(state); ++failures) {
    if (delay > 0) {
      state.loadDelay = CancelToken();
      co_await wait(delay, state.loadDelay);
    }
    if (co_await tryLoad(type) || !options_.retriesLoading) co_return;
    // The waits run 10, 20, 40, 80 and 160 seconds; the sixth failure gives 5 << 6 = 320, cut to
    // 300. Holding the shift at 6 keeps later failures from overflowing.
    delay = retryDelay(failures);
  }
}

Task<bool> AdBackend::tryLoad(EAdType type) {
  TypeState& state = stateOf(type);
  if (!options_.reusesAds) destroyAd(state);
  if (!state.ad) {
    const auto newAd = std::make_shared<Ad>();
    // The callback holds its ad weakly, so an event that arrives after the ad is gone is dropped
    // and can't change the flags of its successor.
    newAd->slot = network_->create(type, adUnitId(type), [this, type, weak = std::weak_ptr(newAd)](AdEvent event) {
      if (const auto sharedAd = weak.lock()) onEvent(type, *sharedAd, std::move(event));
    });
    if (newAd->slot.id == 0) {
      Dbg::LogWarning(formatText("Ads: can't create a slot for a {0} ad", enumName(type)));
      co_return false;
    }
    state.ad = newAd;
  }
  const std::shared_ptr<Ad> ad = state.ad;
  const auto answer = co_await withTimeout(network_->load(ad->slot), kLoadTimeout);
  ad->loadedAt = TimeUtils::DeviceClock();
  // A time-out leaves the answer empty, a failed load leaves an error inside it; both count as a
  // failed attempt.
  if (answer && *answer) co_return true;
  Dbg::LogWarning(
      formatText("Ads: loading a {0} ad failed: {1}", enumName(type), answer ? answer->error : "no answer"));
  co_return false;
}

bool AdBackend::isReady(const TypeState& state) const {
  // A single-use ad loaded at second 1000 counts as ready up to and including 4600. For a reused
  // ad only the network decides.
  return state.ad && network_->canShow(state.ad->slot) &&
         (options_.reusesAds || TimeUtils::DeviceClock() - state.ad->loadedAt <= kAdLifetime);
}

void AdBackend::destroyAd(TypeState& state) {
  if (state.ad) network_->destroy(state.ad->slot);
  state.ad = nullptr;
}

// ---- showing

Task<EAdEvent> AdBackend::show(EAdType type) {
  const EAdEvent end = co_await play(type);
  // Starts loading the next rewarded ad. Interstitials are shown after a battle, and are loaded when the battle starts.
  const float reloadDelay = end == EAdEvent::AdPaid || end == EAdEvent::AdClose ? options_.reloadDelay : 0;
  // This has to follow `play`: while its guard holds the showing flag, loadWithRetries would
  // return at once.
  if (type == EAdType::Rewarded) Scope::process().start([&] { return loadWithRetries(type, reloadDelay); });
  co_return end;
}

Task<EAdEvent> AdBackend::play(EAdType type) {
  TypeState& state = stateOf(type);
  const BusyGuard showing(state.showing);
  const std::shared_ptr<Ad> ad = state.ad;
  if (!showing || !ad || !network_->canShow(ad->slot)) co_return EAdEvent::AdLoadError;

  const MuteGuard mute(options_.networkPausesGame ? network_.get() : nullptr);
  // A reused ad still carries the flags of its last showing.
  ad->earned = false;
  ad->end.reset();
  ad->deadline = Loop::realTime() + kEventTimeout;
  if (!network_->show(ad->slot)) co_return EAdEvent::AdLoadError;
  co_await until([&] { return ad->end || Loop::realTime() > ad->deadline; });
  if (ad->end == AdEvent::Kind::Closed) {
    co_await frames(2);
    if (type == EAdType::Rewarded) co_await wait(kLateRewardDelay);
  }
  // Comes after the wait, so that the slot still exists when a late reward arrives. The local
  // pointer keeps the Ad readable below.
  if (!options_.reusesAds) destroyAd(state);

  // The order decides mixed cases: a failure outweighs an earned reward, and a reward outweighs a
  // missing end. What remains is an ad closed without a reward, which is AdClose for a rewarded ad
  // but AdPaid for an interstitial, where closing is the normal end.
  if (ad->end == AdEvent::Kind::Failed) co_return EAdEvent::AdFullScreenContentFailed;
  if (ad->earned) co_return EAdEvent::AdPaid; // even if the network never reported the end
  if (!ad->end) co_return EAdEvent::AdFullScreenContentFailed;
  co_return type == EAdType::Rewarded ? EAdEvent::AdClose : EAdEvent::AdPaid;
}

void AdBackend::onEvent(EAdType type, Ad& ad, AdEvent event) {
  Dbg::Log(formatText("Ads: {0} {1} {2}", enumName(type), enumName(event.kind), event.text));
  using enum AdEvent::Kind;
  switch (event.kind) {
  case Opened: ad.deadline = Loop::realTime() + kShowTimeout; break;
  case Clicked: break;
  case Impression: ad.earned |= options_.countsImpressions; break;
  case Rewarded: ad.earned = true; break;
  case Paid:
    ad.earned = true;
    if (event.network.empty()) event.network = options_.network;
    if (event.format.empty()) event.format = enumName(type);
    MetaSdk::LogAdRevenue(event);
    break;
  case Closed:
  case Failed:
    // The first end counts; a Failed after Closed changes nothing.
    if (!ad.end) ad.end = event.kind;
    break;
  }
}

// ---- the networks

static const AdSettings& settings() { return AppSettings::Get().ads; }

AdSdk::AdSdk()
    : AdBackend(Ports::Ads, {.units = G::ios ? settings().ios : settings().android,
                             .network = settings().network,
                             .retriesLoading = true,
                             .reloadDelay = 2}) {}

// Keeps one slot per type and makes a single attempt per load. The reload delay stays at 0, so
// after a rewarded ad the next load starts without a pause.
LevelPlaySdk::LevelPlaySdk()
    : AdBackend(Ports::Mediation, {.key = settings().mediationKey,
                                   .units = settings().mediation,
                                   .privacy = settings().privacy,
                                   .reusesAds = true,
                                   .countsImpressions = true,
                                   .networkPausesGame = true}) {}
