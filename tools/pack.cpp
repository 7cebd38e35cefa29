// Builds the files that the game loads from content/: "pack [CONTENT [OUT]]". Rebuilds only what has changed.
#include "tools/pack/art.h"
#include "tools/pack/fonts.h"
#include "tools/pack/sound.h"
#include "tools/pack/tables.h"

#include <algorithm>
#include <chrono>
#include <cstdio>

namespace {

using namespace pack;

// Copies files that need no conversion, and deletes copies whose original is gone.
void mirror(Builder& builder, const std::string& folder, std::string_view ending) {
  for (const fs::path& file : filesBelow(builder.content / folder, ending))
    writeFile(builder.out / folder / fs::relative(file, builder.content / folder), readFile(file));
  for (const fs::path& file : filesBelow(builder.out / folder, ending))
    if (!fs::exists(builder.content / folder / fs::relative(file, builder.out / folder))) fs::remove(file);
}

void build(Builder& builder, const fs::path& nodeModules) {
  mirror(builder, "templates", ".xml");
  mirror(builder, "scenes", ".xml");
  mirror(builder, "sound", ".conf");
  writeFile(builder.out / "styles.xml", readFile(builder.content / "styles.xml"));
  addTables(builder);
  addFonts(builder, nodeModules);
  addSounds(builder);
  Art art(builder, nodeModules / "@iconify-json");
  art.addPictures();
  builder.run();
  art.addAtlases();
  builder.run();
}

// Returns whether the output folder is in the project, but a symbolic link redirects it to a folder outside. Writing
// there would change another copy of the game.
bool leavesProject(const fs::path& out, const fs::path& project) {
  const auto below = [](const fs::path& path, const fs::path& folder) {
    return std::mismatch(folder.begin(), folder.end(), path.begin(), path.end()).first == folder.end();
  };
  return below(out, project) && !below(fs::weakly_canonical(out), fs::weakly_canonical(project));
}

} // namespace

int main(int argc, char** argv) {
  const fs::path content = fs::absolute(argc > 1 ? argv[1] : "content"),
                 out = fs::absolute(argc > 2 ? argv[2] : "build/content");
  if (leavesProject(out, content.parent_path())) {
    std::fprintf(stderr, "%s links to a folder outside this project\n", out.c_str());
    return 1;
  }
  const auto start = std::chrono::steady_clock::now();
  Builder builder(content, out);
  try {
    build(builder, content.parent_path() / "node_modules");
  } catch (const std::exception& error) {
    builder.reportError(error.what());
  }
  const std::chrono::duration<double> seconds = std::chrono::steady_clock::now() - start;
  if (builder.builtCount() > 0)
    std::printf("content: %d products built in %.1f s\n", builder.builtCount(), seconds.count());
  return builder.errorCount() > 0 ? 1 : 0;
}
