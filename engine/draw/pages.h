// Loads atlas pages into GPU textures when a picture on them is drawn, and evicts pages that are no longer used. If the
// game has a window, a thread reads the files, so that frames don't wait.
#pragma once

#include "engine/draw/atlas.h"
#include "engine/scene/node.h"

#include <cstddef>

namespace engine {

// Position of a page in the texture layers.
struct PageLocation {
  int layer = 0, x = 0, y = 0;
  bool resident = false; // false: still loading
  // Whether the file of the page is missing or invalid.
  bool damaged = false;
};

struct PicturePages {
  // Returns the position of the picture's page and marks the page as used in this frame. Starts loading if necessary.
  static PageLocation use(const Picture& picture);
  // Marks the pictures of a node and its active descendants as used, even if they are transparent, and starts loading
  // them if necessary. Returns whether all of them are loaded.
  static bool preload(Node root);
  // True while the world is drawn. Pages that are requested then prefer the world texture, so that most draw calls need
  // only one texture.
  static inline bool drawingWorld = false;

  // The renderer calls these once per frame: `nextFrame` before it collects quads, `load` before it submits them to the
  // GPU.
  static void nextFrame();
  static void load();
  static void contextLost(); // the graphics context was lost: marks all pages as unloaded
  static void unloadAll();   // unloads all pages, before the atlases are dropped
  static void freeUnused();
  static void reserveWorldTexture(bool reserve);
};

struct PictureMemory {       // GPU memory of the pictures, in bytes.
  std::size_t allocated = 0; // size of the textures, including free space
  std::size_t pages = 0;     // used by loaded pages
  std::size_t peak = 0;      // highest value of `allocated` so far
  int loading = 0;           // number of pages being loaded
};
const PictureMemory& pictureMemory();

} // namespace engine
