// The on-screen joystick that moves the hero. It appears where the thumb touches the screen; on desktops, the keys W,
// A, S and D do the same. Writes its state to MoveStick. The hero stops while the joystick is hidden or disabled. If
// the thumb is still down afterwards, the joystick appears at the thumb's new position. Another finger takes the
// joystick over until it is lifted.
//
//   <box name="MoveJoystick" script="VirtualMoveJoystick" Bg="Bg" Fore="Fore">
#pragma once

#include "engine/scene/behaviour.h"
#include "game/shell/touch_mgr.h"

#include <optional>
#include <vector>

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
  struct Thumb {
    int fingerId;
    std::optional<engine::vec2> base; // where the joystick was placed for this finger; null: not yet
    bool hasWalked = false;           // whether this finger has moved the hero
  };
  void Follow(engine::vec2 position); // moves the joystick with the last thumb
  void Release();
  void ReadKeys();

  std::vector<Thumb> thumbs_; // in the order in which they went down; the last one moves the hero
  bool inKeyboardMove_ = false;
};
