/*
 * Reads the list of fonts, finds faces by name and picks the file that draws a letter. The list is
 * read on first access, but a font file is opened when `FontFiles::at` first asks for it, so
 * unused files cost no memory. Faces refer to files by index and share them. Each face remembers
 * the file of the letters it has looked up, and each file remembers the extents of its glyphs.
 */
#include "engine/text/font.h"

#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/device/device.h"
#include "engine/text/font_files.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include <hb-ot.h>
#include <hb.h>

#include <algorithm>
#include <map>
#include <set>

namespace engine {

namespace {

struct Face : Font {
  std::vector<uint16_t> files;
  std::vector<uint8_t> fileOfLetter; // for each letter: 1 + index of its file; 255: no file has it; 0: not searched yet
};

// `files` and `faces` hold pointers, so a Font or FontFile handed out stays at its address when
// the vectors grow.
struct Library {
  std::filesystem::path folder;
  std::vector<std::unique_ptr<Face>> faces;
  std::vector<std::unique_ptr<FontFile>> files;
  std::set<std::string, std::less<>> missing;
  FT_Library freetype = nullptr;
};

// A file named by several faces gets one entry. The lines "Noto title Noto-title Arabic" and "Noto
// text Noto-text Arabic" give the files 0, 1 and 2 and the faces {0, 1} and {2, 1}.
void readFaces(Library& library) {
  library.folder = device().contentFolder / "fonts";
  const std::string path = (library.folder / "fonts.txt").string();
  const FileRead list = readFile(path);
  if (!list) log(Log::Error, formatText("font list not found: {0}", path));
  int lineNumber = 0;
  std::map<std::string, uint16_t, std::less<>> fileIndices;
  for (std::string_view line : split(list.bytes, '\n')) {
    ++lineNumber;
    const std::vector<std::string_view> parts = words(trimmed(line));
    if (parts.empty() || parts[0][0] == '#') continue;
    if (parts.size() < 3) {
      log(Log::Error, formatText("{0}:{1}: expected a family, a face and at least one file", path, lineNumber));
      continue;
    }
    auto face = std::make_unique<Face>();
    face->family = parts[0];
    face->face = parts[1];
    // Must equal the position in `faces`, because `FontFiles::fileFor` finds the face by it.
    face->index = static_cast<uint32_t>(library.faces.size());
    for (std::size_t i = 2; i < parts.size(); ++i) {
      auto it = fileIndices.find(parts[i]);
      if (it == fileIndices.end()) {
        it = fileIndices.emplace(parts[i], static_cast<uint16_t>(library.files.size())).first;
        library.files.push_back(std::make_unique<FontFile>());
        library.files.back()->name = parts[i];
      }
      face->files.push_back(it->second);
    }
    library.faces.push_back(std::move(face));
  }
}

Library& fontLibrary() {
  static auto& library = *new Library;
  // Once there are faces, the list is not read again, so pointers to fonts stay valid. If it gave
  // none, it is read again only after the content folder has changed, not on each call.
  if (library.faces.empty() && library.folder != device().contentFolder / "fonts") {
    if (!library.freetype) FT_Init_FreeType(&library.freetype);
    library.missing.clear();
    readFaces(library);
  }
  return library;
}

void open(Library& library, FontFile& file) {
  // Set before anything can fail, so that a missing or damaged file is read and logged once.
  file.opened = true;
  FileRead read = readFile((library.folder / (file.name + ".otf")).string());
  if (!read) read = readFile((library.folder / (file.name + ".ttf")).string());
  if (!read) return log(Log::Error, formatText("font file not found: {0} in {1}", file.name, library.folder.string()));
  // FreeType and HarfBuzz both read from these bytes without copying them, so the string must not
  // change while `ftFace` or `hbFont` exists.
  file.bytes = std::move(read.bytes);
  if (FT_New_Memory_Face(library.freetype, reinterpret_cast<const FT_Byte*>(file.bytes.data()),
                         static_cast<FT_Long>(file.bytes.size()), 0, &file.ftFace) != 0 ||
      !FT_IS_SCALABLE(file.ftFace))
    return log(Log::Error, formatText("font {0} in {1} is damaged", file.name, library.folder.string()));
  hb_blob_t* blob = hb_blob_create(file.bytes.data(), static_cast<unsigned>(file.bytes.size()), HB_MEMORY_MODE_READONLY,
                                   nullptr, nullptr);
  hb_face_t* face = hb_face_create(blob, 0);
  file.hbFont = hb_font_create(face);
  file.unitsPerEm = static_cast<float>(hb_face_get_upem(face));
  hb_position_t capital = 0;
  // Without a usable value, the default height stays. 680 units at 1000 units per em give 0.68.
  if (hb_ot_metrics_get_position(file.hbFont, HB_OT_METRICS_TAG_CAP_HEIGHT, &capital) && capital > 0)
    file.capitalHeight = static_cast<float>(capital) / file.unitsPerEm;
  // Drops only the local references; `hbFont` keeps the face, and the face keeps the blob.
  hb_face_destroy(face);
  hb_blob_destroy(blob);
  file.loaded = true;
}

} // namespace

// Face names win over family names, because the second loop runs only if the first finds nothing.
// `missing` limits the log to one error per name.
const Font* findFont(std::string_view name) {
  Library& library = fontLibrary();
  const std::size_t slash = name.find('/');
  for (const auto& face : library.faces) {
    if (slash != std::string_view::npos ? face->family == name.substr(0, slash) && face->face == name.substr(slash + 1)
                                        : face->face == name)
      return face.get();
  }
  for (const auto& face : library.faces)
    if (face->family == name) return face.get();
  if (library.missing.emplace(name).second) log(Log::Error, formatText("unknown font: {0}", name));
  return nullptr;
}

// A null `font` selects the family's first face. Returns null if the family is unknown.
const Font* inFamily(const Font* font, std::string_view family) {
  const Font* first = nullptr;
  for (const auto& face : fontLibrary().faces) {
    if (face->family != family) continue;
    if (font && face->face == font->face) return face.get();
    if (!first) first = face.get();
  }
  return first;
}

// `bytes` is destroyed after this body, so both libraries can still read it here.
FontFile::~FontFile() {
  if (hbFont) hb_font_destroy(hbFont);
  if (ftFace) FT_Done_Face(ftFace);
}

uint32_t FontFile::glyph(char32_t letter) const {
  hb_codepoint_t found = 0;
  return loaded && hb_font_get_nominal_glyph(hbFont, letter, &found) ? found : 0;
}

FontFile::GlyphExtents FontFile::extents(uint16_t glyph) const {
  constexpr GlyphExtents kUnknown{0, -1};
  if (!loaded) return {0, capitalHeight};
  // Normally grows once, to the font's glyph count; glyph + 1 covers ids beyond it.
  if (glyph >= extents_.size())
    extents_.resize(std::max<std::size_t>(glyph + 1, hb_face_get_glyph_count(hb_font_get_face(hbFont))), kUnknown);
  GlyphExtents& cached = extents_[glyph];
  if (cached.above == kUnknown.above) {
    hb_glyph_extents_t extents{};
    hb_font_get_glyph_extents(hbFont, glyph, &extents);
    // HarfBuzz measures upward, so the height of a glyph is negative. A top of 700 and a height of
    // -900 at 1000 units per em give 0.7 above and 0.2 below. The clamp to 0 also keeps a computed
    // `above` apart from the marker -1.
    const float top = static_cast<float>(extents.y_bearing) / unitsPerEm,
                height = static_cast<float>(-extents.height) / unitsPerEm;
    cached = {std::max(height - top, 0.0f), std::max(top, 0.0f)};
  }
  return cached;
}

// The index isn't checked, so callers must sort out kBox first.
const FontFile& FontFiles::at(uint16_t index) {
  Library& library = fontLibrary();
  FontFile& file = *library.files[index];
  if (!file.opened) open(library, file);
  return file;
}

// The letter H stands for the Latin letters.
uint16_t FontFiles::latinFile(const Font& font) { return fileFor(font, 'H'); }

uint16_t FontFiles::fileFor(const Font& font, char32_t letter) {
  Library& library = fontLibrary();
  Face& face = *library.faces[font.index];
  constexpr char32_t kCachedLetters = 0x10000;
  if (face.fileOfLetter.empty()) face.fileOfLetter.resize(kCachedLetters);
  if (letter < kCachedLetters && face.fileOfLetter[letter])
    return face.fileOfLetter[letter] == 255 ? kBox : face.fileOfLetter[letter] - 1;

  uint16_t found = kBox;
  // Once a file is found, the remaining calls do nothing and open no further files. A letter that
  // no file has opens them all.
  const auto tryFile = [&](uint16_t file) {
    if (found == kBox && at(file).glyph(letter)) found = file;
  };
  for (const uint16_t file : face.files) tryFile(file);
  for (uint16_t file = 0; file < library.files.size(); ++file) tryFile(file);
  // The byte holds index + 1, and 255 means none, so 253 is the highest index that fits. Letters
  // in later files or from 0x10000 on are searched on each call.
  if (letter < kCachedLetters && (found == kBox || found < 254))
    face.fileOfLetter[letter] = static_cast<uint8_t>(found == kBox ? 255 : found + 1);
  return found;
}

const Font* FontFiles::bolder(const Font& font) {
  for (const auto& face : fontLibrary().faces)
    if (face->family == font.family && face->face == "title") return face.get();
  return &font;
}

} // namespace engine
