// The one way to an ad. Whoever offers something for it gives it only for `Reward`.
#pragma once

#include "engine/async/task.h"
#include "game/services/ports.h"

#include <memory>

enum class EAdScene : int { // where it is asked for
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
  ChallengeCount,
  InterCopyTo,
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

enum class EAdBackCode : int { OnSkip = -1, Reward = 1, Error = 6 };
NAMES(EAdBackCode, OnSkip, Reward, Error)

class AdBackend;
enum class EAdEvent : int;

struct AdSystem {
  static inline std::shared_ptr<AdBackend> Backend; // chosen with the first ad that is wanted, for the whole run
  static inline bool UsingLevelPlay = false;        // the mediation

  static bool IsDebugAd();           // no phone: a question stands for each ad
  static bool IsNoAds(EAdType type); // the player has got rid of them: rewards come without
  static engine::Task<EAdBackCode> ShowAd(EAdScene scene, EAdType type);
  // One that nobody asked for. It holds up the game for a few seconds at most, then runs on by itself.
  static engine::Task<> RaceInterstitial(EAdScene scene);
  // So that an ad is there when it is wanted.
  static void PreloadReward();
  static void PreloadInter();

private:
  static void Init();
  static engine::Task<> TryInit();
  static engine::Task<> Preload(EAdType type);
  static engine::Task<EAdBackCode> OnShowDebugAd(EAdScene scene, EAdType type);
  static engine::Task<EAdBackCode> OnShowRealAd(EAdScene scene, EAdType type);
  static engine::Task<EAdEvent> Show(EAdScene scene, EAdType type);
  static void OnWatchedAd(EAdType type);
  static void ShowAdTips(EAdType type, std::string_view textId);

  static inline bool _initing = false;
};
