// Texts that stand beside each other, as the captions of a tab bar, have one size: the one with which the longest fits.
//
//   <row name="Tabs" script="EvenTexts">
#pragma once

#include "engine/scene/behaviour.h"

namespace engine {

// All texts of the same name and depth below its node.
struct EvenTexts : Behaviour {
  void lateUpdate(float) override;

private:
  uint32_t nodes_ = 0, texts_ = 0; // changes that it has seen
};

} // namespace engine
