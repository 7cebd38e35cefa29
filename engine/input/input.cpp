/*
 * Collects touches, mouse input, keys and text as they arrive and turns them into one steady
 * snapshot per frame. handleEvent() and the device methods mostly add to queues and sums in a
 * shared State, which latch() folds into the values that the getters return until the next latch.
 * Touch events may stay queued over several latches, so that a quick tap shows its beginning in
 * one frame and its end in a later one. Key events never wait, since pressed and held keys are
 * kept apart. cancel() ends touches through the same queue, but releases held keys at once.
 */
#include "engine/input/input.h"

#include <SDL2/SDL_events.h>

#include <algorithm>
#include <bitset>
#include <string>
#include <utility>
#include <vector>

namespace engine {
namespace {

constexpr int64_t kMouse = -1; // finger number of the left mouse button

struct TouchEvent {
  int64_t finger;
  TouchPhase phase;
  vec2 position;
};
struct KeyEvent {
  Key key, letter; // `key`: identified by its position on the keyboard; `letter`: by the letter that it types
  bool down, repeated;
};
using Keys = std::bitset<static_cast<std::size_t>(Key::Count)>;

struct State {
  // Events that arrived after the input of the current frame was collected.
  std::vector<TouchEvent> touches;
  std::vector<KeyEvent> keyEvents;
  std::string text;
  vec2 mousePosition{0};
  float wheelDelta = 0;

  // State of the current frame.
  std::vector<Pointer> pointers;
  // Runs parallel to `pointers`: entry i of both belongs to the same touch, so they must grow and
  // shrink together.
  std::vector<int64_t> fingers; // the system's finger number of each pointer
  // Ids count up from 1 and tell two touches apart even if the finger number is the same, as it is
  // for each click of the mouse.
  int lastId = 0, primaryId = 0;
  PrimaryPointer primary;
  Keys heldKeys, pressedKeys;
  std::vector<Key> typedKeys;
  std::string typedText;
  bool typing = false, controlHeld = false;
  float wheel = 0;
};
// The State is never destroyed, so destructors that run at program exit can still reach it.
State& state() {
  static auto& state = *new State;
  return state;
}

bool hasEnded(const Pointer& pointer) {
  return pointer.phase == TouchPhase::Ended || pointer.phase == TouchPhase::Cancelled;
}
bool isLetter(Key key) { return key >= Key::A && key <= Key::Z; }

// Prepares the pointers for new events: those that ended in the last frame go, and the rest are
// Still until an event says otherwise. `held` carries over, while `pressed` and `released` last
// for one frame.
void startFrame(State& current) {
  // The index advances only past pointers that stay, because erasing moves the next one into slot
  // i.
  for (std::size_t i = 0; i < current.pointers.size();) {
    if (!hasEnded(current.pointers[i])) {
      current.pointers[i++].phase = TouchPhase::Still;
      continue;
    }
    current.pointers.erase(current.pointers.begin() + static_cast<std::ptrdiff_t>(i));
    current.fingers.erase(current.fingers.begin() + static_cast<std::ptrdiff_t>(i));
  }
  current.primary.pressed = current.primary.released = false;
}

// Returns false if the event has to wait for the next frame, so that listeners see where a finger went down before it
// moves or ends.
bool applyEvent(State& current, const TouchEvent& event) {
  const auto finger = std::find(current.fingers.begin(), current.fingers.end(), event.finger);
  if (finger == current.fingers.end()) {
    if (event.phase != TouchPhase::Began) return true; // the finger belongs to a cancelled touch
    // All other fingers have ended, so this one becomes the primary pointer. It waits for the next frame, because the
    // current one still shows the end of the old primary pointer.
    if (!current.pointers.empty() && std::all_of(current.pointers.begin(), current.pointers.end(), hasEnded))
      return false;
    // Only a finger that finds the list empty becomes primary. If the first of two fingers lifts,
    // the second isn't promoted, and a third that lands while the second is down isn't primary
    // either. `primaryId` has to match the id that `++lastId` hands out below.
    if (current.pointers.empty()) {
      current.primaryId = current.lastId + 1;
      current.primary = {event.position, true, true, false};
    }
    current.fingers.push_back(event.finger);
    current.pointers.push_back({++current.lastId, TouchPhase::Began, event.position});
    return true;
  }
  Pointer& pointer = current.pointers[static_cast<std::size_t>(finger - current.fingers.begin())];
  const bool isEnd = event.phase == TouchPhase::Ended || event.phase == TouchPhase::Cancelled;
  // If down and up arrive before the same latch, that frame shows Began. The up waits, finds the
  // pointer Still at the next latch and makes it Ended, and the latch after that removes it.
  // Several moves can share a frame, and the last position wins.
  if (hasEnded(pointer) || pointer.phase == TouchPhase::Began) return false;
  pointer.position = event.position;
  pointer.phase = event.phase;
  if (pointer.id != current.primaryId) return true;
  current.primary.position = event.position;
  // A cancelled touch counts as released, too. Only the phase in `pointers` tells the two apart.
  if (isEnd) current.primary.held = false, current.primary.released = true;
  return true;
}

// Down and up within one frame leave the key pressed but not held. Repeats reach `typedKeys`, but
// don't count as pressed. The key must be below Key::Count, because the bitset doesn't check its
// index here.
void applyEvent(State& current, const KeyEvent& event) {
  const auto key = static_cast<std::size_t>(event.key);
  if (event.down && !event.repeated) current.pressedKeys[key] = true;
  current.heldKeys[key] = event.down;
  if (!event.down) return;
  // Read after `heldKeys` was updated, so a press of Control itself already counts as typed with
  // Control.
  const bool control = current.heldKeys[static_cast<std::size_t>(Key::Control)];
  if (isLetter(event.letter) && !control) return;
  current.typedKeys.push_back(event.letter);
  current.controlHeld = control;
}

// Relies on the letters, the digits and F1 to F12 each being consecutive in Key. For the D key,
// `code - SDLK_a` is 3, and three steps after A is Key::D.
Key keyAfter(Key first, int steps) { return static_cast<Key>(static_cast<int>(first) + steps); }

Key keyOf(SDL_Keycode code) {
  if (code >= SDLK_a && code <= SDLK_z) return keyAfter(Key::A, code - SDLK_a);
  if (code >= SDLK_0 && code <= SDLK_9) return keyAfter(Key::Digit0, code - SDLK_0);
  if (code >= SDLK_F1 && code <= SDLK_F12) return keyAfter(Key::F1, code - SDLK_F1);
  switch (code) {
  case SDLK_LEFT: return Key::Left;
  case SDLK_RIGHT: return Key::Right;
  case SDLK_UP: return Key::Up;
  case SDLK_DOWN: return Key::Down;
  case SDLK_SPACE: return Key::Space;
  case SDLK_RETURN:
  case SDLK_KP_ENTER: return Key::Enter;
  case SDLK_TAB: return Key::Tab;
  case SDLK_BACKSPACE: return Key::Backspace;
  case SDLK_DELETE: return Key::Delete;
  case SDLK_HOME: return Key::Home;
  case SDLK_END: return Key::End;
  case SDLK_PAGEUP: return Key::PageUp;
  case SDLK_PAGEDOWN: return Key::PageDown;
  case SDLK_ESCAPE:
  case SDLK_AC_BACK: return Key::Back;
  case SDLK_LSHIFT:
  case SDLK_RSHIFT: return Key::Shift;
  case SDLK_LCTRL:
  case SDLK_RCTRL: return Key::Control;
  case SDLK_LALT:
  case SDLK_RALT: return Key::Alt;
  // Marks a key that has no entry in Key. It must not be used as an index into the key sets, so
  // handleEvent() tests for it.
  default: return Key::Count;
  }
}

// Letters are identified by their position, because W, A, S and D are elsewhere on a French keyboard and missing on a
// Russian one.
Key letterAtPosition(SDL_Scancode position) {
  return position >= SDL_SCANCODE_A && position <= SDL_SCANCODE_Z ? keyAfter(Key::A, position - SDL_SCANCODE_A)
                                                                  : Key::Count;
}

} // namespace

Input& input() {
  static Input input;
  return input;
}

std::span<const Pointer> Input::pointers() const { return state().pointers; }
const PrimaryPointer& Input::primary() const { return state().primary; }
// Typing only hides the keys. They are still tracked, so a key that is down when typing stops
// reads as held again.
bool Input::held(Key key) const { return !state().typing && state().heldKeys[static_cast<std::size_t>(key)]; }
bool Input::pressed(Key key) const { return !state().typing && state().pressedKeys[static_cast<std::size_t>(key)]; }
float Input::wheel() const { return state().wheel; }
void Input::setTyping(bool typing) { state().typing = typing; }
std::string_view Input::typedText() const { return state().typedText; }
std::span<const Key> Input::typedKeys() const { return state().typedKeys; }
bool Input::controlHeld() const { return state().controlHeld; }

void Input::latch() {
  State& current = state();
  startFrame(current);
  // If an event has to wait, later events of the same finger wait, too.
  std::size_t waitingCount = 0;
  // Waiting events are packed to the front in their order, and `waitingCount` never exceeds i, so
  // no unread event is overwritten. With down, move and up of a new finger queued, down is
  // applied, move has to wait, and up waits behind it. The next latch applies both.
  for (std::size_t i = 0; i < current.touches.size(); ++i) {
    const TouchEvent event = current.touches[i];
    const auto isSameFinger = [&](const TouchEvent& other) { return other.finger == event.finger; };
    const auto end = current.touches.begin() + static_cast<std::ptrdiff_t>(waitingCount);
    if (std::any_of(current.touches.begin(), end, isSameFinger) || !engine::applyEvent(current, event))
      current.touches[waitingCount++] = event;
  }
  current.touches.resize(waitingCount);
  // The mouse moves the primary pointer only between presses. The frame of the release is left
  // out, so that it keeps the position where the touch ended. A mouse position of zero is taken to
  // mean that no mouse has moved yet.
  if (!current.primary.held && !current.primary.released && current.mousePosition != vec2(0))
    current.primary.position = current.mousePosition;

  current.wheel = std::exchange(current.wheelDelta, 0.0f);
  current.pressedKeys.reset();
  current.typedKeys.clear();
  for (const KeyEvent& event : current.keyEvents) engine::applyEvent(current, event);
  current.keyEvents.clear();
  // Swapping lets the two strings reuse their buffers. Views from typedText() are valid only until
  // the next latch.
  current.typedText.swap(current.text);
  current.text.clear();
}

void Input::touch(int64_t finger, TouchPhase phase, vec2 position) {
  state().touches.push_back({finger, phase, position});
}
void Input::hover(vec2 position) { state().mousePosition = position; }
void Input::turnWheel(float notches) { state().wheelDelta += notches; }
void Input::key(Key key, bool down, bool repeated) { state().keyEvents.push_back({key, key, down, repeated}); }
void Input::type(std::string_view text) { state().text += text; }

// Queues an end for each live finger instead of erasing it, so that listeners get to see the
// Cancelled phase. A finger whose queued beginning is dropped here never appears, because
// applyEvent() ignores unknown fingers until they begin anew.
void Input::cancel() {
  State& current = state();
  current.touches.clear();
  for (std::size_t i = 0; i < current.fingers.size(); ++i)
    if (!hasEnded(current.pointers[i])) touch(current.fingers[i], TouchPhase::Cancelled, current.pointers[i].position);
  current.keyEvents.clear();
  current.heldKeys.reset();
}

bool Input::handleEvent(const SDL_Event& event, vec2 windowSize, vec2 pixelSize) {
  // In a window of 800 by 600 with 1600 by 1200 pixels, the point (200, 150) becomes (0.25, 0.75)
  // and then (400, 900).
  const auto toPixels = [&](float x, float y) { // from window coordinates, where y points down
    return vec2(x / windowSize.x, 1 - y / windowSize.y) * pixelSize;
  };
  switch (event.type) {
  case SDL_FINGERDOWN:
  case SDL_FINGERUP:
  case SDL_FINGERMOTION: {
    const TouchPhase phase = event.type == SDL_FINGERDOWN ? TouchPhase::Began
                             : event.type == SDL_FINGERUP ? TouchPhase::Ended
                                                          : TouchPhase::Moved;
    // SDL gives finger positions as fractions of the window, so they are scaled to window
    // coordinates, which toPixels() expects.
    touch(event.tfinger.fingerId, phase, toPixels(event.tfinger.x * windowSize.x, event.tfinger.y * windowSize.y));
    return true;
  }
  case SDL_MOUSEBUTTONDOWN:
  case SDL_MOUSEBUTTONUP:
    if (event.button.button == SDL_BUTTON_LEFT)
      touch(kMouse, event.type == SDL_MOUSEBUTTONDOWN ? TouchPhase::Began : TouchPhase::Ended,
            toPixels(static_cast<float>(event.button.x), static_cast<float>(event.button.y)));
    return true;
  case SDL_MOUSEMOTION: {
    const vec2 at = toPixels(static_cast<float>(event.motion.x), static_cast<float>(event.motion.y));
    hover(at);
    if (event.motion.state & SDL_BUTTON_LMASK) touch(kMouse, TouchPhase::Moved, at);
    return true;
  }
  case SDL_MOUSEWHEEL: turnWheel(event.wheel.preciseY); return true;
  case SDL_KEYDOWN:
  case SDL_KEYUP: {
    // On a French keyboard the key at position W types Z, so `key` is W and `letter` is Z. On a
    // Russian one keyOf() doesn't know the typed letter, and `letter` falls back to the position.
    const Key byPosition = letterAtPosition(event.key.keysym.scancode), byMeaning = keyOf(event.key.keysym.sym);
    const Key key = byPosition != Key::Count ? byPosition : byMeaning;
    if (key == Key::Count) return true;
    state().keyEvents.push_back(
        {key, byMeaning != Key::Count ? byMeaning : key, event.type == SDL_KEYDOWN, event.key.repeat != 0});
    return true;
  }
  case SDL_TEXTINPUT: type(event.text.text); return true;
  default: return false;
  }
}

} // namespace engine
