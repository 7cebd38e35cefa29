// Immediate-mode controls for developers, drawn in front of everything. Call a control's function in each frame in
// which it should be visible. Positions are in canvas units from the upper left corner.
#pragma once

#include "engine/base/types.h"

#include <string>
#include <string_view>

namespace engine::overlay {

struct Box {
  float x = 0, y = 0, w = 0, h = 0;
};

void panel(Box box);
void label(Box box, std::string_view text, vec4 color = vec4(1), float size = 0); // size 0: the height of the box
bool button(Box box, std::string_view text);                                      // true in the frame of a click
// Returns the value, changed if the player has moved the slider.
float slider(Box box, float value, float min, float max);
bool field(Box box, std::string& text); // true if the player has changed the text

} // namespace engine::overlay
