// Background of the city: a colour with a moving pattern over it.
#pragma once

#include "game/ui/formats/ui_color_helper.h"
#include "game/ui/model/ui_image.h"

struct UIBackGround : engine::Behaviour {
  engine::Ref<UIImage> bg;
  engine::Ref<UIRawImage> pattern;
  FIELDS(UIBackGround, bg, pattern)

  void SetColor(EBackGroundColor type);

  void created() override { SetColor(EBackGroundColor::Blue); }
  void update(float dt) override;

private:
  // Enlarges the pattern if the screen is larger than the template expects.
  void FitPattern();

  float fittedExtent_ = 0; // longer side of the screen for which the pattern was sized
};
