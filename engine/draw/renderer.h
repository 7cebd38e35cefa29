// Draws one frame, and reports what was drawn.
#pragma once

#include "engine/scene/node.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// Draws all visible nodes: the world through its camera, then the UI. Without a graphics context everything but the GPU
// work is done. The frame loop calls it.
void drawFrame();
// `on` = false skips drawing, to run frames as fast as possible. With `submitToGpu` = false particles and trails still
// move and pictures are still loaded, but nothing is sent to the GPU.
void setDrawing(bool on, bool submitToGpu = true);
// Returns whether frames are currently sent to the GPU. Statistics of the frame rate count only such frames.
bool drawsFrame();

// Whether a frame waits until all its pictures and glyphs are loaded. By default, it does so only if the game has no
// window (tests, screenshots). Otherwise they appear some frames later.
bool waitsForLoading();
void setWaitsForLoading(bool wait);

// Keeps the last frame on the screen for up to 0.5 s, until the UI shows something and no picture is being loaded. Call
// it when a window opens or the scene changes.
void keepFrameWhileLoading();
bool keepsFrame(); // the screen still shows an earlier frame

struct DrawCounters { // Of the last frame.
  int drawCalls = 0;
  int instances = 0;
  int drawables = 0; // number of visible drawables
};
const DrawCounters& drawCounters();

// A drawable of the last frame, in drawing order. Lets tests check what the player sees.
struct DrawnItem {
  Node node;
  std::string_view picture; // without the name of the atlas
  std::string_view text;
  Rect rect; // in pixels
};
std::vector<DrawnItem> drawnItems();

// Saves the last frame as a PNG file. Returns false on failure and without a graphics context.
[[nodiscard]] bool saveScreenshot(const std::string& file);

// Sets the height of the rendered image in pixels. Slow devices use less than the height of the screen, and the image
// is scaled up. 0: the height of the screen.
void setRenderHeight(int height);
void setBackground(vec4 color);

} // namespace engine
