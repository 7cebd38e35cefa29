// Remote configuration of the game, and the addresses of the web service.
#pragma once

#include "engine/async/task.h"
#include "engine/base/fields.h"

#include <string>

// The packaged settings override these defaults; the web service overrides both.
struct Cfg {
  bool inited = false;     // the service has responded
  bool banAd = false;      // shows no ads
  bool banLog = true;      // sends no statistics
  bool levelPlay = false;  // shows ads through a mediation service, which chooses between several ad networks
  bool commentImm = false; // uses the store's own rating dialog (Android)
  int revive = 201;        // last easy mission that offers a free revive
  int freeReselect = 203;  // last easy mission that starts with free rerolls
  // The first mission that is followed by an ad (for challenges: the first level or stage); -1: none.
  int adEasy = 205, adHard = 0, adEvil = 0, adEndless = 0, adExpedition = 0;
  // Whether these challenges are followed by an ad.
  bool adDaily = true, adSlime = true, adFarmGold = true, adFarmBook = true;
  std::string backVer;       // not used
  bool attLevelPlay = false; // like levelPlay, but only for players who don't allow tracking
  FIELDS(Cfg, inited, banAd, banLog, levelPlay, commentImm, revive, freeReselect, adEasy, adHard, adEvil, adEndless,
         adExpedition, adDaily, adSlime, adFarmGold, adFarmBook, backVer, attLevelPlay)
};

// Requests the configuration from the web service. Returns false if `cfg` keeps its defaults, wholly or in part.
engine::Task<bool> loadCfg(Cfg& cfg);

struct URLS {
  // Address of the web service, such as "http://127.0.0.1:8080"; empty while there is no service.
  static inline std::string Domain;

  static std::string INFO(); // the remote configuration
  static std::string TIME(); // the current time
  static std::string LOG();
  static std::string SAVE_DATA();  // stores the player's records
  static std::string GET_SAVE();   // returns the player's records
  static std::string ERROR_DATA(); // where the game sends records that it can't read
  static std::string PRIVACY();    // the privacy policy
  static std::string STORE_ANDROID();
  static std::string STORE_IOS();
};
