// <scroll>: a scrolling list, or pages that a swipe turns one by one.
#pragma once

#include "engine/scene/tween.h"
#include "game/ui/model/ui_element.h"

#include <string_view>

struct UIScrollRect : UIPart<engine::ScrollView> {
  bool selectEnable = false; // treats the children of the content as pages
  FIELDS_AFTER(engine::ScrollView, UIScrollRect, selectEnable)

  engine::Handler<> OnScrollToIndex, OnBeginDragEvent; // called when a page is scrolled to, and when a drag begins
  // Called for each page while pages are dragged: OnEnterView if the page is visible, otherwise OnOutView.
  engine::Handler<int> OnEnterView, OnOutView;

  int ChildCount() const { return content.childCount(); }
  int SelectIndex() const { return selectIndex_; }
  void SetSelectIndex(int index); // doesn't scroll; ScrollToIndex does

  static constexpr engine::Ease kQuadOut{engine::Curve::Quad, engine::Side::Out};
  void ScrollToIndex(int index, bool animated = true, float aniTime = 0.3f, engine::Ease ease = kQuadOut,
                     engine::Handler<> onUpdate = {});
  void ScrollToTargetElement(engine::Node target, bool animated = true, float aniTime = 0.3f,
                             engine::Ease ease = kQuadOut, float topMargin = 0);

  void dragBegin(const engine::Finger& finger) override;
  void drag(const engine::Finger& finger) override;
  void dragEnd(const engine::Finger& finger) override;

private:
  int NearestPage() const;

  int selectIndex_ = 0;
  engine::Tween scrollTween_;
  double beginDragTime_ = 0;
};
