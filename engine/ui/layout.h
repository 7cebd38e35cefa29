// Containers that arrange their children, and nodes whose size follows their content.
#pragma once

#include "engine/scene/behaviour.h"
#include "engine/text/label.h"

namespace engine {

// Whether the width and the height of a container are fitted to its content.
struct Fit {
  bool width = false, height = false;
};
bool fromText(std::string_view text, Fit& value); // "w", "h", "w h"

// Base of rows, columns and grids. Places the active children in their order, with `gap` between them and `inner` as
// padding around them. Children with opacity 0 keep their space; those with free="yes" are ignored. An element becomes
// a container by its attribute `lay`. After changing a field, call `changed` to request a layout.
struct Container : Component {
  vec2 gap{0}; // between columns and rows
  Insets inner;
  Align align = Align::TopLeft;
  Fit fit;
  FIELDS(Container, gap, inner, align, fit)

  void setGap(vec2 gap);
  void changed();

  void attached() override;
  std::optional<vec2> preferredSize(float width) override;

  // Computes the positions of the children for a container of the size `box`, and applies them if `apply` is true.
  // Returns the size of the content, including padding.
  virtual vec2 arrange(vec2 box, bool apply) = 0;
};

// <row>, <column>: place children one after another, each with its own size. In a column, a child that is stretched
// horizontally, such as one with at="top", gets the full inner width. A child that is stretched vertically is treated
// as a background, which takes no space. In a row, the axes are swapped. Texts in a row shrink if there is not enough
// space.
struct Row : Container {
  vec2 arrange(vec2 box, bool apply) override;
};
struct Column : Container {
  vec2 arrange(vec2 box, bool apply) override;
};
// <grid>: gives all children the size `cell`. `columns` is the number of columns; 0: as many as fit.
struct Grid : Container {
  vec2 cell{100};
  int columns = 0;
  FIELDS_AFTER(Container, Grid, cell, columns)

  void setCell(vec2 cell);
  // Reserves space for `count` children. Children that are added one by one then get their final positions immediately.
  void reserveCells(int count);
  vec2 arrange(vec2 box, bool apply) override;

private:
  int reservedCells_ = 0;
};

// Returns the size of a node. Measures the content if the width or the height is fitted to it.
vec2 preferredSize(Node node);

// Runs all pending layouts immediately instead of at the end of the frame, for code that needs the sizes. Includes
// hidden nodes at and below the given one.
void layoutNow(Node node);

struct LayoutCounters {
  uint64_t layouts = 0; // nodes laid out since the program started
};
const LayoutCounters& layoutCounters();

} // namespace engine
