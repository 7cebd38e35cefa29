/*
 * Plays the ready-made window animations as awaitable tasks. Each starts one or more TweenHelper
 * tweens; awaitTween turns a tween's completion handler into a task, and longer sequences await
 * such tasks in turn. Tweens that are started without being awaited run alongside the next step.
 * The tweens keep TweenHelper's default of real time, so panels also open and close while the game
 * is paused.
 */
#include "game/ui/motion/ui_ani_helper.h"

#include "engine/scene/template.h"
#include "game/ui/motion/tween_helper.h"

using namespace engine;

namespace {

constexpr Ease kBackOut{Curve::Back, Side::Out};

// Returns a task that ends with the tween started by `move`. If the node is destroyed first, awaiting coroutines are
// cancelled.
template<class Move> Task<> awaitTween(Move&& move) {
  const CompletionSource<> end;
  // The handler holds its own copy of `end`, so the tween can still finish the task after this
  // function has returned.
  move([end] { end.set(); });
  return end.task();
}
// An omitted `ease` means Ease's own default here, not the Quad/Out of UITweenOptions, because the
// field is always passed on.
Task<> scaleTo(Node node, float scale, float seconds, Ease ease = {}) {
  return awaitTween(
      [&](Handler<> then) { TweenHelper::DoScale(node, scale, seconds, {.onComplete = then, .ease = ease}); });
}

// Shrinks the node from 1.6 times its size, like a stamp coming down.
Task<> stamp(Node node, float seconds, Ease ease) {
  // Takes x for all axes and treats the current scale as the final one, so the node should be at
  // rest. At a scale of 0.5 it jumps to 0.8 and shrinks back to 0.5.
  const float scale = node.localScale().x;
  node.setLocalScale(1.6f * scale);
  return scaleTo(node, scale, seconds, ease);
}

// Rotates the cover until it is edge-on, then shows the card in its place.
Task<> flip(Node cover, Node card, vec3 edgeOnAngles, float startScale, vec3 push) {
  // Not awaited: the cover grows during the first half of its 0.2 s turn.
  TweenHelper::DoScale(cover, 1.1f, 0.1f);
  co_await awaitTween([&](Handler<> then) { TweenHelper::DoRotate(cover, edgeOnAngles, 0.2f, {.onComplete = then}); });
  // Checked after the wait, since the card may have been destroyed while the cover turned.
  if (!card) co_return;
  cover.setActive(false);
  card.setActive(true);
  const float scale = card.localScale().x;
  card.setLocalScale(startScale * scale);
  co_await scaleTo(card, scale, 0.1f);
  TweenHelper::DoPunchPosition(card, push, 0.1f, 10, 1);
}

} // namespace

Node UIAniHelper::PlayEffect(std::string_view effect, Node slot) {
  constexpr float kLifetime = 2.5f;
  const Node effectNode = cloneTemplate("UI/Effect/" + std::string(effect), slot);
  // A part without a step serves as a plain timer. It belongs to the effect's node, so it ends
  // with the node if the slot is destroyed earlier.
  if (effectNode)
    play(effectNode, {{.seconds = kLifetime}}, {.clock = Clock::Real, .done = [=] { effectNode.destroy(); }});
  return effectNode;
}

// ---- opening and closing panels

Task<> UIAniHelper::DoScaleOpenRect(Node rect, float speed) {
  if (!rect) co_return;
  rect.setLocalScale(0);
  // Overshoots to 1.05 and settles at 1, whatever the scale was before. That takes 0.22 s at speed
  // 1 and 0.44 s at 0.5; `speed` is a divisor and must not be zero.
  co_await scaleTo(rect, 1.05f, 0.12f / speed);
  co_await scaleTo(rect, 1, 0.1f / speed);
}
Task<bool> UIAniHelper::DoScaleOpenWait(Node win, float speed) {
  if (!win.hasRect()) co_return false;
  co_await DoScaleOpenRect(win, speed);
  co_return true;
}
Task<> UIAniHelper::DoScaleCloseRect(Node rect, float speed) {
  if (rect) co_await scaleTo(rect, 0, 0.1f / speed);
}

// ---- moves

Task<> UIAniHelper::doMove(Node win, vec3 targetPos, float duration, EAniFade fade, Ease ease) {
  if (!win) co_return;
  if (fade == EAniFade::FadeIn) win.setOpacity(0);
  // The fade takes half the time of the move and is not awaited: in a move of 0.4 s it is over
  // after 0.2 s.
  if (fade != EAniFade::None) TweenHelper::DoFade(win, fade == EAniFade::FadeIn ? 1 : 0, duration * 0.5f);
  co_await awaitTween(
      [&](Handler<> then) { TweenHelper::DoPosition(win, targetPos, duration, {.onComplete = then, .ease = ease}); });
}
Task<> UIAniHelper::doDownMove(float initY, Node win) {
  const vec2 position = win.anchoredPosition();
  win.setAnchoredPosition({position.x, initY});
  return awaitTween([&](Handler<> then) {
    TweenHelper::DoAnchorPosY(win, position.y, 0.3f, {.onComplete = then, .ease = kBackOut});
  });
}
Task<> UIAniHelper::doRightToLeft(float startX, Node win) {
  const vec2 position = win.anchoredPosition();
  win.setAnchoredPosition({startX, position.y});
  return awaitTween([&](Handler<> then) {
    TweenHelper::DoAnchorPosX(win, position.x, 0.3f, {.onComplete = then, .ease = kBackOut});
  });
}

// ---- stamps, pulses and cards

Task<> UIAniHelper::doBtnScale(Node btn) {
  btn.setLocalScale(0);
  co_await scaleTo(btn, 1.15f, 0.15f);
  co_await scaleTo(btn, 1, 0.15f);
}
Task<> UIAniHelper::doStamp(Node obj) { return stamp(obj, 0.14f, {}); }
Task<> UIAniHelper::doStampBack(Node obj) { return stamp(obj, 0.15f, kBackOut); }

Task<> UIAniHelper::doSelectIcon(Node obj) {
  const float scale = obj.localScale().x;
  co_await scaleTo(obj, 1.1f * scale, 0.1f);
  co_await scaleTo(obj, scale, 0.1f);
  co_await waitReal(0.1f);
}

Task<> UIAniHelper::doFlipCardX(Node cover, Node card) {
  // Hidden at the call, before the cover starts to turn. The card must therefore exist here, while
  // doFlipCardShop returns early without one.
  card.setActive(false);
  return flip(cover, card, {90, 0, 0}, 1.2f, {0, 1, 0});
}
Task<> UIAniHelper::doFlipCardShop(Node cover, Node card) {
  if (!cover || !card) co_return;
  co_await flip(cover, card, {0, 90, 0}, 1.1f, {1, 0, 0});
}

// ---- lists

Task<bool> UIAniHelper::WaitListItemAni(std::shared_ptr<UIObject> icon, Ref<UIElement> grid, EAniList ani, int waitTime,
                                        CancelToken token) {
  if (icon && icon->root) {
    // The entry's animation is not awaited. Opening takes 0.22 s and the default wait is 20 ms, so
    // about eleven entries are growing at any moment in a long list.
    if (ani == EAniList::Stamp) doStamp(icon->root->node);
    else DoScaleOpen(icon->root->node);
  }
  const bool cancelled = co_await wait(static_cast<float>(waitTime) / 1000, token);
  // `grid` is tested after the wait because the list can close in the meantime.
  if (!cancelled && grid) co_return false;
  if (icon) icon->close();
  co_return true;
}
