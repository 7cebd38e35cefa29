// Finds texts on the screen that don't fit their boxes or are too close to each other.
#pragma once

#include <string>

namespace pictures {

// Returns whether all texts fit. Prints each fault in a line that starts with `picture`.
bool textsFit(const std::string& picture);

} // namespace pictures
