// Containers that place their children, and sizes that follow the content.
#pragma once

#include "engine/scene/behaviour.h"
#include "engine/text/label.h"

namespace engine {

// Which sides of a container follow its content.
struct Fit {
  bool width = false, height = false;
};
bool fromText(std::string_view text, Fit& value); // "w", "h", "w h"

// Places the active children in their order, with `gap` between them and `inner` around; those hidden by opacity keep
// their place, and those that are `free` have one of their own. Stands on any element that says lay="row". Changes of
// the fields count from the next layout on, which `changed` asks for.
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

  // Works out the places in a box of that size, and puts the children there when asked to; returns the content's size,
  // padding included.
  virtual vec2 arrange(vec2 box, bool apply) = 0;
};

// <row>, <column>: children keep their own sizes. One that is stretched across the line (at="top" in a column) is as
// wide as the room within; one that is stretched along it lies behind the others. Texts that find no room in a row give
// way.
struct Row : Container {
  vec2 arrange(vec2 box, bool apply) override;
};
struct Column : Container {
  vec2 arrange(vec2 box, bool apply) override;
};
// <grid>: all children get the size of a cell; as many columns as fit, or `columns`.
struct Grid : Container {
  vec2 cell{100};
  int columns = 0;
  FIELDS_AFTER(Container, Grid, cell, columns)

  void setCell(vec2 cell);
  // Keeps room for that many, so that those who come one by one find their final places.
  void reserveCells(int count);
  vec2 arrange(vec2 box, bool apply) override;

private:
  int expected_ = 0;
};

// The size that a node takes: its own, and that of its content where it follows that.
vec2 preferredSize(Node node);

// Lays out everything that changed at or below the node, for code that measures at once. The rest waits for the end of
// the frame.
void layoutNow(Node node);

struct LayoutCounters {
  uint64_t layouts = 0; // containers placed and sizes worked out since the start
};
const LayoutCounters& layoutCounters();

} // namespace engine
