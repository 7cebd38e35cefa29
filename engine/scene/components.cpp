// Components: their classes, their memory, their handles.
#include "engine/base/log.h"
#include "engine/scene/names.h"
#include "engine/scene/tree.h"

#include <cxxabi.h>

#include <algorithm>
#include <cstdlib>

namespace engine {
namespace {

// Memory of gone components waits for the next ones of the same class.
struct Pool {
  struct Free {
    Free* next;
  };
  Free* free = nullptr;
};
std::vector<Pool>& pools() {
  static auto& pools = *new std::vector<Pool>;
  return pools;
}
constexpr std::align_val_t kAlignment{16};

#if defined(__SANITIZE_ADDRESS__)
constexpr bool kReuse = false; // so that a use after the end is found
#else
constexpr bool kReuse = true;
#endif

void* takeMemory(const ComponentClass& type) {
  Pool& pool = pools()[type.id];
  if (!pool.free) return ::operator new(type.size, kAlignment);
  return std::exchange(pool.free, pool.free->next);
}
void giveMemory(const ComponentClass& type, void* memory) {
  if (!kReuse) return ::operator delete(memory, kAlignment);
  Pool& pool = pools()[type.id];
  pool.free = new (memory) Pool::Free{pool.free};
}

} // namespace

Missing::Missing(std::string kind, std::string path)
    : std::runtime_error("there is no " + kind + (path.empty() ? " (any more)" : " at " + path)), kind(std::move(kind)),
      path(std::move(path)) {}

Component* Tree::add(Node node, const ComponentClass& type, const Component* from) {
  NodeData& data = (*this)[node.index];
  Component* component = type.make(takeMemory(type));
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
  giveMemory(type, memory);
}

void Component::setEnabled(bool on) {
  if (enabled_ == on) return;
  enabled_ = on;
  const NodeData* data = tree.get(node);
  if (!data) return;
  tree.changed(*data);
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
  type.name = shortTypeName(typeName);
  type.id = static_cast<uint32_t>(pools().size());
  pools().emplace_back();
}

} // namespace detail
} // namespace engine
