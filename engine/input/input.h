// Touches, keys and typed text. They are latched once a frame, so that all code in a frame sees the same state.
#pragma once

#include "engine/base/types.h"

#include <cstdint>
#include <span>
#include <string_view>

union SDL_Event;

namespace engine {

enum class TouchPhase : uint8_t { Began, Moved, Still, Ended, Cancelled };

// A finger on the screen, or the left mouse button. It is still listed in the frame in which it ended, and never begins
// and ends in the same frame.
struct Pointer {
  int id = 0;
  TouchPhase phase = TouchPhase::Still;
  vec2 position{0}; // pixels from the lower left corner
};

// The finger that went down while no other was down. Without such a finger, `position` is that of the mouse.
struct PrimaryPointer {
  vec2 position{0};
  bool held = false, pressed = false, released = false;
};

// clang-format off
enum class Key : uint8_t {
  A, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z,
  Digit0, Digit1, Digit2, Digit3, Digit4, Digit5, Digit6, Digit7, Digit8, Digit9,
  Left, Right, Up, Down, Space, Enter, Tab, Backspace, Delete, Home, End, PageUp, PageDown,
  Back, // Escape, or the back button of a phone
  Shift, Control, Alt, F1, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11, F12,
  Count
};
// clang-format on

struct Input {
  // ---- State of the current frame
  std::span<const Pointer> pointers() const;
  const PrimaryPointer& primary() const;
  bool held(Key key) const;
  // Returns whether the key went down since the last frame. Letters are identified by their position on the keyboard.
  bool pressed(Key key) const;
  float wheel() const; // notches of the mouse wheel, positive is up

  // ---- For text fields. While the player is typing, `held` and `pressed` return false
  void setTyping(bool typing);
  std::string_view typedText() const; // text since the last frame, UTF-8
  // Keys that were pressed or repeated since the last frame, in order. Letters are included only together with Control.
  std::span<const Key> typedKeys() const;
  bool controlHeld() const; // whether Control was down with the last of the typed keys

  // ---- For the device and for tests. Events take effect at the next latch
  void latch(); // once a frame, before anything else
  // Converts positions from window coordinates to pixels. Returns false if the event is not an input event.
  bool handleEvent(const SDL_Event& event, vec2 windowSize, vec2 pixelSize);
  void touch(int64_t finger, TouchPhase phase, vec2 position);
  void hover(vec2 position);
  void turnWheel(float notches);
  void key(Key key, bool down, bool repeated = false);
  void type(std::string_view text);
  void cancel(); // cancels all touches and releases all keys, because the window has lost the focus
};

Input& input();

} // namespace engine
