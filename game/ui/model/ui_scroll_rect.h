// <scroll>: a list, or pages of which a swipe turns to the next one.
#pragma once

#include "engine/scene/tween.h"
#include "game/ui/model/ui_element.h"

#include <string_view>

struct UIScrollRect : UIPart<engine::ScrollView> {
  bool selectEnable = false; // its content's children are pages
  FIELDS_AFTER(engine::ScrollView, UIScrollRect, selectEnable)

  engine::Handler<> OnScrollToIndex, OnBeginDragEvent;
  engine::Handler<int> OnEnterView, OnOutView; // while pages are dragged, for each that can be seen and each that can't

  int ChildCount() const { return content.count(); }
  int SelectIndex() const { return selectIndex_; }
  void SetSelectIndex(int index); // stays where it is: ScrollToIndex goes there

  static constexpr engine::Ease kQuadOut{engine::Curve::Quad, engine::Side::Out};
  void ScrollToIndex(int index, bool bAni = true, float aniTime = 0.3f, engine::Ease ease = kQuadOut,
                     engine::Handler<> onUpdate = {});
  void ScrollToTargetElement(engine::Node target, bool bAni = true, float aniTime = 0.3f, engine::Ease ease = kQuadOut,
                             float fixY = 0);

  void dragBegin(const engine::Finger& finger) override;
  void drag(const engine::Finger& finger) override;
  void dragEnd(const engine::Finger& finger) override;

private:
  int NearestPage() const;

  int selectIndex_ = 0;
  engine::Tween scrollTween_;
  double beginDragTime_ = 0;
};
