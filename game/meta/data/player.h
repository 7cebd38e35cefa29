// The player's record: everything that he has achieved.
#pragma once

struct Player {
  static void Update(float dt); // writes changes a moment after they were made
  static void Flush();          // writes them at once
  static void Clear();          // forgets the record; the next access reads it again
};

inline void Player::Update(float) {}
inline void Player::Flush() {}
inline void Player::Clear() {}
