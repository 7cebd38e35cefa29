// What lies behind the node handles, for the engine's own folders: drawing, hit tests and layout walk it directly.
#pragma once

#include "engine/base/log.h"
#include "engine/scene/behaviour.h"

#include <memory>
#include <vector>

namespace engine {

struct NodeData {
  enum Flag : uint32_t {
    Active = 1 << 0,          // its own switch
    Shown = 1 << 1,           // stands below a root, and all above are active
    HasRect = 1 << 2,         // placed as a rectangle
    TransformDirty = 1 << 3,  // `at` and opacity below are old; then those of all nodes below are, too
    SizeDirty = 1 << 4,       // the same for `size`
    TakesInput = 1 << 5,      // of the group
    Interactive = 1 << 6,     // of the group
    BlocksInput = 1 << 7,     // stops pointers
    Clips = 1 << 8,           // what stands below is cut off at its rectangle
    Opaque = 1 << 9,          // nothing shines through its rectangle
    HasDepth = 1 << 10,       // starts a part of a view that sorts on its own
    Kept = 1 << 11,           // outlives its scene
    PendingDestroy = 1 << 12, // will be destroyed at the frame's end
    Pattern = 1 << 13,        // belongs to a template
    InUi = 1 << 14,           // stands below `ui`
    InWorld = 1 << 15,        // stands below `world`
    Free = 1 << 16,           // outside the flow of the container around it
    FitsWidth = 1 << 17,      // takes the width of its content
    FitsHeight = 1 << 18,     // takes the height of its content
    IsContainer = 1 << 19,    // a container that places its children
    LayoutQueued = 1 << 20,   // waits in the list for the next layout
    Recording = 1 << 21,      // makes the children and components that it is asked for
    DrawDirty = 1 << 22,      // its place, opacity or look are not yet those that were drawn last
  };

  uint32_t generation = 1;
  uint32_t flags = 0;
  uint32_t parent = 0, first = 0, last = 0, previous = 0, next = 0, count = 0;
  Component* components = nullptr;
  uint32_t name = 0;
  uint32_t scope = 0;
  uint32_t tweens = 0;                // the first of those that end with it
  uint32_t lastCopy = 0, copyRun = 0; // its copy in the cloning that ran last
  int layer = 0;

  vec3 position{0}, scale{1};
  quat rotation{1, 0, 0, 0};
  float opacity = 1;
  float depth = 0;
  vec2 anchorMin{0.5f}, anchorMax{0.5f}, pivot{0.5f}, anchoredPosition{0}, sizeDelta{0};
  Insets margin;     // kept free by the container around it, of the side that it shares with that
  vec2 sizeLimit{0}; // of the sides that follow the content

  // Worked out when somebody asks.
  vec2 size{0};
  float shownOpacity = 1;
  Transform transform;

  bool is(Flag flag) const { return flags & flag; }
  void set(uint32_t flag, bool on) { flags = on ? flags | flag : flags & ~flag; }
};

// The nodes by handle, and what happens to them.
struct Tree {
  // Null for a dead handle.
  NodeData* get(Node node) {
    if (node.index / kChunk >= chunks_.size()) return nullptr;
    NodeData& data = (*this)[node.index];
    return data.generation == node.generation ? &data : nullptr;
  }
  NodeData& operator[](uint32_t index) { return chunks_[index / kChunk][index % kChunk]; }
  Node handle(uint32_t index) { return index ? Node{index, (*this)[index].generation} : Node{}; }

  // With place, size and opacity brought up to date.
  const NodeData& upToDate(uint32_t index) {
    NodeData& data = (*this)[index];
    if (data.flags & (NodeData::TransformDirty | NodeData::SizeDirty)) refresh(data);
    return data;
  }

  // A node or one of its components came, goes, or changed its place among the others, its activity or its switches.
  void structureChanged(uint32_t index);
  uint32_t uiChanges = 0;                // grows with what has changed in windows
  std::vector<uint32_t> changedTopNodes; // top nodes of the world; kMostChanged stand for all of them
  static constexpr std::size_t kMaxChanged = 1000;

  // Nodes whose content or size changed since the last layout.
  std::vector<Node> layoutQueue;

  Component* component(uint32_t slot, uint32_t generation) {
    return slot < slots_.size() && slots_[slot].generation == generation ? slots_[slot].component : nullptr;
  }
  Component* addComponent(Node node, const ComponentClass& type);
  void updateRunning(const Component& component, bool shown) {
    slots_[component.slot_].running = component.enabled_ && shown;
  }
  enum class Found { Gone, Paused, Running };
  Found find(uint32_t slot, uint32_t generation) const {
    const Slot& found = slots_[slot];
    return found.generation != generation ? Found::Gone : found.running ? Found::Running : Found::Paused;
  }

  Node make(uint32_t name);
  Node clone(Node source, Node parent, bool scripts);
  void queueDestroy(Node node);
  bool destroyQueued();                  // one round; false when there was nothing to do
  int living() const { return living_; } // nodes in all, patterns included
  std::string_view lastDestroyer() const {
    return destroyer_ ? std::string_view(destroyer_->name) : std::string_view("the game");
  }

  void runHooks(ComponentClass::Hook hook, float time);

  // Sizes and places as the layout finds them: sides that follow the content go on following it.
  void setSizeDelta(uint32_t index, vec2 delta);
  void setMargin(uint32_t index, Insets margin);

  // Marks what depends on a node's place, or on its size.
  void markTransformDirty(uint32_t index);
  void markSizeDirty(uint32_t index);
  // Its content wants another size or other places: it waits for the next layout when that makes a difference to it.
  void contentChanged(uint32_t index) {
    constexpr uint32_t kConcerned = NodeData::IsContainer | NodeData::FitsWidth | NodeData::FitsHeight;
    NodeData& data = (*this)[index];
    if (!(data.flags & kConcerned) || data.flags & (NodeData::LayoutQueued | NodeData::Pattern)) return;
    data.flags |= NodeData::LayoutQueued;
    layoutQueue.push_back(handle(index));
  }

  void link(uint32_t index, uint32_t parent, uint32_t before);
  void unlink(uint32_t index);
  void parentChanged(uint32_t index); // after it came below another parent
  void updateShown(uint32_t index, bool aboveShown);

  // The children from back to front where some have a depth; empty where none has one, as nearly everywhere.
  std::vector<uint32_t> childrenByDepth(uint32_t parent);

  // What stands at the same place in the copy; what was not copied stays itself.
  Node copyOf(Node source);
  void copyOf(uint32_t& slot, uint32_t& generation);

  Tree();

private:
  static constexpr uint32_t kChunk = 1024;
  struct Slot {
    Component* component = nullptr;
    uint32_t generation = 1;
    union {
      uint32_t nextFree = 0;
      uint32_t running; // of a component that is there: enabled, and its node is shown
    };
  };

  void refresh(NodeData& data);
  uint32_t allocateNode();
  Component* add(Node node, const ComponentClass& type, const Component* from);
  void destroyComponent(Component& component);
  uint32_t copySubtree(uint32_t source, uint32_t parent, bool scripts);
  void begin(std::size_t firstMade);
  void registerHooks(Component& component);
  void destroyNow(Node node);
  void release(uint32_t index);

  std::vector<std::unique_ptr<NodeData[]>> chunks_;
  uint32_t freeNode_ = 0, nodes_ = 0;
  int living_ = 0;
  std::vector<Slot> slots_{1};
  uint32_t freeSlot_ = 0;
  uint32_t copyRun_ = 0;
  std::vector<uint32_t> nodeStack_; // nodes of the clonings that run, innermost last
  std::vector<Node> destroyQueue_, destroying_;
  const ComponentClass* destroyer_ = nullptr; // whose hook asked for a destruction last
};
extern Tree& tree;

// Makes the scope in which the node was made the current one.
class ScopeOf {
public:
  explicit ScopeOf(Node node);

private:
  async::InScope here_;
};

// Calls a hook or handler of that node in its scope. An error ends here, as a log line that names it.
template<class F> void callFor(Node node, std::string_view action, F&& fn) {
  try {
    const ScopeOf here(node);
    fn();
  } catch (...) {
    logException(std::string(action) + node.path(), std::current_exception());
  }
}

// The node's content, for example its text, wants another size or other places than before.
inline void markLayoutDirty(Node node) {
  if (tree.get(node)) tree.contentChanged(node.index);
}

} // namespace engine
