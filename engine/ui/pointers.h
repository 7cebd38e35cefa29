// From fingers to controls: what lies under a point, and who gets its events.
#pragma once

#include "engine/scene/node.h"

namespace engine {

// The node that a finger at that place (pixels from the lower left corner) touches: of all that take input there, the
// one drawn last. None when the finger would reach the world.
Node nodeAt(vec2 screen);

// Between pixels, units of the UI and a node's own space.
vec2 screenToUi(vec2 screen);
vec2 uiToScreen(vec2 ui);
vec2 screenToLocal(Node node, vec2 screen); // also for nodes below `world`
vec2 localToScreen(Node node, vec2 local);

} // namespace engine
