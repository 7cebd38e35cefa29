/*
 * Keeps the battle camera on the hero, eases its visible height towards a target and adds a fading
 * shake. The scene's camera script registers itself in `current`, through which the static
 * functions reach it. Zoom and shake requests store values that the per-frame code applies later.
 */
#include "game/combat/presentation/camera.h"

#include "engine/device/device.h"
#include "engine/ecs/transform.h"
#include "game/combat/presentation/systems.h"
#include "game/combat/world/battle.h"
#include "game/shell/x_game_setting.h"

#include <algorithm>

namespace Combat {

SCRIPT(MainCamera)

namespace {

constexpr float kMaxZoom = 1.3f;

Ref<MainCamera> current;

vec2 screenSize() { return {device().info.width, device().info.height}; }

// Returns whether the position is on the screen or in a margin around it.
bool isNearScreen(const Camera& camera, vec3 position) {
  const vec2 share = vec2(camera.toScreen(position)) / screenSize();
  return share.x > -0.1f && share.x < 1.2f && share.y > -0.1f && share.y < 1.2f;
}

} // namespace

void MainCamera::created() { current = *this; }

Ref<Camera> MainCamera::Main() { return current ? current->node.get<Camera>() : Ref<Camera>(); }

void MainCamera::Init(float cameraDist) {
  const Ref<Camera> camera = Main();
  if (!camera) return;
  current->defaultHalfHeight_ = current->targetHalfHeight_ = cameraDist;
  camera->half = cameraDist;
}

void MainCamera::AddCameraDist(float percent) {
  if (!current) return;
  const float defaultHalfHeight = current->defaultHalfHeight_;
  // The step is a share of the initial height, not of the current one. With an initial 10, adding
  // 0.2 twice gives 12, then 13 at the cap; taking 0.2 away afterwards gives 11, because the clamp
  // drops the excess.
  current->targetHalfHeight_ = std::clamp(current->targetHalfHeight_ + defaultHalfHeight * percent, defaultHalfHeight,
                                          defaultHalfHeight * kMaxZoom);
}

void MainCamera::update(float dt) {
  const Ref<Camera> camera = node.get<Camera>();
  // The cap of 1 keeps a frame longer than 0.2 s from overshooting the target, which stays 0 until
  // Init.
  if (camera && targetHalfHeight_ > 0) camera->half += (targetHalfHeight_ - camera->half) * std::min(5 * dt, 1.0f);
}

void CameraHelper::ShakeRandomCircle(float seconds, float radius, vec3 position) {
  const Ref<Camera> camera = MainCamera::Main();
  if (!XGameSetting::CameraShake || !camera || !isNearScreen(*camera, position)) return;
  MainCamera::Shake& shake = current->shake;
  if (shake.left > 0 && seconds <= shake.left) return;
  shake.seconds = shake.left = seconds;
  shake.radius = radius;
}

vec3 CameraHelper::CalcCameraShakePos(vec3 position, float delta) {
  constexpr vec3 directions[] = {{1, 1, 0}, {1, -1, 0}, {-1, 1, 0}, {-1, -1, 0}};
  if (!current || current->shake.left <= 0) return position;
  MainCamera::Shake& shake = current->shake;
  shake.left -= delta;
  const vec3 direction = directions[shake.direction];
  shake.direction = (shake.direction + 1) % 4;
  // Fades linearly: with radius 0.2, duration 0.4 and 0.2 left, each axis moves by 0.1.
  return position + direction * (shake.radius * std::max(shake.left, 0.0f) / shake.seconds);
}

void CameraSystem::run(World& world) {
  const LocalTransform* hero = world.get<LocalTransform>(LocalPlayer(world));
  const Ref<Camera> camera = MainCamera::Main();
  if (!hero || !camera) return;
  // Starts from the hero's position each frame, so shake offsets don't add up. The camera keeps
  // its own depth.
  const vec3 position(hero->position.x, hero->position.y, camera->node.worldPosition().z);
  camera->node.setWorldPosition(CameraHelper::CalcCameraShakePos(position, FrameDelta(world)));
  // Read after the move, so the bounds include the shake.
  const vec3 low = camera->toWorld({0, 0, 0}), high = camera->toWorld(vec3(screenSize(), 0));
  world.singleton<GlobalData>()->ScreenBound = {low.x, low.y, high.x, high.y};
}

} // namespace Combat
