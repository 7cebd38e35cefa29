// Heroes who dance in the lobby: a sheet runs through once with each beat of the music.
#pragma once

#include "engine/draw/sprite.h"

#include <vector>

struct UICharacter : engine::Behaviour {
  void created() override;
  void update(float dt) override;

private:
  std::vector<engine::Ref<engine::Sprite>> sheets_;
};

// A crowd that walks by without end: so many of the game's characters, no two alike.
struct UICharacterList : engine::Behaviour {
  int Count = 0;
  float Split = 1.2f; // between two of them
  FIELDS(UICharacterList, Count, Split)

  void created() override;
  void update(float dt) override;

private:
  std::vector<engine::Node> characters_;
};
