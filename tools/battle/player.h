// A player for battles without one: a newcomer, who is slow to react, does not see every bullet, and picks half of his
// skills at random. Balance is judged by how he fares, so he stays as he is.
#pragma once

#include "engine/base/random.h"
#include "engine/ecs/world.h"

#include <vector>

class Newcomer {
public:
  explicit Newcomer(engine::Random source) : random_(source) {}

  // Once a frame: moves the stick as he wanted to a moment ago.
  void steer(engine::World& battle, float seconds);
  int choose(const std::vector<int>& skills, const std::vector<int>& learned);

private:
  engine::Random random_;
  struct Intention {
    float at = 0; // when his thumb follows
    engine::vec2 direction{0};
  };
  std::vector<Intention> intentions_;
  float time_ = 0, nextLook_ = 0;
};
