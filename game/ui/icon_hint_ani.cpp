/*
 * Runs two looping hints: an icon that shakes and then stretches, and an arrow that moves up and
 * down from its start. For the icon, tween_ both holds the loop and tells whether the hint is on.
 */
#include "game/ui/icon_hint_ani.h"

#include <vector>

using namespace engine;

SCRIPT(IconHintAni)
SCRIPT(UIArrowUpDown)

void IconHintAni::Rest() {
  tween_.kill();
  node.setLocalScale(1);
  node.setTurn(0);
}

void IconHintAni::EnableHint(bool enable) {
  // Enabling a running hint again must not restart its loop.
  if (enable == static_cast<bool>(tween_)) return;
  Rest();
  if (!enable) return;

  constexpr Ease kOut{Curve::Quad, Side::Out}, kInOut{Curve::Quad, Side::InOut}, kBackOut{Curve::Back, Side::Out},
      kBackIn{Curve::Back, Side::In};
  std::vector<Part> parts;
  // Start time of the next part, advanced by each helper. With shakeTime 0.2 the turns start 0,
  // 0.1, 0.3, 0.4 and 0.6 seconds after delayTime, and the stretch at 1.0.
  float at = delayTime;
  const auto turn = [&](float to, float seconds, Ease ease) {
    parts.push_back(
        {at, seconds, ease,
         blend([n = node] { return n.localAngles().z; }, [n = node](float angle) { n.setTurn(angle); }, to)});
    at += seconds;
  };
  const auto stretch = [&](float to, Ease ease) {
    parts.push_back({at, scaleTime, ease,
                     blend([n = node] { return n.localScale().y; },
                           [n = node](float y) {
                             n.setLocalScale({1, y, 1});
                           },
                           to)});
    at += scaleTime;
  };
  turn(shakeAngle, shakeTime / 2, kOut);
  turn(-shakeAngle, shakeTime, kInOut);
  turn(shakeAngle, shakeTime / 2, kOut);
  turn(-shakeAngle, shakeTime, kInOut);
  turn(0, shakeTime / 2, kOut);
  at += 0.3f;
  stretch(scaleUp, kBackOut);
  // Ends at the resting scale, as the last turn ends at angle 0, so the loop restarts without a
  // jump.
  stretch(1, kBackIn);
  tween_ = play(node, parts, {.repeat = Repeat::Restart});
}

void UIArrowUpDown::start() {
  const Node arrow = node;
  const auto move = [=, world = useWorldSpace](float y) {
    // Only y is animated; x and z are read anew at each step.
    if (world) arrow.setWorldPosition({arrow.worldPosition().x, y, arrow.worldPosition().z});
    else arrow.setLocalPosition({arrow.localPosition().x, y, arrow.localPosition().z});
  };
  const float from = useWorldSpace ? node.worldPosition().y : node.localPosition().y;
  play(node,
       {{.seconds = duration,
         .ease = {Curve::Sine, Side::InOut},
         .step = blend([=] { return from; }, move, from + offset)}},
       {.repeat = Repeat::BackAndForth});
}
