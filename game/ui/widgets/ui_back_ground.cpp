#include "game/ui/widgets/ui_back_ground.h"

#include <algorithm>

using namespace engine;

SCRIPT(UIBackGround)

namespace {
constexpr float kDrift = 0.02f;                                  // of the picture, a second
constexpr float kEnough = 2500, kSize = 3000, kPictures = 1.25f; // as authored, for screens up to 2500
} // namespace

void UIBackGround::SetColor(EBackGroundColor type) {
  if (!bg) return;
  const UIColorHelper::BackGround colors = UIColorHelper::GetBackGround(type);
  bg->color = colors.bg;
  pattern->color = colors.fore;
}

void UIBackGround::update(float dt) {
  pattern->uv.x += kDrift * dt;
  pattern->uv.y += kDrift * dt;
  Fit();
}

void UIBackGround::Fit() {
  const float longer = std::max(ui.width(), ui.height());
  if (longer <= kEnough || longer == fitted_) return;
  fitted_ = longer;
  const float larger = longer / kEnough;
  pattern->node.setSize(vec2(larger * kSize));
  pattern->uv.z = pattern->uv.w = larger * kPictures;
}
