// The battle that was left and can be resumed: its set-up, and its statistics so far.
#pragma once

namespace Lobby {
struct Fight {
  static void Clear(); // forgets the record; the next access reads it again
};
inline void Fight::Clear() {}
} // namespace Lobby

struct FightTemp {
  static void Clear();
};
inline void FightTemp::Clear() {}
