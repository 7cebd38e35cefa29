/*
 * Queues one product per font listed in fonts.xml: the function unpacks a WOFF file into plain
 * OpenType and, if the font is marked for it, drops the characters that aren't needed. The set of
 * needed characters is gathered once, before any font is queued, from fixed ranges and the text of
 * the content, and all queued functions share it. Fonts are converted only when the builder runs,
 * while the lists of faces and words are written at once.
 */
#include "tools/pack/fonts.h"

#include <hb-subset.h>
#include <pugixml.hpp>
#include <zlib.h>

#include <cstring>
#include <memory>
#include <set>
#include <sstream>

namespace pack {

namespace {

// Increase it when fonts are built differently.
constexpr int kVersion = 1;

// Decodes UTF-8: the first byte tells the length, and each further byte adds 6 bits. "万" is E4 B8
// 87, so the length is 3 and E4 & 0F gives 4; adding 38 makes 138 and adding 07 makes 4E07, all in
// hex. The text has to be valid UTF-8, but a sequence cut off at the end isn't read past it.
void addCharacters(std::set<uint32_t>& all, std::string_view text) {
  for (size_t i = 0; i < text.size();) {
    const auto byte = static_cast<unsigned char>(text[i]);
    const int length = byte < 0x80 ? 1 : byte < 0xE0 ? 2 : byte < 0xF0 ? 3 : 4;
    uint32_t value = length == 1 ? byte : byte & (0x7F >> length);
    for (int k = 1; k < length && i + k < text.size(); ++k) value = value << 6 | (text[i + k] & 0x3F);
    all.insert(value);
    i += length;
  }
}

// Characters that players can type or that the game composes. They are included even if no table contains them.
constexpr std::pair<uint32_t, uint32_t> kAlwaysIncluded[] = {{0x20, 0x24F},    {0x370, 0x4FF},   {0x1E00, 0x1EFF},
                                                             {0x2000, 0x206F}, {0x20A0, 0x20BF}, {0x2190, 0x2193},
                                                             {0x3000, 0x303F}, {0xFF00, 0xFFEF}};
constexpr std::string_view kUnits = "万亿萬億兆만억조"; // Chinese, Japanese and Korean units of large numbers

std::set<uint32_t> charactersInUse(const fs::path& content) {
  std::set<uint32_t> all;
  for (const auto& [first, last] : kAlwaysIncluded)
    for (uint32_t value = first; value <= last; ++value) all.insert(value);
  addCharacters(all, kUnits);
  // Whole files are scanned, markup included, which adds at most a few characters outside the
  // visible text.
  for (const auto& [folder, ending] : {std::pair{"tables", ".tab"}, {"templates", ".xml"}, {"scenes", ".xml"}})
    for (const fs::path& file : filesBelow(content / folder, ending)) addCharacters(all, readFile(file));
  return all;
}

std::string subsetFont(const std::string& font, unsigned index, const std::set<uint32_t>& characters) {
  using Blob = std::unique_ptr<hb_blob_t, decltype(&hb_blob_destroy)>;
  using Face = std::unique_ptr<hb_face_t, decltype(&hb_face_destroy)>;
  // READONLY lets the blob refer to the bytes of `font` without copying them, so `font` has to
  // outlive it.
  const Blob blob(
      hb_blob_create(font.data(), static_cast<unsigned>(font.size()), HB_MEMORY_MODE_READONLY, nullptr, nullptr),
      hb_blob_destroy);
  // The index selects a face in a collection, a file with several fonts; it is 0 for ordinary
  // files.
  const Face face(hb_face_create(blob.get(), index), hb_face_destroy);
  const std::unique_ptr<hb_subset_input_t, decltype(&hb_subset_input_destroy)> input(hb_subset_input_create_or_fail(),
                                                                                     hb_subset_input_destroy);
  for (const uint32_t character : characters) hb_set_add(hb_subset_input_unicode_set(input.get()), character);
  // Returns null on failure, and unique_ptr then skips the deleter.
  const Face subset(hb_subset_or_fail(face.get(), input.get()), hb_face_destroy);
  if (!subset) throw ContentError("this font cannot be reduced to the characters in use");
  const Blob result(hb_face_reference_blob(subset.get()), hb_blob_destroy);
  unsigned length = 0;
  const char* data = hb_blob_get_data(result.get(), &length);
  // Copies the bytes, because they belong to the blob, which is released here.
  return {data, length};
}

uint32_t readBigEndian(const std::string& bytes, size_t at, int count = 4) {
  uint32_t value = 0;
  // Using at() makes a header that is cut short throw.
  for (int i = 0; i < count; ++i) value = value << 8 | static_cast<unsigned char>(bytes.at(at + i));
  return value;
}

void appendBigEndian(std::string& bytes, uint32_t value, int count = 4) {
  for (int i = count - 1; i >= 0; --i) bytes += static_cast<char>(value >> (8 * i));
}

// Converts a WOFF font to OpenType. WOFF contains the same tables, each compressed separately.
std::string unpackWebFont(const std::string& web) {
  const uint32_t tables = readBigEndian(web, 12, 2);
  // The header of an OpenType font prepares a binary search in its table directory. It needs the
  // largest power of two that isn't above the number of tables, its logarithm, and the rest. For
  // 11 tables, power is 8 and steps is 3, so the header gets 128, 3 and 48.
  uint32_t power = 1, steps = 0;
  while (power * 2 <= tables) power *= 2, ++steps;
  // Bytes 4 to 7 of a WOFF file hold the type of the font inside, with which an OpenType file
  // begins.
  std::string font = web.substr(4, 4), body;
  appendBigEndian(font, tables, 2);
  appendBigEndian(font, power * 16, 2);
  appendBigEndian(font, steps, 2);
  appendBigEndian(font, (tables - power) * 16, 2);
  for (uint32_t i = 0; i < tables; ++i) {
    // A WOFF header has 44 bytes. Each entry after it has 20: tag, offset, packed length, original
    // length and checksum, 4 bytes each.
    const size_t entry = 44 + i * 20;
    const uint32_t offset = readBigEndian(web, entry + 4), packed = readBigEndian(web, entry + 8),
                   length = readBigEndian(web, entry + 12);
    std::string table(length, '\0');
    // WOFF stores a table uncompressed if packing wouldn't make it smaller; both lengths are then
    // equal.
    if (packed < length) {
      uLongf size = length;
      if (uncompress(reinterpret_cast<Bytef*>(table.data()), &size, reinterpret_cast<const Bytef*>(web.data()) + offset,
                     packed) != Z_OK)
        throw ContentError("this web font is damaged");
    } else {
      table = web.substr(offset, length);
    }
    font += web.substr(entry, 4);
    appendBigEndian(font, readBigEndian(web, entry + 16));
    // Offsets count from the start of the font, so they include the header of 12 bytes and 16 for
    // each directory entry. With 11 tables, the first one starts at 188.
    appendBigEndian(font, 12 + tables * 16 + static_cast<uint32_t>(body.size()));
    appendBigEndian(font, length);
    body += table;
    // Each table must start at a multiple of 4, so one of 10 bytes is padded to 12. The directory
    // keeps the true length.
    body.resize((body.size() + 3) / 4 * 4);
  }
  return font + body;
}

} // namespace

void addFonts(Builder& builder, const fs::path& nodeModules) {
  const fs::path file = builder.content / "fonts" / "fonts.xml";
  pugi::xml_document document;
  const pugi::xml_parse_result result = document.load_file(file.c_str());
  if (!result) throw ContentError(file.string() + ": " + result.description());
  // Shared, because the queued functions use the set after this function has returned.
  const auto characters = std::make_shared<const std::set<uint32_t>>(charactersInUse(builder.content));
  std::string inUse;
  for (const uint32_t character : *characters) inUse += std::to_string(character) + " ";

  std::ostringstream faces, words;
  for (pugi::xml_node node : document.document_element().children()) {
    if (std::strcmp(node.name(), "face") == 0) {
      faces << node.attribute("family").value() << ' ' << node.attribute("name").value() << ' '
            << node.attribute("files").value() << '\n';
      continue;
    }
    if (std::strcmp(node.name(), "words") == 0) {
      words << node.attribute("language").value();
      std::istringstream all(node.text().get());
      for (std::string word; all >> word;) words << ' ' << word;
      words << '\n';
      continue;
    }
    // Any element other than face and words is taken as a font.
    const std::string name = node.attribute("name").value(), from = node.attribute("from").value();
    // An absolute path means a font of the system, any other one a file in an npm package.
    const fs::path source = from.starts_with('/') ? fs::path(from) : nodeModules / from;
    const unsigned index = node.attribute("index").as_uint();
    const bool isReduced = node.attribute("cut").as_bool();
    // Reported without throwing, so that one run names all missing fonts.
    if (!fs::exists(source)) {
      builder.reportError(file.string() + ": " + name + ": " + source.string() +
                          " is not installed (\"npm ci\" installs fonts and art)");
      continue;
    }
    const fs::path out = builder.out / "fonts" /
                         (name + (source.extension() == ".ttf" || source.extension() == ".woff" ? ".ttf" : ".otf"));
    const std::string fileSize = std::to_string(fs::file_size(source));
    // The file's size stands in for its bytes, which aren't read here. Index and version share a
    // number: index 2 in version 1 gives 12. The characters count only for reduced fonts, so new
    // text in the content doesn't rebuild the others.
    builder.addProduct("font-" + name,
                       from + fileSize + std::to_string(index + 10 * kVersion) + (isReduced ? inUse : ""), {out}, [=] {
                         std::string font = readFile(source);
                         if (source.extension() == ".woff") font = unpackWebFont(font);
                         // Unpacking has to come first, since subsetFont needs plain OpenType.
                         writeFile(out, isReduced ? subsetFont(font, index, *characters) : font);
                       });
  }
  writeFile(builder.out / "fonts" / "fonts.txt", faces.str());
  writeFile(builder.out / "fonts" / "words.txt", words.str());
}

} // namespace pack
