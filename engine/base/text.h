// Numbers to text and back, the same in every country: "." and no group marks. Small helpers for UTF-8 texts.
#pragma once

#include <charconv>
#include <concepts>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// The whole text must be the number; blanks around it and a leading "+" are allowed. "inf" and "nan" are no numbers.
std::optional<int32_t> parseInt(std::string_view text);
std::optional<int64_t> parseLong(std::string_view text);
std::optional<float> parseFloat(std::string_view text);
std::optional<double> parseDouble(std::string_view text);

// The shortest text that reads back as the same number.
std::string toText(float value);
std::string toText(double value);
template<std::integral N> std::string toText(N value) {
  if constexpr (std::same_as<N, bool>) return value ? "true" : "false";
  else return std::to_string(value);
}
inline std::string toText(std::string_view text) { return std::string(text); }
inline std::string toText(const char* text) { return text; }
// With exactly so many digits after the point.
std::string toFixed(double value, int digits);

// compose("{0} of {1}", 3, 5) is "3 of 5"; a place without a value stays as it is.
std::string formatTextFrom(std::string_view pattern, const std::string* values, std::size_t count);
template<class... Values> std::string formatText(std::string_view pattern, const Values&... values) {
  const std::string texts[] = {toText(values)..., std::string()};
  return formatTextFrom(pattern, texts, sizeof...(values));
}

std::string_view trimmed(std::string_view text);                            // without blanks and line ends around it
std::vector<std::string_view> split(std::string_view text, char separator); // n marks give n + 1 parts
std::vector<std::string_view> words(std::string_view text);                 // what blanks part
std::string toLowerAscii(std::string_view text);                            // A to Z only
std::string replaced(std::string_view text, std::string_view from, std::string_view to);

} // namespace engine
