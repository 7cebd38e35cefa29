// Tells sticks on the screen which fingers go down and up.
#pragma once

#include "engine/base/types.h"

#include <optional>
#include <vector>

// Places are pixels from the lower left corner.
struct ITouchX {
  virtual ~ITouchX() = default;
  virtual void TouchBegan(int fingerId, engine::vec2 position) = 0;
  virtual void TouchEnd(int fingerId, engine::vec2 position) = 0; // taken away by the system, too
};

struct TouchMgr {
  static void Init(); // once a run

  static void RegController(ITouchX* controller);
  static void RemoveController(ITouchX* controller);

  static std::optional<engine::vec2> GetTouchPos(int fingerId);

private:
  static void Update();
  static inline std::vector<ITouchX*> controllers;
};
