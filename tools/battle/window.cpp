/*
 * Shows a battle on screen and lets a person steer its pace. Each drawn frame converts the elapsed
 * time into a number of fixed steps for the Session, and buttons and keys are handled around each
 * step. While the battle is paused or over, a separate path keeps the buttons alive without
 * advancing it. Buttons only set flags and the speed, which the next frame reads, or pass the
 * input on to the Session.
 */
#include "tools/battle/window.h"

#include "engine/audio/audio.h"
#include "engine/base/maths.h"
#include "engine/base/text.h"
#include "engine/device/device.h"
#include "engine/draw/camera.h"
#include "engine/draw/renderer.h"
#include "engine/input/input.h"
#include "engine/scene/loop.h"
#include "engine/ui/overlay.h"
#include "game/combat/actors/bullets.h"
#include "game/combat/monsters/monsters.h"
#include "game/combat/presentation/fight.h"
#include "game/combat/world/battle.h"
#include "game/shell/g.h"
#include "game/shell/sound.h"
#include "game/shell/touch_mgr.h"

#include <algorithm>

using namespace engine;

namespace {

// Has to equal the length of the frame that Session::step() runs, or the speed shown would be
// wrong.
constexpr float kFrame = 1 / 60.0f;
// Simulation steps per drawn frame. On a machine that would need more, the battle runs slower.
constexpr int kMaxSteps = 24;
constexpr float kLineHeight = 36;
// The second value is the index in the offer, which starts at 0.
constexpr std::pair<Key, int> kChoiceKeys[] = {{Key::Digit1, 0}, {Key::Digit2, 1}, {Key::Digit3, 2}};

class BattleWindow {
public:
  explicit BattleWindow(const BattleOptions& options) : session_(options), byHand_(options.byHand) {
    cloneTemplate("UI/Battle/MoveStick", ui);
    const SceneDeploy* scene = SceneDeploy::GetDeploy(DataTransfer::Params.SceneId);
    if (scene) Sound::PlayMusic(scene->Bgm);
  }

  // Blocks until the device's loop ends. The result is fetched only then, so that its hash covers
  // the last state.
  BattleResult run() {
    device().run([this](float elapsed) { runFrame(elapsed); });
    Sound::ClearAll();
    return session_.result();
  }

private:
  // Advances the battle in steps of equal length, so that it has the same result as without a window.
  void runFrame(float elapsed) {
    // Moves a tenth of the way to the current rate, so that the number stays readable: one frame
    // at 30 fps turns 60 into 57. The lower limit prevents a division by zero.
    fps_ += (1 / std::max(elapsed, 0.001f) - fps_) * 0.1f;
    // At speed 4, a drawn frame of 1/60 s yields about four steps. At 0.25, about every fourth
    // frame yields one.
    pendingTime_ += paused_ || session_.isOver() ? 0 : elapsed * speed_;
    // Replaces the pending time, so that exactly one step runs even while paused, and clears the
    // request.
    if (std::exchange(singleStep_, false)) pendingTime_ = kFrame;
    int steps = std::min(static_cast<int>(pendingTime_ / kFrame), kMaxSteps);
    // At the limit the remaining time is dropped, or a slow machine would build up a backlog that
    // it never catches up with. Otherwise the rest, less than one step, is carried over.
    pendingTime_ = steps == kMaxSteps ? 0 : pendingTime_ - static_cast<float>(steps) * kFrame;
    // If no step is due in a running battle, the loop below simply does nothing.
    if (steps == 0 && (paused_ || session_.isOver())) return showPaused();
    for (; steps > 0 && !session_.isOver(); --steps) {
      // Only the last step of a frame is drawn. The others just advance the battle.
      setDrawing(steps == 1);
      show();
      session_.step();
      handleKeys();
    }
    // The loop can end early when the battle is over, with drawing still off. The paused path
    // needs it on.
    setDrawing(true);
  }

  // Runs a frame while the battle is paused. Only the battle's node is inactive, so that the buttons still work.
  void showPaused() {
    const Node battle = Combat::Fight::Inst()->node;
    battle.setActive(false);
    // The loop is stepped directly and not through the session, with time standing still. Time
    // scale and node must both be restored before the next battle step.
    Loop::setTimeScale(0);
    show();
    Loop::step(kFrame);
    Loop::setTimeScale(1);
    battle.setActive(true);
    handleKeys();
  }

  void handleKeys() {
    const Input& keys = input();
    if (keys.pressed(Key::Back)) device().quit();
    if (keys.pressed(Key::Space)) session_.fireSkill();
    if (keys.pressed(Key::Enter) && session_.canRevive()) session_.revive();
    for (const auto& [key, index] : kChoiceKeys)
      if (keys.pressed(key)) choose(index);
  }
  // Ignores an index beyond the offer, such as key 3 with two skills or any key without an offer.
  void choose(int index) {
    const std::vector<int> offer = session_.offer();
    if (index < static_cast<int>(offer.size())) session_.chooseSkill(offer[index]);
  }

  void show() {
    const vec2 canvasSize = UiCamera::size();
    showStats();
    // Leaves a margin of 20 below the buttons, which are 50 high.
    const float y = canvasSize.y - 70;
    if (overlay::button({20, y, 150, 50}, paused_ ? "resume" : "pause")) paused_ = !paused_;
    // Also pauses, so that the battle stands still after the step, even if it was running before.
    if (overlay::button({180, y, 150, 50}, "single step")) paused_ = singleStep_ = true;
    // Cycles through 1, 2, 4, 0.25, 0.5 and back to 1.
    if (overlay::button({340, y, 190, 50}, formatText("speed {0}", speed_))) speed_ = speed_ >= 4 ? 0.25f : speed_ * 2;
    // The window keeps its own flag for the label, so both have to change together.
    if (overlay::button({540, y, 320, 50}, byHand_ ? "manual" : "automatic")) session_.setByHand(byHand_ = !byHand_);
    showOffer(canvasSize);
    if (session_.canRevive()) showHeadline(canvasSize, "Enter: revive");
    if (session_.isOver())
      showHeadline(canvasSize,
                   session_.currentResult().result.empty() ? "time is up" : session_.currentResult().result);
  }

  void showHeadline(vec2 canvasSize, std::string_view text) {
    overlay::panel({canvasSize.x / 2 - 300, canvasSize.y / 3, 600, 90});
    overlay::label({canvasSize.x / 2 - 260, canvasSize.y / 3 + 15, 520, 60}, text);
  }

  void showOffer(vec2 canvasSize) {
    // A copy, because choosing a skill inside the loop may change the session's offer.
    const std::vector<int> offer = session_.offer();
    for (std::size_t i = 0; i < offer.size(); ++i) {
      const SkillSelectDeploy* row = SkillSelectDeploy::GetDeploy(offer[i]);
      // Falls back to the id if the skill has no row.
      const std::string name = row ? G::R(row->name) : std::to_string(offer[i]);
      // Rows are 110 apart and 96 high, which leaves a gap of 14.
      const overlay::Box box{canvasSize.x / 2 - 400, canvasSize.y / 3 + 110 * static_cast<float>(i), 800, 96};
      if (overlay::button(box, formatText("{0}   {1}", i + 1, name))) choose(static_cast<int>(i));
    }
  }

  void showStats() {
    World& battle = Combat::BattleWorld();
    int monsters = 0, bullets = 0;
    battle.each<Combat::MonsterProperties>([&](Combat::MonsterProperties&) { ++monsters; });
    battle.each<Combat::BulletProperties>([&](Combat::BulletProperties&) { ++bullets; });
    const BattleResult& result = session_.currentResult();
    // The cooldown gets 1 added so that the last fraction of a second doesn't read as 0.
    const std::string lines[] = {
        formatText("{0} of {1} s", toInt(DataTransfer::MissionTime), toInt(DataTransfer::TotalTime)),
        formatText("level {0}   kills {1}   gold {2}", result.level, result.kills, result.gold),
        formatText("monsters {0}   bullets {1}", monsters, bullets),
        formatText("skill {0}", session_.skillCooldown() > 0
                                    ? formatText("in {0} s", toInt(session_.skillCooldown()) + 1)
                                    : "ready"),
        formatText("{0} fps   {1} instances in {2} draw calls", toInt(fps_), drawCounters().instances,
                   drawCounters().drawCalls)};
    // Grows with the number of lines: five lines give 20 + 5 * 36 = 200.
    overlay::panel({20, 20, 520, 20 + kLineHeight * static_cast<float>(std::size(lines))});
    float y = 28;
    for (const std::string& line : lines) {
      overlay::label({36, y, 500, kLineHeight - 8}, line);
      y += kLineHeight;
    }
  }

  Session session_;
  bool byHand_;
  bool paused_ = false, singleStep_ = false;
  // The pending time is battle time in seconds that has not been simulated yet.
  float speed_ = 1, pendingTime_ = 0, fps_ = 60;
};

} // namespace

// Audio has to be open before the window's constructor starts the music. The window is a
// temporary, so it is destroyed before the audio is closed.
BattleResult playInWindow(const BattleOptions& options) {
  Audio::open(true);
  Sound::Init();
  TouchMgr::Init();
  const BattleResult result = BattleWindow(options).run();
  Audio::close();
  return result;
}
