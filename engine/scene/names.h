// Interns node names, so that searches compare numbers instead of strings. Names are never released.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace engine {

uint32_t nameId(std::string_view name);     // 0 for an empty name
uint32_t findNameId(std::string_view name); // 0 if no node ever had this name
const std::string& nameOf(uint32_t id);

} // namespace engine
