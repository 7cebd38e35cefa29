// The pages of the atlases in the driver's memory: read beside the frames when something on them is to be seen, given
// back when nobody shows them any more.
#pragma once

#include "engine/draw/atlas.h"

#include <cstddef>

namespace engine {

struct PagePlace {
  int layer = 0, x = 0, y = 0;
  bool there = false; // else it will be in a moment
  bool damaged = false;
};

struct PicturePages {
  static PagePlace use(const Picture& picture);
  static inline bool inWorld = false; // who asks: what is drawn together lies together

  // Frames call them in this order: before anything is drawn, and before the driver draws.
  static void nextFrame();
  static void load();
  static void lost();   // the driver forgot everything
  static void forget(); // the atlases are read anew
  static void trim();
  static void battle(bool begins);
};

struct PictureMemory {    // bytes
  std::size_t driver = 0; // for pages, free room included
  std::size_t pages = 0;  // of what is there
  std::size_t most = 0;   // of the driver's, ever
  int waiting = 0;        // pages that are being read
};
const PictureMemory& pictureMemory();

} // namespace engine
