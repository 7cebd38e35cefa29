// Components of nodes: the engine's own (sprites, texts, controls) and the game's scripts. A class lists its fields
// with FIELDS, so that templates can set them as attributes. A field that refers to a node or component is set to the
// node's path.
//
//   struct Door : Behaviour {
//     Node Hinge;  Ref<Sprite> Light;  float speed = 1;
//     FIELDS(Door, Hinge, Light, speed)
//     void update(float dt) override { Hinge.setAngleZ(Hinge.localAngles().z + speed * dt); }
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

// Thrown when a Ref is used, but its component does not exist.
struct MissingComponent : std::runtime_error {
  std::string kind, path; // class of the component, and path at which it was searched
  MissingComponent(std::string kind, std::string path);
};

// Base class of components. Only nodes and templates create them. A constructor must only set values, because each
// template keeps an instance that is never attached to the scene.
//
// A clone is default-constructed, then the members listed in FIELDS are copied to it. Override copied() to copy other
// members. References to nodes and components of the original subtree are redirected to their clones.
struct Component {
  Node node;

  Component() = default;
  Component(const Component&) = delete;
  // Copies nothing, so that an assignment in a derived class doesn't overwrite `node`.
  Component& operator=(const Component&) { return *this; }
  virtual ~Component() = default;

  bool enabled() const { return enabled_; }
  void setEnabled(bool on);
  bool running() const { return enabled_ && node.shown(); }
  const ComponentClass& type() const { return *type_; }
  Component* next() const { return next_; } // next component of the same node

  // Sets an attribute that is not listed in FIELDS. Returns false if the attribute is unknown. Called only on the
  // component in the template, not on its clones.
  virtual bool attribute(std::string_view, std::string_view) { return false; }
  // Called on the component in the template when all its attributes are set. Look up pictures and other resources here,
  // so that it happens only once for all clones.
  virtual void attributesSet() {}
  virtual void copied(const Component&) {} // copies members that are not in FIELDS; the argument has the same class
  // Called when the component has been added to a node of the scene, before the `created` hook of any script. The
  // destructor must undo what this function does.
  virtual void attached() {}
  // Called when the component is shown or hidden, by its node, an ancestor or setEnabled(). Must not change the tree.
  virtual void shownChanged(bool) {}
  // Returns the size that the component needs. Used for nodes whose size is fitted to their content. The argument is
  // the available width; 0: unlimited.
  virtual std::optional<vec2> preferredSize(float) { return std::nullopt; }
  // If true, templates put the pivot of a node with a fixed size into its middle, so that the node scales around it.
  virtual bool scalesFromCentre() const { return false; }

private:
  friend struct Tree;
  const ComponentClass* type_ = nullptr;
  Component* next_ = nullptr;
  uint32_t slot_ = 0, generation_ = 0; // position in the tree's table of components, see Ref
  uint32_t createdFrame_ = 0;          // number of the frame in which the component was created
  bool enabled_ = true, createdCalled_ = false, startCalled_ = false, destroyedCalled_ = false;
  template<class T> friend struct Ref;
};

// Base class of scripts. Only hooks that a class overrides are called. Coroutines of a script are cancelled when the
// script is destroyed. A class may define:
// - `static constexpr int order`: per-frame hooks of classes with a lower order run first. Default: 0.
// - `static constexpr bool look = true`: the script affects the node's appearance, so cloneLook() copies it, too.
struct Behaviour : Component, TaskOwner {
  virtual void created() {}          // called when all nodes of the cloned template exist, also for hidden nodes
  virtual void start() {}            // called once, before the first update
  virtual void update(float) {}      // gets the game's frame time in seconds
  virtual void afterUpdate(float) {} // called after coroutines were resumed and tweens advanced
  virtual void lateUpdate(float) {}  // called after the battle was simulated, before drawing
  virtual void destroyed() {}        // called once, while the node and its descendants still exist
};

// Handle of a component. Converts to false if the component doesn't exist; dereferencing it then throws
// MissingComponent.
template<class T> struct Ref {
  using Class = T;
  uint32_t index = 0, generation = 0;
  uint32_t searchedPath = 0; // name id of the path that was searched, for the error message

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
// These functions parse attributes and return false if the text is invalid. To use another type in FIELDS, declare a
// fromText() for it in the header that defines the type.
bool fromText(std::string_view text, bool& value); // yes, no, 1, 0, true, false
bool fromText(std::string_view text, int& value);
bool fromText(std::string_view text, float& value);
bool fromText(std::string_view text, vec2& value); // a single number sets x and y
bool fromText(std::string_view text, vec3& value); // "x y" leaves z unchanged
// Four numbers, or a colour: #RGB, #RRGGBB, #RRGGBBAA or a name from the styles.
bool fromText(std::string_view text, vec4& value);
bool fromText(std::string_view text, Insets& value); // one number for all sides, or left top right bottom
bool fromText(std::string_view text, std::string& value);
template<NamedEnum E> bool fromText(std::string_view text, E& value) {
  const std::optional<E> found = enumFrom<E>(text);
  if (found) value = *found;
  return found.has_value();
}

// Logs an error with file and line of the template element that is being read.
void templateError(std::string_view text);

// --- Registry ---------------------------------------------------------------------------------------------------
// Runtime type information of a component class.
struct ComponentClass {
  enum Hook : uint16_t {
    Created = 1,
    Start = 2,
    Update = 4,
    AfterUpdate = 8,
    LateUpdate = 16,
    Destroyed = 32,
    Attached = 64,
    ShownChanged = 128,
    Copied = 256,
  };
  enum class SetResult { Done, Unknown, Invalid };

  std::string name; // without its namespace
  uint32_t id = 0, size = 0;
  uint16_t hooks = 0;                         // the hooks that the class overrides
  bool script = false;                        // a Behaviour that cloneLook() leaves out
  int order = 0;                              // classes with a lower order run their per-frame hooks first
  Component* (*make)(void* memory) = nullptr; // constructs a component in `memory`
  void (*copyFields)(Component& to, const Component& from) = nullptr;
  SetResult (*set)(Component&, std::string_view field, std::string_view value) = nullptr;
  // Whether the field refers to a node or a component.
  bool (*isReference)(Component&, std::string_view field) = nullptr;
  // Called after cloning: redirects references that point into the original subtree to the clone.
  void (*relink)(Component&) = nullptr;
  bool (*isInstance)(const Component&) = nullptr; // whether the component has this class or a derived one
};

template<class T> const ComponentClass& typeOf();

bool registerKind(std::string_view tag, const ComponentClass& type);
bool registerScript(const ComponentClass& type);

#define VT_JOIN2(a, b) a##b
#define VT_JOIN(a, b) VT_JOIN2(a, b)
// Registers a component class for a tag. Use it in a source file. If several classes have the same tag, the most
// derived one is created, so the game can replace classes of the engine.
#define KIND(tag, Class)                                                                                               \
  [[maybe_unused]] static const bool VT_JOIN(kindRegistered, __COUNTER__) =                                            \
      ::engine::registerKind(tag, ::engine::typeOf<Class>());
#define SCRIPT(Class)                                                                                                  \
  [[maybe_unused]] static const bool VT_JOIN(scriptRegistered, __COUNTER__) =                                          \
      ::engine::registerScript(::engine::typeOf<Class>());

// --- Implementation of the templates above ------------------------------------------------------------------------
namespace detail {

Component* componentAt(uint32_t index, uint32_t generation); // null if it was destroyed
Component* firstComponent(Node node);
Component* addComponent(Node node, const ComponentClass& type);
uint32_t searchedPathId(Node from, std::string_view path);
bool isRecording(Node node);
[[noreturn]] void throwMissing(std::string_view kind, uint32_t searchedPath);
void initType(ComponentClass& type, const char* typeName);
std::string shortTypeName(const char* typeName);
Node copyOf(Node source);                                   // returns the clone of a node, see Tree::copyOf()
void redirectToCopy(uint32_t& index, uint32_t& generation); // makes a reference to a component refer to its clone

// A dynamic_cast that remembers the result for each class.
template<class T> T* as(Component* component) {
  if (!component) return nullptr;
  if constexpr (std::is_base_of_v<Component, T>) {
    static std::vector<int8_t> results;
    const uint32_t id = component->type().id;
    if (id >= results.size()) results.resize(id + 1);
    if (results[id] == 0) results[id] = dynamic_cast<T*>(component) ? 1 : -1;
    return results[id] > 0 ? static_cast<T*>(component) : nullptr;
  } else {
    return dynamic_cast<T*>(component);
  }
}

template<class T> constexpr bool isRef = false;
template<class T> constexpr bool isRef<Ref<T>> = true;
template<class T> constexpr bool isList = false;
template<class T> constexpr bool isList<std::vector<T>> = true;

template<class T> constexpr bool isReference = std::is_same_v<T, Node> || isRef<T>;
template<class T> constexpr bool isReference<std::vector<T>> = isReference<T>;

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
    redirectToCopy(value.index, value.generation);
  } else if constexpr (isList<T>) {
    if constexpr (isReference<T>)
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
    if (VT_OVERRIDES(afterUpdate, Timed)) hooks |= ComponentClass::AfterUpdate;
    if (VT_OVERRIDES(lateUpdate, Timed)) hooks |= ComponentClass::LateUpdate;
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
        auto result = ComponentClass::SetResult::Unknown;
        forEachField(static_cast<T&>(component), [&](std::string_view name, auto& value) {
          if (name != field || result != ComponentClass::SetResult::Unknown) return;
          result = detail::setField(component, value, text) ? ComponentClass::SetResult::Done
                                                            : ComponentClass::SetResult::Invalid;
        });
        return result;
      };
      type.copyFields = [](Component& to, const Component& from) {
        const auto* base = reinterpret_cast<const char*>(static_cast<const T*>(&from));
        forEachField(static_cast<T&>(to), [&](std::string_view, auto& value) {
          const auto offset = reinterpret_cast<const char*>(&value) - reinterpret_cast<char*>(static_cast<T*>(&to));
          value = *reinterpret_cast<const std::remove_reference_t<decltype(value)>*>(base + offset);
        });
      };
      type.isReference = [](Component& component, std::string_view field) {
        bool found = false;
        forEachField(static_cast<T&>(component), [&](std::string_view name, auto& value) {
          if (name == field) found = detail::isReference<std::remove_cvref_t<decltype(value)>>;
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
    if (detail::isRecording(*this)) return add<T>();
  return {};
}
template<class T> Ref<T> Node::find(std::string_view path) const {
  Ref<T> found = find(path).template get<T>();
  if (!found) found.searchedPath = detail::searchedPathId(*this, path);
  return found;
}
template<class T> Ref<T> Node::add() const {
  auto* component = static_cast<T*>(detail::addComponent(*this, typeOf<T>()));
  return component ? Ref<T>(*component) : Ref<T>(); // empty if the node was destroyed
}
template<class T> Ref<T> Node::getOrAdd() const {
  const Ref<T> present = get<T>();
  return present ? present : add<T>();
}
template<class T> Ref<T> Node::findAbove() const {
  for (Node node = *this; node; node = node.parent())
    if (const Ref<T> found = node.get<T>()) return found;
  return {};
}
template<class T> Ref<T> Node::findBelow(bool includeHidden) const {
  if (!*this || (!includeHidden && !shown())) return {};
  if (const Ref<T> found = get<T>()) return found;
  for (Node child = firstChild(); child; child = child.next())
    if (const Ref<T> found = child.findBelow<T>(includeHidden)) return found;
  return {};
}
template<class T> std::vector<Ref<T>> Node::findAll(bool includeHidden) const {
  std::vector<Ref<T>> found;
  const auto visit = [&](auto& self, Node node) -> void {
    if (!includeHidden && !node.shown()) return;
    for (Component* c = detail::firstComponent(node); c; c = c->next())
      if (detail::as<T>(c)) found.push_back(Ref<T>::of(*c));
    for (Node child = node.firstChild(); child; child = child.next()) self(self, child);
  };
  if (*this) visit(visit, *this);
  return found;
}

} // namespace engine
