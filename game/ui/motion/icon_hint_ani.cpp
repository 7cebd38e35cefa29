/*
 * Builds two looping node animations out of tweens. The hint is a list of timed parts laid end to
 * end, a pause, a shake and a vertical stretch, played as one repeating tween whose handle also
 * serves as the on/off state. The arrow needs a single part that runs back and forth.
 */
#include "game/ui/motion/icon_hint_ani.h"

#include "engine/base/maths.h"

#include <utility>
#include <vector>

using namespace engine;

SCRIPT(IconHintAni)
SCRIPT(UIArrowUpDown)

void IconHintAni::Reset() {
  tween_.kill();
  node.setLocalScale(1);
  node.setAngleZ(0);
}

void IconHintAni::EnableHint(bool enable) {
  if (enable == static_cast<bool>(tween_)) return;
  Reset();
  if (!enable) return;

  constexpr Ease kOut{Curve::Quad, Side::Out}, kInOut{Curve::Quad, Side::InOut}, kBackOut{Curve::Back, Side::Out},
      kBackIn{Curve::Back, Side::In};
  std::vector<TweenPart> parts;
  // `time` is the start of the next part and grows with each one. With the defaults the shake runs
  // from 3 to 3.35 s and the stretch from 3.65 to 4.05 s, where the cycle restarts.
  float time = delayTime, angle = 0, height = 1;
  const auto turn = [&](float to, float seconds, Ease ease) {
    parts.push_back({time, seconds, ease, [n = node, from = std::exchange(angle, to), to](float progress) {
                       n.setAngleZ(glm::mix(from, to, progress));
                     }});
    time += seconds;
  };
  const auto stretch = [&](float to, Ease ease) {
    parts.push_back({time, scaleTime, ease, [n = node, from = std::exchange(height, to), to](float progress) {
                       n.setLocalScale({1, glm::mix(from, to, progress), 1});
                     }});
    time += scaleTime;
  };
  turn(shakeAngle, shakeTime / 2, kOut);
  turn(-shakeAngle, shakeTime, kInOut);
  turn(shakeAngle, shakeTime / 2, kOut);
  turn(-shakeAngle, shakeTime, kInOut);
  turn(0, shakeTime / 2, kOut);
  time += 0.3f;
  stretch(scaleUp, kBackOut);
  stretch(1, kBackIn);
  tween_ = play(node, parts, {.repeat = Repeat::Restart});
}

void UIArrowUpDown::start() {
  const bool inWorldSpace = useWorldSpace;
  const float from = inWorldSpace ? node.worldPosition().y : node.localPosition().y;
  const auto move = [=, arrow = node, rise = offset](float progress) {
    // Only y is overwritten, so other code can still move the arrow sideways.
    vec3 position = inWorldSpace ? arrow.worldPosition() : arrow.localPosition();
    position.y = from + rise * progress;
    inWorldSpace ? arrow.setWorldPosition(position) : arrow.setLocalPosition(position);
  };
  play(node, {{.seconds = duration, .ease = {Curve::Sine, Side::InOut}, .step = move}},
       {.repeat = Repeat::BackAndForth});
}
