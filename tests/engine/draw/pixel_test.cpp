// Tests what the shaders render, pixel by pixel.
#include "tests/engine/draw/fixture.h"

#include "engine/scene/tree.h"

#include <chrono>
#include <thread>

using namespace drawing;

namespace {

struct RenderedPixels : RenderFixture {
  RenderedPixels() : RenderFixture(BackEnd::Offscreen) {}
};

TEST_F(RenderedPixels, ShowOneSheetCellAtAnyScale) {
  const Ref<Sprite> cells = sprite("t/cells");
  const Color colors[] = {kRed, kGreen, kBlue, kWhite};
  for (const float scale : {1.0f, 0.37f, 0.2f, 5.0f})
    for (int cell = 0; cell < 4; ++cell) {
      cells->node.setLocalScale(scale);
      cells->material.set(Prop::Frame, cell);
      frame();
      // Half the width of the sprite on the screen, less one pixel to stay inside. Scale 5 gives
      // 40 - 1 = 39; scale 0.37 gives 2.96, cut to 2, less 1 = 1.
      const int edge = static_cast<int>(scale * 8) - 1;
      // The points lie on the diagonal, close to two opposite corners, where a neighbouring cell
      // of the sheet would show first if it bled in.
      for (const int x : {-edge, 0, edge - 1}) EXPECT_EQ(colorAt(x, x), colors[cell]) << scale << " " << x;
      EXPECT_EQ(colorAt(static_cast<int>(scale * 8) + 2, 0), kBlack);
    }
}

TEST_F(RenderedPixels, AppearOnceThePictureIsLoaded) {
  setWaitsForLoading(false);
  sprite("t/cells")->node.setLocalScale(5);
  frame();
  EXPECT_EQ(colorAt(-20, 20), kBlack) << "must stay empty until the picture is loaded";
  // Polls for at least a second before giving up, because the picture is loaded while frames go
  // on. It stops at the first frame that shows anything.
  for (int i = 0; i < 1000 && colorAt(-20, 20) == kBlack; ++i) {
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
    frame();
  }
  EXPECT_EQ(colorAt(-20, 20), kRed);
  // A failed EXPECT does not leave the function, so the setting is restored even if a check above
  // fails.
  setWaitsForLoading(true);
}

TEST_F(RenderedPixels, KeepLastFrameWhileUiPicturesLoad) {
  const Ref<Image> old = panel("old", {0, 0}, {100, 100}, vec4(0, 0, 1, 1));
  frame();
  old->node.setActive(false);
  setWaitsForLoading(false);
  // Requested after the old panel was hidden and before the next frame, so that frame still shows
  // the blue panel instead of nothing.
  keepFrameWhileLoading();
  frame();
  EXPECT_EQ(colorAt(0, 0), kBlue) << "the UI is empty";
  // The fill is transparent, so white in the middle can only come from the loaded picture.
  const Ref<Image> picture = panel("new", {0, 0}, {100, 100}, vec4(0));
  picture->setPicture("t/frame");
  // Ends with the first pixel that is not blue. If a frame without the picture came through, that
  // pixel would be black and the check below would fail.
  for (int i = 0; i < 1000 && colorAt(0, 0) == kBlue; ++i) {
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
    frame();
  }
  EXPECT_EQ(colorAt(0, 0), kWhite) << "the first new frame is complete";
  picture->node.setActive(false);
  old->node.setActive(true);
  keepFrameWhileLoading();
  frame();
  EXPECT_EQ(colorAt(0, 0), kBlue) << "a window without pictures is shown immediately";
  old->node.setActive(false);
  // Six steps of 0.1, with a new request in each of the first four. Repeated requests must not
  // hold the old frame for longer than the limit.
  for (int i = 0; i < 6; ++i) {
    if (i < 4) keepFrameWhileLoading();
    frame(0.1f);
  }
  EXPECT_EQ(colorAt(0, 0), kBlack) << "the time is limited, also if more windows open";
  setWaitsForLoading(true);
}

TEST_F(RenderedPixels, FollowMaterialProperties) {
  struct Case {
    const char* what;
    void (*set)(Sprite&);
    Color middle, outside; // in the middle of the white disc, and 2 pixels outside it
  };
  // Half opacity over black gives 127.5, rounded to 128. The gray of pure red is 76 because red
  // has a weight of about 0.3 in the brightness: 0.299 * 255 = 76.
  const Case cases[] = {
      {"plain", [](Sprite&) {}, kWhite, kBlack},
      {"colour", [](Sprite& s) { s.material.set(Prop::Color, vec4(1, 0, 0, 1)); }, kRed, kBlack},
      {"gray of a colour",
       [](Sprite& s) {
         s.material.set(Prop::Color, vec4(1, 0, 0, 1));
         s.material.set(Prop::Gray, 1);
       },
       {76, 76, 76},
       kBlack},
      {"blend to a silhouette",
       [](Sprite& s) {
         // The outside point stays black, as blending replaces the colour of the picture but not
         // its transparency.
         s.material.set(Prop::BlendColor, vec4(0, 0, 1, 1));
         s.material.set(Prop::BlendOpacity, 1);
       },
       kBlue, kBlack},
      {"outline",
       [](Sprite& s) {
         s.material.set(Prop::OutlineColor, vec4(0, 1, 0, 1));
         // The thickness grows with the sprite: 1.5 at scale 2 covers 3 pixels, enough to reach
         // the point 2 pixels outside the disc.
         s.material.set(Prop::OutlineThickness, 1.5f);
       },
       kWhite, kGreen},
      {"opacity comes last", [](Sprite& s) { s.material.set(Prop::Alpha, 0.5f); }, {128, 128, 128}, kBlack},
      {"nothing left of the bar",
       [](Sprite& s) {
         s.meter = Meter::Bar;
         // A rate below 0 counts as empty, so even the middle of the disc is gone.
         s.material.set(Prop::FillRate, -0.5f);
       },
       kBlack, kBlack},
  };
  for (const Case& one : cases) {
    const Ref<Sprite> ball = sprite("t/ball");
    ball->node.setLocalScale(2); // on the screen, the sprite is now 32 pixels wide, and the white disc in it 16
    one.set(*ball);
    frame();
    EXPECT_EQ(colorAt(0, 0), one.middle) << one.what;
    EXPECT_EQ(colorAt(10, 0), one.outside) << one.what;
    // The next case needs a new ball with untouched material, and the old one must not be drawn
    // over it.
    ball->node.destroy();
    frame();
  }
}

TEST_F(RenderedPixels, OffsetPicturesWrapOrClamp) {
  const Ref<Sprite> cells = sprite("t/cells");
  cells->material.set(Prop::Tiling, vec2(2, 1));
  cells->material.set(Prop::Offset, vec2(0.5f, 0));
  frame();
  EXPECT_EQ(colorAt(-7, 0), kRed);
  EXPECT_EQ(colorAt(6, 0), kRed);
  // While the picture repeats, both points are red. With clamping, the right point lies beyond the
  // end of the picture and stays empty.
  cells->clamp = true;
  cells->material.set(Prop::Offset, vec2(0.5f, 0));
  frame();
  EXPECT_EQ(colorAt(-7, 0), kRed);
  EXPECT_EQ(colorAt(6, 0), kBlack);
}

TEST_F(RenderedPixels, LightsAffectOnlyLitSprites) {
  sprite("t/ball", {-1, 0, 0})->lit = true;
  sprite("t/ball", {1, 0, 0});
  frame();
  EXPECT_EQ(colorAt(-16, 0), kWhite) << "without a light everything is bright";
  const Ref<Light> night = makeNode("night", world).add<Light>();
  night->global = true;
  // The light colour multiplies the white of the lit ball: 0.2 * 255 = 51 and 0.4 * 255 = 102. The
  // ball that is not lit stays white.
  night->color = {0.2f, 0.2f, 0.4f, 1};
  frame();
  EXPECT_EQ(colorAt(-16, 0), (Color{51, 51, 102}));
  EXPECT_EQ(colorAt(16, 0), kWhite);
  const Ref<Light> lamp = makeNode("lamp", world).add<Light>();
  lamp->node.setLocalPosition({-1, 0, 0});
  frame();
  EXPECT_EQ(colorAt(-16, 0), kWhite);
  lamp->node.setLocalPosition({1.5f, 0, 0}); // 2.5 units away, beyond the outer radius of 2
  frame();
  EXPECT_EQ(colorAt(-16, 0), (Color{51, 51, 102}));
}

TEST_F(RenderedPixels, ShowPanelBordersCornersAndFill) {
  const Ref<Image> box = panel("box", {0, 0}, {60, 40}, vec4(1));
  box->panel.fillBottom = vec4(0, 0, 0, 1);
  box->panel.border = 4;
  box->panel.borderColor = vec4(1, 0, 0, 1);
  // More than the box allows, so the radius is limited to half the height, 20. The left corner
  // circles then have their centre at (-10, 0), and the point (-28, 18) is about 25 away from it,
  // outside the box.
  box->panel.radius = 100;
  // A positive y moves the shadow down, although y grows upwards in colorAt(). The box ends at -20
  // and its shadow at -30, so -25 shows the shadow alone.
  box->panel.shadow = {0, 10};
  box->panel.shadowColor = vec4(0, 0, 1, 1);
  frame();
  EXPECT_EQ(colorAt(0, 19), kRed);
  EXPECT_EQ(colorAt(-28, 18), kBlack) << "outside of the round corner";
  EXPECT_EQ(colorAt(0, -25), kBlue) << "the shadow below";
  // The fill fades from white at the top to black at the bottom. Measured over the whole height, y
  // = 12 is at 32 / 40 = 0.8, about 204, and y = -12 at 0.2, about 51.
  EXPECT_GT(colorAt(0, 12).r, 180);
  EXPECT_LT(colorAt(0, -12).r, 75);

  box->panel = {};
  box->panel.fill = box->panel.fillBottom = vec4(1);
  // Draws a frame and probes one point in each quarter. "0011" means that the lower left and upper
  // left quarters are filled, which is the left half.
  const auto filledQuarters = [&] {
    frame();
    std::string quarters; // clockwise from the upper right one
    for (const auto& [x, y] : {std::pair{15, 10}, {15, -10}, {-15, -10}, {-15, 10}})
      quarters += colorAt(x, y) == kWhite ? '1' : '0';
    return quarters;
  };
  box->amount = 0.5f;
  box->part = Filled::Left;
  EXPECT_EQ(filledQuarters(), "0011");
  // The part names the direction in which the filling grows: Up starts at the bottom, so half of
  // it fills the two lower quarters.
  box->part = Filled::Up;
  EXPECT_EQ(filledQuarters(), "0110");
  // Round grows clockwise from the top: half fills the right side, and 0.75 leaves just the upper
  // left quarter empty.
  box->part = Filled::Round;
  EXPECT_EQ(filledQuarters(), "1100");
  box->amount = 0.75f;
  EXPECT_EQ(filledQuarters(), "1110");
}

TEST_F(RenderedPixels, SlicedPicturesKeepTheirCorners) {
  const Node node = panel("frame", {0, 0}, {90, 60}, vec4(0))->node;
  node.get<Image>()->setPicture("t/frame");
  frame();
  // The left edge is at -45 and a corner is 10 wide, so -42 lies in the corner and -34 just past
  // it. Stretching the whole picture would widen the corner beyond that.
  EXPECT_EQ(colorAt(-42, 27), kRed);
  EXPECT_EQ(colorAt(-34, 27), kWhite);
  EXPECT_EQ(colorAt(41, -27), kRed);
  EXPECT_EQ(colorAt(0, 0), kWhite);
  node.setSize({8, 8}); // too small, so the corners shrink
  frame();
  // Two corners of 10 do not fit into 8, so each gets 4, and the point 1 unit from the left edge
  // is still in one.
  EXPECT_EQ(colorAt(-3, 2), kRed);
  EXPECT_EQ(colorAt(5, 0), kBlack);
}

TEST_F(RenderedPixels, MirrorPictureEndsOnWideScreens) {
  const Ref<Image> image = panel("frame", {0, 0}, {40, 20}, vec4(0));
  image->setPicture("t/frame"); // the red corners are 10 units wide
  image->slice = false;
  // The picture ends at 20 and is mirrored there for 15 units, then again at 35. So 25 shows the
  // same as 15, red, and 33 the same as 7, white. In the second repetition, 45 shows the same as
  // 25, red.
  image->ends = 15;
  frame();
  for (const int side : {-1, 1}) {
    EXPECT_EQ(colorAt(side * 15, 8), kRed);
    EXPECT_EQ(colorAt(side * 25, 8), kRed); // the first repetition of the picture is mirrored
    EXPECT_EQ(colorAt(side * 33, 8), kWhite);
    EXPECT_EQ(colorAt(side * 37, 8), kWhite); // the second repetition is mirrored, too
    EXPECT_EQ(colorAt(side * 45, 8), kRed);
  }
  for (const int side : {-1, 1}) {
    // The image is 20 high, so its near edge is at 111 - 10 = 101 and, for the second position, at
    // 109 - 10 = 99. The edge of the screen lies between them.
    image->node.setAnchoredPosition({0, side * 111});
    frame();
    EXPECT_EQ(drawnNames(), "") << "scrolled out of sight";
    image->node.setAnchoredPosition({0, side * 109});
    frame();
    EXPECT_EQ(drawnNames(), "frame");
  }
}

TEST_F(RenderedPixels, ClipToScaledParentRectangles) {
  const Node view = panel("view", {0, 0}, {40, 40}, vec4(0, 0, 1, 1))->node;
  tree.get(view)->set(NodeData::Clips, true);
  const Node model = sprite("t/cells", vec3(0), view)->node;
  // Far larger than the view, so the black beyond the edge can only come from clipping.
  model.setLocalScale(100);
  // The flag was written straight into the data of the node, so the change is counted here by
  // hand.
  ++tree.uiChanges;
  frame();
  EXPECT_EQ(colorAt(18, 0), kRed);
  EXPECT_EQ(colorAt(21, 0), kBlack);
  view.setLocalScale(0.5f);
  frame();
  // At scale 0.5 the view reaches from -10 to 10 instead of -20 to 20, so 8 is inside and 11
  // outside.
  EXPECT_EQ(colorAt(8, 0), kRed);
  EXPECT_EQ(colorAt(11, 0), kBlack);
}

TEST_F(RenderedPixels, SurviveDamagedPagesAndContextLoss) {
  sprite("t/lost", {2, 0, 0});
  sprite("t/nothing", {-2, 0, 0});
  sprite("t/nothing", {0, 3, 0})->meter = Meter::Pips;
  sprite("t/cells");
  frame();
  frame();
  EXPECT_EQ(colorAt(0, 0), kRed);
  EXPECT_EQ(colorAt(32, 0), (Color{255, 77, 204})) << "missing pictures are pink";
  EXPECT_EQ(colorAt(-32, 0), (Color{255, 77, 204}));
  EXPECT_EQ(colorAt(0, 48), (Color{255, 77, 204}));
  // Two sprites use the missing picture, but it is reported once, and the second frame adds no
  // messages.
  EXPECT_EQ(logLines.size(), 3u); // invalid line in the atlas, missing picture, damaged page

  Gpu::start(); // a new graphics context has none of the textures
  // One frame has to be enough to bring the picture back into the new context.
  frame();
  EXPECT_EQ(colorAt(0, 0), kRed);

  device().info.width = 60; // the window was resized
  device().info.height = 240;
  frame();
  EXPECT_EQ(colorAt(0, 0), kRed);
}

} // namespace
