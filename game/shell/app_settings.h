// Settings of a build and its user: the packaged settings.json, overridden by one in the player's folder.
#pragma once

#include "game/shell/remote_config.h"

#include <map>
#include <string>

struct AdUnits {
  std::string rewarded, interstitial;
  FIELDS(AdUnits, rewarded, interstitial)
};

// The game's ids at the ad networks. A phone build sets them; they are not in the repository.
struct AdSettings {
  AdUnits android, ios; // ad units of the network that is used without mediation
  std::string network;  // name of that network in revenue reports
  std::string mediationKey;
  AdUnits mediation;
  std::map<std::string, std::string> privacy; // flags passed to the mediated networks
  FIELDS(AdSettings, android, ios, network, mediationKey, mediation, privacy)
};

struct AppSettings {
  int platform = 3;                          // value of XPlatform::EPlatform
  std::string service;                       // address of the web service; empty: the game starts its own
  std::string serviceKey;                    // for a service that requires a key to access saves
  std::string accountName, accountPassword;  // the player's account on desktops; used only if both are set
  std::string archivePassword;               // for the packaged tables
  std::string storeAndroid, storeIos;        // the game's pages in the stores
  bool reportSaves = true;                   // sends unreadable records to the service
  std::map<std::string, std::string> prices; // price texts by offer id; others show 免费 ("free")
  AdSettings ads;
  Cfg remote; // used until the web service responds
  FIELDS(AppSettings, platform, service, serviceKey, accountName, accountPassword, archivePassword, storeAndroid,
         storeIos, reportSaves, prices, ads, remote)

  static const AppSettings& Get(); // read on first use
  static void Read();              // reads the files again
};
