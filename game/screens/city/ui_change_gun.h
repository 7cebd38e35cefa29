// The wall with the tools: the player picks one of his guns.
#pragma once

#include "engine/async/task.h"

struct UIChangeGun {
  // Its item. A window that is closed without a choice ends whoever waits for it.
  static engine::Task<int> Show(int defaultId, bool bSelect = false, bool fromEndless = false);
};
