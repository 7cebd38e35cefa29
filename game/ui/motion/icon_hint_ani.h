// Hint animations: an icon that shakes every few seconds, and an arrow that moves up and down.
#pragma once

#include "engine/scene/behaviour.h"
#include "engine/scene/tween.h"

struct IconHintAni : engine::Behaviour {
  // Times are in seconds, the angle is in degrees.
  float delayTime = 3, shakeAngle = 3, shakeTime = 0.1f, scaleUp = 1.1f, scaleTime = 0.2f;
  FIELDS(IconHintAni, delayTime, shakeAngle, shakeTime, scaleUp, scaleTime)

  void EnableHint(bool enable);

private:
  void Reset();

  engine::Tween tween_;
};

struct UIArrowUpDown : engine::Behaviour {
  float offset = 30, duration = 0.6f;
  bool useWorldSpace = false;
  FIELDS(UIArrowUpDown, offset, duration, useWorldSpace)

  void start() override;
};
