// The transition that covers the screen while scenes change.
#pragma once

#include "engine/scene/behaviour.h"

struct UILoadingEffect : engine::Behaviour {
  // Covers the screen. Completes when nothing below is visible.
  static engine::Task<> Play(float duration);
  // Uncovers the screen, and destroys the effect afterwards.
  static void Close(float duration);
  static void RealDestroy(); // destroys the effect immediately

private:
  void Move(float to, float duration); // moves the cover

  static inline engine::Ref<UILoadingEffect> _inst;
};
