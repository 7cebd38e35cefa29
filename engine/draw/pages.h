// The pages of the atlases in the driver's memory: read beside the frames when something on them is to be seen, given
// back when nobody shows them any more.
#pragma once

#include "engine/draw/atlas.h"

#include <cstddef>

namespace engine {

struct PageLocation {
  int layer = 0, x = 0, y = 0;
  bool resident = false; // else it will be in a moment
  bool damaged = false;
};

struct PicturePages {
  static PageLocation use(const Picture& picture);
  static inline bool drawingWorld = false; // who asks: what is drawn together lies together

  // Frames call them in this order: before anything is drawn, and before the driver draws.
  static void nextFrame();
  static void load();
  static void contextLost(); // the driver forgot everything
  static void forget();      // the atlases are read anew
  static void freeUnused();
  static void reserveWorldTexture(bool reserve);
};

struct PictureMemory {       // bytes
  std::size_t allocated = 0; // for pages, free room included
  std::size_t pages = 0;     // of what is there
  std::size_t peak = 0;      // of the driver's, ever
  int loading = 0;           // pages that are being read
};
const PictureMemory& pictureMemory();

} // namespace engine
