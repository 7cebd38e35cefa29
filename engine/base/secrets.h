// What keeps secrets secret.
#pragma once

#include <string>
#include <string_view>

namespace engine {

// 64 hexadecimal digits. It takes a tenth of a second and 32 MB on purpose: nobody tries many passwords.
std::string hashPassword(std::string_view password, std::string_view salt);

// Takes as long for texts that differ in the first character as for those that differ in the last.
bool isSameSecret(std::string_view one, std::string_view other);

} // namespace engine
