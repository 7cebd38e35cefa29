// Draws the pictures that content/art/art.xml lists and packs them into atlases.
#pragma once

#include "tools/pack/builder.h"

namespace pack {

// Call addPictures, run the builder, then call addAtlases and run it again: arranging the pages needs the finished
// pictures.
class Art {
public:
  Art(Builder& builder, const fs::path& iconFolder);
  ~Art();
  void addPictures();
  void addAtlases();

private:
  struct Impl;
  std::unique_ptr<Impl> impl_;
};

} // namespace pack
