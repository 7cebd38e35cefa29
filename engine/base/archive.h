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

// Refuses entries above 64 MB and archives above 256 MB, both unpacked.
Archive openArchive(std::string_view bytes, std::string_view password);

} // namespace engine
