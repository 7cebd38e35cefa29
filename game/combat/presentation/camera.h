// The battle's camera. It follows the hero, shows more of the world when he sees farther, and shakes.
#pragma once

#include "engine/draw/camera.h"

namespace Combat {
using namespace engine;

// Beside the camera of the battle's scene. Without one, nothing here does anything.
struct MainCamera : Behaviour {
  static Ref<Camera> Main();
  static void Init(float cameraDist); // half the visible height, in units
  static void AddCameraDist(float percent);

  void created() override;
  void update(float dt) override;

  struct Shake {
    float seconds = 0, left = 0;
    float radius = 0;
    int direction = 0; // of the next frame
  };
  Shake shake;

private:
  float defaultHalf_ = 0, targetHalf_ = 0; // what it eases toward
};

struct CameraHelper {
  // A shake that something causes at a place; a longer one that runs already goes on.
  static void ShakeRandomCircle(float seconds, float radius, vec3 position);
  // The place of the camera in this frame of its shake.
  static vec3 CalcCameraShakePos(vec3 position, float delta);
};

} // namespace Combat
