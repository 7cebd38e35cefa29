#include "engine/draw/pages.h"

#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/device/device.h"
#include "engine/draw/effects.h"
#include "engine/draw/gpu.h"
#include "engine/draw/renderer.h"
#include "engine/draw/sprite.h"
#include "engine/scene/tree.h"

#include <png.h>

#include <algorithm>
#include <array>
#include <condition_variable>
#include <deque>
#include <memory>
#include <mutex>
#include <thread>
#include <utility>

namespace engine {

namespace {

constexpr int kLayers = Gpu::kPictureTextures * Gpu::kTextureLayers;
enum { kWindows, kWorld };                                                          // textures
constexpr std::size_t kBeside = std::size_t{Gpu::kPictureSide} * Gpu::kPictureSide; // pixels

using State = AtlasPage::State;

// ---- reading, beside the frames

struct Reading {
  std::string path;
  int w = 0, h = 0;
  std::string problem;
  std::unique_ptr<uint8_t[]> pixels; // all levels, one behind the other
};

// The smaller copies, each half as wide and high as the one before.
void addLevels(Reading& page) {
  std::size_t from = 0;
  for (int level = 1, w = page.w, h = page.h; level < Gpu::kPictureLevels; ++level, w /= 2, h /= 2) {
    const std::size_t row = static_cast<std::size_t>(w) * 4;
    const uint8_t* const whole = page.pixels.get() + from;
    uint8_t* out = page.pixels.get() + from + row * h;
    for (int j = 0; j + 1 < h; j += 2)
      for (int i = 0; i + 1 < w; i += 2)
        for (int part = 0; part < 4; ++part) {
          const uint8_t* p = whole + j * row + static_cast<std::size_t>(i) * 4 + part;
          *out++ = static_cast<uint8_t>((p[0] + p[4] + p[row] + p[row + 4] + 2) / 4);
        }
    from += row * h;
  }
}

void read(Reading& page) {
  const FileRead file = readFile(page.path);
  page.problem = file ? "" : file.state == FileRead::State::None ? "is not there" : "can't be read";
  const std::size_t size = static_cast<std::size_t>(page.w) * page.h * 4 * 21 / 16;
  page.pixels = std::make_unique_for_overwrite<uint8_t[]>(size);
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  if (file && png_image_begin_read_from_memory(&image, file.bytes.data(), file.bytes.size())) {
    image.format = PNG_FORMAT_RGBA;
    if (static_cast<int>(image.width) != page.w || static_cast<int>(image.height) != page.h)
      std::fill_n(page.pixels.get(), size, uint8_t{0});
    if (static_cast<int>(image.width) <= page.w && static_cast<int>(image.height) <= page.h)
      png_image_finish_read(&image, nullptr, page.pixels.get(), page.w * 4, nullptr);
    else page.problem = "is not the one of its list";
  }
  if (page.problem.empty() && PNG_IMAGE_FAILED(image)) page.problem = std::string("is damaged: ") + image.message;
  png_image_free(&image);
  if (page.problem.empty()) addLevels(page);
}

class Reader {
public:
  ~Reader() {
    {
      const std::lock_guard lock(mutex_);
      ends_ = true;
    }
    changed_.notify_one();
    if (thread_.joinable()) thread_.join();
  }
  void add(Reading page) {
    {
      const std::lock_guard lock(mutex_);
      wanted_.push_back(std::move(page));
    }
    if (!thread_.joinable()) thread_ = std::thread([this] { work(); });
    changed_.notify_one();
  }
  std::deque<Reading> take() { // in the order in which they were added
    const std::lock_guard lock(mutex_);
    return std::exchange(read_, {});
  }

private:
  void work() {
    std::unique_lock lock(mutex_);
    while (true) {
      changed_.wait(lock, [this] { return ends_ || !wanted_.empty(); });
      if (ends_) return;
      Reading page = std::move(wanted_.front());
      wanted_.pop_front();
      lock.unlock();
      read(page);
      lock.lock();
      read_.push_back(std::move(page));
    }
  }

  std::thread thread_;
  std::mutex mutex_;
  std::condition_variable changed_;
  std::deque<Reading> wanted_, read_;
  bool ends_ = false;
};

// ---- the driver's memory: pages lie in layers, beside each other where there is room

struct Laid {
  const Atlas* atlas;
  int number;
  AtlasPage* page;
  std::size_t pixels = std::size_t{1} * page->w * page->h;
};

struct Store {
  std::array<std::vector<Laid>, kLayers> layers;
  std::array<bool, Gpu::kPictureTextures> textures{}; // that are made
  std::deque<Laid> asked;                             // in their places, without pixels
  std::deque<Laid> reading;                           // what the reader has now; no atlas: nobody wants it any more
  std::vector<Laid> roomless;                         // there was no place for them
  uint64_t frame = 1;
  uint64_t asking = 0, again = 0; // the frame in which everybody asks anew; before that one nobody need try it
  bool trimming = false, battle = false;
  PictureMemory memory;
  Reader reader;
};
Store& store() {
  static Store store; // its reader ends with the program
  return store;
}

// Of all corners between the others where a page fits, the one where it has the most of them and of the sides at its
// own.
bool findPlace(const std::vector<Laid>& layer, AtlasPage& page) {
  std::vector<int> xs{0}, ys{0}; // a page touches others with its upper left corner
  int room = Gpu::kPictureSide * Gpu::kPictureSide - page.w * page.h;
  for (const Laid& other : layer) {
    xs.push_back(other.page->x + other.page->w), ys.push_back(other.page->y + other.page->h);
    room -= other.page->w * other.page->h;
  }
  if (room < 0) return false;
  for (std::vector<int>* const all : {&xs, &ys}) {
    std::ranges::sort(*all);
    all->erase(std::ranges::unique(*all).begin(), all->end());
  }
  const auto common = [](int a, int along, int b, int beside) {
    return std::max(0, std::min(a + along, b + beside) - std::max(a, b));
  };
  int best = -1;
  for (const int y : ys)
    for (const int x : xs) {
      if (x + page.w > Gpu::kPictureSide || y + page.h > Gpu::kPictureSide) continue;
      const bool free = std::ranges::none_of(layer, [&](const Laid& other) {
        const AtlasPage& its = *other.page;
        return x < its.x + its.w && its.x < x + page.w && y < its.y + its.h && its.y < y + page.h;
      });
      if (!free) continue;
      int touched = (x == 0 ? page.h : 0) + (y == 0 ? page.w : 0) + (x + page.w == Gpu::kPictureSide ? page.h : 0) +
                    (y + page.h == Gpu::kPictureSide ? page.w : 0);
      for (const Laid& other : layer) {
        const AtlasPage& its = *other.page;
        if (its.x + its.w == x || x + page.w == its.x) touched += common(y, page.h, its.y, its.h);
        if (its.y + its.h == y || y + page.h == its.y) touched += common(x, page.w, its.x, its.w);
      }
      if (touched <= best) continue;
      best = touched;
      page.x = x;
      page.y = y;
    }
  return best >= 0;
}

void count(Store& all) {
  constexpr std::size_t kLayer = std::size_t{Gpu::kPictureSide} * Gpu::kPictureSide * 4 * 21 / 16;
  all.memory.driver = kLayer * Gpu::kTextureLayers * std::ranges::count(all.textures, true);
  all.memory.most = std::max(all.memory.most, all.memory.driver);
  all.memory.pages = 0;
  for (const auto& layer : all.layers)
    for (const Laid& place : layer) all.memory.pages += std::size_t{4} * place.page->w * place.page->h * 21 / 16;
}

void give(Store& all, const Laid& place) {
  std::vector<Laid>& layer = all.layers[place.page->layer];
  std::erase_if(layer, [&](const Laid& other) { return other.page == place.page; });
  std::erase_if(all.asked, [&](const Laid& other) { return other.page == place.page; });
  place.page->state = State::Away;
  ++pagesChanged;
}

// The second texture goes back to the driver when nothing lies in it any more.
void giveTexture(Store& all) {
  const bool empty = std::all_of(all.layers.begin() + Gpu::kTextureLayers, all.layers.end(),
                                 [](const auto& layer) { return layer.empty(); });
  if (empty && !all.battle && std::exchange(all.textures[kWorld], false)) Gpu::pictureTexture(kWorld, false);
  count(all);
}

void makeTexture(Store& all, int texture) {
  if (std::exchange(all.textures[texture], true)) return;
  Gpu::pictureTexture(texture, true);
  count(all);
}

// Small pages come together in the first layers, large ones in the last, or small ones would soon stand everywhere.
bool placeIn(Store& all, int texture, const Laid& place) {
  const bool small = std::max(place.page->w, place.page->h) <= Gpu::kPictureSide / 2;
  for (int i = 0; i < Gpu::kTextureLayers; ++i) {
    const int layer = texture * Gpu::kTextureLayers + (small ? i : Gpu::kTextureLayers - 1 - i);
    if (!findPlace(all.layers[layer], *place.page)) continue;
    place.page->layer = layer;
    all.layers[layer].push_back(place);
    count(all);
    return true;
  }
  return false;
}

// Where a battle has a texture of its own, its pictures lie in that as long as there is room: one texture is faster to
// draw from than two.
bool makeRoom(Store& all, const Laid& place) {
  const int own = PicturePages::inWorld && all.textures[kWorld] ? kWorld : kWindows;
  for (const int texture : {own, 1 - own})
    if (all.textures[texture] && placeIn(all, texture, place)) return true;
  return false;
}

bool settle(Store& all, const Laid& place) {
  if (!makeRoom(all, place)) return false;
  place.page->state = Gpu::running() ? State::Asked : State::There;
  if (Gpu::running()) all.asked.push_back(place);
  return true;
}

void ask(Store& all, const Atlas& atlas, int number) {
  AtlasPage& page = atlas.pages[number];
  const Laid place{&atlas, number, &page};
  if (page.state != State::Away || settle(all, place)) return;
  page.state = State::Roomless;
  all.roomless.push_back(place);
}

Reading readingOf(const Laid& place) {
  const std::string file = place.atlas->name + "-" + std::to_string(place.number) + ".png";
  return {(device().content / "atlas" / file).string(), place.page->w, place.page->h, {}, {}};
}

void arrived(const Laid& place, const Reading& page) {
  if (!page.problem.empty()) {
    log(Log::Error, compose("picture {0} {1}", page.path, page.problem));
    place.page->state = State::Damaged;
    ++pagesChanged;
    return;
  }
  Gpu::putPicture(place.page->layer, place.page->x, place.page->y, page.w, page.h, page.pixels.get());
  place.page->state = State::There;
}

// ---- giving back

const Picture* shownBy(Component& component) {
  if (const auto* sprite = detail::as<Sprite>(&component)) return sprite->picture;
  if (const auto* image = detail::as<Image>(&component)) return image->picture;
  if (const auto* particles = detail::as<Particles>(&component)) return particles->picture;
  return nullptr;
}

void markHeld(uint32_t index) {
  for (Component* c = tree[index].components; c; c = c->next())
    if (const Picture* picture = shownBy(*c)) picture->atlas->pages[picture->page].held = true;
  for (uint32_t child = tree[index].first; child; child = tree[child].next) markHeld(child);
}

std::vector<Laid> everything(const Store& all) {
  std::vector<Laid> places;
  for (const auto& layer : all.layers) places.insert(places.end(), layer.begin(), layer.end());
  return places;
}

void giveUnheld(Store& all) {
  const std::vector<Laid> places = everything(all);
  for (const Laid& place : places) place.page->held = false;
  for (const Node root : {world, ui}) markHeld(root.index);
  for (const Laid& place : places)
    if (!place.page->held && place.page->used + 1 < all.frame) give(all, place);
  giveTexture(all);
}

// The memory is full. Everybody was asked what he shows: what was shown longest ago makes room.
void giveOldest(Store& all) {
  std::vector<Laid> places = everything(all);
  std::erase_if(places, [&](const Laid& place) { return place.page->used >= all.asking; });
  std::ranges::sort(places, {}, [](const Laid& place) { return place.page->used; });
  auto oldest = places.begin();
  for (const Laid& place : std::exchange(all.roomless, {})) {
    bool settled = settle(all, place);
    for (; !settled && oldest != places.end(); settled = settle(all, place)) give(all, *oldest++);
    if (!settled) makeTexture(all, kWorld); // dear, so nothing but need leads here
    if (settled || settle(all, place)) continue;
    log(Log::Error, "there is no room for the pictures of " + place.atlas->name);
    all.again = all.frame + 60;
    all.roomless.push_back(place);
  }
}

} // namespace

PagePlace PicturePages::use(const Picture& picture) {
  AtlasPage& page = picture.atlas->pages[picture.page];
  Store& all = store();
  page.used = all.frame;
  if (page.state == State::Away) {
    ask(all, *picture.atlas, picture.page);
    if (inWorld) // whoever walks will soon be hit, and turn round
      for (const int other : page.kin) ask(all, *picture.atlas, other);
  }
  const bool soon = page.state == State::Asked && framesWait(); // before this frame is drawn
  return {page.layer, page.x, page.y, soon || page.state == State::There, page.state == State::Damaged};
}

void PicturePages::nextFrame() {
  Store& all = store();
  ++all.frame;
  makeTexture(all, kWindows); // with the first frame of all, which nobody waits for
  if (std::exchange(all.trimming, false)) giveUnheld(all);
  if (all.roomless.empty()) return;
  if (all.frame == all.asking + 1) {
    giveOldest(all);
  } else if (all.frame >= all.again) {
    all.asking = all.frame;
    ++pagesChanged;
  }
}

void PicturePages::load() {
  Store& all = store();
  if (all.asked.empty() && all.reading.empty()) return;
  if (framesWait()) {
    for (const Laid& place : std::exchange(all.asked, {})) {
      Reading page = readingOf(place);
      read(page);
      arrived(place, page);
    }
    return;
  }
  for (const Reading& page : all.reader.take()) {
    const Laid place = all.reading.front();
    all.reading.pop_front();
    if (place.atlas && place.page->state == State::Read) arrived(place, page); // else its room was given back
  }
  // What lies in memory beside the driver's is no more than a large page.
  std::size_t pixels = 0;
  for (const Laid& place : all.reading) pixels += place.pixels;
  while (!all.asked.empty() && (pixels == 0 || pixels + all.asked.front().pixels <= kBeside)) {
    all.reading.push_back(all.asked.front());
    all.asked.pop_front();
    all.reading.back().page->state = State::Read;
    pixels += all.reading.back().pixels;
    all.reader.add(readingOf(all.reading.back()));
  }
  all.memory.waiting = static_cast<int>(all.asked.size() + all.reading.size());
}

namespace {
void giveAll(Store& all) {
  for (const Laid& place : everything(all)) give(all, place);
  for (const Laid& place : std::exchange(all.roomless, {})) place.page->state = State::Away;
}
} // namespace

void PicturePages::lost() {
  Store& all = store();
  giveAll(all);
  all.textures.fill(false);
  count(all);
}

void PicturePages::forget() {
  Store& all = store();
  giveAll(all);
  giveTexture(all);
  for (Laid& place : all.reading) place.atlas = nullptr; // they are about to go
}

void PicturePages::trim() { store().trimming = true; }

void PicturePages::battle(bool begins) {
  Store& all = store();
  all.battle = begins;
  if (begins) makeTexture(all, kWorld);
  else giveTexture(all);
}

const PictureMemory& pictureMemory() { return store().memory; }

} // namespace engine
