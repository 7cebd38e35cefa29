/*
 * Reads the picture lists of atlases on first request and answers lookups from memory. A path such
 * as "Atlas/name" is split at its last slash; the front part selects an atlas from the cache, or
 * reads it, and the rest is found by binary search in its sorted pictures. Failures are remembered
 * as well, so a missing atlas or picture is logged once and not looked for on disk again until
 * everything is dropped. Loading the pixels of the pages is left to PicturePages.
 */
#include "engine/draw/atlas.h"

#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/device/device.h"
#include "engine/draw/gpu.h"
#include "engine/draw/pages.h"
#include "engine/scene/behaviour.h"

#include <algorithm>
#include <map>
#include <memory>
#include <set>

namespace engine {

namespace {

// The transparent comparator lets a string_view be looked up without building a string first.
std::map<std::string, std::unique_ptr<Atlas>, std::less<>> atlases; // null: missing, already logged
std::set<std::string, std::less<>> missingPictures;

// Expects the name, seven integers and seven floats, so 1 + 7 + 7 = 15 words. On failure the
// picture may be half filled, and the caller must discard it.
bool readPicture(std::string_view line, Picture& picture) {
  const std::vector<std::string_view> parts = words(line);
  if (parts.size() != 15) return false;
  picture.name = parts[0];
  int* const integers[] = {&picture.page, &picture.x,       &picture.y,   &picture.w,
                           &picture.h,    &picture.columns, &picture.rows};
  float* const floats[] = {&picture.border.x, &picture.border.y, &picture.border.z,     &picture.border.w,
                           &picture.pivot.x,  &picture.pivot.y,  &picture.pixelsPerUnit};
  for (int i = 0; i < 7; ++i) {
    const std::optional<int32_t> number = parseInt(parts[1 + i]);
    if (!number || *number < 0) return false;
    *integers[i] = *number;
  }
  for (int i = 0; i < 7; ++i) {
    const std::optional<float> number = parseFloat(parts[8 + i]);
    if (!number) return false;
    *floats[i] = *number;
  }
  // The page limit bounds the page table that readAtlas allocates. Columns and rows must not be 0
  // because cellPixels divides by them, and a sheet needs at least one pixel per cell in each
  // direction.
  return picture.page < 1000 && picture.columns > 0 && picture.rows > 0 && picture.w >= picture.columns &&
         picture.h >= picture.rows && picture.x + picture.w <= Gpu::kPictureSide &&
         picture.y + picture.h <= Gpu::kPictureSide;
}

// Links the pages that have animations of the same creature ("601_run", "601_die"). Needs pictures that are sorted by
// name.
void linkRelatedPages(Atlas& atlas) {
  // "601_run" gives "601_". Without an underscore, find returns npos, npos + 1 wraps to 0, and the
  // prefix is empty.
  const auto prefixOf = [](const Picture& picture) { return picture.name.substr(0, picture.name.find('_') + 1); };
  for (std::size_t i = 0, end = 0; i < atlas.pictures.size(); i = end) {
    std::set<int> pages;
    const std::string prefix = prefixOf(atlas.pictures[i]);
    // Sorting has put equal prefixes next to each other, so one pass finds the whole group. The
    // first picture matches itself, so `end` moves on by at least one and the outer loop ends.
    for (end = i; end < atlas.pictures.size() && prefixOf(atlas.pictures[end]) == prefix; ++end)
      pages.insert(atlas.pictures[end].page);
    // Pictures without a prefix have nothing in common and must not be linked.
    if (prefix.empty()) continue;
    for (const int page : pages)
      for (const int other : pages)
        if (other != page) atlas.pages[page].relatedPages.push_back(other);
  }
}

std::unique_ptr<Atlas> readAtlas(const std::string& name) {
  const std::string path = (device().contentFolder / "atlas" / (name + ".atlas")).string();
  const FileRead file = readFile(path);
  if (!file) {
    log(Log::Error,
        formatText(file.state == FileRead::State::Missing ? "atlas not found: {0}" : "atlas can't be read: {0}", path));
    return nullptr;
  }
  auto atlas = std::make_unique<Atlas>();
  atlas->name = name;
  int lineNumber = 0;
  for (std::string_view line : split(file.bytes, '\n')) {
    ++lineNumber;
    line = trimmed(line);
    if (line.empty() || line[0] == '#') continue;
    Picture picture;
    if (readPicture(line, picture)) atlas->pictures.push_back(std::move(picture));
    else log(Log::Error, formatText("{0}:{1}: invalid picture, expected 15 valid values", path, lineNumber));
  }
  // Both Atlas::find and linkRelatedPages depend on this order. Sorting later would also move
  // pictures to which callers hold pointers.
  std::sort(atlas->pictures.begin(), atlas->pictures.end(),
            [](const Picture& a, const Picture& b) { return a.name < b.name; });
  for (Picture& picture : atlas->pictures) {
    // The atlas is on the heap, so this address stays valid when its unique_ptr moves into the
    // map.
    picture.atlas = atlas.get();
    // Grow the table before taking the reference below, since resizing moves the pages. Page
    // numbers may have gaps: with only pages 0 and 2 in use, page 1 exists with size 0.
    if (picture.page >= static_cast<int>(atlas->pages.size())) atlas->pages.resize(picture.page + 1);
    AtlasPage& page = atlas->pages[picture.page];
    // The page must reach the furthest edge of its pictures, rounded up to a multiple of 4: 10
    // becomes 12, and 12 stays 12.
    page.w = std::max(page.w, (picture.x + picture.w + 3) & ~3);
    page.h = std::max(page.h, (picture.y + picture.h + 3) & ~3);
  }
  linkRelatedPages(*atlas);
  return atlas;
}

} // namespace

const Picture* Atlas::find(std::string_view picture) const {
  // lower_bound gives the first name that is not less, which may be a different one, hence the
  // comparison below.
  const auto it = std::lower_bound(pictures.begin(), pictures.end(), picture,
                                   [](const Picture& a, std::string_view name) { return a.name < name; });
  return it != pictures.end() && it->name == picture ? &*it : nullptr;
}

const Atlas* findAtlas(std::string_view name) {
  auto it = atlases.find(name);
  // A null result is stored too, which keeps a missing atlas from being read again at each lookup.
  if (it == atlases.end()) it = atlases.emplace(name, readAtlas(std::string(name))).first;
  return it->second.get();
}

const Picture* findPicture(std::string_view path) {
  const std::size_t slash = path.rfind('/');
  // A path without a slash names no atlas and counts as a missing picture. "A/B/run" looks for
  // "run" in the atlas "A/B".
  const Atlas* sourceAtlas = slash == std::string_view::npos ? nullptr : findAtlas(path.substr(0, slash));
  const Picture* found = sourceAtlas ? sourceAtlas->find(path.substr(slash + 1)) : nullptr;
  if (!found && !missingPictures.contains(path)) {
    missingPictures.emplace(path);
    templateError(formatText("picture not found: {0}", path)); // adds file and line if a template requested it
  }
  return found;
}

void dropAtlases() {
  // Pages are unloaded while the atlases that own them still exist.
  PicturePages::unloadAll();
  atlases.clear();
  // Forgetting the misses lets a picture that was added since be found, or be reported again if it
  // is still missing.
  missingPictures.clear();
}

void freeUnusedPages() { PicturePages::freeUnused(); }

} // namespace engine
