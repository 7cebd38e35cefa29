// The one way to an ad. Whoever offers something for it gives it only for `Reward`.
#pragma once

#include "engine/async/task.h"
#include "game/services/ports.h"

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

struct AdSystem {
  static bool IsNoAds(EAdType type); // the player has got rid of them: rewards come without
  static engine::Task<EAdBackCode> ShowAd(EAdScene scene, EAdType type);
  // One that nobody asked for. It holds up the game for a few seconds at most, then runs on by itself.
  static engine::Task<> RaceInterstitial(EAdScene scene);
  // So that an ad is there when it is wanted.
  static void PreloadReward();
  static void PreloadInter();
};
