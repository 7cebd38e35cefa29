// Draws the sprite sheets of creatures, heroes and effects from single drawings.
#pragma once

#include "tools/pack/drawing.h"
#include "tools/pack/motion.h"

#include <functional>
#include <vector>

namespace pack {

// A picture that consists of cells of equal size.
struct Sheet {
  int columns = 1, rows = 1;
  Image image;
};

// A drawing of a creature, and the size at which it is rendered.
struct CreatureDrawing {
  std::string svg;
  int boxSize = 100;      // size of the drawing in pixels
  float cellScale = 1.3f; // size of a cell, relative to the drawing
  std::vector<Rim> rims;  // from the inside out
};

// Draws one cell for each pose. With `awake`, the creature's eyes are open.
Sheet drawMotion(const CreatureDrawing& body, const std::function<Pose(int)>& pose, bool awake = false);
// Draws the animation of a death: two cells with the creature as a white silhouette with open eyes, then six pieces and
// some crumbs that fly apart.
Sheet drawDeath(const CreatureDrawing& body, const std::string& crumbs);

// A picture or an animation. Scale, turn (in degrees) and alpha change over the cells, interpolated between the listed
// values.
struct Sequence {
  std::vector<std::string> drawings; // SVGs, evenly distributed over the cells
  int width = 100, height = 100;     // pixels of a cell
  int cells = 1;
  std::vector<float> scale{1}, turn{0}, alpha{1};
  std::vector<Rim> rims;
  float cellScale = 1; // size of a cell, relative to the drawing
  bool trim = false;   // ignores empty borders of the drawing, so that its visible part fills the cell
};
Sheet drawSequence(const Sequence& sequence);

// Draws one character per cell, in the order in which damage numbers use them. `lastCell` is the SVG for the last cell.
Sheet drawGlyphs(std::string_view letters, const std::string& fontFile, int cell, const Rim& rim,
                 const std::string& lastCell);

} // namespace pack
