// Loads ads of a network in advance and shows them. Each call of `show` returns exactly one result.
#pragma once

#include "game/services/ports.h"
#include "game/shell/app_settings.h"

// Outcome of showing an ad. Not to be confused with AdEvent, an event that the ad network reports.
enum class EAdEvent : int {
  AdLoadError, // no ad was ready
  AdPaid,      // watched long enough for the reward
  AdClose,     // closed before the reward was earned
  AdFullScreenContentFailed,
};

struct AdOptions {
  std::string key;                            // identifies the game to the network
  AdUnits units;                              // the network's ids for the game's ads
  std::map<std::string, std::string> privacy; // privacy flags for the network, by name
  std::string network;                        // name in revenue reports if the network doesn't provide one
  // Keeps one ad of each type until the game ends. Otherwise an ad is used once and expires after an hour.
  bool reusesAds = false;
  bool retriesLoading = false;    // repeats failed loads with increasing delays
  bool countsImpressions = false; // an impression is enough for the reward
  bool networkPausesGame = false; // mutes the game with AdNetwork::setPauseGame instead of Audio::pauseAll
  float reloadDelay = 0;          // seconds between the end of an ad and the loading of the next
};

class AdBackend : public engine::TaskOwner {
public:
  AdBackend(std::shared_ptr<AdNetwork> network, AdOptions options);
  ~AdBackend();

  void load(EAdType type); // does nothing if an ad is ready
  engine::Task<EAdEvent> show(EAdType type);
  bool isShowing(EAdType type) const { return states_[static_cast<int>(type)].showing; }

private:
  struct Ad;
  struct TypeState {
    std::shared_ptr<Ad> ad;
    bool loading = false, showing = false;
    engine::CancelToken loadDelay; // ends the delay before the next attempt to load
  };

  engine::Task<bool> start(); // initializes the network; false: no ads in this run
  engine::Task<> loadWithRetries(EAdType type, float delay);
  engine::Task<bool> tryLoad(EAdType type);
  engine::Task<EAdEvent> play(EAdType type); // shows the loaded ad and waits for its end
  void destroyAd(TypeState& state);
  bool isReady(const TypeState& state) const;
  void onEvent(EAdType type, Ad& ad, AdEvent event);

  TypeState& stateOf(EAdType type) { return states_[static_cast<int>(type)]; }
  const std::string& adUnitId(EAdType type) const {
    return type == EAdType::Rewarded ? options_.units.rewarded : options_.units.interstitial;
  }

  const std::shared_ptr<AdNetwork> network_;
  const AdOptions options_;
  TypeState states_[2];
  engine::Task<bool> started_; // result of start()
  int eventListener_ = 0;
};

// AdSdk uses a single network, LevelPlaySdk a mediation service for several.
struct AdSdk : AdBackend {
  AdSdk();
};
struct LevelPlaySdk : AdBackend {
  LevelPlaySdk();
};
