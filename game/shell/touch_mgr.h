// Notifies on-screen joysticks of touches.
#pragma once

#include "engine/base/types.h"

#include <optional>
#include <vector>

// Interface for on-screen joysticks. Positions are in pixels from the lower left corner.
struct ITouchX {
  virtual ~ITouchX() = default;
  virtual void TouchBegan(int fingerId, engine::vec2 position) = 0;
  virtual void TouchEnd(int fingerId, engine::vec2 position) = 0; // also called if the system cancels the touch
};

struct TouchMgr {
  static void Init(); // further calls do nothing

  static void RegController(ITouchX* controller); // adds a joystick
  static void RemoveController(ITouchX* controller);

  static std::optional<engine::vec2> GetTouchPos(int fingerId); // nullopt: the finger is not on the screen

private:
  static void Update();
  static inline std::vector<ITouchX*> controllers;
};
