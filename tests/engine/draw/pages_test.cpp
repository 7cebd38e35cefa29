// Tests of the space for atlas pages in the texture.
#include "tests/engine/draw/fixture.h"

#include "engine/draw/pages.h"

using namespace drawing;

namespace {

constexpr std::size_t kMB = 1000000;

struct TexturePages : RenderFixture {
  // Creates atlases with one page of the largest size and one smaller page each.
  TexturePages() {
    // Page 0 of each atlas spans 2048 x 2048 pixels and page 1 spans 1000 x 600. At 4 bytes per
    // pixel and a third more for mip levels, that is 22.4 MB and 3.2 MB, which fits the sums
    // expected below.
    for (int i = 0; i < 14; ++i)
      std::ofstream(contentFolder() / "atlas" / ("w" + std::to_string(i) + ".atlas"))
          << "scene 0 0 0 2048 2048 1 1 0 0 0 0 0.5 0.5 2048\nother 1 0 0 1000 600 1 1 0 0 0 0 0.5 0.5 1000\n";
  }
  static std::string scene(int i) { return "w" + std::to_string(i) + "/scene"; }
};

TEST_F(TexturePages, AreFreedWhenNoNodeUsesThem) {
  const Node window = panel("window", {0, 0}, {100, 100}, vec4(1))->node;
  sprite(scene(0), vec3(0), window);
  const Ref<Sprite> other = sprite("w0/other", vec3(0), window);
  // Hidden before the first frame, so its page must not be loaded: the two scene pages make 2 *
  // 22.4 = 44.7 MB.
  other->node.setActive(false);
  sprite(scene(1));
  frame();
  EXPECT_NEAR(PicturePages::usedBytes() / kMB, 44, 1);
  other->node.setActive(true);
  frame();
  other->node.setActive(false); // hidden, but its window still exists
  frame();
  freeUnusedPages();
  frame();
  EXPECT_NEAR(PicturePages::usedBytes() / kMB, 47, 1);
  // Without the window, both pages of the first atlas can go. The sprite of the second atlas is
  // not in the window, so its 22 MB stay.
  window.destroy();
  frame();
  freeUnusedPages();
  frame();
  EXPECT_NEAR(PicturePages::usedBytes() / kMB, 22, 1);
}

TEST_F(TexturePages, EvictLeastRecentlyUsedWhenFull) {
  std::vector<Node> windows;
  for (int i = 0; i < 14; ++i) {
    const Ref<Sprite> shown = sprite(scene(i));
    windows.push_back(shown->node);
    for (int frames = 0; frames < 4; ++frames) frame();
    EXPECT_TRUE(PicturePages::use(*shown->picture).resident) << i;
    windows.back().setActive(i % 3 == 0); // pages of active nodes have to stay
  }
  // The sprites 0, 3, 6, 9 and 12 stayed active, so making space for the later scenes must not
  // have evicted their pages.
  for (int i = 0; i < 14; i += 3) EXPECT_TRUE(PicturePages::use(*engine::findPicture(scene(i))).resident) << i;
  EXPECT_EQ(logLines.size(), 0u);
}

struct ScatteredPages : RenderFixture {
  // Creates an atlas for each texture layer. Its high page and its low page together leave no space for another one.
  ScatteredPages() : RenderFixture(BackEnd::Offscreen) {
    const std::filesystem::path folder = contentFolder() / "atlas";
    for (int i = 0; i < kLayers; ++i) {
      const std::string name = "s" + std::to_string(i);
      // The sprite "end" stretches page 0 to 2032 + 16 = 2048 by 584 + 16 = 600 pixels. With the
      // 1400 rows of page 1, that makes 2000 rows.
      std::ofstream(folder / (name + ".atlas")) << "low 0 0 0 16 16 1 1 0 0 0 0 0.5 0.5 16\n"
                                                   "end 0 2032 584 16 16 1 1 0 0 0 0 0.5 0.5 16\n"
                                                   "high 1 0 0 2048 1400 1 1 0 0 0 0 0.5 0.5 2048\n";
      writePng(folder / (name + "-0.png"), 16, 16, [](int, int) { return kRed; });
      writePng(folder / (name + "-1.png"), 16, 16, [](int, int) { return kBlue; });
    }
    std::ofstream(folder / "s.atlas") << "whole 0 0 0 2048 2048 1 1 0 0 0 0 0.5 0.5 2048\n";
    writePng(folder / "s-0.png", 16, 16, [](int, int) { return kBlue; });
  }
  static constexpr int kLayers = Gpu::kPictureLayers;
};

TEST_F(ScatteredPages, MoveTogetherWhenALargePageNeedsSpace) {
  std::vector<Ref<Sprite>> low, high;
  for (int i = 0; i < kLayers; ++i) {
    // The low sprites form a grid with 5 columns, one unit or 16 pixels apart, so that each can be
    // checked by itself: number 7 is at column 7 % 5 - 2 = 0 and row 1, which is pixel (0, 16).
    high.push_back(sprite("s" + std::to_string(i) + "/high", {0, 5, 0}));
    low.push_back(sprite("s" + std::to_string(i) + "/low", {i % 5 - 2, i / 5, 0}));
    for (int frames = 0; frames < 4; ++frames) frame();
  }
  for (const Ref<Sprite>& sprite : high) sprite->node.setActive(false);
  // This page needs 2048 rows, so hiding the high pages is not enough: a low page of 600 rows has
  // to move out of the way, too.
  const Ref<Sprite> whole = sprite("s/whole", {0, 5, 0});
  for (const float scale : {1.0f, 0.3f}) { // the smaller one uses a smaller mip level
    for (const Ref<Sprite>& sprite : low) sprite->node.setLocalScale(scale);
    for (int frames = 0; frames < 4; ++frames) frame();
    for (int i = 0; i < kLayers; ++i) EXPECT_EQ(colorAt((i % 5 - 2) * 16, i / 5 * 16), kRed) << i << " " << scale;
  }
  EXPECT_TRUE(PicturePages::use(*whole->picture).resident);
  const auto isLoaded = [](const Ref<Sprite>& sprite) {
    return sprite->picture->atlas->pages[sprite->picture->page].state == AtlasPage::Resident;
  };
  // One high page makes way for the large page. Another goes because two low pages and a high one
  // would need 600 + 600 + 1400 = 2600 rows.
  EXPECT_EQ(std::ranges::count_if(high, isLoaded), kLayers - 2) << "one low page moved below another one";
  // The message is evaluated just when the check fails, so logLines[0] is not read from an empty
  // list.
  EXPECT_TRUE(logLines.empty()) << logLines[0];
}

} // namespace
