// Collects the visible drawables, sorts those of the world by depth, and submits everything in two draw calls: one for
// the world, one for the UI.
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

constexpr float kNear = 0, kFar = 120; // range of z in which nodes are visible, measured from the camera

struct DrawEntry {
  Drawable* drawable;
  Sprite* sprite; // null for other drawables; most drawables are sprites, which have a faster path
  Node node;
};

// Cached quad of a sprite in world space. Valid until the sprite or its node changes.
struct alignas(64) WorldQuad {
  Instance quad;
  // Bounding box: its centre and half its size.
  vec2 centre, extent;
};

// Drawables of the world that are sorted by depth as one unit: those on a top node (a child of `world`) and on its
// descendants. A descendant with a depth of its own starts another group. A group keeps its index as long as its top
// node exists, so that groups of equal depth stay in the order of their creation.
struct SortGroup {
  uint32_t topNode = 0;
  uint32_t firstEntry = 0, count = 0, capacity = 0; // range in `entries`; `count` is 0 while the group is hidden
  float depth = 0;
  uint32_t next = 0; // next group of the same top node; 0: none
};

// One step of drawing the UI, in tree order: draws something, begins or ends a clip rectangle, or marks an opaque
// rectangle.
struct UiCommand {
  enum Kind : uint8_t { Draw, Clip, EndClip, Opaque } kind;
  Node node;
  Drawable* drawable;
};

struct Renderer {
  std::vector<DrawEntry> entries;
  std::vector<WorldQuad> quads;     // one per entry
  std::vector<double> validUntil;   // one per entry: game time until which its quad is valid; -1: no quad
  std::vector<SortGroup> groups{1}; // index 0 means no group
  struct NodeGroups {
    uint32_t generation = 0, firstGroup = 0;
  };
  std::vector<NodeGroups> groupsOfNode; // indexed by the node index of a top node (a child of `world`)
  std::vector<DrawEntry> pending;       // entries of the group that is being collected
  std::vector<UiCommand> uiCommands;
  // Last seen values of the counters for changes of the UI, the atlas pages and the graphics context.
  uint32_t seenUiChanges = 0, seenPageChanges = 0, seenContextGeneration = 0;

  std::vector<uint32_t> keys;  // sort key of each group
  std::vector<uint64_t> order; // upper half: sort key; lower half: index of the group
  std::vector<ClipBox> clipStack;
  DrawList drawList;
  LightSet lights, noLights;
  DrawCounters counters;
  vec4 background{0, 0, 0, 1};
  int renderHeight = 0;
  bool drawing = true, submitToGpu = true;
  std::optional<bool> waitsForLoading;
  float keepFrameSeconds = 0; // remaining time limit of keepFrameWhileLoading; 0: frames are drawn
  struct DrawnRange {
    // Index of the drawable's entry, and of its first quad. Its quads end where those of the next drawable begin.
    uint32_t entry, firstQuad;
  };
  std::vector<DrawnRange> drawn; // visible drawables, first of the world, then of the UI; has space for all entries
  std::size_t drawnCount = 0, drawnWorldCount = 0;
  void resizeDrawn() { drawn.resize(entries.size() + uiCommands.size()); }
  ViewRect worldViewRect, uiViewRect;
  std::size_t worldInstanceCount = 0;
};
Renderer& theRenderer() {
  static auto& renderer = *new Renderer;
  return renderer;
}

Drawable* drawableOf(Component& component) { return component.enabled() ? detail::as<Drawable>(&component) : nullptr; }

// Iterates over the groups that a top node had when it was last collected, so that they are reused in the same order.
struct GroupCursor {
  uint32_t topNode;
  uint32_t nextGroup, lastGroup = 0; // indices of groups; 0: none
};

// Stores the pending entries as a group of the top node. Reuses the group that the node had at this position in the
// last collection, if there is one. The group's range of entries is also reused if the new entries fit into it.
void storeGroup(Renderer& renderer, float depth, GroupCursor& cursor) {
  if (renderer.pending.empty()) return;
  uint32_t index = cursor.nextGroup;
  if (index == 0) {
    index = static_cast<uint32_t>(renderer.groups.size());
    renderer.groups.push_back({.topNode = cursor.topNode});
    renderer.order.push_back(index);
    (cursor.lastGroup ? renderer.groups[cursor.lastGroup].next : renderer.groupsOfNode[cursor.topNode].firstGroup) =
        index;
  }
  SortGroup& group = renderer.groups[index];
  cursor.lastGroup = index;
  cursor.nextGroup = group.next;
  group.depth = depth;
  group.count = static_cast<uint32_t>(renderer.pending.size());
  if (group.count > group.capacity) {
    group.firstEntry = static_cast<uint32_t>(renderer.entries.size());
    group.capacity = group.count;
    renderer.entries.resize(renderer.entries.size() + group.count);
    renderer.quads.resize(renderer.entries.size());
    renderer.validUntil.resize(renderer.entries.size());
  }
  std::copy(renderer.pending.begin(), renderer.pending.end(), renderer.entries.begin() + group.firstEntry);
  std::fill_n(renderer.validUntil.begin() + group.firstEntry, group.count, -1);
}

// Collects the drawables of a group. Descendants with a depth of their own become separate groups, each with all nodes
// below them.
void collectGroup(Renderer& renderer, uint32_t node, float depth, GroupCursor& cursor) {
  static std::vector<std::pair<uint32_t, float>> separateNodes;
  const std::size_t firstSeparate = separateNodes.size();
  const auto visit = [&](auto& self, uint32_t index) -> void {
    const NodeData& data = tree[index];
    for (Component* c = data.components; c; c = c->next())
      if (Drawable* drawable = drawableOf(*c))
        renderer.pending.push_back({drawable, detail::as<Sprite>(c), tree.handle(index)});
    for (uint32_t child = data.first; child; child = tree[child].next) {
      const NodeData& childData = tree[child];
      if (!childData.is(NodeData::Shown)) continue;
      if (childData.is(NodeData::HasDepth)) separateNodes.emplace_back(child, childData.depth);
      else self(self, child);
    }
  };
  renderer.pending.clear();
  visit(visit, node);
  storeGroup(renderer, depth, cursor);
  for (std::size_t i = firstSeparate; i < separateNodes.size(); ++i)
    collectGroup(renderer, separateNodes[i].first, separateNodes[i].second, cursor);
  separateNodes.resize(firstSeparate);
}

// Collects the groups of a top node again. The node may be hidden or destroyed, or may no longer be a top node.
void collectTopNode(Renderer& renderer, uint32_t top) {
  const NodeData& data = tree[top];
  if (top >= renderer.groupsOfNode.size()) renderer.groupsOfNode.resize(top + top / 2 + 1);
  Renderer::NodeGroups& groups = renderer.groupsOfNode[top];
  for (uint32_t i = groups.firstGroup; i; i = renderer.groups[i].next) renderer.groups[i].count = 0;
  if (std::exchange(groups.generation, data.generation) != data.generation)
    groups.firstGroup = 0; // the index now belongs to another node
  GroupCursor cursor{top, groups.firstGroup};
  if (data.parent == world.index && data.is(NodeData::Shown))
    collectGroup(renderer, top, data.is(NodeData::HasDepth) ? data.depth : 0, cursor);
}

void collectWorld(Renderer& renderer) {
  renderer.entries.clear();
  renderer.groups.assign(1, {});
  renderer.groupsOfNode.clear();
  renderer.order.clear();
  for (uint32_t top = tree[world.index].first; top; top = tree[top].next) collectTopNode(renderer, top);
}

// Collects only the changed top nodes again, because nodes come and go all the time in a battle. Collects the whole
// world when too many unused groups or entries have piled up.
void collectChanges(Renderer& renderer) {
  constexpr std::size_t kMaxUnused = 2000;
  std::size_t usedGroups = 0, usedEntries = 0;
  for (const SortGroup& group : renderer.groups) usedGroups += group.count > 0, usedEntries += group.count;
  const bool collectAll = tree.changedTopNodes.size() == Tree::kMaxChanged || renderer.seenPageChanges != pageChanges ||
                          renderer.groups.size() > 2 * usedGroups + kMaxUnused ||
                          renderer.entries.size() > 2 * usedEntries + kMaxUnused;
  if (collectAll) collectWorld(renderer);
  else
    for (const uint32_t top : tree.changedTopNodes) collectTopNode(renderer, top);
  tree.changedTopNodes.clear();
  renderer.seenPageChanges = pageChanges;
  renderer.resizeDrawn();
}

void collectUi(Renderer& renderer, uint32_t index) {
  const NodeData& data = tree[index];
  const Node node = tree.handle(index);
  if (!data.is(NodeData::Shown)) return;
  if (data.is(NodeData::Opaque)) renderer.uiCommands.push_back({UiCommand::Opaque, node, nullptr});
  for (Component* c = data.components; c; c = c->next())
    if (Drawable* drawable = drawableOf(*c)) renderer.uiCommands.push_back({UiCommand::Draw, node, drawable});
  if (data.is(NodeData::Clips)) renderer.uiCommands.push_back({UiCommand::Clip, node, nullptr});
  const std::vector<uint32_t> layers = tree.childrenByDepth(index);
  for (const uint32_t child : layers) collectUi(renderer, child);
  for (uint32_t child = layers.empty() ? data.first : 0; child; child = tree[child].next) collectUi(renderer, child);
  if (data.is(NodeData::Clips)) renderer.uiCommands.push_back({UiCommand::EndClip, node, nullptr});
}

// --- Order of the groups ------------------------------------------------------------------------------------------

constexpr uint32_t kNotDrawn = 0xFFFFFFFF; // sort key of groups that are not drawn: comes after all others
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

void draw(Renderer& renderer, uint32_t entry, Drawable& drawable, const NodeData& data) {
  DrawList& list = renderer.drawList;
  if (!(data.shownOpacity > 0)) return;
  const auto firstQuad = static_cast<uint32_t>(list.count);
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
    const vec2 outside = glm::abs(centre - list.viewRect.centre) - extent;
    if (!(outside.x < list.viewRect.half.x && outside.y < list.viewRect.half.y))
      return reportInvalidTransform(data.transform, drawable.node);
    const vec2 low = list.viewRect.toScreen(centre - extent), high = list.viewRect.toScreen(centre + extent);
    const ClipBox& clip = list.clip;
    if (high.x <= clip.left || low.x >= clip.right || high.y <= clip.bottom || low.y >= clip.top) return;
  }
  drawable.draw(list);
  if (list.count > firstQuad) renderer.drawn[renderer.drawnCount++] = {entry, firstQuad};
}

void updateQuad(WorldQuad& worldQuad, const Sprite::CachedQuad& cached, const NodeData& data, Node node) {
  const vec2 x(data.transform.x), y(data.transform.y);
  Instance& quad = worldQuad.quad = cached.instance;
  quad.right = x * cached.size.x;
  quad.up = y * cached.size.y;
  quad.origin = vec2(data.transform.origin) + x * cached.min.x + y * cached.min.y;
  quad.alpha = toByte(data.shownOpacity * cached.alpha);
  worldQuad.centre = quad.origin + (quad.right + quad.up) * 0.5f;
  worldQuad.extent = (glm::abs(quad.right) + glm::abs(quad.up)) * 0.5f;
  if (quad.alpha == 0) worldQuad.extent = vec2(-INFINITY);
  reportInvalidTransform(data.transform, node);
}

// Updates the cached quads of a group. This pass reads memory in order; drawGroups() then jumps between the groups and
// reads only the quads.
void updateQuads(Renderer& renderer, const SortGroup& group) {
  constexpr uint32_t kChanged = NodeData::TransformDirty | NodeData::SizeDirty | NodeData::DrawDirty;
  const double time = renderer.drawList.time;
  for (uint32_t i = group.firstEntry; i < group.firstEntry + group.count; ++i) {
    const DrawEntry& entry = renderer.entries[i];
    NodeData& node = tree[entry.node.index];
    if ((time < renderer.validUntil[i] && !(node.flags & kChanged)) || !entry.sprite) continue;
    const Sprite::CachedQuad* cached = entry.sprite->cachedQuad(time);
    renderer.validUntil[i] = cached ? cached->validUntil : -1;
    if (cached) updateQuad(renderer.quads[i], *cached, tree.upToDate(entry.node.index), entry.node);
    node.flags &= ~NodeData::DrawDirty;
    entry.sprite->material.dirtyFlag.bind(node.flags, NodeData::DrawDirty);
  }
}

// Copies the cached quads, group by group in drawing order. Keeps its state in local variables, so that the compiler
// doesn't reload it after each write.
void drawGroups(Renderer& renderer) {
  DrawList& list = renderer.drawList;
  const vec2 centre = list.viewRect.centre, half = list.viewRect.half;
  const SortGroup* const groups = renderer.groups.data();
  const WorldQuad* const quads = renderer.quads.data();
  const double* const validUntil = renderer.validUntil.data();
  list.reserve(renderer.entries.size());
  Instance* out = list.instances.get() + list.count;
  Renderer::DrawnRange* drawn = renderer.drawn.data() + renderer.drawnCount;
  auto count = static_cast<uint32_t>(list.count);
  for (const uint64_t item : renderer.order) {
    if (item >> 32 == kNotDrawn) break;
    const SortGroup group = groups[static_cast<uint32_t>(item)];
    for (uint32_t i = group.firstEntry; i < group.firstEntry + group.count; ++i) {
      const WorldQuad& worldQuad = quads[i];
      if (validUntil[i] < 0) {
        list.count = count;
        renderer.drawnCount = static_cast<std::size_t>(drawn - renderer.drawn.data());
        const DrawEntry& entry = renderer.entries[i];
        draw(renderer, i, *entry.drawable, tree.upToDate(entry.node.index));
        count = static_cast<uint32_t>(list.count);
        list.reserve(renderer.entries.size());
        out = list.instances.get() + count;
        drawn = renderer.drawn.data() + renderer.drawnCount;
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
  renderer.drawnCount = static_cast<std::size_t>(drawn - renderer.drawn.data());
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

void drawWorld(Renderer& renderer) {
  const Ref<Camera> camera = Camera::current();
  if (!camera) return;
  if (!tree.changedTopNodes.empty() || renderer.seenPageChanges != pageChanges) collectChanges(renderer);
  const float cameraZ = camera->node.worldPosition().z;
  renderer.keys.resize(renderer.groups.size());
  for (std::size_t i = 0; i < renderer.groups.size(); ++i) {
    const SortGroup& group = renderer.groups[i];
    renderer.keys[i] = kNotDrawn;
    if (group.count == 0) continue;
    const float z = tree.upToDate(group.topNode).transform.origin.z;
    const bool inRange = z - cameraZ >= kNear && z - cameraZ <= kFar;
    if (!inRange) continue;
    renderer.keys[i] = depthKey(z + group.depth);
    updateQuads(renderer, group);
  }
  for (uint64_t& item : renderer.order)
    item = uint64_t{renderer.keys[static_cast<uint32_t>(item)]} << 32 | (item & 0xFFFFFFFF);
  if (!sortNearlySorted(renderer.order)) std::sort(renderer.order.begin(), renderer.order.end());
  drawGroups(renderer);
}

// Returns the index of the first UI command to run. An opaque window that covers the screen hides everything before it,
// including the world.
std::size_t firstVisibleUiCommand(const Renderer& renderer, const ViewRect& viewRect, bool& worldHidden) {
  worldHidden = false;
  int clips = 0;
  for (std::size_t i = renderer.uiCommands.size(); i-- > 0;) {
    const UiCommand& command = renderer.uiCommands[i];
    clips += (command.kind == UiCommand::EndClip) - (command.kind == UiCommand::Clip);
    if (command.kind != UiCommand::Opaque || clips != 0 || !coversScreen(tree.upToDate(command.node.index), viewRect))
      continue;
    worldHidden = true;
    return i;
  }
  return 0;
}

void drawUi(Renderer& renderer, std::size_t firstCommand) {
  renderer.clipStack.clear();
  for (std::size_t i = firstCommand; i < renderer.uiCommands.size(); ++i) {
    const UiCommand& command = renderer.uiCommands[i];
    if (command.kind == UiCommand::Clip) {
      renderer.clipStack.push_back(renderer.drawList.clip);
      renderer.drawList.clip =
          intersectClip(renderer.drawList.clip, tree.upToDate(command.node.index), renderer.drawList.viewRect);
    } else if (command.kind == UiCommand::EndClip) {
      renderer.drawList.clip = renderer.clipStack.back();
      renderer.clipStack.pop_back();
    } else if (command.kind == UiCommand::Draw && !renderer.drawList.clip.empty()) {
      draw(renderer, static_cast<uint32_t>(i), *command.drawable, tree.upToDate(command.node.index));
    }
  }
}

void submit(Renderer& renderer, std::size_t from, std::size_t to, const ViewRect& viewRect, const LightSet& lights) {
  if (from == to) return;
  ++renderer.counters.drawCalls;
  Gpu::draw({renderer.drawList.instances.get() + from, to - from}, viewRect, lights);
}

// Returns whether the UI shows something, and no picture is still being loaded.
bool uiLoaded(const Renderer& renderer) {
  const std::span shown(renderer.drawList.instances.get() + renderer.worldInstanceCount,
                        renderer.drawList.count - renderer.worldInstanceCount);
  return !shown.empty() && !PicturePages::loading() && std::ranges::none_of(shown, [](const Instance& instance) {
    return (instance.kind & 3) == Instance::Picture && instance.page == Instance::NotLoaded;
  });
}

[[maybe_unused]] const int drawHandler = Loop::on(Step::Draw, [](float) { drawFrame(); });

} // namespace

void DrawList::reserve(std::size_t more) {
  if (count + more <= capacity) return;
  capacity = std::max<std::size_t>(4096, 2 * (count + more));
  auto larger = std::make_unique_for_overwrite<Instance[]>(capacity);
  std::copy_n(instances.get(), count, larger.get());
  instances = std::move(larger);
}

void drawFrame() {
  Renderer& renderer = theRenderer();
  if (!renderer.drawing) return;
  if (Gpu::contextLost()) {
    if (const std::string problem = Gpu::start(); !problem.empty()) log(Log::Error, problem);
  }
  if (std::exchange(renderer.seenContextGeneration, Gpu::contextGeneration()) != Gpu::contextGeneration()) {
    PicturePages::contextLost();
    Glyphs::contextLost();
  }
  PicturePages::nextFrame();
  Glyphs::nextFrame();

  const DeviceInfo& info = device().info;
  const float height =
      static_cast<float>(renderer.renderHeight > 0 ? std::min(renderer.renderHeight, info.height) : info.height);
  const vec2 pixels(std::round(static_cast<float>(info.width) * height / static_cast<float>(info.height)), height);
  DrawList& list = renderer.drawList;
  renderer.counters = {};
  renderer.drawnCount = 0;
  list.count = 0;
  list.clip = {};
  list.time = Loop::time();

  renderer.uiViewRect = uiViewRect();
  renderer.uiViewRect.screen = pixels;
  if (renderer.seenUiChanges != tree.uiChanges) {
    renderer.uiCommands.clear();
    collectUi(renderer, ui.index);
    renderer.resizeDrawn();
    renderer.seenUiChanges = tree.uiChanges;
  }
  bool worldHidden = false;
  const std::size_t firstUiCommand = firstVisibleUiCommand(renderer, renderer.uiViewRect, worldHidden);

  if (const Ref<Camera> camera = Camera::current(); camera && !worldHidden) {
    renderer.worldViewRect = viewRectOf(*camera);
    renderer.worldViewRect.screen = pixels;
    list.viewRect = renderer.worldViewRect;
    list.frameTime = Loop::frameTime();
    PicturePages::drawingWorld = true;
    drawWorld(renderer);
    PicturePages::drawingWorld = false;
  }
  renderer.worldInstanceCount = list.count;
  renderer.drawnWorldCount = renderer.drawnCount;
  list.viewRect = renderer.uiViewRect;
  list.frameTime = Loop::realFrameTime(); // the UI stays animated while the game is paused
  drawUi(renderer, firstUiCommand);

  PicturePages::load();
  Glyphs::upload();
  if (renderer.keepFrameSeconds > 0)
    renderer.keepFrameSeconds = uiLoaded(renderer) ? 0 : renderer.keepFrameSeconds - Loop::realFrameTime();
  if (!renderer.submitToGpu || renderer.keepFrameSeconds > 0) return;
  Gpu::begin(toInt(pixels.x), toInt(pixels.y), renderer.background);
  collectLights(renderer.lights);
  submit(renderer, 0, renderer.worldInstanceCount, renderer.worldViewRect, renderer.lights);
  submit(renderer, renderer.worldInstanceCount, list.count, renderer.uiViewRect, renderer.noLights);
  renderer.counters.instances = static_cast<int>(list.count);
  renderer.counters.drawables = static_cast<int>(renderer.drawnCount);
  if (device().backEnd == BackEnd::Window) {
    Gpu::end(info.width, info.height);
    device().present();
  }
}

const DrawCounters& drawCounters() { return theRenderer().counters; }

std::vector<DrawnItem> drawnItems() {
  Renderer& renderer = theRenderer();
  std::vector<DrawnItem> list;
  for (std::size_t k = 0; k < renderer.drawnCount; ++k) {
    const bool inWorld = k < renderer.drawnWorldCount;
    const uint32_t entry = renderer.drawn[k].entry;
    const Node node = inWorld ? renderer.entries[entry].node : renderer.uiCommands[entry].node;
    if (!node) continue;
    DrawnItem item{node, {}, {}, {vec2(INFINITY), vec2(-INFINITY)}};
    const ViewRect& viewRect = inWorld ? renderer.worldViewRect : renderer.uiViewRect;
    const std::size_t end = k + 1 < renderer.drawnCount ? renderer.drawn[k + 1].firstQuad : renderer.drawList.count;
    for (std::size_t i = renderer.drawn[k].firstQuad; i < end; ++i) {
      const Instance& quad = renderer.drawList.instances[i];
      for (const vec2 corner :
           {quad.origin, quad.origin + quad.right, quad.origin + quad.up, quad.origin + quad.right + quad.up}) {
        item.rect.min = glm::min(item.rect.min, viewRect.toScreen(corner));
        item.rect.max = glm::max(item.rect.max, viewRect.toScreen(corner));
      }
    }
    if (const Ref<Sprite> sprite = node.get<Sprite>(); sprite && sprite->picture) item.picture = sprite->picture->name;
    if (const Ref<Image> image = node.get<Image>(); image && image->picture) item.picture = image->picture->name;
    if (const Ref<Label> label = node.get<Label>()) item.text = label->text();
    list.push_back(item);
  }
  return list;
}

bool saveScreenshot(const std::string& file) {
  if (!Gpu::running()) return false;
  const vec2 pixels = theRenderer().uiViewRect.screen;
  const std::vector<uint8_t> rgba = Gpu::readPixels(toInt(pixels.x), toInt(pixels.y));
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  image.width = static_cast<png_uint_32>(pixels.x);
  image.height = static_cast<png_uint_32>(pixels.y);
  image.format = PNG_FORMAT_RGBA;
  return png_image_write_to_file(&image, file.c_str(), 0, rgba.data(), 0, nullptr) != 0;
}

void setDrawing(bool on, bool submitToGpu) {
  theRenderer().drawing = on;
  theRenderer().submitToGpu = submitToGpu;
}
bool drawsFrame() { return theRenderer().drawing && theRenderer().submitToGpu; }
bool waitsForLoading() { return theRenderer().waitsForLoading.value_or(device().backEnd != BackEnd::Window); }
void setWaitsForLoading(bool wait) { theRenderer().waitsForLoading = wait; }
void keepFrameWhileLoading() {
  if (!keepsFrame()) theRenderer().keepFrameSeconds = 0.5f; // another window doesn't extend the time
}
bool keepsFrame() { return theRenderer().drawing && theRenderer().keepFrameSeconds > 0; }
void setRenderHeight(int height) { theRenderer().renderHeight = height; }
void setBackground(vec4 color) { theRenderer().background = color; }

} // namespace engine
