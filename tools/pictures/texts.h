// Finds texts on the screen that don't fit their boxes or are too close to each other.
#pragma once

#include <string>

namespace pictures {

bool textsFit(const std::string& picture); // prints each fault; `picture` is the start of the lines

} // namespace pictures
