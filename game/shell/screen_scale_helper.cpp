/*
 * Derives the canvas size from the screen's proportions and places the layers on it. Init must
 * succeed once before update does anything; from then on, update watches the safe area and repeats
 * Init when it has changed.
 */
#include "game/shell/screen_scale_helper.h"

#include "engine/base/text.h"
#include "engine/device/device.h"
#include "engine/draw/camera.h"
#include "engine/scene/loop.h"
#include "game/shell/dbg.h"
#include "game/shell/game_event.h"

#include <cmath>

using namespace engine;

SCRIPT(ScreenScaleHelper)

namespace {

constexpr float kWidth = 1080, kHeight = 2160;

// Fits a layer between the unsafe areas of the screen. Leaves out the whole area at the top, but only half of the one
// at the bottom.
void fit(Node layer, vec2 canvas, float top, float bottom) {
  if (!layer) return;
  layer.setAnchors(vec2(0.5f), vec2(0.5f));
  layer.setSizeDelta({canvas.x, canvas.y - top - bottom * 0.5f});
  // The position is relative to the centre of the canvas. With top 100 and bottom 60, the layer
  // gets 130 units shorter and moves down by 35, which leaves 100 free above and 30 below.
  layer.setAnchoredPosition({0, (bottom * 0.5f - top) * 0.5f});
}

} // namespace

vec2 ScreenScaleHelper::canvasSize() {
  const DeviceInfo& info = device().info;
  const float ratio = static_cast<float>(info.width) / static_cast<float>(info.height);
  // A screen of 1080 x 2400 pixels gives 1080 x 2400 units; one of 1536 x 2048 gives 1620 x 2160.
  return ratio < kWidth / kHeight ? vec2(kWidth, kWidth / ratio) : vec2(kHeight * ratio, kHeight);
}

void ScreenScaleHelper::Init() {
  const DeviceInfo& info = device().info;
  // Without a screen size, the ratio would divide by zero.
  if (info.width <= 0 || info.height <= 0) return;
  const vec2 canvas = canvasSize();
  const float screenHeight = static_cast<float>(info.height);
  const float top = screenHeight - info.safeArea.w, bottom = info.safeArea.y; // pixels
  // A safe area as tall as the screen, within a pixel, counts as having no unsafe edges, even if
  // it's shifted down.
  const bool coversScreen = std::abs(top + bottom) <= 1 && bottom <= 0;
  const float unitsPerPixel = coversScreen ? 0 : canvas.y / screenHeight;
  Dbg::Log(formatText("[ScreenScale] Top:{0} Bottom:{1} ScreenH:{2}", top, bottom, screenHeight));

  UiCamera::setHalfHeight(canvas.y / 2);
  ui.setSizeDelta(canvas);
  for (const Node layer : {main, view, viewTop, tips, guide})
    fit(layer, canvas, top * unitsPerPixel, bottom * unitsPerPixel);
  for (const Node layer : {splash, loading, fitScreen}) fit(layer, canvas, 0, 0);
  FullSize = canvas;
  FullAnchoredPos = main.anchoredPosition();
  inited_ = true;
}

void ScreenScaleHelper::update(float) {
  if (!inited_) return;
  // Each change restarts the wait, so a series of changes leads to one Init. safeArea_ starts as
  // zero, so the first reported area also counts as a change.
  if (safeArea_ != device().info.safeArea) {
    safeArea_ = device().info.safeArea;
    lastChangeTime_ = Loop::realTime();
    changed_ = true;
  }
  if (!changed_ || Loop::realTime() - lastChangeTime_ <= 0.1) return;
  changed_ = false;
  Init();
  GameEventCenter::Send(GameEvent::ScreenSizeChange); // listeners adapt their layout before the next frame is drawn
}
