// Fingers, keys and typed text as one frame sees them: latched once, the same for everybody until the next frame.
#pragma once

#include "engine/base/types.h"

#include <cstdint>
#include <span>
#include <string_view>

union SDL_Event;

namespace engine {

enum class TouchPhase : uint8_t { Began, Moved, Still, Ended, Cancelled };

// A finger on the screen; the mouse's left button is one like any other. It is still listed in the frame in which it
// ended, and never begins and ends in the same one.
struct Pointer {
  int id = 0;
  TouchPhase phase = TouchPhase::Still;
  vec2 position{0}; // pixels from the lower left corner
};

// The finger that went down while none was, or the hovering mouse.
struct PrimaryPointer {
  vec2 position{0};
  bool held = false, pressed = false, released = false;
};

// clang-format off
enum class Key : uint8_t {
  A, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z,
  Digit0, Digit1, Digit2, Digit3, Digit4, Digit5, Digit6, Digit7, Digit8, Digit9,
  Left, Right, Up, Down, Space, Enter, Tab, Backspace, Delete, Home, End, PageUp, PageDown,
  Back, // Escape, or a phone's way back
  Shift, Control, Alt, F1, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11, F12,
  Count
};
// clang-format on

struct Input {
  // ---- What the frame sees
  std::span<const Pointer> pointers() const;
  const PrimaryPointer& primary() const;
  bool held(Key key) const;
  bool pressed(Key key) const; // went down since the last frame; letters count by their place
  float wheel() const;         // notches of the mouse's, up is positive

  // ---- For the field that is being typed into; meanwhile `held` and `pressed` know no key
  void setTyping(bool typing);
  std::string_view typedText() const; // UTF-8, since the last frame
  std::span<const Key> keys() const;  // that went down or repeat, in order, with letters only beside Control
  bool controlHeld() const;           // it was down with the last of them

  // ---- For the device and for tests: what happens counts from the next latch on
  void latch(); // once a frame, before anything else
  // Positions arrive in points of the window and leave in pixels. False for an event that is no input.
  bool handleEvent(const SDL_Event& event, vec2 window, vec2 pixels);
  void touch(int64_t finger, TouchPhase phase, vec2 position);
  void hover(vec2 position);
  void turnWheel(float notches); // of the wheel
  void key(Key key, bool down, bool repeated = false);
  void type(std::string_view text);
  void cancel(); // the window lost its player: fingers are cancelled, keys are up
};

Input& input();

} // namespace engine
