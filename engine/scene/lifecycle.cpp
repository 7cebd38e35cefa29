// The lifetime of nodes: cloning, script hooks, destruction.
#include "engine/base/log.h"
#include "engine/scene/names.h"
#include "engine/scene/template.h"
#include "engine/scene/tree.h"
#include "engine/scene/tween.h"

#include <algorithm>
#include <map>

namespace engine {
namespace {

using Flag = NodeData::Flag;
using Hook = ComponentClass::Hook;

constexpr uint32_t kInitialFlags =
    Flag::Active | Flag::TakesInput | Flag::Interactive | Flag::TransformDirty | Flag::SizeDirty;

// The async scopes in which the existing nodes were created. Each node stores an index into this table.
struct ScopeTable {
  struct Entry {
    std::shared_ptr<async::ScopeCore> core;
    uint32_t nodes = 0;
  };
  std::vector<Entry> entries;
  uint32_t lastIndex = 0;

  uint32_t currentIndex() {
    const Scope scope = Scope::current();
    const auto& core = scope.core();
    if (lastIndex < entries.size() && entries[lastIndex].core == core) return lastIndex;
    for (lastIndex = 0; lastIndex < entries.size(); ++lastIndex)
      if (entries[lastIndex].core == core) return lastIndex;
    for (lastIndex = 0; lastIndex < entries.size() && entries[lastIndex].nodes; ++lastIndex) {}
    if (lastIndex == entries.size()) entries.emplace_back();
    entries[lastIndex].core = core;
    return lastIndex;
  }
  void release(uint32_t scope) {
    if (--entries[scope].nodes == 0) entries[scope].core.reset();
  }
};
ScopeTable& scopes() {
  static auto& scopes = *new ScopeTable;
  return scopes;
}

// All scripts that have a certain per-frame hook, sorted by the `order` of their class, then by creation. Entries of
// destroyed scripts are removed the next time the hooks are called.
struct HookList {
  struct Entry {
    uint32_t slot, generation;
  };
  std::map<int, std::vector<Entry>> byOrder;

  // visit(component) returns whether the entry stays in the list.
  template<class F> void run(F&& visit) {
    for (auto& [order, entries] : byOrder) {
      const std::size_t count = entries.size(); // entries added during this loop run from the next frame on
      std::size_t kept = 0;
      for (std::size_t i = 0; i < count; ++i) {
        const Entry entry = entries[i];
        const Tree::ComponentState found = tree.componentState(entry.slot, entry.generation);
        if (found == Tree::ComponentState::Paused ||
            (found == Tree::ComponentState::Running &&
             visit(static_cast<Behaviour&>(*tree.component(entry.slot, entry.generation)))))
          entries[kept++] = entry;
      }
      if (kept < count) entries.erase(entries.begin() + kept, entries.begin() + count);
    }
  }
};
HookList& hookList(Hook hook) {
  static auto& lists = *new std::array<HookList, 4>;
  return lists[hook == Hook::Start ? 0 : hook == Hook::Update ? 1 : hook == Hook::AfterUpdate ? 2 : 3];
}

const ComponentClass* runningClass = nullptr; // class of the script whose hook is running, for the log

} // namespace

Tree& tree = *new Tree;

Tree::Tree() {
  for (const char* name : {"", "world", "ui"}) make(nameId(name));
  nodeCount_ = 0;
  (*this)[world.index].flags |= Flag::Shown | Flag::InWorld;
  (*this)[ui.index].flags |= Flag::Shown | Flag::InUi | Flag::HasRect;
  (*this)[ui.index].sizeDelta = {1080, 2160};
}

NodeScope::NodeScope(Node node) : scope_(scopes().entries[tree.get(node) ? tree[node.index].scope : 0].core) {}

namespace {

// Calls hooks, each in the async scope in which its node was created. Catches and logs exceptions.
class HookCaller {
public:
  template<class F> void operator()(Component& component, F&& hook) {
    const uint32_t scope = tree[component.node.index].scope;
    if (scope != scope_) {
      enteredScope_.reset(); // only if the scope differs: consecutive nodes usually have the same one
      enteredScope_.emplace(scopes().entries[scope].core);
      scope_ = scope;
    }
    const ComponentClass* previous = std::exchange(runningClass, &component.type());
    try {
      hook(static_cast<Behaviour&>(component));
    } catch (...) {
      logException(component.type().name + " of " + component.node.path(), std::current_exception());
    }
    runningClass = previous;
  }

private:
  std::optional<async::InScope> enteredScope_;
  uint32_t scope_ = ~0u;
};

} // namespace

// --- Creation -----------------------------------------------------------------------------------------------------

uint32_t Tree::allocateNode() {
  if (freeNode_) {
    const uint32_t index = freeNode_;
    freeNode_ = (*this)[index].next;
    (*this)[index].next = 0;
    return index;
  }
  if (allocatedNodes_ % kChunkSize == 0) chunks_.push_back(std::make_unique<NodeData[]>(kChunkSize));
  return allocatedNodes_++;
}

Node Tree::make(uint32_t name) {
  const uint32_t index = allocateNode();
  NodeData& data = (*this)[index];
  data.flags = kInitialFlags;
  data.name = name;
  data.scope = scopes().currentIndex();
  ++scopes().entries[data.scope].nodes;
  ++nodeCount_;
  return {index, data.generation};
}

uint32_t Tree::copySubtree(uint32_t source, uint32_t parent, bool scripts) {
  const uint32_t index = allocateNode();
  NodeData& data = (*this)[index];
  NodeData& from = (*this)[source];
  const uint32_t generation = data.generation;
  data = from;
  data.generation = generation;
  data.flags = (from.flags & ~(Flag::Shown | Flag::Kept | Flag::PendingDestroy | Flag::InPrototype | Flag::InUi |
                               Flag::InWorld | Flag::LayoutQueued)) |
               Flag::TransformDirty | Flag::SizeDirty;
  data.components = nullptr;
  data.first = data.last = data.previous = data.next = data.count = data.firstTween = 0;
  data.parent = parent;
  data.scope = scopes().lastIndex;
  from.lastCopy = index;
  from.cloneNumber = cloneNumber_;
  nodeStack_.push_back(index);
  for (const Component* c = from.components; c; c = c->next_)
    if (scripts || !c->type_->script) add({index, generation}, *c->type_, c);
  uint32_t previous = 0;
  for (uint32_t child = from.first; child; child = (*this)[child].next) {
    const uint32_t copy = copySubtree(child, index, scripts);
    (*this)[copy].previous = previous;
    (previous ? (*this)[previous].next : data.first) = copy;
    previous = copy;
    ++data.count;
  }
  data.last = previous;
  return index;
}

Node Tree::clone(Node source, Node parent, bool scripts) {
  if (!get(source)) return {};
  const std::size_t first = nodeStack_.size();
  ++cloneNumber_;
  scopes().currentIndex();
  const uint32_t index = copySubtree(source.index, 0, scripts);
  const std::size_t count = nodeStack_.size() - first;
  scopes().entries[scopes().lastIndex].nodes += count;
  nodeCount_ += static_cast<int>(count);
  for (std::size_t i = first; i < nodeStack_.size(); ++i)
    for (Component* c = (*this)[nodeStack_[i]].components; c; c = c->next_)
      if (c->type_->relink) c->type_->relink(*c);

  const NodeData* parentData = get(parent);
  if (parentData) {
    link(index, parent.index, 0);
    if (parentData->is(Flag::InPrototype)) {
      for (std::size_t i = first; i < nodeStack_.size(); ++i) (*this)[nodeStack_[i]].flags |= Flag::InPrototype;
      nodeStack_.resize(first);
      return handle(index);
    }
  }
  // Sets the inherited flags without calling shownChanged(), because these nodes are new.
  const uint32_t rootFlags = parentData ? parentData->flags & (Flag::InUi | Flag::InWorld) : 0;
  for (std::size_t i = first; i < nodeStack_.size(); ++i) {
    NodeData& data = (*this)[nodeStack_[i]];
    const NodeData* above = data.parent ? &(*this)[data.parent] : nullptr;
    data.flags |= rootFlags | (data.is(Flag::Active) && above ? above->flags & Flag::Shown : 0);
    for (const Component* c = data.components; c; c = c->next_) updateRunning(*c, data.is(Flag::Shown));
    contentChanged(nodeStack_[i]);
  }
  structureChanged(index);
  const Node copy = handle(index);
  initialize(first);
  if (!parentData && parent.index != 0) queueDestroy(copy); // the parent was destroyed
  return copy;
}

// Called when all nodes of a clone exist. Attaches their components, then calls `created` of their scripts.
void Tree::initialize(std::size_t first) {
  const std::size_t end = nodeStack_.size();
  for (std::size_t i = first; i < end; ++i)
    for (Component* c = (*this)[nodeStack_[i]].components; c; c = c->next_) {
      if (c->type_->hooks & Hook::Attached) c->attached();
      registerHooks(*c);
    }
  HookCaller call;
  for (std::size_t i = first; i < end; ++i)
    for (Component* c = (*this)[nodeStack_[i]].components; c; c = c->next_) {
      // `created` was already called if a hook of another script has added this component.
      if (std::exchange(c->createdCalled_, true)) continue;
      if (c->type_->hooks & Hook::Created) call(*c, [](Behaviour& script) { script.created(); });
    }
  nodeStack_.resize(first);
}

void Tree::registerHooks(Component& component) {
  const uint16_t hooks = component.type_->hooks;
  for (const Hook hook : {Hook::Start, Hook::Update, Hook::AfterUpdate, Hook::LateUpdate})
    if (hooks & hook)
      hookList(hook).byOrder[component.type_->order].push_back({component.slot_, component.generation_});
}

Component* Tree::addComponent(Node node, const ComponentClass& type) {
  Component* component = add(node, type, nullptr);
  const NodeData& data = (*this)[node.index];
  structureChanged(node.index);
  if (data.is(Flag::InPrototype)) return component;
  if (type.hooks & Hook::Attached) component->attached();
  registerHooks(*component);
  component->createdCalled_ = true;
  if (type.hooks & Hook::Created) HookCaller()(*component, [](Behaviour& script) { script.created(); });
  return component;
}

// --- Hooks --------------------------------------------------------------------------------------------------------

void Tree::runHooks(Hook hook, float time) {
  const auto frame = static_cast<uint32_t>(frameTime().frameNumber);
  HookCaller call;
  hookList(hook).run([&](Behaviour& script) {
    if (script.createdFrame_ == frame) return true;
    if (hook == Hook::Start) {
      script.startCalled_ = true;
      call(script, [](Behaviour& script) { script.start(); });
      return false;
    }
    if (!script.startCalled_ && script.type_->hooks & Hook::Start) return true;
    call(script, [&](Behaviour& script) {
      if (hook == Hook::Update) script.update(time);
      else if (hook == Hook::AfterUpdate) script.afterUpdate(time);
      else script.lateUpdate(time);
    });
    return true;
  });
}

// --- Destruction --------------------------------------------------------------------------------------------------

void Tree::queueDestroy(Node node) {
  NodeData* data = get(node);
  if (!data || data->is(Flag::PendingDestroy) || node == world || node == ui) return;
  data->flags |= Flag::PendingDestroy;
  // Hides the node immediately, so that a row, column or grid doesn't show it next to its replacement for one frame.
  if (data->parent && (*this)[data->parent].is(Flag::IsContainer)) node.setActive(false);
  destroyQueue_.push_back(node);
  destroyer_ = runningClass;
}

bool Tree::destroyQueued() {
  if (destroyQueue_.empty()) return false;
  std::swap(destroyQueue_, destroying_);
  for (std::size_t i = 0; i < destroying_.size(); ++i) destroyNow(destroying_[i]);
  destroying_.clear();
  return true;
}

void Tree::destroyNow(Node node) {
  if (!get(node)) return; // already destroyed with another node
  killBelow(node);
  const std::size_t first = nodeStack_.size();
  HookCaller call;
  // Calls the `destroyed` hook of all scripts in the subtree that have not received it yet, and returns whether there
  // were any. It runs until none is left, because a hook may add scripts.
  const auto callDestroyed = [&](auto& self, uint32_t index) -> bool {
    bool anyCalled = false;
    for (Component* c = (*this)[index].components; c; c = c->next_) {
      if (std::exchange(c->destroyedCalled_, true)) continue;
      anyCalled = true;
      if (c->type_->hooks & Hook::Destroyed) call(*c, [](Behaviour& script) { script.destroyed(); });
    }
    for (uint32_t i = (*this)[index].first; i; i = (*this)[i].next) anyCalled |= self(self, i);
    return anyCalled;
  };
  if (!(*this)[node.index].is(Flag::InPrototype))
    while (callDestroyed(callDestroyed, node.index)) {}
  killBelow(node); // kills tweens that the hooks have started
  const auto collect = [&](auto& self, uint32_t index) -> void {
    nodeStack_.push_back(index);
    for (uint32_t i = (*this)[index].first; i; i = (*this)[i].next) self(self, i);
  };
  collect(collect, node.index);
  for (std::size_t i = first; i < nodeStack_.size(); ++i)
    for (Component* c = (*this)[nodeStack_[i]].components; c; c = c->next_)
      if (c->type_->script) static_cast<Behaviour*>(c)->endTasks();
  unlink(node.index);
  for (std::size_t i = first; i < nodeStack_.size(); ++i) release(nodeStack_[i]);
  nodeStack_.resize(first);
}

void Tree::release(uint32_t index) {
  NodeData& data = (*this)[index];
  while (Component* component = data.components) {
    data.components = component->next_;
    destroyComponent(*component);
  }
  scopes().release(data.scope);
  --nodeCount_;
  const uint32_t generation = data.generation + 1;
  data = {};
  data.generation = generation ? generation : 1;
  data.next = std::exchange(freeNode_, index);
}

void Node::destroy() const { tree.queueDestroy(*this); }
void Node::keepAcrossScenes() const {
  NodeData* data = tree.get(*this);
  if (!data) return;
  data->flags |= Flag::Kept;
  // Closing a scene destroys top nodes with all their descendants, so only a top node can be kept.
  const Node root = data->is(Flag::InUi) ? ui : world;
  if (parent() != root) setParent(root, KeepTransform::World);
}

Node Node::clone(Node parent) const { return tree.clone(*this, parent, true); }
Node Node::cloneLook(Node parent) const { return tree.clone(*this, parent, false); }

Node makeNode(std::string_view name, Node parent) {
  const Node node = tree.make(nameId(name));
  if (tree.get(parent)) {
    tree.link(node.index, parent.index, 0);
    tree.parentChanged(node.index);
  } else if (parent.index != 0) node.destroy(); // the parent was destroyed
  return node;
}
Node cloneTemplate(std::string_view path, Node parent) { return Templates::prototype(path).clone(parent); }
Node cloneTemplateLook(std::string_view path, Node parent) { return Templates::prototype(path).cloneLook(parent); }

// --- References into a cloned subtree -----------------------------------------------------------------------------

Node Tree::copyOf(Node source) {
  const NodeData* data = get(source);
  return data && data->cloneNumber == cloneNumber_ ? handle(data->lastCopy) : source;
}

void Tree::redirectToCopy(uint32_t& slot, uint32_t& generation) {
  const Component* source = component(slot, generation);
  if (!source || (*this)[source->node.index].cloneNumber != cloneNumber_) return;
  const NodeData& from = (*this)[source->node.index];
  const NodeData& to = (*this)[from.lastCopy];
  int position = 0; // position among the node's components of the same class
  for (const Component* c = from.components; c != source; c = c->next_) position += c->type_ == source->type_;
  slot = generation = 0; // result if the clone was made without this script
  for (const Component* c = to.components; c; c = c->next_) {
    if (c->type_ != source->type_ || position-- > 0) continue;
    slot = c->slot_;
    generation = c->generation_;
    return;
  }
}

namespace detail {
Node copyOf(Node source) { return tree.copyOf(source); }
void redirectToCopy(uint32_t& index, uint32_t& generation) { tree.redirectToCopy(index, generation); }
} // namespace detail

} // namespace engine
