// Remote configuration of the game, and the addresses of the web service.
#pragma once

#include "engine/async/task.h"
#include "engine/base/fields.h"

#include <string>

// The packaged settings override these defaults; the web service overrides both.
struct Cfg {
  bool inited = false; // the service has responded
  bool banAd = false;
  bool banLog = true;
  bool levelPlay = false;
  bool commentImm = false; // uses the store's own rating dialog (Android)
  int revive = 201;        // easy missions up to this one offer a free revive
  int freeReselect = 203;  // easy missions up to this one start with free rerolls
  // An ad follows each mission from this one on (for challenges: from this level or stage on); -1: never.
  int adEasy = 205, adHard = 0, adEvil = 0, adEndless = 0, adExpedition = 0;
  bool adDaily = true, adSlime = true, adFarmGold = true, adFarmBook = true;
  std::string backVer;
  bool attLevelPlay = false;
  FIELDS(Cfg, inited, banAd, banLog, levelPlay, commentImm, revive, freeReselect, adEasy, adHard, adEvil, adEndless,
         adExpedition, adDaily, adSlime, adFarmGold, adFarmBook, backVer, attLevelPlay)
};

// Requests the configuration from the web service. Returns false if `cfg` keeps its defaults, wholly or in part.
engine::Task<bool> loadCfg(Cfg& cfg);

struct URLS {
  // "http://127.0.0.1:8080"; empty while there is no service.
  static inline std::string Domain;

  static std::string INFO();
  static std::string TIME();
  static std::string LOG();
  static std::string SAVE_DATA();
  static std::string GET_SAVE();
  static std::string ERROR_DATA();
  static std::string PRIVACY();
  static std::string STORE_ANDROID();
  static std::string STORE_IOS();
};
