// A monster that stands in a window.
#pragma once

#include "engine/scene/behaviour.h"

namespace Combat {
struct MonsterController;
}

struct UIMonsterModel : engine::Behaviour {
  static engine::Node Create(int monsterId, engine::Node parent); // with one on it; nothing for an unknown monster

  void SetDead(); // frozen and gray
  void SetLock(); // nobody has met it yet
  void SetBoss();
  void HideShadow();

  void created() override;
  void start() override;

private:
  engine::Ref<Combat::MonsterController> _controller;
};
