// Reads content/art/art.xml, draws what it names and packs it into atlases.
#pragma once

#include "tools/pack/builder.h"

namespace pack {

// In two steps, because pages are laid out from finished pictures.
class Art {
public:
  Art(Builder& builder, const fs::path& icons);
  ~Art();
  void addPictures(); // run the builder after this, then
  void addAtlases();  // this, and run it again

private:
  struct Impl;
  std::unique_ptr<Impl> impl_;
};

} // namespace pack
