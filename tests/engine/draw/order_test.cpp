// Tests which nodes are drawn, where, and in which order. They run without a GPU.
#include "tests/engine/draw/fixture.h"

#include "engine/base/random.h"
#include "engine/draw/effects.h"
#include "engine/scene/template.h"

using namespace drawing;

namespace {

struct Renderer : RenderFixture {};

TEST_F(Renderer, SortsViewsByDepth) {
  // The camera looks from z -10 towards larger z, so views with a larger z are drawn first. Those
  // with the same z keep the order in which they were made.
  sprite("t/near", {0, 0, 1})->node.setName("near");
  const Node far = sprite("t/ball", {0, 0, 8})->node;
  far.setName("far");
  sprite("t/ball", {0, 0, -5}, far)->node.setName("part"); // drawn with its parent, whatever its own z
  sprite("t/ball", {0, 0, 1})->node.setName("near2");
  sprite("t/ball", {0, 0, 111})->node.setName("behind the camera's sight");
  frame();
  EXPECT_EQ(drawnNames(), "far part near near2");

  // Now nearer than the views at 1, so it is drawn last and takes its part along.
  far.setLocalPosition({0, 0, 0.5f});
  frame();
  EXPECT_EQ(drawnNames(), "near near2 far part");
  EXPECT_EQ(drawCounters().drawCalls, 1);
}

// The renderer updates only the nodes that have changed. The result must be the same as after updating all of them.
TEST_F(Renderer, UpdatesChangedViewsIncrementally) {
  // The fixed seed repeats the same changes in every run.
  Random random = Random::seeded(4);
  std::vector<Node> views;
  int nodeCount = 0;
  const auto randomView = [&] { return views[random.index(static_cast<uint32_t>(views.size()))]; };
  const auto add = [&](Node parent) {
    const Node node = sprite("t/ball", {0, 0, random.range(0.0f, 9.0f)}, parent)->node;
    node.setName(std::to_string(++nodeCount));
    if (random.index(3) == 0) node.setDepth(random.range(-3.0f, 3.0f));
    return node;
  };
  for (int step = 0; step < 3000; ++step) {
    // Drops the handles of destroyed views. The refill below guarantees that randomView has at
    // least one to choose from.
    std::erase_if(views, [](Node node) { return !node; });
    if (views.size() < 20) views.push_back(add(world));
    switch (random.index(6)) {
    case 0: randomView().setActive(random.index(2)); break;
    case 1: add(randomView()); break;
    case 2: randomView().destroy(); break;
    // The chosen view may have no child. The call then goes to an empty node and must do no harm,
    // as in case 5.
    case 3: randomView().firstChild().setParent(world); break;
    case 4: randomView().get<Sprite>()->setEnabled(random.index(2)); break;
    case 5: randomView().firstChild().toLast(); break;
    }
    // Frames come at random, so that several changes can pile up before one update.
    if (random.index(3) == 0) frame();
    if (step % 20 != 0) continue;
    frame();
    // This order comes from incremental updates. The next frame computes it afresh with no change
    // in between, so a difference means that an update was missed.
    const std::string before = drawnNames();
    ++pageChanges; // makes the renderer update all nodes
    frame();
    ASSERT_EQ(drawnNames(), before) << step;
  }
}

TEST_F(Renderer, SkipsInvisibleNodes) {
  // The picture is one unit wide, so this one begins at 2.9 and the next, at 3.7, only at 3.2.
  const Node edge = sprite("t/ball", {3.4f, 0, 0})->node; // partly visible: the screen ends at 3.125 units
  edge.setName("edge");
  const Node outside = sprite("t/ball", {3.7f, 0, 0})->node;
  outside.setName("out");
  const Node nowhere = sprite("t/ball", {0, 0, 0})->node;
  nowhere.setLocalPosition({NAN, 0, 0});
  const Ref<Sprite> disabled = sprite("t/ball");
  disabled->setEnabled(false);
  const Node faded = sprite("t/ball")->node;
  faded.setOpacity(0);
  frame();
  EXPECT_EQ(drawnNames(), "edge");
  // Turned and enlarged, its corner lies 1.06 units from the middle and reaches 2.64.
  outside.setAngleZ(45); // moves its corners onto the screen
  outside.setLocalScale(1.5f);
  frame();
  EXPECT_EQ(drawnNames(), "edge out");
  EXPECT_EQ(logLines.size(), 1u) << "one line about the sprite with an invalid position";
}

TEST_F(Renderer, DrawsWindowsInTreeOrder) {
  sprite("t/ball")->node.setName("view");
  const Node below = panel("below", {0, 0}, {100, 200}, vec4(1))->node;
  panel("inner", {0, 0}, {10, 10}, vec4(1), below);
  panel("above", {0, 0}, {10, 10}, vec4(1));
  frame();
  // Windows come after all views. A child follows its parent and precedes the parent's next
  // sibling, so toLast below moves "inner" along with "below".
  EXPECT_EQ(drawnNames(), "view below inner above");
  below.toLast();
  frame();
  EXPECT_EQ(drawnNames(), "view above below inner");
  EXPECT_EQ(drawCounters().drawCalls, 2);
}

TEST_F(Renderer, ConvertsScreenPointsBothWays) {
  camera.setLocalPosition({2, 1, -10});
  const Ref<Camera> eye = Camera::current();
  // The point is one unit right of the camera and level with it: 50 + 16 = 66 across and 100 up.
  // The depth is the distance along z, 5 + 10 = 15, which toWorld needs for the way back.
  const vec3 pixel = eye->toScreen({3, 1, 5});
  EXPECT_FLOAT_EQ(pixel.x, 66);
  EXPECT_FLOAT_EQ(pixel.y, 100);
  EXPECT_FLOAT_EQ(pixel.z, 15);
  const vec3 back = eye->toWorld(pixel);
  EXPECT_NEAR(back.x, 3, 1e-5);
  EXPECT_NEAR(back.z, 5, 1e-5);
  camera.destroy();
  frame();
  EXPECT_FALSE(Camera::current());
}

TEST_F(Renderer, SheetSpeedChangeKeepsCurrentCell) {
  Material material;
  // Four columns and two rows give 8 cells, after which a loop starts again.
  material.setSheet(4, 2);
  const auto cell = [&] { return material.cellAt(Loop::time()); };
  material.set(findProp("_Frame"), 2.9f);
  EXPECT_EQ(cell(), 2);
  material.set(findProp("_Fps"), 10);
  material.set(findProp("_IsLoop"), 1);
  material.set(findProp("_Frame"), 0);     // restarts the animation
  for (int i = 0; i < 5; ++i) frame(0.1f); // half a second
  // Makes 0.55 seconds, or 5.5 cells at 10 a second, safely between two cell changes.
  frame(0.05f);
  EXPECT_EQ(cell(), 5);
  // The animation goes on from 5.5, so 0.1 seconds at the new speed lead to 7.5. Applying the new
  // speed to the whole time would give 11, which is cell 3.
  material.set(findProp("_Fps"), 20);
  EXPECT_EQ(cell(), 5) << "only its speed has changed";
  frame(0.1f);
  EXPECT_EQ(cell(), 7);
  material.set(findProp("_FpsFactor"), 0);
  frame(0.1f);
  EXPECT_EQ(cell(), 7) << "frozen";
  material.set(findProp("_FpsStart"), 3);
  // The start is added to the frozen cell and wraps around: 7 + 3 = 10, which is cell 2 of 8.
  EXPECT_EQ(cell(), 2);
  material.set(findProp("_FpsFactor"), 1);
  material.set(findProp("_Tile"), 1);
  EXPECT_EQ(cell(), 4) << "the new frame plus _FpsStart";
  EXPECT_EQ(material.integer(findProp("_Width")), 4);
  EXPECT_EQ(findProp("_NoSuch"), Prop::None);
}

TEST_F(Renderer, ParticlesSpawnAndExpire) {
  const Ref<Particles> sparks = makeNode("sparks", world).add<Particles>();
  sparks->burst = 5;
  sparks->rate = 10;
  sparks->life = {0.25f, 0.25f};
  sparks->time = 10;
  frame(0.1f);
  // Five from the burst and one from the stream, which makes ten a second.
  EXPECT_EQ(sparks->count(), 6);
  for (int i = 0; i < 3; ++i) frame(0.1f);
  // After 0.4 seconds, everything older than 0.25 is gone. What remains was made by the last three
  // frames.
  EXPECT_EQ(sparks->count(), 3) << "the burst is over, the stream goes on";
  sparks->stop();
  frame(0.1f);
  // Stopping ends the supply but lets living particles finish, so one more has expired.
  EXPECT_EQ(sparks->count(), 2);
  sparks->play();
  sparks->clear();
  EXPECT_EQ(sparks->count(), 0);
  frame(0.1f);
  // Playing after a stop starts the burst again, so the count is that of the first frame.
  EXPECT_EQ(sparks->count(), 6);
}

TEST_F(Renderer, HiddenTrailForgetsItsPath) {
  const Ref<Trail> trail = makeNode("trail", world).add<Trail>();
  // Long enough that no part of the path expires during the test.
  trail->life = 10;
  frame(0.1f);
  trail->node.setLocalPosition({1, 0, 0});
  frame(0.1f);
  ASSERT_EQ(drawnItems().size(), 1u);
  // The trail covers the one unit that the node moved, which is 16 pixels.
  EXPECT_NEAR(drawnItems()[0].rect.size().x, 16, 0.01);
  trail->setEnabled(false);
  trail->node.setLocalPosition({-2, 0, 0});
  frame(0.1f);
  trail->setEnabled(true);
  trail->node.setLocalPosition({-1, 0, 0});
  frame(0.1f);
  frame(0.1f);
  // The node moved both while hidden and just before the first visible frame. A trail that
  // remembered the old places would draw a line here, but a new one has no length yet.
  EXPECT_EQ(drawnItems().size(), 0u);
}

TEST_F(Renderer, ClonesKeepTemplateAppearance) {
  Templates::define("Test/Look", R"(<node>
    <sheet sheet="t/cells" fps="10" _Alpha="0.5" lit="yes"/>
    <particles burst="3" color="#FF0000"/>
    <box at="c" w="20" h="20"><image at="fill" fill="#00FF00" sprite="t/frame"/></box>
  </node>)");
  const Node view = cloneTemplate("Test/Look", world);
  const Ref<Sprite> sheet = view.child(0).get<Sprite>();
  EXPECT_EQ(sheet->picture, findPicture("t/cells"));
  EXPECT_EQ(sheet->material.get(Prop::Fps), 10);
  EXPECT_EQ(sheet->material.get(Prop::Alpha), 0.5f);
  // Not set in the template: it comes from the two columns of the sheet.
  EXPECT_EQ(sheet->material.get(Prop::Width), 2);
  EXPECT_TRUE(sheet->lit);
  frame(0.1f);
  EXPECT_EQ(view.child(1).get<Particles>()->count(), 3);
  EXPECT_EQ(view.child(1).get<Particles>()->color.x, 1);
  const Ref<Image> image = view.child(2).child(0).get<Image>();
  EXPECT_EQ(image->picture, findPicture("t/frame"));
  EXPECT_EQ(image->panel.fill.y, 1);
}

TEST_F(Renderer, LogsEachMissingPictureOnce) {
  // Loading the atlas also meets its broken last entry, which is logged and skipped without
  // harming the others.
  EXPECT_NE(findPicture("t/ball"), nullptr);
  ASSERT_EQ(logLines.size(), 1u);
  EXPECT_NE(logLines[0].find("t.atlas:6: invalid picture, expected 15 valid values"), std::string::npos) << logLines[0];
  // The second round must add no lines to those of the first.
  for (int i = 0; i < 2; ++i) {
    EXPECT_EQ(findPicture("t/none"), nullptr);
    EXPECT_EQ(findPicture("nowhere/none"), nullptr);
  }
  EXPECT_EQ(logLines.size(), 4u) << "a picture, an atlas, and the picture in it";
}

} // namespace
