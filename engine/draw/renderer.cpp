// Collects the visible drawables, sorts the views of the world by depth, and submits everything in two draw calls: one
// for the world, one for the windows.
#include "engine/draw/renderer.h"

#include "engine/base/log.h"
#include "engine/base/maths.h"
#include "engine/device/device.h"
#include "engine/draw/camera.h"
#include "engine/draw/draw_list.h"
#include "engine/draw/gpu.h"
#include "engine/draw/pages.h"
#include "engine/draw/sprite.h"
#include "engine/draw/view_rect.h"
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

constexpr float kNear = 0, kFar = 120; // visible range of z, measured from the camera

struct DrawEntry {
  Drawable* drawable;
  Sprite* sprite; // null for other drawables; most are sprites and have a faster path
  Node node;
};

// Cached quad of a sprite in world space. Valid until the sprite or its node changes.
struct alignas(64) WorldQuad {
  Instance quad;
  // Bounding box: its centre and half its size.
  vec2 centre, extent;
};

// A view is a top node of the world with its descendants, sorted by depth as a whole. Descendants with a depth of their
// own start another view. A view keeps its index as long as its top node lives, so that views of equal depth stay in
// the order of their creation.
struct View {
  uint32_t top = 0;
  uint32_t first = 0, count = 0, capacity = 0; // range in `entries`; `count` is 0 while the view is hidden
  float depth = 0;
  uint32_t next = 0; // next view of the same top node; 0: none
};

// What to do for the windows, in tree order: draw something, begin or end a clip rectangle, or note an opaque
// rectangle.
struct UiCommand {
  enum Kind : uint8_t { Draw, Clip, EndClip, Opaque } kind;
  Node node;
  Drawable* drawable;
};

struct Renderer {
  std::vector<DrawEntry> entries;
  std::vector<WorldQuad> quads;   // one per entry
  std::vector<double> validUntil; // one per entry: game time until which its quad is valid; -1: no quad
  std::vector<View> views{1};     // index 0 means no view
  struct ViewsOf {
    uint32_t generation = 0, first = 0;
  };
  std::vector<ViewsOf> viewsOf;   // by the index of the top node
  std::vector<DrawEntry> pending; // entries of the view that is being listed
  std::vector<UiCommand> uiCommands;
  uint32_t uiChanges = 0, pageChanges = 0, contextCount = 0;

  std::vector<uint32_t> keys;  // sort key of each view
  std::vector<uint64_t> order; // upper half: sort key; lower half: index of the view
  std::vector<ClipBox> clips;
  DrawList drawList;
  LightSet lights, noLights;
  DrawCounters counters;
  vec4 background{0, 0, 0, 1};
  int renderHeight = 0;
  bool drawing = true, submitToGpu = true;
  std::optional<bool> waitsForLoading;
  struct DrawnRange {
    // Indices of the entry and of its first quad. Its quads end where those of the next entry begin.
    uint32_t entry, first;
  };
  std::vector<DrawnRange> drawn; // first the world, then the windows; large enough for all entries
  std::size_t drawnCount = 0, drawnInWorld = 0;
  void resizeDrawn() { drawn.resize(entries.size() + uiCommands.size()); }
  ViewRect worldViewRect, uiViewRect;
  std::size_t worldInstances = 0;
};
Renderer& renderer() {
  static auto& renderer = *new Renderer;
  return renderer;
}

Drawable* drawableOf(Component& component) { return component.enabled() ? detail::as<Drawable>(&component) : nullptr; }

// The views that a top node had when it was last listed. They are reused in the same order.
struct ViewCursor {
  uint32_t top;
  uint32_t next, last = 0; // indices of views; 0: none
};

// Stores the pending entries as a view. Reuses the next old view of the top node, and its range of entries if that is
// large enough.
void fillView(Renderer& renderer, float depth, ViewCursor& cursor) {
  if (renderer.pending.empty()) return;
  uint32_t index = cursor.next;
  if (index == 0) {
    index = static_cast<uint32_t>(renderer.views.size());
    renderer.views.push_back({.top = cursor.top});
    renderer.order.push_back(index);
    (cursor.last ? renderer.views[cursor.last].next : renderer.viewsOf[cursor.top].first) = index;
  }
  View& view = renderer.views[index];
  cursor.last = index;
  cursor.next = view.next;
  view.depth = depth;
  view.count = static_cast<uint32_t>(renderer.pending.size());
  if (view.count > view.capacity) {
    view.first = static_cast<uint32_t>(renderer.entries.size());
    view.capacity = view.count;
    renderer.entries.resize(renderer.entries.size() + view.count);
    renderer.quads.resize(renderer.entries.size());
    renderer.validUntil.resize(renderer.entries.size());
  }
  std::copy(renderer.pending.begin(), renderer.pending.end(), renderer.entries.begin() + view.first);
  std::fill_n(renderer.validUntil.begin() + view.first, view.count, -1);
}

// Lists a view. Descendants with a depth of their own become separate views, each with everything below it.
void listView(Renderer& all, uint32_t node, float depth, ViewCursor& cursor) {
  static std::vector<std::pair<uint32_t, float>> parts;
  const std::size_t firstPart = parts.size();
  const auto visit = [&](auto& self, uint32_t index) -> void {
    const NodeData& data = tree[index];
    for (Component* c = data.components; c; c = c->next())
      if (Drawable* drawable = drawableOf(*c))
        all.pending.push_back({drawable, detail::as<Sprite>(c), tree.handle(index)});
    for (uint32_t child = data.first; child; child = tree[child].next) {
      const NodeData& below = tree[child];
      if (!below.is(NodeData::Shown)) continue;
      if (below.is(NodeData::HasDepth)) parts.emplace_back(child, below.depth);
      else self(self, child);
    }
  };
  all.pending.clear();
  visit(visit, node);
  fillView(all, depth, cursor);
  for (std::size_t i = firstPart; i < parts.size(); ++i) listView(all, parts[i].first, parts[i].second, cursor);
  parts.resize(firstPart);
}

// Lists the views of a top node again. The node may be hidden or destroyed, or may have moved below another node.
void listTop(Renderer& all, uint32_t top) {
  const NodeData& data = tree[top];
  if (top >= all.viewsOf.size()) all.viewsOf.resize(top + top / 2 + 1);
  Renderer::ViewsOf& views = all.viewsOf[top];
  for (uint32_t i = views.first; i; i = all.views[i].next) all.views[i].count = 0;
  if (std::exchange(views.generation, data.generation) != data.generation)
    views.first = 0; // the index now belongs to another node
  ViewCursor cursor{top, views.first};
  if (data.parent == world.index && data.is(NodeData::Shown))
    listView(all, top, data.is(NodeData::HasDepth) ? data.depth : 0, cursor);
}

void listWorld(Renderer& all) {
  all.entries.clear();
  all.views.assign(1, {});
  all.viewsOf.clear();
  all.order.clear();
  for (uint32_t top = tree[world.index].first; top; top = tree[top].next) listTop(all, top);
}

// Lists only the changed views again, because views come and go all the time in a battle. Lists all of them once too
// many unused slots have piled up.
void listChanges(Renderer& all) {
  constexpr std::size_t kMaxUnused = 2000;
  std::size_t views = 0, entries = 0;
  for (const View& view : all.views) views += view.count > 0, entries += view.count;
  const bool full = tree.changedTopNodes.size() == Tree::kMaxChanged || all.pageChanges != pageChanges ||
                    all.views.size() > 2 * views + kMaxUnused || all.entries.size() > 2 * entries + kMaxUnused;
  if (full) listWorld(all);
  else
    for (const uint32_t top : tree.changedTopNodes) listTop(all, top);
  tree.changedTopNodes.clear();
  all.pageChanges = pageChanges;
  all.resizeDrawn();
}

void listUi(Renderer& all, uint32_t index) {
  const NodeData& data = tree[index];
  const Node node = tree.handle(index);
  if (!data.is(NodeData::Shown)) return;
  if (data.is(NodeData::Opaque)) all.uiCommands.push_back({UiCommand::Opaque, node, nullptr});
  for (Component* c = data.components; c; c = c->next())
    if (Drawable* drawable = drawableOf(*c)) all.uiCommands.push_back({UiCommand::Draw, node, drawable});
  if (data.is(NodeData::Clips)) all.uiCommands.push_back({UiCommand::Clip, node, nullptr});
  const std::vector<uint32_t> layers = tree.childrenByDepth(index);
  for (const uint32_t child : layers) listUi(all, child);
  for (uint32_t child = layers.empty() ? data.first : 0; child; child = tree[child].next) listUi(all, child);
  if (data.is(NodeData::Clips)) all.uiCommands.push_back({UiCommand::EndClip, node, nullptr});
}

// --- Order of the views -------------------------------------------------------------------------------------------

constexpr uint32_t kNotDrawn = 0xFFFFFFFF; // sorts after all others
// Converts z to an integer that sorts larger z first.
uint32_t depthKey(float z) {
  const auto bits = std::bit_cast<uint32_t>(z);
  return ~(bits & 0x80000000u ? ~bits : bits | 0x80000000u);
}

// Insertion sort, fast for a list that was sorted in the last frame. Returns false if too many items have to move.
bool sortNearlySorted(std::vector<uint64_t>& list) {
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

void reportInvalidTransform(const Transform& transform, Node node) {
  const float sum =
      transform.origin.x + transform.origin.y + transform.x.x + transform.x.y + transform.y.x + transform.y.y;
  if (!std::isfinite(sum)) log(Log::Error, "node is not drawn, its transform is not finite: " + node.path());
}

void draw(Renderer& all, uint32_t entry, Drawable& drawable, const NodeData& data) {
  DrawList& list = all.drawList;
  if (!(data.shownOpacity > 0)) return;
  const auto begin = static_cast<uint32_t>(list.count);
  list.transform = &data.transform;
  list.hasRect = data.is(NodeData::HasRect);
  list.size = data.size;
  list.pivot = data.pivot;
  list.opacity = std::min(1.0f, data.shownOpacity);

  const Rect bounds = drawable.bounds();
  if (bounds.max.x > bounds.min.x) {
    const vec2 middle = bounds.centre(), half = bounds.size() * 0.5f;
    const vec2 centre =
        vec2(data.transform.origin) + vec2(data.transform.x) * middle.x + vec2(data.transform.y) * middle.y;
    const vec2 extent = glm::abs(vec2(data.transform.x)) * half.x + glm::abs(vec2(data.transform.y)) * half.y;
    const vec2 away = glm::abs(centre - list.viewRect.centre) - extent;
    if (!(away.x < list.viewRect.half.x && away.y < list.viewRect.half.y))
      return reportInvalidTransform(data.transform, drawable.node);
    const vec2 low = list.viewRect.toScreen(centre - extent), high = list.viewRect.toScreen(centre + extent);
    const ClipBox& clip = list.clip;
    if (high.x <= clip.left || low.x >= clip.right || high.y <= clip.bottom || low.y >= clip.top) return;
  }
  drawable.draw(list);
  if (list.count > begin) all.drawn[all.drawnCount++] = {entry, begin};
}

void updateQuad(WorldQuad& worldQuad, const Sprite::Record& record, const NodeData& data, Node node) {
  const vec2 x(data.transform.x), y(data.transform.y);
  Instance& quad = worldQuad.quad = record.instance;
  quad.right = x * record.size.x;
  quad.up = y * record.size.y;
  quad.origin = vec2(data.transform.origin) + x * record.min.x + y * record.min.y;
  quad.alpha = toByte(data.shownOpacity * record.alpha);
  worldQuad.centre = quad.origin + (quad.right + quad.up) * 0.5f;
  worldQuad.extent = (glm::abs(quad.right) + glm::abs(quad.up)) * 0.5f;
  if (quad.alpha == 0) worldQuad.extent = vec2(-INFINITY);
  reportInvalidTransform(data.transform, node);
}

// Updates the cached quads of a view. This pass reads memory in order; drawViews() then jumps between the views and
// reads only the quads.
void updateQuads(Renderer& all, const View& view) {
  constexpr uint32_t kChanged = NodeData::TransformDirty | NodeData::SizeDirty | NodeData::DrawDirty;
  const double time = all.drawList.time;
  for (uint32_t i = view.first; i < view.first + view.count; ++i) {
    const DrawEntry& entry = all.entries[i];
    NodeData& node = tree[entry.node.index];
    if ((time < all.validUntil[i] && !(node.flags & kChanged)) || !entry.sprite) continue;
    const Sprite::Record* record = entry.sprite->record(time);
    all.validUntil[i] = record ? record->validUntil : -1;
    if (record) updateQuad(all.quads[i], *record, tree.upToDate(entry.node.index), entry.node);
    node.flags &= ~NodeData::DrawDirty;
    entry.sprite->material.dirtyFlag.bind(node.flags, NodeData::DrawDirty);
  }
}

// Copies the cached quads, view by view in drawing order. Keeps its state in local variables, so that the compiler
// doesn't reload it after each write.
void drawViews(Renderer& all) {
  DrawList& list = all.drawList;
  const vec2 centre = list.viewRect.centre, half = list.viewRect.half;
  const View* const views = all.views.data();
  const WorldQuad* const quads = all.quads.data();
  const double* const validUntil = all.validUntil.data();
  list.reserve(all.entries.size());
  Instance* out = list.instances.get() + list.count;
  Renderer::DrawnRange* drawn = all.drawn.data() + all.drawnCount;
  auto count = static_cast<uint32_t>(list.count);
  for (const uint64_t item : all.order) {
    if (item >> 32 == kNotDrawn) break;
    const View view = views[static_cast<uint32_t>(item)];
    for (uint32_t i = view.first; i < view.first + view.count; ++i) {
      const WorldQuad& worldQuad = quads[i];
      if (validUntil[i] < 0) {
        list.count = count;
        all.drawnCount = static_cast<std::size_t>(drawn - all.drawn.data());
        const DrawEntry& entry = all.entries[i];
        draw(all, i, *entry.drawable, tree.upToDate(entry.node.index));
        count = static_cast<uint32_t>(list.count);
        list.reserve(all.entries.size());
        out = list.instances.get() + count;
        drawn = all.drawn.data() + all.drawnCount;
        continue;
      }
      if (!(std::abs(worldQuad.centre.x - centre.x) < worldQuad.extent.x + half.x &&
            std::abs(worldQuad.centre.y - centre.y) < worldQuad.extent.y + half.y))
        continue;
      *drawn++ = {i, count++};
      *out++ = worldQuad.quad;
    }
  }
  list.count = count;
  all.drawnCount = static_cast<std::size_t>(drawn - all.drawn.data());
}

ClipBox intersectClip(const ClipBox& outer, const NodeData& data, const ViewRect& viewRect) {
  const vec2 low = -data.pivot * data.size, high = (vec2(1) - data.pivot) * data.size;
  const vec2 a = viewRect.toScreen(data.transform.point(vec3(low, 0))),
             b = viewRect.toScreen(data.transform.point(vec3(high, 0)));
  const auto pixel = [](float x) {
    return static_cast<int16_t>(std::clamp(toInt(std::floor(x + 0.5f)), -32768, 32767));
  };
  return {std::max(outer.left, pixel(std::min(a.x, b.x))), std::max(outer.bottom, pixel(std::min(a.y, b.y))),
          std::min(outer.right, pixel(std::max(a.x, b.x))), std::min(outer.top, pixel(std::max(a.y, b.y)))};
}

bool coversScreen(const NodeData& data, const ViewRect& viewRect) {
  const ClipBox box = intersectClip({}, data, viewRect);
  return data.shownOpacity >= 1 && box.left <= 0 && box.bottom <= 0 &&
         static_cast<float>(box.right) >= viewRect.screen.x && static_cast<float>(box.top) >= viewRect.screen.y;
}

void drawWorld(Renderer& all) {
  const Ref<Camera> camera = Camera::current();
  if (!camera) return;
  if (!tree.changedTopNodes.empty() || all.pageChanges != pageChanges) listChanges(all);
  const float eye = camera->node.worldPosition().z;
  all.keys.resize(all.views.size());
  for (std::size_t i = 0; i < all.views.size(); ++i) {
    const View& view = all.views[i];
    all.keys[i] = kNotDrawn;
    if (view.count == 0) continue;
    const float z = tree.upToDate(view.top).transform.origin.z;
    const bool seen = z - eye >= kNear && z - eye <= kFar;
    if (!seen) continue;
    all.keys[i] = depthKey(z + view.depth);
    updateQuads(all, view);
  }
  for (uint64_t& item : all.order) item = uint64_t{all.keys[static_cast<uint32_t>(item)]} << 32 | (item & 0xFFFFFFFF);
  if (!sortNearlySorted(all.order)) std::sort(all.order.begin(), all.order.end());
  drawViews(all);
}

// Returns the first UI entry that is visible: an opaque window that covers the screen hides everything below it,
// including the world.
std::size_t firstVisibleUiCommand(const Renderer& all, const ViewRect& viewRect, bool& worldHidden) {
  worldHidden = false;
  int clips = 0;
  for (std::size_t i = all.uiCommands.size(); i-- > 0;) {
    const UiCommand& entry = all.uiCommands[i];
    clips += (entry.kind == UiCommand::EndClip) - (entry.kind == UiCommand::Clip);
    if (entry.kind != UiCommand::Opaque || clips != 0 || !coversScreen(tree.upToDate(entry.node.index), viewRect))
      continue;
    worldHidden = true;
    return i;
  }
  return 0;
}

void drawUi(Renderer& all, std::size_t from) {
  all.clips.clear();
  for (std::size_t i = from; i < all.uiCommands.size(); ++i) {
    const UiCommand& entry = all.uiCommands[i];
    if (entry.kind == UiCommand::Clip) {
      all.clips.push_back(all.drawList.clip);
      all.drawList.clip = intersectClip(all.drawList.clip, tree.upToDate(entry.node.index), all.drawList.viewRect);
    } else if (entry.kind == UiCommand::EndClip) {
      all.drawList.clip = all.clips.back();
      all.clips.pop_back();
    } else if (entry.kind == UiCommand::Draw && !all.drawList.clip.empty()) {
      draw(all, static_cast<uint32_t>(i), *entry.drawable, tree.upToDate(entry.node.index));
    }
  }
}

void submit(Renderer& all, std::size_t from, std::size_t to, const ViewRect& viewRect, const LightSet& lights) {
  if (from == to) return;
  ++all.counters.drawCalls;
  Gpu::draw({all.drawList.instances.get() + from, to - from}, viewRect, lights);
}

[[maybe_unused]] const int drawing = Loop::on(Step::Draw, [](float) { drawFrame(); });

} // namespace

void DrawList::reserve(std::size_t more) {
  if (count + more <= capacity) return;
  capacity = std::max<std::size_t>(4096, 2 * (count + more));
  auto larger = std::make_unique_for_overwrite<Instance[]>(capacity);
  std::copy_n(instances.get(), count, larger.get());
  instances = std::move(larger);
}

void drawFrame() {
  Renderer& all = renderer();
  if (!all.drawing) return;
  if (Gpu::contextLost()) {
    if (const std::string problem = Gpu::start(); !problem.empty()) log(Log::Error, problem);
  }
  if (std::exchange(all.contextCount, Gpu::contextCount()) != Gpu::contextCount()) {
    PicturePages::contextLost();
    Glyphs::contextLost();
  }
  PicturePages::nextFrame();
  Glyphs::nextFrame();

  const DeviceInfo& facts = device().info;
  const float height =
      static_cast<float>(all.renderHeight > 0 ? std::min(all.renderHeight, facts.height) : facts.height);
  const vec2 pixels(std::round(static_cast<float>(facts.width) * height / static_cast<float>(facts.height)), height);
  DrawList& list = all.drawList;
  all.counters = {};
  all.drawnCount = 0;
  list.count = 0;
  list.clip = {};
  list.time = Loop::time();

  all.uiViewRect = uiViewRect();
  all.uiViewRect.screen = pixels;
  if (all.uiChanges != tree.uiChanges) {
    all.uiCommands.clear();
    listUi(all, ui.index);
    all.resizeDrawn();
    all.uiChanges = tree.uiChanges;
  }
  bool worldHidden = false;
  const std::size_t firstUi = firstVisibleUiCommand(all, all.uiViewRect, worldHidden);

  if (const Ref<Camera> camera = Camera::current(); camera && !worldHidden) {
    all.worldViewRect = viewRectOf(*camera);
    all.worldViewRect.screen = pixels;
    list.viewRect = all.worldViewRect;
    list.step = Loop::frameTime();
    PicturePages::drawingWorld = true;
    drawWorld(all);
    PicturePages::drawingWorld = false;
  }
  all.worldInstances = list.count;
  all.drawnInWorld = all.drawnCount;
  list.viewRect = all.uiViewRect;
  list.step = Loop::realFrameTime(); // windows stay animated while the game is paused
  drawUi(all, firstUi);

  PicturePages::load();
  Glyphs::upload();
  if (!all.submitToGpu) return;
  Gpu::begin(toInt(pixels.x), toInt(pixels.y), all.background);
  collectLights(all.lights);
  submit(all, 0, all.worldInstances, all.worldViewRect, all.lights);
  submit(all, all.worldInstances, list.count, all.uiViewRect, all.noLights);
  all.counters.instances = static_cast<int>(list.count);
  all.counters.drawables = static_cast<int>(all.drawnCount);
  if (device().backEnd == BackEnd::Window) {
    Gpu::end(facts.width, facts.height);
    device().present();
  }
}

const DrawCounters& drawCounters() { return renderer().counters; }

std::vector<DrawnItem> drawnItems() {
  Renderer& all = renderer();
  std::vector<DrawnItem> list;
  for (std::size_t k = 0; k < all.drawnCount; ++k) {
    const bool inWorld = k < all.drawnInWorld;
    const uint32_t entry = all.drawn[k].entry;
    const Node node = inWorld ? all.entries[entry].node : all.uiCommands[entry].node;
    if (!node) continue;
    DrawnItem one{node, {}, {}, {vec2(INFINITY), vec2(-INFINITY)}};
    const ViewRect& viewRect = inWorld ? all.worldViewRect : all.uiViewRect;
    const std::size_t end = k + 1 < all.drawnCount ? all.drawn[k + 1].first : all.drawList.count;
    for (std::size_t i = all.drawn[k].first; i < end; ++i) {
      const Instance& piece = all.drawList.instances[i];
      for (const vec2 corner :
           {piece.origin, piece.origin + piece.right, piece.origin + piece.up, piece.origin + piece.right + piece.up}) {
        one.rect.min = glm::min(one.rect.min, viewRect.toScreen(corner));
        one.rect.max = glm::max(one.rect.max, viewRect.toScreen(corner));
      }
    }
    if (const Ref<Sprite> sprite = node.get<Sprite>(); sprite && sprite->picture) one.picture = sprite->picture->name;
    if (const Ref<Image> image = node.get<Image>(); image && image->picture) one.picture = image->picture->name;
    if (const Ref<Label> label = node.get<Label>()) one.text = label->text();
    list.push_back(one);
  }
  return list;
}

bool saveScreenshot(const std::string& file) {
  if (!Gpu::running()) return false;
  const vec2 pixels = renderer().uiViewRect.screen;
  const std::vector<uint8_t> read = Gpu::readPixels(toInt(pixels.x), toInt(pixels.y));
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  image.width = static_cast<png_uint_32>(pixels.x);
  image.height = static_cast<png_uint_32>(pixels.y);
  image.format = PNG_FORMAT_RGBA;
  return png_image_write_to_file(&image, file.c_str(), 0, read.data(), 0, nullptr) != 0;
}

void setDrawing(bool on, bool submitToGpu) {
  renderer().drawing = on;
  renderer().submitToGpu = submitToGpu;
}
bool drawsFrame() { return renderer().drawing && renderer().submitToGpu; }
bool waitsForLoading() { return renderer().waitsForLoading.value_or(device().backEnd != BackEnd::Window); }
void setWaitsForLoading(bool wait) { renderer().waitsForLoading = wait; }
void setRenderHeight(int height) { renderer().renderHeight = height; }
void setBackground(vec4 color) { renderer().background = color; }

} // namespace engine
