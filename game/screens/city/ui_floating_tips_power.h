// A bubble at the stamina counter: when the next point comes.
#pragma once

#include "game/ui/model/ui_object.h"

struct UIFloatingTipsPower : UIObject {
  static void Show();

  void Bind() override;
  void OnAwake();
  void OnUpdate(float deltaTime) override;
};
