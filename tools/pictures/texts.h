// Which texts on the screen don't fit the places that their templates give them, or touch each other.
#pragma once

#include <string>

namespace pictures {

bool textsFit(const std::string& picture); // names those that don't

} // namespace pictures
