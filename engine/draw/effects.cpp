// Particles and trails advance when they are drawn, so hidden ones pause.
#include "engine/draw/effects.h"

#include "engine/base/maths.h"
#include "engine/base/text.h"
#include "engine/draw/draw_list.h"

#include <algorithm>
#include <cmath>

namespace engine {

KIND("particles", Particles)
KIND("trail", Trail)

namespace {

// "1 2" sets both ends, and "1" sets both to 1. For colours, a single value therefore means no
// fading. If the second word is invalid, `from` and `to` have already been changed.
template<class T> bool parseRange(std::string_view text, T& from, T& to) {
  const std::vector<std::string_view> parts = words(text);
  if (parts.empty() || parts.size() > 2 || !fromText(parts[0], from)) return false;
  to = from;
  return parts.size() == 1 || fromText(parts[1], to);
}

// Gives each emitter its own random sequence, so that copies of an effect don't look identical.
uint32_t nextSeed = 0;

} // namespace

bool fromText(std::string_view text, FloatRange& value) { return parseRange(text, value.from, value.to); }

// --- Particles --------------------------------------------------------------------------------------------------

void Particles::attached() { random_ = Random::seeded(++nextSeed); }

void Particles::play() {
  // Calls start, not play, because play would walk the descendants again from each emitter.
  for (const Ref<Particles>& particles : node.findAll<Particles>()) particles->start();
}
void Particles::stop() {
  for (const Ref<Particles>& particles : node.findAll<Particles>()) particles->playing_ = false;
}
void Particles::clear() {
  for (const Ref<Particles>& particles : node.findAll<Particles>()) particles->liveParticles_.clear();
}

// Begins a new run without removing living particles, which still count towards `max`.
void Particles::start() {
  playing_ = true;
  runTime_ = pendingSpawns_ = 0;
  burstPending_ = true;
}

bool Particles::attribute(std::string_view name, std::string_view value) {
  // An unknown picture leaves null here, and the effect then draws round dots.
  if (name == "sprite") picture = engine::findPicture(value);
  else if (name == "color") return parseRange(value, color, fade);
  else if (name == "gravity")
    return fromText(value, gravity.y) ? (gravity.y = -gravity.y, true) : fromText(value, gravity);
  else if (name == "space") inWorld = value == "world";
  else return false;
  return true;
}

void Particles::spawn(const Transform& transform) {
  if (static_cast<int>(liveParticles_.size()) >= max) return;
  Particle particle{};
  particle.life = random_.range(life.from, life.to);
  particle.position = random_.range(-area * 0.5f, area * 0.5f);
  // 90 degrees is the node's +y. A spread of 60 gives angles from 60 to 120 degrees.
  const float angle = (90 + random_.range(-0.5f, 0.5f) * spread) * kToRadians;
  particle.speed = vec2(cosine(angle), sine(angle)) * random_.range(speed.from, speed.to);
  particle.turnSpeed = random_.range(turn.from, turn.to);
  // Particles that don't turn stay upright, which also lets draw skip the sine and cosine.
  if (particle.turnSpeed != 0) particle.angle = random_.range(0.0f, 360.0f);
  // Converted once at birth, so later movement of the node no longer affects the particle.
  if (inWorld) {
    particle.position = transform.point(vec3(particle.position, 0));
    particle.speed = transform.direction(vec3(particle.speed, 0));
  }
  // draw divides by `life`, so a particle without any must not get into the list.
  if (particle.life > 0) liveParticles_.push_back(particle);
}

// Moves the old particles before emitting new ones, so that new ones are first drawn at age 0
// where they started.
void Particles::step(const Transform& transform, float dt) {
  for (std::size_t i = 0; i < liveParticles_.size();) {
    Particle& particle = liveParticles_[i];
    particle.age += dt;
    if (particle.age >= particle.life) {
      // Fills the gap with the last particle, which is cheap but changes the order. The index
      // stays, because the particle moved here has not been advanced yet.
      particle = liveParticles_.back();
      liveParticles_.pop_back();
      continue;
    }
    particle.speed += gravity * dt;
    particle.position += particle.speed * dt;
    particle.angle += particle.turnSpeed * dt;
    ++i;
  }
  if (!playing_) return;
  if (burstPending_) {
    // The outer max guards against negative settings, which would turn into a huge size.
    liveParticles_.reserve(liveParticles_.size() + static_cast<std::size_t>(std::max(std::min(burst, max), 0)));
    for (int i = 0; i < burst; ++i) spawn(transform);
  }
  burstPending_ = false;
  // Carries fractions over to later frames: a rate of 20 with dt = 0.02 adds 0.4, so the third
  // frame reaches 1.2, emits one and keeps 0.2. The cap limits the work after a long frame.
  pendingSpawns_ = std::min(pendingSpawns_ + rate * dt, static_cast<float>(max));
  for (; pendingSpawns_ >= 1; --pendingSpawns_) spawn(transform);
  runTime_ += dt;
  // Checked after emitting, so even a run of 0 seconds gives its burst.
  if (runTime_ < time) return;
  // Without `loop` the emitter stops here; otherwise the next step starts a new run with another
  // burst.
  playing_ = loop;
  burstPending_ = true;
  runTime_ = 0;
}

void Particles::draw(DrawList& list) {
  const Transform transform = *list.transform;
  step(transform, list.frameTime);
  if (liveParticles_.empty()) return;

  Instance pattern = list.add(picture ? Instance::Picture : Instance::Panel);
  // add was used only to fill in the shared state. `pattern` is a copy, so it stays valid when
  // append reallocates the quads.
  --list.count; // the pattern itself is not drawn
  if (picture) {
    showCell(pattern, *picture, 0);
    pattern.params = {1, 1, 0, 0};
    pattern.color2 = pattern.color3 = 0;
  } else { // a round dot
    pattern.extra = vec2(1);
    pattern.params = {1, 0, 0, 0};
  }
  if (add) pattern.kind |= Instance::Add;
  pattern.alpha = toByte(list.opacity * alpha);

  // Particles scale with the node, even if they move in world space.
  const float scale = std::sqrt(std::abs(transform.x.x * transform.y.y - transform.x.y * transform.y.x));
  // Scales the longer side to 1, as `size` refers to it: a cell of 200 x 100 pixels gives (1,
  // 0.5).
  const vec2 aspect =
      picture ? picture->cellPixels() / std::max(picture->cellPixels().x, picture->cellPixels().y) : vec2(1);
  for (const Particle& particle : liveParticles_) {
    const float lifeFraction = particle.age / particle.life;
    const vec2 centre = inWorld ? particle.position : vec2(transform.point(vec3(particle.position, 0)));
    const vec2 extent = aspect * glm::mix(size.from, size.to, lifeFraction) * scale;
    const float angle = particle.angle * kToRadians, c = particle.angle == 0 ? 1 : cosine(angle),
                s = particle.angle == 0 ? 0 : sine(angle);
    // append leaves its values undefined, so the whole pattern is assigned before the individual
    // values.
    Instance& quad = list.append() = pattern;
    quad.right = vec2(c, s) * extent.x;
    quad.up = vec2(-s, c) * extent.y;
    // The origin is a corner. Going back half of both sides makes the quad turn about its centre.
    quad.origin = centre - (quad.right + quad.up) * 0.5f;
    quad.color = packColor(glm::mix(color, fade, lifeFraction));
    // A panel has separate top, bottom and border colours; a plain dot needs all three equal.
    if (!picture) quad.color2 = quad.color3 = quad.color;
  }
}

// --- Trails -----------------------------------------------------------------------------------------------------

void Trail::clear() { points_.clear(); }

bool Trail::attribute(std::string_view name, std::string_view value) {
  if (name != "color") return false;
  return fromText(value, color);
}

void Trail::draw(DrawList& list) {
  const vec2 here = list.transform->origin;
  // Points are stored oldest first, so the expired ones are all at the front.
  const auto firstRecent =
      std::find_if(points_.begin(), points_.end(), [&](const Point& point) { return list.time - point.time <= life; });
  points_.erase(points_.begin(), firstRecent);
  // A new point needs a move of more than a quarter of the width, 0.05 units at the default 0.2.
  // This keeps slow nodes from piling up points.
  if (emitting && (points_.empty() || glm::distance(points_.back().position, here) > 0.25f * width))
    points_.push_back({here, list.time});
  if (points_.empty()) return;

  // Draws a ribbon from the oldest point to the node. It gets wider and more opaque on the way; neighbouring pieces
  // share an edge.
  const std::size_t count = points_.size() + (emitting ? 1 : 0);
  const auto point = [&](std::size_t i) { return i < points_.size() ? points_[i].position : here; };
  const auto lifeLeft = [&](std::size_t i) {
    if (i >= points_.size()) return 1.0f;
    // Falls from 1 to 0 with age: at life = 0.3, a point 0.1 seconds old has about 0.67 left. It
    // scales both width and opacity.
    return 1 - static_cast<float>(list.time - points_[i].time) / life;
  };
  vec2 across(0);
  const float halfWidth = glm::length(vec2(list.transform->y)) * width * 0.5f;
  // Takes the direction from the previous to the next point, which smooths the corners, and turns
  // it by 90 degrees. If those points coincide, `across` keeps its last value, so the calls must
  // go through the points in ascending order.
  const auto edgeOffset = [&](std::size_t i) {
    const vec2 along = normalizeOrZero(point(std::min(i + 1, count - 1)) - point(i > 0 ? i - 1 : 0));
    if (along != vec2(0)) across = vec2(-along.y, along.x);
    return across * halfWidth * lifeLeft(i);
  };
  vec2 startOffset = edgeOffset(0);
  for (std::size_t i = 0; i + 1 < count; ++i) {
    const vec2 endOffset = edgeOffset(i + 1), from = point(i), to = point(i + 1);
    // Skips pieces without length, such as the last one while the node rests. `startOffset` stays
    // as it is, so the next piece still joins the previous one.
    if (from == to) continue;
    Instance& quad = list.add(Instance::Ribbon);
    quad.origin = from - startOffset;
    quad.right = (to - endOffset) - quad.origin;
    quad.up = startOffset * 2.0f;
    // The ribbon narrows towards its old end, so it is no parallelogram. `extra` moves the fourth
    // corner to to + endOffset.
    quad.extra = (to + endOffset) - (quad.origin + quad.right + quad.up);
    quad.params = {1, 1, 0, 0};
    // `color2` belongs to the older end and `color` to the newer one, so the opacity runs on
    // smoothly from piece to piece.
    quad.color2 = packColor(color * vec4(1, 1, 1, lifeLeft(i)));
    quad.color = packColor(color * vec4(1, 1, 1, lifeLeft(i + 1)));
    startOffset = endOffset;
  }
}

} // namespace engine
