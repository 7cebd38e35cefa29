// Loads atlas pages into a GPU texture when a picture on them is drawn, and evicts pages that are no longer used. If
// the game has a window, a thread reads the files, so that frames don't wait.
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
  // True while the world is drawn. Requesting a page of a creature then also loads its other pages.
  static inline bool drawingWorld = false;

  // The renderer calls these once per frame: `nextFrame` before it collects quads, `load` before it submits them to the
  // GPU.
  static void nextFrame();
  static void load();
  static void contextLost(); // the graphics context was lost: marks all pages as unloaded
  static void unloadAll();   // unloads all pages, before the atlases are dropped
  static void freeUnused();

  static std::size_t usedBytes(); // texture memory of all pages that have a position
  static bool loading();          // whether any page is being loaded
};

} // namespace engine
