// Copies an icon several times, scatters the copies and flies them to a target.
#pragma once

#include "engine/scene/tween.h"

struct IconFlyAnimation {
  engine::Handler<> OnAllStartFly, OnOneFlyFinish, OnFirstFlyFinish, OnAllFlyFinish, OnPlaySound;

  engine::Node flyObj; // the icon to copy
  engine::vec2 targetSize{140};
  engine::Node parent;                 // parent of the copies
  engine::vec3 target{0};              // world position
  int count = 1;                       // number of copies, at most 10
  float range = 80;                    // maximum scatter distance on each axis
  float stayTime = 0, flyTime = 1.25f; // seconds of the pause before the flight, and of the flight
  bool isIndependentUpdate = false;    // runs in real time instead of game time

  void DoStart() const;
};
