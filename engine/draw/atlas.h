// Finds pictures by atlas and name. The content builder packs them into these files of the content folder:
//
//   atlas/NAME.atlas   UTF-8 text, one picture per line. Spaces separate the values, "#" starts a comment line:
//                      name page x y w h columns rows left top right bottom pivotx pivoty unit
//   atlas/NAME-N.png   the pages, N from 0: 8-bit RGBA, at most 2048 x 2048 pixels
//
// - Pages store colours PREMULTIPLIED by alpha, unlike most PNG files. They are uploaded to the GPU unchanged.
// - x y w h: pixels from the page's upper left corner. They cover a sheet of columns x rows equal cells; the first cell
//   is at the upper left. x, y and the size of a CELL are multiples of 4, so that cells stay apart in the mip levels:
//   pad them with transparent pixels. Pictures need no gap between them.
// - left top right bottom: the borders in pixels that keep their size when the picture is stretched; 0: no border.
// - pivotx pivoty: 0 to 1, from the lower left corner of a cell; 0.5 0.5 is the middle.
// - unit: pixels per unit. In the world, a picture is (cell width / unit) units wide. In the UI, this is its size in
//   canvas units unless the layout sets another one. 0: the picture is 1 x 1 unit, whatever its pixels.
#pragma once

#include "engine/base/types.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

struct Atlas;

// One image, or a sheet of equal cells, on a page of an atlas.
struct Picture {
  std::string name; // without the name of the atlas
  int page = 0;
  int x = 0, y = 0, w = 0, h = 0;
  int columns = 1, rows = 1;
  vec4 border{0}; // widths of the left, top, right and bottom border in pixels
  vec2 pivot{0.5f};
  float pixelsPerUnit = 1;
  const Atlas* atlas = nullptr;

  vec2 cellPixels() const { return {static_cast<float>(w / columns), static_cast<float>(h / rows)}; }
  vec2 size() const { return pixelsPerUnit > 0 ? cellPixels() / pixelsPerUnit : vec2(1); } // in units
};

// One page of an atlas: whether it is loaded, and where it is in the texture layers of the GPU.
struct AtlasPage {
  // NoSpace: waits until other pages are evicted. Queued: has a position, but its file is not read yet.
  enum State : uint8_t { Unloaded, NoSpace, Queued, Loading, Resident, Damaged } state = Unloaded;
  bool referenced = false; // by a node in the tree; updated when unused pages are freed
  int w = 0, h = 0;        // size in pixels
  // Position in the texture layers.
  int layer = 0, x = 0, y = 0;
  uint64_t lastUsed = 0; // number of the last frame that requested the page
  // Other pages with animations of the same creature ("601_run", "601_die"). When the world shows one of these pages,
  // all of them are loaded.
  std::vector<int> relatedPages;
};

// The list of pictures is read on first use and stays loaded. Pages are loaded when one of their pictures is first
// drawn.
struct Atlas {
  std::string name;
  std::vector<Picture> pictures; // sorted by name
  mutable std::vector<AtlasPage> pages;
  const Picture* find(std::string_view picture) const;
};

// Returns null and logs one error if there is no such atlas.
const Atlas* findAtlas(std::string_view name);
// Finds a picture by "Atlas/name". Returns null and logs one error if it is missing; sprites then draw a pink square.
const Picture* findPicture(std::string_view path);
// Removes the pages that no node uses from the texture, in the next frame. Pictures of hidden nodes stay. Call it after
// closing windows or scenes, so that there is space for the next ones.
void freeUnusedPages();
// Increases when pages may have moved in the texture, so that cached quads are made again.
inline uint32_t pageChanges = 0;
// Drops all atlases, so that they are read again after the content folder has changed. All `Picture` pointers become
// invalid.
void dropAtlases();

} // namespace engine
