// A uniform grid that wraps round: a body lies in the cell of its centre, and searches reach as much farther as the
// largest body of the grid is wide. Cells far apart may share a place, so every body found is tested exactly.
#include "engine/physics/bodies.h"

#include "engine/base/log.h"
#include "engine/base/temp.h"
#include "engine/ecs/transform.h"

#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <limits>
#include <vector>

namespace engine {
namespace {

// No battle is that wide; what lies beyond has lost its place.
constexpr float kEdge = 4e6f;

struct Item {
  vec2 at{0}, half{0};
  float round = 0;
  uint32_t layer = 0;
  Entity entity;
  uint32_t group : 3 = 0;
  uint32_t order : 29 = 0; // among all bodies
};

float reachOf(const Item& item) { return std::max(item.half.x, item.half.y) + item.round; }

// Where a circle round `centre` meets a body.
struct Contact {
  vec2 core{0};     // from the nearest point of the body's core (its centre or its box) to the centre
  float length = 0; // of that way
};
Contact contactWith(const Item& item, vec2 centre) {
  const vec2 way = centre - item.at;
  const vec2 core = way - glm::clamp(way, -item.half, item.half);
  return {core, std::sqrt(glm::dot(core, core))};
}

bool touches(const Item& item, vec2 centre, float radius) {
  const vec2 way = centre - item.at;
  const vec2 core = way - glm::clamp(way, -item.half, item.half);
  const float reach = radius + item.round;
  return glm::dot(core, core) <= reach * reach;
}

// The hit of a circle that touches the body where it stands.
Hit hitAt(const Item& item, vec2 centre, vec2 direction) {
  const Contact contact = contactWith(item, centre);
  if (contact.length > item.round) {
    const vec2 normal = contact.core / contact.length;
    return {item.entity, centre - contact.core + normal * item.round, normal, contact.length - item.round};
  }
  vec2 normal = unit(centre - item.at);
  if (normal == vec2(0)) normal = direction == vec2(0) ? vec2(0, 1) : -direction;
  return {item.entity, centre, normal, 0};
}

// The way of a point until it is within `reach` of a core of size `half` round the origin; infinite when it never is.
float wayUntil(vec2 half, float reach, vec2 from, vec2 direction) {
  constexpr float never = std::numeric_limits<float>::infinity();
  const auto untilCorner = [&](vec2 corner) {
    const vec2 way = corner - from;
    const float along = glm::dot(way, direction), aside = way.x * direction.y - way.y * direction.x;
    const float left = reach * reach - aside * aside;
    if (glm::dot(way, way) <= reach * reach) return 0.0f;
    return along <= 0 || left < 0 ? never : std::max(0.0f, along - std::sqrt(left));
  };
  if (half == vec2(0)) return untilCorner(half);
  const vec2 wide = half + reach;
  float enter = 0, leave = never;
  for (int axis = 0; axis < 2; ++axis) {
    if (direction[axis] == 0) {
      if (std::abs(from[axis]) > wide[axis]) return never;
      continue;
    }
    const float side = direction[axis] > 0 ? wide[axis] : -wide[axis];
    enter = std::max(enter, (-side - from[axis]) / direction[axis]);
    leave = std::min(leave, (side - from[axis]) / direction[axis]);
  }
  if (enter > leave) return never;
  const vec2 at = from + direction * enter;
  if (std::abs(at.x) <= half.x || std::abs(at.y) <= half.y) return enter;
  return untilCorner({std::copysign(half.x, at.x), std::copysign(half.y, at.y)});
}

// The hit of a circle that touches the body after that way.
Hit hitAfter(const Item& item, vec2 from, vec2 direction, float way) {
  if (way == 0) return hitAt(item, from, direction);
  const vec2 centre = from + direction * way;
  const Contact contact = contactWith(item, centre);
  vec2 normal = unit(contact.core);
  if (normal == vec2(0)) { // a point on the face of a box: the face that it came from
    const vec2 before = contactWith(item, centre - 0.001f * direction).core;
    normal = unit(std::abs(before.x) > std::abs(before.y) ? vec2(before.x, 0) : vec2(0, before.y));
  }
  return {item.entity, centre - contact.core + normal * item.round, normal, way};
}

// Cells of one size. What is wider than a cell belongs into the next grid.
class Level {
public:
  explicit Level(float cell) : cell_(cell), perCell_(1 / cell) {}

  void clear() {
    loose_.clear();
    reach_ = 0;
  }
  void add(const Item& item) {
    loose_.push_back(item);
    reach_ = std::max(reach_, reachOf(item));
  }
  // Sorts by cell; within a cell the order of `add` stays.
  void sort() {
    std::fill(starts_.begin(), starts_.end(), 0);
    for (const Item& item : loose_) ++starts_[placeOf(item.at) + 1];
    for (std::size_t i = 1; i < starts_.size(); ++i) starts_[i] += starts_[i - 1];
    std::copy_n(starts_.begin(), kPlaces, next_.begin());
    items_.resize(loose_.size());
    for (const Item& item : loose_) items_[next_[placeOf(item.at)]++] = item;
  }

  // Items may be moved; then their cells are out of date until `resort`.
  std::vector<Item>& items() { return items_; }
  const std::vector<Item>& items() const { return items_; }
  float reach() const { return reach_; }
  void resort() {
    std::swap(loose_, items_);
    sort();
  }

  // Visits everything that a circle may touch on its way, and more.
  template<class Visit> void near(vec2 from, vec2 to, float radius, Visit&& visit) const {
    if (items_.empty()) return;
    const float reach = radius + reach_;
    const vec2 low = glm::min(from, to) - reach, high = glm::max(from, to) + reach;
    const uint32_t bottom = cellOf(low.y), top = cellOf(high.y);
    if (top - bottom >= kSide) {
      for (const Item& item : items_) visit(item);
      return;
    }
    const bool slanted = from.x != to.x && from.y != to.y;
    for (uint32_t row = bottom; row <= top; ++row) {
      vec2 span{low.x, high.x};
      if (slanted) span = spanIn(row, from, to - from, reach);
      visitRow(row % kSide * kSide, cellOf(span.x), cellOf(span.y), visit);
    }
  }

private:
  static constexpr uint32_t kSide = 64, kPlaces = kSide * kSide;
  // Adding 1.5 x 2^23 leaves the nearest whole number in the last bits of a float.
  static constexpr float kWhole = 12582912.0f;

  uint32_t cellOf(float x) const { return std::bit_cast<uint32_t>(std::clamp(x * perCell_, -kEdge, kEdge) + kWhole); }
  uint32_t placeOf(vec2 at) const { return cellOf(at.y) % kSide * kSide + cellOf(at.x) % kSide; }

  // From where to where the way comes close to the bodies of one row of cells.
  vec2 spanIn(uint32_t row, vec2 from, vec2 way, float reach) const {
    const float middle = (std::bit_cast<float>(row) - kWhole) * cell_, wide = 0.51f * cell_ + reach;
    const float a = std::clamp((middle - wide - from.y) / way.y, 0.0f, 1.0f);
    const float b = std::clamp((middle + wide - from.y) / way.y, 0.0f, 1.0f);
    return {from.x + std::min(a * way.x, b * way.x) - reach, from.x + std::max(a * way.x, b * way.x) + reach};
  }

  template<class Visit> void visitRow(uint32_t first, uint32_t left, uint32_t right, Visit&& visit) const {
    const auto range = [&](uint32_t from, uint32_t to) {
      for (uint32_t i = starts_[first + from]; i < starts_[first + to]; ++i) visit(items_[i]);
    };
    if (right - left >= kSide) range(0, kSide);
    else if (left % kSide <= right % kSide) range(left % kSide, right % kSide + 1);
    else {
      range(0, right % kSide + 1);
      range(left % kSide, kSide);
    }
  }

  float cell_, perCell_, reach_ = 0;
  std::vector<Item> loose_, items_;
  std::array<uint32_t, kPlaces + 1> starts_{};
  std::array<uint32_t, kPlaces> next_{};
};

// Something that a body has to keep clear of.
struct Obstacle {
  const Item* item;
  Push push;
};

struct Move {
  Item* item;
  vec2 to;
};

} // namespace

struct Bodies::Grid {
  std::array<Level, 2> levels{Level(1), Level(16)};
  std::vector<Hit> hits; // of the query in progress
  std::vector<Move> moves;
  std::vector<Item*> pressed; // close to something that does not give way
  std::vector<Obstacle> obstacles;

  template<class Visit> void near(vec2 from, vec2 to, float radius, Visit&& visit) const {
    for (const Level& level : levels) level.near(from, to, radius, visit);
  }
  std::span<const Hit> keepHits() {
    if (hits.empty()) return {};
    Hit* const kept = static_cast<Hit*>(frameMemory(hits.size() * sizeof(Hit)));
    std::copy(hits.begin(), hits.end(), kept);
    return {kept, hits.size()};
  }
};

Bodies::Bodies() : grid_(std::make_unique<Grid>()) {}
Bodies::~Bodies() = default;

int Bodies::count() const {
  std::size_t count = 0;
  for (const Level& level : grid_->levels) count += level.items().size();
  return static_cast<int>(count);
}

void Bodies::rebuild(World& world) {
  for (Level& level : grid_->levels) level.clear();
  uint32_t order = 0;
  world.each<Body, Any<LocalTransform>>([&](Entity entity, const Body& body, const LocalTransform& place) {
    const float scale = std::abs(place.scale);
    const Item item{
        vec2(place.position), body.half * scale, body.round * scale, body.layer, entity, body.group % 8u, order++};
    if (!(std::abs(item.at.x) < kEdge && std::abs(item.at.y) < kEdge && reachOf(item) < kEdge))
      log(Log::Error, "a body without a proper place stays out of the collision world");
    else grid_->levels[reachOf(item) > 1].add(item);
  });
  for (Level& level : grid_->levels) level.sort();
}

namespace {

bool givesWay(const Push& push) { return push.own > 0 || push.other > 0; }

// Two bodies on one point part along a line that their order gives: the first of them one way, the other the other way.
vec2 partingOf(const Item& own, const Item& other) {
  constexpr float slant = 0.70710678f;
  constexpr vec2 lines[] = {{1, 0}, {slant, slant}, {0, 1}, {-slant, slant}};
  return own.order < other.order ? -lines[(other.order - own.order) % 4] : lines[(own.order - other.order) % 4];
}

struct Exit {
  vec2 to{0};
  float way = 0; // 0: not inside
};

Exit exitFromCircle(const Item& own, vec2 at, const Obstacle& obstacle) {
  const Item& other = *obstacle.item;
  const float reach = obstacle.push.other * other.round + obstacle.push.own * own.round;
  const vec2 way = at - other.at;
  const float squared = glm::dot(way, way);
  if (squared >= reach * reach) return {};
  const float length = std::sqrt(squared);
  return {other.at + (length > 0 ? way / length : partingOf(own, other)) * reach, reach - length};
}

// Where another box goes on, a box has no side: a wall made of boxes is as smooth as one long box.
// solidAt(box, point): another box that keeps `own` out is there.
template<class SolidAt> Exit exitFromBox(const Item& own, vec2 at, const Obstacle& obstacle, SolidAt&& solidAt) {
  constexpr float seam = 0.01f;
  const Item& other = *obstacle.item;
  const float reach = obstacle.push.other * other.round + obstacle.push.own * own.round;
  const vec2 way = at - other.at;
  if (std::abs(way.x) > other.half.x + reach || std::abs(way.y) > other.half.y + reach) return {};

  const vec2 beside = glm::clamp(way, -other.half + seam, other.half - seam);
  const auto goesOn = [&](int axis, float side) {
    vec2 beyond = beside;
    beyond[axis] = side * (other.half[axis] + seam);
    return solidAt(other, other.at + beyond);
  };
  constexpr float none = std::numeric_limits<float>::infinity();
  Exit exit{at, none};
  vec2 core = way;
  for (int axis = 0; axis < 2; ++axis) {
    for (const float side : {-1.0f, 1.0f}) {
      if (goesOn(axis, side)) {
        if (side * way[axis] > other.half[axis]) return {};
        continue;
      }
      const float face = obstacle.push.other * other.half[axis], inside = face - side * way[axis];
      if (inside < 0) core[axis] = side * face;
      if (inside + reach >= exit.way) continue;
      exit = {at, inside + reach};
      exit.to[axis] += side * exit.way;
    }
  }
  if (core == way) return exit.way < none ? exit : Exit{};
  const vec2 out = way - core;
  const float length = std::sqrt(glm::dot(out, out));
  if (length >= reach) return {};
  return {other.at + core + out / length * reach, reach - length};
}

// Out of everything that does not give way itself, the deepest first.
template<class SolidAt> vec2 freePlace(const Item& own, const std::vector<Obstacle>& obstacles, SolidAt&& solidAt) {
  vec2 at = own.at;
  for (int tries = 0; tries < 8; ++tries) {
    Exit farthest;
    for (const Obstacle& obstacle : obstacles) {
      const Exit exit =
          obstacle.item->half == vec2(0) ? exitFromCircle(own, at, obstacle) : exitFromBox(own, at, obstacle, solidAt);
      if (exit.way > farthest.way) farthest = exit;
    }
    if (farthest.way < 1e-5f) break;
    at = farthest.to;
  }
  return at;
}

} // namespace

void Bodies::separate(World& world, const Push (&rules)[8][8]) {
  // How far a body of a group looks for others: beyond their own size, by parts of its own.
  Push looks[8];
  for (int a = 0; a < 8; ++a)
    for (const Push& rule : rules[a])
      looks[a] = {std::max(looks[a].own, rule.own), std::max(looks[a].other, rule.other)};

  Grid& grid = *grid_;
  const auto eachMover = [&](auto&& visit) {
    for (Level& level : grid.levels)
      for (Item& item : level.items())
        if (item.half == vec2(0) && item.round > 0 && givesWay(looks[item.group])) visit(item);
  };
  const auto eachOther = [&](const Item& own, float farther, auto&& visit) {
    const Push& look = looks[own.group];
    const float size = look.own * own.round + farther;
    for (const Level& level : grid.levels) {
      const float radius = size + std::max(0.0f, look.other - 1) * level.reach();
      level.near(own.at, own.at, radius, [&](const Item& other) {
        const vec2 way = own.at - other.at;
        const float reach = size + look.other * other.round;
        if (glm::dot(way, way) >= reach * reach && other.half == vec2(0)) return;
        const Push& rule = rules[own.group][other.group];
        if (&other != &own && givesWay(rule)) visit(other, rule);
      });
    }
  };

  // Who gives way to each other shares the way; all of them move at the same time.
  grid.moves.clear();
  grid.pressed.clear();
  float farthest = 0;
  eachMover([&](Item& own) {
    vec2 move{0};
    bool pressed = false;
    eachOther(own, 0.25f * own.round, [&](const Item& other, const Push& rule) {
      if (other.half != vec2(0) || !givesWay(rules[other.group][own.group])) {
        pressed = true;
        return;
      }
      // Most neighbours of a crowd are close, but do not touch.
      const float reach = rule.other * other.round + rule.own * own.round;
      const vec2 way = own.at - other.at;
      const float squared = glm::dot(way, way);
      if (squared >= reach * reach) return;
      const float length = std::sqrt(squared);
      move += length > 0 ? way * (0.5f * (reach - length) / length) : partingOf(own, other) * (0.5f * reach);
    });
    const float length = std::sqrt(glm::dot(move, move)), most = 0.25f * own.round;
    if (length > most) move *= most / length;
    if (length > 0) grid.moves.push_back({&own, own.at + move});
    if (pressed) grid.pressed.push_back(&own);
    farthest = std::max(farthest, std::min(length, most));
  });
  const auto moveAll = [&] {
    for (const auto& [item, to] : grid.moves) {
      item->at = to;
      if (LocalTransform* const place = world.get<LocalTransform>(item->entity))
        place->position = vec3(to, place->position.z);
    }
  };
  moveAll();
  const bool moved = !grid.moves.empty();

  // The others stand where they are, so the whole way is one's own.
  grid.moves.clear();
  for (Item* const own : grid.pressed) {
    grid.obstacles.clear();
    eachOther(*own, farthest, [&](const Item& other, const Push& rule) {
      if (other.half != vec2(0) || !givesWay(rules[other.group][own->group])) grid.obstacles.push_back({&other, rule});
    });
    const vec2 place = freePlace(*own, grid.obstacles, [&](const Item& box, vec2 point) {
      bool solid = false;
      grid.near(point, point, 0, [&](const Item& other) {
        const vec2 way = glm::abs(point - other.at);
        solid |= &other != &box && givesWay(rules[own->group][other.group]) && way.x <= other.half.x &&
                 way.y <= other.half.y;
      });
      return solid;
    });
    if (place != own->at) grid.moves.push_back({own, place});
  }
  moveAll();
  if (moved || !grid.moves.empty())
    for (Level& level : grid.levels) level.resort();
}

std::span<const Hit> Bodies::overlap(uint32_t layers, vec2 centre, float radius) const {
  grid_->hits.clear();
  grid_->near(centre, centre, radius, [&](const Item& item) {
    if ((item.layer & layers) != 0 && touches(item, centre, radius))
      grid_->hits.push_back(hitAt(item, centre, vec2(0)));
  });
  return grid_->keepHits();
}

std::span<const Hit> Bodies::sweep(uint32_t layers, vec2 from, vec2 direction, float radius, float length) const {
  direction = unit(direction);
  length = std::min(length, 2 * kEdge);
  if (direction == vec2(0) || !(length > 0)) return overlap(layers, from, radius);
  grid_->hits.clear();
  grid_->near(from, from + direction * length, radius, [&](const Item& item) {
    if ((item.layer & layers) == 0) return;
    const float way = wayUntil(item.half, radius + item.round, from - item.at, direction);
    if (way <= length) grid_->hits.push_back(hitAfter(item, from, direction, way));
  });
  return grid_->keepHits();
}

bool Bodies::ray(uint32_t layers, vec2 from, vec2 direction, float length, Hit& nearest) const {
  direction = unit(direction);
  length = std::min(length, 2 * kEdge);
  if (direction == vec2(0) || !(length > 0)) return false;
  const Item* found = nullptr;
  grid_->near(from, from + direction * length, 0, [&](const Item& item) {
    if ((item.layer & layers) == 0 || touches(item, from, 0)) return;
    const float way = wayUntil(item.half, item.round, from - item.at, direction);
    if (way > length || (way == length && found != nullptr)) return;
    length = way;
    found = &item;
  });
  if (found != nullptr) nearest = hitAfter(*found, from, direction, length);
  return found != nullptr;
}

} // namespace engine
