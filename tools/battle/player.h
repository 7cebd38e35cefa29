// A player for battles without one. He sees what people see, and steps out of what is marked on the ground; he is slow
// to react, doesn't see every bullet and picks half of his skills at random. Balance is judged by how he fares, so he
// stays as he is.
#pragma once

#include "engine/base/random.h"
#include "engine/ecs/world.h"

#include <vector>

class SimplePlayer {
public:
  // Practice: 0 for a newcomer, 1 for who has played every day of two weeks.
  explicit SimplePlayer(engine::Random source, float practice = 0) : random_(source), practice_(practice) {}

  // Once a frame: moves the stick as he wanted to a moment ago.
  void steer(engine::World& battle, float seconds);
  int chooseSkill(const std::vector<int>& skills, const std::vector<int>& learned);

private:
  engine::Random random_;
  float practice_ = 0;
  struct PlannedMove {
    float time = 0; // when his thumb follows
    engine::vec2 direction{0};
  };
  std::vector<PlannedMove> plannedMoves_;
  float time_ = 0, nextLook_ = 0;
};
