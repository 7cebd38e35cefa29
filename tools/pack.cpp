// Builds what the game loads from what is authored: "pack [CONTENT [OUT]]". Rebuilds only what has changed.
#include "tools/pack/art.h"
#include "tools/pack/fonts.h"
#include "tools/pack/sound.h"
#include "tools/pack/tables.h"

#include <chrono>
#include <cstdio>

namespace {

using namespace pack;

// Files that the game reads as they are authored; what has gone from the content goes from the game.
void mirror(Builder& builder, const std::string& folder, std::string_view ending) {
  for (const fs::path& file : filesBelow(builder.content / folder, ending))
    writeFile(builder.out / folder / fs::relative(file, builder.content / folder), readFile(file));
  for (const fs::path& file : filesBelow(builder.out / folder, ending))
    if (!fs::exists(builder.content / folder / fs::relative(file, builder.out / folder))) fs::remove(file);
}

void build(Builder& builder, const fs::path& modules) {
  mirror(builder, "templates", ".xml");
  mirror(builder, "scenes", ".xml");
  writeFile(builder.out / "styles.xml", readFile(builder.content / "styles.xml"));
  addTables(builder);
  addFonts(builder, modules);
  addSounds(builder);
  Art art(builder, modules / "@iconify-json");
  art.addPictures();
  builder.run();
  art.addAtlases();
  builder.run();
}

} // namespace

int main(int count, char** words) {
  const fs::path content = fs::absolute(count > 1 ? words[1] : "content"),
                 out = fs::absolute(count > 2 ? words[2] : "build/content");
  const auto start = std::chrono::steady_clock::now();
  Builder builder(content, out);
  try {
    build(builder, content.parent_path() / "node_modules");
  } catch (const std::exception& error) {
    builder.problem(error.what());
  }
  const std::chrono::duration<double> seconds = std::chrono::steady_clock::now() - start;
  if (builder.built() > 0) std::printf("content: %d things built in %.1f s\n", builder.built(), seconds.count());
  return builder.problems() > 0 ? 1 : 0;
}
