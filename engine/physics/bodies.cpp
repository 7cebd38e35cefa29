// Stores the bodies in a uniform grid that wraps around in both directions, so the world needs no borders. A body is in
// the cell that contains its centre, and searches are enlarged by the radius of the largest body. Bodies that are far
// apart can share a cell, so queries test the exact shape of each body they find.
#include "engine/physics/bodies.h"

#include "engine/base/frame_memory.h"
#include "engine/base/log.h"
#include "engine/ecs/transform.h"

#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <limits>
#include <numeric>
#include <vector>

namespace engine {
namespace {

// Largest valid coordinate. Bodies beyond it are ignored.
constexpr float kMaxCoordinate = 0x3FFFFF;

// A body in the grid: its position, and its collision shape multiplied by the entity's scale.
struct Item {
  vec2 at, halfSize;
  float radius;
  uint32_t layer, group;
  uint32_t order; // index in Grid::entities
};

// The vector from a body to a circle that may touch it.
struct Contact {
  // From the nearest point of a box, or from the centre of a circular body, to the centre of the tested circle.
  vec2 offset{0};
  float length = 0; // length of `offset`
};
Contact contactWith(const Item& item, vec2 centre) {
  const vec2 relative = centre - item.at;
  const vec2 offset = relative - glm::clamp(relative, -item.halfSize, item.halfSize);
  return {offset, std::sqrt(glm::dot(offset, offset))};
}

bool touches(const Item& item, vec2 centre, float radius) {
  const vec2 relative = centre - item.at;
  const vec2 offset = relative - glm::clamp(relative, -item.halfSize, item.halfSize);
  const float reach = radius + item.radius;
  return glm::dot(offset, offset) <= reach * reach;
}

// Returns the hit for a circle that already overlaps the body. `direction` matters only if both centres are equal.
Hit hitAt(const Item& item, Entity entity, vec2 centre, vec2 direction) {
  const Contact contact = contactWith(item, centre);
  if (contact.length > item.radius) {
    const vec2 normal = contact.offset / contact.length;
    return {entity, centre - contact.offset + normal * item.radius, normal, contact.length - item.radius};
  }
  vec2 normal = normalizeOrZero(centre - item.at);
  if (normal == vec2(0)) normal = direction == vec2(0) ? vec2(0, 1) : -direction;
  return {entity, centre, normal, 0};
}

// Returns how far a point moves from `from` in `direction` before its distance to a box is at most `reach`. The box has
// its centre at the origin. Returns infinity if the point never gets that close.
float distanceToContact(vec2 halfSize, float reach, vec2 from, vec2 direction) {
  constexpr float never = std::numeric_limits<float>::infinity();
  const auto untilCorner = [&](vec2 corner) {
    const vec2 toCorner = corner - from;
    const float along = glm::dot(toCorner, direction), aside = toCorner.x * direction.y - toCorner.y * direction.x;
    const float halfChordSquared = reach * reach - aside * aside;
    if (glm::dot(toCorner, toCorner) <= reach * reach) return 0.0f;
    return along <= 0 || halfChordSquared < 0 ? never : std::max(0.0f, along - std::sqrt(halfChordSquared));
  };
  if (halfSize == vec2(0)) return untilCorner(halfSize);
  const vec2 outerHalfSize = halfSize + reach;
  float enter = 0, leave = never;
  for (int axis = 0; axis < 2; ++axis) {
    if (direction[axis] == 0) {
      if (std::abs(from[axis]) > outerHalfSize[axis]) return never;
      continue;
    }
    const float side = direction[axis] > 0 ? outerHalfSize[axis] : -outerHalfSize[axis];
    enter = std::max(enter, (-side - from[axis]) / direction[axis]);
    leave = std::min(leave, (side - from[axis]) / direction[axis]);
  }
  if (enter > leave) return never;
  const vec2 at = from + direction * enter;
  if (std::abs(at.x) <= halfSize.x || std::abs(at.y) <= halfSize.y) return enter;
  return untilCorner({std::copysign(halfSize.x, at.x), std::copysign(halfSize.y, at.y)});
}

// Returns the hit for a circle that touches the body after moving by `distance`.
Hit hitAfter(const Item& item, Entity entity, vec2 from, vec2 direction, float distance) {
  if (distance == 0) return hitAt(item, entity, from, direction);
  const vec2 centre = from + direction * distance;
  const Contact contact = contactWith(item, centre);
  vec2 normal = normalizeOrZero(contact.offset);
  if (normal == vec2(0)) { // on the surface of a box: use the side from which the circle came
    const vec2 before = contactWith(item, centre - 0.001f * direction).offset;
    normal = normalizeOrZero(std::abs(before.x) > std::abs(before.y) ? vec2(before.x, 0) : vec2(0, before.y));
  }
  return {entity, centre - contact.offset + normal * item.radius, normal, distance};
}

// A square grid of square cells. `size` is the side length of a cell.
struct Cells {
  float size;
  uint32_t side, firstCell; // cells per row (a power of two), and index of the first cell in Grid::cellStarts

  // Adding 1.5 * 2^23 to a float rounds it to an integer, which is then in the lowest bits of the sum.
  static constexpr float kRoundingOffset = 12582912.0f;

  uint32_t cellCoordinate(float x) const {
    return std::bit_cast<uint32_t>(std::clamp(x, -kMaxCoordinate, kMaxCoordinate) * (1 / size) + kRoundingOffset);
  }
  // Returns the cell coordinates of x in the lower 32 bits and of y in the upper 32 bits.
  uint64_t cellCoordinates(vec2 at) const { return std::bit_cast<uint64_t>(at * (1 / size) + kRoundingOffset); }
  uint32_t cellIndex(vec2 at) const {
    return firstCell +
           static_cast<uint32_t>((cellCoordinates(at) & (side - 1)) + (cellCoordinates(at) >> 32 & (side - 1)) * side);
  }

  // Returns the range of x in which one row of cells must be searched for bodies that are at most `margin` away from a
  // path. `path` is the vector from the start of the path to its end.
  vec2 spanIn(uint32_t row, vec2 from, vec2 path, float margin) const {
    const float middle = (std::bit_cast<float>(row) - kRoundingOffset) * size, halfHeight = 0.51f * size + margin;
    const float a = std::clamp((middle - halfHeight - from.y) / path.y, 0.0f, 1.0f);
    const float b = std::clamp((middle + halfHeight - from.y) / path.y, 0.0f, 1.0f);
    return {from.x + std::min(a * path.x, b * path.x) - margin, from.x + std::max(a * path.x, b * path.x) + margin};
  }
};

// Bodies whose radius is larger than a fine cell are in the coarse grid, all others in the fine grid.
constexpr Cells kFine{1, 64, 0}, kCoarse{16, 16, 64 * 64};
constexpr uint32_t kCellCount = 64 * 64 + 16 * 16;

// Returns false for NaN and for coordinates beyond kMaxCoordinate. A valid coordinate becomes a float between 2^23 and
// 2^24, and the upper 9 bits of all such floats are equal.
bool isInRange(vec2 at) { return (kFine.cellCoordinates(at) & 0xFF800000FF800000) == 0x4B0000004B000000; }

// A fixed body that another body must not overlap, and the minimum distance between the two.
struct Obstacle {
  const Item* item;
  SeparationRule rule;
};

// A body and its new position.
struct Move {
  Item* item;
  vec2 to;
};

// A body that may be blocked by bodies that don't give way.
struct BlockedBody {
  Item* item;
  const vec2* from; // position after the last frame; null if unknown, or if no boxes block the body
};

// State of a movable body after the last `separate`.
struct BodyHistory {
  // Generation of the entity, and number of the frame in which `separate` last processed it.
  uint32_t generation = 0, frame = 0;
  vec2 position{0}; // final position in that frame
  vec2 push{0};     // how far other bodies pushed it
};

// Returns whether a body with this rule gives way.
bool isActive(const SeparationRule& rule) { return rule.ownScale > 0 || rule.otherScale > 0; }

} // namespace

struct Bodies::Grid {
  std::vector<Item> items; // sorted by cell
  // Index of each cell's first item. Bodies out of range are in an extra cell at the end.
  std::array<uint32_t, kCellCount + 3> cellStarts{};
  float fineRadius = 0, coarseRadius = 0; // radius of the largest body in each grid
  uint32_t boxGroups = 0;                 // one bit per group that contains boxes

  // One entry per body, in the order in which `rebuild` visits them.
  std::vector<Item> unsorted;
  std::vector<uint16_t> cellIndices;
  std::vector<Entity> entities;

  std::vector<Hit> hits;                           // results of the current query
  SeparationRule rules[8][8]{}, largestRules[8]{}; // `largestRules`: the largest values of each group's rules
  std::vector<BodyHistory> histories;              // by entity index
  uint32_t frame = 1;
  std::vector<Move> moves;
  std::vector<BlockedBody> blocked;
  std::vector<Obstacle> circles, boxes; // fixed circles and boxes near the current body

  void resize(std::size_t count) {
    unsorted.resize(count);
    cellIndices.resize(count);
    entities.resize(count);
  }
  // Turns the number of items per cell into start indices. Works on blocks of 16 cells: most blocks are empty, and the
  // CPU can sum the others in parallel.
  void computePrefixSums() {
    constexpr uint32_t kBlock = 16;
    uint32_t before = 0;
    std::size_t start = 0;
    for (; start + kBlock <= cellStarts.size(); start += kBlock) {
      uint32_t* const counts = cellStarts.data() + start;
      uint32_t blockSum = 0;
      for (uint32_t i = 0; i < kBlock; ++i) blockSum += counts[i];
      if (blockSum == 0) {
        for (uint32_t i = 0; i < kBlock; ++i) counts[i] = before;
        continue;
      }
      uint32_t sum = before;
      for (uint32_t i = 0; i < kBlock; ++i) counts[i] = sum += counts[i];
      before += blockSum;
    }
    for (; start < cellStarts.size(); ++start) cellStarts[start] = before += cellStarts[start];
  }
  // Sorts the bodies by cell. Within a cell, they keep the order of `rebuild`.
  void sort(std::size_t count) {
    cellStarts.fill(0);
    float largestFine = 0, largestCoarse = 0;
    uint32_t groups = 0;
    const Item* const source = unsorted.data();
    uint16_t* const cellOf = cellIndices.data();
    for (std::size_t i = 0; i < count; ++i) {
      const Item& item = source[i];
      const float size = std::max(item.halfSize.x, item.halfSize.y), reach = size + item.radius;
      groups |= static_cast<uint32_t>(size > 0) << item.group;
      uint32_t cell = kFine.cellIndex(item.at);
      if (!isInRange(item.at)) cell = kCellCount;
      else if (reach > kFine.size) {
        cell = kCoarse.cellIndex(item.at);
        largestCoarse = std::max(largestCoarse, reach);
      } else largestFine = std::max(largestFine, reach);
      cellOf[i] = static_cast<uint16_t>(cell);
      ++cellStarts[cell + 2];
    }
    boxGroups = groups;
    fineRadius = largestFine;
    coarseRadius = largestCoarse;
    computePrefixSums();
    // Here, cellStarts[i + 1] is the start of cell i. Each body that is added to cell i increments this
    // entry, which ends up as the start of cell i + 1.
    items.resize(count);
    Item* const sorted = items.data();
    for (std::size_t i = 0; i < count; ++i) sorted[cellStarts[cellOf[i] + 1u]++] = source[i];
    items.resize(cellStarts[kCellCount]);
    if (items.size() != count) log(Log::Error, "ignoring collision bodies with a non-finite or too large position");
  }

  // Visits all bodies that a circle may touch while it moves from `from` to `to`, and some nearby bodies that it
  // doesn't touch.
  template<class Visit> void visitNear(vec2 from, vec2 to, float radius, Visit&& visit) const {
    visitNear(kFine, fineRadius, from, to, radius, visit);
    visitNear(kCoarse, coarseRadius, from, to, radius, visit);
  }
  template<class Visit>
  void visitNear(const Cells& cells, float largestRadius, vec2 from, vec2 to, float radius, Visit&& visit) const {
    // `side` is the number of cells per row. `mask` wraps cell coordinates around the edges of the grid.
    const uint32_t side = cells.side, mask = side - 1;
    if (cellStarts[cells.firstCell] == cellStarts[cells.firstCell + side * side]) return;
    const auto visitCells = [&](uint32_t first, uint32_t end) {
      for (uint32_t i = cellStarts[first]; i < cellStarts[end]; ++i) visit(items[i]);
    };
    const float reach = radius + largestRadius;
    const vec2 low = glm::min(from, to) - reach, high = glm::max(from, to) + reach;
    const uint32_t bottom = cells.cellCoordinate(low.y), top = cells.cellCoordinate(high.y);
    if (top - bottom >= side) return visitCells(cells.firstCell, cells.firstCell + side * side);
    const bool slanted = from.x != to.x && from.y != to.y;
    for (uint32_t row = bottom; row <= top; ++row) {
      const vec2 span = slanted ? cells.spanIn(row, from, to - from, reach) : vec2(low.x, high.x);
      const uint32_t first = cells.firstCell + (row & mask) * side;
      const uint32_t left = cells.cellCoordinate(span.x), right = cells.cellCoordinate(span.y);
      if (right - left >= side) visitCells(first, first + side);
      else if ((left & mask) <= (right & mask)) visitCells(first + (left & mask), first + (right & mask) + 1);
      else {
        visitCells(first, first + (right & mask) + 1);
        visitCells(first + (left & mask), first + side);
      }
    }
  }

  // Visits the bodies that `own` would have to move away from if it were at `centre`, and those up to `margin` farther
  // away.
  template<class Visit> void visitNeighbours(const Item& own, vec2 centre, float margin, Visit&& visit) const {
    const SeparationRule& largestRule = largestRules[own.group];
    const float size = largestRule.ownScale * own.radius + margin;
    const auto visitGrid = [&](const Cells& cells, float largestRadius) {
      const float radius = size + std::max(0.0f, largestRule.otherScale - 1) * largestRadius;
      visitNear(cells, largestRadius, centre, centre, radius, [&](const Item& other) {
        const vec2 relative = centre - other.at;
        const float reach = size + largestRule.otherScale * other.radius;
        if (glm::dot(relative, relative) >= reach * reach && other.halfSize == vec2(0)) return;
        const SeparationRule& rule = rules[own.group][other.group];
        if (&other != &own && isActive(rule)) visit(other, rule);
      });
    };
    visitGrid(kFine, fineRadius);
    visitGrid(kCoarse, coarseRadius);
  }
  // Returns whether `other` never gives way to `own`. Boxes never give way to anything.
  bool isFixed(const Item& own, const Item& other) const {
    return other.halfSize != vec2(0) || !isActive(rules[other.group][own.group]);
  }
  vec2 moveClearOfFixed(const Item& own, const vec2* from);

  // Copies the results of the query to frame memory, where they stay valid until the end of the frame.
  std::span<const Hit> keepHits() {
    if (hits.empty()) return {};
    Hit* const copy = static_cast<Hit*>(frameMemory(hits.size() * sizeof(Hit)));
    std::copy(hits.begin(), hits.end(), copy);
    return {copy, hits.size()};
  }
};

Bodies::Bodies() : grid_(std::make_unique<Grid>()) {}
Bodies::~Bodies() = default;

int Bodies::count() const { return static_cast<int>(grid_->items.size()); }

void Bodies::rebuild(World& world) {
  Grid& grid = *grid_;
  if (grid.unsorted.size() < world.count<Body>()) grid.resize(2 * world.count<Body>());
  Item* const unsorted = grid.unsorted.data();
  Entity* const entities = grid.entities.data();
  uint32_t count = 0;
  world.each<Body, LocalTransform>([&](Entity entity, const Body& body, const LocalTransform& transform) {
    const float scale = std::abs(transform.scale);
    entities[count] = entity;
    Item& item = unsorted[count];
    item.at = vec2(transform.position);
    item.halfSize = body.halfSize * scale;
    item.radius = body.radius * scale;
    item.layer = body.layer;
    item.group = body.group % 8;
    item.order = count;
    ++count;
  });
  grid.sort(count);
}

namespace {

// Returns the direction in which `own` moves away from a body at the same position. Depends on the order of the two, so
// that they part in opposite directions and the result is reproducible.
vec2 tieBreakDirection(const Item& own, const Item& other) {
  constexpr float slant = 0.70710678f;
  constexpr vec2 directions[] = {{1, 0}, {slant, slant}, {0, 1}, {-slant, slant}};
  return own.order < other.order ? -directions[(other.order - own.order) % 4]
                                 : directions[(own.order - other.order) % 4];
}

// The nearest position at which a body no longer overlaps another one, and the depth of the overlap.
struct PushOut {
  vec2 to{0};
  float depth = 0; // 0: no overlap
};

PushOut pushOutOfCircle(const Item& own, vec2 at, const Obstacle& obstacle) {
  const Item& other = *obstacle.item;
  const float reach = obstacle.rule.otherScale * other.radius + obstacle.rule.ownScale * own.radius;
  const vec2 relative = at - other.at;
  const float squared = glm::dot(relative, relative);
  if (squared >= reach * reach) return {};
  const float length = std::sqrt(squared);
  return {other.at + (length > 0 ? relative / length : tieBreakDirection(own, other)) * reach, reach - length};
}

// Tolerance for boxes. A smaller gap between two boxes counts as closed, and a smaller overlap with a box counts as
// mere contact.
constexpr float kBoxTolerance = 0.01f;

// Returns the shortest way out of a box. Skips sides where another box adjoins, so that a wall of boxes is as smooth as
// one long box. solidAt(box, point) returns whether any other box than `box` blocks `own` at the point.
template<class SolidAt> PushOut pushOutOfBox(const Item& own, vec2 at, const Obstacle& obstacle, SolidAt&& solidAt) {
  const Item& other = *obstacle.item;
  const float reach = obstacle.rule.otherScale * other.radius + obstacle.rule.ownScale * own.radius;
  const vec2 relative = at - other.at;
  if (std::abs(relative.x) > other.halfSize.x + reach || std::abs(relative.y) > other.halfSize.y + reach) return {};

  const vec2 nearestInside = glm::clamp(relative, -other.halfSize + kBoxTolerance, other.halfSize - kBoxTolerance);
  const auto hasAdjoiningBox = [&](int axis, float side) {
    vec2 beyond = nearestInside;
    beyond[axis] = side * (other.halfSize[axis] + kBoxTolerance);
    return solidAt(other, other.at + beyond);
  };
  constexpr float infinity = std::numeric_limits<float>::infinity();
  PushOut shortest{at, infinity};
  vec2 nearest = relative;
  for (int axis = 0; axis < 2; ++axis) {
    for (const float side : {-1.0f, 1.0f}) {
      if (hasAdjoiningBox(axis, side)) {
        if (side * relative[axis] > other.halfSize[axis]) return {};
        continue;
      }
      const float faceDistance = obstacle.rule.otherScale * other.halfSize[axis],
                  depthInside = faceDistance - side * relative[axis];
      if (depthInside < 0) nearest[axis] = side * faceDistance;
      if (depthInside + reach >= shortest.depth) continue;
      shortest = {at, depthInside + reach};
      shortest.to[axis] += side * shortest.depth;
    }
  }
  if (nearest == relative) return shortest.depth < infinity ? shortest : PushOut{};
  const vec2 outward = relative - nearest;
  const float length = std::sqrt(glm::dot(outward, outward));
  if (length >= reach) return {};
  return {other.at + nearest + outward / length * reach, reach - length};
}

// Returns a position outside all obstacles. Resolves the deepest overlap first.
template<class SolidAt>
vec2 resolveOverlaps(const Item& own, vec2 at, std::span<const Obstacle> circles, std::span<const Obstacle> boxes,
                     SolidAt&& solidAt) {
  for (int tries = 0; tries < 8; ++tries) {
    PushOut deepest;
    const auto consider = [&](const PushOut& pushOut) {
      if (pushOut.depth > deepest.depth) deepest = pushOut;
    };
    for (const Obstacle& circle : circles) consider(pushOutOfCircle(own, at, circle));
    for (const Obstacle& box : boxes) consider(pushOutOfBox(own, at, box, solidAt));
    if (deepest.depth < 1e-5f) break;
    at = deepest.to;
  }
  return at;
}

// Moves from `at` to `to`, first along x, then along y. A box blocks the movement along one axis only, so that the body
// slides along the box.
template<class SolidAt>
vec2 slide(const Item& own, vec2 at, vec2 to, std::span<const Obstacle> boxes, SolidAt&& solidAt) {
  for (int axis = 0; axis < 2; ++axis) {
    const int across = 1 - axis;
    for (const auto& [box, rule] : boxes) {
      const float ownReach = rule.ownScale * own.radius,
                  faceDistance = rule.otherScale * box->halfSize[axis] + ownReach;
      const float side = to[axis] > at[axis] ? -1.0f : 1.0f; // side of the box that the body would hit
      if (side * (at[axis] - box->at[axis]) < faceDistance - kBoxTolerance ||
          side * (to[axis] - box->at[axis]) >= faceDistance)
        continue;
      const float beside = at[across] - box->at[across], end = box->halfSize[across] + kBoxTolerance;
      // The body is beside the box and can pass, unless another box adjoins there and both form a wall.
      if (std::abs(beside) > rule.otherScale * box->halfSize[across] + ownReach - kBoxTolerance) {
        vec2 beyond;
        beyond[axis] = side * (rule.otherScale * box->halfSize[axis] - kBoxTolerance);
        beyond[across] = std::copysign(end, beside);
        if (std::abs(beside) > end || !solidAt(*box, box->at + beyond)) continue;
      }
      to[axis] = box->at[axis] + side * faceDistance;
    }
    at[axis] = to[axis];
  }
  return at;
}

} // namespace

// Returns a position where `own` overlaps no body that blocks it. `from` is the previous position: if it is given, the
// body can't pass through a wall on its way.
vec2 Bodies::Grid::moveClearOfFixed(const Item& own, const vec2* from) {
  circles.clear();
  boxes.clear();
  const vec2 path = from ? own.at - *from : vec2(0);
  const float length = std::sqrt(glm::dot(path, path));
  visitNeighbours(own, own.at - 0.5f * path, own.radius + 0.5f * length,
                  [&](const Item& other, const SeparationRule& rule) {
                    if (isFixed(own, other)) (other.halfSize == vec2(0) ? circles : boxes).push_back({&other, rule});
                  });
  const auto solidAt = [&](const Item& box, vec2 point) {
    bool solid = false;
    visitNear(point, point, 0, [&](const Item& other) {
      const vec2 relative = glm::abs(point - other.at);
      solid |= &other != &box && isActive(rules[own.group][other.group]) && relative.x <= other.halfSize.x &&
               relative.y <= other.halfSize.y;
    });
    return solid;
  };
  if (!from || boxes.empty()) return resolveOverlaps(own, own.at, circles, boxes, solidAt);

  constexpr float kStep = 0.25f; // Walls are at least this thick, so that no step passes through one.
  const int steps = static_cast<int>(std::min(length / kStep, 1000.0f)) + 1;
  vec2 at = *from;
  for (int i = 0; i < steps; ++i) {
    const vec2 next = steps == 1 ? own.at : at + path / static_cast<float>(steps);
    at = slide(own, at, resolveOverlaps(own, next, circles, {}, solidAt), boxes, solidAt);
  }
  return at;
}

void Bodies::separate(World& world, const SeparationRule (&rules)[8][8]) {
  Grid& grid = *grid_;
  bool blockedByBoxes[8]{}; // whether existing boxes block bodies of the group
  for (int a = 0; a < 8; ++a) {
    grid.largestRules[a] = {};
    for (int b = 0; b < 8; ++b) {
      const SeparationRule& rule = grid.rules[a][b] = rules[a][b];
      grid.largestRules[a] = {std::max(grid.largestRules[a].ownScale, rule.ownScale),
                              std::max(grid.largestRules[a].otherScale, rule.otherScale)};
      blockedByBoxes[a] |= isActive(rule) && (grid.boxGroups >> b & 1) != 0;
    }
  }
  const uint32_t previousFrame = grid.frame++;
  uint32_t maxIndex = 0;
  for (const Item& item : grid.items) maxIndex = std::max(maxIndex, grid.entities[item.order].index);
  if (maxIndex >= grid.histories.size()) grid.histories.resize(maxIndex + maxIndex / 2 + 1);

  // Each of two overlapping bodies moves by half of the overlap, and all bodies move at the same time. 90 % of a body's
  // last push is added to its move, so that a push spreads through a crowd without jitter.
  constexpr float kPushKept = 0.9f;
  grid.moves.clear();
  grid.blocked.clear();
  for (Item& own : grid.items) {
    if (own.halfSize != vec2(0) || own.radius <= 0 || !isActive(grid.largestRules[own.group])) continue;
    vec2 move{0};
    bool isBlocked = blockedByBoxes[own.group];
    grid.visitNeighbours(own, own.at, 0.25f * own.radius, [&](const Item& other, const SeparationRule& rule) {
      if (grid.isFixed(own, other)) {
        isBlocked = true;
        return;
      }
      // Most neighbours in a crowd are close, but don't overlap, so this test comes before the square root.
      const float reach = rule.otherScale * other.radius + rule.ownScale * own.radius;
      const vec2 relative = own.at - other.at;
      const float squared = glm::dot(relative, relative);
      if (squared >= reach * reach) return;
      const float length = std::sqrt(squared);
      move +=
          length > 0 ? relative * (0.5f * (reach - length) / length) : tieBreakDirection(own, other) * (0.5f * reach);
    });
    const Entity entity = grid.entities[own.order];
    BodyHistory& history = grid.histories[entity.index];
    const bool hasHistory = history.generation == entity.generation && history.frame == previousFrame;
    if (move != vec2(0)) {
      if (hasHistory) move += kPushKept * history.push;
      const float length = std::sqrt(glm::dot(move, move)), maxLength = 0.25f * own.radius;
      if (length > maxLength) move *= maxLength / length;
      grid.moves.push_back({&own, own.at + move});
    }
    if (isBlocked)
      grid.blocked.push_back({&own, hasHistory && blockedByBoxes[own.group] ? &history.position : nullptr});
    else history.position = own.at + move;
    history.push = move;
    history.generation = entity.generation;
    history.frame = grid.frame;
  }
  const auto moveAll = [&] {
    for (const auto& [item, to] : grid.moves) {
      item->at = to;
      if (LocalTransform* const transform = world.get<LocalTransform>(grid.entities[item->order]))
        transform->position = vec3(to, transform->position.z);
    }
  };
  moveAll();
  const bool moved = !grid.moves.empty();

  // A body that overlaps a fixed body moves by the full overlap, because the fixed body doesn't move. `from` points to
  // the body's position after the last frame; it is null if that position is unknown or if no boxes block the body.
  grid.moves.clear();
  for (const auto& [own, from] : grid.blocked) {
    const vec2 position = grid.moveClearOfFixed(*own, from);
    if (position != own->at) grid.moves.push_back({own, position});
    grid.histories[grid.entities[own->order].index].position = position;
  }
  moveAll();
  if (!moved && grid.moves.empty()) return;
  std::copy(grid.items.begin(), grid.items.end(), grid.unsorted.begin());
  grid.sort(grid.items.size());
}

vec2 Bodies::moveAndSlide(Entity body, vec2 to) const {
  Grid& grid = *grid_;
  const BodyHistory* const history = body.index < grid.histories.size() ? &grid.histories[body.index] : nullptr;
  if (!history || history->generation != body.generation || history->frame != grid.frame) return to;
  Item own;
  bool found = false;
  grid.visitNear(history->position, history->position, 0, [&](const Item& item) {
    if (grid.entities[item.order] == body) own = item, found = true;
  });
  if (!found) return to;
  const vec2 from = std::exchange(own.at, to);
  return grid.moveClearOfFixed(own, &from);
}

std::span<const Hit> Bodies::overlap(uint32_t layers, vec2 centre, float radius) const {
  grid_->hits.clear();
  grid_->visitNear(centre, centre, radius, [&](const Item& item) {
    if ((item.layer & layers) != 0 && touches(item, centre, radius))
      grid_->hits.push_back(hitAt(item, grid_->entities[item.order], centre, vec2(0)));
  });
  return grid_->keepHits();
}

std::span<const Hit> Bodies::sweep(uint32_t layers, vec2 from, vec2 direction, float radius, float length) const {
  direction = normalizeOrZero(direction);
  length = std::min(length, 2 * kMaxCoordinate);
  if (direction == vec2(0) || !(length > 0)) return overlap(layers, from, radius);
  grid_->hits.clear();
  grid_->visitNear(from, from + direction * length, radius, [&](const Item& item) {
    if ((item.layer & layers) == 0) return;
    const float distance = distanceToContact(item.halfSize, radius + item.radius, from - item.at, direction);
    if (distance <= length)
      grid_->hits.push_back(hitAfter(item, grid_->entities[item.order], from, direction, distance));
  });
  return grid_->keepHits();
}

bool Bodies::ray(uint32_t layers, vec2 from, vec2 direction, float length, Hit& nearest) const {
  direction = normalizeOrZero(direction);
  length = std::min(length, 2 * kMaxCoordinate);
  if (direction == vec2(0) || !(length > 0)) return false;
  const Item* found = nullptr;
  // Searches the ray piece by piece: a hit on one piece is nearer than all hits on later ones.
  constexpr float kPieceLength = 3;
  for (float begin = 0; begin < length && found == nullptr; begin += kPieceLength) {
    const float end = std::min(begin + kPieceLength, length);
    float best = end;
    grid_->visitNear(from + direction * begin, from + direction * end, 0, [&](const Item& item) {
      if ((item.layer & layers) == 0 || touches(item, from, 0)) return;
      const float distance = distanceToContact(item.halfSize, item.radius, from - item.at, direction);
      if (distance > best || (distance == best && found != nullptr)) return;
      best = distance;
      found = &item;
    });
    if (found != nullptr) length = best;
  }
  if (found != nullptr) nearest = hitAfter(*found, grid_->entities[found->order], from, direction, length);
  return found != nullptr;
}

} // namespace engine
