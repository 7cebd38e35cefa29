// Components: their classes, their memory, their handles.
#include "engine/base/blocks.h"
#include "engine/scene/names.h"
#include "engine/scene/tree.h"

#include <cxxabi.h>

#include <cstdlib>

namespace engine {

Missing::Missing(std::string kind, std::string path)
    : std::runtime_error("there is no " + kind + (path.empty() ? " (any more)" : " at " + path)), kind(std::move(kind)),
      path(std::move(path)) {}

Component* Tree::add(Node node, const ComponentClass& type, const Component* from) {
  NodeData& data = (*this)[node.index];
  Component* component = type.make(takeBlock(type.size));
  component->type_ = &type;
  component->node = node;
  component->born_ = static_cast<uint32_t>(frameTime().number);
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
  component->age_ = slot.age;
  slot.component = component;
  slot.runs = component->enabled_ && data.is(NodeData::Shown);
  Component** end = &data.components;
  while (*end) end = &(*end)->next_;
  *end = component;
  return component;
}

void Tree::drop(Component& component) {
  const ComponentClass& type = *component.type_;
  Slot& slot = slots_[component.slot_];
  slot.component = nullptr;
  if (++slot.age == 0) slot.age = 1;
  slot.nextFree = std::exchange(freeSlot_, component.slot_);
  void* memory = dynamic_cast<void*>(&component);
  component.~Component();
  giveBlock(memory, type.size);
}

void Component::setEnabled(bool on) {
  if (enabled_ == on) return;
  enabled_ = on;
  const NodeData* data = tree.get(node);
  if (!data) return;
  tree.changed(node.index);
  tree.noteRunning(*this, data->is(NodeData::Shown));
  if (data->is(NodeData::Shown) && type_->hooks & ComponentClass::ShownChanged) shownChanged(on);
}

namespace detail {

Component* componentAt(uint32_t index, uint32_t age) { return tree.component(index, age); }
Component* firstComponent(Node node) {
  const NodeData* data = tree.get(node);
  return data ? data->components : nullptr;
}
Component* addComponent(Node node, const ComponentClass& type) {
  return tree.get(node) ? tree.addLiving(node, type) : nullptr;
}

uint32_t soughtPath(Node from, std::string_view path) {
  std::string full = from.path();
  return nameId(full.empty() ? path : full.append("/").append(path));
}
void missing(std::string_view kind, uint32_t sought) { throw Missing(std::string(kind), nameOf(sought)); }

std::string shortTypeName(const char* typeName) {
  int status = 0;
  char* full = abi::__cxa_demangle(typeName, nullptr, nullptr, &status);
  std::string name = full ? full : typeName;
  std::free(full);
  const std::size_t space = name.rfind("::");
  return space == std::string::npos ? name : name.substr(space + 2);
}

void addType(ComponentClass& type, const char* typeName) {
  static uint32_t known = 0;
  type.name = shortTypeName(typeName);
  type.id = known++;
}

} // namespace detail
} // namespace engine
