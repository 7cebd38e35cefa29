// The VIP membership.
#pragma once

#include "game/meta/data/enums.h"

struct VipSystem {
  static bool InVip(); // now
  static bool CheckHasPermission(EVipPermission permission);
  static float GetPermissionParam(EVipPermission permission); // whether he has it or not
};
