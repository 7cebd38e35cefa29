// Opens zip archives with a password in memory.
#pragma once

#include <string>
#include <string_view>
#include <unordered_map>

namespace engine {

struct Archive {
  enum class Error { None, Damaged, WrongPassword, TooLarge } error = Error::None;
  std::unordered_map<std::string, std::string> entries; // content by name, empty after an error

  explicit operator bool() const { return error == Error::None; }
};

// Refuses archives whose unpacked size exceeds 256 MB, or 64 MB for a single entry.
Archive openArchive(std::string_view bytes, std::string_view password);

} // namespace engine
