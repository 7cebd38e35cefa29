#include "game/ui/widgets/ui_back_ground.h"

#include <algorithm>

using namespace engine;

SCRIPT(UIBackGround)

namespace {
constexpr float kDriftSpeed = 0.02f; // pattern widths per second
// The template's pattern is 3000 units wide and shows its texture 1.25 times. It is large enough for screens of up to
// 2500 units; on larger ones, FitPattern enlarges it.
constexpr float kDefaultExtent = 2500, kPatternSize = 3000, kPatternRepeats = 1.25f;
} // namespace

void UIBackGround::SetColor(EBackGroundColor type) {
  if (!bg) return;
  const UIColorHelper::BackGround colors = UIColorHelper::GetBackGround(type);
  bg->color = colors.bg;
  pattern->color = colors.fore;
}

void UIBackGround::update(float dt) {
  pattern->uv.x += kDriftSpeed * dt;
  pattern->uv.y += kDriftSpeed * dt;
  FitPattern();
}

void UIBackGround::FitPattern() {
  const float extent = std::max(ui.width(), ui.height());
  if (extent <= kDefaultExtent || extent == fittedExtent_) return;
  fittedExtent_ = extent;
  const float factor = extent / kDefaultExtent;
  pattern->node.setSize(vec2(factor * kPatternSize));
  pattern->uv.z = pattern->uv.w = factor * kPatternRepeats;
}
