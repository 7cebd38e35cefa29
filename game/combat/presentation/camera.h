// The battle's camera: follows the hero, zooms out when the hero's view range grows, and shakes.
#pragma once

#include "engine/draw/camera.h"

namespace Combat {
using namespace engine;

// Script of the camera node in the battle's scene. Without such a node, the functions below do nothing.
struct MainCamera : Behaviour {
  static Ref<Camera> Main();
  static void Init(float cameraDist); // cameraDist: half the visible height, in units
  static void AddCameraDist(float percent);

  void created() override;
  void update(float dt) override;

  struct Shake {
    float seconds = 0, left = 0; // seconds: duration of the shake; left: time until its end
    float radius = 0;            // distance by which the camera moves, in units
    int direction = 0;           // index of the direction in which the next frame moves the camera
  };
  Shake shake;

private:
  float defaultHalfHeight_ = 0,
        targetHalfHeight_ = 0; // half the visible height: initial value, and the value that the camera eases towards
};

struct CameraHelper {
  // Shakes the camera by up to `radius` units if `position` is on or near the screen. Does nothing if a running shake
  // lasts longer.
  static void ShakeRandomCircle(float seconds, float radius, vec3 position);
  // Advances the shake and returns the camera's position for this frame.
  static vec3 CalcCameraShakePos(vec3 position, float delta);
};

} // namespace Combat
