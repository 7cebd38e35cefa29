// What a build and its owner decide: the packaged settings.json, overruled by one in the player's folder.
#pragma once

#include "game/shell/remote_config.h"

#include <map>
#include <string>

struct AdUnits {
  std::string rewarded, interstitial;
  FIELDS(AdUnits, rewarded, interstitial)
};

// What the advertising networks know the game by. A phone build names them; they stay out of the repository.
struct AdSettings {
  AdUnits android, ios; // of the mobile ads
  std::string network;  // their name in reports of what they bring in
  std::string mediationKey;
  AdUnits mediation;
  std::map<std::string, std::string> privacy; // flags for the networks behind the mediation
  FIELDS(AdSettings, android, ios, network, mediationKey, mediation, privacy)
};

struct AppSettings {
  int platform = 3;                          // by the numbers of XPlatform::EPlatform
  std::string service;                       // address of the web service; empty: the game starts one of its own
  std::string serviceKey;                    // opens saves on a service that asks for a key
  std::string accountName, accountPassword;  // the player's account on a desktop; without both there is none
  std::string archivePassword;               // of the packaged tables
  std::string storeAndroid, storeIos;        // the game's pages in the stores
  bool reportSaves = true;                   // the service gets records that can't be read any more
  std::map<std::string, std::string> prices; // texts of offers that say something else than 免费, by their ids
  AdSettings ads;
  Cfg remote; // until the web service says otherwise
  FIELDS(AppSettings, platform, service, serviceKey, accountName, accountPassword, archivePassword, storeAndroid,
         storeIos, reportSaves, prices, ads, remote)

  static const AppSettings& Get(); // read on first use
  static void Read();              // anew
};
