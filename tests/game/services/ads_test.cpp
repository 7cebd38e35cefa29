// Tests that an ad gives at most one reward, whatever the ad network does, and that a network that never answers
// doesn't block the game.
#include "game/meta/shop/no_ads_system.h"
#include "tests/game/services/phone.h"

using namespace engine;

namespace {

using enum AdEvent::Kind;
using enum EAdBackCode;

struct AdsTest : PhoneTest {
  // Schedules what the network reports for the next ad, as pairs of seconds and event. Each call
  // adds one ad to the queue. An ad without a schedule reports nothing, as the case with an empty
  // list shows.
  void scheduleAd(std::initializer_list<std::pair<float, AdEvent::Kind>> events) const {
    std::vector<ScriptedAds::TimedEvent> ad;
    // All events carry the amount, though only Paid is about money.
    for (const auto& [at, kind] : events) ad.push_back({at, {.kind = kind, .amount = 0.5}});
    ads->nextAds.push_back(std::move(ad));
  }
  static Task<EAdBackCode> showAd() { return AdSystem::ShowAd(EAdScene::Revive, EAdType::Rewarded); }
  long loadCount() const { return std::ranges::count(ads->calls, "load"); }
};

TEST_F(AdsTest, RewardsEachAdAtMostOnce) {
  // The two late cases bracket the grace period after closing: a reward 0.3 s later still counts,
  // one 2 s later doesn't.
  const struct {
    const char* name;
    std::initializer_list<std::pair<float, AdEvent::Kind>> events;
    EAdBackCode code;
  } cases[] = {
      {"watched", {{1, Opened}, {40, Rewarded}, {41, Closed}}, Reward},
      {"only the money came", {{1, Paid}, {2, Closed}}, Reward},
      {"the reward comes late", {{2, Closed}, {2.3f, Rewarded}}, Reward},
      {"closed early", {{1, Opened}, {2, Closed}}, OnSkip},
      {"much too late", {{2, Closed}, {4, Rewarded}}, OnSkip},
      {"doesn't open", {{1, Failed}, {1.1f, Closed}}, Error},
      {"never says anything", {}, Error},
      {"never says that it ended", {{1, Opened}, {20, Rewarded}}, Reward},
  };
  for (const bool usesMediation : {false, true}) {
    // Without a back end, the system has to choose one again, now according to levelPlay.
    AdSystem::Backend = nullptr;
    G::Cfg.levelPlay = usesMediation;
    AdSystem::PreloadReward();
    // Events of the first round are still recorded in the second, so counting starts from the
    // present number.
    int rewards = eventCount("ad_reward_Revive");
    for (const auto& [name, events, code] : cases) {
      // Lets the previous ad's remaining events pass and the next ad load.
      pass(5);
      scheduleAd(events);
      const Task<EAdBackCode> result = showAd();
      runFrames(1);
      EXPECT_EQ(ads->gamePaused, usesMediation) << name;
      EXPECT_EQ(waitFor(result), code) << name;
      EXPECT_FALSE(ads->gamePaused) << name;
      // The comparison adds 1 or 0, so the expected total grows only with cases that end in
      // Reward. A second reward for the same ad would make the count too high.
      EXPECT_EQ(eventCount("ad_reward_Revive"), rewards += code == Reward) << name;
    }
  }
  // One case reports Paid, and it runs once with each back end.
  EXPECT_EQ(eventCount("AdImpression"), 2);
}

TEST_F(AdsTest, DoubleTapShowsOneAd) {
  AdSystem::PreloadReward();
  runFrames(5);
  scheduleAd({{1, Rewarded}, {2, Closed}});
  // Both requests start before a frame runs, as with two taps in the same frame. The second is
  // turned away without disturbing the first.
  const Task<EAdBackCode> first = showAd(), second = showAd();
  EXPECT_EQ(waitFor(second), OnSkip);
  EXPECT_EQ(waitFor(first), Reward);
}

TEST_F(AdsTest, InterstitialBlocksAtMostFiveSeconds) {
  AdSystem::PreloadInter();
  runFrames(5);
  // The ad closes only after 12 s, far beyond the limit, so it is still open when the race gives
  // up.
  scheduleAd({{1, Opened}, {12, Closed}});
  const Scope scene;
  const Task<> race = scene.start([] { return AdSystem::RaceInterstitial(EAdScene::InterEasy); });
  pass(4.8f);
  EXPECT_FALSE(race.done());
  pass(0.4f);
  // 4.8 s + 0.4 s = 5.2 s, just past the limit of five.
  EXPECT_TRUE(race.done());
  scene.end(); // the player has returned to the city meanwhile
  const Task<EAdBackCode> result = showAd();
  EXPECT_EQ(waitFor(result), Error) << "the end of the interstitial must not reward this ad";
  // Runs past the 12 s mark, so that the interstitial's late Closed has arrived before the events
  // are counted.
  pass(10);
  EXPECT_EQ(eventCount("ad_reward_InterEasy"), 1);
  EXPECT_EQ(eventCount("ad_reward_Revive"), 0);
}

TEST_F(AdsTest, RetriesLoadingWithBackOff) {
  // The first outcome answers the start of the network, the other four answer loads. The fifth
  // load finds no outcome left and succeeds.
  ads->nextOutcomes = {{}, {.error = "no ad"}, {.error = "no ad"}, {.error = "no ad"}, {.error = "no ad"}};
  for (int i = 0; i < 3; ++i) AdSystem::PreloadReward();
  // Adds up to checks at 9, 11, 29, 31, 68 and 72 s. They enclose retries at about 10, 30 and 70
  // s, so the delay doubles: 10, 20, 40. The three calls above caused a single load.
  for (const auto& [seconds, count] : {std::pair(9, 1), {2, 2}, {18, 2}, {2, 3}, {37, 3}, {4, 4}}) {
    pass(static_cast<float>(seconds));
    EXPECT_EQ(loadCount(), count);
  }
  // No ad is loaded, so the request fails, but it also starts a new load at once.
  EXPECT_EQ(waitFor(showAd()), Error);
  runFrames(5);
  EXPECT_EQ(loadCount(), 5) << "a request skips the retry delay";
  scheduleAd({{1, Rewarded}, {2, Closed}});
  // An ad stays usable for 3500 s, but no longer after 3700 s in total.
  now += 3500;
  AdSystem::PreloadReward();
  runFrames(5);
  EXPECT_EQ(loadCount(), 5);
  now += 200;
  AdSystem::PreloadReward();
  runFrames(5);
  EXPECT_EQ(loadCount(), 6) << "the loaded ad had expired";
  EXPECT_EQ(waitFor(showAd()), Reward);
}

TEST_F(AdsTest, RetriesCreatingAdSlot) {
  // Uses the mediation service, which keeps one ad slot of each type until the game ends.
  G::Cfg.levelPlay = true;
  ads->createsSlots = false;
  AdSystem::PreloadReward();
  // The failed creation must end the request with an error and must not count as a slot, or the
  // second preload would do nothing.
  EXPECT_EQ(waitFor(showAd()), Error);
  runFrames(5);
  ads->createsSlots = true;
  AdSystem::PreloadReward();
  runFrames(5);
  scheduleAd({{1, Rewarded}, {2, Closed}});
  EXPECT_EQ(waitFor(showAd()), Reward);
}

TEST_F(AdsTest, ShowFailsWhileNetworkStarts) {
  ads->nextOutcomes = {{.neverCompletes = true}};
  AdSystem::PreloadReward();
  AdSystem::PreloadInter();
  // The request has to give up within one second rather than wait for the network.
  EXPECT_EQ(waitFor(showAd(), 1), Error);
  pass(1);
  EXPECT_TRUE(hasLogged("isn't ready yet"));
  EXPECT_EQ(loadCount(), 0);
}

TEST_F(AdsTest, LoadsNothingWhenAdsAreOff) {
  G::Cfg.banAd = true;
  EXPECT_EQ(waitFor(showAd()), Error);
  G::Cfg.banAd = false;
  // With free ads left, the request is rewarded without showing an ad and uses up one of them.
  player.noAds = std::make_unique<NoAdsStruct>();
  NoAdsSystem::DoNoAdsLiteReward();
  const int freeAdsLeft = NoAdsSystem::GetLiteNoAdsLeft();
  EXPECT_EQ(waitFor(showAd()), Reward);
  EXPECT_EQ(NoAdsSystem::GetLiteNoAdsLeft(), freeAdsLeft - 1);
  AdSystem::PreloadReward();
  AdSystem::PreloadInter();
  setPlatform(XPlatform::EPlatform::Standalone);
  // Takes the free ads away again, so that only the platform keeps the network from starting here.
  player.noAds = std::make_unique<NoAdsStruct>();
  AdSystem::PreloadReward();
  runFrames(5);
  EXPECT_TRUE(ads->calls.empty()) << "no network may be started";
}

} // namespace
