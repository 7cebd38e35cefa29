/*
 * Turns touches and held keys into the mode, direction and percentage in MoveStick. TouchBegan and
 * TouchEnd only keep the list of fingers; each frame, afterUpdate looks up the last finger's
 * position, and Follow places the joystick and writes the state. ReadKeys runs after Follow, so
 * held keys override the thumb.
 */
#include "game/shell/virtual_move_joystick.h"

#include "engine/draw/sprite.h"
#include "engine/input/input.h"
#include "engine/ui/controls.h"
#include "engine/ui/pointers.h"
#include "game/shell/move_stick.h"
#include "game/shell/x_platform.h"

#include <algorithm>

using namespace engine;

SCRIPT(VirtualMoveJoystick)

namespace {

// canvas units: largest distance of the knob from the centre, and distance from which the hero walks
constexpr float MaxDist = 50, StartMoveDist = 10;

void setStick(EMoveJoyMode mode, vec2 direction) {
  MoveStick::Mode = mode;
  MoveStick::Direction = direction;
}

} // namespace

void VirtualMoveJoystick::created() {
  TouchMgr::RegController(this);
  for (const Node part : {Bg, Fore})
    if (const Ref<Image> image = part.get<Image>()) image->color.a = 0.5f;
}

void VirtualMoveJoystick::destroyed() {
  TouchMgr::RemoveController(this);
  setStick(EMoveJoyMode::None, {});
  MoveStick::Percent = 0;
}

void VirtualMoveJoystick::shownChanged(bool shown) {
  if (shown) return;
  // Keeps the fingers but forgets their bases, so that Follow sets a new base for a thumb that is
  // still down.
  for (Thumb& thumb : thumbs_) thumb.base.reset();
  Release();
}

void VirtualMoveJoystick::TouchBegan(int fingerId, vec2 position) {
  if (nodeAt(position).findAbove<Button>()) return;
  Release();
  thumbs_.push_back({fingerId, {}});
}

void VirtualMoveJoystick::TouchEnd(int fingerId, vec2) {
  // Fingers that TouchBegan ignored, such as one on a button, end here too and must not stop the
  // hero.
  if (std::erase_if(thumbs_, [=](const Thumb& thumb) { return thumb.fingerId == fingerId; }) > 0) Release();
}

void VirtualMoveJoystick::Release() {
  for (const Node part : {Bg, Fore}) part.setLocalPosition({});
  setStick(EMoveJoyMode::None, {});
}

void VirtualMoveJoystick::afterUpdate(float) {
  if (!thumbs_.empty())
    if (const std::optional<vec2> position = TouchMgr::GetTouchPos(thumbs_.back().fingerId)) Follow(*position);
  if (!XPlatform::isMobile()) ReadKeys();
}

void VirtualMoveJoystick::Follow(vec2 position) {
  Thumb& thumb = thumbs_.back();
  const vec2 at = screenToLocal(node, position);
  if (!thumb.base) thumb.base = at;
  const vec2 base = *thumb.base, offset = at - base;
  const float distance = glm::length(offset);
  // In the first frame of a touch the offset is zero, and dividing by its length would give NaN.
  const vec2 direction = distance > 0.00001f ? offset / distance : vec2(0);
  Bg.setLocalPosition(vec3(base, 0));
  // The knob stops at the rim: a thumb 80 units from the base shows it at 50.
  Fore.setLocalPosition(vec3(base + direction * std::min(distance, MaxDist), 0));
  // Within 10 units the mode stays as it was. A thumb that has walked and comes back near the base
  // therefore keeps walking, while a new one doesn't start.
  setStick(distance > StartMoveDist ? EMoveJoyMode::Walk : MoveStick::Mode, direction);
  MoveStick::Percent = 1;
  if (distance <= StartMoveDist) return;
  thumb.hasWalked = true;
  // Thumbs that only rest on the screen don't get the joystick back from this one, or the hero would walk on when they
  // roll a little.
  std::erase_if(thumbs_, [](const Thumb& other) { return !other.hasWalked; });
}

void VirtualMoveJoystick::ReadKeys() {
  const auto held = [](Key key) { return input().held(key) ? 1.0f : 0.0f; };
  const vec2 sum(held(Key::D) - held(Key::A), held(Key::W) - held(Key::S));
  if (sum != vec2(0)) {
    // Normalised, so that W and D together give about (0.71, 0.71) and not a longer vector than
    // one key.
    setStick(EMoveJoyMode::Walk, glm::normalize(sum));
    MoveStick::Percent = 1;
  } else if (inKeyboardMove_) {
    // Done only in the frame in which the keys are released. Otherwise an idle keyboard would stop
    // the thumb's movement in each frame.
    setStick(EMoveJoyMode::None, {});
    MoveStick::Percent = 0;
  }
  inKeyboardMove_ = sum != vec2(0);
}
