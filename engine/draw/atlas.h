// Pictures by atlas and name. The content builder packs them, below the content folder:
//
//   atlas/NAME.atlas   UTF-8 text, one line a picture, blanks between, no blank in a name, "#" starts a remark:
//                      name page x y w h columns rows left top right bottom pivotx pivoty unit
//   atlas/NAME-N.png   its pages, N from 0: RGBA of 8 bits, at most 2048 x 2048
//
// - The pages' colours are PREMULTIPLIED with their alpha, though a PNG usually isn't: they go to the driver as is.
// - x y w h are whole pixels counted from the page's upper left corner and cover the whole sheet of columns x rows
//   cells of one size, the first at the upper left. x, y and the size of a CELL are multiples of 4, so that smaller
//   copies of a page keep the cells apart; fill up with transparent pixels. Pictures may touch, no gutter is needed.
// - left top right bottom: the borders that keep their size when the picture is stretched, in pixels; 0 when there are
//   none. pivot: 0 to 1 of a cell from its lower left corner; 0.5 0.5 is the middle.
// - unit: pixels per unit. A picture in the world is (cell width / unit) units wide, in a window as many canvas units
//   when nothing else gives its size. 0: one unit wide and high, whatever its pixels.
#pragma once

#include "engine/base/types.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

struct Atlas;

struct Picture {
  std::string name; // without the atlas
  int page = 0;
  int x = 0, y = 0, w = 0, h = 0;
  int columns = 1, rows = 1;
  vec4 border{0}; // left, top, right, bottom
  vec2 pivot{0.5f};
  float unit = 1;
  const Atlas* atlas = nullptr;

  vec2 cellPixels() const { return {static_cast<float>(w / columns), static_cast<float>(h / rows)}; }
  vec2 size() const { return unit > 0 ? cellPixels() / unit : vec2(1); } // in units
};

// Where a page lies in the driver's memory, if it does.
struct AtlasPage {
  // Asked: it has a place and waits for its turn to be read.
  enum State : uint8_t { Unloaded, NoSpace, Queued, Loading, Resident, Damaged } state = Unloaded;
  bool referenced = false; // by a node that stands
  int w = 0, h = 0;        // of the room it takes
  int layer = 0, x = 0, y = 0;
  uint64_t lastUsed = 0;         // the frame in which it was last asked for
  std::vector<int> relatedPages; // pages with "601_die" for one with "601_run": a world needs them together
};

// Its list is read on first use and stays; a page's pixels are read when one of its pictures is first drawn.
struct Atlas {
  std::string name;
  std::vector<Picture> pictures; // sorted by name
  mutable std::vector<AtlasPage> pages;
  const Picture* find(std::string_view picture) const;
};

// Null and one error line when there is no such atlas.
const Atlas* atlas(std::string_view name);
// "Atlas/name". A missing picture gives null and one error line; a sprite draws it as a pink square.
const Picture* picture(std::string_view path);
// Frees the pages that no node shows any more, hidden ones included: for whoever closes windows and scenes.
void freeUnusedPages();
// A world with many pictures gets memory of its own, until it ends: for the loading screen, since drivers take a while.
void reserveWorldTexture(bool reserve);
inline uint32_t pageChanges = 0; // grows when pages may lie elsewhere
// Reads all lists anew, for a content folder that changed. Pictures held so far must not be used any more.
void forgetAtlases();

} // namespace engine
