// Lists what is to be seen, sorts the views of the world, and hands all of it to the driver in two calls.
#include "engine/draw/renderer.h"

#include "engine/base/log.h"
#include "engine/base/maths.h"
#include "engine/device/device.h"
#include "engine/draw/brush.h"
#include "engine/draw/camera.h"
#include "engine/draw/gpu.h"
#include "engine/draw/pages.h"
#include "engine/draw/sight.h"
#include "engine/draw/sprite.h"
#include "engine/scene/loop.h"
#include "engine/scene/tree.h"
#include "engine/text/glyphs.h"
#include "engine/text/label.h"

#include <png.h>

#include <algorithm>
#include <bit>
#include <cmath>
#include <utility>

namespace engine {

namespace {

constexpr float kNear = 0, kFar = 120; // from the camera

struct Entry {
  Drawable* drawable;
  Sprite* sprite; // when it is one: most are, and they take a shorter way
  Node node;
};

// The finished record of a sprite in the world, as long as neither it nor its node changes.
struct alignas(64) Ready {
  Instance quad;
  vec2 centre, far;
};

// A view of the world, or a part of one that sorts on its own. It keeps its number as long as its top node lives:
// views of one depth lie in the order in which they came.
struct View {
  uint32_t top = 0;
  uint32_t first = 0, count = 0, room = 0; // entries; none while it is hidden
  float depth = 0;
  uint32_t next = 0; // of the same top node
};

// Windows in tree order. Beside what is drawn the list says where a clip rectangle begins and ends.
struct UiEntry {
  enum Kind : uint8_t { Draw, Clip, EndClip, Opaque } kind;
  Node node;
  Drawable* drawable;
};

struct Renderer {
  std::vector<Entry> entries;
  std::vector<Ready> ready;   // one for each of them, and
  std::vector<double> until;  // the game time at which it has to be made anew; -1: it is none
  std::vector<View> views{1}; // the first is none
  struct ViewsOf {
    uint32_t age = 0, first = 0;
  };
  std::vector<ViewsOf> viewsOf; // by the index of a top node
  std::vector<Entry> listed;    // that are about to become a view
  std::vector<UiEntry> uiEntries;
  uint32_t uiChanges = 0, pagesChanged = 0, starts = 0;

  std::vector<uint32_t> keys;  // of the views
  std::vector<uint64_t> order; // key above, place in `views` below
  std::vector<ClipBox> clips;
  Brush brush;
  LightSet lights, noLights;
  DrawCounters counters;
  vec4 background{0, 0, 0, 1};
  int renderHeight = 0;
  bool drawing = true, handing = true;
  std::optional<bool> waits;
  struct Shown {
    uint32_t entry, first; // its first instance; it has all up to that of the next one
  };
  std::vector<Shown> shown; // first those of the world; with room for all entries
  std::size_t shownCount = 0, shownInWorld = 0;
  void makeRoom() { shown.resize(entries.size() + uiEntries.size()); }
  Sight worldSight, uiSight;
  std::size_t worldInstances = 0;
};
Renderer& renderer() {
  static auto& renderer = *new Renderer;
  return renderer;
}

Drawable* drawableOf(Component& component) { return component.enabled() ? detail::as<Drawable>(&component) : nullptr; }

// The views that a top node had when it was listed last: they are filled again, in this order.
struct Filling {
  uint32_t top;
  uint32_t next, last = 0; // views
};

// Makes a view of what has been listed: at its old place when that has room for it.
void fillView(Renderer& all, float depth, Filling& filling) {
  if (all.listed.empty()) return;
  uint32_t index = filling.next;
  if (index == 0) {
    index = static_cast<uint32_t>(all.views.size());
    all.views.push_back({.top = filling.top});
    all.order.push_back(index);
    (filling.last ? all.views[filling.last].next : all.viewsOf[filling.top].first) = index;
  }
  View& view = all.views[index];
  filling.last = index;
  filling.next = view.next;
  view.depth = depth;
  view.count = static_cast<uint32_t>(all.listed.size());
  if (view.count > view.room) {
    view.first = static_cast<uint32_t>(all.entries.size());
    view.room = view.count;
    all.entries.resize(all.entries.size() + view.count);
    all.ready.resize(all.entries.size());
    all.until.resize(all.entries.size());
  }
  std::copy(all.listed.begin(), all.listed.end(), all.entries.begin() + view.first);
  std::fill_n(all.until.begin() + view.first, view.count, -1);
}

// Parts with a depth of their own come behind the view in the list, each with what stands below it.
void listView(Renderer& all, uint32_t node, float depth, Filling& filling) {
  static std::vector<std::pair<uint32_t, float>> parts;
  const std::size_t firstPart = parts.size();
  const auto visit = [&](auto& self, uint32_t index) -> void {
    const NodeData& data = tree[index];
    for (Component* c = data.components; c; c = c->next())
      if (Drawable* drawable = drawableOf(*c))
        all.listed.push_back({drawable, detail::as<Sprite>(c), tree.handle(index)});
    for (uint32_t child = data.first; child; child = tree[child].next) {
      const NodeData& below = tree[child];
      if (!below.is(NodeData::Shown)) continue;
      if (below.is(NodeData::HasDepth)) parts.emplace_back(child, below.depth);
      else self(self, child);
    }
  };
  all.listed.clear();
  visit(visit, node);
  fillView(all, depth, filling);
  for (std::size_t i = firstPart; i < parts.size(); ++i) listView(all, parts[i].first, parts[i].second, filling);
  parts.resize(firstPart);
}

// A top node of the world as it is now; it may be hidden or gone, or be no top node any more.
void listTop(Renderer& all, uint32_t top) {
  const NodeData& data = tree[top];
  if (top >= all.viewsOf.size()) all.viewsOf.resize(top + top / 2 + 1);
  Renderer::ViewsOf& views = all.viewsOf[top];
  for (uint32_t i = views.first; i; i = all.views[i].next) all.views[i].count = 0;
  if (std::exchange(views.age, data.age) != data.age) views.first = 0; // those were another node's
  Filling filling{top, views.first};
  if (data.parent == world.index && data.is(NodeData::Shown))
    listView(all, top, data.is(NodeData::HasDepth) ? data.depth : 0, filling);
}

void listWorld(Renderer& all) {
  all.entries.clear();
  all.views.assign(1, {});
  all.viewsOf.clear();
  all.order.clear();
  for (uint32_t top = tree[world.index].first; top; top = tree[top].next) listTop(all, top);
}

// A battle's views come and go all the time: only those that have changed are listed again, as long as the list is not
// mostly made of holes.
void listChanges(Renderer& all) {
  constexpr std::size_t kHoles = 2000;
  std::size_t views = 0, entries = 0;
  for (const View& view : all.views) views += view.count > 0, entries += view.count;
  const bool full = tree.viewsChanged.size() == Tree::kMostChanged || all.pagesChanged != pagesChanged ||
                    all.views.size() > 2 * views + kHoles || all.entries.size() > 2 * entries + kHoles;
  if (full) listWorld(all);
  else
    for (const uint32_t top : tree.viewsChanged) listTop(all, top);
  tree.viewsChanged.clear();
  all.pagesChanged = pagesChanged;
  all.makeRoom();
}

void listUi(Renderer& all, uint32_t index) {
  const NodeData& data = tree[index];
  const Node node = tree.handle(index);
  if (!data.is(NodeData::Shown)) return;
  if (data.is(NodeData::Opaque)) all.uiEntries.push_back({UiEntry::Opaque, node, nullptr});
  for (Component* c = data.components; c; c = c->next())
    if (Drawable* drawable = drawableOf(*c)) all.uiEntries.push_back({UiEntry::Draw, node, drawable});
  if (data.is(NodeData::Clips)) all.uiEntries.push_back({UiEntry::Clip, node, nullptr});
  const std::vector<uint32_t> layers = tree.layers(index);
  for (const uint32_t child : layers) listUi(all, child);
  for (uint32_t child = layers.empty() ? data.first : 0; child; child = tree[child].next) listUi(all, child);
  if (data.is(NodeData::Clips)) all.uiEntries.push_back({UiEntry::EndClip, node, nullptr});
}

// --- Order of the views -------------------------------------------------------------------------------------------

constexpr uint32_t kUnseen = 0xFFFFFFFF; // sorts behind all others
// Larger z first: a number that sorts upwards.
uint32_t keyOf(float z) {
  const auto bits = std::bit_cast<uint32_t>(z);
  return ~(bits & 0x80000000u ? ~bits : bits | 0x80000000u);
}

// For a list that was sorted a frame ago: most of it still is. False when too much has to move.
bool sortAgain(std::vector<uint64_t>& list) {
  std::size_t moves = 4 * list.size();
  for (std::size_t i = 1; i < list.size(); ++i) {
    const uint64_t item = list[i];
    std::size_t at = i;
    for (; at > 0 && list[at - 1] > item; --at) {
      if (moves-- == 0) return list[at] = item, false;
      list[at] = list[at - 1];
    }
    list[at] = item;
  }
  return true;
}

// --- One drawable -------------------------------------------------------------------------------------------------

void checkPlace(const Place& place, Node node) {
  const float sum = place.origin.x + place.origin.y + place.x.x + place.x.y + place.y.x + place.y.y;
  if (!std::isfinite(sum)) log(Log::Error, "not drawn, since it is nowhere: " + node.path());
}

void draw(Renderer& all, uint32_t entry, Drawable& drawable, const NodeData& data) {
  Brush& brush = all.brush;
  if (!(data.shownOpacity > 0)) return;
  const auto begin = static_cast<uint32_t>(brush.count);
  brush.place = &data.at;
  brush.hasRect = data.is(NodeData::HasRect);
  brush.size = data.size;
  brush.pivot = data.pivot;
  brush.opacity = std::min(1.0f, data.shownOpacity);

  const Rect reach = drawable.reach();
  if (reach.max.x > reach.min.x) {
    const vec2 middle = reach.centre(), half = reach.size() * 0.5f;
    const vec2 centre = vec2(data.at.origin) + vec2(data.at.x) * middle.x + vec2(data.at.y) * middle.y;
    const vec2 far = glm::abs(vec2(data.at.x)) * half.x + glm::abs(vec2(data.at.y)) * half.y;
    const vec2 away = glm::abs(centre - brush.sight.centre) - far;
    if (!(away.x < brush.sight.half.x && away.y < brush.sight.half.y)) return checkPlace(data.at, drawable.node);
    const vec2 low = brush.sight.toScreen(centre - far), high = brush.sight.toScreen(centre + far);
    const ClipBox& clip = brush.clip;
    if (high.x <= clip.left || low.x >= clip.right || high.y <= clip.bottom || low.y >= clip.top) return;
  }
  drawable.draw(brush);
  if (brush.count > begin) all.shown[all.shownCount++] = {entry, begin};
}

void makeReady(Ready& ready, const Sprite::Record& record, const NodeData& data, Node node) {
  const vec2 x(data.at.x), y(data.at.y);
  Instance& quad = ready.quad = record.instance;
  quad.right = x * record.size.x;
  quad.up = y * record.size.y;
  quad.origin = vec2(data.at.origin) + x * record.min.x + y * record.min.y;
  quad.alpha = toByte(data.shownOpacity * record.alpha);
  ready.centre = quad.origin + (quad.right + quad.up) * 0.5f;
  ready.far = (glm::abs(quad.right) + glm::abs(quad.up)) * 0.5f;
  if (quad.alpha == 0) ready.far = vec2(-INFINITY);
  checkPlace(data.at, node);
}

// Brings the records of a view up to date. This goes through the memory from front to back; the sorted views, which lie
// all over it, then need nothing but their records.
void prepare(Renderer& all, const View& view) {
  constexpr uint32_t kChanged = NodeData::Moved | NodeData::Resized | NodeData::Placed;
  const double time = all.brush.time;
  for (uint32_t i = view.first; i < view.first + view.count; ++i) {
    const Entry& entry = all.entries[i];
    NodeData& node = tree[entry.node.index];
    if ((time < all.until[i] && !(node.flags & kChanged)) || !entry.sprite) continue;
    const Sprite::Record* record = entry.sprite->record(time);
    all.until[i] = record ? record->until : -1;
    if (record) makeReady(all.ready[i], *record, tree.placed(entry.node.index), entry.node);
    node.flags &= ~NodeData::Placed;
    entry.sprite->look.watched.by(node.flags, NodeData::Placed);
  }
}

// Copies what is ready, in the order of the views. Kept apart from everything that the compiler would have to look at
// again after each record.
void drawSorted(Renderer& all) {
  Brush& brush = all.brush;
  const vec2 centre = brush.sight.centre, half = brush.sight.half;
  const View* const views = all.views.data();
  const Ready* const readies = all.ready.data();
  const double* const untils = all.until.data();
  brush.makeRoom(all.entries.size());
  Instance* out = brush.instances.get() + brush.count;
  Renderer::Shown* shown = all.shown.data() + all.shownCount;
  auto count = static_cast<uint32_t>(brush.count);
  for (const uint64_t item : all.order) {
    if (item >> 32 == kUnseen) break;
    const View view = views[static_cast<uint32_t>(item)];
    for (uint32_t i = view.first; i < view.first + view.count; ++i) {
      const Ready& ready = readies[i];
      if (untils[i] < 0) {
        brush.count = count;
        all.shownCount = static_cast<std::size_t>(shown - all.shown.data());
        const Entry& entry = all.entries[i];
        draw(all, i, *entry.drawable, tree.placed(entry.node.index));
        count = static_cast<uint32_t>(brush.count);
        brush.makeRoom(all.entries.size());
        out = brush.instances.get() + count;
        shown = all.shown.data() + all.shownCount;
        continue;
      }
      if (!(std::abs(ready.centre.x - centre.x) < ready.far.x + half.x &&
            std::abs(ready.centre.y - centre.y) < ready.far.y + half.y))
        continue;
      *shown++ = {i, count++};
      *out++ = ready.quad;
    }
  }
  brush.count = count;
  all.shownCount = static_cast<std::size_t>(shown - all.shown.data());
}

ClipBox clipped(const ClipBox& outer, const NodeData& data, const Sight& sight) {
  const vec2 low = -data.pivot * data.size, high = (vec2(1) - data.pivot) * data.size;
  const vec2 a = sight.toScreen(data.at.point(vec3(low, 0))), b = sight.toScreen(data.at.point(vec3(high, 0)));
  const auto pixel = [](float x) {
    return static_cast<int16_t>(std::clamp(toInt(std::floor(x + 0.5f)), -32768, 32767));
  };
  return {std::max(outer.left, pixel(std::min(a.x, b.x))), std::max(outer.bottom, pixel(std::min(a.y, b.y))),
          std::min(outer.right, pixel(std::max(a.x, b.x))), std::min(outer.top, pixel(std::max(a.y, b.y)))};
}

bool coversScreen(const NodeData& data, const Sight& sight) {
  const ClipBox box = clipped({}, data, sight);
  return data.shownOpacity >= 1 && box.left <= 0 && box.bottom <= 0 &&
         static_cast<float>(box.right) >= sight.screen.x && static_cast<float>(box.top) >= sight.screen.y;
}

void drawWorld(Renderer& all) {
  const Ref<Camera> camera = Camera::current();
  if (!camera) return;
  if (!tree.viewsChanged.empty() || all.pagesChanged != pagesChanged) listChanges(all);
  const float eye = camera->node.worldPosition().z;
  all.keys.resize(all.views.size());
  for (std::size_t i = 0; i < all.views.size(); ++i) {
    const View& view = all.views[i];
    all.keys[i] = kUnseen;
    if (view.count == 0) continue;
    const float z = tree.placed(view.top).at.origin.z;
    const bool seen = z - eye >= kNear && z - eye <= kFar;
    if (!seen) continue;
    all.keys[i] = keyOf(z + view.depth);
    prepare(all, view);
  }
  for (uint64_t& item : all.order) item = uint64_t{all.keys[static_cast<uint32_t>(item)]} << 32 | (item & 0xFFFFFFFF);
  if (!sortAgain(all.order)) std::sort(all.order.begin(), all.order.end());
  drawSorted(all);
}

// Where to begin: an opaque window that covers the screen hides what lies below it.
std::size_t firstUiEntry(const Renderer& all, const Sight& sight, bool& worldHidden) {
  worldHidden = false;
  int clips = 0;
  for (std::size_t i = all.uiEntries.size(); i-- > 0;) {
    const UiEntry& entry = all.uiEntries[i];
    clips += (entry.kind == UiEntry::EndClip) - (entry.kind == UiEntry::Clip);
    if (entry.kind != UiEntry::Opaque || clips != 0 || !coversScreen(tree.placed(entry.node.index), sight)) continue;
    worldHidden = true;
    return i;
  }
  return 0;
}

void drawUi(Renderer& all, std::size_t from) {
  all.clips.clear();
  for (std::size_t i = from; i < all.uiEntries.size(); ++i) {
    const UiEntry& entry = all.uiEntries[i];
    if (entry.kind == UiEntry::Clip) {
      all.clips.push_back(all.brush.clip);
      all.brush.clip = clipped(all.brush.clip, tree.placed(entry.node.index), all.brush.sight);
    } else if (entry.kind == UiEntry::EndClip) {
      all.brush.clip = all.clips.back();
      all.clips.pop_back();
    } else if (entry.kind == UiEntry::Draw && !all.brush.clip.empty()) {
      draw(all, static_cast<uint32_t>(i), *entry.drawable, tree.placed(entry.node.index));
    }
  }
}

void hand(Renderer& all, std::size_t from, std::size_t to, const Sight& sight, const LightSet& lights) {
  if (from == to) return;
  ++all.counters.draws;
  Gpu::draw({all.brush.instances.get() + from, to - from}, sight, lights);
}

[[maybe_unused]] const int drawing = Loop::on(Step::Draw, [](float) { drawFrame(); });

} // namespace

void Brush::makeRoom(std::size_t more) {
  if (count + more <= room) return;
  room = std::max<std::size_t>(4096, 2 * (count + more));
  auto larger = std::make_unique_for_overwrite<Instance[]>(room);
  std::copy_n(instances.get(), count, larger.get());
  instances = std::move(larger);
}

void drawFrame() {
  Renderer& all = renderer();
  if (!all.drawing) return;
  if (Gpu::lost()) {
    if (const std::string problem = Gpu::start(); !problem.empty()) log(Log::Error, problem);
  }
  if (std::exchange(all.starts, Gpu::starts()) != Gpu::starts()) {
    PicturePages::lost();
    Glyphs::lost();
  }
  PicturePages::nextFrame();
  Glyphs::nextFrame();

  const Facts& facts = device().facts;
  const float height =
      static_cast<float>(all.renderHeight > 0 ? std::min(all.renderHeight, facts.height) : facts.height);
  const vec2 pixels(std::round(static_cast<float>(facts.width) * height / static_cast<float>(facts.height)), height);
  Brush& brush = all.brush;
  all.counters = {};
  all.shownCount = 0;
  brush.count = 0;
  brush.clip = {};
  brush.time = Loop::time();

  all.uiSight = uiSight();
  all.uiSight.screen = pixels;
  if (all.uiChanges != tree.uiChanges) {
    all.uiEntries.clear();
    listUi(all, ui.index);
    all.makeRoom();
    all.uiChanges = tree.uiChanges;
  }
  bool worldHidden = false;
  const std::size_t firstUi = firstUiEntry(all, all.uiSight, worldHidden);

  if (const Ref<Camera> camera = Camera::current(); camera && !worldHidden) {
    all.worldSight = sightOf(*camera);
    all.worldSight.screen = pixels;
    brush.sight = all.worldSight;
    brush.step = Loop::frameTime();
    PicturePages::inWorld = true;
    drawWorld(all);
    PicturePages::inWorld = false;
  }
  all.worldInstances = brush.count;
  all.shownInWorld = all.shownCount;
  brush.sight = all.uiSight;
  brush.step = Loop::realFrameTime(); // windows live on while the game stands still
  drawUi(all, firstUi);

  PicturePages::load();
  Glyphs::load();
  if (!all.handing) return;
  Gpu::begin(toInt(pixels.x), toInt(pixels.y), all.background);
  collectLights(all.lights);
  hand(all, 0, all.worldInstances, all.worldSight, all.lights);
  hand(all, all.worldInstances, brush.count, all.uiSight, all.noLights);
  all.counters.instances = static_cast<int>(brush.count);
  all.counters.drawables = static_cast<int>(all.shownCount);
  if (device().backEnd == BackEnd::Window) {
    Gpu::end(facts.width, facts.height);
    device().present();
  }
}

const DrawCounters& drawCounters() { return renderer().counters; }

std::vector<Seen> seen() {
  Renderer& all = renderer();
  std::vector<Seen> list;
  for (std::size_t k = 0; k < all.shownCount; ++k) {
    const bool inWorld = k < all.shownInWorld;
    const uint32_t entry = all.shown[k].entry;
    const Node node = inWorld ? all.entries[entry].node : all.uiEntries[entry].node;
    if (!node) continue;
    Seen one{node, {}, {}, {vec2(INFINITY), vec2(-INFINITY)}};
    const Sight& sight = inWorld ? all.worldSight : all.uiSight;
    const std::size_t end = k + 1 < all.shownCount ? all.shown[k + 1].first : all.brush.count;
    for (std::size_t i = all.shown[k].first; i < end; ++i) {
      const Instance& piece = all.brush.instances[i];
      for (const vec2 corner :
           {piece.origin, piece.origin + piece.right, piece.origin + piece.up, piece.origin + piece.right + piece.up}) {
        one.rect.min = glm::min(one.rect.min, sight.toScreen(corner));
        one.rect.max = glm::max(one.rect.max, sight.toScreen(corner));
      }
    }
    if (const Ref<Sprite> sprite = node.get<Sprite>(); sprite && sprite->picture) one.picture = sprite->picture->name;
    if (const Ref<Image> image = node.get<Image>(); image && image->picture) one.picture = image->picture->name;
    if (const Ref<Label> label = node.get<Label>()) one.text = label->text();
    list.push_back(one);
  }
  return list;
}

bool savePicture(const std::string& file) {
  if (!Gpu::running()) return false;
  const vec2 pixels = renderer().uiSight.screen;
  const std::vector<uint8_t> read = Gpu::read(toInt(pixels.x), toInt(pixels.y));
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  image.width = static_cast<png_uint_32>(pixels.x);
  image.height = static_cast<png_uint_32>(pixels.y);
  image.format = PNG_FORMAT_RGBA;
  return png_image_write_to_file(&image, file.c_str(), 0, read.data(), 0, nullptr) != 0;
}

void setDrawing(bool on, bool handing) {
  renderer().drawing = on;
  renderer().handing = handing;
}
bool drawsFrame() { return renderer().drawing && renderer().handing; }
bool framesWait() { return renderer().waits.value_or(device().backEnd != BackEnd::Window); }
void setFramesWait(bool wait) { renderer().waits = wait; }
void setRenderHeight(int height) { renderer().renderHeight = height; }
void setBackground(vec4 color) { renderer().background = color; }

} // namespace engine
