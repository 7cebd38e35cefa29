// Tests the parameters with which the lobby starts a battle.
#include "game/scenes/fight_set_up.h"
#include "game/shell/data_transfer.h"
#include "tests/game/meta/lobby.h"

namespace {

using namespace engine;
using Ids = std::vector<int>;

// Holds a fight as it would be saved halfway. Small tables replace the real ones, so that the
// expected skills and factors can be read off here.
struct FightSetUpTest : LobbyTest {
  FightStruct fight;
  FightTempData statistics;

  FightSetUpTest() {
    loginNewPlayer();
    // Skill 2 is the only one triggered by a button.
    setTable("Skill", "id TriggerMethod\n1 None\n2 PressKey\n3 None\n4 None\n");
    setTable("MissionWord", "id Key Param1 SkillId\n1 SetTimeFactor 1.2 0\n2 SetTimeFactor 1.5 4\n");
    setTable("Powerup/ChipList", "id Key KeyParam SkillId\n1 SetTimeFactor 1.3 0\n2 SetTimeFactor 1.7 3\n");
    fight.MissionId = 1;
    fight.SceneId = 1;
    fight.PlayerProps.UseChrId = 601;
    // Hero 601 is selected and 602 is not, which decides about the button skills and about whose
    // chips affect the time.
    fight.ChrList = {{.ChrId = 601, .GunId = 501, .Skills = {1, 2}, .Chips = {1}},
                     {.ChrId = 602, .GunId = 501, .Skills = {1, 2}, .Chips = {2}}};
    fight.MissionWords = {1, 2};
    fight.SacrificeCt = 3;
    fight.Runtime.Sacrifice = 1;
    fight.Runtime.PickGold = 700;
    fight.Runtime.RuntimeChr = {{.ChrId = 601, .Exp = 320}};
    // The numbers agree with each other: 500 dropped experience less 180 on the ground leaves the
    // hero's 320, and 900 gold less 200 leaves the 700 picked up.
    statistics.SpendTime = 60;
    statistics.totalDropExp = 500;
    statistics.totalDropGold = 900;
    statistics.lyingExp = 180; // dropped, but not yet picked up
    statistics.lyingGold = 200;
    statistics.enemies = {{.Id = 101, .Count = 4}};
  }
  // Sanitizing comes first, since the set-up works on the cleaned fight. The result refers to the
  // shared DataTransfer::Params, so a further call overwrites what an earlier reference shows.
  const MissionParam& setUp() {
    EXPECT_TRUE(SanitizeFight(fight, statistics));
    SetUpFight(fight, statistics);
    return DataTransfer::Params;
  }
};

TEST_F(FightSetUpTest, GivesHeroesTheirOwnAndChipSkills) {
  const MissionParam& battle = setUp();
  ASSERT_EQ(battle.Heroes.size(), 2u);
  EXPECT_EQ(battle.Heroes[0].Skills, (Ids{1, 2}));
  // Skill 2 needs a button and is dropped, while chip 2 adds skill 3.
  EXPECT_EQ(battle.Heroes[1].Skills, (Ids{1, 3})) << "only the selected hero keeps skills with a button";
  // 3 sacrifices less the 1 already used.
  EXPECT_EQ(battle.Heroes[0].Sacrifice, 2);
  EXPECT_EQ(battle.LocalPlayerSkills, Ids{4});
  // The candidates are 1.2 and 1.5 from the words and 1.3 from chip 1. The 1.7 belongs to the hero
  // who isn't selected.
  EXPECT_FLOAT_EQ(battle.TimeFactor, 1.5f) << "the largest factor of the words and the selected hero's chips";
  fight.Type = EChallengeType::Slime;
  EXPECT_EQ(setUp().TimeFactor, 0);
}

TEST_F(FightSetUpTest, RestoresProgressOnlyOnResume) {
  // The statistics already contain 60 s and four enemies, but a new battle must ignore them.
  EXPECT_EQ(setUp().StartSec, 0);
  EXPECT_TRUE(setUp().StartEnemies.empty());

  fight.FromResume = true;
  const MissionParam& battle = setUp();
  EXPECT_EQ(battle.StartSec, 60);
  EXPECT_EQ(battle.StartExp, 500);
  EXPECT_EQ(battle.StartDropExp, 180);
  EXPECT_EQ(battle.StartGold, 900);
  EXPECT_EQ(battle.StartDropGold, 200);
  EXPECT_EQ(battle.StartEnemies.size(), 1u);
}

TEST_F(FightSetUpTest, SanitizesSavedFight) {
  // The id 77 stands for an entry that the tables don't have, as a save may contain after they
  // change.
  fight.ChrList[0].Skills.push_back(77);
  fight.ChrList[0].Props.MaxHp = 1e9f;
  // A hero without a valid gun can't fight, so the whole hero is removed and not just the gun.
  fight.ChrList[1].GunId = 77;
  fight.MissionWords.push_back(77);
  fight.Runtime.RuntimeChr[0] = {.ChrId = 601, .List = {77, 2111}, .Exp = -5, .CurHp = 1 << 30};
  statistics.enemies = {{.Id = 101, .Count = 1 << 30}, {.Id = 77, .Count = 1}};
  const MissionParam& battle = setUp();
  EXPECT_EQ(battle.Heroes.size(), 1u);
  EXPECT_EQ(battle.Heroes[0].Skills, (Ids{1, 2}));
  EXPECT_LT(battle.Heroes[0].Props.MaxHp, 100);
  // This list isn't checked against the small Skill table above: 2111 is missing there and still
  // stays.
  EXPECT_EQ(fight.Runtime.RuntimeChr[0].List, Ids{2111});
  EXPECT_EQ(fight.Runtime.RuntimeChr[0].Exp, 0);
  EXPECT_LT(fight.Runtime.RuntimeChr[0].CurHp, 100);
  ASSERT_EQ(statistics.enemies.size(), 1u);
  EXPECT_LE(statistics.enemies[0].Count, 1000);

  // Ids 4 and 0 are no valid kinds, and values of 0 or below earn nothing, so these entries go.
  // 99999 is cut to 5, and the order of the rest is kept.
  const auto choices = fromJson<std::vector<EarnedSkillChoice>>(
      R"([{"id":4,"v":1},{"id":2,"v":3},{"id":0,"v":1},{"id":3,"v":0},{"id":1,"v":99999},{"id":1,"v":-2}])");
  fight.Runtime.Choices = choices;
  fight.FirstFullCt = 1 << 30;
  ASSERT_TRUE(SanitizeFight(fight, statistics));
  EXPECT_EQ(toJson(fight.Runtime.Choices), R"([{"id":2,"v":3},{"id":1,"v":5}])") << "invalid choices must be removed";
  EXPECT_EQ(fight.FirstFullCt, 5);

  // Hero 602 was removed above because of his gun, so selecting him leaves nobody to play.
  fight.PlayerProps.UseChrId = 602;
  EXPECT_FALSE(SanitizeFight(fight, statistics)) << "the selected hero is missing";
}

} // namespace
