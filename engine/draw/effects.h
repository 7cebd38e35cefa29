// Particle effects and trails.
#pragma once

#include "engine/base/random.h"
#include "engine/draw/sprite.h"

namespace engine {

struct FloatRange { // a range, written as "1 2" in templates
  float from = 0, to = 0;
};
bool fromText(std::string_view text, FloatRange& value); // a single number sets `from` and `to`

// <particles>: emits pictures, or round dots without one. Plays as soon as it is created.
struct Particles : Drawable {
  const Picture* picture = nullptr;
  float rate = 0;              // particles a second
  int burst = 0;               // particles emitted immediately at the start of each run
  FloatRange life{1, 1};       // seconds, random within the range
  FloatRange speed{1, 1};      // units a second, random within the range
  float spread = 360;          // degrees, centred on the node's +y
  vec2 gravity{0};             // units per second squared; in a template, a single number N means (0, -N)
  FloatRange size{0.2f, 0.2f}; // longer side in units, at the start and at the end of a particle's life
  vec4 color{1}, fade{1};      // colour at the start and at the end of a particle's life
  float alpha = 1;             // multiplies the opacity of both colours
  FloatRange turn;             // rotation in degrees a second, random within the range
  vec2 area{0};                // size of the rectangle around the node in which particles start
  // Maximum number of particles that exist at the same time.
  int max = 100;
  float time = 1; // seconds of one run
  bool loop = true;
  bool inWorld = false; // particles keep their world position when the node moves
  bool add = false;     // additive blending
  FIELDS(Particles, rate, burst, life, speed, spread, size, turn, area, max, time, loop, add)

  // These functions also apply to the particle effects on all descendants of the node.
  void play();
  void stop();  // emits no more particles; existing ones live on to their end
  void clear(); // removes the existing particles
  bool playing() const { return playing_; }
  int count() const { return static_cast<int>(liveParticles_.size()); }

  void copied(const Component& from) override { *this = static_cast<const Particles&>(from); }
  bool attribute(std::string_view name, std::string_view value) override;
  void attached() override;
  void draw(DrawList& list) override;

private:
  struct Particle {
    vec2 position, speed; // `speed`: units a second along x and y
    float age, life, angle, turnSpeed;
  };
  void start();
  void spawn(const Transform& transform);
  void step(const Transform& transform, float dt);

  std::vector<Particle> liveParticles_;
  Random random_;
  float runTime_ = 0, pendingSpawns_ = 0;
  bool playing_ = true, burstPending_ = true;
};

// <trail>: a ribbon along the recent path of its node, in world space.
struct Trail : Drawable {
  float width = 0.2f; // at the node, in units
  float life = 0.3f;  // seconds until a point of the path disappears
  vec4 color{1};
  bool emitting = true; // false: the path gets no new points
  FIELDS(Trail, width, life, emitting)

  void clear();

  void copied(const Component& from) override { *this = static_cast<const Trail&>(from); }
  bool attribute(std::string_view name, std::string_view value) override;
  void draw(DrawList& list) override;
  void shownChanged(bool shown) override { // no streak from moving while hidden
    if (!shown) clear();
  }

private:
  struct Point {
    vec2 position;
    double time;
  };
  std::vector<Point> points_;
};

} // namespace engine
