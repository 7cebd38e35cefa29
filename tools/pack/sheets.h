// Draws the sheets of creatures, heroes and effects from single drawings.
#pragma once

#include "tools/pack/drawing.h"
#include "tools/pack/motion.h"

#include <functional>
#include <vector>

namespace pack {

struct Sheet {
  int columns = 1, rows = 1;
  Image image;
};

struct CreatureDrawing {
  std::string svg;
  int boxSize = 100;      // pixels of the drawing's box
  float cellScale = 1.3f; // size of a cell in boxes
  std::vector<Rim> rims;  // from the inside out
};

// One cell for each pose.
Sheet drawMotion(const CreatureDrawing& body, const std::function<Pose(int)>& pose, bool awake = false);
// White and wide awake for two pictures, then six pieces and some crumbs fly apart.
Sheet drawDeath(const CreatureDrawing& body, const std::string& crumbs);

// A picture or a short sequence of them: values run evenly through the given ones.
struct Sequence {
  std::vector<std::string> drawings; // as SVG; several share the cells evenly
  int width = 100, height = 100;     // pixels of a cell
  int cells = 1;
  std::vector<float> scale{1}, turn{0}, alpha{1};
  std::vector<Rim> rims;
  float cellScale = 1; // the drawing fills 1 / room of the cell
  bool trim = false;   // what stands small in its box fills the cell
};
Sheet drawSequence(const Sequence& from);

// Digits, signs and letters with an edge, one to a cell, in the order that damage numbers address them.
Sheet drawGlyphs(std::string_view letters, const std::string& fontFile, int cell, const Rim& rim,
                 const std::string& lastCell);

} // namespace pack
