/*
 * Adds paging and scrolling by code to the engine's scroll view. With `selectEnable`, a drag
 * shrinks the pages at the sides, and its end selects a page, either the neighbour after a quick
 * sideways swipe or else the one nearest to the middle. ScrollToIndex() then moves there through
 * ScrollToTargetElement() and brings the page back to full scale. A new drag or scroll stops the
 * scroll animation that is still running.
 */
#include "game/ui/model/ui_scroll_rect.h"

#include "engine/scene/loop.h"
#include "game/shell/dbg.h"

#include <algorithm>
#include <cmath>

using namespace engine;

KIND("scroll", UIScrollRect)

namespace {

constexpr double kMaxSwipeSeconds = 0.3; // seconds; longer drags are not swipes

vec2 centerOf(Node node) { return vec2(node.toWorld(vec3(node.rect().centre(), 0))); }

} // namespace

// Limits the index to the existing pages. Without pages the result is -1, because the upper limit
// is applied last.
void UIScrollRect::SetSelectIndex(int index) { selectIndex_ = std::min(std::max(index, 0), ChildCount() - 1); }

// ---- paging

void UIScrollRect::dragBegin(const Finger& finger) {
  // Otherwise the running animation would keep setting the position against the finger.
  scrollTween_.kill();
  ScrollView::dragBegin(finger);
  if (!selectEnable) return;
  beginDragTime_ = Loop::time();
  OnBeginDragEvent();
}

// Scales pages down towards the sides.
void UIScrollRect::drag(const Finger& finger) {
  ScrollView::drag(finger);
  if (!selectEnable || !horizontal) return;
  // With a width of 800, pages count as visible up to 600 from the middle. One that is 100 away
  // gets scale 0.875, and from 200 on the scale stays at 0.75.
  const float width = node.width(), visibleDistance = width * 0.5f + 200, middle = centerOf(node).x;
  for (int i = 0; i < ChildCount(); ++i) {
    const Node page = content.child(i);
    const float distance = std::abs(centerOf(page).x - middle);
    if (distance < visibleDistance) {
      OnEnterView(i);
      page.setLocalScale(std::max(0.75f, 1 - distance / width));
    } else {
      OnOutView(i);
    }
  }
}

void UIScrollRect::dragEnd(const Finger& finger) {
  ScrollView::dragEnd(finger);
  if (!selectEnable || ChildCount() == 0) return;
  const vec2 swiped = finger.screenPosition - finger.startPosition;
  const bool isSideways = std::abs(swiped.x) > std::abs(swiped.y);
  // Moving the finger to the right brings in the previous page, so a positive x lowers the index.
  if (horizontal && isSideways && Loop::time() - beginDragTime_ < kMaxSwipeSeconds)
    SetSelectIndex(selectIndex_ + (swiped.x > 0 ? -1 : 1));
  else SetSelectIndex(NearestPage());
  ScrollToIndex(selectIndex_);
}

int UIScrollRect::NearestPage() const {
  const vec2 middle = centerOf(node);
  int nearest = 0;
  float leastDistance = INFINITY;
  for (int i = 0; i < ChildCount(); ++i) {
    const float distance = glm::distance(centerOf(content.child(i)), middle);
    // Of two equally distant pages the first one wins. Without pages the result is 0.
    if (distance >= leastDistance) continue;
    leastDistance = distance;
    nearest = i;
  }
  return nearest;
}

// ---- scrolling by code

void UIScrollRect::ScrollToIndex(int index, bool animated, float aniTime, Ease ease, Handler<> onUpdate) {
  const Node page = content.child(index);
  if (!page) return;
  ScrollToTargetElement(page, animated, aniTime, ease);
  // Starts from the scale that drag() left on the page and ends at 1.
  const auto step = [=, grow = blend([=] { return page.localScale().x; },
                                     [=](float scale) { page.setLocalScale(scale); }, 1.0f)](float progress) mutable {
    grow(progress);
    onUpdate();
  };
  play(page, {{.seconds = aniTime, .ease = ease, .step = step}}, {.clock = Clock::Real});
  // Called when the movement starts, not when it has ended.
  OnScrollToIndex();
}

void UIScrollRect::ScrollToTargetElement(Node target, bool animated, float aniTime, Ease ease, float topMargin) {
  if (!horizontal && !vertical) return Dbg::LogError("ScrollToTargetElement not support");
  const int axis = vertical ? 1 : 0;
  const Rect contentRect = content.rect();
  const vec2 size = target.size(), range = contentRect.size() - viewport.size();
  // The content fits into the viewport, so there is nothing to scroll and no range to divide by.
  if (range[axis] <= 0) return;
  const vec2 middle(content.toLocal(target.toWorld(vec3(target.rect().centre(), 0))));
  // Vertically the target's top edge goes to the top of the viewport, `topMargin` below it;
  // horizontally the target is centred.
  const float offset = vertical ? contentRect.max.y - middle.y - size.y / 2 - topMargin
                                : middle.x - contentRect.min.x - viewport.width() / 2;
  // The vertical position counts from the bottom, hence the inversion. With a range of 600, a
  // target whose top is 150 below the content's top gives the fraction 0.25 and the position 0.75.
  const float scrollFraction = std::clamp(offset / range[axis], 0.0f, 1.0f),
              end = vertical ? 1 - scrollFraction : scrollFraction;

  const Ref<UIScrollRect> self = *this;
  const auto scrollTo = [=](float to) {
    vec2 position = self->position();
    position[axis] = to;
    self->setPosition(position);
  };
  // Needed before a jump too, or an older animation would move the list away again.
  scrollTween_.kill();
  if (!animated) return scrollTo(end);
  const auto step = blend([=] { return self->position()[axis]; }, scrollTo, end);
  scrollTween_ = play(node, {{.seconds = aniTime, .ease = ease, .step = step}}, {.clock = Clock::Real});
}
