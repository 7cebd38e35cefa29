/*
 * Splits a URL-encoded text into fields and decodes them without further copies of the text. The
 * constructor finds the borders of each field before it decodes the name and the value, so an
 * encoded "&" or "=" can't split a field. The lookup returns views into the form's own text, which
 * are valid only as long as the form.
 */
#include "service/form.h"

#include <algorithm>
#include <stdexcept>

namespace {

int hexDigit(char c) {
  if (c >= '0' && c <= '9') return c - '0';
  // Sets the bit that turns "A" to "F" into lower case, so one range covers both.
  c = static_cast<char>(c | 0x20);
  return c >= 'a' && c <= 'f' ? c - 'a' + 10 : -1;
}

} // namespace

Form::Form(std::string text) : text_(std::move(text)) {
  for (std::size_t begin = 0, end = 0; begin < text_.size(); begin = end + 1) {
    end = std::min(text_.find('&', begin), text_.size());
    // Empty parts are skipped: "a=1&&b" gives two fields, "a" with "1" and "b" with an empty
    // value.
    if (begin == end) continue;
    if (fields_.size() == kMaxFields) throw std::length_error("the form has too many fields");
    // Limited to `end`, because the next "=" may belong to a later field.
    const std::size_t equals = std::min(text_.find('=', begin), end);
    const std::string_view name = decoded(begin, equals);
    fields_.emplace_back(name, decoded(std::min(equals + 1, end), end));
  }
}

// Decodes "%41" and "+" in place, because the result is never longer.
std::string_view Form::decoded(std::size_t begin, std::size_t end) {
  std::size_t to = begin;
  for (std::size_t i = begin; i < end; ++i) {
    // Both digits must lie before `end`. An incomplete or invalid sequence such as "%4" or "%zz"
    // is kept as it stands.
    const int high = text_[i] == '%' && i + 2 < end ? hexDigit(text_[i + 1]) : -1;
    const int low = high >= 0 ? hexDigit(text_[i + 2]) : -1;
    // "%41" becomes 4 * 16 + 1 = 65, the letter A. The extra step skips the two digits.
    if (low >= 0) text_[to++] = static_cast<char>(high * 16 + low), i += 2;
    else text_[to++] = text_[i] == '+' ? ' ' : text_[i];
  }
  return {text_.data() + begin, to - begin};
}

std::string_view Form::operator[](std::string_view name) const {
  const auto found = std::ranges::find(fields_, name, [](const auto& field) { return field.first; });
  return found == fields_.end() ? std::string_view() : found->second;
}
