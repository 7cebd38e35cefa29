// Plain controls for developers, drawn over everything. Each is one call in each frame in which it is to be seen;
// places are canvas units from the upper left corner.
#pragma once

#include "engine/base/types.h"

#include <string>
#include <string_view>

namespace engine::overlay {

struct Box {
  float x = 0, y = 0, w = 0, h = 0;
};

void panel(Box box);
void label(Box box, std::string_view text, vec4 color = vec4(1), float size = 0); // 0: as high as the box
bool button(Box box, std::string_view text);                                      // true in the frame of a click
float slider(Box box, float value, float min, float max);
bool field(Box box, std::string& text); // true when the player changed it

} // namespace engine::overlay
