// A hero's card with a given star and level instead of the current ones, for example those after an upgrade.
#pragma once

#include "game/ui/model/ui_object.h"

struct UIHeroIconSimple : UIObject {
  void Refresh(int heroItemId, int star, int level);

  void Bind() override {}
  void OnAwake() {}
};
