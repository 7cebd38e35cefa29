// The data behind the node handles, for the engine only: rendering, hit tests and layout read it directly.
#pragma once

#include "engine/base/log.h"
#include "engine/scene/behaviour.h"

#include <memory>
#include <vector>

namespace engine {

struct NodeData {
  enum Flag : uint32_t {
    Active = 1 << 0,          // set by setActive(); does not depend on the ancestors
    Shown = 1 << 1,           // is below a root, and all its ancestors are active
    HasRect = 1 << 2,         // has a rectangle
    TransformDirty = 1 << 3,  // `transform` and `shownOpacity` are outdated, here and in all descendants
    SizeDirty = 1 << 4,       // `size` is outdated
    TakesInput = 1 << 5,      // pointers can hit the node and its descendants
    Interactive = 1 << 6,     // controls on the node and its descendants react to input
    BlocksInput = 1 << 7,     // its rectangle blocks pointers
    Clips = 1 << 8,           // clips its descendants to its rectangle
    Opaque = 1 << 9,          // its rectangle is fully opaque
    HasDepth = 1 << 10,       // `depth` is set, see Node::depth()
    Kept = 1 << 11,           // is not destroyed by closeScene()
    PendingDestroy = 1 << 12, // will be destroyed at the end of the frame
    InPrototype = 1 << 13,    // belongs to a template's prototype, from which clones are copied
    InUi = 1 << 14,           // is below `ui`
    InWorld = 1 << 15,        // is below `world`
    IgnoresLayout = 1 << 16,  // the row, column or grid around the node does not move it
    FitsWidth = 1 << 17,      // the width is fitted to the content
    FitsHeight = 1 << 18,     // the height is fitted to the content
    IsContainer = 1 << 19,    // is a row, column or grid
    LayoutQueued = 1 << 20,   // is in `layoutQueue`
    Recording = 1 << 21,      // creates missing children and components when they are looked up; see makeRecorder()
    DrawDirty = 1 << 22,      // its transform, opacity or material has changed since it was last drawn
  };

  uint32_t generation = 1;
  uint32_t flags = 0;
  // Indices of the parent, the first and last child, and the siblings (0: none), and the number of children.
  uint32_t parent = 0, first = 0, last = 0, previous = 0, next = 0, count = 0;
  Component* components = nullptr;
  uint32_t name = 0; // see nameId()
  // Index of the async scope in which the node was created.
  uint32_t scope = 0;
  uint32_t firstTween = 0; // index of its first tween, 0: none
  // Index of the node's latest copy, and number of the clone() call that made the copy.
  uint32_t lastCopy = 0, cloneNumber = 0;
  int layer = 0;

  vec3 position{0}, scale{1};
  quat rotation{1, 0, 0, 0};
  float opacity = 1;
  float depth = 0;
  vec2 anchorMin{0.5f}, anchorMax{0.5f}, pivot{0.5f}, anchoredPosition{0}, sizeDelta{0};
  Insets margin;     // padding of the parent row or column; a stretched node stays inside it
  vec2 sizeLimit{0}; // maximum width and height where they are fitted to the content; 0: no limit

  // Computed on demand, by upToDate().
  vec2 size{0};
  float shownOpacity = 1;
  Transform transform;

  bool is(Flag flag) const { return flags & flag; }
  void set(uint32_t flag, bool on) { flags = on ? flags | flag : flags & ~flag; }
};

// Stores all nodes and components, and controls their lifetime.
struct Tree {
  // Returns null if the node no longer exists.
  NodeData* get(Node node) {
    if (node.index / kChunkSize >= chunks_.size()) return nullptr;
    NodeData& data = (*this)[node.index];
    return data.generation == node.generation ? &data : nullptr;
  }
  NodeData& operator[](uint32_t index) { return chunks_[index / kChunkSize][index % kChunkSize]; }
  Node handle(uint32_t index) { return index ? Node{index, (*this)[index].generation} : Node{}; }

  // Returns the node after updating its transform, size and opacity.
  const NodeData& upToDate(uint32_t index) {
    NodeData& data = (*this)[index];
    if (data.flags & (NodeData::TransformDirty | NodeData::SizeDirty)) refresh(data);
    return data;
  }

  // Notifies the renderer that a node or component was added, removed, reordered, or switched on or off.
  void structureChanged(uint32_t index);
  uint32_t uiChanges = 0; // number of structure changes below `ui` so far
  // Indices of the changed top nodes of the world. If the list has kMaxChanged entries, all top nodes count as changed.
  std::vector<uint32_t> changedTopNodes;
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
  // Gone: the component was destroyed. Paused: it is disabled, or its node is hidden.
  enum class ComponentState { Gone, Paused, Running };
  ComponentState componentState(uint32_t slot, uint32_t generation) const {
    const Slot& found = slots_[slot];
    return found.generation != generation ? ComponentState::Gone
           : found.running                ? ComponentState::Running
                                          : ComponentState::Paused;
  }

  Node make(uint32_t name);
  Node clone(Node source, Node parent, bool scripts);
  void queueDestroy(Node node);
  bool destroyQueued();                        // destroys the queued nodes; false if there were none
  int nodeCount() const { return nodeCount_; } // number of nodes, including those of templates
  // Returns the class name of the script that last destroyed a node, for error messages.
  std::string_view lastDestroyer() const {
    return destroyer_ ? std::string_view(destroyer_->name) : std::string_view("the game");
  }

  void runHooks(ComponentClass::Hook hook, float time);

  // For the layout. Unlike Node::setSizeDelta(), this doesn't switch off the automatic fitting to the content.
  void setSizeDelta(uint32_t index, vec2 delta);
  void setMargin(uint32_t index, Insets margin);

  // These functions mark all values that depend on a node's transform or size as outdated.
  void markTransformDirty(uint32_t index);
  void markSizeDirty(uint32_t index);
  // Queues a node whose content has changed for the next layout. Does nothing if neither its size nor the positions of
  // its children depend on the content.
  void contentChanged(uint32_t index) {
    constexpr uint32_t kDependsOnContent = NodeData::IsContainer | NodeData::FitsWidth | NodeData::FitsHeight;
    NodeData& data = (*this)[index];
    if (!(data.flags & kDependsOnContent) || data.flags & (NodeData::LayoutQueued | NodeData::InPrototype)) return;
    data.flags |= NodeData::LayoutQueued;
    layoutQueue.push_back(handle(index));
  }

  // `before` is the next sibling; 0 appends the node.
  void link(uint32_t index, uint32_t parent, uint32_t before);
  void unlink(uint32_t index);
  void parentChanged(uint32_t index); // call it after a node was linked to another parent
  void updateShown(uint32_t index, bool parentShown);

  // Returns the children from back to front if any of them has a depth, else an empty list, which is the usual case.
  std::vector<uint32_t> childrenByDepth(uint32_t parent);

  // These functions redirect the references in a clone. copyOf() returns the copy of a node of the original subtree.
  // redirectToCopy() makes a reference to a component of that subtree refer to the component's copy. References to
  // nodes and components outside the subtree stay unchanged.
  Node copyOf(Node source);
  void redirectToCopy(uint32_t& slot, uint32_t& generation);

  Tree();

private:
  static constexpr uint32_t kChunkSize = 1024;
  struct Slot {
    Component* component = nullptr;
    uint32_t generation = 1;
    union {
      uint32_t nextFree = 0;
      uint32_t running; // in a used slot: whether the component is enabled and its node is shown
    };
  };

  void refresh(NodeData& data);
  uint32_t allocateNode();
  Component* add(Node node, const ComponentClass& type, const Component* from);
  void destroyComponent(Component& component);
  uint32_t copySubtree(uint32_t source, uint32_t parent, bool scripts);
  void initialize(std::size_t first);
  void registerHooks(Component& component);
  void destroyNow(Node node);
  void release(uint32_t index);

  std::vector<std::unique_ptr<NodeData[]>> chunks_;
  uint32_t freeNode_ = 0, allocatedNodes_ = 0; // first index of the free list, and number of indices in use or free
  int nodeCount_ = 0;
  std::vector<Slot> slots_{1};      // slots of the components; slot 0 stays empty
  uint32_t freeSlot_ = 0;           // first slot of the free list
  uint32_t cloneNumber_ = 0;        // number of clone() calls so far
  std::vector<uint32_t> nodeStack_; // nodes being cloned or destroyed; nested calls append their own nodes
  std::vector<Node> destroyQueue_, destroying_;
  const ComponentClass* destroyer_ = nullptr; // class of the script that last destroyed a node
};
extern Tree& tree;

// While this object exists, the current async scope is the one in which the node was created.
class NodeScope {
public:
  explicit NodeScope(Node node);

private:
  async::InScope scope_;
};

// Calls a hook or handler of a node in the node's async scope. Logs an exception, with `action` and the node's path.
template<class F> void callFor(Node node, std::string_view action, F&& fn) {
  try {
    const NodeScope here(node);
    fn();
  } catch (...) {
    logException(std::string(action) + node.path(), std::current_exception());
  }
}

// Queues the node for the next layout, because its content has changed and may need another size.
inline void markLayoutDirty(Node node) {
  if (tree.get(node)) tree.contentChanged(node.index);
}

} // namespace engine
