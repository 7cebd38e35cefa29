/*
 * Displays a hero: chooses the body and the gun's hand from the facing direction and adds recoil,
 * hit flashes, footsteps, lights and the HUD. Bodies and gun slots are looked up in created(), and
 * later calls rely on them. UpdateAnimation stores direction and movement, which AddGun, SetFallen
 * and the footsteps reuse. update() eases light and gun towards their targets, while UpdateTimer
 * advances the reload display and the rim copy by the time its caller passes.
 */
#include "game/combat/presentation/player_controller.h"

#include "engine/base/maths.h"
#include "engine/base/text.h"
#include "engine/scene/tween.h"
#include "game/combat/presentation/camera.h"
#include "game/shell/battle_tables.h"
#include "game/shell/sound.h"

#include <algorithm>

namespace Combat {

SCRIPT(PlayerController)
SCRIPT(PlayerGun)
SCRIPT(PlayerHud)

// ---- PlayerHud

namespace {

void popHeart(Node heart) {
  play(heart, {{.seconds = 0.4f, .step = [heart](float progress) { heart.setLocalScale(2.2f - 1.2f * progress); }}});
}

} // namespace

void PlayerHud::created() { ReloadObj.setActive(false); }

void PlayerHud::StartReload(float reloadTime) {
  inReload_ = true;
  reloadTimer_ = 0;
  reloadTime_ = reloadTime;
  ReloadObj.setActive(true);
  ClipCount->node.setActive(false);
}

void PlayerHud::StopReload() {
  inReload_ = false;
  ReloadObj.setActive(false);
  ClipCount->node.setActive(true);
}

void PlayerHud::UpdateTimer(float deltaTime) {
  if (!inReload_) return;
  reloadTimer_ += deltaTime;
  // Returning here keeps the fraction below at 1 or less. With a reloadTime_ of 2, the marker is a
  // quarter of the way along after 0.5 seconds.
  if (reloadTimer_ > reloadTime_) return StopReload();
  ReloadPoint.setAnchoredPosition(
      {glm::mix(ReloadStartX, ReloadEndX, reloadTimer_ / reloadTime_), ReloadPoint.anchoredPosition().y});
}

void PlayerHud::UpdateClip(int curClip, int maxClip) { ClipCount->setText(formatText("{0}/{1}", curClip, maxClip)); }

void PlayerHud::UpdateHp(int curr, int max, int extra) {
  if (curr == hp_ && max == maxHp_ && extra == extraHp_) return;
  // Has to be computed before hp_ is overwritten. It's negative after healing, and then no heart
  // pops.
  const int lost = hp_ - curr;
  hp_ = curr;
  maxHp_ = max;
  extraHp_ = extra;
  constexpr int kMaxHearts = 60; // more would hide the battle
  for (Node heart = HpGrid->node.firstChild(); heart; heart = heart.next()) heart.destroy();
  int remaining = kMaxHearts;
  // The three calls share the limit of 60, so extra hearts are cut first: 50 of 58 health with 5
  // extra give 50 bright, 8 black and 2 extra icons.
  const auto addHearts = [&](Node heart, int count, vec4 color, int lostHearts = 0) {
    for (; count > 0 && remaining > 0; --count, --remaining) {
      const Node icon = heart.clone(HpGrid->node);
      icon.setActive(true);
      icon.get<Image>()->color = color;
      if (lostHearts-- > 0) popHeart(icon);
    }
  };
  addHearts(HpHeart, curr, vec4(1));
  // A drop from 4 to 3 of 5 adds two black hearts, the first of which pops. Health below 0 counts
  // as 0, so there are at most max black hearts.
  addHearts(HpHeart, max - std::max(curr, 0), vec4(0, 0, 0, 1), lost);
  addHearts(ExtraHp, extra, vec4(1));
}

// ---- PlayerController

namespace {

constexpr float kStride = 0.75f;       // units between two footsteps
constexpr float kLightEdge = 1.5f;     // width of the light's soft edge, in units
constexpr float kFallenLightRange = 1; // radius of the light while the hero lies on the ground
constexpr vec4 kMorningColor{1, 0.89f, 0.72f, 1};
constexpr float kSunriseTime = 3, kSunriseRange = 14; // kSunriseRange: growth of the light
constexpr vec4 kRimColor{0, 1, 1, 1};

// A zero vector counts as an angle of 0, so GetFaceSide returns Up for it.
float angleBetween(vec2 a, vec2 b) {
  a = normalizeOrZero(a), b = normalizeOrZero(b);
  return a == vec2(0) || b == vec2(0) ? 0 : arcCosine(glm::dot(a, b)) * kToDegrees;
}

} // namespace

void PlayerController::created() {
  constexpr const char *sides[] = {"Front", "Back", "Side"}, *actions[] = {"Idle", "Run"};
  for (int side = 0; side < 3; ++side) {
    sides_[side] = node.find(sides[side]);
    for (int action = 0; action < 2; ++action) bodies_[side][action] = sides_[side].find(actions[action]);
  }
  // UpdateAnimation uses the ESide value as an index into these slots, so their order has to match
  // the enum.
  constexpr const char* slots[] = {"Front/Gun", "Back/Gun", "Side/Gun_Left", "Side/Gun_Right"};
  for (int side = 0; side < 4; ++side) gunSlots_[side] = node.find(slots[side]);
  random_ = Random::seeded(node.index);
}

void PlayerController::CreateHud() { hud_ = cloneTemplate("UI/Battle/PlayerHud", node).get<PlayerHud>(); }

void PlayerController::CreateLight() {
  // Both lights hang in the world and not under the hero's node, so UpdateTimer has to move the
  // hero's light along and destroyed() has to remove both.
  light_ = cloneTemplate("Default/PlayerLight", world).get<Light>();
  globalLight_ = cloneTemplate("Default/GlobalLight", world).get<Light>();
  if (globalLight_) globalLightColor_ = globalLight_->color;
}

void PlayerController::destroyed() {
  rimCopy_.destroy();
  if (light_) light_->node.destroy();
  if (globalLight_) globalLight_->node.destroy();
}

void PlayerController::AddGun(int gunId) {
  if (gun_) {
    gun_->node.setActive(false);
    gun_->node.destroy();
  }
  gun_ = {};
  const GunDeploy* row = gunId > 0 ? GunDeploy::GetDeploy(gunId) : nullptr;
  const ResourceDeploy* resource = row ? ResourceDeploy::GetDeploy(row->ResId) : nullptr;
  if (!resource) return;
  gun_ = cloneTemplate(resource->LoadPath(), gunSlots_[0]).get<PlayerGun>();
  if (!gun_) return;
  gun_->node.setLocalScale(resource->Scale());
  UpdateAnimation(forward_, inMove_, moveSpeed_); // attaches the gun to the hand for the current direction
}

// Up and Down reach 30 degrees to each side; Left and Right take the 120 degrees between them. For
// (0.6, 0.8) the angle to up is 37 and to left 127, so the result is Right.
PlayerController::ESide PlayerController::GetFaceSide(vec2 forward) {
  if (angleBetween(forward, {0, 1}) < 30) return ESide::Up;
  if (angleBetween(forward, {0, -1}) < 30) return ESide::Down;
  return angleBetween(forward, {-1, 0}) <= 60 ? ESide::Left : ESide::Right;
}

void PlayerController::UpdateAnimation(vec3 faceForward, bool inMove, float moveSpeed) {
  forward_ = faceForward;
  inMove_ = inMove;
  moveSpeed_ = moveSpeed;
  const ESide side = GetFaceSide(faceForward);
  const int body = side == ESide::Down ? 0 : side == ESide::Up ? 1 : 2;
  for (int i = 0; i < 3; ++i)
    for (int running = 0; running < 2; ++running) bodies_[i][running].setActive(i == body && running == inMove);

  const Node visibleBody = bodies_[body][inMove];
  vec3 scale = visibleBody.localScale();
  // The absolute value makes repeated calls give the same result. Without it, a body facing right
  // would flip back at the next call.
  scale.x = std::abs(scale.x) * (side == ESide::Right ? -1 : 1);
  visibleBody.setLocalScale(scale);
  for (const Ref<Sprite>& sheet : visibleBody.findAll<Sprite>())
    sheet->material.set(Prop::Fps, inMove ? moveSpeed * 5 : 10);

  if (!gun_) return;
  const Node gun = gun_->node, slot = gunSlots_[static_cast<int>(side)];
  // Resetting the position only on a change of slot keeps the offset from recoil and bobbing.
  if (gun.parent() != slot) {
    gun.setParent(slot);
    gun.setLocalPosition(vec3(0));
  }
  // Facing left, (-1, 0) gives 180 - 180 = 0. Facing right, the angle is negated: (1, 1) gives
  // -45.
  const float angle = arcTangent(faceForward.y, faceForward.x) * kToDegrees;
  gun.setAngleZ(side == ESide::Down || side == ESide::Left ? angle - 180 : -angle);
}

void PlayerController::OnShoot(float offset) {
  if (!gun_) return;
  const Node gun = gun_->node;
  // Shots in quick succession add up until update() eases the gun back.
  gun.setLocalPosition(gun.localPosition() - gun.localRotation() * vec3(offset, 0, 0));
}

void PlayerController::UpdateHp(int curr, int max, int extra) {
  // Compares the sum, so losing extra hearts flashes as well.
  if (curr + extra < hearts_) redFlash_ = 1;
  hearts_ = curr + extra;
  if (hud_) hud_->UpdateHp(curr, max, extra);
}

void PlayerController::SetFallen(bool fallen) {
  const bool standing = standing_ = !fallen;
  // UpdateAnimation overwrites forward_ with the direction of the lying pose, so the old one is
  // put back for when the hero stands up.
  const vec3 forward = forward_;
  UpdateAnimation(standing ? forward : vec3(-1, 0, 0), false, 0);
  forward_ = forward;
  for (const Node side : sides_) {
    side.setAngleZ(standing ? 0 : 82);
    side.setLocalPosition({0, standing ? 0 : -0.3f, 0});
  }
  for (const Ref<Sprite>& sprite : node.findAll<Sprite>()) sprite->material.set(Prop::Gray, standing ? 0.0f : 0.6f);
  node.find("Lamp").setActive(standing);
  if (hud_) hud_->node.setActive(standing);
  if (gun_) gun_->node.setActive(standing);
}

void PlayerController::flashRed(float dt) {
  if (redFlash_ <= 0) return;
  // Fades from 1 to 0 in 0.3 seconds. The step that reaches 0 still writes the opacity, which
  // clears the red. Hidden bodies are tinted too, because the side can change during the flash.
  redFlash_ = std::max(0.0f, redFlash_ - dt / 0.3f);
  for (const auto& side : bodies_)
    for (const Node body : side)
      if (const Ref<Sprite> sheet = body.get<Sprite>()) {
        sheet->material.set(Prop::BlendColor, vec4(1, 0, 0, 1));
        sheet->material.set(Prop::BlendOpacity, 0.6f * redFlash_);
      }
}

void PlayerController::playFootsteps(float dt) {
  if (!inMove_ || !(moveSpeed_ > 0)) return;
  // At a speed of 3, a stride of 0.75 units takes 0.25 seconds.
  distanceToNextStep_ -= moveSpeed_ * dt;
  if (distanceToNextStep_ > 0 || FootSteps.empty()) return;
  distanceToNextStep_ = kStride;
  Sound::PlayBattleAudio(FootSteps[random_.index(static_cast<uint32_t>(FootSteps.size()))]);
}

void PlayerController::StartSunrise() {
  sunriseStarted_ = true;
  if (const Ref<Camera> camera = MainCamera::Main()) cloneTemplate("Default/Sunrise", camera->node);
}

void PlayerController::updateSunrise(float dt) {
  // The cap below ends at exactly 1, so this comparison works, and it keeps 1 - before from being
  // 0 in the division.
  if (!sunriseStarted_ || sunriseProgress_ == 1) return;
  const float before = sunriseProgress_;
  sunriseProgress_ = std::min(sunriseProgress_ + dt / kSunriseTime, 1.0f);
  // Eased at both ends: a progress of 0.25 mixes in about 0.16 of the morning colour, 0.5 mixes in
  // half.
  SetGlobalLightColor(
      glm::mix(globalLightColor_, kMorningColor, sunriseProgress_ * sunriseProgress_ * (3 - 2 * sunriseProgress_)));
  // The colour is already dimmed by earlier frames, so it's scaled by the ratio of what remains:
  // going from 0.2 to 0.4 multiplies 0.8 by 0.6 / 0.8 and gives 0.6.
  if (light_) light_->color *= (1 - sunriseProgress_) / (1 - before);
  node.find("Lamp").setOpacity(1 - sunriseProgress_);
}

void PlayerController::update(float dt) {
  playFootsteps(dt);
  flashRed(dt);
  updateSunrise(dt);
  animationTime_ += dt;
  // The cap keeps a long frame from overshooting: 0.02 seconds cover 20 percent of the way, 0.1 or
  // more all of it.
  const float ease = std::min(10 * dt, 1.0f);
  if (light_) {
    const float range = standing_ ? viewRange_ + kSunriseRange * sunriseProgress_ : kFallenLightRange,
                lightEase = standing_ ? ease : 0.2f * ease;
    light_->inner = glm::mix(light_->inner, range, lightEase);
    light_->outer = glm::mix(light_->outer, range + kLightEdge, lightEase);
  }
  if (!gun_ || !standing_) return;
  // The gun bobs while the hero walks and breathes. The same easing moves it back after the recoil of a shot.
  const float bob = inMove_ ? 0.05f * sine(animationTime_ * 30) : 0.02f * sine(animationTime_ * 10);
  gun_->node.setLocalPosition(glm::mix(gun_->node.localPosition(), vec3(0, bob, 0), ease));
  // Read after the gun has moved, so that the muzzle includes this frame's bob and recoil.
  SetMuzzleLocal(gun_->Muzzle.worldPosition() - node.worldPosition());
}

void PlayerController::UpdateTimer(float deltaTime) {
  if (light_) light_->node.setLocalPosition(node.localPosition());
  if (hud_) hud_->UpdateTimer(deltaTime);
  if (!rimCopy_) return;
  rimSecondsLeft_ -= deltaTime;
  if (rimSecondsLeft_ <= 0) rimCopy_.destroy();
}

void PlayerController::SetViewRange(float viewRange, float addFactor) {
  viewRange_ = viewRange;
  if (addFactor != 0) MainCamera::AddCameraDist(addFactor * 0.5f);
}

void PlayerController::SetViewRangeColor(vec4 color) {
  if (light_) light_->color = color;
}
void PlayerController::SetGlobalLightColor(vec4 color) {
  if (globalLight_) globalLight_->color = color;
}
void PlayerController::RevertGlobalLightColor() { SetGlobalLightColor(globalLightColor_); }

void PlayerController::CreateMasterRim(float seconds) {
  rimCopy_.destroy();
  rimCopy_ = node.cloneLook(world);
  rimSecondsLeft_ = seconds;
  // The HUD hangs under the hero's node, so its copy is found by name and hidden.
  if (hud_) rimCopy_.find(hud_->node.name()).setActive(false);
  for (const Ref<Sprite>& sprite : rimCopy_.findAll<Sprite>()) {
    sprite->material.set(Prop::BlendColor, kRimColor);
    sprite->material.set(Prop::BlendOpacity, 0.5f);
  }
}

} // namespace Combat
