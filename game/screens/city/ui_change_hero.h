// The cloakroom: the player picks one of his heroes.
#pragma once

#include "engine/async/task.h"

struct UIChangeHero {
  // His item. A window that is closed without a choice ends whoever waits for it.
  static engine::Task<int> Show(int defaultId, bool bSelect = false, bool fromExpedition = false,
                                bool fromEndless = false);
};
