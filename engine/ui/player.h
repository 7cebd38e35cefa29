// What a player does, for tests and scripts without hands: each call goes through the same hit test as a finger and
// runs the frames that it takes.
#pragma once

#include "engine/input/input.h"
#include "engine/scene/node.h"

namespace engine::player {

// False, and nothing happens, when a finger in the middle of the node would touch something else.
bool tap(Node node);
void drag(vec2 from, vec2 to, float seconds); // pixels from the lower left corner
void press(Key key);
void type(std::string_view text);

} // namespace engine::player
