// Simulates a player, for tests and scripts. Touches go through the normal hit test. Each call runs the frames that it
// needs.
#pragma once

#include "engine/input/input.h"
#include "engine/scene/node.h"

namespace engine::player {

// Returns false and does nothing if a finger in the middle of the node would hit another node.
bool tap(Node node);
void drag(vec2 from, vec2 to, float seconds); // pixels from the lower left corner
void press(Key key);
void type(std::string_view text);

} // namespace engine::player
