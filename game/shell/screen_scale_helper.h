// The canvas of the windows: 1080 units wide on tall screens, 2160 high on wide ones. The roots of its layers keep
// clear of notches; those that cover everything don't.
#pragma once

#include "engine/scene/behaviour.h"

#include <array>

struct ScreenScaleHelper : engine::Behaviour {
  static inline engine::Ref<ScreenScaleHelper> Inst;

  engine::Node splash, main, view, viewTop, tips, guide, loading, fitScreen;
  FIELDS(ScreenScaleHelper, splash, main, view, viewTop, tips, guide, loading, fitScreen)

  // Of the whole screen, and where the layers that keep clear of notches stand in it.
  static inline engine::vec2 FullSize{1080, 2160}, FullAnchoredPos{0};

  static engine::vec2 canvasSize();
  std::array<engine::Node, 7> Layers() const { return {splash, main, view, viewTop, tips, guide, loading}; }

  void Init();

  void created() override { Inst = *this; }
  void update(float dt) override; // the screen turns, or a window gets another size

private:
  engine::vec4 safeArea_{0}; // that the layout was made for, or will be made for in a moment
  double lastChangeTime_ = 0;
  bool inited_ = false, changed_ = false;
};
