// Converts numbers to text and back, independent of the locale, and has small helpers for UTF-8 texts.
#pragma once

#include <charconv>
#include <concepts>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// Return nullopt unless the whole text is a number. White space around it and a leading "+" are allowed, "inf" and
// "nan" are not.
std::optional<int32_t> parseInt(std::string_view text);
std::optional<int64_t> parseLong(std::string_view text);
std::optional<float> parseFloat(std::string_view text);
std::optional<double> parseDouble(std::string_view text);

// Return the shortest text that parses back to the same number.
std::string toText(float value);
std::string toText(double value);
template<std::integral N> std::string toText(N value) {
  if constexpr (std::same_as<N, bool>) return value ? "true" : "false";
  else return std::to_string(value);
}
inline std::string toText(std::string_view text) { return std::string(text); }
inline std::string toText(const char* text) { return text; }
// Returns the value with exactly `digits` decimals.
std::string toFixed(double value, int digits);

// formatText("{0} of {1}", 3, 5) returns "3 of 5". Placeholders without a value stay in the text.
std::string formatTextFrom(std::string_view pattern, const std::string* values, std::size_t count);
template<class... Values> std::string formatText(std::string_view pattern, const Values&... values) {
  const std::string texts[] = {toText(values)..., std::string()};
  return formatTextFrom(pattern, texts, sizeof...(values));
}

std::string_view trimmed(std::string_view text);                            // without white space at both ends
std::vector<std::string_view> split(std::string_view text, char separator); // n separators give n + 1 parts
// Returns the words between spaces. Several spaces count as one.
std::vector<std::string_view> words(std::string_view text);
std::string toLowerAscii(std::string_view text); // lower case; only changes A to Z
std::string replaced(std::string_view text, std::string_view from, std::string_view to);

} // namespace engine
