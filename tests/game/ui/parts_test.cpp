// Tests of texts in all languages, numbers, colours, scrolling, touch events and animations. Also checks each window's
// template.
#include "engine/base/codecs.h"
#include "game/shell/x_game_setting.h"
#include "game/ui/formats/arabic_helper.h"
#include "game/ui/formats/collection_utility.h"
#include "game/ui/formats/ui_color_helper.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/list_fill.h"
#include "game/ui/model/ui_image.h"
#include "game/ui/model/ui_scroll_rect.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/model/ui_touch_manager.h"
#include "game/ui/motion/icon_hint_ani.h"
#include "game/ui/motion/tween_helper.h"
#include "game/ui/motion/ui_ani_helper.h"
#include "game/ui/widgets/ui_btn_switch.h"
#include "game/ui/widgets/ui_tab_bottom.h"
#include "tests/game/ui/ui_fixture.h"

using namespace engine;

namespace {

struct UiParts : UiFixture {
  Node view = G::UIManager->GetLayerRect(UILayer::view);
  // Every call defines the same template name again, so the node is cloned right away. One frame
  // runs before it is returned, which gives the layout a chance to settle. Nodes from earlier
  // calls stay in the view until they are destroyed.
  Node openTemplate(const char* xml) {
    Templates::define("Test/Part", xml);
    const Node node = cloneTemplate("Test/Part", view);
    runFrames(1);
    return node;
  }
};

// ---- all windows

TEST_F(UiParts, EveryWindowBindsItsTemplate) {
  // Each window is put together by hand and not opened through UIManager. The object is made, its
  // template cloned, and root set before Bind looks for its parts there.
  for (const UIWindowClass& window : UIWindowClass::All()) {
    if (window.path.starts_with("Test/")) continue;
    // The count is compared with its value from before this window, so that faults of one window
    // aren't reported for the next.
    const int before = Templates::errorCount();
    errors.clear();
    const auto object = window.make();
    const Node node = cloneTemplate(window.path, view);
    ASSERT_TRUE(node) << window.name << " has no template " << window.path;
    object->root = node.getOrAdd<UIElement>();
    EXPECT_NO_THROW(object->Bind()) << window.name;
    runFrames(1); // finds faults that show only when the window is drawn
    EXPECT_EQ(Templates::errorCount(), before) << window.name;
    for (const std::string& line : errors) ADD_FAILURE() << window.name << ": " << line;
    node.destroy();
    runFrames(1);
  }
}

// ---- texts

TEST_F(UiParts, TextsFollowTheReadingDirection) {
  // Returns the text that the label holds after one frame, followed by l or r for its alignment.
  // Any alignment other than left is reported as r.
  const auto drawnText = [&](const char* languageId, const std::string& text, float width) {
    setLanguage(languageId);
    const Node node = openTemplate(R"(<text w="400" h="200" align="l" size="30"/>)");
    node.setSize({width, 200});
    const Ref<UIText> label = node.get<UIText>();
    label->setText(text);
    // Wrapping depends on the width set above, so the text is read only after a frame.
    runFrames(1);
    const std::string drawn = label->text() + (label->align() == Align::Left ? " l" : " r");
    node.destroy();
    return drawn;
  };
  // The text holds a backslash and an n, which the label turns into a real line break.
  EXPECT_EQ(drawnText("en_US", "A\\nB", 400), "A\nB l");
  EXPECT_EQ(drawnText("en_US", "سلام", 400), "سلام l");
  const std::string wide = drawnText("ar_AE", "سلام بيت", 400), narrow = drawnText("ar_AE", "سلام بيت", 70);
  EXPECT_EQ(wide.find('\n'), std::string::npos);
  EXPECT_TRUE(wide.ends_with(" r"));
  EXPECT_NE(narrow.find('\n'), std::string::npos) << "lines are wrapped before they are reordered";
  // In wide the first word is drawn last, so it starts after the space. substr counts bytes, and 4
  // of them cover one joined letter and the start of the next, enough to find the word in narrow.
  // If it is missing, find returns npos and the check fails too.
  EXPECT_LT(narrow.find(wide.substr(wide.find(' ') + 1, 4)), narrow.find('\n'))
      << "the first word is on the first line";
  EXPECT_EQ(drawnText("ar_AE", "سلام\\n(3/20)", 400).find("(3/20)") != std::string::npos, true);
  // This label has no size in its template, so its height follows the text.
  const Ref<UIText> fitted = openTemplate(R"(<text size="30"/>)").get<UIText>();
  fitted->setText("سلام\\nبيت");
  runFrames(2);
  EXPECT_FLOAT_EQ(fitted->node.height(), fitted->layout().inkHeight);
  EXPECT_EQ(fitted->layout().lines.size(), 2u);
}

TEST_F(UiParts, PlainLabelsAreShapedForArabic) {
  setLanguage("ar_AE");
  const Node node = openTemplate(R"(<text w="400" h="200" size="30"/>)");
  node.get<Label>()->setText("سلام");
  runFrames(1);
  const std::string shaped = ArabicHelper::Convert("سلام");
  // The whole text is one line here, so Reverse gets its full length in UTF-16 units.
  EXPECT_EQ(node.get<Label>()->text(), ArabicHelper::Reverse(shaped, {static_cast<int>(toUtf16(shaped).size())}));
  // The node answers to both types, and a text set through UIText is read back through Label.
  node.get<UIText>()->setText("A");
  EXPECT_EQ(node.get<Label>()->text(), "A");
}

TEST_F(UiParts, CjkTextsKeepTheirFirstFittingSize) {
  const Ref<UIText> label = openTemplate(R"(<text w="300" h="120" best="24 60" size="30"/>)").get<UIText>();
  const auto sizeOf = [&](std::string_view text) {
    label->setText(text);
    runFrames(1);
    return label->layout().size;
  };
  // At size 60 a line of 300 holds 5 characters, so 12 of them need three lines and about 180,
  // more than the height of 120. The size must therefore come out below the upper limit.
  const float size = sizeOf("一二三四五六七八九十一二");
  EXPECT_GT(size, 24);
  EXPECT_LT(size, 60);
  // A single character would fit at a larger size, but the size found first stays the upper limit.
  // A longer text can go below it, and the next short text returns to it.
  EXPECT_EQ(sizeOf("一"), size);
  EXPECT_LT(sizeOf("一二三四五六七八九十一二三四五六七八九十一二三四五"), size);
  EXPECT_EQ(sizeOf("二"), size);
}

TEST(UIHelper, ShortensLargeNumbers) {
  // The language is a static setting that another test may have changed, and units and separators
  // depend on it.
  XGameSetting::LanguageBranch = "en_US";
  const std::pair<float, const char*> counts[] = {
      {0, "0"},        {9999, "9999"},        {10000, "10K"},     {10500, "10.5K"}, {12345, "12.35K"},
      {99999, "100K"}, {150000, "150K"},      {1234567, "1.23M"}, {1e6f, "1M"},     {2e9f, "2B"},
      {1e12f, "1T"},   {1.234e14f, "123.4T"}, {-50, "-50"},       {12.7f, "12"}};
  // Numbers below 10000 aren't shortened and only lose their fraction. The unit is chosen before
  // rounding, so 99999 is 99.999K and becomes 100K. At most four digits are shown.
  for (const auto& [number, text] : counts) EXPECT_EQ(UIHelper::doTransNumTo_K_M(number), text);
  // Halves go to the even neighbour: 12.5 becomes 12 and 37.5 becomes 38.
  EXPECT_EQ(UIHelper::toPercent(0.125f), "12%");
  EXPECT_EQ(UIHelper::toPercent(0.375f), "38%");
  EXPECT_EQ(UIHelper::toPercent(0, true), "+0%");
  EXPECT_EQ(UIHelper::toPercent(-0.25f, true), "-25%");
  EXPECT_EQ(UIHelper::formatFloat(1.30f) + " " + UIHelper::formatFloat(10) + " " + UIHelper::formatFloat(0.05f),
            "1.3 10 0.05");
  // 125 seconds are 2 * 60 + 5, and a negative time is shown as zero.
  EXPECT_EQ(UIHelper::formatTime(125) + " " + UIHelper::formatTime(-3), "02:05 00:00");
}

TEST(UIHelper, FormatsNumbersForEachLanguage) {
  constexpr struct {
    // The string joins three counts, a float and a signed percentage. Chinese, Japanese and Korean
    // use units of 10000 and 100 million, so 123456789 becomes 1.23 of the larger one. Turkish
    // puts the percent sign between the plus and the digits.
    const char *language, *numbers;
  } cases[] = {{"en_US", "9999 12.35K 123.5M 1.5 +25%"}, {"de_DE", "9999 12,35K 123,5M 1,5 +25%"},
               {"tr_TR", "9999 12,35K 123,5M 1,5 +%25"}, {"ar_AE", "9999 12.35K 123.5M 1.5 +25%"},
               {"zh_CN", "9999 1.23万 1.23亿 1.5 +25%"}, {"zh_TW", "9999 1.23萬 1.23億 1.5 +25%"},
               {"ja_JP", "9999 1.23万 1.23億 1.5 +25%"}, {"ko_KR", "9999 1.23만 1.23억 1.5 +25%"}};
  for (const auto& [language, numbers] : cases) {
    XGameSetting::LanguageBranch = language;
    std::string text;
    for (const int count : {9999, 12345, 123'456'789}) text += UIHelper::doTransNumTo_K_M(count) + " ";
    EXPECT_EQ(text + UIHelper::formatFloat(1.5f) + " " + UIHelper::toPercent(0.25f, true), numbers) << language;
  }
  // Puts the static language back for the tests that follow.
  XGameSetting::LanguageBranch = "en_US";
}

TEST_F(UiParts, UnknownUnlocksAndRaritiesHaveFallbacks) {
  EXPECT_EQ(UIHelper::GetItemUnlockDesc(987654).text, "???");
  EXPECT_TRUE(UIHelper::GetItemUnlockDesc(103).known);
  EXPECT_TRUE(UIHelper::GetGunHeroUnlockDesc(987654, true).isShop);
  EXPECT_EQ(UIColorHelper::GetRarityColor(9), "#FFFFFF");
  EXPECT_EQ(UIColorHelper::GetRarityName(7), "普通");
}

TEST(CollectionUtility, ComparesAndFiltersCollections) {
  std::set<int> added, removed{7};
  // The first list is the new state. 1 is found only there and counts as added, while 3 is found
  // only in the second and counts as removed. The sets aren't cleared first, so the 7 stays.
  CollectionUtility::Different<int>({1, 2}, {2, 3}, added, removed);
  EXPECT_EQ(added, std::set<int>{1});
  EXPECT_EQ(removed, (std::set<int>{3, 7}));
  std::vector<int> list{1, 2, 2, 3};
  EXPECT_EQ(CollectionUtility::Without(list, {2}), (std::vector<int>{1, 3}));
  // Remove takes out one element for each given value, so one of the two 2s stays, while Without
  // dropped both. The absent 5 is ignored.
  CollectionUtility::Remove(list, {2, 5});
  EXPECT_EQ(list, (std::vector<int>{1, 2, 3}));
  const std::vector<int> reordered{3, 1, 2}, none;
  // The hash ignores the order of the elements, but ArrayEqual doesn't. ArrayEqual also tells a
  // null list from an empty one.
  EXPECT_EQ(CollectionUtility::ArrayHash(list), CollectionUtility::ArrayHash(reordered));
  EXPECT_FALSE(CollectionUtility::ArrayEqual(&list, &reordered));
  EXPECT_FALSE(CollectionUtility::ArrayEqual<int>(nullptr, &none));
  EXPECT_TRUE(CollectionUtility::ArrayEqual<int>(nullptr, nullptr) && CollectionUtility::NullOrEmpty(&none));
  EXPECT_EQ(CollectionUtility::Resize(list, 4), (std::vector<int>{1, 2, 3, 0}));
}

// ---- controls

TEST_F(UiParts, HiddenPartsIgnoreInput) {
  const Node node = openTemplate(R"(<button w="200" h="100" opacity="0"/>)");
  UIUtility::SetActiveByGroup(node, false); // the opacity is 0 already, but the button must also stop taking input
  EXPECT_FALSE(node.takesInput());
  UIUtility::SetActiveByGroup(node, true);
  EXPECT_TRUE(node.takesInput() && node.opacity() == 1);
  node.setOpacity(0.5f);
  UIUtility::SetActiveByGroup(node, true);
  EXPECT_EQ(node.opacity(), 0.5f) << "a running fade is left alone";
}

TEST_F(UiParts, TabCaptionColorFollowsItsState) {
  Templates::define("Test/Window", R"(<box at="fill"><box name="Tab" use="UI/Parts/Tab"/></box>)");
  struct Window : UIObject {
    std::shared_ptr<UITabBottom> tab;
    void Bind() override { tab = bindWidget<UITabBottom>("Tab"); }
  };
  windowTemplate<Window> = "Test/Window";
  const auto tab = G::UIManager->ShowWindow<Window>(UILayer::view)->tab;
  const Ref<UIText> caption = tab->root->node.find<UIText>("txt");
  // The color depends on both flags, so both are set before it is read.
  tab->SetIsOn(true);
  tab->SetLock(false);
  EXPECT_EQ(caption->color, UIColorHelper::ColorByName("night"));
  tab->SetLock(true);
  tab->SetIsOn(false);
  EXPECT_EQ(caption->color, UIColorHelper::ColorByName("quiet"));
}

TEST_F(UiParts, SpritesAreLookedUpPerAtlas) {
  const Ref<UIImage> image = openTemplate(R"(<image w="100" h="100"/>)").get<UIImage>();
  image->SetSprite("ui-close", EAtlas::Icon);
  const Picture* icon = image->picture;
  ASSERT_TRUE(icon);
  image->SetSprite("ui-night-pattern", EAtlas::Public);
  EXPECT_NE(image->picture->atlas, icon->atlas);
  // An empty name hides the image through its opacity.
  image->SetSprite("");
  EXPECT_EQ(image->node.opacity(), 0);
}

TEST_F(UiParts, QuickSwipeTurnsOnePage) {
  const Node list = openTemplate(R"(
    <scroll dir="h" w="1000" h="400" selectEnable="yes">
      <box w="1000" h="400"/><box w="1000" h="400"/><box w="1000" h="400"/>
    </scroll>)");
  const Ref<UIScrollRect> pages = list.get<UIScrollRect>();
  const auto swipe = [&](float distance, float seconds) {
    // A negative distance drags to the left, which brings in the next page. The list then gets
    // half a second to settle before the index is read.
    player::drag({540, 1080}, {540 + distance, 1080}, seconds);
    pass(0.5f);
    return pages->SelectIndex();
  };
  EXPECT_EQ(swipe(-100, 0.1f), 1);
  // The position runs from 0 to 1 over the three pages, so the middle page is at 1 / 2.
  EXPECT_NEAR(pages->position().x, 0.5f, 0.01f);
  EXPECT_EQ(swipe(-100, 0.1f), 2);
  EXPECT_EQ(swipe(-100, 0.1f), 2) << "the last page stays selected";
  EXPECT_EQ(swipe(100, 0.6f), 2) << "a slow drag returns to the nearest page";
  // 700 is more than half the page width of 1000, so the previous page is now the nearest.
  EXPECT_EQ(swipe(700, 0.6f), 1);
  EXPECT_EQ(swipe(100, 0.1f), 0);
  // The finger moves 200 upwards and only 10 sideways.
  player::drag({540, 1080}, {530, 1280}, 0.1f);
  pass(0.5f);
  EXPECT_EQ(pages->SelectIndex(), 0) << "a swipe upwards turns no page";
  // Both fingers go through each phase in the same frame. If each of them turned a page, the index
  // would be 2.
  for (const auto& [phase, x] :
       {std::pair(TouchPhase::Began, 540), {TouchPhase::Moved, 440}, {TouchPhase::Ended, 440}}) {
    for (const int finger : {1, 2}) input().touch(finger, phase, {x, 1080});
    runFrames(1);
  }
  EXPECT_EQ(pages->SelectIndex(), 1) << "two fingers turn one page";
  // An index past the end is limited to the last page.
  pages->SetSelectIndex(7);
  EXPECT_EQ(pages->SelectIndex(), 2);
}

// Writes each drag event as a letter for its kind and a digit for its direction, so that a test
// can compare the whole sequence with one string.
struct DragEventLog : EventReceiver {
  std::string events;
  DragEventLog() {
    GameEventCenter::Add(GameEvent::Touch_StartDrag, this, &DragEventLog::Start);
    GameEventCenter::Add(GameEvent::Touch_EndDrag, this, &DragEventLog::End);
    GameEventCenter::Add(GameEvent::Touch_EndDragFast, this, &DragEventLog::Fast);
  }
  // A direction fits into one character only while its value is between 0 and 9.
  void add(char letter, UITouchMoveDir dir) { (events += letter) += static_cast<char>('0' + static_cast<int>(dir)); }
  void Start(UITouchMoveDir dir) { add('s', dir); }
  void End(UITouchMoveDir dir) { add('e', dir); }
  void Fast(UITouchMoveDir dir) { add('f', dir); }
};

TEST_F(UiParts, DragEventsReportTheirDirection) {
  // Right is 2, left is 1, up is 3, and 0 means no movement. A quick sideways drag ends with f in
  // place of e. The upward drag reports its end but no start.
  const struct {
    vec2 distance;
    float seconds;
    const char* events;
  } cases[] = {{{0, 0}, 0.05f, "e0"}, {{90, 0}, 0.2f, "s2f2"}, {{-90, 0}, 0.2f, "s1f1"}, {{0, 90}, 0.2f, "e3"}};
  for (const auto& c : cases) {
    DragEventLog touches;
    player::drag({500, 500}, vec2(500, 500) + c.distance, c.seconds);
    runFrames(3);
    EXPECT_EQ(touches.events, c.events);
  }
}

// ---- animations

TEST_F(UiParts, CharacterListScrollsEndlessly) {
  const Node crowd = openTemplate(R"(<node script="UICharacterList" Count="3"/>)");
  const auto expectPositions = [&](float first, float second, float third) {
    // This ASSERT leaves only the lambda, but it keeps missing children from being read.
    ASSERT_EQ(crowd.childCount(), 3);
    EXPECT_NEAR(crowd.child(0).localPosition().x, first, 0.05f);
    EXPECT_NEAR(crowd.child(1).localPosition().x, second, 0.05f);
    EXPECT_NEAR(crowd.child(2).localPosition().x, third, 0.05f);
  };
  expectPositions(0, 1.2f, -1.2f);
  // Each character moves by -1 per second. The third would be at -1.2 - 3 = -4.2, and shifting it
  // by the length of the row, 3 * 1.2 = 3.6, puts it at -0.6.
  pass(3);
  expectPositions(-3, -1.8f, -0.6f); // one character has left the screen and was moved behind the others
}

TEST_F(UiParts, PanelsOpenWhileGameTimeIsStopped) {
  const Node panel = openTemplate(R"(<image w="200" h="200"/>)");
  Loop::setTimeScale(0);
  const Task<> open = UIAniHelper::DoScaleOpenRect(panel);
  // The scale is 0 as soon as the call returns, so no frame shows the panel at full size before it
  // opens.
  EXPECT_EQ(panel.localScale().x, 0);
  pass(0.12f);
  // The panel first grows to about 1.05 and then settles at exactly 1. With the time scale at 0 it
  // can move only if the animation doesn't follow game time.
  EXPECT_NEAR(panel.localScale().x, 1.05f, 0.04f);
  EXPECT_FALSE(open.done());
  pass(0.15f);
  EXPECT_EQ(panel.localScale().x, 1);
  EXPECT_TRUE(open.done());
}

struct Item : UIObject {
  void Bind() override {}
};
// Call this before an Item is shown, as it registers the template of that class.
void defineItem() {
  Templates::define("Test/Item", R"(<box w="10" h="10"/>)");
  windowTemplate<Item> = "Test/Item";
}

TEST_F(UiParts, ClosingAListStopsItsFill) {
  defineItem();
  int madeCount = 0;
  const Node node = openTemplate(R"(<row w="900" h="100"/>)");
  const Ref<UIElement> grid = node.getOrAdd<UIElement>();
  // The captures belong to the lambda and not to the running coroutine, so fill must exist for as
  // long as its tasks run. The wait returns true if the filling has to stop.
  const auto fill = [&](CancelToken token) -> Task<> {
    // madeCount rises only after a completed wait, so an entry that is cut off midway isn't
    // counted.
    for (int i = 0; i < 5; ++i, ++madeCount)
      if (co_await UIAniHelper::WaitListItemAni(G::UIManager->ShowWidget<Item>(node), grid, EAniList::Scale, 20, token))
        co_return;
  };
  const CancelToken firstToken;
  const Task<> first = fill(firstToken);
  runFrames(3);
  firstToken.cancel();
  // cancel() ends the waiting task at once, without a frame in between.
  EXPECT_TRUE(first.done());
  // Nobody cancels this token, so the task itself has to notice that its list is gone.
  const Task<> second = fill(CancelToken::never());
  runFrames(3);
  node.destroy();
  pass(0.3f);
  EXPECT_TRUE(second.done());
  EXPECT_LT(madeCount, 5);
}

TEST_F(UiParts, RefillingAListCancelsThePreviousFill) {
  defineItem();
  const Node node = openTemplate(R"(<grid w="300" cell="100"/>)");
  const auto make = [&](int) { return G::UIManager->ShowWidget<Item>(node); };
  ListFill list;
  // Round brackets make 30 elements. Braces would make a single element with the value 30.
  const Task<bool> first = list.Fill(node.getOrAdd<UIElement>(), std::vector<int>(30), make);
  runFrames(3);
  EXPECT_GT(node.childCount(), 0);
  EXPECT_LT(node.childCount(), 10);
  // Three cells of 100 fit into 300, so 30 entries need 10 rows of 100, although fewer than 10
  // entries exist yet.
  EXPECT_EQ(node.height(), 1000) << "the grid reserves room for pending entries";
  // The new fill ends the first one, whose result becomes false, and its entries are removed. Two
  // entries fit into one row, so the height shrinks to 100.
  const Task<bool> second = list.Fill(node.getOrAdd<UIElement>(), std::vector<int>(2), make);
  pass(0.2f);
  ASSERT_TRUE(first.done() && second.done());
  EXPECT_FALSE(*first.value());
  EXPECT_TRUE(*second.value());
  EXPECT_EQ(node.childCount(), 2);
  EXPECT_EQ(list.Entries().size(), 2u);
  EXPECT_EQ(node.height(), 100);
}

TEST_F(UiParts, IconHintRepeatsUntilDisabled) {
  const Ref<IconHintAni> hint =
      openTemplate(R"(<image w="100" h="100" script="IconHintAni" delayTime="1"/>)").get<IconHintAni>();
  hint->EnableHint(true);
  hint->EnableHint(true);
  const auto turnsSoon = [&] {
    bool turned = false;
    // The angle is read after every frame, because a swinging icon also passes through 0 and a
    // single look could miss the movement.
    for (int i = 0; i < 20; ++i) runFrames(1), turned |= hint->node.localAngles().z != 0;
    return turned;
  };
  // The delay isn't over in these first 20 frames. After another 0.66 seconds the icon turns.
  EXPECT_FALSE(turnsSoon());
  pass(0.66f);
  EXPECT_TRUE(turnsSoon());
  pass(0.55f);
  // Disabling resets scale and angle at once, even in the middle of an animation and without
  // another frame.
  hint->EnableHint(false);
  EXPECT_EQ(hint->node.localScale(), vec3(1));
  EXPECT_EQ(hint->node.localAngles().z, 0);
}

} // namespace
