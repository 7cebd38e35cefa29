// Fonts by family and face. The content builder lays them below the content folder:
//
//   fonts/NAME.ttf|otf
//   fonts/fonts.txt     one line a face, blanks between, "#" starts a remark: family face file file ...
//                       The files are asked in this order for a character; names without extension, for example
//                         Noto title Noto-title Arabic Thai
//                         Noto text  Noto-text Arabic Thai
//                         Jersey10 number Jersey10 Noto-title
//
// "title" is the face of that name in the first family that has it, "Noto/title" that of one family, "Noto" the
// family's first face. A character that no file of a face has is asked of all others, at last it is drawn as a box.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace engine {

struct Font {
  std::string family, face;
  uint32_t index = 0; // among all fonts, for caches
};

// Fonts live as long as the program. Null and one error line when there is none of that name.
const Font* font(std::string_view name);
// The same face in another family, or that family's first face: how a text takes the font of its language.
const Font* inFamily(const Font* font, std::string_view family);

} // namespace engine
