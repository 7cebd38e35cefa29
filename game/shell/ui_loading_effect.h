// The curtain that hides a change of scene.
#pragma once

#include "engine/scene/behaviour.h"

struct UILoadingEffect : engine::Behaviour {
  // Falls; ends when it covers the screen.
  static engine::Task<> Play(float duration);
  // Rises and is gone.
  static void Close(float duration);
  static void RealDestroy(); // at once

private:
  void Move(float to, float duration);

  static inline engine::Ref<UILoadingEffect> _inst;
};
