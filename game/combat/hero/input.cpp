// Stores the player's input of the frame, from the move stick or from keyboard and mouse.
#include "engine/input/input.h"
#include "engine/device/device.h"
#include "engine/ecs/transform.h"
#include "game/combat/hero/hero_systems.h"
#include "game/combat/world/battle.h"
#include "game/shell/data_transfer.h"

namespace Combat {
namespace {

// Fills the shared InputProperties once per run, from one of two sources. With the stick, its
// values are copied and the attack mode is Auto; in keyboard mode, WASD gives the direction and a
// held mouse button switches to Semi, aimed from the local hero toward the pointer.
vec2 keyDirection() {
  vec2 direction(0);
  if (input().held(Key::W)) direction.y += 1;
  if (input().held(Key::A)) direction.x -= 1;
  if (input().held(Key::S)) direction.y -= 1;
  if (input().held(Key::D)) direction.x += 1;
  // Opposite keys cancel out to zero, and diagonals get length 1 like straight directions.
  return normalizeOrZero(direction);
}

// Converts a screen pixel to a position in the battle.
vec2 screenToWorld(World& world, vec2 pixel) {
  const vec4& visibleArea = world.singleton<GlobalData>()->ScreenBound;
  const vec2 low(visibleArea.x, visibleArea.y), high(visibleArea.z, visibleArea.w);
  // Maps the pixel by its share of the screen: pixel 480 of 1920 is 0.25, so an area from -8 to 8
  // gives -4.
  return low + (high - low) * pixel / vec2(device().info.width, device().info.height);
}

} // namespace

void InputSystem::run(World& world) {
  InputProperties& controls = *world.singleton<InputProperties>();
  if (!DataTransfer::Params.KeyboardMode) {
    controls.MoveMode = MoveStick::Mode;
    controls.MoveDirection = MoveStick::Direction;
    controls.MovePercent = MoveStick::Percent;
    controls.AttackMode = EAttackJoyMode::Auto;
    return;
  }
  controls.MoveDirection = keyDirection();
  const bool moves = controls.MoveDirection != vec2(0);
  controls.MoveMode = moves ? EMoveJoyMode::Walk : EMoveJoyMode::None;
  controls.MovePercent = moves ? 1 : 0;

  const PrimaryPointer& mouse = input().primary();
  controls.AttackMode = mouse.held ? EAttackJoyMode::Semi : EAttackJoyMode::Auto;
  // Cleared first, so that no old direction remains after the button is released.
  controls.AttackDirection = vec2(0);
  if (mouse.held)
    controls.AttackDirection = normalizeOrZero(screenToWorld(world, mouse.position) -
                                               vec2(world.get<LocalTransform>(LocalPlayer(world))->position));
}

} // namespace Combat
