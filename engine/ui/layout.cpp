#include "engine/ui/layout.h"

#include "engine/base/maths.h"
#include "engine/draw/camera.h"
#include "engine/scene/loop.h"
#include "engine/scene/tree.h"

#include <algorithm>
#include <cmath>

namespace engine {
namespace {

using Flag = NodeData::Flag;

constexpr int kMaxRounds = 32; // a layout may change the size of the container around it, which needs another round

LayoutCounters counters;

bool takesPartInLayout(const NodeData& data) {
  return (data.flags & (Flag::Active | Flag::HasRect | Flag::IgnoresLayout)) == (Flag::Active | Flag::HasRect);
}
// Returns whether the width (axis 0) or the height (axis 1) is fitted to the content. False where the node is
// stretched.
bool followsContent(const NodeData& data, int axis) {
  return data.is(axis ? Flag::FitsHeight : Flag::FitsWidth) && data.anchorMin[axis] == data.anchorMax[axis];
}

// Returns the size of a node. Where it is fitted to the content, measures the picture, text or children; `width` limits
// the text.
vec2 measureNode(uint32_t index, float width);

// Returns the size of the area that the active children cover. Children that are stretched to the node's size don't
// count.
vec2 boundsOfChildren(const NodeData& data) {
  vec2 low(INFINITY), high(-INFINITY);
  for (uint32_t i = data.first; i; i = tree[i].next) {
    const NodeData& child = tree[i];
    if (!takesPartInLayout(child)) continue;
    const vec2 size = measureNode(i, 0);
    const vec2 scale = glm::abs(vec2(child.scale));
    for (int axis = 0; axis < 2; ++axis) {
      if (child.anchorMin[axis] != child.anchorMax[axis]) continue;
      const float begin = child.anchoredPosition[axis] - size[axis] * scale[axis] * child.pivot[axis];
      low[axis] = std::min(low[axis], begin);
      high[axis] = std::max(high[axis], begin + size[axis] * scale[axis]);
    }
  }
  return {high.x > low.x ? high.x - low.x : 0, high.y > low.y ? high.y - low.y : 0};
}

vec2 measureNode(uint32_t index, float width) {
  const NodeData& data = tree[index];
  const vec2 current = data.flags & (Flag::TransformDirty | Flag::SizeDirty) ? tree.upToDate(index).size : data.size;
  const bool fitsWidth = followsContent(data, 0), fitsHeight = followsContent(data, 1);
  if (!fitsWidth && !fitsHeight) return current;
  const auto limited = [](float size, float limit) { return limit > 0 ? std::min(size, limit) : size; };
  if (data.sizeLimit.x > 0) width = width > 0 ? std::min(width, data.sizeLimit.x) : data.sizeLimit.x;
  std::optional<vec2> wanted;
  for (Component* c = data.components; c && !wanted; c = c->next())
    if (c->enabled()) wanted = c->preferredSize(fitsWidth ? width : current.x);
  if (!wanted) wanted = boundsOfChildren(data);
  return {fitsWidth ? limited(wanted->x, data.sizeLimit.x) : current.x,
          fitsHeight ? limited(wanted->y, data.sizeLimit.y) : current.y};
}

int depthOf(uint32_t index) {
  int depth = 0;
  while ((index = tree[index].parent)) ++depth;
  return depth;
}

void layOutNode(Node node) {
  NodeData* data = tree.get(node);
  if (!data) return;
  ++counters.layouts;
  if (followsContent(*data, 0) || followsContent(*data, 1)) {
    const vec2 size = measureNode(node.index, 0);
    tree.setSizeDelta(node.index, {followsContent(*data, 0) ? size.x : data->sizeDelta.x,
                                   followsContent(*data, 1) ? size.y : data->sizeDelta.y});
  }
  for (Component* c = data->components; c; c = c->next())
    if (auto* container = detail::as<Container>(c); container && container->enabled())
      container->arrange(node.size(), true);
  data->flags &= ~Flag::LayoutQueued; // changes by the layout itself don't require another one
}

// Lays out the queued nodes, parents before their children.
void layOutQueued(bool includeHidden) {
  static std::vector<std::pair<int, Node>> nodes;
  for (int round = 0; round < kMaxRounds && !tree.layoutQueue.empty(); ++round) {
    nodes.clear();
    for (std::size_t i = 0; i < tree.layoutQueue.size(); ++i) {
      const Node node = tree.layoutQueue[i];
      const NodeData* data = tree.get(node);
      if (!data) continue;
      if (!includeHidden && !data->is(Flag::Shown)) {
        tree[node.index].flags &= ~Flag::LayoutQueued; // the node is queued again when it is shown
        continue;
      }
      nodes.emplace_back(depthOf(node.index), node);
      // The node's size may change and move its siblings. So this also queues the parent, which the loop then visits.
      if (data->parent && data->flags & (Flag::FitsWidth | Flag::FitsHeight)) tree.contentChanged(data->parent);
    }
    tree.layoutQueue.clear();
    std::sort(nodes.begin(), nodes.end(), [](const auto& a, const auto& b) {
      return a.first != b.first ? a.first < b.first : a.second.index < b.second.index;
    });
    for (const auto& [depth, node] : nodes) layOutNode(node);
  }
}

[[maybe_unused]] const int layoutHandler = Loop::on(Step::Layout, [](float) {
  ui.setSizeDelta(UiCamera::size());
  layOutQueued(false);
});

// Places a child in its container. `at` is measured from the upper left corner, y down. Does not move or resize the
// child along axes on which it is stretched.
void placeChild(uint32_t index, vec2 at, vec2 size) {
  const Node child = tree.handle(index);
  const NodeData& data = tree[index];
  vec2 min = data.anchorMin, max = data.anchorMax, anchored = data.anchoredPosition, delta = data.sizeDelta;
  const vec2 pivot = data.pivot;
  if (min.x == max.x) {
    min.x = max.x = 0;
    anchored.x = at.x + pivot.x * size.x;
    delta.x = size.x;
  }
  if (min.y == max.y) {
    min.y = max.y = 1;
    anchored.y = -at.y - (1 - pivot.y) * size.y;
    delta.y = size.y;
  }
  child.setAnchors(min, max);
  child.setAnchoredPosition(anchored);
  tree.setSizeDelta(index, delta);
}

vec2 alignFactor(Align align) {
  const int i = static_cast<int>(align);
  return {static_cast<float>(i % 3) / 2, static_cast<float>(i / 3) / 2};
}
vec2 paddingSize(const Insets& inner) { return {inner.left + inner.right, inner.top + inner.bottom}; }

// The children of a row or a column. `mainAxis` is the axis along which they follow each other (0: x, 1: y).
struct Line {
  const Container& container;
  vec2 box; // size of the container; 0 on an axis that is fitted to the content
  int mainAxis;
  int crossAxis = 1 - mainAxis;
  vec2 innerSize = box - paddingSize(container.inner);
  // Width at which texts in a column break their lines; 0: no limit.
  float wrapWidth = mainAxis == 1 && box.x > 0 ? innerSize.x : 0;
  // Fraction of their width that texts keep in a row that is too narrow for them.
  float textScale = 1;

  // Visits the children that take space in the line. Children stretched along the line are backgrounds and take none.
  template<class Visit> void forEachChild(Visit visit) const {
    for (uint32_t i = tree[container.node.index].first; i; i = tree[i].next)
      if (takesPartInLayout(tree[i]) && tree[i].anchorMin[mainAxis] == tree[i].anchorMax[mainAxis]) visit(i);
  }
  bool isStretched(uint32_t i) const { return tree[i].anchorMin[crossAxis] != tree[i].anchorMax[crossAxis]; }
  bool shrinks(uint32_t i) const { return mainAxis == 0 && followsContent(tree[i], 0) && tree.handle(i).get<Label>(); }

  vec2 size(uint32_t i) const {
    const vec2 natural = measureNode(i, wrapWidth);
    if (textScale >= 1 || !shrinks(i)) return natural;
    const float height = measureNode(i, natural.x * textScale).y;
    return {natural.x * textScale, followsContent(tree[i], 1) && box.y > 0 ? std::min(height, innerSize.y) : height};
  }

  vec2 measure() {
    const Insets& inner = container.inner;
    const Insets margin = mainAxis == 1 ? Insets{.left = inner.left, .right = inner.right}
                                        : Insets{.top = inner.top, .bottom = inner.bottom};
    vec2 content(0);
    float textWidth = 0;
    int count = 0;
    forEachChild([&](uint32_t i) {
      tree.setMargin(i, isStretched(i) ? margin : Insets{});
      const vec2 size = measureNode(i, wrapWidth);
      content[mainAxis] += size[mainAxis] + (count++ ? container.gap[mainAxis] : 0);
      if (!isStretched(i)) content[crossAxis] = std::max(content[crossAxis], size[crossAxis]);
      if (shrinks(i)) textWidth += size.x;
    });
    if (const float overflow = content.x - innerSize.x; box.x > 0 && overflow > 0.5f && textWidth > 0) {
      textScale = std::max(1 - overflow / textWidth, 0.0f);
      content.x -= textWidth * (1 - textScale);
    }
    return content;
  }

  void placeChildren(vec2 content) const {
    const vec2 alignment = alignFactor(container.align), begin{container.inner.left, container.inner.top};
    vec2 at = begin;
    at[mainAxis] += (innerSize[mainAxis] - content[mainAxis]) * alignment[mainAxis];
    forEachChild([&](uint32_t i) {
      const vec2 size = this->size(i);
      at[crossAxis] = begin[crossAxis] + (innerSize[crossAxis] - size[crossAxis]) * alignment[crossAxis];
      engine::placeChild(i, at, size);
      at[mainAxis] += size[mainAxis] + container.gap[mainAxis];
    });
  }
};

// `box` is the size of the container; 0 on an axis that is fitted to the content.
vec2 arrangeLine(const Container& container, vec2 box, bool apply, int mainAxis) {
  Line line{container, box, mainAxis};
  const vec2 content = line.measure();
  if (apply) line.placeChildren(content);
  return content + paddingSize(container.inner);
}

} // namespace

const LayoutCounters& layoutCounters() { return counters; }

bool fromText(std::string_view text, Fit& value) {
  value = {text.find('w') != text.npos, text.find('h') != text.npos};
  return text.find_first_not_of("wh ") == text.npos;
}

void Container::changed() { markLayoutDirty(node); }

void Container::attached() {
  NodeData& data = tree[node.index];
  data.flags |= Flag::IsContainer;
  if (fit.width) data.flags |= Flag::FitsWidth;
  if (fit.height) data.flags |= Flag::FitsHeight;
  markLayoutDirty(node);
}

void Container::setGap(vec2 newGap) {
  gap = newGap;
  changed();
}

std::optional<vec2> Container::preferredSize(float width) {
  const NodeData& data = tree[node.index];
  const vec2 current = tree.upToDate(node.index).size;
  return arrange({followsContent(data, 0) ? width : current.x, followsContent(data, 1) ? 0 : current.y}, false);
}

vec2 Row::arrange(vec2 box, bool apply) { return arrangeLine(*this, box, apply, 0); }
vec2 Column::arrange(vec2 box, bool apply) { return arrangeLine(*this, box, apply, 1); }

void Grid::setCell(vec2 newCell) {
  cell = newCell;
  changed();
}
void Grid::reserveCells(int count) {
  reservedCells_ = count;
  changed();
}

vec2 Grid::arrange(vec2 box, bool apply) {
  const NodeData& data = tree[node.index];
  int count = 0;
  for (uint32_t i = data.first; i; i = tree[i].next) count += takesPartInLayout(tree[i]);
  count = std::max(count, reservedCells_);
  const vec2 innerSize = box - paddingSize(inner), step = cell + gap;
  int columnCount = columns;
  if (columnCount <= 0)
    columnCount = box.x > 0 && step.x > 0 ? toInt(std::min((innerSize.x + gap.x) / step.x, 1e6f)) : count;
  columnCount = std::clamp(columnCount, 1, std::max(count, 1));
  const int rows = (count + columnCount - 1) / columnCount;
  const vec2 content = count ? vec2(columnCount, rows) * step - gap : vec2(0);
  if (apply) {
    const vec2 begin = vec2(inner.left, inner.top) + (innerSize - content) * alignFactor(align);
    int slot = 0;
    for (uint32_t i = data.first; i; i = tree[i].next) {
      if (!takesPartInLayout(tree[i])) continue;
      placeChild(i, begin + vec2(slot % columnCount, slot / columnCount) * step, cell);
      ++slot;
    }
  }
  return content + paddingSize(inner);
}

vec2 preferredSize(Node node) { return tree.get(node) ? measureNode(node.index, 0) : vec2(0); }

void layoutNow(Node node) {
  if (!node) return;
  const auto queueHidden = [](auto& self, uint32_t index) -> void {
    if (!tree[index].is(Flag::Shown)) tree.contentChanged(index);
    for (uint32_t i = tree[index].first; i; i = tree[i].next) self(self, i);
  };
  queueHidden(queueHidden, node.index);
  layOutQueued(true);
}

KIND("row", Row)
KIND("column", Column)
KIND("grid", Grid)

} // namespace engine
