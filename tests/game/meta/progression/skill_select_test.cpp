/*
 * Runs the random skill selection against a small table of its own, so that each offer can be
 * worked out by hand. The fixture loads the table, and learn sets which skills the character has;
 * the tests then draw offers from that state. Since the draws are random, the tests mostly ask for
 * more skills than exist and then sort or count the result.
 */
#include "game/meta/progression/skill_select_helper.h"
#include "game/shell/x_resource.h"

#include <gmock/gmock.h>

#include <algorithm>

using testing::ElementsAre;
using testing::IsEmpty;
using Ids = std::vector<int>;

namespace {

// Class 7 has two branches. Class 8 has a rare skill, and one that needs skill 71 or 99. Class 9 has an area skill and
// a summon. Skills 101 and 102 only fill offers that would be too short. 105 is a shard of skill 82.
constexpr const char* kTable = "id	Rarity	Class	Index	Branch	IsDebris	DebrisSkillId	"
                               "NeedPrev	IsSummon	IsRange	IsFull\n"
                               "71	1	7	0	0						\n"
                               "72	1	7	1	1						\n"
                               "73	3	7	1	2						\n"
                               "81	2	8	0	0						\n"
                               "82	1	8	0	0			71,99			\n"
                               "91	1	9	0	0					true	\n"
                               "92	1	9	0	0				true		\n"
                               "101	1	0	0	0						true\n"
                               "102	1	0	0	0						true\n"
                               "105	1	0	0	0	true	82				\n";

struct SkillSelect : testing::Test {
  std::vector<const SkillSelectDeploy*> allowedSkills;
  FightRuntime runtime;
  SkillOffer offer{allowedSkills, runtime, 601};
  engine::Random random{5};

  SkillSelect() {
    // The text must be in place before the cache is cleared and the rows are read. It starts with
    // a UTF-8 byte order mark, so reading such a table is covered too.
    XResource::ZipTextCache["Tables_SkillSelect.tab"] = std::string("\xEF\xBB\xBF") + kTable;
    TableDatabase::ClearCache();
    allowedSkills = SkillSelectDeploy::GetDeployList(false);
  }
  void learn(Ids skills) { runtime.RuntimeChr = {{.ChrId = 601, .List = std::move(skills)}}; }
  Ids drawOffer(int count, int level, bool withShards = true) {
    return SkillSelectHelper::RandomSkill(random, offer, count, level, !withShards);
  }
  Ids offeredWithoutFillers(int level) {
    Ids ids = drawOffer(99, level);
    std::erase_if(ids, [](int id) { return id > 100; });
    std::ranges::sort(ids);
    return ids;
  }
};

TEST_F(SkillSelect, OffersOnlyLearnableSkills) {
  // Rarity 2 (81) is offered at level 5, and rarity 3 (73) at level 10 but not at 9. Learning 71
  // removes it from the offer and opens 72, the next index of its class, and 82, which needs 71.
  const struct {
    int level;
    Ids learned, offered;
  } cases[] = {
      {-1, {}, {71, 91, 92}},           {5, {}, {71, 81, 91, 92}},
      {9, {71}, {72, 81, 82, 91, 92}},  {10, {71}, {72, 73, 81, 82, 91, 92}},
      {10, {71, 72}, {81, 82, 91, 92}}, // skill 72 excludes 73, the other branch
  };
  for (const auto& c : cases) {
    learn(c.learned);
    EXPECT_EQ(offeredWithoutFillers(c.level), c.offered) << "level " << c.level;
  }
  offer.disableRange = offer.disableSummon = true;
  EXPECT_THAT(offeredWithoutFillers(10), ElementsAre(81, 82));
  offer.ineffective = {81}; // skill 81 would have no effect under the mission's modifiers
  EXPECT_THAT(offeredWithoutFillers(10), ElementsAre(82));
}

TEST_F(SkillSelect, FillsShortOffers) {
  // Only 92 is left to learn, because 72 excludes 73, so the other two places go to two different
  // fillers.
  learn({71, 72, 81, 82, 91});
  const Ids ids = drawOffer(3, 20);
  ASSERT_EQ(ids.size(), 3u);
  EXPECT_EQ(ids[0], 92);
  EXPECT_NE(ids[1], ids[2]);
  EXPECT_THAT(drawOffer(0, 20), IsEmpty());
}

TEST_F(SkillSelect, OffersUnstartedSeriesPerBranch) {
  const auto series = [&](int maxRarity) {
    auto all = SkillSelectHelper::RandomSkillFullMode(random, offer, 99, maxRarity);
    std::ranges::sort(all);
    return all;
  };
  // A limit of 0 lets all rarities in, while 2 cuts the series of 73 down to 71 alone.
  EXPECT_THAT(series(0), ElementsAre(Ids{71, 72}, Ids{71, 73}, Ids{81, 82}, Ids{81, 82}, Ids{91, 92}, Ids{91, 92}));
  EXPECT_THAT(series(2)[0], ElementsAre(71));
  learn({72, 82});
  offer.disableRange = true;
  // Class 7 can still start its other branch. Class 9 drops out as a whole, although only 91 is an
  // area skill.
  EXPECT_THAT(series(0), ElementsAre(Ids{71, 73}));
  EXPECT_EQ(SkillSelectHelper::RandomSkillFullMode(random, offer, 0, 0).size(), 0u);
}

TEST_F(SkillSelect, ShardsTeachSkillOnce) {
  EXPECT_EQ(SkillSelectHelper::ActiveDebris(runtime, 999, 2), nullptr);
  EXPECT_EQ(SkillSelectHelper::OnLearnDebrisSkill(runtime, 105), 0);
  // The count of 2 means two learns: the first returns 0 and leaves 1, the second returns 82, and
  // after that the shard is no longer offered and teaches nothing more.
  SkillSelectHelper::ActiveDebris(runtime, 105, 2);
  const auto offered = [&](bool withShards) { return std::ranges::count(drawOffer(99, 1, withShards), 105); };
  EXPECT_EQ(offered(true), 1);
  EXPECT_EQ(offered(false), 0);
  EXPECT_EQ(SkillSelectHelper::OnLearnDebrisSkill(runtime, 105), 0);
  EXPECT_EQ(SkillSelectHelper::ActiveDebris(runtime, 105, 7)->currCount, 1) << "a known shard keeps its count";
  EXPECT_EQ(SkillSelectHelper::OnLearnDebrisSkill(runtime, 105), 82);
  EXPECT_EQ(offered(true), 0);
  EXPECT_EQ(SkillSelectHelper::OnLearnDebrisSkill(runtime, 105), 0);
  EXPECT_EQ(SkillSelectHelper::OnLearnDebrisSkill(runtime, 71), 0) << "71 is not a shard";
}

} // namespace
