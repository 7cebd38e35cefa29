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
  // Reads the page when it is not there. A damaged one gets no place, and one error line.
  static PagePlace use(const Picture& picture);
  static void lost(); // the driver forgot everything
  static void trim();
  static void nextFrame();
};

} // namespace engine
