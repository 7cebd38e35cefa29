/*
 * Plays the part of a user: clones small XML templates below a root that fills the canvas, sends
 * touches, keys and wheel turns, and checks the resulting clicks, rectangles and scroll positions.
 * Input takes screen coordinates, so points are converted with uiToScreen or localToScreen first.
 * Raw input is followed by a Loop::step, which lets the controls react, and a step of no time is
 * enough to bring layouts up to date. Loop, input and device are shared by the tests, so whatever
 * a test holds down or registers there must be released before it ends.
 */
#include "engine/base/log.h"
#include "engine/device/device.h"
#include "engine/draw/camera.h"
#include "engine/draw/sprite.h"
#include "engine/scene/loop.h"
#include "engine/scene/template.h"
#include "engine/scene/tree.h"
#include "engine/scene/tween.h"
#include "engine/text/label.h"
#include "engine/ui/controls.h"
#include "engine/ui/layout.h"
#include "engine/ui/overlay.h"
#include "engine/ui/player.h"
#include "engine/ui/pointers.h"

#include <gtest/gtest.h>

using namespace engine;

// Must stay outside the unnamed namespace, or it would name a different variable that is defined
// nowhere.
extern int allocations; // number of memory allocations so far

namespace {

struct UiTest : testing::Test {
  Node root = makeNode("Root", ui);
  // Taken before the test defines its templates; the destructor compares it, so faulty XML fails a
  // test whose other checks pass.
  int errors = Templates::errorCount();

  UiTest() {
    root.addRect();
    root.setAnchors({0, 0}, {1, 1});
    Loop::step(0); // sets the size of the canvas
  }
  ~UiTest() override {
    root.destroy();
    Loop::step(0);
    EXPECT_EQ(Templates::errorCount(), errors);
  }
  // Defines the template "Test" anew with each call; nodes cloned earlier stay as they are. The
  // step lays out the clone, so its rectangles can be read at once.
  Node instantiate(const std::string& xml) {
    Templates::define("Test", xml);
    const Node node = cloneTemplate("Test", root);
    Loop::step(0);
    return node;
  }
};

// Returns x, y, width and height of a node's rectangle, from the upper left corner of its parent.
vec4 rectInParent(Node node) {
  // Local positions grow upwards, the result grows downwards. For a button 120 high, centred in a
  // row 130 high, y is 65 - 0 - 60 = 5.
  const Rect rect = node.rect(), parentRect = node.parent().rect();
  const vec2 at = node.localPosition();
  return {at.x + rect.min.x - parentRect.min.x, parentRect.max.y - at.y - rect.max.y, rect.size().x, rect.size().y};
}

// The outer box takes no hits itself: taps beside the panel reach Dim, taps on its free area reach
// Bg. BtnOk shrinks to 0.9 while it is pressed, which several tests rely on.
constexpr const char* kDialog = R"(
<box at="fill">
  <image name="Dim" at="fill" hit="yes"/>
  <image name="Bg" w="860" h="620" hit="yes">
    <image name="Top" at="top" h="110"><text name="Text" at="fill"/></image>
    <button name="BtnClose" at="tr" x="-12" y="-7" w="96" h="96"/>
    <row name="Grid" at="bottom" y="36" h="130" gap="40" align="c">
      <button name="BtnOk" w="320" h="120" press="0.9"><text name="Text" at="fill"/></button>
      <button name="BtnCancel" w="320" h="120"/>
    </row>
  </image>
</box>)";

TEST_F(UiTest, CoveredButtonsIgnoreTaps) {
  const Node dialog = instantiate(kDialog);
  const Node ok = dialog.find("Bg/Grid/BtnOk");
  // The two buttons and the gap take 680 of the row's 860, which leaves 90 on each side.
  EXPECT_EQ(rectInParent(ok), vec4(90, 5, 320, 120));
  int clicks = 0;
  ok.get<Button>()->clicks.add([&] { ++clicks; });
  // The result tells whether the tap hit this node, not whether the button acted on it. Only the
  // counter shows that.
  EXPECT_TRUE(player::tap(ok));
  EXPECT_EQ(clicks, 1);
  // The origin is the centre of the canvas. 900 above it is far outside the panel, which ends at
  // 310.
  EXPECT_EQ(nodeAt(uiToScreen({0, 0})), dialog.find("Bg"));
  EXPECT_EQ(nodeAt(uiToScreen({0, 900})), dialog.find("Dim"));

  const Node cover = instantiate(R"(<box at="fill" hit="yes"/>)");
  EXPECT_FALSE(player::tap(ok));
  // The cover stays in place, but hits now pass through to what lies below.
  cover.setTakesInput(false);
  EXPECT_TRUE(player::tap(ok));
  EXPECT_EQ(clicks, 2);

  ok.get<Button>()->interactive = false; // still hit, but doesn't react
  EXPECT_TRUE(player::tap(ok));
  ok.get<Button>()->interactive = true;
  // Switching off the window also switches off the buttons inside it.
  dialog.setInteractive(false);
  EXPECT_TRUE(player::tap(ok));
  dialog.setInteractive(true);
  ok.get<Button>()->setEnabled(false);
  EXPECT_TRUE(player::tap(ok));
  EXPECT_EQ(clicks, 2);
}

TEST_F(UiTest, LowerDepthReceivesInputFirst) {
  // Without a depth the later sibling would lie on top. Depth -1 brings the earlier one to the
  // front, and depth 1 puts it behind the sibling's default again.
  const Node node = instantiate(R"(<box w="100" h="100">
      <box name="Chosen" depth="-1" at="fill" hit="yes"/><box name="Next" at="fill" hit="yes"/></box>)");
  EXPECT_EQ(nodeAt(uiToScreen({0, 0})), node.find("Chosen"));
  node.find("Chosen").setDepth(1);
  EXPECT_EQ(nodeAt(uiToScreen({0, 0})), node.find("Next"));
}

TEST_F(UiTest, ClickNeedsReleaseOnTheSameButton) {
  const Node dialog = instantiate(kDialog);
  const Node ok = dialog.find("Bg/Grid/BtnOk"), cancel = dialog.find("Bg/Grid/BtnCancel");
  std::string clicked;
  ok.get<Button>()->clicks.add([&] { clicked += "ok "; });
  cancel.get<Button>()->clicks.add([&] { clicked += "cancel "; });
  // Taken before any press, because a pressed button is scaled and would shift the points.
  const vec2 at = localToScreen(ok, {0, 0}), other = localToScreen(cancel, {0, 0});
  const auto touch = [](int64_t finger, TouchPhase what, vec2 where) { input().touch(finger, what, where); };
  const auto frame = [] { Loop::step(1 / 60.0f); };

  touch(1, TouchPhase::Began, at);
  frame();
  EXPECT_EQ(ok.localScale(), vec3(0.9f));
  // The press belongs to the first button. Releasing the finger over the second clicks neither,
  // but must restore the scale.
  touch(1, TouchPhase::Moved, other);
  frame();
  touch(1, TouchPhase::Ended, other);
  frame();
  EXPECT_EQ(ok.localScale(), vec3(1));
  touch(1, TouchPhase::Began, at);
  frame();
  touch(1, TouchPhase::Cancelled, at);
  frame();
  EXPECT_EQ(clicked, "");
  EXPECT_EQ(ok.localScale(), vec3(1));

  // Each finger keeps its own button, so the clicks come in the order of release.
  touch(1, TouchPhase::Began, at);
  touch(2, TouchPhase::Began, other);
  frame();
  touch(2, TouchPhase::Ended, other);
  frame();
  touch(1, TouchPhase::Ended, at);
  frame();
  EXPECT_EQ(clicked, "cancel ok ");

  clicked = "";
  // Half the width is 160, but only 144 at a scale of 0.9. A hit test against the shrunken button
  // would lose this click.
  const vec2 edge = localToScreen(ok, {158, 0}); // outside the button while it is pressed and thus smaller
  touch(1, TouchPhase::Began, edge);
  frame();
  touch(1, TouchPhase::Ended, edge);
  frame();
  EXPECT_EQ(clicked, "ok ");
}

TEST_F(UiTest, SimultaneousTapsClickOnce) {
  const Node dialog = instantiate(kDialog);
  const Node ok = dialog.find("Bg/Grid/BtnOk"), bg = dialog.find("Bg");
  const vec2 at = localToScreen(ok, {0, 0});
  const auto touch = [&](std::initializer_list<int64_t> fingers, TouchPhase what) {
    // The touches of all given fingers arrive before the same frame.
    for (const int64_t finger : fingers) input().touch(finger, what, at);
    Loop::step(1 / 60.0f);
  };
  int opened = 0, bought = 0;
  // Unlike add, set replaces the earlier handlers, so the second set below ends the counting of
  // opened.
  ok.get<Button>()->clicks.set([&] { ++opened; });
  touch({1, 2}, TouchPhase::Began);
  touch({1, 2}, TouchPhase::Ended);
  EXPECT_EQ(opened, 1);
  ok.get<Button>()->clicks.set([&] {
    ++bought;
    // Destroys the button while the second finger's release is still waiting in the same frame.
    // That release must not buy again.
    dialog.destroy();
  });
  bg.setLocalScale(0); // as at the start of the pop-up animation: only the dim behind it can be hit
  EXPECT_EQ(nodeAt(at), dialog.find("Dim"));

  // The button is pressed while an animation enlarges it. Releasing it must not restore the smaller scale.
  bg.setLocalScale(1);
  ok.setLocalScale(0.5f);
  touch({1}, TouchPhase::Began);
  ok.setLocalScale(1);
  // The press began at 0.5 and the animation reached 1 meanwhile. Cancelling must leave the 1
  // alone.
  touch({1}, TouchPhase::Cancelled);
  EXPECT_EQ(ok.localScale(), vec3(1));

  touch({1, 2}, TouchPhase::Began);
  touch({1, 2}, TouchPhase::Ended);
  EXPECT_EQ(bought, 1);
}

TEST_F(UiTest, HandlersMayRemoveHandlersAndCloseWindow) {
  const Node dialog = instantiate(kDialog);
  const Node ok = dialog.find("Bg/Grid/BtnOk");
  // Refers into the button, so it may be used only while the window exists.
  Handlers<>& clicks = ok.get<Button>()->clicks;
  std::string order;
  // Kept in a variable, because remove needs the same handler that was added.
  Handler<> last = [&] { order += "last "; };
  // Changes the list while it is being run. A removed handler is skipped at once, whereas an added
  // one waits for the next click; hence "new" appears only after the second tap, and just once.
  clicks.add([&] {
    order += "first ";
    clicks.remove(last);
    clicks.add([&] { order += "new "; });
  });
  // The exception must not keep the later handlers from running.
  clicks.add([] { throw std::runtime_error("a fault in a handler"); });
  clicks.add(last);
  clicks.add([&] {
    order += "close ";
    // Closing a window plays an animation and then destroys it.
    play(dialog, {{.seconds = 0.1f, .step = [=](float k) { dialog.setOpacity(1 - k); }}},
         {.done = [=] { dialog.destroy(); }});
  });
  // The throwing handler would fill the console with expected errors.
  logToConsole(false);
  EXPECT_TRUE(player::tap(ok));
  EXPECT_EQ(order, "first close ");
  EXPECT_TRUE(player::tap(ok)); // a second tap while the window fades out
  EXPECT_EQ(order, "first close first close new ");
  // Ten frames last about 0.17 seconds, longer than the fade of 0.1.
  for (int i = 0; i < 10; ++i) Loop::step(1 / 60.0f);
  logToConsole(true);
  EXPECT_FALSE(dialog || ok.get<Button>());
}

TEST_F(UiTest, ContainersPlaceActiveChildren) {
  const Node row = instantiate(R"(<row w="500" h="100" gap="10" inner="20 0 20 0" align="l">
      <box name="Behind" at="fill"/>
      <box name="A" w="50" h="40"/><box name="B" w="60" h="40" active="no"/><box name="C" w="70" h="20" opacity="0"/>
      <column name="D" gap="5" fit="w h"><box w="30" h="10"/><box w="40" h="10"/></column>
    </row>)");
  // Children with at="fill" take no place in the row and ignore its inner margins.
  EXPECT_EQ(rectInParent(row.find("Behind")), vec4(0, 0, 500, 100));
  EXPECT_EQ(rectInParent(row.find("A")), vec4(20, 30, 50, 40));
  // B is inactive and takes no room, so C begins at 20 + 50 + 10 = 80. Being fully transparent
  // doesn't remove C from the row.
  EXPECT_EQ(rectInParent(row.find("C")), vec4(80, 40, 70, 20));
  // D fits its content: 40 wide and 10 + 5 + 10 = 25 high, centred at (100 - 25) / 2 = 37.5.
  EXPECT_EQ(rectInParent(row.find("D")), vec4(160, 37.5f, 40, 25));
  row.find("B").setActive(true);
  makeNode("E", row.find("D")).addRect();
  row.find("D/E").setSize({90, 30});
  Loop::step(0);
  EXPECT_EQ(rectInParent(row.find("C")), vec4(150, 40, 70, 20));
  // B moves D on by 60 + 10. With E, D is 90 wide and 25 + 5 + 30 = 60 high.
  EXPECT_EQ(rectInParent(row.find("D")), vec4(230, 20, 90, 60));

  const uint64_t layouts = layoutCounters().layouts;
  row.setAnchoredPosition({5, 5});
  Loop::step(0);
  EXPECT_EQ(layoutCounters().layouts, layouts); // moving a container needs no layout

  const Node fitting =
      instantiate(R"(<row h="100" gap="10" inner="20 0 20 0" fit="w"><box w="50"/><box w="60"/></row>)");
  Loop::step(0);
  EXPECT_EQ(fitting.width(), 20 + 50 + 10 + 60 + 20);

  const Node grid = instantiate(R"(<grid at="tl" w="330" cell="100 50" gap="10 5" fit="h"/>)");
  for (int i = 0; i < 7; ++i) makeNode("Cell", grid).addRect();
  Loop::step(0);
  // Three cells and two gaps take 320 of 330, so seven cells need three rows.
  EXPECT_EQ(grid.height(), 3 * 50 + 2 * 5);
  EXPECT_EQ(rectInParent(grid.child(4)), vec4(110, 55, 100, 50));
  // Two cells of 160 and a gap fill the 330 exactly, so they must still share a row.
  grid.get<Grid>()->setCell({160, 10});
  // Applies the new cell size without a frame.
  layoutNow(grid);
  EXPECT_EQ(rectInParent(grid.child(3)), vec4(170, 15, 160, 10));
  grid.child(0).destroy();
  Loop::step(0);
  EXPECT_EQ(rectInParent(grid.child(0)), vec4(0, 0, 160, 10)) << "the next one moves up in the same frame";
}

TEST_F(UiTest, SizeFollowsContent) {
  const Node frame = instantiate(R"(<image w="400" lay="column" inner="40 80 40 20" gap="10" align="t">
      <box name="Title" free="yes" at="t" y="50" w="200" h="100"/>
      <box name="Wide" at="top" h="30"/><box name="Set" at="top" pad="10 0 30 0" h="30"/>
      <button name="Ok" w="100" h="50"/>
    </image>)");
  // Inner margins are given as left, top, right, bottom. Title is free and adds no height.
  EXPECT_EQ(frame.size(), vec2(400, 80 + 30 + 10 + 30 + 10 + 50 + 20));
  // Placed against the frame itself rather than the column, and 50 above its top edge.
  EXPECT_EQ(rectInParent(frame.find("Title")), vec4(100, -50, 200, 100));
  EXPECT_EQ(rectInParent(frame.find("Wide")), vec4(40, 80, 320, 30));
  // The padding comes on top of the frame's margins: x is 40 + 10 and the width 320 - 10 - 30.
  EXPECT_EQ(rectInParent(frame.find("Set")), vec4(50, 120, 280, 30));
  EXPECT_EQ(rectInParent(frame.find("Ok")), vec4(150, 160, 100, 50));
  frame.setSize({500, frame.height()}); // fixes the width; the height still follows the content
  frame.find("Wide").setActive(false);
  Loop::step(0);
  // Without Wide and its gap the height is 80 + 30 + 10 + 50 + 20 = 190.
  EXPECT_EQ(frame.size(), vec2(500, 190));
  EXPECT_EQ(rectInParent(frame.find("Set")), vec4(50, 80, 380, 30));
  // A height other than the current one ends the fitting, so 600 stays.
  frame.setSize({500, 600});
  Loop::step(0);
  EXPECT_EQ(frame.size(), vec2(500, 600));

  const Node window = instantiate(R"(<box lay="column">
      <scroll name="List" w="300" limit="0 200" content="Grid" lay="grid" cell="100"/>
    </box>)");
  const Node grid = window.find("List/Viewport/Grid");
  // Three cells fill a row of 100. The third row would need 300, but the limit stops the list at
  // 200, and the window follows the list.
  for (const float height : {100.0f, 200.0f, 200.0f}) {
    for (int i = 0; i < 3; ++i) makeNode("Cell", grid).addRect();
    Loop::step(0);
    EXPECT_EQ(window.size(), vec2(300, height));
  }
}

TEST_F(UiTest, TextsShrinkInNarrowRows) {
  // Ends inside the text attribute; the captions below complete the XML.
  const std::string button = R"(<button w="300" h="100" lay="row" gap="20" align="c">
      <image name="Icon" w="60" h="60"/><text name="Text" best="10 40" text=")";
  const Node small = instantiate(button + R"(i"/></button>)"),
             large = instantiate(button + R"(a caption that is far too long"/></button>)");
  const vec4 icon = rectInParent(small.find("Icon")), text = rectInParent(small.find("Text"));
  EXPECT_NEAR(icon.x, 300 - text.x - text.z, 0.01f) << "icon and text are centred together";
  EXPECT_NEAR(rectInParent(large.find("Icon")).x, 0, 0.01f);
  // The text gets what the icon and the gap leave: 300 - 60 - 20.
  EXPECT_NEAR(rectInParent(large.find("Text")).z, 220, 0.01f);
  EXPECT_LE(large.find("Text").height(), 100);
}

TEST_F(UiTest, ScrollViewFollowsDragsAndCode) {
  std::string xml = R"(<scroll w="400" h="300" gap="10">)";
  for (int i = 0; i < 10; ++i) xml += R"(<button name="Item" w="380" h="90"/>)";
  const Node node = instantiate(xml + "</scroll>");
  const Ref<ScrollView> view = node.get<ScrollView>();
  int clicks = 0;
  for (int i = 0; i < 10; ++i) view->content.child(i).get<Button>()->clicks.add([&] { ++clicks; });
  // 990 high in a view of 300, so a position change of 1 means 690 units. Position 1 is the top
  // and 0 the end.
  EXPECT_EQ(view->content.height(), 10 * 90 + 9 * 10);
  EXPECT_EQ(view->position(), vec2(0, 1));
  EXPECT_TRUE(player::tap(view->content.child(0)));
  EXPECT_EQ(clicks, 1);
  EXPECT_FALSE(player::tap(view->content.child(8))); // outside the visible part of the list

  // Without gliding, the position depends only on the drags and on the pull back at the ends.
  view->inertia = false;
  const vec2 at = localToScreen(view->content.child(0), {0, 0});
  player::drag(at, at + (uiToScreen({0, 20}) - uiToScreen({0, 0})), 0.1f);
  // Checks both clicks and resets the counter to 1 for the checks below.
  EXPECT_EQ(std::exchange(clicks, 1), 2) << "thumbs roll a little during a tap";
  player::drag(at, at + (uiToScreen({0, 69}) - uiToScreen({0, 0})), 0.1f);
  EXPECT_EQ(clicks, 1);                                    // the drag cancelled the click
  // 69 of 690 units are 0.1. The tolerance covers the movement that passes before the list starts
  // to follow.
  EXPECT_NEAR(view->position().y, 1 - 69 / 690.0f, 0.04f); // the list follows after the first movement
  player::drag(at, at - (uiToScreen({0, 600}) - uiToScreen({0, 0})), 0.1f);
  for (int i = 0; i < 60; ++i) Loop::step(1 / 60.0f);
  EXPECT_NEAR(view->position().y, 1, 1e-3f); // scrolled back from beyond the end

  view->inertia = true;
  player::drag(at, at + vec2(0, 60), 0.05f);
  const float positionAfterDrag = view->position().y;
  Loop::step(1 / 60.0f);
  // The finger is gone, so any further movement is gliding.
  EXPECT_LT(view->position().y, positionAfterDrag);
  input().touch(1, TouchPhase::Began, at);
  Loop::step(1 / 60.0f);
  const float heldPosition = view->position().y;
  Loop::step(1 / 60.0f);
  EXPECT_EQ(view->position().y, heldPosition) << "a finger stops the scrolling";
  input().touch(1, TouchPhase::Ended, at);
  Loop::step(1 / 60.0f);
  EXPECT_EQ(clicks, 1) << "and presses nothing";

  player::drag(at, at + vec2(0, 60), 0.05f);
  node.setActive(false);
  Loop::step(1 / 60.0f);
  node.setActive(true);
  const float shownPosition = view->position().y;
  Loop::step(1 / 60.0f);
  EXPECT_EQ(view->position().y, shownPosition) << "a list that is shown again doesn't glide on";

  view->setPosition({0, 0});
  EXPECT_TRUE(player::tap(view->content.child(9)));
  view->dragged = false;
  // Starts at the end of the list and pulls it back towards the top, so the position would rise if
  // drags were still obeyed.
  player::drag(at, at - vec2(0, 200), 0.1f);
  EXPECT_EQ(view->position().y, 0);
  node.setLocalScale(0.5f); // scales the clip rectangle, too
  EXPECT_FALSE(nodeAt(localToScreen(node, {0, 160})) == view->content.child(7));
}

// On a slow computer the input arrives in bursts: one frame gets the movement of several, the next ones get none.
TEST_F(UiTest, FlingSpeedIgnoresReportRate) {
  const Node node = instantiate(R"(<scroll w="400" h="300"><button w="380" h="9000"/></scroll>)");
  const Ref<ScrollView> view = node.get<ScrollView>();
  // Returns how far the list glides in the second after the release. The finger covers 120 pixels
  // in 24 frames in each case; framesPerReport only bundles the movement, as 24 reports of 5 or 4
  // of 30.
  const auto fling = [&](int framesPerReport, int restFrames = 0, float trembling = 0) {
    view->setPosition({0, 1});
    vec2 at = localToScreen(node, {0, -100});
    input().touch(1, TouchPhase::Began, at);
    for (int frame = 1; frame <= 24; ++frame) {
      Loop::step(1 / 60.0f);
      if (frame % framesPerReport == 0)
        input().touch(1, TouchPhase::Moved, at += vec2(0, 5.0f * static_cast<float>(framesPerReport)));
    }
    // Runs at least one frame even without rest. Twelve rest frames give 13 passes with reports at
    // 5 and 11, which move by the trembling or not at all.
    for (int i = 0; i <= restFrames; ++i) {
      if (i % 6 == 5) input().touch(1, TouchPhase::Moved, at += vec2(0, trembling));
      Loop::step(1 / 60.0f);
    }
    const float released = view->position().y;
    input().touch(1, TouchPhase::Ended, at);
    for (int i = 0; i < 60; ++i) Loop::step(1 / 60.0f);
    return released - view->position().y;
  };
  const float smooth = fling(1);
  EXPECT_GT(smooth, 0);
  // Compares with the smooth fling instead of a fixed distance, so the test doesn't depend on how
  // quickly gliding slows down.
  EXPECT_NEAR(fling(6) / smooth, 1, 0.1f);
  EXPECT_EQ(fling(1, 12), 0) << "a finger that rests before it leaves stops the list";
  EXPECT_LT(fling(1, 12, 1), 0.1f * smooth) << "also if it trembles";
}

TEST_F(UiTest, AlternatingThumbsScrollOneList) {
  const Node node = instantiate(R"(<scroll w="400" h="300"><button w="380" h="9000"/></scroll>)");
  const Ref<ScrollView> view = node.get<ScrollView>();
  const vec2 at = localToScreen(node, {0, -100});
  // Moves the fingers together, then returns the height of the content after one frame.
  const auto move = [&](std::initializer_list<int64_t> fingers, TouchPhase phase, float distance) {
    for (const int64_t finger : fingers) input().touch(finger, phase, at + vec2(0, distance));
    Loop::step(1 / 60.0f);
    return view->content.localPosition().y;
  };
  move({1, 2}, TouchPhase::Began, 0);
  // The first movement may be partly lost before the drag starts, so distances are measured from
  // here on.
  const float start = move({1, 2}, TouchPhase::Moved, 50);
  // Both fingers move by 50. Adding them up would move the list by 100.
  EXPECT_NEAR(move({1, 2}, TouchPhase::Moved, 100), start + 50, 0.1f) << "moved by one finger at a time";
  int clicks = 0;
  view->content.child(0).get<Button>()->clicks.add([&] { ++clicks; });
  move({3}, TouchPhase::Began, 0);
  move({3}, TouchPhase::Ended, 0);
  EXPECT_EQ(clicks, 1) << "a held list doesn't glide";
  const float first = move({1}, TouchPhase::Ended, 100);
  // The second finger takes over without a jump: only its movement since the last report counts.
  EXPECT_NEAR(move({2}, TouchPhase::Moved, 150), first + 50, 0.1f);
  // Leaves no finger down for the next test.
  move({2}, TouchPhase::Ended, 150);
}

TEST_F(UiTest, WheelScrollsTheListUnderTheMouse) {
  std::string xml = R"(<scroll w="400" h="300"><scroll name="Row" dir="h" w="400" h="100">)";
  for (int i = 0; i < 10; ++i) xml += R"(<button w="90" h="90"/>)";
  const Node node = instantiate(xml + R"(</scroll><box w="380" h="900"/></scroll>)");
  const Ref<ScrollView> view = node.get<ScrollView>();
  const auto turnWheel = [](float notches) {
    input().turnWheel(notches);
    // One second lets the scrolling settle before the position is read.
    for (int i = 0; i < 60; ++i) Loop::step(1 / 60.0f);
  };
  // The row under the mouse can't use a vertical wheel, so the outer list has to take the turn.
  input().hover(localToScreen(view->content.find("Row"), {0, 0})); // a list that scrolls horizontally
  Loop::step(1 / 60.0f);
  turnWheel(-1);
  // Measures one notch, so the checks don't rely on a fixed step.
  const float notch = 1 - view->position().y;
  EXPECT_GT(notch, 0.1f);
  turnWheel(-1);
  EXPECT_NEAR(view->position().y, 1 - 2 * notch, 1e-3f);
  input().turnWheel(-100);
  for (int i = 0; i < 60; ++i) {
    // Checks each frame, because overshooting and coming back would go unnoticed at the end.
    Loop::step(1 / 60.0f);
    ASSERT_GE(view->position().y, -1e-3f) << "scrolled beyond the end";
  }
  EXPECT_NEAR(view->position().y, 0, 1e-3f);
  turnWheel(100);
  EXPECT_NEAR(view->position().y, 1, 1e-3f);
  view->interactive = false;
  turnWheel(-1);
  EXPECT_NEAR(view->position().y, 1, 1e-3f);
}

TEST_F(UiTest, SlidersAndTogglesReportChanges) {
  const Node node = instantiate(R"(<box w="400" h="200">
      <slider name="S" w="200" h="40" y="50" min="10" max="30" value="99"><image name="Fill"/></slider>
      <toggle name="T" w="60" h="60" y="-50" on="yes"><image name="Mark" w="20" h="20"/></toggle></box>)");
  const Ref<Slider> slider = node.find<Slider>("S");
  std::vector<float> values;
  slider->changed.add([&](float value) { values.push_back(value); });
  // The value 99 from the XML is limited to the range of 10 to 30.
  EXPECT_EQ(slider->value, 30);
  // This call and the next report a single 10 between them, since an unchanged value isn't
  // reported. The tap in the middle then adds 20.
  slider->set(NAN);
  slider->set(5);
  EXPECT_TRUE(player::tap(slider->node));
  EXPECT_EQ(values, (std::vector<float>{10, 20}));
  EXPECT_EQ(slider->bar.width(), 100);
  player::drag(localToScreen(slider->node, {0, 0}), localToScreen(slider->node, {10, 0}), 0.1f);
  // 10 of 200 units are a twentieth of the range of 20, so the value rises by 1.
  EXPECT_NEAR(slider->value, 21, 0.01f) << "sliders follow small movements";
  player::drag(localToScreen(slider->node, {0, 0}), localToScreen(slider->node, {500, 0}), 0.1f);
  EXPECT_EQ(slider->value, 30);

  const Ref<Toggle> toggle = node.find<Toggle>("T");
  std::string changes;
  toggle->changed.add([&](bool on) { changes += on ? "on " : "off "; });
  EXPECT_TRUE(player::tap(toggle->node));
  EXPECT_FALSE(toggle->mark.active());
  // The tap has already switched it off, so this call reports nothing.
  toggle->set(false);
  toggle->set(true);
  EXPECT_EQ(changes, "off on ");
}

TEST_F(UiTest, InputFieldEditsTypedText) {
  const Node node = instantiate(R"(<box w="400" h="400"><input name="F" w="300" h="60" hint="Name" most="6"/></box>)");
  const Ref<InputField> field = node.find<InputField>("F");
  std::string entered;
  field->entered.add([&](std::string_view text) { entered = text; });
  // No field has the keyboard yet, so the text is dropped and the hint stays.
  player::type("lost");
  EXPECT_TRUE(field->node.find("Hint").active());
  EXPECT_TRUE(player::tap(field->node));
  player::type("aß火");
  player::press(Key::Left);
  // The cursor stands before the last character, so this deletes the ß, and as a whole although it
  // has two bytes in UTF-8.
  player::press(Key::Backspace);
  // Two characters are left and at most six are allowed, so only cdef fits. The limit counts
  // characters, not bytes.
  player::type("cdefgh");
  EXPECT_EQ(field->text(), "acdef火");
  device().setClipboard("9x");
  player::press(Key::Home);
  player::press(Key::Delete);
  input().key(Key::Control, true);
  player::press(Key::V);
  // Home and Delete removed the a, which leaves room for one character: of the pasted 9x only the
  // 9 is taken.
  input().key(Key::Control, false);
  EXPECT_EQ(field->text(), "9cdef火");
  player::press(Key::Enter);
  EXPECT_EQ(entered, "9cdef火");
  EXPECT_FALSE(field->typing());
  field->setText("<b>a");
  EXPECT_EQ(field->node.find<Label>("Text")->layout().glyphs.size(), 4u) << "tags are letters like any others";
  field->numbers = true;
  field->setText("");
  player::tap(field->node);
  player::type("1a2");
  // A field for numbers drops the letter and keeps the digits around it.
  EXPECT_EQ(field->text(), "12");
  node.destroy(); // releases the keyboard
  Loop::step(0);
  input().key(Key::A, true);
  Loop::step(0);
  // Shows that the destroyed field no longer takes the keys for itself.
  EXPECT_TRUE(input().pressed(Key::A));
  // Key A is still held down and would reach the next test.
  input().cancel();
}

// Sets the opacity in each frame, so that the test below has a behaviour at work while nothing
// else happens.
struct Blinker : Behaviour {
  float time = 0;
  void update(float dt) override { node.setOpacity((time += dt) > 0.1f ? 0.5f : 1); }
};

TEST_F(UiTest, IdleFramesAllocateNothing) {
  const Node dialog = instantiate(kDialog);
  instantiate("<scroll w='400' h='300'><box w='100' h='900'/></scroll>");
  dialog.add<Blinker>();
  // Repeats without end, so a tween is running in all measured frames.
  play(dialog.find("Bg"), {{.seconds = 0.1f, .step = [=](float k) { dialog.find("Bg").setLocalScale(1 + 0.1f * k); }}},
       {.repeat = Repeat::BackAndForth});
  const auto frames = [](int count) {
    for (int i = 0; i < count; ++i) Loop::step(1 / 60.0f);
  };
  // Lets buffers grow to their lasting size and the first layouts finish before the counting
  // starts.
  frames(10);
  const int before = allocations;
  const uint64_t layouts = layoutCounters().layouts;
  frames(30);
  EXPECT_EQ(allocations, before);
  // Scale and opacity change all the time, but neither may cause a layout.
  EXPECT_EQ(layoutCounters().layouts, layouts);
}

TEST_F(UiTest, OverlayControlsReactToInput) {
  std::string text = "go";
  float value = 1;
  bool clicked = false, typed = false;
  // The controls exist only through these calls, repeated in each frame: values go in and the
  // changed ones come back. A click is reported in one frame only, so the flags collect it with
  // |=.
  const int handler = Loop::on(Step::Update, [&](float) {
    overlay::panel({0, 0, 300, 300});
    overlay::label({0, 0, 100, 30}, "Fps:60");
    clicked |= overlay::button({0, 100, 100, 50}, "R");
    value = overlay::slider({0, 200, 200, 50}, value, 0, 3);
    typed |= overlay::field({0, 300, 200, 50}, text);
  });
  Loop::step(0);
  const Node overlay = ui.find("Overlay");
  // Overlay rectangles are measured downwards from the upper left corner, while the canvas has its
  // origin in the centre and grows upwards.
  const vec2 corner = UiCamera::size() * vec2(-0.5f, 0.5f);
  const auto touch = [&](vec2 at) {
    for (const TouchPhase what : {TouchPhase::Began, TouchPhase::Ended}) {
      input().touch(1, what, uiToScreen(corner + at * vec2(1, -1)));
      Loop::step(1 / 60.0f);
    }
    // Gives the handler one more frame to see the result of the release.
    Loop::step(1 / 60.0f);
  };
  touch({50, 125});
  // Two thirds along a slider from 0 to 3 gives 2.
  touch({200 * 2 / 3.0f, 225});
  touch({50, 325});
  // The touch before gave the field the keyboard, and the cursor stands at the end of the text.
  player::type("!");
  Loop::step(0);
  EXPECT_TRUE(clicked);
  EXPECT_NEAR(value, 2, 0.01f);
  EXPECT_TRUE(typed);
  EXPECT_EQ(text, "go!");
  // The handler refers to locals of this test and must not run after it.
  Loop::remove(handler);
  Loop::step(0);
  // Controls that were not called in a frame are hidden.
  EXPECT_FALSE(overlay.child(0).active());
  // Lies directly below ui rather than below the fixture's root, so it has to be destroyed here.
  overlay.destroy();
}

} // namespace
