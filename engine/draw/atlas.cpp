// Reads the lists of pictures and brings their pages to the driver.
#include "engine/draw/atlas.h"

#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/device/device.h"
#include "engine/draw/gpu.h"
#include "engine/draw/pages.h"
#include "engine/scene/behaviour.h"

#include <png.h>

#include <algorithm>
#include <map>
#include <memory>
#include <set>

namespace engine {

namespace {

struct Page {
  PagePlace place;
  int w = 0, h = 0; // of the room it takes
  uint64_t used = 0;
};

struct LoadedAtlas : Atlas {
  mutable std::vector<Page> pages;
};

std::map<std::string, std::unique_ptr<LoadedAtlas>, std::less<>> atlases; // null: not there, which has been said
std::set<std::string, std::less<>> missingPictures;
uint64_t frameNumber = 1, trimming = 0;

bool readPicture(std::string_view line, Picture& picture) {
  const std::vector<std::string_view> parts = words(line);
  if (parts.size() != 15) return false;
  picture.name = parts[0];
  int* const whole[] = {&picture.page, &picture.x, &picture.y, &picture.w, &picture.h, &picture.columns, &picture.rows};
  float* const rest[] = {&picture.border.x, &picture.border.y, &picture.border.z, &picture.border.w,
                         &picture.pivot.x,  &picture.pivot.y,  &picture.unit};
  for (int i = 0; i < 7; ++i) {
    const std::optional<int32_t> number = parseInt(parts[1 + i]);
    if (!number || *number < 0) return false;
    *whole[i] = *number;
  }
  for (int i = 0; i < 7; ++i) {
    const std::optional<float> number = parseFloat(parts[8 + i]);
    if (!number) return false;
    *rest[i] = *number;
  }
  return picture.page < 1000 && picture.columns > 0 && picture.rows > 0 && picture.w >= picture.columns &&
         picture.h >= picture.rows && picture.x + picture.w <= Gpu::kPictureSide &&
         picture.y + picture.h <= Gpu::kPictureSide;
}

std::unique_ptr<LoadedAtlas> readAtlas(const std::string& name) {
  const std::string path = (device().content / "atlas" / (name + ".atlas")).string();
  const FileRead file = readFile(path);
  if (!file) {
    log(Log::Error, compose(file.state == FileRead::State::None ? "no atlas {0}" : "atlas {0} can't be read", path));
    return nullptr;
  }
  auto atlas = std::make_unique<LoadedAtlas>();
  atlas->name = name;
  int number = 0;
  for (std::string_view line : split(file.bytes, '\n')) {
    ++number;
    line = trimmed(line);
    if (line.empty() || line[0] == '#') continue;
    Picture picture;
    if (readPicture(line, picture)) atlas->pictures.push_back(std::move(picture));
    else log(Log::Error, compose("{0}:{1}: not a picture's line", path, number));
  }
  std::sort(atlas->pictures.begin(), atlas->pictures.end(),
            [](const Picture& a, const Picture& b) { return a.name < b.name; });
  for (Picture& picture : atlas->pictures) {
    picture.atlas = atlas.get();
    if (picture.page >= static_cast<int>(atlas->pages.size())) atlas->pages.resize(picture.page + 1);
    Page& page = atlas->pages[picture.page];
    page.w = std::max(page.w, (picture.x + picture.w + 3) & ~3);
    page.h = std::max(page.h, (picture.y + picture.h + 3) & ~3);
  }
  return atlas;
}

// Pages are laid into layers from the upper left corner, row by row; small ones share a layer.
struct Layer {
  int x = 0, y = 0, rowHeight = 0;
  std::vector<Page*> pages;
};
std::vector<Layer> layers;

PagePlace roomFor(Page& page) {
  for (std::size_t i = 0;; ++i) {
    if (i == layers.size()) layers.emplace_back();
    Layer& layer = layers[i];
    int x = layer.x, y = layer.y, rowHeight = layer.rowHeight;
    if (x + page.w > Gpu::kPictureSide) x = 0, y += rowHeight, rowHeight = 0;
    if (y + page.h > Gpu::kPictureSide) continue;
    layer.x = x + page.w;
    layer.y = y;
    layer.rowHeight = std::max(rowHeight, page.h);
    layer.pages.push_back(&page);
    return {static_cast<int>(i), x, y};
  }
}

// Pages that have a place and wait for their pixels.
struct Wanted {
  const LoadedAtlas* atlas;
  int page;
};
std::vector<Wanted> wanted;

void loadPage(const Atlas& atlas, int number, Page& page) {
  const std::string path = (device().content / "atlas" / (atlas.name + "-" + std::to_string(number) + ".png")).string();
  const FileRead file = readFile(path);
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  std::vector<uint8_t> pixels(static_cast<std::size_t>(page.w) * page.h * 4);
  std::string problem = file ? "" : file.state == FileRead::State::None ? "is not there" : "can't be read";
  if (file && png_image_begin_read_from_memory(&image, file.bytes.data(), file.bytes.size())) {
    image.format = PNG_FORMAT_RGBA;
    if (static_cast<int>(image.width) <= page.w && static_cast<int>(image.height) <= page.h)
      png_image_finish_read(&image, nullptr, pixels.data(), page.w * 4, nullptr);
    else problem = "is not the one of its list";
  }
  if (problem.empty() && PNG_IMAGE_FAILED(image)) problem = std::string("is damaged: ") + image.message;
  png_image_free(&image);
  if (!problem.empty()) {
    log(Log::Error, compose("picture {0} {1}", path, problem));
    page.place = {.damaged = true};
    ++pagesChanged;
    return;
  }
  Gpu::putPicture(page.place.layer, page.place.x, page.place.y, page.w, page.h, pixels.data());
}

} // namespace

const Picture* Atlas::find(std::string_view picture) const {
  const auto at = std::lower_bound(pictures.begin(), pictures.end(), picture,
                                   [](const Picture& a, std::string_view name) { return a.name < name; });
  return at != pictures.end() && at->name == picture ? &*at : nullptr;
}

const Atlas* atlas(std::string_view name) {
  auto at = atlases.find(name);
  if (at == atlases.end()) at = atlases.emplace(name, readAtlas(std::string(name))).first;
  return at->second.get();
}

const Picture* picture(std::string_view path) {
  const std::size_t slash = path.rfind('/');
  const Atlas* from = slash == std::string_view::npos ? nullptr : atlas(path.substr(0, slash));
  const Picture* found = from ? from->find(path.substr(slash + 1)) : nullptr;
  if (!found && !missingPictures.contains(path)) {
    missingPictures.emplace(path);
    templateError(compose("no picture {0}", path)); // with its line, when a template asks
  }
  return found;
}

void forgetAtlases() {
  ++pagesChanged;
  atlases.clear();
  missingPictures.clear();
  layers.clear();
  wanted.clear();
}

void trimPages() { PicturePages::trim(); }

PagePlace PicturePages::use(const Picture& picture) {
  const auto* atlas = static_cast<const LoadedAtlas*>(picture.atlas);
  Page& page = atlas->pages[picture.page];
  page.used = frameNumber;
  if (page.place.layer < 0 && !page.place.damaged && Gpu::running()) {
    page.place = roomFor(page);
    wanted.push_back({atlas, picture.page});
  }
  return page.place;
}

void PicturePages::load() {
  if (wanted.empty()) return;
  Gpu::pictureLayers(static_cast<int>(layers.size()));
  for (const Wanted& one : wanted) loadPage(*one.atlas, one.page, one.atlas->pages[one.page]);
  wanted.clear();
}

void PicturePages::lost() {
  ++pagesChanged;
  layers.clear();
  wanted.clear();
  for (auto& [name, atlas] : atlases)
    if (atlas)
      for (Page& page : atlas->pages) page.place = {};
}

void PicturePages::trim() {
  trimming = frameNumber + 1;
  ++pagesChanged;
}

// A layer is free again when nothing on it was drawn in the frame after trim(), in which everybody asks anew.
void PicturePages::nextFrame() {
  if (trimming == frameNumber++) {
    for (Layer& layer : layers) {
      if (std::any_of(layer.pages.begin(), layer.pages.end(), [](const Page* page) { return page->used >= trimming; }))
        continue;
      for (Page* page : layer.pages) page->place = {};
      layer = {};
    }
  }
}

} // namespace engine
