// Every part of the windows in every state, for whoever makes one: F2 on a developer's machine.
#pragma once

#include "game/ui/ui_object.h"

struct UIGallery : UIObject {
  static void Toggle();

  void Bind() override;
  void OnAwake();

private:
  void ShowTabs();
  void ShowItems();
  void ShowFigures();
  void ShowChips();
  void ShowMany(); // as many icons as the longest list has

  static inline std::weak_ptr<UIGallery> inst;
};
