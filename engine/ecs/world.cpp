// The storage behind the entities: one dense pool for each component type, and the records of changes.
#include "engine/ecs/world.h"

#include "engine/base/log.h"
#include "engine/ecs/transform.h"

#include <algorithm>
#include <array>
#include <cstdlib>

namespace engine {

using detail::Ask;
using detail::Pool;

namespace {

void copyValue(const ComponentType& type, void* to, const void* from) {
  if (type.copy != nullptr) type.copy(to, from);
  else std::memcpy(to, from, type.size);
}
void moveValue(const ComponentType& type, void* to, void* from) {
  if (type.move != nullptr) type.move(to, from);
  else std::memcpy(to, from, type.size);
}
void endValue(const ComponentType& type, void* value) {
  if (type.end != nullptr) type.end(value);
}

const ComponentType* types[World::kMostTypes]; // by number
uint16_t typeCount = 0;

// What stands in place 0 belongs to nobody, so that looking up an absent value needs no question of its own.
constexpr Entity kNobodysOwner{0, ~0u};
Entity emptyOwners[] = {kNobodysOwner};
uint64_t emptyBits[] = {0};
Pool emptyPool{nullptr, nullptr, 0, 0, 0, emptyOwners, emptyBits, nullptr};

constexpr std::align_val_t kAlign{64};

#ifdef __SANITIZE_ADDRESS__
constexpr bool kChecked = true;
#else
constexpr bool kChecked = false;
#endif
// A battle plays back thousands of times: its start is looked at closely, the rest now and then.
bool isCheckDue() {
  static uint32_t played = 0;
  return kChecked && (++played < 500 || played % 64 == 0);
}

void demand(bool kept, const std::string& what) {
  if (kept) return;
  log(Log::Error, "entities: " + what);
  std::abort();
}

std::byte* valueAt(const Pool& pool, uint32_t place) { return pool.values + std::size_t{place} * pool.type->size; }

void setBit(uint64_t* bits, uint32_t i, bool on) {
  const uint64_t bit = uint64_t{1} << (i % 64);
  bits[i / 64] = on ? bits[i / 64] | bit : bits[i / 64] & ~bit;
}

constexpr uint32_t kFewest = 1024; // entities that a pool can look up

// Every entity index below `reach` can be looked up afterwards.
void cover(Pool& pool, uint32_t reach) {
  auto* const places = new uint32_t[reach]{};
  std::copy_n(pool.places, pool.reach, places);
  delete[] pool.places;
  pool.places = places;
  pool.reach = reach;
}

void grow(Pool& pool) {
  const uint32_t room = pool.room == 0 ? 64 : 2 * pool.room;
  auto* const owners = new Entity[room];
  auto* const on = new uint64_t[room / 64]{};
  auto* const values = static_cast<std::byte*>(::operator new (std::size_t{room} * pool.type->size, kAlign));
  owners[0] = kNobodysOwner;
  if (pool.room != 0) {
    std::copy_n(pool.owners, pool.room, owners);
    std::copy_n(pool.on, pool.room / 64, on);
    if (pool.type->move == nullptr) std::memcpy(values, pool.values, std::size_t{pool.room} * pool.type->size);
    else
      for (uint32_t i = 1; i <= pool.count; ++i)
        pool.type->move(values + std::size_t{i} * pool.type->size, valueAt(pool, i));
    delete[] pool.owners;
    delete[] pool.on;
    ::operator delete(pool.values, kAlign);
  }
  pool.owners = owners;
  pool.on = on;
  pool.values = values;
  pool.room = room;
}

} // namespace

uint16_t ComponentType::enlist() const {
  if (++typeCount == World::kMostTypes) {
    log(Log::Error, "entities: too many component types");
    std::abort();
  }
  types[typeCount] = this;
  return number = typeCount;
}

// ---- Models

struct Model::Values {
  struct Item {
    const ComponentType* type;
    void* value;
    bool on;
  };
  uint32_t users = 1;
  std::vector<Item> items;
  std::array<uint64_t, World::kMostTypes / 64> types{}; // a bit for each

  ~Values() {
    for (const Item& item : items) {
      endValue(*item.type, item.value);
      ::operator delete(item.value, kAlign);
    }
  }
  void* place(const ComponentType& type, bool on) {
    for (Item& item : items) {
      if (item.type != &type) continue;
      endValue(type, item.value);
      item.on = on;
      return item.value;
    }
    items.push_back({&type, ::operator new(type.size, kAlign), on});
    setBit(types.data(), type.known(), true);
    return items.back().value;
  }
};

Model::Model(const Model& other) : values_(other.values_) {
  if (values_ != nullptr) ++values_->users;
}

Model::~Model() {
  if (values_ != nullptr && --values_->users == 0) delete values_;
}

void* Model::place(const ComponentType& type, bool on) {
  if (values_ == nullptr) values_ = new Values;
  if (values_->users > 1) {
    auto* const own = new Values;
    for (const Values::Item& item : values_->items) copyValue(*item.type, own->place(*item.type, item.on), item.value);
    --values_->users;
    values_ = own;
  }
  return values_->place(type, on);
}

// ---- Records of changes

struct alignas(16) Changes::Block {
  Block* next = nullptr;
  std::size_t size = 0;
  std::byte* end = nullptr; // of what was recorded, once another block is in use

  std::byte* begin() { return reinterpret_cast<std::byte*>(this + 1); }
};

Changes::~Changes() {
  clear();
  while (first_ != nullptr) ::operator delete(std::exchange(first_, first_->next), kAlign);
}

void Changes::openBlock(std::size_t bytes) {
  if (last_ != nullptr) last_->end = end_;
  Block* next = last_ != nullptr ? last_->next : first_;
  if (next == nullptr || next->size < bytes) {
    const std::size_t size = std::max(bytes, std::size_t{1} << 16);
    next = new (::operator new(sizeof(Block) + size, kAlign)) Block{next, size};
    (last_ != nullptr ? last_->next : first_) = next;
  }
  last_ = next;
  end_ = next->begin();
  limit_ = end_ + next->size;
}

// Visits the records and leaves none; `visit` says where it wants to go on.
template<class Visit> void Changes::forEach(Visit&& visit) {
  if (last_ == nullptr) return;
  last_->end = end_;
  for (Block* block = first_; block != last_->next; block = block->next)
    for (std::byte* at = block->begin(); at != block->end;) at = visit(*reinterpret_cast<Record*>(at), block->end);
  last_ = nullptr;
  end_ = limit_ = nullptr;
}

Entity Changes::copy(const Model& model) {
  const Entity entity = world_.reserve();
  new (record(Kind::Copy, entity, 0, true, sizeof(Model))) Model(model);
  return entity;
}

void Changes::attach(Entity child, Entity parent) {
  new (record(Kind::Attach, child, 0, true, sizeof(Entity))) Entity(parent);
}

void Changes::destroy(Entity entity) { record(Kind::Destroy, entity, 0, false, 0); }

void Changes::clear() {
  forEach([this](Record& record, std::byte*) {
    const ComponentType* const type = types[record.type];
    void* const value = &record + 1;
    if (record.kind == Kind::Copy) {
      static_cast<Model*>(value)->~Model();
      world_.release(record.entity.index);
    }
    if (record.kind == Kind::Put) endValue(*type, value);
    if (record.kind == Kind::Append && type->endItem != nullptr) type->endItem(value);
    return record.next();
  });
}

// ---- The world

World::World(uint32_t entities) : initEnd(*this), frameEnd(*this) {
  std::fill_n(pools_, kMostTypes, &emptyPool);
  slots_.reserve(entities);
  owned_.reserve(entities);
  doomed_.reserve(entities);
  free_.reserve(entities);
  slots_.emplace_back(); // stands for none
  owned_.emplace_back();
  doomed_.push_back(0);
}

World::~World() {
  initEnd.clear();
  frameEnd.clear();
  for (Pool* pool : pools_) {
    if (pool == &emptyPool) continue;
    for (uint32_t i = 1; i <= pool->count; ++i) endValue(*pool->type, valueAt(*pool, i));
    delete[] pool->places;
    delete[] pool->owners;
    delete[] pool->on;
    ::operator delete(pool->values, kAlign);
    delete pool;
  }
}

void World::play(Changes& changes) {
  if (refuse("playing back changes")) return;
  lookAhead();
  changes.forEach([this](Changes::Record& record, std::byte* end) {
    if (record.kind == Changes::Kind::Append) return playAppends(record, end);
    const Entity entity = record.entity;
    void* const value = &record + 1;
    const ComponentType* const type = types[record.type];
    const Pool& pool = *pools_[record.type];
    switch (record.kind) {
    case Changes::Kind::Copy:
      fill(entity, *static_cast<Model*>(value));
      static_cast<Model*>(value)->~Model();
      break;
    case Changes::Kind::Put:
      if (void* const room = makeRoom(entity, *type, record.on)) {
        moveValue(*type, room, value);
        if (type == &componentType<LocalTransform>) placeInWorld(entity);
      } else endValue(*type, value);
      break;
    case Changes::Kind::Drop: dropValue(entity, *type); break;
    case Changes::Kind::Set: {
      const uint32_t place = pool.find(entity);
      if (place == 0 || !alive(entity)) break;
      if (record.on || type->empty == nullptr || type->empty(valueAt(pool, place))) pool.set(place, record.on);
      break;
    }
    case Changes::Kind::Append: break;
    case Changes::Kind::Attach: attach(entity, *static_cast<Entity*>(value)); break;
    case Changes::Kind::Destroy: destroy(entity); break;
    }
    return record.next();
  });
  if (isCheckDue()) validate();
}

void World::validate() const {
  std::size_t values = 0, owned = 0;
  for (const Pool* pool : pools_) {
    values += pool->count;
    for (uint32_t place = 1; place <= pool->count; ++place) {
      const Entity owner = pool->owners[place];
      const uint32_t entry = owner.index < pool->reach ? pool->places[owner.index] : 0;
      const bool isOn = pool->on[place / 64] >> place % 64 & 1;
      demand(entry == (isOn ? place : place | Pool::kOff), "a value is not where its owner looks for it");
      demand(alive(owner) || (pool->type->outlives && slots_[owner.index].age == owner.age),
             "a value outlives its owner");
    }
  }
  for (uint32_t index = 0; index < slots_.size(); ++index) {
    for (const uint64_t bits : owned_[index]) owned += static_cast<std::size_t>(std::popcount(bits));
    demand(slots_[index].born != 0 || slots_[index].living == kNobody, "a free place has somebody");
  }
  demand(values == owned, "there are values that nobody owns");
  for (const uint32_t index : free_) demand(slots_[index].born == 0, "somebody's place is given away");
}

// Requests and events come in hundreds, many of one type in a row.
std::byte* World::playAppends(Changes::Record& first, std::byte* end) {
  struct AnyList {
    std::byte bytes[sizeof(Children)];
  };
  const Pool pool = *pools_[first.type];
  const ComponentType type = *types[first.type];
  AnyList* const lists = reinterpret_cast<AnyList*>(pool.values);
  for (Changes::Record* record = &first;;) {
    const uint32_t index = record->entity.index, entry = index < pool.reach ? pool.places[index] : 0;
    const uint32_t place = entry & ~Pool::kOff;
    if (pool.owners[place] == record->entity) {
      type.append(lists + place, record + 1);
      if (entry != place) pool.set(place, true);
    } else if (type.endItem != nullptr) type.endItem(record + 1);
    std::byte* const next = record->next();
    record = reinterpret_cast<Changes::Record*>(next);
    if (next == end || record->type != first.type || record->kind != first.kind) return next;
  }
}

bool World::refuse(const char* what) const {
  if (loops_ == 0) return false;
  demand(!kChecked, std::string(what) + " while a loop runs over them");
  log(Log::Error, std::string("entities: ") + what + " is refused while a loop runs over them");
  return true;
}

// ---- Entities

Entity World::reserve() {
  if (free_.empty()) {
    free_.push_back(static_cast<uint32_t>(slots_.size()));
    slots_.emplace_back();
    owned_.emplace_back();
    doomed_.push_back(0);
  }
  const uint32_t index = free_.back();
  free_.pop_back();
  return {index, slots_[index].age};
}

void World::release(uint32_t index) {
  Slot& slot = slots_[index];
  ++slot.age;
  slot.living = kNobody;
  slot.born = 0;
  free_.push_back(index);
}

void World::fill(Entity entity, const Model& model) {
  slots_[entity.index].living = entity.age;
  slots_[entity.index].born = ++births_;
  reach_ = std::max(reach_, entity.index + 1);
  if (model.values_ == nullptr) return;
  owned_[entity.index] = model.values_->types;
  for (const Model::Values::Item& item : model.values_->items) {
    Pool* pool = pools_[item.type->number];
    if (pool->reach < reach_) pool = &poolFor(*item.type);
    copyValue(*item.type, append(*pool, entity, item.on), item.value);
  }
  if (get<LocalTransform>(entity) != nullptr) placeInWorld(entity);
}

Entity World::copy(const Model& model) {
  if (refuse("making an entity")) return {};
  const Entity entity = reserve();
  fill(entity, model);
  return entity;
}

void World::destroy(Entity entity) {
  if (!alive(entity) || refuse("destroying an entity")) return;
  detach(entity);
  if (const Children* const children = get<Children>(entity)) {
    const Children orphans = *children;
    for (const Entity child : orphans) detach(child);
  }
  slots_[entity.index].living = kNobody;
  doomed_[entity.index] = 0;
  if (!removeAll(entity.index, true)) release(entity.index);
}

void World::doom(Entity entity) {
  if (alive(entity)) doomed_[entity.index] = 1;
}

void World::sweep(Stamp stamp) {
  if (refuse("leaving a battle")) return;
  initEnd.clear();
  frameEnd.clear();
  for (uint32_t index = static_cast<uint32_t>(slots_.size()); --index > 0;) {
    if (slots_[index].born <= stamp.born) continue;
    if (slots_[index].living != kNobody) destroy({index, slots_[index].age});
    if (slots_[index].born == 0) continue;
    removeAll(index, false);
    release(index);
  }
  // The next battle gets its handles in the same order as this one did.
  std::sort(free_.begin(), free_.end(), std::greater{});
}

// ---- Values

Pool& World::poolFor(const ComponentType& type) {
  Pool*& pool = pools_[type.known()];
  if (pool == &emptyPool) {
    pool = new Pool{};
    pool->type = &type;
    grow(*pool);
  }
  if (pool->reach < reach_) cover(*pool, std::bit_ceil(std::max(reach_, kFewest)));
  return *pool;
}

// Once there are twice as many entities every pool needs more room to look them up. A few of them get it at a time,
// long before, so that no frame has to wait for all.
void World::lookAhead() {
  constexpr int kAtATime = 4;
  for (int i = 0; i < kAtATime && typeCount > 0; ++i) {
    ahead_ = ahead_ % typeCount + 1;
    Pool* const pool = pools_[ahead_];
    if (pool != &emptyPool && pool->reach < 2 * reach_) cover(*pool, std::bit_ceil(std::max(2 * reach_, kFewest)));
  }
}

// For who has none yet; the caller puts a value there.
void* World::append(Pool& pool, Entity entity, bool on) {
  if (pool.count + 1 == pool.room) grow(pool);
  const uint32_t place = ++pool.count;
  pool.owners[place] = entity;
  pool.set(entity.index, place, on);
  return valueAt(pool, place);
}

// The same for anybody.
void* World::add(Entity entity, const ComponentType& type, bool on) {
  Pool& pool = poolFor(type);
  const uint32_t place = pool.places[entity.index] & ~Pool::kOff;
  if (place == 0) {
    setBit(owned_[entity.index].data(), type.number, true);
    return append(pool, entity, on);
  }
  endValue(type, valueAt(pool, place));
  pool.set(place, on);
  return valueAt(pool, place);
}

// The last one takes its place.
void World::remove(Pool& pool, uint32_t index) {
  const uint32_t place = std::exchange(pool.places[index], 0) & ~Pool::kOff;
  const uint32_t last = pool.count--;
  endValue(*pool.type, valueAt(pool, place));
  if (place != last) {
    moveValue(*pool.type, valueAt(pool, place), valueAt(pool, last));
    pool.owners[place] = pool.owners[last];
    pool.set(place, pool.places[pool.owners[place].index] == last);
  }
  setBit(pool.on, last, false);
}

// True when something remains, which only what outlives its entity may.
bool World::removeAll(uint32_t index, bool mayOutlive) {
  bool remains = false;
  for (uint32_t word = 0; word < owned_[index].size(); ++word) {
    uint64_t left = 0;
    for (uint64_t bits = owned_[index][word]; bits != 0; bits &= bits - 1) {
      Pool& pool = *pools_[word * 64 + static_cast<uint32_t>(std::countr_zero(bits))];
      if (mayOutlive && pool.type->outlives) left |= bits & (~bits + 1);
      else remove(pool, index);
    }
    owned_[index][word] = left;
    remains |= left != 0;
  }
  return remains;
}

void* World::makeRoom(Entity entity, const ComponentType& type, bool on) {
  return !alive(entity) || refuse("adding a component") ? nullptr : add(entity, type, on);
}

void World::dropValue(Entity entity, const ComponentType& type) {
  Pool& pool = *pools_[type.number];
  if (pool.find(entity) == 0 || refuse("dropping a component")) return;
  remove(pool, entity.index);
  setBit(owned_[entity.index].data(), type.number, false);
  if (&type == &componentType<LocalTransform>) dropValue(entity, componentType<WorldTransform>);
  const auto& owned = owned_[entity.index];
  if (!alive(entity) && std::all_of(owned.begin(), owned.end(), [](uint64_t bits) { return bits == 0; }))
    release(entity.index);
}

std::size_t World::shortest(const Pool* const* pools, const Ask* asks, std::size_t count) {
  std::size_t best = count;
  for (std::size_t i = 0; i < count; ++i)
    if (asks[i] != Ask::Missing && (best == count || pools[i]->count < pools[best]->count)) best = i;
  return best;
}

// ---- Parents and places

void World::attach(Entity child, Entity parent) {
  if (!alive(child) || refuse("attaching an entity")) return;
  if (!parent) return detach(child);
  if (!alive(parent)) return;
  for (Entity above = parent; above;) {
    if (above == child) return log(Log::Error, "entities: one cannot be attached below itself");
    const Parent* const next = get<Parent>(above);
    above = next != nullptr ? next->entity : Entity{};
  }
  leaveParent(child);
  if (get<Children>(parent) == nullptr) put(parent, Children{});
  get<Children>(parent)->push(child);
  put(child, Parent{parent});
  placeInWorld(child);
}

bool World::leaveParent(Entity child) {
  const Parent* const parent = get<Parent>(child);
  if (parent == nullptr) return false;
  if (Children* const siblings = get<Children>(parent->entity))
    siblings->removeAt(
        static_cast<std::size_t>(std::find(siblings->begin(), siblings->end(), child) - siblings->begin()));
  drop<Parent>(child);
  return true;
}

// It stays where it was last seen.
void World::detach(Entity child) {
  if (!leaveParent(child)) return;
  if (LocalTransform* const local = get<LocalTransform>(child)) {
    const WorldTransform& world = *get<WorldTransform>(child);
    *local = {world.position, world.scale, world.rotation};
  }
}

} // namespace engine
