// Checks the content and prints one line per fault, with table, row and column. Run "check" in the project folder. It
// runs tools/pack first. "check release" also saves the ids of all rows that players can own from this release on, so
// that later checks can report removed ones.
#include "engine/base/log.h"
#include "engine/device/device.h"
#include "game/shell/x_resource.h"
#include "tools/check/problems.h"
#include "tools/check/rules.h"

#include <cstdio>
#include <cstdlib>
#include <string_view>

int main(int argc, char** argv) {
  const std::string pack = std::filesystem::path(argv[0]).replace_filename("pack").string();
  const bool packed = std::system(("'" + pack + "'").c_str()) == 0;
  engine::logToConsole(false);
  engine::device().open(
      {.backEnd = engine::BackEnd::Null, .contentFolder = std::filesystem::absolute("build/content")});
  XResource::CacheTableFolder("content/tables");
  check::checkAll("content", "game");
  for (const std::string& problem : check::problems) std::puts(problem.c_str());
  if (!packed || !check::problems.empty()) return 1;
  if (argc > 1 && std::string_view(argv[1]) == "release") check::writeReleasedIds("content");
  return 0;
}
