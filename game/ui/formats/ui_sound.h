// Its place is game/shell/ui_sound.h.
#pragma once

#include "game/shell/ui_sound.h"
