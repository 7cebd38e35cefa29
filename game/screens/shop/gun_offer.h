// Shows the gun of an offer: picture, name, and the bonus for owning it.
#pragma once

#include "engine/scene/node.h"

struct GunOffer {
  static void Show(engine::Node panel, int gunItemId, bool isNew);
};
