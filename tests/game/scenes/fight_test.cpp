// A running battle from the lobby's side.
#include "game/scenes/scene_fight.h"
#include "game/shell/data_transfer.h"
#include "tests/game/meta/lobby.h"

namespace {

struct FightTest : LobbyTest {
  std::shared_ptr<FightStruct> fight = std::make_shared<FightStruct>();
  std::shared_ptr<SceneFight> scene = std::make_shared<SceneFight>(fight, std::make_shared<FightTempData>());
};

TEST_F(FightTest, LevelsRiseWithTheExperienceOfTheBattle) {
  const int first = DataTransfer::GetLevelExp(1), second = DataTransfer::GetLevelExp(2);
  const struct {
    int exp, level;
    float percent;
  } cases[] = {{0, 1, 0}, {first / 2, 1, 0.5f}, {first, 2, 0}, {second - 1, 2, 0.99f}, {second, 3, 0}};
  for (const auto& c : cases) {
    const BattleLevel now = scene->GetLevelAndProgress(c.exp);
    EXPECT_EQ(now.level, c.level) << c.exp;
    EXPECT_NEAR(now.percent, c.percent, 0.02f) << c.exp;
  }
  EXPECT_GT(SceneFight::GetLevel(2147483647), 10000);
}

TEST_F(FightTest, TheSlimeHuntCountsSlimes) {
  fight->Type = EChallengeType::Slime;
  table("Challenge/HuntingSlimeExp", "id needCount\n1 10\n2 30\n3 60");
  const struct {
    int kills, level, need;
    float percent;
  } cases[] = {{5, 1, 0, 1}, {15, 1, 30, 0.25f}, {30, 2, 60, 0}, {70, 3, 60, 1}};
  for (const auto& c : cases) {
    const BattleLevel now = scene->GetLevelAndProgress(c.kills);
    EXPECT_EQ(now.level, c.level) << c.kills;
    EXPECT_EQ(now.nextLevelNeed, c.need) << c.kills;
    EXPECT_FLOAT_EQ(now.percent, c.percent) << c.kills;
  }
}

} // namespace
