// A hero who dances in the lobby: the sprite sheet plays once per beat of the music.
#pragma once

#include "engine/draw/sprite.h"

#include <vector>

struct UICharacter : engine::Behaviour {
  void created() override;
  void update(float dt) override;

private:
  std::vector<engine::Ref<engine::Sprite>> sheets_;
};

// An endless row of characters that walks to the left. `Count` different ones are picked at random.
struct UICharacterList : engine::Behaviour {
  int Count = 0;
  float Split = 1.2f; // distance between two characters
  FIELDS(UICharacterList, Count, Split)

  void created() override;
  void update(float dt) override;

private:
  std::vector<engine::Node> characters_;
};
