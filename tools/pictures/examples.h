// Each window as a player might see it, by its class.
#pragma once

#include <functional>
#include <map>
#include <string>

namespace pictures {

const std::map<std::string, std::function<void()>>& examples();

} // namespace pictures
