// The fields of a URL-encoded form, in the order in which they were sent.
#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

class Form {
public:
  static constexpr std::size_t kMaxFields = 100;

  explicit Form(std::string text); // throws std::length_error if there are more than kMaxFields
  Form(const Form&) = delete;

  std::string_view operator[](std::string_view name) const; // value of the first field with this name, empty if missing
  auto begin() const { return fields_.begin(); }
  auto end() const { return fields_.end(); }

private:
  std::string_view decoded(std::size_t begin, std::size_t end);

  std::string text_; // decoded in place; the fields point into it
  std::vector<std::pair<std::string_view, std::string_view>> fields_;
};
