// Password hashing and comparison of secrets.
#pragma once

#include <string>
#include <string_view>

namespace engine {

// Returns 64 hexadecimal digits (scrypt). Deliberately takes 0.1 s and 32 MB, to slow down password guessing.
std::string hashPassword(std::string_view password, std::string_view salt);

// Compares in constant time, so that the duration does not reveal how many characters match.
bool isSameSecret(std::string_view one, std::string_view other);

} // namespace engine
