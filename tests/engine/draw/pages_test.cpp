// Tests of the GPU memory for atlas pages. They run without a GPU.
#include "tests/engine/draw/fixture.h"

#include "engine/draw/pages.h"

using namespace drawing;

namespace {

constexpr std::size_t kMB = 1000000;

struct TexturePages : RenderFixture {
  // Creates atlases with one page of the largest size and one smaller page each.
  TexturePages() {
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
  other->node.setActive(false);
  sprite(scene(1));
  frame();
  EXPECT_NEAR(pictureMemory().pages / kMB, 44, 1);
  other->node.setActive(true);
  frame();
  other->node.setActive(false); // hidden, but its window still exists
  frame();
  freeUnusedPages();
  frame();
  EXPECT_NEAR(pictureMemory().pages / kMB, 47, 1);
  window.destroy();
  frame();
  freeUnusedPages();
  frame();
  EXPECT_NEAR(pictureMemory().pages / kMB, 22, 1);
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
  EXPECT_LE(pictureMemory().peak / kMB, 256);
  for (int i = 0; i < 14; i += 3) EXPECT_TRUE(PicturePages::use(*engine::findPicture(scene(i))).resident) << i;
  EXPECT_EQ(logLines.size(), 0u);
}

} // namespace
