// Node names as numbers: templates bring a limited set of them, and comparing numbers is what searches do. A name that
// was used once stays known for good.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace engine {

uint32_t nameId(std::string_view name);    // 0 for the empty one
uint32_t knownName(std::string_view name); // 0 when no node ever had it
const std::string& nameOf(uint32_t id);

} // namespace engine
