// The camera of the world, the camera of the UI, and the lights. The world's camera is a component and may be missing.
#pragma once

#include "engine/scene/behaviour.h"

namespace engine {

// <camera>: looks along +z at the x-y plane. Shows those children of `world` whose z is 0 to 120 units in front of it,
// each with all its descendants.
struct Camera : Component {
  float half = 5; // half the visible height, in units
  FIELDS(Camera, half)

  static Ref<Camera> current(); // the newest one that is enabled and shown

  vec3 forward() const { return {0, 0, 1}; }
  // Screen points are x and y in pixels from the lower left corner, and z as the distance from the camera. Both
  // functions also work without a window.
  vec3 toScreen(vec3 world) const;
  vec3 toWorld(vec3 screen) const;

  void attached() override;
  ~Camera() override;
};

// The camera of the UI. Its units are canvas units, with the origin in the middle of the screen.
struct UiCamera {
  static float halfHeight(); // half the height of the canvas
  static void setHalfHeight(float half);
  static vec2 size(); // of the canvas; the width follows the aspect ratio of the screen
  static vec2 toScreen(vec2 ui);
  static vec2 toUi(vec2 screen);
};

// <light>: lights the sprites that are `lit`. Without any light they are drawn at full brightness.
struct Light : Component {
  bool global = false;        // lights everything, without a position
  float inner = 1, outer = 2; // radii: full brightness within `inner`, none beyond `outer`
  vec4 color{1};
  FIELDS(Light, global, inner, outer, color)

  void attached() override;
  ~Light() override;
};

} // namespace engine
