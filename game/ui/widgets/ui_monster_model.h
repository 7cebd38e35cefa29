// A monster shown in a window.
#pragma once

#include "engine/scene/behaviour.h"

namespace Combat {
struct MonsterController;
}

struct UIMonsterModel : engine::Behaviour {
  static engine::Node Create(int monsterId, engine::Node parent); // invalid node if the monster is unknown

  void SetDead(); // stops the animation and turns the monster gray
  void SetLock(); // turns the monster black, since the player has not met it yet
  void SetBoss(); // adds a red outline
  void HideShadow();

  void created() override;
  void start() override;

private:
  engine::Ref<Combat::MonsterController> _controller;
};
