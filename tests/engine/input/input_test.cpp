/*
 * Checks how raw touches, keys and SDL events turn into the state that the game reads once per
 * frame. Events are queued first and become visible with latch(), which lets a finger change its
 * phase once per frame and carries the rest over. The input object is shared by all tests, so the
 * fixture cancels and latches away what is left at the end of each one.
 */
#include "engine/input/input.h"

#include <SDL2/SDL_events.h>
#include <gtest/gtest.h>

#include <string>

using namespace engine;

namespace {

struct InputTest : testing::Test {
  Input& in = input();
  ~InputTest() override {
    in.cancel();
    // The first latch reports the cancelled fingers and the second removes them, so the next test
    // starts with none.
    in.latch();
    in.latch();
  }
  // Latches a frame and returns its fingers by number and phase: "1B 2M" when the first has begun and the second moved.
  std::string frame() {
    in.latch();
    std::string all;
    for (const Pointer& pointer : in.pointers()) {
      // The ids go on counting from test to test, so the fingers are numbered from the first one
      // seen here. 0 means that none was seen yet.
      if (first_ == 0) first_ = pointer.id;
      // The letters are in the order of the phase values, so a phase picks its letter directly:
      // began, moved, stationary, ended, cancelled.
      all +=
          (all.empty() ? "" : " ") + std::to_string(pointer.id - first_ + 1) + "BMSEC"[static_cast<int>(pointer.phase)];
    }
    return all;
  }

private:
  int first_ = 0;
};

TEST_F(InputTest, TouchChangesPhaseOncePerFrame) {
  in.touch(77, TouchPhase::Began, {1, 2});
  in.touch(77, TouchPhase::Moved, {3, 4});
  in.touch(77, TouchPhase::Ended, {5, 6});
  in.touch(77, TouchPhase::Began, {7, 8}); // a quick second tap
  EXPECT_EQ(frame(), "1B");
  EXPECT_TRUE(in.primary().pressed && in.primary().held);
  EXPECT_EQ(in.primary().position, vec2(1, 2));
  // The move was merged into the end, which has the later position, but the second tap has to
  // wait. Otherwise a quick tap could begin and end without the game noticing.
  EXPECT_EQ(frame(), "1E");
  EXPECT_TRUE(in.primary().released && !in.primary().held);
  EXPECT_EQ(in.pointers()[0].position, vec2(5, 6));
  EXPECT_EQ(frame(), "2B");
  EXPECT_EQ(frame(), "2S");
}

TEST_F(InputTest, PrimaryIsTheFirstFingerDown) {
  in.touch(1, TouchPhase::Began, {10, 10});
  in.touch(2, TouchPhase::Began, {20, 20});
  EXPECT_EQ(frame(), "1B 2B");
  in.touch(1, TouchPhase::Ended, {10, 10});
  in.touch(2, TouchPhase::Moved, {30, 30});
  EXPECT_EQ(frame(), "1E 2M");
  EXPECT_TRUE(in.primary().released);
  EXPECT_EQ(frame(), "2S");
  EXPECT_FALSE(in.primary().held); // the second finger does not become the primary one
  // Cancelling reports the remaining finger once as cancelled. Its later end is then ignored
  // because the finger is no longer known.
  in.cancel();
  EXPECT_EQ(frame(), "2C");
  EXPECT_EQ(frame(), "");
  in.touch(2, TouchPhase::Ended, {30, 30}); // this finger was cancelled before
  EXPECT_EQ(frame(), "");
}

TEST_F(InputTest, AlternatingThumbsAreEachPrimary) {
  in.touch(1, TouchPhase::Began, {10, 10});
  EXPECT_EQ(frame(), "1B");
  in.touch(1, TouchPhase::Ended, {10, 10});
  in.touch(2, TouchPhase::Began, {20, 20});
  // The second finger is already down, but its start is held back for a frame. That way the first
  // one is released as primary before the second takes its place, and neither tap is lost.
  EXPECT_EQ(frame(), "1E");
  EXPECT_TRUE(in.primary().released);
  EXPECT_EQ(frame(), "2B");
  EXPECT_TRUE(in.primary().pressed);
}

TEST_F(InputTest, TypingHidesKeysFromTheGame) {
  in.key(Key::A, true);
  in.key(Key::Space, true);
  in.key(Key::Space, false);
  in.latch();
  // Space went down and up within one frame: it counts as pressed, so the tap is not missed, but
  // not as held.
  EXPECT_TRUE(in.held(Key::A) && in.pressed(Key::A) && in.pressed(Key::Space) && !in.held(Key::Space));
  // The last argument marks a repetition by the keyboard, which keeps the key held without
  // pressing it again.
  in.key(Key::A, true, true);
  in.type("a");
  in.latch();
  EXPECT_TRUE(in.held(Key::A) && !in.pressed(Key::A));
  in.setTyping(true);
  in.key(Key::Control, true);
  in.key(Key::V, true);
  in.latch();
  // While typing, the game sees neither keys held from before nor new ones. The text field still
  // gets them through typedKeys().
  EXPECT_FALSE(in.held(Key::A) || in.pressed(Key::V));
  ASSERT_EQ(in.typedKeys().size(), 2u);
  EXPECT_TRUE(in.typedKeys()[1] == Key::V && in.controlHeld());
  in.setTyping(false);
  in.cancel();
  in.latch();
  EXPECT_FALSE(in.held(Key::A) || in.held(Key::Control));
}

TEST_F(InputTest, ConvertsWindowEventsToPixels) {
  SDL_Event event{};
  event.type = SDL_MOUSEBUTTONDOWN;
  event.button.button = SDL_BUTTON_LEFT;
  event.button.x = 100;
  event.button.y = 50;
  EXPECT_TRUE(in.handleEvent(event, {400, 800}, {800, 1600}));
  EXPECT_EQ(frame(), "1B");
  // The window has half as many units as pixels, and y is counted from the bottom: 100 * 2 = 200
  // and 1600 - 50 * 2 = 1500.
  EXPECT_EQ(in.pointers()[0].position, vec2(200, 1500));
  event = {};
  event.type = SDL_FINGERMOTION;
  // This finger never went down, so its movement is accepted but creates no pointer: the next
  // frame shows just the mouse.
  event.tfinger.fingerId = 5;
  EXPECT_TRUE(in.handleEvent(event, {400, 800}, {800, 1600}));
  event = {};
  event.type = SDL_KEYDOWN;
  event.key.keysym.sym = SDLK_ESCAPE;
  EXPECT_TRUE(in.handleEvent(event, {400, 800}, {800, 1600}));
  EXPECT_EQ(frame(), "1S");
  EXPECT_TRUE(in.pressed(Key::Back));
  event = {};
  event.type = SDL_MOUSEWHEEL;
  event.wheel.preciseY = -1;
  EXPECT_TRUE(in.handleEvent(event, {400, 800}, {800, 1600}) && in.handleEvent(event, {400, 800}, {800, 1600}));
  in.latch();
  // Both wheel steps arrive before the latch and add up to -2. The next latch starts from 0 again.
  EXPECT_EQ(in.wheel(), -2);
  in.latch();
  EXPECT_EQ(in.wheel(), 0);
  event.type = SDL_QUIT;
  // False tells the caller to quit.
  EXPECT_FALSE(in.handleEvent(event, {400, 800}, {800, 1600}));
}

TEST_F(InputTest, HeldUsesKeyPositionShortcutsUseLetter) {
  const auto press = [&](SDL_Scancode position, SDL_Keycode letter) {
    SDL_Event event{};
    event.type = SDL_KEYDOWN;
    event.key.keysym = {position, letter, 0, 0};
    in.handleEvent(event, {1, 1}, {1, 1});
  };
  press(SDL_SCANCODE_LCTRL, SDLK_LCTRL);
  press(SDL_SCANCODE_W, 0x446);       // Russian layout
  press(SDL_SCANCODE_A, SDLK_q);      // French layout
  press(SDL_SCANCODE_PERIOD, SDLK_v); // a keyboard layout for fast typing, with V at the place of the period
  in.latch();
  // The French layout has Q at the position of A: the game sees A held, so movement keys stay in
  // place, while shortcuts get Q. A letter that is not Latin falls back to its position, here W.
  EXPECT_TRUE(in.held(Key::W) && in.held(Key::A) && !in.held(Key::Q));
  EXPECT_EQ(std::vector(in.typedKeys().begin(), in.typedKeys().end()),
            (std::vector{Key::Control, Key::W, Key::Q, Key::V}));
}

} // namespace
