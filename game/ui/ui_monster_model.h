// A monster that stands in a window.
#pragma once

#include "engine/scene/behaviour.h"

namespace Combat {
struct MonsterController;
}

// Code adds it to the monster's view.
struct UIMonsterModel : engine::Behaviour {
  void SetDead(); // frozen and gray
  void SetLock(); // nobody has met it yet
  void SetBoss();
  void HideShadow();

  void created() override;
  void start() override;

private:
  engine::Ref<Combat::MonsterController> _controller;
};
