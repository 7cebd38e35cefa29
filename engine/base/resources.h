// Loads packaged content by its path. Paths use "/" and exact case. An extension in the path is ignored, because paths
// in the game's tables may contain one.
#pragma once

#include <memory>
#include <string>
#include <string_view>

namespace engine {

struct Resources {
  using Bytes = std::shared_ptr<const std::string>;

  static void setFolder(std::string folder);
  static const std::string& folder();

  // Returns the content of a file; `extension` is that of the file, such as ".xml". Files are cached. Returns null if
  // the file is missing and logs that once per path.
  static Bytes bytes(std::string_view path, std::string_view extension = "");
  static bool exists(std::string_view path, std::string_view extension = "");
  static void unloadUnused(); // frees cached files that are not in use

  static std::string_view withoutExtension(std::string_view path);
};

} // namespace engine
