// The program that builds the content, as its users call it.
#include "tests/own_folder.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

namespace {

namespace fs = std::filesystem;

TEST(PackProgram, ChangesNothingBehindALinkThatLeadsOutOfItsFolder) {
  const fs::path here = fs::read_symlink("/proc/self/exe").parent_path().parent_path().parent_path();
  const OwnFolder folder("vantor-pack");
  const fs::path& own = folder.path;
  fs::create_directories(own / "project/content/tables");
  fs::create_directories(own / "other/content/templates");
  fs::create_directory_symlink(own / "other", own / "project/build");
  const std::string program = (here / "tools/pack").string();
  const std::string call = "cd '" + (own / "project").string() + "' && '" + program + "' 2>/dev/null";
  EXPECT_NE(std::system(call.c_str()), 0);
  EXPECT_EQ(std::distance(fs::recursive_directory_iterator(own / "other"), {}), 2) << "nothing came, nothing went";
}

} // namespace
