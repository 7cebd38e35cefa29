// Fonts by family and face. The content builder puts these files into the content folder:
//
//   fonts/NAME.ttf|otf
//   fonts/fonts.txt     one face per line, "#" starts a comment line: family face file file ...
//                       File names have no extension. The first file that has a character draws it. Example:
//                         Noto title Noto-title Arabic Thai
//                         Noto text  Noto-text Arabic Thai
//                         Jersey10 number Jersey10 Noto-title
//
// "title" means the first face of that name, "Noto/title" the face of a certain family, "Noto" the first face of the
// family. If no file of a face has a character, the files of all other faces are searched. If none has it, a box is
// drawn.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace engine {

struct Font {
  std::string family, face;
  uint32_t index = 0; // number of the font, used as key in caches
};

// Returns null and logs one error if there is no such font. Fonts are never destroyed.
const Font* findFont(std::string_view name);
// Returns the same face of another family, or that family's first face. Switches a text to the font of its language.
const Font* inFamily(const Font* font, std::string_view family);

} // namespace engine
