// The player's stamina, which comes back with time.
#pragma once

struct PowerSystem {
  static void OnUpdate(float dt);
};

inline void PowerSystem::OnUpdate(float) {}
