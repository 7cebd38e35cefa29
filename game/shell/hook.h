// HOOK: lets a higher layer implement a std::function that a lower layer declares. Used in the source file of the
// implementation, at namespace scope:
//
//   HOOK(UIScreens::GunInfo, UIGunInfo::Show)
#pragma once

#include "engine/scene/behaviour.h"

#define HOOK(hook, ...) [[maybe_unused]] static const bool VT_JOIN(hookSet, __COUNTER__) = ((hook) = __VA_ARGS__, true);
