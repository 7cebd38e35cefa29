// The on-screen joystick that moves the hero. It appears where the thumb touches the screen; on desktops, the keys W,
// A, S and D do the same. Writes its state to MoveStick. The hero stops while the joystick is hidden or disabled. If
// the thumb is still down afterwards, the joystick appears at the thumb's new position.
//
//   <box name="MoveJoystick" script="VirtualMoveJoystick" Bg="Bg" Fore="Fore">
#pragma once

#include "engine/scene/behaviour.h"
#include "game/shell/touch_mgr.h"

struct VirtualMoveJoystick : engine::Behaviour, ITouchX {
  engine::Node Bg, Fore; // the base and the knob
  FIELDS(VirtualMoveJoystick, Bg, Fore)

  void created() override;
  void afterUpdate(float dt) override;
  void destroyed() override;
  void shownChanged(bool shown) override;

  void TouchBegan(int fingerId, engine::vec2 position) override;
  void TouchEnd(int fingerId, engine::vec2 position) override;

private:
  void Follow(engine::vec2 position);
  void Release();
  void ReadKeys();

  int fingerId_ = -1;
  bool anchored_ = false; // whether the joystick has been placed under the thumb
  bool inKeyboardMove_ = false;
};
