// One frame on the screen: what was drawn, the counters, pictures of it.
#pragma once

#include "engine/scene/node.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// Draws what the tree of nodes shows: the world through its camera, then the windows. Without a window only the
// driver is left out. The frame's loop calls it.
void drawFrame();
// Off: frames pass undrawn, for somebody in a hurry. Without `handing` particles fly, trails follow and pictures are
// read as ever, but the driver does not draw.
void setDrawing(bool on, bool submitToGpu = true);
// Returns whether the current step reaches the screen. Frame rates count only these steps.
bool drawsFrame();

// In a window frames don't wait for pictures and letters that are shown for the first time: those come a moment later.
// Pictures of windows and tests want each frame complete.
bool waitsForLoading();
void setWaitsForLoading(bool wait);

struct DrawCounters { // of the last frame
  int drawCalls = 0;  // calls to the driver
  int instances = 0;
  int drawables = 0; // that are seen
};
const DrawCounters& drawCounters();

// What the last frame showed, in the order of drawing: for tests, which look instead of peeking into windows.
struct DrawnItem {
  Node node;
  std::string_view picture; // its name without the atlas
  std::string_view text;
  Rect rect; // pixels
};
std::vector<DrawnItem> drawnItems();

// The last frame as a PNG; only where something is really drawn. Draws it anew when it has another size.
[[nodiscard]] bool saveScreenshot(const std::string& file);

// The height of the drawn picture in pixels, for weak phones; 0: that of the screen.
void setRenderHeight(int height);
void setBackground(vec4 color);

} // namespace engine
