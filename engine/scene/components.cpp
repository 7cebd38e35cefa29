// Creates and destroys components, and looks them up by their handles.
#include "engine/base/block_pool.h"
#include "engine/scene/names.h"
#include "engine/scene/tree.h"

#include <cxxabi.h>

#include <cstdlib>

namespace engine {

// Keeps each component in a block sized for its class and gives it a slot in the tree's table, so
// that handles refer to it by slot and generation instead of by pointer. Destroying a component
// raises the slot's generation, which outdates old handles, and puts the slot on a free list for
// reuse. The functions in `detail` connect the templates of `Ref` and `Node` to the tree.
MissingComponent::MissingComponent(std::string kind, std::string path)
    : std::runtime_error("there is no " + kind + (path.empty() ? " (any more)" : " at " + path)), kind(std::move(kind)),
      path(std::move(path)) {}

Component* Tree::add(Node node, const ComponentClass& type, const Component* from) {
  NodeData& data = (*this)[node.index];
  Component* component = type.make(allocateBlock(type.size));
  component->type_ = &type;
  component->node = node;
  component->createdFrame_ = static_cast<uint32_t>(frameTime().frameNumber);
  // The fields come first, so that copied() can rely on them. The component has no slot yet, so
  // copied() must not make a Ref to it.
  if (from) {
    component->enabled_ = from->enabled_;
    if (type.copyFields) type.copyFields(*component, *from);
    if (type.hooks & ComponentClass::Copied) component->copied(*from);
  }
  if (!freeSlot_) {
    freeSlot_ = static_cast<uint32_t>(slots_.size());
    slots_.emplace_back();
  }
  Slot& slot = slots_[freeSlot_];
  component->slot_ = std::exchange(freeSlot_, slot.nextFree);
  component->generation_ = slot.generation;
  slot.component = component;
  slot.running = component->enabled_ && data.is(NodeData::Shown);
  // Appends at the end: redirectToCopy() pairs the second component of a class with the second one
  // in the clone.
  Component** end = &data.components;
  while (*end) end = &(*end)->next_;
  *end = component;
  return component;
}

void Tree::destroyComponent(Component& component) {
  const ComponentClass& type = *component.type_;
  Slot& slot = slots_[component.slot_];
  slot.component = nullptr;
  // Skips 0 when the counter wraps, because an empty Ref has generation 0.
  if (++slot.generation == 0) slot.generation = 1;
  slot.nextFree = std::exchange(freeSlot_, component.slot_);
  // Finds the start of the whole object, which must happen while it still exists.
  void* memory = dynamic_cast<void*>(&component);
  component.~Component();
  freeBlock(memory, type.size);
}

void Component::setEnabled(bool on) {
  if (enabled_ == on) return;
  enabled_ = on;
  const NodeData* data = tree.get(node);
  if (!data) return;
  tree.structureChanged(node.index);
  tree.updateRunning(*this, data->is(NodeData::Shown));
  if (data->is(NodeData::Shown) && type_->hooks & ComponentClass::ShownChanged) shownChanged(on);
}

namespace detail {

Component* componentAt(uint32_t index, uint32_t generation) { return tree.component(index, generation); }
Component* firstComponent(Node node) {
  const NodeData* data = tree.get(node);
  return data ? data->components : nullptr;
}
Component* addComponent(Node node, const ComponentClass& type) {
  return tree.get(node) ? tree.addComponent(node, type) : nullptr;
}

uint32_t searchedPathId(Node from, std::string_view path) {
  std::string full = from.path();
  // With "a/b" as the node's path, searching "c" gives "a/b/c".
  return nameId(full.empty() ? path : full.append("/").append(path));
}
void throwMissing(std::string_view kind, uint32_t searchedPath) {
  throw MissingComponent(std::string(kind), nameOf(searchedPath));
}

std::string shortTypeName(const char* typeName) {
  int status = 0;
  char* demangled = abi::__cxa_demangle(typeName, nullptr, nullptr, &status);
  std::string name = demangled ? demangled : typeName;
  std::free(demangled);
  const std::size_t colons = name.rfind("::");
  return colons == std::string::npos ? name : name.substr(colons + 2);
}

// Ids count up from 0 without gaps, so as() can use them as vector indices.
void initType(ComponentClass& type, const char* typeName) {
  static uint32_t classCount = 0;
  type.name = shortTypeName(typeName);
  type.id = classCount++;
}

} // namespace detail
} // namespace engine
