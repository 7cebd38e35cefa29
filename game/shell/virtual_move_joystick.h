// The stick with which a thumb steers the hero. It appears where the thumb goes down; on a desktop the keys W, A, S and
// D do the same. What it says stands in MoveStick. While it is hidden or switched off the hero stands still, and a
// thumb that stays down begins anew afterwards.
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
  bool anchored_ = false; // under the thumb
  bool inKeyboardMove_ = false;
};
