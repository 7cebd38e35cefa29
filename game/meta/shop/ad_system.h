// Shows ads. Grant what an ad pays for only if the result is `Reward`.
#pragma once

#include "engine/async/task.h"
#include "game/services/ports.h"

#include <memory>

enum class EAdScene : int { // where the ad is shown
  Test,
  SkillReselect,
  SkillFirst,
  Revive,
  MissionEnd,
  TalentRefresh,
  LevelUp,
  DailyShop,
  DailyGold,
  ShopBox,
  Roulette,
  QuickPatrol,
  BuyPower,
  ChallengeCount, // for an extra attempt in a challenge
  InterCopyTo,    // unused
  // The ads below are shown after a battle, without the player's request.
  InterChallengeGold,
  InterChallengeBook,
  InterSlime,
  InterExpedition,
  InterDaily,
  InterEasy,
  InterHard,
  InterEvil,
  InterEndless,
};
NAMES(EAdScene, Test, SkillReselect, SkillFirst, Revive, MissionEnd, TalentRefresh, LevelUp, DailyShop, DailyGold,
      ShopBox, Roulette, QuickPatrol, BuyPower, ChallengeCount, InterCopyTo, InterChallengeGold, InterChallengeBook,
      InterSlime, InterExpedition, InterDaily, InterEasy, InterHard, InterEvil, InterEndless)

// How an ad ended. OnSkip: it was closed without a reward.
enum class EAdBackCode : int { OnSkip = -1, Reward = 1, Error = 6 };
NAMES(EAdBackCode, OnSkip, Reward, Error)

class AdBackend;
enum class EAdEvent : int;

struct AdSystem {
  static inline std::shared_ptr<AdBackend> Backend; // chosen before the first ad, for the whole run
  static inline bool UsingLevelPlay = false;        // ads come through a mediation service

  static bool IsDebugAd();           // not on a phone: a dialog replaces each ad
  static bool IsNoAds(EAdType type); // the player has bought ad removal: rewards need no ad
  static engine::Task<EAdBackCode> ShowAd(EAdScene scene, EAdType type);
  // Shows an ad that the player didn't request. The game continues after 5 s, even if the ad is still open.
  static engine::Task<> RaceInterstitial(EAdScene scene);
  // Load an ad of each type in advance.
  static void PreloadReward();
  static void PreloadInter();

private:
  static void Init();              // chooses the ad network
  static engine::Task<> TryInit(); // calls Init before the first ad
  static engine::Task<> Preload(EAdType type);
  static engine::Task<EAdBackCode> OnShowDebugAd(EAdScene scene, EAdType type); // shows a dialog instead of the ad
  static engine::Task<EAdBackCode> OnShowRealAd(EAdScene scene, EAdType type);
  static engine::Task<EAdEvent> Show(EAdScene scene, EAdType type);
  static void OnWatchedAd(EAdType type);                         // counts a rewarded ad for the player's tasks
  static void ShowAdTips(EAdType type, std::string_view textId); // tells the player that a rewarded ad failed

  static inline bool _initing = false; // TryInit is running
};
