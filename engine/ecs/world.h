// Entities and their components, loops over them, changes recorded for later, and tables of systems.
//
//   world.each<BulletProperties, Any<LocalTransform>, Not<BombFlag>>(
//       [&](Entity bullet, BulletProperties& properties, LocalTransform& place) { ... });
//
// The visitor gets the entity (it may leave it out) and then each value asked for; markers and Not<> pass none.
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

// All zero: none.
struct Entity {
  uint32_t index = 0, age = 0;
  explicit operator bool() const { return index != 0; }
  friend bool operator==(Entity a, Entity b) { return std::bit_cast<uint64_t>(a) == std::bit_cast<uint64_t>(b); }
};

template<class T> struct Any {}; // it is there, on or off
template<class T> struct Not {}; // absent or off

// The children in order, on the parent; the parent, on each child. Both are kept by `attach` alone.
using Children = List<Entity>;
struct Parent {
  Entity entity;
};

// What the storage knows of a component type. A null function stands for copying bytes or for nothing to do.
struct ComponentType {
  uint32_t size;
  bool outlives; // stays when its entity is destroyed: `static constexpr bool outlives = true;` in the component
  void (*copy)(void* to, const void* from);
  void (*move)(void* to, void* from); // leaves nothing at `from`
  void (*end)(void* value);
  // For a List alone:
  void (*append)(void* list, void* item); // leaves nothing at `item`
  void (*endItem)(void* item);
  bool (*empty)(const void* list);
  mutable uint16_t number = 0; // given on first use

  uint16_t known() const { return number != 0 ? number : enlist(); }
  uint16_t enlist() const;
};

namespace detail {

template<class T> void copyValue(void* to, const void* from) { new (to) T(*static_cast<const T*>(from)); }
template<class T> void moveValue(void* to, void* from) {
  new (to) T(std::move(*static_cast<T*>(from)));
  static_cast<T*>(from)->~T();
}
template<class T> void endValue(void* value) { static_cast<T*>(value)->~T(); }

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
    type.end = endValue<T>;
  }
  return type;
}

template<class B> void appendItem(void* list, void* item) { static_cast<List<B>*>(list)->take(*static_cast<B*>(item)); }
template<class B> bool isEmpty(const void* list) { return static_cast<const List<B>*>(list)->empty(); }

template<class B> constexpr ComponentType describeList() {
  static_assert(alignof(B) <= 16);
  ComponentType type = describe<List<B>>();
  static_assert(sizeof(List<B>) == sizeof(List<Entity>));
  type.append = appendItem<B>;
  if constexpr (!std::is_trivially_destructible_v<B>) type.endItem = endValue<B>;
  type.empty = isEmpty<B>;
  return type;
}

} // namespace detail

template<class T> inline constinit const ComponentType componentType = detail::describe<T>();
template<class B> inline constinit const ComponentType componentType<List<B>> = detail::describeList<B>();

// Component values to make entities from; loops never see it. Copies share the values until one is changed.
struct Model {
  Model() = default;
  Model(const Model& other);
  Model(Model&& other) noexcept : values_(std::exchange(other.values_, nullptr)) {}
  Model& operator=(Model other) noexcept {
    std::swap(values_, other.values_);
    return *this;
  }
  ~Model();

  template<class T> void put(T value = {}, bool on = true) {
    static_assert(!detail::outlives<T>(), "belongs to one entity and is never copied");
    static_assert(std::is_copy_constructible_v<T>, "each entity gets a copy");
    new (place(componentType<T>, on)) T(std::move(value));
  }

private:
  friend struct World;
  struct Values;
  void* place(const ComponentType& type, bool on);

  Values* values_ = nullptr;
};

// Changes recorded now and played back later, in the order recorded. One whose entity is gone by then does nothing.
struct Changes {
  explicit Changes(World& world) : world_(world) {}
  Changes(const Changes&) = delete;
  Changes& operator=(const Changes&) = delete;
  ~Changes();

  // The real handle; it may be stored anywhere at once, and is alive from the playback on.
  Entity copy(const Model& model);
  template<class T> void put(Entity entity, T value = {}, bool on = true) {
    new (record(Kind::Put, entity, componentType<T>.known(), on, sizeof(T))) T(std::move(value));
  }
  template<class T> void drop(Entity entity) { record(Kind::Drop, entity, componentType<T>.known(), false, 0); }
  // Switching a list off is skipped when it holds something by then, so nothing sleeps in it unseen.
  template<class T> void set(Entity entity, bool on) { record(Kind::Set, entity, componentType<T>.known(), on, 0); }
  // To its List<B>, which is switched on.
  template<class B> void append(Entity entity, B item) {
    new (record(Kind::Append, entity, componentType<List<B>>.known(), true, sizeof(B))) B(std::move(item));
  }
  void attach(Entity child, Entity parent);
  void destroy(Entity entity);
  // Forgets what was recorded; the handles given out by `copy` are free again.
  void clear();

private:
  friend struct World;
  enum class Kind : uint8_t { Copy, Put, Drop, Set, Append, Attach, Destroy };
  struct alignas(16) Record { // its value follows
    Entity entity;
    uint32_t bytes; // to the next record
    uint16_t type;
    Kind kind;
    bool on;

    std::byte* next() { return reinterpret_cast<std::byte*>(this) + bytes; }
  };
  struct Block;

  void* record(Kind kind, Entity entity, uint16_t type, bool on, std::size_t size) {
    const std::size_t bytes = sizeof(Record) + ((size + 15) & ~std::size_t{15});
    if (static_cast<std::size_t>(limit_ - end_) < bytes) openBlock(bytes);
    auto* const record = new (end_) Record{entity, static_cast<uint32_t>(bytes), type, kind, on};
    end_ += bytes;
    return record + 1;
  }
  void openBlock(std::size_t bytes);
  template<class Visit> void forEach(Visit&& visit);

  World& world_;
  Block* first_ = nullptr; // blocks are kept for the next frame
  Block* last_ = nullptr;
  std::byte* end_ = nullptr; // of what was recorded in the last block
  std::byte* limit_ = nullptr;
};

struct Stamp {
  uint32_t born = 0;
};

namespace detail {

enum class Ask : uint8_t { On, There, Missing };

// All values of one component type side by side. Place 0 stays empty: it belongs to whoever has no value.
struct Pool {
  static constexpr uint32_t kOff = 1u << 31;

  const ComponentType* type = nullptr;
  uint32_t* places = nullptr; // by the entity's index, with kOff while switched off; 0 is no place
  uint32_t reach = 0;         // entries in `places`
  uint32_t count = 0, room = 0;
  Entity* owners = nullptr;
  uint64_t* on = nullptr; // a bit for each place
  std::byte* values = nullptr;

  uint32_t find(Entity entity) const {
    if (entity.index >= reach) return 0;
    const uint32_t place = places[entity.index] & ~kOff;
    return owners[place] == entity ? place : 0;
  }
  void set(uint32_t place, bool isOn) const { set(owners[place].index, place, isOn); }
  void set(uint32_t index, uint32_t place, bool isOn) const {
    places[index] = isOn ? place : place | kOff;
    uint64_t& word = on[place / 64];
    word = (word & ~(uint64_t{1} << place % 64)) | uint64_t{isOn} << place % 64;
  }
  // A bit for each of the places 64 x word and up that is taken.
  uint64_t taken(uint32_t word) const {
    const uint64_t used = word < count / 64 ? ~uint64_t{0} : (uint64_t{2} << count % 64) - 1;
    return word == 0 ? used & ~uint64_t{1} : used;
  }
};

template<class Q> struct Asked {
  using Type = Q;
  static constexpr Ask kAsk = Ask::On;
};
template<class T> struct Asked<Any<T>> {
  using Type = T;
  static constexpr Ask kAsk = Ask::There;
};
template<class T> struct Asked<Not<T>> {
  using Type = T;
  static constexpr Ask kAsk = Ask::Missing;
};

// The types whose values a visitor gets.
template<class... T> struct Passed {
  template<class Visit, class Value> static void call(Visit& visit, Entity entity, Value value) {
    if constexpr (std::is_invocable_v<Visit&, Entity, T&...>) visit(entity, *value.template operator()<T>()...);
    else visit(*value.template operator()<T>()...);
  }
};
template<class... T, class Q> constexpr auto operator+(Passed<T...>, Asked<Q>) {
  using Type = typename Asked<Q>::Type;
  if constexpr (Asked<Q>::kAsk == Ask::Missing || std::is_empty_v<Type>) return Passed<T...>{};
  else return Passed<T..., Type>{};
}

template<class T, class... Q> constexpr std::size_t positionOf() {
  std::size_t i = 0;
  (void)((std::is_same_v<T, typename Asked<Q>::Type> || (++i, false)) || ...);
  return i;
}

} // namespace detail

struct World {
  static constexpr std::size_t kMostTypes = 512;

  // Their list has room for so many and is not moved in the middle of a battle.
  explicit World(uint32_t entities = 1);
  World(const World&) = delete;
  World& operator=(const World&) = delete;
  ~World();

  Changes initEnd, frameEnd; // played back at the end of the initialisation phase and of the frame
  void play(Changes& changes);

  // Created and not destroyed.
  bool alive(Entity entity) const { return entity.index < slots_.size() && slots_[entity.index].living == entity.age; }
  // Null when it has none; switched on or off makes no difference.
  template<class T> T* get(Entity entity) {
    const detail::Pool& pool = *pools_[componentType<T>.number];
    const uint32_t place = pool.find(entity);
    return place == 0 ? nullptr : reinterpret_cast<T*>(pool.values) + place;
  }
  template<class T> const T* get(Entity entity) const { return const_cast<World*>(this)->get<T>(entity); }
  // It has one that is switched on.
  template<class T> bool on(Entity entity) const {
    const detail::Pool& pool = *pools_[componentType<T>.number];
    const uint32_t place = pool.find(entity);
    return place != 0 && pool.places[entity.index] == place;
  }
  // At once, inside loops too.
  template<class T> void set(Entity entity, bool on) {
    const detail::Pool& pool = *pools_[componentType<T>.number];
    if (const uint32_t place = pool.find(entity)) pool.set(place, on);
  }

  // Values, switches and lists of any entity may change meanwhile, the set of entities and components may not.
  template<class... Q, class Visit> void each(Visit&& visit);

  // How many there are, on or off.
  template<class T> uint32_t count() const { return pools_[componentType<T>.number]->count; }
  // The singleton of its type, null when there is none.
  template<class T> T* one() {
    const detail::Pool& pool = *pools_[componentType<T>.number];
    return pool.count == 0 ? nullptr : reinterpret_cast<T*>(pool.values) + 1;
  }
  template<class T> Entity holder() const {
    const detail::Pool& pool = *pools_[componentType<T>.number];
    return pool.count == 0 ? Entity{} : pool.owners[1];
  }

  // From now on loops and the collision world pass it over; it is to be destroyed soon.
  void doom(Entity entity);
  bool doomed(Entity entity) const { return alive(entity) && doomed_[entity.index] != 0; }

  Stamp stamp() const { return {births_}; }
  // Destroys everything created since, what outlived its entity included, and empties both records.
  void sweep(Stamp stamp);
  // Ends the program when the storage contradicts itself. The sanitizer build asks often.
  void validate() const;

  // As in Changes, but at once: for view scripts, the set-up of scenes and tests, never inside a loop.
  Entity copy(const Model& model);
  template<class T> void put(Entity entity, T value = {}, bool on = true) {
    void* const room = makeRoom(entity, componentType<T>, on);
    if (room == nullptr) return;
    new (room) T(std::move(value));
    if constexpr (std::is_same_v<T, LocalTransform>) placeInWorld(entity);
  }
  template<class T> void drop(Entity entity) { dropValue(entity, componentType<T>); }
  template<class B> void append(Entity entity, B item) {
    if (List<B>* const list = get<List<B>>(entity)) {
      list->push(std::move(item));
      set<List<B>>(entity, true);
    }
  }
  void attach(Entity child, Entity parent);
  void destroy(Entity entity);

private:
  friend struct Changes;
  friend void runSystems(World&, std::span<const System>);

  struct Slot {
    uint32_t age = 0;
    uint32_t living = kNobody; // the age while alive
    uint32_t born = 0;         // 0: free
  };
  static constexpr uint32_t kNobody = ~0u;

  struct Looping {
    explicit Looping(World& world) : world(world) { ++world.loops_; }
    ~Looping() { --world.loops_; }
    World& world;
  };

  detail::Pool& poolFor(const ComponentType& type);
  void lookAhead();
  static std::size_t shortest(const detail::Pool* const* pools, const detail::Ask* asks, std::size_t count);

  bool refuse(const char* what) const;
  std::byte* playAppends(Changes::Record& first, std::byte* end);
  Entity reserve();
  void release(uint32_t index);
  void fill(Entity entity, const Model& model);
  void* append(detail::Pool& pool, Entity entity, bool on);
  void* add(Entity entity, const ComponentType& type, bool on);
  void remove(detail::Pool& pool, uint32_t index);
  bool removeAll(uint32_t index, bool mayOutlive);
  void* makeRoom(Entity entity, const ComponentType& type, bool on);
  void dropValue(Entity entity, const ComponentType& type);
  bool leaveParent(Entity child);
  void detach(Entity child);
  void placeInWorld(Entity entity);

  detail::Pool* pools_[kMostTypes];
  std::vector<Slot> slots_;
  std::vector<std::array<uint64_t, kMostTypes / 64>> owned_; // a bit for each component type that a slot has
  std::vector<uint8_t> doomed_;
  std::vector<uint32_t> free_;
  uint32_t reach_ = 1; // above the index of every entity that has ever lived
  uint32_t births_ = 0;
  uint32_t loops_ = 0;
  uint32_t ahead_ = 0; // the last pool that was looked after ahead
};

template<class... Q, class Visit> void World::each(Visit&& visit) {
  using detail::Ask;
  using Passed = decltype((detail::Passed<>{} + ... + detail::Asked<Q>{}));
  static_assert(((detail::Asked<Q>::kAsk != Ask::Missing) || ...), "a loop has to ask for something that is there");
  constexpr std::size_t count = sizeof...(Q);
  static constexpr Ask asks[] = {detail::Asked<Q>::kAsk...};
  const detail::Pool* const pools[] = {&poolFor(componentType<typename detail::Asked<Q>::Type>)...};
  const Looping looping(*this);
  const std::size_t lead = count == 1 ? 0 : shortest(pools, asks, count);
  const detail::Pool& led = *pools[lead];
  // None of these move while a loop runs.
  const Entity* const owners = led.owners;
  const uint32_t* placesOf[count];
  std::byte* values[count];
  for (std::size_t i = 0; i < count; ++i) {
    placesOf[i] = pools[i]->places;
    values[i] = pools[i]->values;
  }
  for (uint32_t word = 0; word <= led.count / 64; ++word) {
    const uint64_t taken = led.taken(word);
    const uint64_t* const asked = asks[lead] == Ask::On ? &led.on[word] : &taken;
    uint32_t bit = 0;
    for (uint64_t bits = *asked; bits != 0; bits = *asked & ~uint64_t{1} << bit) { // the visitor may switch some
      bit = static_cast<uint32_t>(std::countr_zero(bits));
      const uint32_t at = word * 64 + bit;
      const Entity entity = owners[at];
      if (doomed_[entity.index] != 0) continue;
      uint32_t places[count];
      std::size_t i = 0;
      const auto fits = [&](Ask ask) {
        const uint32_t place = i == lead ? at : placesOf[i][entity.index];
        places[i++] = place & ~detail::Pool::kOff;
        const bool isOn = static_cast<int32_t>(place) > 0;
        return ask == Ask::There ? place != 0 : isOn == (ask == Ask::On);
      };
      if (!(fits(detail::Asked<Q>::kAsk) && ...)) continue;
      Passed::call(visit, entity, [&]<class T>() {
        constexpr std::size_t i = detail::positionOf<T, Q...>();
        return reinterpret_cast<T*>(values[i]) + places[i];
      });
    }
  }
}

} // namespace engine
