// Figures and the speed of time, for developers.
#pragma once

#include "engine/scene/behaviour.h"

#include <string>

struct DebugGUI : engine::Behaviour {
  // Missions whose spawn tables don't fit together; an error line for each fault.
  static void checkSpawnValid();

  // Opens and closes the developers' test buttons; null in builds for players, which have none.
  static inline void (*TestButtons)() = nullptr;

  void update(float dt) override;

private:
  void Count(float dt);

  float m_UpdateShowDeltaTime = 0;
  int m_FrameUpdate = 0;
  float m_FPS = 0;
  std::string m_memory;
  float _timeScale = 1;
};
