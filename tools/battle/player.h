// A bot that plays battles like a person: it reacts late, overlooks some bullets and picks half of its skills at
// random. The game's balance is measured with it, so don't change its behaviour.
#pragma once

#include "engine/base/random.h"
#include "engine/ecs/world.h"

#include <vector>

class BattleBot {
public:
  // `practice` shortens the reaction time: 0 for a new player, 1 after two weeks of daily play.
  explicit BattleBot(engine::Random random, float practice = 0) : random_(random), practice_(practice) {}

  // Moves the joystick. Call it once per frame; `seconds` is the length of the frame.
  void steer(engine::World& battle, float seconds);
  // Returns one of `skills`.
  int chooseSkill(const std::vector<int>& skills, const std::vector<int>& learned);

private:
  engine::Random random_;
  float practice_ = 0;
  struct PlannedMove {
    float time = 0; // seconds since the start of the battle
    engine::vec2 direction{0};
  };
  std::vector<PlannedMove> plannedMoves_;
  float time_ = 0, nextLookTime_ = 0;
};
