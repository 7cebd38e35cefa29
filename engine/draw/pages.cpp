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

// Limit for the pages that are in main memory at the same time.
constexpr std::size_t kMaxLoadingPixels = std::size_t{Gpu::kPictureSide} * Gpu::kPictureSide;

using State = AtlasPage::State;

// ---- Reading PNG files in a thread

struct PageFile {
  std::string path;
  int w = 0, h = 0;
  std::string error;
  std::unique_ptr<uint8_t[]> pixels; // all mip levels, one after the other
};

// Computes the smaller mip levels. Each is half as wide and high as the level before it.
void addMipLevels(PageFile& page) {
  std::size_t from = 0;
  for (int level = 1, w = page.w, h = page.h; level < Gpu::kPictureLevels; ++level, w /= 2, h /= 2) {
    const std::size_t row = static_cast<std::size_t>(w) * 4; // bytes per row
    const uint8_t* const source = page.pixels.get() + from;
    uint8_t* out = page.pixels.get() + from + row * h;
    for (int j = 0; j + 1 < h; j += 2)
      for (int i = 0; i + 1 < w; i += 2)
        for (int channel = 0; channel < 4; ++channel) {
          const uint8_t* p = source + j * row + static_cast<std::size_t>(i) * 4 + channel;
          *out++ = static_cast<uint8_t>((p[0] + p[4] + p[row] + p[row + 4] + 2) / 4);
        }
    from += row * h;
  }
}

// Returns the size of a page in memory. The mip levels need 1 + 1/4 + 1/16 = 21/16 of its 4 bytes per pixel.
std::size_t pageBytes(std::size_t pixelCount) { return pixelCount * 4 * 21 / 16; }

void readPage(PageFile& page) {
  const FileRead file = readFile(page.path);
  page.error = file ? "" : file.state == FileRead::State::Missing ? "is missing" : "can't be read";
  const std::size_t size = pageBytes(std::size_t{1} * page.w * page.h);
  page.pixels = std::make_unique_for_overwrite<uint8_t[]>(size);
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  if (file && png_image_begin_read_from_memory(&image, file.bytes.data(), file.bytes.size())) {
    image.format = PNG_FORMAT_RGBA;
    if (static_cast<int>(image.width) != page.w || static_cast<int>(image.height) != page.h)
      std::fill_n(page.pixels.get(), size, uint8_t{0});
    if (static_cast<int>(image.width) <= page.w && static_cast<int>(image.height) <= page.h)
      png_image_finish_read(&image, nullptr, page.pixels.get(), page.w * 4, nullptr);
    else page.error = "is larger than its .atlas file says";
  }
  if (page.error.empty() && PNG_IMAGE_FAILED(image)) page.error = std::string("is damaged: ") + image.message;
  png_image_free(&image);
  if (page.error.empty()) addMipLevels(page);
}

class LoaderThread {
public:
  ~LoaderThread() {
    {
      const std::lock_guard lock(mutex_);
      stopping_ = true;
    }
    changed_.notify_one();
    if (thread_.joinable()) thread_.join();
  }
  void add(PageFile page) {
    {
      const std::lock_guard lock(mutex_);
      requests_.push_back(std::move(page));
    }
    if (!thread_.joinable()) thread_ = std::thread([this] { work(); });
    changed_.notify_one();
  }
  std::deque<PageFile> takeFinished() { // finished pages, in the order of add()
    const std::lock_guard lock(mutex_);
    return std::exchange(finished_, {});
  }

private:
  void work() {
    std::unique_lock lock(mutex_);
    while (true) {
      changed_.wait(lock, [this] { return stopping_ || !requests_.empty(); });
      if (stopping_) return;
      PageFile page = std::move(requests_.front());
      requests_.pop_front();
      lock.unlock();
      readPage(page);
      lock.lock();
      finished_.push_back(std::move(page));
    }
  }

  std::thread thread_;
  std::mutex mutex_;
  std::condition_variable changed_;
  std::deque<PageFile> requests_, finished_;
  bool stopping_ = false;
};

// ---- Placing pages in the texture layers, several side by side in one layer

struct PagePlacement {
  const Atlas* atlas;
  int pageIndex; // in atlas->pages
  AtlasPage* page;
  std::size_t pixelCount = std::size_t{1} * page->w * page->h;
};

struct PageCache {
  std::array<std::vector<PagePlacement>, Gpu::kPictureLayers> layers;
  std::deque<PagePlacement> queued; // pages that have a position, but are not read yet
  // Pages that were sent to the loader thread, in this order. A null atlas marks a page that is no longer needed.
  std::deque<PagePlacement> loading;
  std::vector<PagePlacement> waitingForSpace; // pages for which no free space was found
  uint64_t frame = 1;                         // number of the current frame
  // Space is freed in two steps. In frame `refreshFrame`, all visible sprites request their pages again. The next frame
  // evicts pages that were not requested. If that frees too little space, both steps start again in frame `retryFrame`.
  uint64_t refreshFrame = 0, retryFrame = 0;
  bool freeUnusedPending = false;
  LoaderThread reader;
};
PageCache& pageCache() {
  static PageCache cache; // destroyed at exit, which ends the loader thread
  return cache;
}

// Finds a position for the page in a layer. Returns false if there is none. Tries the corners between the other pages,
// and takes the one where the page shares the longest edges with other pages and the borders of the layer.
bool findFreeSpot(const std::vector<PagePlacement>& layer, AtlasPage& page) {
  std::vector<int> xs{0}, ys{0}; // a page starts where other pages end
  int freePixels = Gpu::kPictureSide * Gpu::kPictureSide - page.w * page.h;
  for (const PagePlacement& other : layer) {
    xs.push_back(other.page->x + other.page->w), ys.push_back(other.page->y + other.page->h);
    freePixels -= other.page->w * other.page->h;
  }
  if (freePixels < 0) return false;
  for (std::vector<int>* const coordinates : {&xs, &ys}) {
    std::ranges::sort(*coordinates);
    coordinates->erase(std::ranges::unique(*coordinates).begin(), coordinates->end());
  }
  const auto sharedEdge = [](int startA, int lengthA, int startB, int lengthB) {
    return std::max(0, std::min(startA + lengthA, startB + lengthB) - std::max(startA, startB));
  };
  int bestContact = -1;
  for (const int y : ys)
    for (const int x : xs) {
      if (x + page.w > Gpu::kPictureSide || y + page.h > Gpu::kPictureSide) continue;
      const bool isFree = std::ranges::none_of(layer, [&](const PagePlacement& other) {
        const AtlasPage& otherPage = *other.page;
        return x < otherPage.x + otherPage.w && otherPage.x < x + page.w && y < otherPage.y + otherPage.h &&
               otherPage.y < y + page.h;
      });
      if (!isFree) continue;
      int contact = (x == 0 ? page.h : 0) + (y == 0 ? page.w : 0) + (x + page.w == Gpu::kPictureSide ? page.h : 0) +
                    (y + page.h == Gpu::kPictureSide ? page.w : 0);
      for (const PagePlacement& other : layer) {
        const AtlasPage& otherPage = *other.page;
        if (otherPage.x + otherPage.w == x || x + page.w == otherPage.x)
          contact += sharedEdge(y, page.h, otherPage.y, otherPage.h);
        if (otherPage.y + otherPage.h == y || y + page.h == otherPage.y)
          contact += sharedEdge(x, page.w, otherPage.x, otherPage.w);
      }
      if (contact <= bestContact) continue;
      bestContact = contact;
      page.x = x;
      page.y = y;
    }
  return bestContact >= 0;
}

void evict(PageCache& cache, const PagePlacement& placement) {
  std::vector<PagePlacement>& layer = cache.layers[placement.page->layer];
  std::erase_if(layer, [&](const PagePlacement& other) { return other.page == placement.page; });
  std::erase_if(cache.queued, [&](const PagePlacement& other) { return other.page == placement.page; });
  placement.page->state = State::Unloaded;
  ++pageChanges;
}

// Places small pages in the first layers and large pages in the last ones. Otherwise small pages would soon be in every
// layer and leave no space for large ones.
bool placePage(PageCache& cache, const PagePlacement& placement) {
  const bool isSmall = std::max(placement.page->w, placement.page->h) <= Gpu::kPictureSide / 2;
  for (int i = 0; i < Gpu::kPictureLayers; ++i) {
    const int layer = isSmall ? i : Gpu::kPictureLayers - 1 - i;
    if (!findFreeSpot(cache.layers[layer], *placement.page)) continue;
    placement.page->layer = layer;
    cache.layers[layer].push_back(placement);
    return true;
  }
  return false;
}

bool placeAndQueue(PageCache& cache, const PagePlacement& placement) {
  if (!placePage(cache, placement)) return false;
  placement.page->state = Gpu::running() ? State::Queued : State::Resident;
  if (Gpu::running()) cache.queued.push_back(placement);
  return true;
}

bool moveToLayer(PageCache& cache, const PagePlacement& placement, int layer) {
  AtlasPage& page = *placement.page;
  const int oldLayer = page.layer, oldX = page.x, oldY = page.y;
  if (!findFreeSpot(cache.layers[layer], page)) return false;
  page.layer = layer;
  cache.layers[layer].push_back(placement);
  std::erase_if(cache.layers[oldLayer], [&](const PagePlacement& other) { return other.page == &page; });
  if (page.state == State::Resident) Gpu::copyPicture(oldLayer, oldX, oldY, layer, page.x, page.y, page.w, page.h);
  ++pageChanges;
  return true;
}

// Places a page that is larger than any free space between other pages: moves pages from the emptiest layers to fuller
// ones until it fits.
bool placeByMovingOthers(PageCache& cache, const PagePlacement& placement) {
  std::vector<std::pair<std::size_t, int>> layers; // used pixels and index, emptiest first
  for (int i = 0; i < Gpu::kPictureLayers; ++i) {
    std::size_t pixels = 0;
    for (const PagePlacement& other : cache.layers[i]) pixels += other.pixelCount;
    layers.emplace_back(pixels, i);
  }
  std::ranges::sort(layers);
  for (std::size_t from = 0; from < layers.size(); ++from)
    for (const PagePlacement& other : std::vector(cache.layers[layers[from].second]))
      for (std::size_t to = layers.size(); --to > from;) {
        if (!moveToLayer(cache, other, layers[to].second)) continue;
        if (placeAndQueue(cache, placement)) return true;
        break;
      }
  return false;
}

void requestPage(PageCache& cache, const Atlas& atlas, int pageIndex) {
  AtlasPage& page = atlas.pages[pageIndex];
  const PagePlacement placement{&atlas, pageIndex, &page};
  if (page.state != State::Unloaded || placeAndQueue(cache, placement)) return;
  page.state = State::NoSpace;
  cache.waitingForSpace.push_back(placement);
}

PageFile pageFileOf(const PagePlacement& placement) {
  const std::string file = placement.atlas->name + "-" + std::to_string(placement.pageIndex) + ".png";
  return {(device().contentFolder / "atlas" / file).string(), placement.page->w, placement.page->h, {}, {}};
}

void uploadPage(const PagePlacement& placement, const PageFile& page) {
  if (!page.error.empty()) {
    log(Log::Error, formatText("atlas page {0} {1}", page.path, page.error));
    placement.page->state = State::Damaged;
    ++pageChanges;
    return;
  }
  Gpu::uploadPicture(placement.page->layer, placement.page->x, placement.page->y, page.w, page.h, page.pixels.get());
  placement.page->state = State::Resident;
}

// ---- Eviction

const Picture* pictureOf(Component& component) {
  if (const auto* sprite = detail::as<Sprite>(&component)) return sprite->picture;
  if (const auto* image = detail::as<Image>(&component)) return image->picture;
  if (const auto* particles = detail::as<Particles>(&component)) return particles->picture;
  return nullptr;
}

void markReferenced(uint32_t index) {
  for (Component* c = tree[index].components; c; c = c->next())
    if (const Picture* picture = pictureOf(*c)) picture->atlas->pages[picture->page].referenced = true;
  for (uint32_t child = tree[index].first; child; child = tree[child].next) markReferenced(child);
}

std::vector<PagePlacement> allPlacements(const PageCache& cache) {
  std::vector<PagePlacement> placements;
  for (const auto& layer : cache.layers) placements.insert(placements.end(), layer.begin(), layer.end());
  return placements;
}

void evictUnreferenced(PageCache& cache) {
  const std::vector<PagePlacement> placements = allPlacements(cache);
  for (const PagePlacement& placement : placements) placement.page->referenced = false;
  for (const Node root : {world, ui}) markReferenced(root.index);
  for (const PagePlacement& placement : placements)
    if (!placement.page->referenced && placement.page->lastUsed + 1 < cache.frame) evict(cache, placement);
}

// Makes space for the waiting pages. Moves other pages together first, because an evicted one may be needed again soon,
// for example by the next explosion. Then evicts pages that are not visible, least recently used first.
void evictOldest(PageCache& cache) {
  std::vector<PagePlacement> placements = allPlacements(cache);
  std::erase_if(placements,
                [&](const PagePlacement& placement) { return placement.page->lastUsed >= cache.refreshFrame; });
  std::ranges::sort(placements, {}, [](const PagePlacement& placement) { return placement.page->lastUsed; });
  auto oldest = placements.begin();
  for (const PagePlacement& placement : std::exchange(cache.waitingForSpace, {})) {
    const auto place = [&] { return placeAndQueue(cache, placement) || placeByMovingOthers(cache, placement); };
    bool placed = place();
    for (; !placed && oldest != placements.end(); placed = place()) evict(cache, *oldest++);
    if (placed) continue;
    log(Log::Error, "no texture space left for the pictures of atlas " + placement.atlas->name);
    cache.retryFrame = cache.frame + 60;
    cache.waitingForSpace.push_back(placement);
  }
}

} // namespace

PageLocation PicturePages::use(const Picture& picture) {
  AtlasPage& page = picture.atlas->pages[picture.page];
  PageCache& cache = pageCache();
  page.lastUsed = cache.frame;
  if (page.state == State::Unloaded) {
    requestPage(cache, *picture.atlas, picture.page);
    if (drawingWorld) // the creature's other animations will be needed soon
      for (const int other : page.relatedPages) requestPage(cache, *picture.atlas, other);
  }
  // True if load() will read the page before this frame is drawn.
  const bool loadsThisFrame = page.state == State::Queued && waitsForLoading();
  return {page.layer, page.x, page.y, loadsThisFrame || page.state == State::Resident, page.state == State::Damaged};
}

bool PicturePages::preload(Node root) {
  bool loaded = true;
  for (Component* c = tree[root.index].components; c; c = c->next())
    if (const Picture* picture = pictureOf(*c)) {
      const PageLocation page = use(*picture);
      loaded &= page.resident || page.damaged;
    }
  for (Node child = root.firstChild(); child; child = child.next())
    if (child.active()) loaded &= preload(child);
  return loaded;
}

void PicturePages::nextFrame() {
  PageCache& cache = pageCache();
  ++cache.frame;
  if (std::exchange(cache.freeUnusedPending, false)) evictUnreferenced(cache);
  if (cache.waitingForSpace.empty()) return;
  if (cache.frame == cache.refreshFrame + 1) {
    evictOldest(cache);
  } else if (cache.frame >= cache.retryFrame) {
    cache.refreshFrame = cache.frame;
    ++pageChanges;
  }
}

void PicturePages::load() {
  PageCache& cache = pageCache();
  if (cache.queued.empty() && cache.loading.empty()) return;
  if (waitsForLoading()) {
    for (const PagePlacement& placement : std::exchange(cache.queued, {})) {
      PageFile page = pageFileOf(placement);
      readPage(page);
      uploadPage(placement, page);
    }
    return;
  }
  for (const PageFile& page : cache.reader.takeFinished()) {
    const PagePlacement placement = cache.loading.front();
    cache.loading.pop_front();
    if (placement.atlas && placement.page->state == State::Loading)
      uploadPage(placement, page); // else the page was evicted in the meantime
  }
  // Limits the pages in main memory to the size of one large page.
  std::size_t pixels = 0;
  for (const PagePlacement& placement : cache.loading) pixels += placement.pixelCount;
  while (!cache.queued.empty() && (pixels == 0 || pixels + cache.queued.front().pixelCount <= kMaxLoadingPixels)) {
    cache.loading.push_back(cache.queued.front());
    cache.queued.pop_front();
    cache.loading.back().page->state = State::Loading;
    pixels += cache.loading.back().pixelCount;
    cache.reader.add(pageFileOf(cache.loading.back()));
  }
}

namespace {
void evictAll(PageCache& cache) {
  for (const PagePlacement& placement : allPlacements(cache)) evict(cache, placement);
  for (const PagePlacement& placement : std::exchange(cache.waitingForSpace, {}))
    placement.page->state = State::Unloaded;
}
} // namespace

void PicturePages::contextLost() { evictAll(pageCache()); }

void PicturePages::unloadAll() {
  PageCache& cache = pageCache();
  evictAll(cache);
  for (PagePlacement& placement : cache.loading) placement.atlas = nullptr; // their atlases are about to be destroyed
}

void PicturePages::freeUnused() { pageCache().freeUnusedPending = true; }

std::size_t PicturePages::usedBytes() {
  std::size_t pixels = 0;
  for (const PagePlacement& placement : allPlacements(pageCache())) pixels += placement.pixelCount;
  return pageBytes(pixels);
}

bool PicturePages::loading() { return !pageCache().queued.empty() || !pageCache().loading.empty(); }

} // namespace engine
