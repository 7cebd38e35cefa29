// Style, position and movement of the numbers that show hits, heals and dodges.
#include "engine/base/frame_memory.h"
#include "engine/ecs/transform.h"
#include "game/combat/presentation/systems.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/creature.h"
#include "game/combat/world/requests.h"

#include <algorithm>
#include <limits>
#include <optional>
#include <vector>

namespace Combat {
namespace {

constexpr int kPlus = 1, kPercent = 5; // signs, numbered as in DamageNumberCreateBuffer
constexpr vec2 kSpread{0.45f, 0.3f};   // random offset, because two numbers in one spot look like a single longer one

vec4 colorOf(ENumberType type) {
  switch (type) {
  case ENumberType::Lighting: return {0, 1, 1, 1};
  case ENumberType::Fire: return {1, 0.5f, 0, 1};
  case ENumberType::Curse: return {1, 0.25f, 1, 1};
  case ENumberType::Melt: return {1, 0.35f, 0.3f, 1};
  case ENumberType::Range: return {1, 0.8f, 0.75f, 1};
  case ENumberType::Poison: return {0.2f, 0.8f, 0.3f, 1};
  default: return vec4(1);
  }
}

DamageNumberCreateBuffer makeNumber(const CreateDamageNumberBuffer& hit, bool onHero) {
  DamageNumberCreateBuffer number{.Number = hit.Value, .FlyDir = hit.Dir};
  const auto setStyle = [&](float size, vec4 color) {
    number.ToScale = size;
    number.Color = color;
  };
  if (hit.IsDodge) {
    setStyle(1.2f, {1, 1, 0, 1});
    number.IsMiss = true;
  } else if (hit.IsCure) {
    setStyle(1.2f, {0, 1, 0, 1});
    number.PrefixMark = kPlus;
  } else if (onHero) {
    setStyle(1.5f, {1, 0, 0, 1});
  } else if (hit.IsSuperCrit) {
    setStyle(2, {1, 0.5f, 0, 1});
  } else if (hit.IsCrit) {
    setStyle(1.5f, {1, 1, 0, 1});
  } else if (hit.IsPercent) {
    setStyle(1.25f, {0, 0.8f, 1, 1});
    number.SuffixMark = kPercent;
  } else {
    setStyle(1.1f, colorOf(hit.Type));
    number.IsMelt = hit.Type == ENumberType::Melt;
  }
  return number;
}

// ---- placement: numbers of quick hits on one monster must not cover each other

constexpr float kLaunchSpeed = 5, kGravity = 15.8f, kPopTime = 0.15f;
constexpr float kGlyphWidth = 0.15f, kGlyphHeight = 0.22f; // size of a glyph at scale 1

struct Trajectory {
  vec2 position{0}, velocity{0};
  vec2 halfSize{0}; // half of the number's largest size
  float gravity = kGravity;

  vec2 after(float seconds) const {
    return position + velocity * seconds - vec2(0, 0.5f * gravity * seconds * seconds);
  }
};

Trajectory trajectoryOf(World& world, Entity entity, const DamageNumberProperties& number, vec2 position) {
  const Children* glyphs = world.get<Children>(entity);
  const float count = glyphs ? static_cast<float>(glyphs->size()) : 1;
  return {position, vec2(number.Velocity), 0.5f * number.toScale * vec2(kGlyphWidth * count, kGlyphHeight)};
}

// Returns the share of the number's area that other numbers cover, averaged over the next 0.6 s. Exceeds 1 if several
// numbers overlap it.
float coveredShare(const Trajectory& number, const FrameList<Trajectory>& others) {
  constexpr float kMoments[] = {0.05f, 0.15f, 0.25f, 0.35f, 0.45f, 0.6f};
  float sum = 0;
  for (const float moment : kMoments)
    for (const Trajectory& other : others) {
      const vec2 overlap = number.halfSize + other.halfSize - glm::abs(number.after(moment) - other.after(moment));
      if (overlap.x > 0 && overlap.y > 0) sum += overlap.x * overlap.y;
    }
  return sum / (4 * number.halfSize.x * number.halfSize.y * static_cast<float>(std::size(kMoments)));
}

// The trajectories of all visible numbers, including those placed earlier in this frame.
using ActiveNumbers = FrameList<Trajectory>;
ActiveNumbers activeNumbers(World& world) {
  ActiveNumbers active;
  world.each<DamageNumberProperties, LocalTransform>(
      [&](Entity entity, const DamageNumberProperties& number, const LocalTransform& transform) {
        if (number.Init && !number.Hidden)
          active.push(trajectoryOf(world, entity, number, vec2(transform.position) + number.DisplayOffset));
      });
  return active;
}

// Returns the nearby damage numbers that a new number must not overlap. For a plain hit, the result also contains the
// area of the hero.
FrameList<Trajectory> neighboursOf(World& world, const ActiveNumbers& active, vec2 position, bool isPlain) {
  constexpr float kNearDistance = 3;
  constexpr std::ptrdiff_t kMaxNeighbours = 8; // checks only the nearest numbers, because others hardly overlap
  const auto distance = [&](const Trajectory& other) { return glm::distance(other.position, position); };
  FrameList<Trajectory> others;
  for (const Trajectory& other : active)
    if (distance(other) < kNearDistance) others.push(other);
  if (others.size() > kMaxNeighbours) {
    std::partial_sort(others.begin(), others.begin() + kMaxNeighbours, others.end(),
                      [&](const Trajectory& a, const Trajectory& b) { return distance(a) < distance(b); });
    while (others.size() > kMaxNeighbours) others.removeAt(others.size() - 1);
  }
  const LocalTransform* hero = world.get<LocalTransform>(LocalPlayer(world));
  if (isPlain && hero) others.push({vec2(hero->position), vec2(0), {0.45f, 0.7f}, 0});
  return others;
}

// Returns the offsets to try for a new number, nearest first.
const std::vector<vec2>& offsetsByDistance() {
  static const std::vector<vec2> offsets = [] {
    constexpr float kStep = 0.3f;
    std::vector<vec2> offsets;
    for (const int up : {0, 1, -1, 2, -2, 3})
      for (const int right : {0, 1, -1, 2, -2, 3, -3}) offsets.push_back(kStep * vec2(right, up));
    std::ranges::stable_sort(offsets, {}, [](vec2 offset) { return glm::dot(offset, offset); });
    return offsets;
  }();
  return offsets;
}

// Moves the number to the nearest readable spot. If there is none, the number of a plain hit is hidden.
void findReadableSpot(World& world, Entity entity, DamageNumberProperties& number, vec2 position,
                      ActiveNumbers& active) {
  // Limits for coveredShare, and the scale up to which a number belongs to a plain hit.
  constexpr float kReadable = 0.05f, kUnreadable = 0.3f, kMaxPlainScale = 2.05f;
  const bool isPlain = number.toScale < kMaxPlainScale;
  const FrameList<Trajectory> others = neighboursOf(world, active, position, isPlain);
  float leastCovered = std::numeric_limits<float>::max();
  for (const vec2 offset : offsetsByDistance()) {
    const float covered = coveredShare(trajectoryOf(world, entity, number, position + offset), others);
    if (covered >= leastCovered) continue;
    leastCovered = covered;
    number.DisplayOffset = offset;
    if (covered <= kReadable) break;
  }
  number.Hidden = isPlain && leastCovered > kUnreadable;
  if (!number.Hidden) active.push(trajectoryOf(world, entity, number, position + number.DisplayOffset));
}

void removeNumber(World& world, Entity number) {
  if (const Children* glyphs = world.get<Children>(number))
    for (const Entity glyph : *glyphs) RequestDestroy(world, glyph);
  RequestDestroy(world, number);
}

} // namespace

void CreatureDamageNumberSystem::run(World& world) {
  Random& random = *world.singleton<RandomSeeds>();
  world.each<List<CreateDamageNumberBuffer>, CreatureProperties, LocalTransform>(
      [&](Entity entity, List<CreateDamageNumberBuffer>& hits, const CreatureProperties& creature,
          const LocalTransform& transform) {
        for (const CreateDamageNumberBuffer& hit : hits) {
          DamageNumberCreateBuffer number = makeNumber(hit, creature.Type == ECreatureType::Character);
          number.Position = transform.position + vec3(random.range(-kSpread, kSpread), 0);
          Request(world, number);
        }
        hits.clear();
        world.setEnabled<List<CreateDamageNumberBuffer>>(entity, false); // disabled until the next hit
      });
}

void AnimationDamageNumber::run(World& world) {
  constexpr float kDefaultSideways = 0.3f;
  const float delta = FrameDelta(world);
  std::optional<ActiveNumbers> active;
  world.each<DamageNumberProperties, LocalTransform>([&](Entity entity, DamageNumberProperties& number,
                                                         LocalTransform& transform) {
    if (number.MoveTime >= number.lifeTime) return removeNumber(world, entity);
    number.MoveTime += delta;
    if (!std::exchange(number.Init, true)) {
      const vec2 direction = normalizeOrZero(vec2(number.flyDir.x, number.flyDir.z));
      number.Velocity = vec3(direction == vec2(0) ? kDefaultSideways : direction.x, kLaunchSpeed, 0) * number.flySpeed;
      if (!active) active = activeNumbers(world);
      findReadableSpot(world, entity, number, transform.position, *active);
    }
    number.Velocity.y -= kGravity * delta;
    transform.position += number.Velocity * delta;
    if (number.Velocity.y > 0) {
      number.ScaleTime += delta;
      transform.scale = glm::mix(1.0f, number.toScale, std::min(number.ScaleTime / kPopTime, 1.0f));
    } else {
      transform.scale = std::max(1.0f, transform.scale + 5 * delta * (1 - transform.scale));
    }
  });
}

} // namespace Combat
