// One frame on the screen: what was drawn, the counters, pictures of it.
#pragma once

#include "engine/base/types.h"

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace engine {

struct DrawCounters { // of the last frame
  int draws = 0;      // calls to the driver
  int instances = 0;
  int sprites = 0; // before culling
};

// Draws what the tree of nodes shows: the world through its camera, then the windows. Also without a window, where
// only the driver is left out.
void drawFrame(float gameTime, float realTime);
const DrawCounters& drawCounters();

// The present frame as a PNG of that size, for window sheets and comparisons; only with the picture back end.
bool picture(int width, int height, const std::string& file);

// The size of the drawn picture in pixels, smaller than the screen on weak phones.
void renderSize(int width, int height);
// After the driver lost everything: program, pages and glyphs are made again before the next frame.
void contextLost();

} // namespace engine
