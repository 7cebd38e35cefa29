// The canvas for all windows: 1080 units wide on tall screens, 2160 units high on wide ones. Its layers avoid notches,
// except for those that cover the whole screen.
#pragma once

#include "engine/scene/behaviour.h"

#include <array>

struct ScreenScaleHelper : engine::Behaviour {
  static inline engine::Ref<ScreenScaleHelper> Inst;

  engine::Node splash, main, view, viewTop, tips, guide, loading, fitScreen;
  FIELDS(ScreenScaleHelper, splash, main, view, viewTop, tips, guide, loading, fitScreen)

  // Size of the whole canvas, and position of the layers that avoid notches.
  static inline engine::vec2 FullSize{1080, 2160}, FullAnchoredPos{0};

  static engine::vec2 canvasSize();
  std::array<engine::Node, 7> Layers() const { return {splash, main, view, viewTop, tips, guide, loading}; }

  void Init();

  void created() override { Inst = *this; }
  void update(float dt) override; // updates the layout when the screen rotates or the window is resized

private:
  engine::vec4 safeArea_{0}; // last reported safe area; the layout follows 0.1 s after a change
  double lastChangeTime_ = 0;
  bool inited_ = false, changed_ = false;
};
