/*
 * Turns requests to animate a property into engine tweens. Most functions pair a getter and a
 * setter into a step that receives the eased progress, and startTween adds the clock, the
 * completion handler and a tag. The tag decides what a later kill reaches: Kill stops the
 * transform group, DoSlider replaces the value group, and the rest run under the appearance group.
 * Functions that take a text, slider or scroll rectangle tie the tween to its node, so the
 * reference must be set when they are called.
 */
#include "game/ui/motion/tween_helper.h"

#include "engine/base/maths.h"
#include "engine/base/text.h"
#include "game/ui/model/ui_scroll_rect.h"
#include "game/ui/model/ui_text.h"

using namespace engine;

namespace {

// DoSize also uses kTransform, so Kill stops a change of size too. The counter and the scroll
// position share kAppearance with opacity and colour.
enum Tag { kAppearance = 1, kTransform, kValue }; // kTransform: position, rotation and scale

Tween startTween(Node node, float duration, const UITweenOptions& options, Tag tag, SmallFunction<void(float)> step) {
  return play(node, {{.seconds = duration, .ease = options.ease, .step = step}},
              {.clock = options.ignoreTimeScale ? Clock::Real : Clock::Game, .tag = tag, .done = options.onComplete});
}

// Shared by the three punches, which differ only in the property that `get` and `set` reach. The
// node ends where it began, so `by` is an offset and not a target.
template<class Get, class Set>
Tween startPunch(Node node, vec3 by, float duration, int vibrato, float elasticity, const UITweenOptions& options,
                 Get get, Set set) {
  return startTween(node, duration, options, kTransform, [=, from = vec3(0), begun = false](float progress) mutable {
    // The rest value is read once, at the first step, and kept in the mutable lambda. Reading it
    // at each step would add every offset to the last one and the node would drift away.
    if (!std::exchange(begun, true)) from = get(node);
    set(node, from + by * punch(progress, vibrato, elasticity));
  });
}

} // namespace

// ---- position, rotation and scale

Tween TweenHelper::DoScale(Node node, float endValue, float duration, const UITweenOptions& options) {
  // All three axes get the same end value, so a node with unequal scales ends up uniform.
  return startTween(
      node, duration, options, kTransform,
      blend([=] { return node.localScale(); }, [=](vec3 scale) { node.setLocalScale(scale); }, vec3(endValue)));
}
Tween TweenHelper::DoAnchorPos(Node node, vec2 pos, float duration, const UITweenOptions& options) {
  return startTween(
      node, duration, options, kTransform,
      blend([=] { return node.anchoredPosition(); }, [=](vec2 at) { node.setAnchoredPosition(at); }, pos));
}
Tween TweenHelper::DoAnchorPosX(Node node, float x, float duration, const UITweenOptions& options) {
  return startTween(node, duration, options, kTransform,
                    blend([=] { return node.anchoredPosition().x; },
                          [=](float at) {
                            // y is read again at each step, so a DoAnchorPosY on the same node, or
                            // any other change of its height, is not undone by this tween.
                            node.setAnchoredPosition({at, node.anchoredPosition().y});
                          },
                          x));
}
Tween TweenHelper::DoAnchorPosY(Node node, float y, float duration, const UITweenOptions& options) {
  return startTween(node, duration, options, kTransform,
                    blend([=] { return node.anchoredPosition().y; },
                          [=](float at) {
                            node.setAnchoredPosition({node.anchoredPosition().x, at});
                          },
                          y));
}
Tween TweenHelper::DoSize(Node node, vec2 size, float duration, const UITweenOptions& options) {
  return startTween(node, duration, options, kTransform,
                    blend([=] { return node.size(); }, [=](vec2 now) { node.setSize(now); }, size));
}
Tween TweenHelper::DoPosition(Node node, vec3 end, float duration, const UITweenOptions& options) {
  return startTween(node, duration, options, kTransform,
                    blend([=] { return node.worldPosition(); }, [=](vec3 at) { node.setWorldPosition(at); }, end));
}
Tween TweenHelper::DoRotate(Node node, vec3 end, float duration, const UITweenOptions& options) {
  // `to` is fixed at the call, while the identity in `from` is a placeholder until the first step
  // reads the real rotation. Both are world rotations, so the parent's rotation does not change
  // where the node ends.
  return startTween(node, duration, options, kTransform,
                    [=, from = quat(1, 0, 0, 0), to = rotationFromAngles(end), begun = false](float progress) mutable {
                      if (!std::exchange(begun, true)) from = node.worldRotation();
                      // The last step sets `to` itself, free of rounding from the interpolation.
                      // Since slerp takes the short way, a target of 270 degrees from zero turns
                      // 90 degrees backwards, and one of 360 does not turn at all.
                      node.setWorldRotation(progress == 1 ? to : glm::slerp(from, to, progress));
                    });
}

Tween TweenHelper::DoPunchScale(Node node, vec3 by, float duration, int vibrato, float elasticity,
                                const UITweenOptions& options) {
  return startPunch(
      node, by, duration, vibrato, elasticity, options, [](Node node) { return node.localScale(); },
      [](Node node, vec3 scale) { node.setLocalScale(scale); });
}
Tween TweenHelper::DoPunchPosition(Node node, vec3 by, float duration, int vibrato, float elasticity,
                                   const UITweenOptions& options) {
  // Works on the local position, so `by` is measured in the parent's space, unlike the target of
  // DoPosition.
  return startPunch(
      node, by, duration, vibrato, elasticity, options, [](Node node) { return node.localPosition(); },
      [](Node node, vec3 position) { node.setLocalPosition(position); });
}
Tween TweenHelper::DoPunchRotation(Node node, vec3 by, float duration, int vibrato, float elasticity,
                                   const UITweenOptions& options) {
  // Offsets the local angles one by one instead of blending quaternions as DoRotate does, so `by`
  // is in the same unit as those angles.
  return startPunch(
      node, by, duration, vibrato, elasticity, options, [](Node node) { return node.localAngles(); },
      [](Node node, vec3 angles) { node.setLocalAngles(angles); });
}

// ---- opacity, colour and values

Tween TweenHelper::DoFade(Node node, float endValue, float duration, const UITweenOptions& options) {
  return startTween(node, duration, options, kAppearance,
                    blend([=] { return node.opacity(); }, [=](float opacity) { node.setOpacity(opacity); }, endValue));
}
Tween TweenHelper::DoColor(Ref<UIText> text, vec4 end, float duration, const UITweenOptions& options) {
  return startTween(text->node, duration, options, kAppearance,
                    [=, from = vec4(0), begun = false](float progress) mutable {
                      if (!std::exchange(begun, true)) from = text->color;
                      // mix covers all four components, so the alpha of `end` counts as well.
                      text->color = progress == 1 ? end : glm::mix(from, end, progress);
                    });
}
Tween TweenHelper::DoSlider(Ref<UISlider> slider, float endValue, float duration, const UITweenOptions& options) {
  // Without this, an older tween would go on writing its own values between those of the new one.
  // The older one's onComplete is not called.
  kill(slider->node, kValue);
  return startTween(slider->node, duration, options, kValue,
                    blend([=] { return slider->value; }, [=](float value) { slider->set(value); }, endValue));
}
Tween TweenHelper::DoHorizontalNormalizedPos(Ref<UIScrollRect> rect, float endValue, float duration,
                                             const UITweenOptions& options) {
  return startTween(rect->node, duration, options, kAppearance,
                    blend([=] { return rect->position().x; },
                          [=](float x) {
                            rect->setPosition({x, rect->position().y});
                          },
                          endValue));
}
Tween TweenHelper::DoCounterNumber(Ref<UIText> text, int from, int to, float duration, const UITweenOptions& options,
                                   Handler<> onUpdate) {
  return startTween(text->node, duration, options, kAppearance, [=](float progress) {
    // Computed in double because an int difference can overflow: from -2000000000 to 2000000000 is
    // 4000000000. A float would also lose digits of large numbers.
    const double difference = static_cast<double>(to) - from;
    // The last step shows `to` itself, so rounding cannot leave the counter one short. From 100 to
    // 200, a progress of 0.5 shows 150. onUpdate runs after the text is set.
    text->setText(toText(progress == 1 ? to : toInt(from + difference * progress)));
    onUpdate();
  });
}

// ---- stopping and delays

void TweenHelper::Kill(Node node) { kill(node, kTransform); }

void TweenHelper::DoVirtual(float delay, Handler<> onComplete, bool ignoreTimeScale) {
  // No node ends this delay, so whatever `onComplete` captures must still be valid when it fires,
  // even if the window that asked has closed.
  callLater(delay, ignoreTimeScale ? Clock::Real : Clock::Game, std::move(onComplete));
}
