// Zip archives with a password, opened in memory.
#pragma once

#include <string>
#include <string_view>
#include <unordered_map>

namespace engine {

struct Archive {
  enum class Error { None, Damaged, WrongPassword, TooLarge } error = Error::None;
  std::unordered_map<std::string, std::string> entries; // name to content; none at all when there was an error

  explicit operator bool() const { return error == Error::None; }
};

// At most 64 MB an entry and 256 MB in all.
Archive openArchive(std::string_view bytes, std::string_view password);

} // namespace engine
