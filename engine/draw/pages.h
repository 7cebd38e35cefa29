// Where the pages of atlases lie in the driver's array texture.
#pragma once

#include "engine/draw/atlas.h"

namespace engine {

struct PagePlace {
  int layer = -1; // none: not there (yet)
  int x = 0, y = 0;
  bool damaged = false;
};

struct PicturePages {
  static PagePlace use(const Picture& picture);
  // Reads the pages that were used and are not there yet, before the frame is drawn. A damaged one loses its place,
  // with one error line.
  static void load();
  static void lost(); // the driver forgot everything
  static void trim();
  static void nextFrame();
};

} // namespace engine
