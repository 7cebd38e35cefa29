// The gun that an offer is about: its picture, its name, and what it gives to whoever owns it.
#pragma once

#include "engine/scene/node.h"

struct GunOffer {
  static void Show(engine::Node block, int gunItemId, bool isNew);
};
