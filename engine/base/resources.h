// Packaged content by its path. Paths use "/" and exact case; an extension in them is cut off, since table cells may
// carry one.
#pragma once

#include <memory>
#include <string>
#include <string_view>

namespace engine {

struct Resources {
  using Bytes = std::shared_ptr<const std::string>;

  static void setFolder(std::string folder);
  static const std::string& folder();

  // The file of that path and kind (".xml"), read once. Null when it is missing, after one error line a path and run.
  static Bytes bytes(std::string_view path, std::string_view kind = "");
  static bool exists(std::string_view path, std::string_view kind = "");
  static void unloadUnused(); // forgets what nobody holds

  static std::string_view withoutExtension(std::string_view path);
};

} // namespace engine
