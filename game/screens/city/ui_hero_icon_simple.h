// A hero's card with a star and a level that he may not have yet.
#pragma once

#include "game/ui/model/ui_object.h"

struct UIHeroIconSimple : UIObject {
  void Refresh(int heroItemId, int star, int level);

  void Bind() override {}
  void OnAwake() {}
};
