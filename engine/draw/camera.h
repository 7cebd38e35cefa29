// The two cameras and the lights. The battle's camera stands on a node and may be missing; the windows' one is always
// there.
#pragma once

#include "engine/scene/behaviour.h"

namespace engine {

// <camera>: looks along +z at the x-y plane and sees what lies up to 120 behind it.
struct Camera : Component {
  float half = 5; // half the visible height, in units
  FIELDS(Camera, half)

  static Ref<Camera> current(); // the latest that is running

  vec3 forward() const { return {0, 0, 1}; }
  // Pixels from the screen's lower left corner, and the depth. Both hold without a window, too.
  vec3 toScreen(vec3 world) const;
  vec3 toWorld(vec3 screen) const;

  void attached() override;
  ~Camera() override;
};

// Canvas units: the origin is the middle of the screen.
struct UiCamera {
  static float halfHeight(); // half the canvas' height
  static void setHalfHeight(float half);
  static vec2 size(); // of the canvas, by the shape of the screen
  static vec2 toScreen(vec2 ui);
  static vec2 toUi(vec2 screen);
};

// <light>: falls on sprites that are lit. Without any they show at full brightness.
struct Light : Component {
  bool global = false;
  float inner = 1, outer = 2; // full within the first radius, gone at the second
  vec4 color{1};
  FIELDS(Light, global, inner, outer, color)

  void attached() override;
  ~Light() override;
};

} // namespace engine
