/*
 * Carries out changes to sprites, particles and node rotations for the views. The look of a
 * ResourceController changes through Set, which collects the sprites on first use and keeps the
 * list. The sheet scripts measure their sheet in `created`, then `update` turns the elapsed time
 * into a picture number and reports the end once.
 */
#include "game/combat/presentation/view_scripts.h"

#include "engine/base/maths.h"
#include "engine/draw/effects.h"

#include <algorithm>
#include <cctype>

namespace Combat {

SCRIPT(HybridBridge)
SCRIPT(EffectController)
SCRIPT(ProgressBarController)
SCRIPT(DamageNumberChild)
SCRIPT(MaterialController)
SCRIPT(MaterialControllerManual)
SCRIPT(SelfRotate)
SCRIPT(RotateObject)

// ---- HybridBridge

void HybridBridge::SetAlpha(float alpha) {
  for (const Ref<Sprite>& sprite : node.findAll<Sprite>()) sprite->material.set(Prop::Alpha, alpha);
  for (const Ref<Particles>& emitter : node.findAll<Particles>()) emitter->alpha = alpha;
}

void HybridBridge::SetMuzzleLocal(vec3 position) {
  // Does nothing until the view is connected to a world.
  if (!World) return;
  if (CreatureMuzzleLocal* muzzle = World->get<CreatureMuzzleLocal>(Entity)) muzzle->Value = position;
}

// ---- ResourceController

const std::vector<Ref<Sprite>>& ResourceController::materials() {
  if (!changeableSprites_.empty()) return changeableSprites_;
  changeableSprites_ = node.findAll<Sprite>();
  // The words may stand anywhere in the name and in any case, so "BodyShadow" and "Die_01" are
  // both left out.
  std::erase_if(changeableSprites_, [](const Ref<Sprite>& sprite) {
    std::string name = sprite->node.name();
    std::transform(name.begin(), name.end(), name.begin(), [](unsigned char c) { return std::tolower(c); });
    return name.find("shadow") != name.npos || name.find("die") != name.npos;
  });
  return changeableSprites_;
}

void ResourceController::Set(Prop property, vec4 value) {
  for (const Ref<Sprite>& found : materials())
    if (Sprite* sprite = found.get()) sprite->material.set(property, value);
}

void ResourceController::ApplyOutline(float thickness, vec4 color) {
  Set(Prop::OutlineColor, color);
  Set(Prop::OutlineThickness, vec4(thickness, 0, 0, 0));
}

void ResourceController::SetFpsStart(int cell) { Set(Prop::FpsStart, vec4(cell, 0, 0, 0)); }
void ResourceController::SetGray(bool gray) { Set(Prop::Gray, vec4(gray, 0, 0, 0)); }
// The colour is set to black in both cases; the opacity, 1 or 0, decides whether it covers the
// sprite.
void ResourceController::SetBlack(bool black) {
  Set(Prop::BlendColor, vec4(0, 0, 0, 1));
  Set(Prop::BlendOpacity, vec4(black, 0, 0, 0));
}

// ---- DamageNumberChild

void DamageNumberChild::Init(int tile, vec4 color) {
  const Ref<Sprite> glyph = node.findBelow<Sprite>(true);
  if (!glyph) return;
  glyph->material.set(Prop::Tile, tile);
  glyph->material.set(Prop::Color, color);
}

// ---- sprite sheets

namespace {

int cellsOf(const Sprite& sheet) {
  // A sheet of 4 by 8 cells has 32 pictures. An unset grid counts as one.
  return std::max(1, toInt(sheet.material.get(Prop::Width) * sheet.material.get(Prop::Height)));
}
bool isLooping(const Sprite& sheet) { return sheet.material.integer(Prop::IsLoop) != 0; }

} // namespace

void MaterialController::created() {
  sheet_ = node.findBelow<Sprite>(true);
  // Leaves `frames_` at 0, which makes Reset return before it touches `sheet_`.
  if (!sheet_ || isLooping(*sheet_)) return;
  frames_ = cellsOf(*sheet_);
  fps_ = sheet_->material.get(Prop::Fps);
  playing_ = true;
}

void MaterialController::Reset() {
  if (frames_ == 0) return;
  time_ = 0;
  playing_ = true;
  sheet_->material.set(Prop::Frame, 0);
  node.setActive(true);
}

void MaterialController::update(float dt) {
  if (!playing_) return;
  time_ += dt;
  // With 8 pictures at 10 a second, 0.5 seconds gives picture 5. The animation ends when the
  // number reaches 8.
  const int frame = toInt(time_ * fps_);
  if (frame < frames_) {
    if (frame != sheet_->material.integer(Prop::Frame)) sheet_->material.set(Prop::Frame, frame);
    return;
  }
  // Cleared before the callback, so that a callback which calls Reset can start the sheet again.
  playing_ = false;
  if (OnFinished) OnFinished();
  else if (!stayLast) node.setActive(false);
}

void MaterialControllerManual::created() {
  sheet_ = node.findBelow<Sprite>(true);
  if (!sheet_ || isLooping(*sheet_)) return;
  frames_ = cellsOf(*sheet_);
  fps_ = sheet_->material.get(Prop::Fps);
}

void MaterialControllerManual::Play(std::function<void()> onFinished) {
  // Replaces the callback of an unfinished run without calling it.
  onFinished_ = std::move(onFinished);
  time_ = 0;
  playing_ = true;
  if (frames_ > 0) sheet_->material.set(Prop::Frame, Reverse ? frames_ - 1 : 0);
}

void MaterialControllerManual::Stop() {
  playing_ = false;
  onFinished_ = {};
}

void MaterialControllerManual::update(float dt) {
  if (!playing_) return;
  time_ += dt;
  const int frame = toInt(time_ * fps_);
  // Without a playable sheet `frames_` is 0, so the first update after Play skips this line and
  // still calls the callback.
  if (frame < frames_) return sheet_->material.set(Prop::Frame, Reverse ? frames_ - 1 - frame : frame);
  playing_ = false;
  // Empties the member before the call, so the callback can call Play with a new one.
  if (const std::function<void()> onFinished = std::exchange(onFinished_, {})) onFinished();
}

// ---- rotating parts

void SelfRotate::update(float dt) { node.setLocalRotation(node.localRotation() * rotationZ(rotateSpeed * dt)); }
// Ignores the frame time: 6 degrees a frame make a full turn in 60 frames.
void RotateObject::update(float) {
  rotateObj.setLocalRotation(rotateObj.localRotation() * rotationFromAngles(mySpeed));
}

} // namespace Combat
