// Tweens for windows. A tween stops when its node is destroyed.
#pragma once

#include "engine/scene/tween.h"

struct UIText;
struct UIScrollRect;
struct UISlider;

struct UITweenOptions {
  engine::Handler<> onComplete = {}; // not called if the tween is stopped early
  engine::Ease ease = {engine::Curve::Quad, engine::Side::Out};
  bool ignoreTimeScale = true; // true: runs in real time, also while the game is paused
};

struct TweenHelper {
  using Node = engine::Node;
  using Tween = engine::Tween;
  using vec2 = engine::vec2;
  using vec3 = engine::vec3;

  static Tween DoScale(Node node, float endValue, float duration, const UITweenOptions& options = {});
  static Tween DoAnchorPos(Node node, vec2 pos, float duration, const UITweenOptions& options = {});
  static Tween DoAnchorPosX(Node node, float x, float duration, const UITweenOptions& options = {});
  static Tween DoAnchorPosY(Node node, float y, float duration, const UITweenOptions& options = {});
  static Tween DoSize(Node node, vec2 size, float duration, const UITweenOptions& options = {});
  static Tween DoFade(Node node, float endValue, float duration, const UITweenOptions& options = {});
  static Tween DoPosition(Node node, vec3 end, float duration, const UITweenOptions& options = {});
  static Tween DoRotate(Node node, vec3 end, float duration,
                        const UITweenOptions& options = {}); // takes the shortest rotation
  static Tween DoColor(engine::Ref<UIText> text, engine::vec4 end, float duration, const UITweenOptions& options = {});
  // Replaces a running tween of the slider.
  static Tween DoSlider(engine::Ref<UISlider> slider, float endValue, float duration,
                        const UITweenOptions& options = {});
  static Tween DoHorizontalNormalizedPos(engine::Ref<UIScrollRect> rect, float endValue, float duration,
                                         const UITweenOptions& options = {});
  // Shows whole numbers only.
  static Tween DoCounterNumber(engine::Ref<UIText> text, int from, int to, float duration,
                               const UITweenOptions& options = {}, engine::Handler<> onUpdate = {});
  // Push the scale, position or rotation by `by` and let it swing back. `vibrato` is the number of swings.
  static Tween DoPunchScale(Node node, vec3 by, float duration, int vibrato, float elasticity,
                            const UITweenOptions& options = {});
  static Tween DoPunchPosition(Node node, vec3 by, float duration, int vibrato, float elasticity,
                               const UITweenOptions& options = {});
  static Tween DoPunchRotation(Node node, vec3 by, float duration, int vibrato, float elasticity,
                               const UITweenOptions& options = {});

  // Stops tweens that move, rotate or scale the node. Tweens of opacity, numbers and scroll positions continue.
  static void Kill(Node node);
  static void KillTween(Tween tween) { tween.kill(); }
  // Calls `onComplete` after `delay` seconds, independent of any node.
  static void DoVirtual(float delay, engine::Handler<> onComplete, bool ignoreTimeScale = true);
};
