#include "game/services/ad_backend.h"

#include "engine/audio/audio.h"
#include "engine/base/text.h"
#include "engine/device/device.h"
#include "engine/scene/loop.h"
#include "game/services/meta_sdk.h"
#include "game/shell/busy.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/shell/time_utils.h"

#include <algorithm>

using namespace engine;

namespace {

constexpr int64_t kGoodFor = 3600;
constexpr float kLongestLoad = 60, kLongestAd = 300;
constexpr float kSilence = 30;      // of an ad that doesn't come up, or of one that is gone: the game is in front again
constexpr float kLateReward = 0.5f; // some networks pay just after the ad was closed
constexpr int kLongestPause = 300;

// 10 seconds after the first failure, then twice as long each time.
float pauseAfter(int failures) { return static_cast<float>(std::min(5 << std::min(failures, 6), kLongestPause)); }

// The game makes no sound while an ad lies over it.
class Quiet {
public:
  explicit Quiet(AdNetwork* bySwitch) : switch_(bySwitch) { set(true); }
  ~Quiet() { set(false); }
  Quiet(const Quiet&) = delete;

private:
  void set(bool on) const { switch_ ? switch_->setPauseGame(on) : Audio::pauseAll(on); }
  AdNetwork* switch_;
};

} // namespace

struct AdBackend::Ad {
  AdSlot slot;
  int64_t loadedAt = 0;
  // Of its showing:
  bool earned = false;
  std::optional<AdEvent::Kind> end; // closed or failed
  double patience = 0;              // real time: nobody waits for its end any longer
};

AdBackend::AdBackend(std::shared_ptr<AdNetwork> network, AdHabits habits)
    : network_(std::move(network)), habits_(std::move(habits)) {
  started_ = Scope::process().start([this] { return start(); });
  notices_ = device().onAppEvent([this](AppEvent notice) {
    if (notice != AppEvent::Foreground) return;
    for (const Place& place : places_)
      if (place.ad) place.ad->patience = Loop::realTime() + kSilence;
  });
}

AdBackend::~AdBackend() {
  device().removeAppEventHandler(notices_);
  endTasks();
}

Task<bool> AdBackend::start() {
  if (!network_) co_return false;
  const Answer<std::string> adapters = co_await network_->start(habits_.key);
  Dbg::Log(formatText("Ads: {0}", adapters ? *adapters.value : adapters.error));
  if (!adapters) co_return false;
  for (const auto& [key, value] : habits_.privacy) network_->setPrivacy(key, value);
  co_return true;
}

// ---- loading

void AdBackend::load(EAdType type) {
  Scope::process().start([&] { return keepLoading(type, 0); });
}

Task<> AdBackend::keepLoading(EAdType type, float pause) {
  Place& place = placeOf(type);
  if (place.showing) co_return;
  if (place.loading) co_return place.pause.cancel(); // somebody wants it now
  const Busy loading(place.loading);
  if (!co_await started_) co_return;
  if (unitOf(type).empty()) co_return Dbg::LogErrorOnce("Ads: the settings name no unit to load");
  for (int failures = 1; !fresh(place); ++failures) {
    if (pause > 0) {
      place.pause = CancelToken();
      co_await wait(pause, place.pause);
    }
    if (co_await tryLoad(type) || !habits_.triesAgain) co_return;
    pause = pauseAfter(failures);
  }
}

Task<bool> AdBackend::tryLoad(EAdType type) {
  Place& place = placeOf(type);
  if (!habits_.reusesAds) drop(place);
  if (!place.ad) {
    const auto made = std::make_shared<Ad>();
    made->slot = network_->create(type, unitOf(type), [this, type, weak = std::weak_ptr(made)](AdEvent event) {
      if (const auto living = weak.lock()) onEvent(type, *living, std::move(event));
    });
    if (made->slot.id == 0) {
      Dbg::LogWarning(formatText("Ads: no place for a {0} ad", enumName(type)));
      co_return false;
    }
    place.ad = made;
  }
  const std::shared_ptr<Ad> ad = place.ad;
  const auto answer = co_await withTimeout(network_->load(ad->slot), kLongestLoad);
  ad->loadedAt = TimeUtils::DeviceClock();
  if (answer && *answer) co_return true;
  Dbg::LogWarning(formatText("Ads: no {0} ad: {1}", enumName(type), answer ? answer->error : "no answer"));
  co_return false;
}

bool AdBackend::fresh(const Place& place) const {
  return place.ad && network_->canShow(place.ad->slot) &&
         (habits_.reusesAds || TimeUtils::DeviceClock() - place.ad->loadedAt <= kGoodFor);
}

void AdBackend::drop(Place& place) {
  if (place.ad) network_->destroy(place.ad->slot);
  place.ad = nullptr;
}

// ---- showing

Task<EAdEvent> AdBackend::show(EAdType type) {
  const EAdEvent end = co_await play(type);
  // One that the player asks for is there again the next time; those between battles are loaded before each.
  const float rest = end == EAdEvent::AdPaid || end == EAdEvent::AdClose ? habits_.rest : 0;
  if (type == EAdType::Rewarded) Scope::process().start([&] { return keepLoading(type, rest); });
  co_return end;
}

Task<EAdEvent> AdBackend::play(EAdType type) {
  Place& place = placeOf(type);
  const Busy showing(place.showing);
  const std::shared_ptr<Ad> ad = place.ad;
  if (!showing || !ad || !network_->canShow(ad->slot)) co_return EAdEvent::AdLoadError;

  const Quiet quiet(habits_.keepsGameQuiet ? network_.get() : nullptr);
  ad->earned = false;
  ad->end.reset();
  ad->patience = Loop::realTime() + kSilence;
  if (!network_->show(ad->slot)) co_return EAdEvent::AdLoadError;
  co_await until([&] { return ad->end || Loop::realTime() > ad->patience; });
  if (ad->end == AdEvent::Kind::Closed) {
    co_await frames(2);
    if (type == EAdType::Rewarded) co_await wait(kLateReward);
  }
  if (!habits_.reusesAds) drop(place);

  if (ad->end == AdEvent::Kind::Failed) co_return EAdEvent::AdFullScreenContentFailed;
  if (ad->earned) co_return EAdEvent::AdPaid; // also when nobody has told of its end
  if (!ad->end) co_return EAdEvent::AdFullScreenContentFailed;
  co_return type == EAdType::Rewarded ? EAdEvent::AdClose : EAdEvent::AdPaid;
}

void AdBackend::onEvent(EAdType type, Ad& ad, AdEvent event) {
  Dbg::Log(formatText("Ads: {0} {1} {2}", enumName(type), enumName(event.kind), event.text));
  using enum AdEvent::Kind;
  switch (event.kind) {
  case Opened: ad.patience = Loop::realTime() + kLongestAd; break;
  case Clicked: break;
  case Impression: ad.earned |= habits_.countsImpressions; break;
  case Rewarded: ad.earned = true; break;
  case Paid:
    ad.earned = true;
    if (event.network.empty()) event.network = habits_.network;
    if (event.format.empty()) event.format = enumName(type);
    MetaSdk::LogAdRevenue(event);
    break;
  case Closed:
  case Failed:
    if (!ad.end) ad.end = event.kind;
    break;
  }
}

// ---- the two

static const AdSettings& settings() { return AppSettings::Get().ads; }

AdSdk::AdSdk()
    : AdBackend(Ports::Ads, {.units = G::ios ? settings().ios : settings().android,
                             .network = settings().network,
                             .triesAgain = true,
                             .rest = 2}) {}

LevelPlaySdk::LevelPlaySdk()
    : AdBackend(Ports::Mediation, {.key = settings().mediationKey,
                                   .units = settings().mediation,
                                   .privacy = settings().privacy,
                                   .reusesAds = true,
                                   .countsImpressions = true,
                                   .keepsGameQuiet = true}) {}
