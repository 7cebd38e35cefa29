// Tests of the platform's leaderboards and the store's rating dialog, which may answer late or never.
#include "game/meta/progression/challenge_system.h"
#include "game/meta/progression/endless_system.h"
#include "game/meta/progression/sdk.h"
#include "game/scenes/scene_login.h"
#include "game/services/google_review_mgr.h"
#include "tests/game/services/phone.h"

using namespace engine;
using Lobby::Sdk;

namespace {

using GamesTest = PhoneTest;

TEST_F(GamesTest, SendsEarlierResultsAfterSignIn) {
  // These results are made before any sign-in, so they can't be sent yet and must be kept.
  ChallengeSystem::GetData(EChallengeType::Slime).best = 12;
  EndlessSystem::GetData().bestSec = 61;
  ChallengeSystem::ReportBest(EChallengeType::Slime);
  Sdk::SetAchievement(2);
  games->nextOutcomes = {{.neverCompletes = true}};
  // The platform never answers, so the login must give up by itself within 8 s.
  EXPECT_FALSE(waitFor(Sdk::TryLogin(), 8));
  EXPECT_FALSE(waitFor(Sdk::GetMyRankInfo("slime")));
  EXPECT_EQ(games->calls, std::vector<std::string>{"signIn"}) << "without a sign-in there are no further calls";

  SceneLogin::LoginSdk();
  pass(4);
  // The endless board counts milliseconds: 61 s become 61000. The slime result is sent unchanged.
  EXPECT_EQ(games->leaderboards, (std::map<std::string, int64_t>{{"slime", 12}, {"endless", 61000}}));
  EXPECT_EQ(waitFor(Sdk::GetMyRankInfo("slime"))->rank, "1");
  EXPECT_EQ(Sdk::Platform(), ESdkPlatform::GooglePlayGame);
  Sdk::OpenRank("slime");
  EXPECT_EQ(games->calls.back(), "showBoard slime");
  games->nextOutcomes = {{.neverCompletes = true}};
  // Even when signed in, a query without an answer must end, with an empty result.
  EXPECT_FALSE(waitFor(Sdk::GetMyRankInfo("slime"), 8));
}

TEST_F(GamesTest, OnlyNewestReviewRequestAnswers) {
  const auto review = std::make_shared<ScriptedReview>();
  Ports::Review = review;
  std::vector<std::string> answers;
  const auto requestReview = [&](const char* name) {
    // Records who was answered and how: "+" for an opened dialog, "-" for a failure.
    GoogleReviewMgr::Review(
        [&answers, name](bool opened) { answers.push_back(name + std::string(opened ? "+" : "-")); });
  };
  requestReview("first");
  // Replaces the first request before it is answered, so the first callback is never called.
  requestReview("second");
  runFrames(5);
  review->nextOutcomes = {{.error = "not now"}};
  requestReview("third");
  runFrames(5);
  // The fixture doesn't reset this port, so the test must.
  Ports::Review = nullptr;
  EXPECT_EQ(answers, (std::vector<std::string>{"second+", "third-"}));
}

} // namespace
