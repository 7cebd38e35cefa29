/*
 * Converts between units and pixels for the world and the UI, and gathers the active lights of a
 * frame. Cameras and lights enter a list when attached and leave it in their destructors, so the
 * lists hold no dangling pointers. Both kinds of conversion go through a ViewRect built from the
 * current screen size at each call, so a resized screen needs no update here.
 */
#include "engine/draw/camera.h"

#include "engine/device/device.h"
#include "engine/draw/view_rect.h"
#include "engine/scene/tree.h"

#include <algorithm>

namespace engine {

KIND("camera", Camera)
KIND("light", Light)

namespace {

// Cameras and lights are registered while they are attached to a node.
std::vector<Camera*> cameras;
std::vector<Light*> lights;
float uiHalfHeight = 1080;

vec2 screenSize() { return {device().info.width, device().info.height}; }

} // namespace

void Camera::attached() { cameras.push_back(this); }
Camera::~Camera() { std::erase(cameras, this); }

Ref<Camera> Camera::current() {
  // Searches backwards because the camera attached last takes precedence.
  for (auto camera = cameras.rbegin(); camera != cameras.rend(); ++camera)
    if ((*camera)->running()) return **camera;
  return {};
}

ViewRect viewRectOf(const Camera& camera) {
  const vec2 pixels = screenSize();
  // The height is fixed and the width follows the screen: half = 5 on 1080 x 2160 pixels gives a
  // half width of 2.5.
  return {camera.node.worldPosition(), {camera.half * pixels.x / pixels.y, camera.half}, pixels};
}

vec3 Camera::toScreen(vec3 world) const {
  return {viewRectOf(*this).toScreen(world), world.z - node.worldPosition().z};
}
vec3 Camera::toWorld(vec3 screen) const {
  // Adds the camera's z that toScreen subtracts, so that the two functions undo each other.
  return {viewRectOf(*this).toUnits(screen), node.worldPosition().z + screen.z};
}

ViewRect uiViewRect() {
  const vec2 pixels = screenSize();
  return {vec2(0), {uiHalfHeight * pixels.x / pixels.y, uiHalfHeight}, pixels};
}

float UiCamera::halfHeight() { return uiHalfHeight; }
void UiCamera::setHalfHeight(float half) { uiHalfHeight = half; }
vec2 UiCamera::size() { return uiViewRect().half * 2.0f; }
vec2 UiCamera::toScreen(vec2 point) { return uiViewRect().toScreen(point); }
vec2 UiCamera::toUi(vec2 pixel) { return uiViewRect().toUnits(pixel); }
void Light::attached() { lights.push_back(this); }
Light::~Light() { std::erase(lights, this); }

void collectLights(LightSet& set) {
  // The caller's set may still hold the lights of an earlier call.
  set.anyLights = false;
  set.global = vec4(0);
  set.points.clear();
  for (const Light* light : lights) {
    if (!light->running()) continue;
    set.anyLights = true;
    // Global lights add up into one colour; the others are kept one by one, with position and
    // radii packed into one vec4.
    if (light->global) set.global += light->color;
    else set.points.push_back({vec4(vec2(light->node.worldPosition()), light->inner, light->outer), light->color});
  }
}

} // namespace engine
