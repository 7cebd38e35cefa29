// The battle pass.
#pragma once

#include "game/meta/data/enums.h"

struct PassportSystem {
  static float GetPassportPermissionParam(EPassportPermission permission); // 0 when no column of his gives it
};
