// Finds the node under a finger, sends pointer events to the controls, and converts between coordinates.
#pragma once

#include "engine/scene/node.h"

namespace engine {

// Hit test: returns the front node that blocks pointers at a point, in pixels from the lower left corner. Empty if
// there is none: the touch then belongs to the game world.
Node nodeAt(vec2 screen);

// Call this when a window closes. If the last tap was on this window, a second one at the same place presses nothing
// for a moment: players who double-tap would press what was behind the window.
void ignoreDoubleTap(Node window);
// Ends the effect of ignoreDoubleTap. Call this when the next of several windows opens that players close quickly.
void acceptDoubleTap();

// Convert between pixels, canvas units and a node's own space.
vec2 screenToUi(vec2 screen);
vec2 uiToScreen(vec2 ui);
vec2 screenToLocal(Node node, vec2 screen); // also works for nodes below `world`
vec2 localToScreen(Node node, vec2 local);

} // namespace engine
