// Finds the player's record at the start, and takes it to his account when that is asked for.
#pragma once

struct LoginSystem {
  static void Update(float dt);
  static void Dispose(); // nobody is logged in any more
};

inline void LoginSystem::Update(float) {}
inline void LoginSystem::Dispose() {}
