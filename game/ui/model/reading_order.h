// Changes sides for those who read from the right: a name and its value, a text and the clock behind it.
//
//   <text name="Name" script="ReadingOrder" banArabicAlign="yes" at="l" align="l"/>
#pragma once

#include "engine/scene/behaviour.h"

struct ReadingOrder : engine::Behaviour {
  void created() override;
};
