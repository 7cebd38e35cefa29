// Mirrors a part of a row if the player's language is Arabic, for example a name and its value.
//
//   <text name="Name" script="ReadingOrder" banArabicAlign="yes" at="l" align="l"/>
#pragma once

#include "engine/scene/behaviour.h"

struct ReadingOrder : engine::Behaviour {
  void created() override;
};
