// Templates: XML files below content/templates whose path is the template's path, read once and then copied. Scenes
// are templates below content/scenes.
#pragma once

#include "engine/scene/node.h"

#include <string>
#include <string_view>
#include <vector>

namespace engine {

struct Templates {
  static bool exists(std::string_view path);
  static Node pattern(std::string_view path); // what clones are copied from; lives outside the tree
  static void trim();                         // forgets patterns; they are read again when needed
  static void define(std::string_view path, std::string_view xml); // takes the place of a file; for tests and tools
  static int reloadChanged();             // reads files again that were written since; the number of them
  static std::vector<std::string> list(); // paths of all templates

  // Lines about faults in content are written to the log; tests and the content checker read them here, too.
  static int errors();
};

} // namespace engine
