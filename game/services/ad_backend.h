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

struct AdHabits {
  std::string key; // the game's on the network
  AdUnits units;
  std::map<std::string, std::string> privacy;
  std::string network;            // its name in reports of revenue, when it doesn't say one
  bool reusesAds = false;         // one of each kind for the whole run; else each is good for an hour and one showing
  bool triesAgain = false;        // after a load that failed, later and later
  bool countsImpressions = false; // as watched
  bool keepsGameQuiet = false;    // by a switch of its own
  float rest = 0;                 // seconds between a showing and the next load
};

class AdBackend : public engine::TaskOwner {
public:
  AdBackend(std::shared_ptr<AdNetwork> network, AdHabits habits);
  ~AdBackend();

  void load(EAdType type); // unless one is there
  engine::Task<EAdEvent> show(EAdType type);
  bool shows(EAdType type) const { return places_[static_cast<int>(type)].showing; }

private:
  struct Ad;
  struct Place {
    std::shared_ptr<Ad> ad;
    bool loading = false, showing = false;
    engine::CancelToken pause; // before another try to load one
  };

  engine::Task<bool> start();
  engine::Task<> keepLoading(EAdType type, float pause);
  engine::Task<bool> tryLoad(EAdType type);
  engine::Task<EAdEvent> play(EAdType type);
  void drop(Place& place);
  bool fresh(const Place& place) const;
  void onEvent(EAdType type, Ad& ad, AdEvent event);

  Place& placeOf(EAdType type) { return places_[static_cast<int>(type)]; }
  const std::string& unitOf(EAdType type) const {
    return type == EAdType::Rewarded ? habits_.units.rewarded : habits_.units.interstitial;
  }

  const std::shared_ptr<AdNetwork> network_;
  const AdHabits habits_;
  Place places_[2];
  engine::Task<bool> started_;
  int notices_ = 0;
};

// The mobile ads, and the mediation between several networks.
struct AdSdk : AdBackend {
  AdSdk();
};
struct LevelPlaySdk : AdBackend {
  LevelPlaySdk();
};
