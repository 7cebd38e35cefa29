// An advertising network at work: it has an ad of each kind ready before anybody wants one, and tells of every showing
// exactly once how it ended.
#pragma once

#include "game/services/ports.h"
#include "game/shell/app_settings.h"

enum class EAdEvent : int {
  AdLoadError, // there was none to show
  AdPaid,      // it was watched
  AdClose,     // it was closed before that
  AdFullScreenContentFailed,
};

struct AdOptions {
  std::string key; // the game's on the network
  AdUnits units;
  std::map<std::string, std::string> privacy;
  std::string network;            // its name in reports of revenue, when it doesn't say one
  bool reusesAds = false;         // one of each kind for the whole run; else each is good for an hour and one showing
  bool retriesLoading = false;    // after a load that failed, later and later
  bool countsImpressions = false; // as watched
  bool networkPausesGame = false; // by a switch of its own
  float reloadDelay = 0;          // seconds between a showing and the next load
};

class AdBackend : public engine::TaskOwner {
public:
  AdBackend(std::shared_ptr<AdNetwork> network, AdOptions options);
  ~AdBackend();

  void load(EAdType type); // unless one is there
  engine::Task<EAdEvent> show(EAdType type);
  bool isShowing(EAdType type) const { return states_[static_cast<int>(type)].showing; }

private:
  struct Ad;
  struct TypeState {
    std::shared_ptr<Ad> ad;
    bool loading = false, showing = false;
    engine::CancelToken pause; // before another try to load one
  };

  engine::Task<bool> start();
  engine::Task<> loadWithRetries(EAdType type, float pause);
  engine::Task<bool> tryLoad(EAdType type);
  engine::Task<EAdEvent> play(EAdType type);
  void destroyAd(TypeState& state);
  bool isReady(const TypeState& state) const;
  void onEvent(EAdType type, Ad& ad, AdEvent event);

  TypeState& stateOf(EAdType type) { return states_[static_cast<int>(type)]; }
  const std::string& unitOf(EAdType type) const {
    return type == EAdType::Rewarded ? options_.units.rewarded : options_.units.interstitial;
  }

  const std::shared_ptr<AdNetwork> network_;
  const AdOptions options_;
  TypeState states_[2];
  engine::Task<bool> started_;
  int eventListener_ = 0;
};

// The mobile ads, and the mediation between several networks.
struct AdSdk : AdBackend {
  AdSdk();
};
struct LevelPlaySdk : AdBackend {
  LevelPlaySdk();
};
