// Statistics and a time scale slider for developers.
#pragma once

#include "engine/scene/behaviour.h"

#include <string>

struct DebugGUI : engine::Behaviour {
  // Logs an error for each mission whose spawn tables are missing or don't fit together.
  static void checkSpawnValid();

  // Toggles the test buttons. Null in builds for players.
  static inline void (*TestButtons)() = nullptr;

  void update(float dt) override;

private:
  void Count(float dt); // measures the frame rate and the used memory

  float m_UpdateShowDeltaTime = 0; // seconds since the last update of the statistics
  int m_FrameUpdate = 0;           // frames drawn since then
  float m_FPS = 0;
  std::string m_memory;
  float _timeScale = 1;
};
