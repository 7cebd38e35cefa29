// Components on nodes: the engine's own (sprites, texts, controls) and the game's scripts with their hooks. A class
// names its fields once with FIELDS; templates set them by these names, and node references among them by path.
//
//   struct Door : Behaviour {
//     Node Hinge;  Ref<Sprite> Light;  float speed = 1;
//     FIELDS(Door, Hinge, Light, speed)
//     void update(float dt) override { Hinge.setTurn(Hinge.localAngles().z + speed * dt); }
//   };
//   SCRIPT(Door)                                     // <node script="Door" Hinge="Frame/Hinge" speed="2"/>
//   KIND("sheet", Sprite)                            // <sheet .../>
#pragma once

#include "engine/async/task.h"
#include "engine/base/fields.h"
#include "engine/scene/node.h"

#include <concepts>
#include <memory>
#include <new>
#include <optional>
#include <stdexcept>
#include <typeinfo>

namespace engine {

struct ComponentClass;

// Thrown where a component that was looked for is used although it is not there (any more).
struct MissingComponent : std::runtime_error {
  std::string kind, path;
  MissingComponent(std::string kind, std::string path);
};

// Components are made by nodes and templates alone. Their constructors do nothing but set values: a template holds
// one of each as a pattern. A copy is made new and gets the values of the FIELDS; references into the copied subtree
// become references into the copy. `copied` takes over what else it needs.
struct Component {
  Node node;

  Component() = default;
  Component(const Component&) = delete;
  Component& operator=(const Component&) { return *this; } // `*this = from` leaves this part alone
  virtual ~Component() = default;

  bool enabled() const { return enabled_; }
  void setEnabled(bool on);
  bool running() const { return enabled_ && node.shown(); }
  const ComponentClass& type() const { return *type_; }
  Component* next() const { return next_; } // on the same node

  // An attribute that is no field; false when it is unknown. Called on a template's pattern.
  virtual bool attribute(std::string_view, std::string_view) { return false; }
  // All attributes of the pattern are set: the place to look up pictures, sheets and the like once for all copies.
  virtual void attributesSet() {}
  virtual void copied(const Component&) {} // from one of the same class
  // It stands on a living node, before any script's `created`; the destructor is the counterpart.
  virtual void attached() {}
  // The node and its parents, or the switch of the component itself, now show it or hide it. Leaves the tree alone.
  virtual void shownChanged(bool) {}
  // The size it would like to have, for nodes that were given none; `width` is the width at hand, or 0 when free.
  virtual std::optional<vec2> preferredSize(float) { return std::nullopt; }
  // Its node turns and scales around the middle, at whatever side of its parent it is placed.
  virtual bool scalesFromCentre() const { return false; }

private:
  friend struct Tree;
  const ComponentClass* type_ = nullptr;
  Component* next_ = nullptr;
  uint32_t slot_ = 0, generation_ = 0;
  uint32_t createdFrame_ = 0; // the frame it was made in
  bool enabled_ = true, created_ = false, started_ = false, ended_ = false;
  template<class T> friend struct Ref;
};

// A script. Only hooks that a class overrides are ever called. `static constexpr int order` in a class (0 unless said)
// places its hooks of each frame before those of classes with a higher number; `static constexpr bool look = true`
// makes it a part of the look, which copies without scripts keep. Its member coroutines end with it.
struct Behaviour : Component, TaskOwner {
  virtual void created() {}          // the whole clone stands, shown or not
  virtual void start() {}            // once, before the first update while shown
  virtual void update(float) {}      // game time of the frame
  virtual void afterUpdate(float) {} // waits and tweens are done
  virtual void lateUpdate(float) {}  // the battle has moved on, drawing comes next
  virtual void destroyed() {}        // once, with the whole subtree still readable
};

// A component by handle: false when there is none or it has gone, and using it then throws Missing.
template<class T> struct Ref {
  using Class = T;
  uint32_t index = 0, generation = 0;
  uint32_t searchedPath = 0; // the path it was looked for at, for the message

  Ref() = default;
  Ref(T& component) : Ref(of(component)) {}
  static Ref of(const Component& component) {
    Ref ref;
    ref.index = component.slot_;
    ref.generation = component.generation_;
    return ref;
  }
  template<class Derived>
  requires(std::derived_from<Derived, T> && !std::same_as<Derived, T>) Ref(Ref<Derived> ref)
      : index(ref.index), generation(ref.generation), searchedPath(ref.searchedPath) {}

  explicit operator bool() const { return get() != nullptr; }
  T* get() const;
  T* operator->() const { return &**this; }
  T& operator*() const;
  friend bool operator==(const Ref& a, const Ref& b) { return a.index == b.index && a.generation == b.generation; }
};

// --- Values from text -------------------------------------------------------------------------------------------
// A type of its own becomes usable in FIELDS by a function of this form beside it.
bool fromText(std::string_view text, bool& value); // yes, no, 1, 0, true, false
bool fromText(std::string_view text, int& value);
bool fromText(std::string_view text, float& value);
bool fromText(std::string_view text, vec2& value);   // one number counts for both
bool fromText(std::string_view text, vec3& value);   // "x y" leaves z
bool fromText(std::string_view text, vec4& value);   // four numbers or a colour: #RGB, #RRGGBB, #RRGGBBAA, a name
bool fromText(std::string_view text, Insets& value); // all; or left top right bottom
bool fromText(std::string_view text, std::string& value);
template<NamedEnum E> bool fromText(std::string_view text, E& value) {
  const std::optional<E> found = enumFrom<E>(text);
  if (found) value = *found;
  return found.has_value();
}

// Writes a line with file and line of the template element that is being read.
void templateError(std::string_view text);

// --- Registry ---------------------------------------------------------------------------------------------------
struct ComponentClass {
  enum Hook : uint16_t {
    Created = 1,
    Start = 2,
    Update = 4,
    After = 8,
    Late = 16,
    Destroyed = 32,
    Attached = 64,
    ShownChanged = 128,
    Copied = 256,
  };
  enum class Set { Done, Unknown, Bad };

  std::string name; // without its namespace
  uint32_t id = 0, size = 0;
  uint16_t hooks = 0;  // those that the class overrides
  bool script = false; // a behaviour, left out of copies of the look alone
  int order = 0;
  Component* (*make)(void* memory) = nullptr;
  void (*copyFields)(Component& to, const Component& from) = nullptr;
  Set (*set)(Component&, std::string_view field, std::string_view value) = nullptr;
  bool (*isReference)(Component&, std::string_view field) = nullptr; // to a node or a component
  // Turns references into a copied subtree into references into the copy.
  void (*relink)(Component&) = nullptr;
  bool (*isInstance)(const Component&) = nullptr; // is that one of this class or of one derived from it?
};

template<class T> const ComponentClass& typeOf();

bool registerKind(std::string_view tag, const ComponentClass& type);
bool registerScript(const ComponentClass& type);

#define VT_JOIN2(a, b) a##b
#define VT_JOIN(a, b) VT_JOIN2(a, b)
// For source files. A game's class that derives from the engine's class of the same kind takes its place.
#define KIND(tag, Class)                                                                                               \
  [[maybe_unused]] static const bool VT_JOIN(kindRegistered, __COUNTER__) =                                            \
      ::engine::registerKind(tag, ::engine::typeOf<Class>());
#define SCRIPT(Class)                                                                                                  \
  [[maybe_unused]] static const bool VT_JOIN(scriptRegistered, __COUNTER__) =                                          \
      ::engine::registerScript(::engine::typeOf<Class>());

// --- What the templates above are made of -----------------------------------------------------------------------
namespace detail {

Component* componentAt(uint32_t index, uint32_t generation); // null when it has gone
Component* firstComponent(Node node);
Component* addComponent(Node node, const ComponentClass& type);
uint32_t searchedPathId(Node from, std::string_view path);
bool recording(Node node);
[[noreturn]] void throwMissing(std::string_view kind, uint32_t searchedPath);
void initType(ComponentClass& type, const char* typeName);
std::string shortTypeName(const char* typeName);
Node copyOf(Node pattern);                          // in the copy being made; others stay
void copyOf(uint32_t& index, uint32_t& generation); // the same for components

// Each class is asked once whether it is a T; after that the answer is a table look-up.
template<class T> T* as(Component* component) {
  if (!component) return nullptr;
  if constexpr (std::is_base_of_v<Component, T>) {
    static std::vector<int8_t> known;
    const uint32_t id = component->type().id;
    if (id >= known.size()) known.resize(id + 1);
    if (known[id] == 0) known[id] = dynamic_cast<T*>(component) ? 1 : -1;
    return known[id] > 0 ? static_cast<T*>(component) : nullptr;
  } else {
    return dynamic_cast<T*>(component);
  }
}

template<class T> constexpr bool isRef = false;
template<class T> constexpr bool isRef<Ref<T>> = true;
template<class T> constexpr bool isList = false;
template<class T> constexpr bool isList<std::vector<T>> = true;

template<class T> constexpr bool refers = std::is_same_v<T, Node> || isRef<T>;
template<class T> constexpr bool refers<std::vector<T>> = refers<T>;

template<class T> bool setField(Component& owner, T& value, std::string_view text) {
  if constexpr (isList<T>) {
    value.clear();
    while (!text.empty()) {
      const std::size_t end = std::min(text.find('|'), text.size());
      typename T::value_type item{};
      if (!setField(owner, item, text.substr(0, end))) return false;
      value.push_back(std::move(item));
      text.remove_prefix(std::min(end + 1, text.size()));
    }
    return true;
  } else if constexpr (std::is_same_v<T, Node>) {
    value = owner.node.find(text);
    return static_cast<bool>(value);
  } else if constexpr (isRef<T>) {
    value = owner.node.find(text).template get<typename T::Class>();
    return static_cast<bool>(value);
  } else {
    return fromText(text, value);
  }
}

template<class T> void relinkField(T& value) {
  if constexpr (std::is_same_v<T, Node>) {
    value = copyOf(value);
  } else if constexpr (isRef<T>) {
    copyOf(value.index, value.generation);
  } else if constexpr (isList<T>) {
    if constexpr (refers<T>)
      for (auto& item : value) relinkField(item);
  }
}

#define VT_OVERRIDES(Hook, Signature)                                                                                  \
  (!requires {                                                                                                         \
    { &T::Hook } -> std::same_as<Signature>;                                                                           \
  })
template<class T> constexpr uint16_t hooksOf() {
  uint16_t hooks = 0;
  if (VT_OVERRIDES(attached, void(Component::*)())) hooks |= ComponentClass::Attached;
  if (VT_OVERRIDES(shownChanged, void(Component::*)(bool))) hooks |= ComponentClass::ShownChanged;
  if (VT_OVERRIDES(copied, void(Component::*)(const Component&))) hooks |= ComponentClass::Copied;
  if constexpr (std::is_base_of_v<Behaviour, T>) {
    using Plain = void (Behaviour::*)();
    using Timed = void (Behaviour::*)(float);
    if (VT_OVERRIDES(created, Plain)) hooks |= ComponentClass::Created;
    if (VT_OVERRIDES(start, Plain)) hooks |= ComponentClass::Start;
    if (VT_OVERRIDES(update, Timed)) hooks |= ComponentClass::Update;
    if (VT_OVERRIDES(afterUpdate, Timed)) hooks |= ComponentClass::After;
    if (VT_OVERRIDES(lateUpdate, Timed)) hooks |= ComponentClass::Late;
    if (VT_OVERRIDES(destroyed, Plain)) hooks |= ComponentClass::Destroyed;
  }
  return hooks;
}
#undef VT_OVERRIDES

template<class T> constexpr int orderOf() {
  if constexpr (requires { T::order; }) return T::order;
  return 0;
}

} // namespace detail

template<class T> const ComponentClass& typeOf() {
  static const ComponentClass type = [] {
    ComponentClass type;
    type.size = sizeof(T);
    static_assert(alignof(T) <= 16);
    type.hooks = detail::hooksOf<T>();
    type.script = std::is_base_of_v<Behaviour, T> && !requires { T::look; };
    type.order = detail::orderOf<T>();
    if constexpr (!std::is_abstract_v<T>) {
      type.make = [](void* memory) -> Component* { return new (memory) T(); };
    }
    if constexpr (Record<T>) {
      type.set = [](Component& component, std::string_view field, std::string_view text) {
        auto result = ComponentClass::Set::Unknown;
        forEachField(static_cast<T&>(component), [&](std::string_view name, auto& value) {
          if (name != field || result != ComponentClass::Set::Unknown) return;
          result = detail::setField(component, value, text) ? ComponentClass::Set::Done : ComponentClass::Set::Bad;
        });
        return result;
      };
      type.copyFields = [](Component& to, const Component& from) {
        const auto* base = reinterpret_cast<const char*>(static_cast<const T*>(&from));
        forEachField(static_cast<T&>(to), [&](std::string_view, auto& value) {
          const auto place = reinterpret_cast<const char*>(&value) - reinterpret_cast<char*>(static_cast<T*>(&to));
          value = *reinterpret_cast<const std::remove_reference_t<decltype(value)>*>(base + place);
        });
      };
      type.isReference = [](Component& component, std::string_view field) {
        bool found = false;
        forEachField(static_cast<T&>(component), [&](std::string_view name, auto& value) {
          if (name == field) found = detail::refers<std::remove_cvref_t<decltype(value)>>;
        });
        return found;
      };
      type.relink = [](Component& component) {
        forEachField(static_cast<T&>(component), [](std::string_view, auto& value) { detail::relinkField(value); });
      };
    }
    type.isInstance = [](const Component& other) { return dynamic_cast<const T*>(&other) != nullptr; };
    detail::initType(type, typeid(T).name());
    return type;
  }();
  return type;
}

template<class T> T* Ref<T>::get() const { return detail::as<T>(detail::componentAt(index, generation)); }
template<class T> T& Ref<T>::operator*() const {
  T* component = get();
  if (!component) detail::throwMissing(detail::shortTypeName(typeid(T).name()), searchedPath);
  return *component;
}

template<class T> Ref<T> Node::get() const {
  for (Component* c = detail::firstComponent(*this); c; c = c->next())
    if (detail::as<T>(c)) return Ref<T>::of(*c);
  if constexpr (std::is_base_of_v<Component, T> && !std::is_abstract_v<T>)
    if (detail::recording(*this)) return add<T>();
  return {};
}
template<class T> Ref<T> Node::find(std::string_view path) const {
  Ref<T> found = find(path).template get<T>();
  if (!found) found.searchedPath = detail::searchedPathId(*this, path);
  return found;
}
template<class T> Ref<T> Node::add() const {
  auto* component = static_cast<T*>(detail::addComponent(*this, typeOf<T>()));
  return component ? Ref<T>(*component) : Ref<T>(); // nothing on a dead node
}
template<class T> Ref<T> Node::need() const {
  const Ref<T> present = get<T>();
  return present ? present : add<T>();
}
template<class T> Ref<T> Node::above() const {
  for (Node node = *this; node; node = node.parent())
    if (const Ref<T> found = node.get<T>()) return found;
  return {};
}
template<class T> Ref<T> Node::below(bool hiddenToo) const {
  if (!*this || (!hiddenToo && !shown())) return {};
  if (const Ref<T> found = get<T>()) return found;
  for (Node child = firstChild(); child; child = child.next())
    if (const Ref<T> found = child.below<T>(hiddenToo)) return found;
  return {};
}
template<class T> std::vector<Ref<T>> Node::all(bool hiddenToo) const {
  std::vector<Ref<T>> found;
  const auto visit = [&](auto& self, Node node) -> void {
    if (!hiddenToo && !node.shown()) return;
    for (Component* c = detail::firstComponent(node); c; c = c->next())
      if (detail::as<T>(c)) found.push_back(Ref<T>::of(*c));
    for (Node child = node.firstChild(); child; child = child.next()) self(self, child);
  };
  if (*this) visit(visit, *this);
  return found;
}

} // namespace engine
