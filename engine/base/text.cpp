/*
 * Parses and prints numbers with from_chars and to_chars, which ignore the locale, and cuts, fills
 * and searches texts. The four public parsers share one template, which trims the text and accepts
 * it only if the number reaches to its end; float falls back to the double parser to tell tiny
 * values from huge ones. trimmed(), split() and words() return views into the caller's text, which
 * must outlive them.
 */
#include "engine/base/text.h"

#include <cmath>

namespace engine {

namespace {

bool isSpace(char c) { return c == ' ' || (c >= '\t' && c <= '\r'); }

template<class N> std::optional<N> parse(std::string_view text) {
  text = trimmed(text);
  // from_chars does not accept a plus sign. It stays in "+-5" and in a lone "+", so that both
  // fail.
  if (text.size() > 1 && text[0] == '+' && text[1] != '-') text.remove_prefix(1);
  N value{};
  const char* end = text.data() + text.size();
  const auto [parsedEnd, error] = std::from_chars(text.data(), end, value);
  if constexpr (std::is_floating_point_v<N>) {
    // Numbers too small for the type become 0, too large ones are errors.
    if (error == std::errc::result_out_of_range && parsedEnd == end) {
      // The double tells which way a float left its range: 1e-50 is below 1 and becomes 0, 1e50
      // gives nullopt.
      const auto asDouble = std::is_same_v<N, float> ? parseDouble(text) : std::nullopt;
      if (asDouble && std::abs(*asDouble) < 1) return static_cast<N>(*asDouble);
      return std::nullopt;
    }
    // from_chars also reads "inf" and "nan".
    if (!std::isfinite(value)) return std::nullopt;
  }
  // from_chars stops without an error at the first character that does not fit, so "12px" is
  // caught by its end.
  if (error != std::errc{} || parsedEnd != end || text.empty()) return std::nullopt;
  return value;
}

template<class N> std::string shortestText(N value) {
  char buffer[64];
  const auto [end, error] = std::to_chars(buffer, buffer + sizeof buffer, value);
  return {buffer, end};
}

} // namespace

std::optional<int32_t> parseInt(std::string_view text) { return parse<int32_t>(text); }
std::optional<int64_t> parseLong(std::string_view text) { return parse<int64_t>(text); }
std::optional<float> parseFloat(std::string_view text) { return parse<float>(text); }
std::optional<double> parseDouble(std::string_view text) { return parse<double>(text); }

std::string toText(float value) { return shortestText(value); }
std::string toText(double value) { return shortestText(value); }

std::string toFixed(double value, int digits) {
  // The largest double has 309 digits before the point; text that does not fit falls back to the
  // shortest form.
  char buffer[400];
  const auto [end, error] = std::to_chars(buffer, buffer + sizeof buffer, value, std::chars_format::fixed, digits);
  return error == std::errc{} ? std::string(buffer, end) : shortestText(value);
}

std::string formatTextFrom(std::string_view pattern, const std::string* values, std::size_t count) {
  std::string text;
  text.reserve(pattern.size() + 16);
  for (std::size_t i = 0; i < pattern.size(); ++i) {
    if (pattern[i] == '{') {
      std::size_t index = 0;
      const char* begin = pattern.data() + i + 1;
      const char* end = pattern.data() + pattern.size();
      const auto [parsedEnd, error] = std::from_chars(begin, end, index);
      if (error == std::errc{} && parsedEnd != end && *parsedEnd == '}' && index < count) {
        text += values[index];
        // For "{0}" this adds 2, which leads to the closing brace, and the loop's ++i steps past
        // it.
        i += static_cast<std::size_t>(parsedEnd - begin) + 1;
        continue;
      }
    }
    text += pattern[i];
  }
  return text;
}

std::string_view trimmed(std::string_view text) {
  while (!text.empty() && isSpace(text.front())) text.remove_prefix(1);
  while (!text.empty() && isSpace(text.back())) text.remove_suffix(1);
  return text;
}

std::vector<std::string_view> split(std::string_view text, char separator) {
  std::vector<std::string_view> parts;
  for (std::size_t end; (end = text.find(separator)) != std::string_view::npos; text.remove_prefix(end + 1))
    parts.push_back(text.substr(0, end));
  parts.push_back(text);
  return parts;
}

std::vector<std::string_view> words(std::string_view text) {
  std::vector<std::string_view> words = split(text, ' ');
  std::erase(words, std::string_view());
  return words;
}

std::string toLowerAscii(std::string_view text) {
  std::string result(text);
  for (char& c : result)
    if (c >= 'A' && c <= 'Z') c = static_cast<char>(c + 32);
  return result;
}

std::string replaced(std::string_view text, std::string_view from, std::string_view to) {
  std::string result;
  // An empty text is found at position 0 forever, so the loop below would not end.
  if (from.empty()) return std::string(text);
  for (std::size_t found; (found = text.find(from)) != std::string_view::npos; text.remove_prefix(found + from.size()))
    result.append(text.substr(0, found)).append(to);
  return result.append(text);
}

} // namespace engine
