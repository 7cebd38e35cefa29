// Particles and trails.
#pragma once

#include "engine/base/random.h"
#include "engine/draw/sprite.h"

namespace engine {

struct FloatRange { // from and to
  float from = 0, to = 0;
};
bool fromText(std::string_view text, FloatRange& value); // one number counts for both

// <particles>: pictures that fly out of a node. A new one plays at once.
struct Particles : Drawable {
  const Picture* picture = nullptr;
  float rate = 0;              // a second
  int burst = 0;               // at once, with each start
  FloatRange life{1, 1};       // seconds, drawn between
  FloatRange speed{1, 1};      // units a second
  float spread = 360;          // degrees around the node's +y
  vec2 gravity{0};             // one number: down
  FloatRange size{0.2f, 0.2f}; // at birth and at the end
  vec4 color{1}, fade{1};      // likewise
  float alpha = 1;             // of both
  FloatRange turn;             // degrees a second, drawn between
  vec2 area{0};                // they are born within this rectangle around the node
  int max = 100;
  float time = 1; // length of a run; `loop` starts the next one
  bool loop = true;
  bool inWorld = false; // those on their way stay behind when the node moves
  bool add = false;
  FIELDS(Particles, rate, burst, life, speed, spread, size, turn, area, max, time, loop, add)

  void play();  // each of these goes for the particles on the nodes below as well
  void stop();  // no new ones; those on their way end as they would
  void clear(); // and those on their way disappear
  bool playing() const { return playing_; }
  int count() const { return static_cast<int>(alive_.size()); }

  void copied(const Component& from) override { *this = static_cast<const Particles&>(from); }
  bool attribute(std::string_view name, std::string_view value) override;
  void attached() override;
  void draw(DrawList& list) override;

private:
  struct Particle {
    vec2 position, speed;
    float age, life, turn, turnSpeed;
  };
  void start();
  void spawn(const Transform& transform);
  void step(const Transform& transform, float dt);

  std::vector<Particle> alive_;
  Random random_;
  float runTime_ = 0, pendingSpawns_ = 0;
  bool playing_ = true, burstPending_ = true;
};

// <trail>: a ribbon along the way that the node has gone lately, in the world's space.
struct Trail : Drawable {
  float width = 0.2f;
  float life = 0.3f; // seconds until a place is forgotten
  vec4 color{1};
  bool emitting = true;
  FIELDS(Trail, width, life, emitting)

  void clear();

  void copied(const Component& from) override { *this = static_cast<const Trail&>(from); }
  bool attribute(std::string_view name, std::string_view value) override;
  void draw(DrawList& list) override;
  void shownChanged(bool shown) override { // moving while it is hidden leaves no streak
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
