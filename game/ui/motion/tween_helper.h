// Every animation of the windows begins here: on real or game time, with a curve, ending with its node.
#pragma once

#include "engine/scene/tween.h"

struct UIText;
struct UIScrollRect;
struct UISlider;

struct UITweenOptions {
  engine::Handler<> onComplete = {}; // never runs when the animation is ended early
  engine::Ease ease = {engine::Curve::Quad, engine::Side::Out};
  bool ignoreTimeScale = true; // windows move while the game stands still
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
  static Tween DoRotate(Node node, vec3 end, float duration, const UITweenOptions& options = {}); // the short way round
  static Tween DoColor(engine::Ref<UIText> text, engine::vec4 end, float duration, const UITweenOptions& options = {});
  // In place of the way that it is still on.
  static Tween DoSlider(engine::Ref<UISlider> slider, float endValue, float duration,
                        const UITweenOptions& options = {});
  static Tween DoHorizontalNormalizedPos(engine::Ref<UIScrollRect> rect, float endValue, float duration,
                                         const UITweenOptions& options = {});
  // Counts in whole numbers.
  static Tween DoCounterNumber(engine::Ref<UIText> text, int from, int to, float duration,
                               const UITweenOptions& options = {}, engine::Handler<> onUpdate = {});
  // Pushed by `by`, then back, swinging.
  static Tween DoPunchScale(Node node, vec3 by, float duration, int vibrato, float elasticity,
                            const UITweenOptions& options = {});
  static Tween DoPunchPosition(Node node, vec3 by, float duration, int vibrato, float elasticity,
                               const UITweenOptions& options = {});
  static Tween DoPunchRotation(Node node, vec3 by, float duration, int vibrato, float elasticity,
                               const UITweenOptions& options = {});

  // Ends what moves, turns or scales the node itself; fading, counting and scrolling go on.
  static void Kill(Node node);
  static void KillTween(Tween tween) { tween.kill(); }
  // A call later on, whatever happens to whoever asked for it.
  static void DoVirtual(float delay, engine::Handler<> onComplete, bool ignoreTimeScale = true);
};
