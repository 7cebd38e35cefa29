// Entities and their components, loops over them, and command buffers for later changes.
//
//   world.each<BulletProperties, Present<LocalTransform>, Not<BombFlag>>(
//       [&](Entity bullet, BulletProperties& properties, LocalTransform& transform) { ... });
//
// The visitor receives the entity, which it may omit, and a reference to each requested component. Empty components and
// Not<> pass no argument.
#pragma once

#include "engine/base/types.h"
#include "engine/ecs/list.h"

#include <array>
#include <bit>
#include <span>
#include <vector>

namespace engine {

struct LocalTransform;
struct System;
struct World;

// A handle to an entity. Index 0 is no entity.
struct Entity {
  uint32_t index = 0, generation = 0;
  explicit operator bool() const { return index != 0; }
  friend bool operator==(Entity a, Entity b) { return std::bit_cast<uint64_t>(a) == std::bit_cast<uint64_t>(b); }
};

template<class T> struct Present {}; // the component exists, enabled or disabled
template<class T> struct Not {};     // the component is missing or disabled

// A parent entity has the component Children, a list in a fixed order. Each child has the component Parent. Only
// World::attach may change these components.
using Children = List<Entity>;
struct Parent {
  Entity entity;
};

// Describes a component type to the storage. Null functions mean that values are copied bytewise and need no
// destructor.
struct ComponentType {
  uint32_t size;
  bool outlives; // stays when its entity is destroyed; set by `static constexpr bool outlives = true;` in the component
  void (*copy)(void* to, const void* from);
  void (*move)(void* to, void* from); // also destroys `from`
  void (*destroy)(void* value);
  // Only for List<B>:
  void (*append)(void* list, void* item); // also destroys `item`
  void (*destroyItem)(void* item);
  bool (*empty)(const void* list);
  mutable uint16_t number = 0; // assigned on first use

  uint16_t ensureNumber() const { return number != 0 ? number : assignNumber(); }
  uint16_t assignNumber() const;
};

namespace detail {

template<class T> void copyValue(void* to, const void* from) { new (to) T(*static_cast<const T*>(from)); }
template<class T> void moveValue(void* to, void* from) {
  new (to) T(std::move(*static_cast<T*>(from)));
  static_cast<T*>(from)->~T();
}
template<class T> void destroyValue(void* value) { static_cast<T*>(value)->~T(); }

template<class T> constexpr bool outlives() {
  if constexpr (requires { T::outlives; }) return T::outlives;
  return false;
}

template<class T> constexpr ComponentType describe() {
  static_assert(alignof(T) <= 16);
  ComponentType type{sizeof(T), outlives<T>(), nullptr, nullptr, nullptr, nullptr, nullptr, nullptr};
  if constexpr (!std::is_trivially_copyable_v<T>) {
    if constexpr (std::is_copy_constructible_v<T>) type.copy = copyValue<T>;
    type.move = moveValue<T>;
    type.destroy = destroyValue<T>;
  }
  return type;
}

template<class B> void appendItem(void* list, void* item) {
  static_cast<List<B>*>(list)->pushRelocated(*static_cast<B*>(item));
}
template<class B> bool isEmpty(const void* list) { return static_cast<const List<B>*>(list)->empty(); }

template<class B> constexpr ComponentType describeList() {
  static_assert(alignof(B) <= 16);
  ComponentType type = describe<List<B>>();
  static_assert(sizeof(List<B>) == sizeof(List<Entity>));
  type.append = appendItem<B>;
  if constexpr (!std::is_trivially_destructible_v<B>) type.destroyItem = destroyValue<B>;
  type.empty = isEmpty<B>;
  return type;
}

} // namespace detail

template<class T> inline constinit const ComponentType componentType = detail::describe<T>();
template<class B> inline constinit const ComponentType componentType<List<B>> = detail::describeList<B>();

// A set of component values from which entities are created. It is not an entity itself, so loops don't visit it.
// Copies share the values until one of them changes.
struct Prototype {
  Prototype() = default;
  Prototype(const Prototype& other);
  Prototype(Prototype&& other) noexcept : values_(std::exchange(other.values_, nullptr)) {}
  Prototype& operator=(Prototype other) noexcept {
    std::swap(values_, other.values_);
    return *this;
  }
  ~Prototype();

  template<class T> void put(T value = {}, bool enabled = true) {
    static_assert(!detail::outlives<T>(), "components that outlive their entity can't be in a prototype");
    static_assert(std::is_copy_constructible_v<T>, "prototype components must be copyable");
    new (allocateValue(componentType<T>, enabled)) T(std::move(value));
  }

private:
  friend struct World;
  struct Values;
  void* allocateValue(const ComponentType& type, bool enabled);

  Values* values_ = nullptr;
};

// Records changes and plays them back later, in the same order. Changes of entities that no longer exist are ignored.
struct CommandBuffer {
  explicit CommandBuffer(World& world) : world_(world) {}
  CommandBuffer(const CommandBuffer&) = delete;
  CommandBuffer& operator=(const CommandBuffer&) = delete;
  ~CommandBuffer();

  // Returns the final handle, which may be stored immediately. The entity is alive after the playback.
  Entity create(const Prototype& prototype);
  template<class T> void put(Entity entity, T value = {}, bool enabled = true) {
    new (record(Kind::Put, entity, componentType<T>.ensureNumber(), enabled, sizeof(T))) T(std::move(value));
  }
  template<class T> void drop(Entity entity) { record(Kind::Drop, entity, componentType<T>.ensureNumber(), false, 0); }
  // Enables or disables a component during the playback. A list that contains items is never disabled, because loops
  // would miss the items.
  template<class T> void setEnabled(Entity entity, bool enabled) {
    record(Kind::SetEnabled, entity, componentType<T>.ensureNumber(), enabled, 0);
  }
  // Appends to the entity's List<B> and enables the list. Ignored if the entity has no such list.
  template<class B> void append(Entity entity, B item) {
    new (record(Kind::Append, entity, componentType<List<B>>.ensureNumber(), true, sizeof(B))) B(std::move(item));
  }
  void attach(Entity child, Entity parent);
  void destroy(Entity entity);
  // Discards the recorded changes and frees the handles that `create` returned.
  void clear();

private:
  friend struct World;
  enum class Kind : uint8_t { Copy, Put, Drop, SetEnabled, Append, Attach, Destroy };
  struct alignas(16) Record { // followed by its value
    Entity entity;
    uint32_t bytes; // distance to the next record
    uint16_t type;
    Kind kind;
    bool enabled;

    std::byte* next() { return reinterpret_cast<std::byte*>(this) + bytes; }
  };
  struct Block;

  void* record(Kind kind, Entity entity, uint16_t type, bool enabled, std::size_t size) {
    const std::size_t bytes = sizeof(Record) + ((size + 15) & ~std::size_t{15});
    if (static_cast<std::size_t>(limit_ - end_) < bytes) openBlock(bytes);
    auto* const record = new (end_) Record{entity, static_cast<uint32_t>(bytes), type, kind, enabled};
    end_ += bytes;
    return record + 1;
  }
  void openBlock(std::size_t bytes);
  template<class Visit> void forEach(Visit&& visit);

  World& world_;
  Block* first_ = nullptr; // the blocks are reused after a playback
  Block* last_ = nullptr;
  std::byte* end_ = nullptr; // end of the records in the last block
  std::byte* limit_ = nullptr;
};

// Marks a point in time: World::sweep destroys all entities that were created after it.
struct CreationStamp {
  uint32_t sequence = 0;
};

namespace detail {

enum class Requirement : uint8_t { Enabled, Present, NotEnabled };

// All values of one component type in a dense array (a sparse set). Row 0 is a dummy for entities without the
// component.
struct Pool {
  static constexpr uint32_t kDisabled = 1u << 31;

  const ComponentType* type = nullptr;
  uint32_t* rows = nullptr; // row by entity index, with kDisabled while disabled; 0: no component
  uint32_t lookupSize = 0;  // number of entries in `rows`
  uint32_t count = 0, capacity = 0;
  Entity* owners = nullptr;
  uint64_t* enabledBits = nullptr; // one bit per row
  std::byte* values = nullptr;

  uint32_t find(Entity entity) const {
    if (entity.index >= lookupSize) return 0;
    const uint32_t row = rows[entity.index] & ~kDisabled;
    return owners[row] == entity ? row : 0;
  }
  void setEnabled(uint32_t row, bool isOn) const { setEnabled(owners[row].index, row, isOn); }
  void setEnabled(uint32_t index, uint32_t row, bool isOn) const {
    rows[index] = isOn ? row : row | kDisabled;
    uint64_t& word = enabledBits[row / 64];
    word = (word & ~(uint64_t{1} << row % 64)) | uint64_t{isOn} << row % 64;
  }
  // Returns which of the 64 rows from 64 * word on are in use, one bit each.
  uint64_t occupied(uint32_t word) const {
    const uint64_t used = word < count / 64 ? ~uint64_t{0} : (uint64_t{2} << count % 64) - 1;
    return word == 0 ? used & ~uint64_t{1} : used;
  }
};

template<class Q> struct QueryTerm {
  using Type = Q;
  static constexpr Requirement kRequirement = Requirement::Enabled;
};
template<class T> struct QueryTerm<Present<T>> {
  using Type = T;
  static constexpr Requirement kRequirement = Requirement::Present;
};
template<class T> struct QueryTerm<Not<T>> {
  using Type = T;
  static constexpr Requirement kRequirement = Requirement::NotEnabled;
};

// The component types that a visitor receives.
template<class... T> struct VisitorArguments {
  template<class Visit, class Value> static void call(Visit& visit, Entity entity, Value value) {
    if constexpr (std::is_invocable_v<Visit&, Entity, T&...>) visit(entity, *value.template operator()<T>()...);
    else visit(*value.template operator()<T>()...);
  }
};
template<class... T, class Q> constexpr auto operator+(VisitorArguments<T...>, QueryTerm<Q>) {
  using Type = typename QueryTerm<Q>::Type;
  if constexpr (QueryTerm<Q>::kRequirement == Requirement::NotEnabled || std::is_empty_v<Type>)
    return VisitorArguments<T...>{};
  else return VisitorArguments<T..., Type>{};
}

template<class T, class... Q> constexpr std::size_t termIndex() {
  std::size_t i = 0;
  (void)((std::is_same_v<T, typename QueryTerm<Q>::Type> || (++i, false)) || ...);
  return i;
}

} // namespace detail

struct World {
  static constexpr std::size_t kMaxTypes = 512;

  // Reserves memory for `capacity` entities, so that it does not grow during a battle.
  explicit World(uint32_t capacity = 1);
  World(const World&) = delete;
  World& operator=(const World&) = delete;
  ~World();

  CommandBuffer initEnd, frameEnd; // played back at the end of the initialisation phase and of the frame
  void playBack(CommandBuffer& commands);

  // Returns whether the entity exists: created and not destroyed.
  bool alive(Entity entity) const {
    return entity.index < slots_.size() && slots_[entity.index].livingGeneration == entity.generation;
  }
  // Returns the component, enabled or disabled, or null.
  template<class T> T* get(Entity entity) {
    const detail::Pool& pool = *pools_[componentType<T>.number];
    const uint32_t row = pool.find(entity);
    return row == 0 ? nullptr : reinterpret_cast<T*>(pool.values) + row;
  }
  template<class T> const T* get(Entity entity) const { return const_cast<World*>(this)->get<T>(entity); }
  // Returns whether the entity has the component and it is enabled.
  template<class T> bool isEnabled(Entity entity) const {
    const detail::Pool& pool = *pools_[componentType<T>.number];
    const uint32_t row = pool.find(entity);
    return row != 0 && pool.rows[entity.index] == row;
  }
  // Takes effect immediately, also inside loops.
  template<class T> void setEnabled(Entity entity, bool enabled) {
    const detail::Pool& pool = *pools_[componentType<T>.number];
    if (const uint32_t row = pool.find(entity)) pool.setEnabled(row, enabled);
  }

  // Calls visit for each matching entity. Meanwhile component values may change and components may be enabled or
  // disabled, but nothing may be created, destroyed, added or removed.
  template<class... Q, class Visit> void each(Visit&& visit);

  // Returns the number of components, enabled or disabled.
  template<class T> uint32_t count() const { return pools_[componentType<T>.number]->count; }
  // Returns the only component of this type, null if there is none.
  template<class T> T* singleton() {
    const detail::Pool& pool = *pools_[componentType<T>.number];
    return pool.count == 0 ? nullptr : reinterpret_cast<T*>(pool.values) + 1;
  }
  // Returns the entity that has the only component of this type, or no entity.
  template<class T> Entity singletonEntity() const {
    const detail::Pool& pool = *pools_[componentType<T>.number];
    return pool.count == 0 ? Entity{} : pool.owners[1];
  }

  // Hides the entity from loops and collision queries. The caller has to destroy it soon.
  void markForDestroy(Entity entity);
  bool pendingDestroy(Entity entity) const { return alive(entity) && pendingDestroy_[entity.index] != 0; }

  CreationStamp creationStamp() const { return {lastSequence_}; }
  // Destroys all entities created after the stamp, removes the components that outlived them, and discards all recorded
  // changes.
  void sweep(CreationStamp stamp);
  // Aborts the program if the storage is inconsistent. Sanitizer builds call it regularly.
  void validate() const;

  // Like the functions of CommandBuffer, but immediate. For view scripts, the set-up of scenes and tests. Refused
  // inside loops.
  Entity create(const Prototype& prototype);
  template<class T> void put(Entity entity, T value = {}, bool enabled = true) {
    void* const memory = allocateValue(entity, componentType<T>, enabled);
    if (memory == nullptr) return;
    new (memory) T(std::move(value));
    if constexpr (std::is_same_v<T, LocalTransform>) updateWorldTransform(entity);
  }
  template<class T> void drop(Entity entity) { dropValue(entity, componentType<T>); }
  template<class B> void append(Entity entity, B item) {
    if (List<B>* const list = get<List<B>>(entity)) {
      list->push(std::move(item));
      setEnabled<List<B>>(entity, true);
    }
  }
  void attach(Entity child, Entity parent);
  void destroy(Entity entity);

private:
  friend struct CommandBuffer;
  friend void runSystems(World&, std::span<const System>);

  struct Slot {
    uint32_t generation = 0;
    uint32_t livingGeneration = kNotAlive; // equals `generation` while the entity is alive, otherwise kNotAlive
    uint32_t sequence = 0;                 // sequence number of the creation; 0: not in use
  };
  static constexpr uint32_t kNotAlive = ~0u;

  struct LoopGuard {
    explicit LoopGuard(World& world) : world(world) { ++world.activeLoops_; }
    ~LoopGuard() { --world.activeLoops_; }
    World& world;
  };

  detail::Pool& poolFor(const ComponentType& type);
  void growLookupsAhead();
  static std::size_t smallestPool(const detail::Pool* const* pools, const detail::Requirement* requirements,
                                  std::size_t count);

  bool refuseInLoop(const char* what) const;
  std::byte* playAppends(CommandBuffer::Record& first, std::byte* end);
  Entity reserveHandle();
  void releaseHandle(uint32_t index);
  void instantiate(Entity entity, const Prototype& prototype);
  void* append(detail::Pool& pool, Entity entity, bool enabled);
  void* add(Entity entity, const ComponentType& type, bool enabled);
  void remove(detail::Pool& pool, uint32_t index);
  bool removeAll(uint32_t index, bool mayOutlive);
  void* allocateValue(Entity entity, const ComponentType& type, bool enabled);
  void dropValue(Entity entity, const ComponentType& type);
  bool removeFromParent(Entity child);
  void detach(Entity child);
  void updateWorldTransform(Entity entity);

  detail::Pool* pools_[kMaxTypes];
  std::vector<Slot> slots_;
  std::vector<std::array<uint64_t, kMaxTypes / 64>> componentBits_; // by entity index, one bit per component type
  std::vector<uint8_t> pendingDestroy_;
  std::vector<uint32_t> freeIndices_;
  uint32_t indexLimit_ = 1; // one above the highest entity index used so far
  uint32_t lastSequence_ = 0;
  uint32_t activeLoops_ = 0;
  uint32_t lastGrownPool_ = 0; // the last pool that growLookupsAhead has visited
};

template<class... Q, class Visit> void World::each(Visit&& visit) {
  using detail::Requirement;
  using Arguments = decltype((detail::VisitorArguments<>{} + ... + detail::QueryTerm<Q>{}));
  static_assert(((detail::QueryTerm<Q>::kRequirement != Requirement::NotEnabled) || ...),
                "each() needs at least one required component");
  constexpr std::size_t count = sizeof...(Q);
  static constexpr Requirement requirements[] = {detail::QueryTerm<Q>::kRequirement...};
  const detail::Pool* const pools[] = {&poolFor(componentType<typename detail::QueryTerm<Q>::Type>)...};
  const LoopGuard loopGuard(*this);
  // The loop runs over the smallest pool and looks up the other components.
  const std::size_t lead = count == 1 ? 0 : smallestPool(pools, requirements, count);
  const detail::Pool& leader = *pools[lead];
  // These arrays are not reallocated while a loop runs.
  const Entity* const owners = leader.owners;
  const uint32_t* rowsOf[count];
  std::byte* values[count];
  for (std::size_t i = 0; i < count; ++i) {
    rowsOf[i] = pools[i]->rows;
    values[i] = pools[i]->values;
  }
  for (uint32_t word = 0; word <= leader.count / 64; ++word) {
    const uint64_t rowsInUse = leader.occupied(word);
    const uint64_t* const candidates =
        requirements[lead] == Requirement::Enabled ? &leader.enabledBits[word] : &rowsInUse;
    uint32_t bit = 0;
    // Reads the bits again after each visit, because the visitor may enable or disable components of later entities.
    for (uint64_t bits = *candidates; bits != 0; bits = *candidates & ~uint64_t{1} << bit) {
      bit = static_cast<uint32_t>(std::countr_zero(bits));
      const uint32_t leadRow = word * 64 + bit;
      const Entity entity = owners[leadRow];
      if (pendingDestroy_[entity.index] != 0) continue;
      uint32_t rows[count];
      std::size_t i = 0;
      const auto fits = [&](Requirement requirement) {
        const uint32_t entry = i == lead ? leadRow : rowsOf[i][entity.index];
        rows[i++] = entry & ~detail::Pool::kDisabled;
        const bool isOn = static_cast<int32_t>(entry) > 0;
        return requirement == Requirement::Present ? entry != 0 : isOn == (requirement == Requirement::Enabled);
      };
      if (!(fits(detail::QueryTerm<Q>::kRequirement) && ...)) continue;
      Arguments::call(visit, entity, [&]<class T>() {
        constexpr std::size_t i = detail::termIndex<T, Q...>();
        return reinterpret_cast<T*>(values[i]) + rows[i];
      });
    }
  }
}

} // namespace engine
