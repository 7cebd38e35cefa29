// Copies of an icon spring up, scatter and fly to one place.
#pragma once

#include "engine/scene/tween.h"

struct IconFlyAnimation {
  engine::Handler<> OnAllStartFly, OnOneFlyFinish, OnFirstFlyFinish, OnAllFlyFinish, OnPlaySound;

  engine::Node flyObj; // what is copied
  engine::vec2 targetSize{140};
  engine::Node parent;
  engine::vec3 target{0}; // in the world of the windows
  int count = 1;          // at most 10 fly
  float range = 80;       // how far they scatter
  float stayTime = 0, flyTime = 1.25f;
  bool isIndependentUpdate = false; // on real time

  void DoStart() const;
};
