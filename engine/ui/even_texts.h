// Gives neighbouring texts, such as the captions of a tab bar, one size: the largest with which each of them fits.
//
//   <row name="Tabs" script="EvenTexts">
#pragma once

#include "engine/scene/behaviour.h"

namespace engine {

// Applies to the texts below its node. Texts share a size if they have the same name and are equally deep below that
// node.
struct EvenTexts : Behaviour {
  void lateUpdate(float) override;

private:
  uint32_t seenUiChanges_ = 0,
           seenLabelChanges_ = 0; // values of `Tree::uiChanges` and `Label::changes` at the last update
};

} // namespace engine
