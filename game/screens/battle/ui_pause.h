// A break in the battle: what the hero has become, and the ways on and out.
#pragma once

#include "game/ui/model/ui_object.h"

struct SceneFight;

struct UIPause : UIObject {
  // Windows at the end of a fight show it just for reading, without a way out of the fight. There is only one: asking
  // again changes nothing.
  static void Show(const std::shared_ptr<SceneFight>& fight, bool hideExit);

  void Bind() override;
  void OnAwake(const std::shared_ptr<SceneFight>& fight, bool hideExit);
  void OnDispose() override;
};
