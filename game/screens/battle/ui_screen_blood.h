// Flashes the edges of the screen when the hero is hit. Open during the whole battle.
#pragma once

#include "game/ui/model/ui_object.h"

struct UIScreenBlood : UIObject {
  static std::shared_ptr<UIScreenBlood> Show();
  void onHit();

  void Bind() override;
  void OnUpdate(float dt) override;

private:
  Ref<UIImage> m_image;
  float m_holdTime = 0; // seconds until the flash begins to fade
};
