// Hashes, secure random bytes and text encodings.
#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

namespace engine {

std::string md5(std::string_view bytes);    // 32 hexadecimal digits, lower case
std::string sha256(std::string_view bytes); // 64 hexadecimal digits, lower case
std::string hex(std::string_view bytes);
std::string randomBytes(std::size_t count); // cryptographically secure; throws if the system has none

// Return nullopt if the bytes are invalid in the source encoding.
std::optional<std::string> gbkToUtf8(std::string_view bytes);
std::optional<std::string> utf16leToUtf8(std::string_view bytes);

// Replace invalid characters by U+FFFD.
std::u16string toUtf16(std::string_view utf8);
std::string toUtf8(std::u16string_view utf16);

bool isUtf8(std::string_view bytes);
// Returns the character at byte `at` and moves `at` to the next one. Invalid bytes give U+FFFD.
char32_t nextCharacter(std::string_view utf8, std::size_t& at);
void appendCharacter(std::string& utf8, char32_t character);

} // namespace engine
