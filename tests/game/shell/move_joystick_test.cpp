/*
 * Drives the virtual joystick with simulated fingers and keys on a device without graphics, and
 * reads the result from the static fields of MoveStick. Each touch is followed by one step of the
 * loop, so the joystick has handled it before the next check. The fixture builds the window from a
 * template. Its destructor destroys the window and requires the movement to be reset, which every
 * joystick test therefore checks at its end.
 */
#include "engine/device/device.h"
#include "engine/draw/sprite.h"
#include "engine/input/input.h"
#include "engine/scene/loop.h"
#include "engine/scene/template.h"
#include "engine/ui/pointers.h"
#include "game/shell/move_stick.h"
#include "game/shell/virtual_move_joystick.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

// The button spans 250 to 350 on the x axis. The tests use 348 as a point just inside it and 400
// as one beside it.
constexpr const char* kWindow = R"(
<box at="fill">
  <box name="Stick" at="c" y="-600" w="200" h="200" script="VirtualMoveJoystick" Bg="Bg" Fore="Fore">
    <image name="Bg" w="100" h="100"/><image name="Fore" w="60" h="60"/>
  </box>
  <button name="Skill" at="c" x="300" w="100" h="100" press="0.9"/>
</box>)";

class JoystickTest : public testing::Test {
protected:
  Node window;
  Ref<VirtualMoveJoystick> stick;

  JoystickTest() {
    device().open({.backEnd = BackEnd::Null});
    TouchMgr::Init();
    Templates::define("StickTest", kWindow);
    window = cloneTemplate("StickTest", ui);
    stick = window.find<VirtualMoveJoystick>("Stick");
    Loop::step(0.01f);
  }
  ~JoystickTest() override {
    window.destroy();
    Loop::step(0.01f);
    EXPECT_TRUE(stickIs(EMoveJoyMode::None, {0, 0}));
  }
  void touch(TouchPhase phase, vec2 ui, int64_t finger = 1) {
    input().touch(finger, phase, uiToScreen(ui));
    Loop::step(0.01f);
  }
  // Directions are compared with a tolerance of 0.01, so the expected values can be rounded.
  static bool stickIs(EMoveJoyMode mode, vec2 direction) {
    return MoveStick::Mode == mode && glm::distance(MoveStick::Direction, direction) < 0.01f;
  }
};

TEST_F(JoystickTest, FollowsTheThumb) {
  touch(TouchPhase::Began, {-100, -500});
  EXPECT_TRUE(stickIs(EMoveJoyMode::None, {0, 0}));
  // Eight units are enough to give a direction but too few to start walking.
  touch(TouchPhase::Moved, {-92, -500});
  EXPECT_TRUE(stickIs(EMoveJoyMode::None, {1, 0}));
  touch(TouchPhase::Moved, {-100, -380});
  EXPECT_TRUE(stickIs(EMoveJoyMode::Walk, {0, 1}));
  // The thumb is 120 units from its start, but the knob stops 50 units from the centre, which is
  // half the width of Bg.
  EXPECT_NEAR(glm::distance(stick->Bg.worldPosition(), stick->Fore.worldPosition()), 50, 0.01);
  // The centre stays where the thumb went down, at -500. The thumb is now 5 units above it, so the
  // direction remains up, and a walk that has begun continues at a distance that would not start
  // one.
  touch(TouchPhase::Moved, {-100, -495});
  EXPECT_TRUE(stickIs(EMoveJoyMode::Walk, {0, 1}));

  touch(TouchPhase::Began, {348, 0}, 2); // the joystick ignores touches on buttons, also at their edges
  EXPECT_TRUE(stickIs(EMoveJoyMode::Walk, {0, 1}));
  touch(TouchPhase::Ended, {348, 0}, 2);

  touch(TouchPhase::Moved, {-100, -400});
  touch(TouchPhase::Began, {400, 0}, 2); // beside the button: this finger takes the joystick over
  // The new finger has not moved yet, so taking over stops the hero until it does.
  EXPECT_TRUE(stickIs(EMoveJoyMode::None, {0, 0}));
  touch(TouchPhase::Ended, {400, 0}, 2);
  EXPECT_TRUE(stickIs(EMoveJoyMode::Walk, {0, 1})) << "the first thumb continues";

  // A cancelled touch must end the movement like a lifted finger and bring Bg back to its place.
  touch(TouchPhase::Cancelled, {-100, -495});
  EXPECT_TRUE(stickIs(EMoveJoyMode::None, {0, 0}));
  EXPECT_EQ(vec2(stick->Bg.localPosition()), vec2(0));
}

TEST_F(JoystickTest, IgnoresRestingThumb) {
  touch(TouchPhase::Began, {400, -100}, 2);
  touch(TouchPhase::Began, {-100, -500}); // the other thumb moves the hero
  touch(TouchPhase::Moved, {-100, -400});
  EXPECT_TRUE(stickIs(EMoveJoyMode::Walk, {0, 1}));
  // The resting finger drifts by 14 units while the other one steers. When the steering thumb is
  // lifted, this drift must not make the hero walk.
  touch(TouchPhase::Moved, {400, -114}, 2);
  touch(TouchPhase::Ended, {-100, -400});
  EXPECT_TRUE(stickIs(EMoveJoyMode::None, {0, 0}));
  touch(TouchPhase::Ended, {400, -114}, 2);
}

TEST_F(JoystickTest, TapLeavesJoystickToRestingThumb) {
  touch(TouchPhase::Began, {-100, -500});
  touch(TouchPhase::Began, {400, -100}, 2);
  touch(TouchPhase::Ended, {400, -100}, 2);
  // The tap took the joystick over for a moment. The first thumb gets it back with its old centre,
  // so moving 100 units up walks up.
  touch(TouchPhase::Moved, {-100, -400});
  EXPECT_TRUE(stickIs(EMoveJoyMode::Walk, {0, 1}));
  touch(TouchPhase::Ended, {-100, -400});
}

TEST_F(JoystickTest, RecentersOnHeldThumbAfterPause) {
  touch(TouchPhase::Began, {0, -500});
  touch(TouchPhase::Moved, {100, -500});
  EXPECT_TRUE(stickIs(EMoveJoyMode::Walk, {1, 0}));
  stick->setEnabled(false);
  // Disabling resets the movement at once, without waiting for the next frame.
  EXPECT_TRUE(stickIs(EMoveJoyMode::None, {0, 0}));
  touch(TouchPhase::Moved, {0, -900});
  stick->setEnabled(true);
  // The first movement after the pause sets the new centre to (0, -900). Measured from the old
  // centre at -500, the thumb would be 400 units away and the hero would start to run off. Now 5
  // units do nothing, and 50 units walk down.
  touch(TouchPhase::Moved, {0, -900});
  touch(TouchPhase::Moved, {0, -905});
  EXPECT_EQ(MoveStick::Mode, EMoveJoyMode::None);
  touch(TouchPhase::Moved, {0, -950});
  EXPECT_TRUE(stickIs(EMoveJoyMode::Walk, {0, -1}));
  touch(TouchPhase::Ended, {0, -950});
}

TEST_F(JoystickTest, ReadsMovementKeys) {
  const auto setKey = [](Key key, bool down) {
    input().key(key, down);
    Loop::step(0.01f);
  };
  setKey(Key::W, true);
  setKey(Key::D, true);
  // Two keys give a direction of length 1, so each part is 1 / sqrt(2) = 0.7071 and diagonal
  // walking isn't faster.
  EXPECT_TRUE(stickIs(EMoveJoyMode::Walk, {0.7071f, 0.7071f}));
  setKey(Key::W, false);
  setKey(Key::A, true); // A and D cancel each other
  EXPECT_TRUE(stickIs(EMoveJoyMode::None, {0, 0}));
  EXPECT_EQ(MoveStick::Percent, 0);
  // The input object is shared by the tests, so keys must be released before the next one starts.
  setKey(Key::A, false);
  setKey(Key::D, false);
}

} // namespace
