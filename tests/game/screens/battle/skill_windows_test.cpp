// Tests of the choice of skills: skill trees, cards and rerolls.
#include "game/screens/battle/ui_skill_select.h"
#include "game/screens/battle/ui_skill_select_first.h"
#include "game/screens/battle/ui_skill_select_full_mode.h"
#include "game/screens/battle/ui_skill_tree_label.h"
#include "tests/game/screens/battle/battle_screen_fixture.h"

using namespace engine;

namespace {

// The tests use a skill class with two branches: skill 1, then 2 or 3, then 4.
struct SkillWindows : BattleScreenFixture {
  SkillWindows() {
    setTable("SkillClass", "id class_name type\n7 火 Range\n");
    // `Index` is a skill's column in the tree. `Branch` picks the row: 1 is the top, 2 the bottom
    // and 0 the centre, which both branches share.
    setTable("SkillSelect", "id name icon desc Rarity Class Index Branch\n"
                            "1 火种 g-dynamite 甲 1 7 0 0\n"
                            "2 火苗 g-dynamite 乙 2 7 1 1\n"
                            "3 火星 g-dynamite 丙 2 7 1 2\n"
                            "4 大火 g-dynamite 丁 3 7 2 0\n");
    // These are the totals in the reroll texts, such as the second number of 1/2. The numbers left
    // are passed to `Show`.
    fight->FreeReroll = fight->AdReroll = 2;
  }
  // Returns the cards from left to right. Taking them again after a reroll is necessary, since a
  // new window has new cards.
  static std::vector<Node> cards(Node window) {
    std::vector<Node> cards;
    for (Node card = window.find("Grid").firstChild(); card; card = card.next()) cards.push_back(card);
    return cards;
  }
  // Returns a skill's icon in one row of a skill tree. Unused cells contain empty nodes, so an index means the same
  // column in each row.
  static Node skillIcon(Node tree, const char* row, int index) { return tree.find(row).child(index); }
  // Marks are part of the icon and are switched on and off, so a missing mark is an inactive node.
  static bool hasMark(Node icon, const char* mark) { return icon.find(mark).active(); }
};

TEST_F(SkillWindows, TreeMarksLearnedAndExcludedSkills) {
  // Skills 1 and 3 are learned.
  const Node card =
      UISkillTreeLabel::Create(G::UIManager->GetLayerRect(UILayer::view), {1, 3}, 7, 1, false)->root->node;
  const Node tree = card.find("SkillTree");
  EXPECT_EQ(textAt(card, "name"), "火");
  const Node first = skillIcon(tree, "Center", 0), upper = skillIcon(tree, "Top", 1),
             lower = skillIcon(tree, "Bottom", 1);
  EXPECT_FALSE(hasMark(first, "Mask"));
  // Skill 2 is the alternative to the learned skill 3, so it is excluded. Skill 4 below is masked
  // because it isn't learned yet.
  EXPECT_TRUE(hasMark(upper, "Ban") && hasMark(upper, "Mask"));
  EXPECT_FALSE(hasMark(lower, "Ban") || hasMark(lower, "Mask"));
  EXPECT_TRUE(hasMark(skillIcon(tree, "Center", 2), "Mask"));
  EXPECT_EQ(tree.find("LineRoot").childCount(), 1 + 4)
      << "the template line, two lines of the fork and two of the join";
  // Positions are valid only after the layout has run.
  runDisplayFrames(2);
  EXPECT_GT(upper.worldPosition().x, first.worldPosition().x);
  EXPECT_FLOAT_EQ(upper.worldPosition().x, lower.worldPosition().x);
  // Child 0 is the template, so child 1 is the line from skill 1 to skill 2. Its width is its
  // length, as the line is a rotated rectangle.
  const Node line = tree.find("LineRoot").child(1);
  EXPECT_NEAR(line.width(), glm::distance(vec2(first.worldPosition()), vec2(upper.worldPosition())), 1);
}

TEST_F(SkillWindows, CardCanBeChosenOnceAfterFlipping) {
  const Task<int> chosen = UISkillSelect::Show(scene, {1, 2, 4}, kHero, 2, 2);
  const Node window = top(UILayer::viewTop);
  runDisplayFrames(2);
  EXPECT_FALSE(tap(cards(window)[2], "Root/Top/BtnOk")) << "a card that is still face down ignores taps";
  pass(1.2f);
  const Node card = cards(window)[1];
  EXPECT_EQ(textAt(card, "Root/Top/Name"), "火苗");
  EXPECT_TRUE(hasMark(skillIcon(card.find("Root/SkillTree"), "Top", 1), "Select"));
  // The card and the reroll are tapped in the same frames. The result must be skill 2 and not a
  // reroll, and the window must close once.
  tapBoth(card.find("Root/Top/BtnOk"), window.find("BtnFree"));
  ASSERT_TRUE(chosen.done());
  EXPECT_EQ(*chosen.value(), 2);
  EXPECT_EQ(windowCount(UILayer::viewTop), 0);
}

TEST_F(SkillWindows, RerollIsFreeFirstThenNeedsAds) {
  Task<int> chosen = UISkillSelect::Show(scene, {1}, kHero, 2, 2);
  pass(0.2f);
  EXPECT_FALSE(top(UILayer::viewTop).find("BtnFree").active()) << "the reroll button appears after the cards";
  pass(0.5f);
  EXPECT_EQ(textAt(top(UILayer::viewTop), "BtnFree/Text"), "免费重选（剩2/2）");
  EXPECT_TRUE(tap(top(UILayer::viewTop), "BtnFree"));
  EXPECT_EQ(*chosen.value(), kFreeReselect);

  // No free rerolls are left and one of the two with ads, so the other button appears.
  chosen = UISkillSelect::Show(scene, {1}, kHero, 0, 1);
  pass(0.7f);
  const Node window = top(UILayer::viewTop);
  EXPECT_EQ(textAt(window, "BtnReselect/Text"), "重选（剩1/2）");
  EXPECT_TRUE(tap(window, "BtnReselect"));
  watchAd(false);
  EXPECT_FALSE(chosen.done()) << "a skipped ad gives no reroll";
  EXPECT_TRUE(tap(window, "BtnReselect"));
  watchAd(true);
  EXPECT_EQ(*chosen.value(), kAdReselect);

  chosen = UISkillSelect::Show(scene, {1}, kHero, 0, 0);
  pass(0.7f);
  // The result is ignored because the button may be hidden. What counts is that no dialog opens
  // within the 0.4 seconds that an ad's dialog needs.
  tap(top(UILayer::viewTop), "BtnReselect");
  pass(0.4f);
  EXPECT_EQ(windowCount(UILayer::tips), 0) << "no ad is offered without rerolls left";
}

TEST_F(SkillWindows, SkillSeriesNeedsAnAdBeforeBattle) {
  const Task<UISkillSelectFirstData> chosen = UISkillSelectFirst::Show(scene, kHero, {1, 2}, {1, 2, 4}, 0);
  pass(1);
  // Two cards for the single skills 1 and 2 come first, so the series is at index 2. `at` throws
  // if that card is missing.
  const Node window = top(UILayer::viewTop), series = cards(window).at(2);
  EXPECT_FALSE(window.find("Bottom/BtnReselect").active());
  EXPECT_EQ(textAt(series, "Root/Top/Name"), "大火") << "the rarest skill represents the series";
  EXPECT_FALSE(series.find("Root/Top/BtnOk").active());
  EXPECT_TRUE(tap(series, "Root/Top/UIBtnAd"));
  watchAd(true);
  ASSERT_TRUE(chosen.done());
  // `Ret` is the index of the chosen card, and the list contains the whole series, not just the
  // skill on the card.
  EXPECT_EQ(chosen.value()->Ret, 2);
  EXPECT_EQ(chosen.value()->SelectList, (std::vector{1, 2, 4}));

  // The empty list stands for a series with no skills to offer, so the two single skills remain.
  UISkillSelectFirst::Show(scene, kHero, {1, 2}, {}, 2);
  EXPECT_EQ(cards(top(UILayer::viewTop)).size(), 2u) << "no card for an empty series";
}

TEST_F(SkillWindows, FullModeReturnsTheChosenSeries) {
  const Task<FullModeResult> chosen = UISkillSelectFullMode::Show(scene, {{1, 2, 4}, {1, 3, 4}}, kHero, 1, 1);
  pass(1);
  // The second series takes the lower branch, so skill 3 is selected in the tree and skill 2 is
  // not.
  const Node card = cards(top(UILayer::viewTop))[1];
  EXPECT_TRUE(hasMark(skillIcon(card.find("Root/SkillTree"), "Bottom", 1), "Select"));
  EXPECT_FALSE(hasMark(skillIcon(card.find("Root/SkillTree"), "Top", 1), "Select"));
  EXPECT_TRUE(tap(card, "Root/Top/BtnOk"));
  EXPECT_EQ(chosen.value()->SkillList, (std::vector{1, 3, 4}));
}

// The battle can end while the window is open. Then the window closes without a choice.
TEST_F(SkillWindows, ClosingTheWindowCancelsTheChoice) {
  const Task<int> chosen = UISkillSelect::Show(scene, {1, 2}, kHero, 2, 2);
  pass(0.3f);
  // Closes the window from outside, without a tap on a card.
  G::UIManager->CloseAbove(UILayer::main);
  pass(0.5f);
  // An abandoned task will get no value, so whoever waits for the choice can stop.
  EXPECT_TRUE(chosen.abandoned());
}

} // namespace
