// Digests, strong random bytes and text encodings.
#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

namespace engine {

std::string md5(std::string_view bytes);    // 32 hexadecimal digits, lower case
std::string sha256(std::string_view bytes); // 64 of them
std::string hex(std::string_view bytes);
std::string randomBytes(std::size_t count); // unpredictable; throws when the system has none

// Nothing when the bytes are no such text.
std::optional<std::string> gbkToUtf8(std::string_view bytes);
std::optional<std::string> utf16leToUtf8(std::string_view bytes);

// What is no proper text becomes U+FFFD.
std::u16string toUtf16(std::string_view utf8);
std::string toUtf8(std::u16string_view utf16);

bool isUtf8(std::string_view bytes);
// Takes the character at `at` and moves on behind it.
char32_t nextCharacter(std::string_view utf8, std::size_t& at);
void appendCharacter(std::string& utf8, char32_t character);

} // namespace engine
