/*
 * Stores the components of each type in a dense pool and applies changes to them, either at once
 * or from command buffers. Creation has two steps, reserveHandle and instantiate; a buffer does
 * the first while recording and the second during the playback. A component is registered in its
 * pool row, in the pool's lookup table and in the entity's component bits, and these must always
 * change together. An index becomes free again only when no component is left on it. Structural
 * changes are refused while a loop runs, because World::each holds plain pointers into the pools.
 */
#include "engine/ecs/world.h"

#include "engine/base/log.h"
#include "engine/ecs/transform.h"

#include <algorithm>
#include <array>
#include <cstdlib>

namespace engine {

using detail::Pool;
using detail::Requirement;

namespace {

// `to` must be raw memory, because `copy` constructs the value in place.
void copyValue(const ComponentType& type, void* to, const void* from) {
  if (type.copy != nullptr) type.copy(to, from);
  else std::memcpy(to, from, type.size);
}
// Ends the life of `from` either way: `move` destroys it, and a type without `move` needs no
// destructor.
void moveValue(const ComponentType& type, void* to, void* from) {
  if (type.move != nullptr) type.move(to, from);
  else std::memcpy(to, from, type.size);
}
void destroyValue(const ComponentType& type, void* value) {
  if (type.destroy != nullptr) type.destroy(value);
}

// Shared by all worlds, so a type has the same number in each. Number 0 is never assigned:
// types[0] stays null and pools_[0] stays the empty pool, so looking up a type without a number
// finds nothing.
const ComponentType* types[World::kMaxTypes]; // by ComponentType::number
uint16_t typeCount = 0;

// Row 0 is a dummy, so that looking up a missing component needs no branch.
constexpr Entity kNoOwner{0, ~0u};
// The dummy's generation differs from that of Entity{}, so a default handle doesn't match the
// owner of row 0 either.
Entity emptyOwners[] = {kNoOwner};
uint64_t emptyBits[] = {0};
// Takes the place of each pool that a world has not created yet. Its `lookupSize` of 0 makes
// find() return 0 for every entity, so callers need no null check.
Pool emptyPool{nullptr, nullptr, 0, 0, 0, emptyOwners, emptyBits, nullptr};

constexpr std::align_val_t kAlign{64};

#ifdef __SANITIZE_ADDRESS__
constexpr bool kChecked = true;
#else
constexpr bool kChecked = false;
#endif
// Returns whether to validate this playback: the first 500 and then every 64th, because a battle has thousands.
bool isCheckDue() {
  static uint32_t played = 0;
  return kChecked && (++played < 500 || played % 64 == 0);
}

void check(bool ok, const std::string& what) {
  if (ok) return;
  log(Log::Error, "entities: " + what);
  std::abort();
}

std::byte* valueAt(const Pool& pool, uint32_t row) { return pool.values + std::size_t{row} * pool.type->size; }

// Entry 70, for example, is bit 6 of word 1.
void setBit(uint64_t* bits, uint32_t i, bool on) {
  const uint64_t bit = uint64_t{1} << (i % 64);
  bits[i / 64] = on ? bits[i / 64] | bit : bits[i / 64] & ~bit;
}

constexpr uint32_t kMinLookupSize = 1024; // minimum size of a pool's lookup table

// Enlarges the pool's lookup table to `size` entity indices.
void growLookup(Pool& pool, uint32_t size) {
  // Filled with zeros, so that the indices beyond the old table read as having no component.
  auto* const rows = new uint32_t[size]{};
  std::copy_n(pool.rows, pool.lookupSize, rows);
  delete[] pool.rows;
  pool.rows = rows;
  pool.lookupSize = size;
}

// Doubles the rows, starting with 64. The capacity thus stays a multiple of 64, and `enabledBits`
// has exactly capacity / 64 words. The dummy takes one row, so a capacity of 64 holds 63
// components.
void grow(Pool& pool) {
  const uint32_t capacity = pool.capacity == 0 ? 64 : 2 * pool.capacity;
  auto* const owners = new Entity[capacity];
  auto* const enabledBits = new uint64_t[capacity / 64]{};
  auto* const values = static_cast<std::byte*>(::operator new (std::size_t{capacity} * pool.type->size, kAlign));
  owners[0] = kNoOwner;
  if (pool.capacity != 0) {
    std::copy_n(pool.owners, pool.capacity, owners);
    std::copy_n(pool.enabledBits, pool.capacity / 64, enabledBits);
    // Row 0 never holds a constructed value. Copying its bytes does no harm, but the loop with
    // `move` has to start at row 1.
    if (pool.type->move == nullptr) std::memcpy(values, pool.values, std::size_t{pool.capacity} * pool.type->size);
    else
      for (uint32_t i = 1; i <= pool.count; ++i)
        pool.type->move(values + std::size_t{i} * pool.type->size, valueAt(pool, i));
    delete[] pool.owners;
    delete[] pool.enabledBits;
    ::operator delete(pool.values, kAlign);
  }
  pool.owners = owners;
  pool.enabledBits = enabledBits;
  pool.values = values;
  pool.capacity = capacity;
}

} // namespace

// Numbers run from 1 to 511, which fits the 512 pools and the 512 component bits of an entity.
uint16_t ComponentType::assignNumber() const {
  if (++typeCount == World::kMaxTypes) {
    log(Log::Error, "entities: more than 511 component types");
    std::abort();
  }
  types[typeCount] = this;
  return number = typeCount;
}

// ---- Prototype

struct Prototype::Values {
  struct Item {
    const ComponentType* type;
    void* value;
    bool enabled;
  };
  // The number of prototypes that share these values, including the copies inside recorded
  // creations.
  uint32_t references = 1;
  std::vector<Item> items;
  std::array<uint64_t, World::kMaxTypes / 64> types{}; // one bit per component type

  ~Values() {
    for (const Item& item : items) {
      destroyValue(*item.type, item.value);
      ::operator delete(item.value, kAlign);
    }
  }
  // Returns raw memory in which the caller must construct the value. A type that is already
  // present keeps its memory and only loses the old value, so each type occurs once.
  void* allocateValue(const ComponentType& type, bool enabled) {
    for (Item& item : items) {
      if (item.type != &type) continue;
      destroyValue(type, item.value);
      item.enabled = enabled;
      return item.value;
    }
    items.push_back({&type, ::operator new(type.size, kAlign), enabled});
    setBit(types.data(), type.ensureNumber(), true);
    return items.back().value;
  }
};

Prototype::Prototype(const Prototype& other) : values_(other.values_) {
  if (values_ != nullptr) ++values_->references;
}

Prototype::~Prototype() {
  if (values_ != nullptr && --values_->references == 0) delete values_;
}

// Separates shared values before a change. With 2 references, the values are copied, the old
// object goes down to 1 and the copy starts at 1, so the other holder sees no change.
void* Prototype::allocateValue(const ComponentType& type, bool enabled) {
  if (values_ == nullptr) values_ = new Values;
  if (values_->references > 1) {
    auto* const own = new Values;
    for (const Values::Item& item : values_->items)
      copyValue(*item.type, own->allocateValue(*item.type, item.enabled), item.value);
    --values_->references;
    values_ = own;
  }
  return values_->allocateValue(type, enabled);
}

// ---- CommandBuffer

struct alignas(16) CommandBuffer::Block {
  Block* next = nullptr;
  std::size_t size = 0;
  std::byte* end = nullptr; // end of the records, set when the next block is opened

  // The size of the header is a multiple of 16, so the records behind it are aligned for their
  // values.
  std::byte* begin() { return reinterpret_cast<std::byte*>(this + 1); }
};

CommandBuffer::~CommandBuffer() {
  clear();
  while (first_ != nullptr) ::operator delete(std::exchange(first_, first_->next), kAlign);
}

// Continues in the next block left from an earlier playback. If there is none or it is too small,
// inserts a new block before it, and the small one stays in the chain for later records.
void CommandBuffer::openBlock(std::size_t bytes) {
  if (last_ != nullptr) last_->end = end_;
  Block* next = last_ != nullptr ? last_->next : first_;
  if (next == nullptr || next->size < bytes) {
    // Usually 65536 bytes; a record larger than that gets a block of its own size.
    const std::size_t size = std::max(bytes, std::size_t{1} << 16);
    next = new (::operator new(sizeof(Block) + size, kAlign)) Block{next, size};
    (last_ != nullptr ? last_->next : first_) = next;
  }
  last_ = next;
  end_ = next->begin();
  limit_ = end_ + next->size;
}

// Calls visit for the records in order, then empties the buffer. `visit` returns the address of the next record.
template<class Visit> void CommandBuffer::forEach(Visit&& visit) {
  if (last_ == nullptr) return;
  last_->end = end_;
  // Stops after `last_`, because the blocks behind it can only contain leftovers of earlier
  // playbacks.
  for (Block* block = first_; block != last_->next; block = block->next)
    for (std::byte* at = block->begin(); at != block->end;) at = visit(*reinterpret_cast<Record*>(at), block->end);
  // The blocks stay allocated. With both pointers null there is no room for the next record, so it
  // calls openBlock, which starts again at `first_`.
  last_ = nullptr;
  end_ = limit_ = nullptr;
}

// Reserves the handle now, but only instantiate brings the entity to life. The recorded prototype
// shares its values with the caller's, and a later change to the caller's prototype doesn't affect
// the record.
Entity CommandBuffer::create(const Prototype& prototype) {
  const Entity entity = world_.reserveHandle();
  new (record(Kind::Copy, entity, 0, true, sizeof(Prototype))) Prototype(prototype);
  return entity;
}

void CommandBuffer::attach(Entity child, Entity parent) {
  new (record(Kind::Attach, child, 0, true, sizeof(Entity))) Entity(parent);
}

void CommandBuffer::destroy(Entity entity) { record(Kind::Destroy, entity, 0, false, 0); }

void CommandBuffer::clear() {
  forEach([this](Record& record, std::byte*) {
    // Null for kinds without a component type, which are recorded with number 0. Only Put and
    // Append use it.
    const ComponentType* const type = types[record.type];
    void* const value = &record + 1;
    if (record.kind == Kind::Copy) {
      static_cast<Prototype*>(value)->~Prototype();
      // The entity never came to life, so destroy would ignore it and its index has to be returned
      // here.
      world_.releaseHandle(record.entity.index);
    }
    if (record.kind == Kind::Put) destroyValue(*type, value);
    if (record.kind == Kind::Append && type->destroyItem != nullptr) type->destroyItem(value);
    return record.next();
  });
}

// ---- World

World::World(uint32_t capacity) : initEnd(*this), frameEnd(*this) {
  std::fill_n(pools_, kMaxTypes, &emptyPool);
  slots_.reserve(capacity);
  componentBits_.reserve(capacity);
  pendingDestroy_.reserve(capacity);
  freeIndices_.reserve(capacity);
  // Its `livingGeneration` is kNotAlive, so alive() is false for the default handle, whose
  // generation is 0.
  slots_.emplace_back(); // index 0 is no entity
  componentBits_.emplace_back();
  pendingDestroy_.push_back(0);
}

World::~World() {
  // The buffers return reserved handles to `slots_`. They are members declared before the vectors
  // and so destroyed after them, which is too late for that.
  initEnd.clear();
  frameEnd.clear();
  for (Pool* pool : pools_) {
    if (pool == &emptyPool) continue;
    for (uint32_t i = 1; i <= pool->count; ++i) destroyValue(*pool->type, valueAt(*pool, i));
    delete[] pool->rows;
    delete[] pool->owners;
    delete[] pool->enabledBits;
    ::operator delete(pool->values, kAlign);
    delete pool;
  }
}

void World::playBack(CommandBuffer& commands) {
  if (refuseInLoop("playing back changes")) return;
  growLookupsAhead();
  commands.forEach([this](CommandBuffer::Record& record, std::byte* end) {
    // Handles a whole run of appends, so the address it returns may lie several records further
    // on.
    if (record.kind == CommandBuffer::Kind::Append) return playAppends(record, end);
    const Entity entity = record.entity;
    void* const value = &record + 1;
    const ComponentType* const type = types[record.type];
    const Pool& pool = *pools_[record.type];
    switch (record.kind) {
    case CommandBuffer::Kind::Copy:
      instantiate(entity, *static_cast<Prototype*>(value));
      static_cast<Prototype*>(value)->~Prototype();
      break;
    case CommandBuffer::Kind::Put:
      // Null means that the entity is no longer alive. The value is then destroyed here, because
      // forEach forgets the records without destroying anything.
      if (void* const memory = allocateValue(entity, *type, record.enabled)) {
        moveValue(*type, memory, value);
        if (type == &componentType<LocalTransform>) updateWorldTransform(entity);
      } else destroyValue(*type, value);
      break;
    // Has no alive() test, so it can also drop components that outlived their entity.
    case CommandBuffer::Kind::Drop: dropValue(entity, *type); break;
    case CommandBuffer::Kind::SetEnabled: {
      const uint32_t row = pool.find(entity);
      // find() still returns components that outlived their entity, hence the additional test.
      if (row == 0 || !alive(entity)) break;
      if (record.enabled || type->empty == nullptr || type->empty(valueAt(pool, row)))
        pool.setEnabled(row, record.enabled);
      break;
    }
    case CommandBuffer::Kind::Append: break;
    case CommandBuffer::Kind::Attach: attach(entity, *static_cast<Entity*>(value)); break;
    case CommandBuffer::Kind::Destroy: destroy(entity); break;
    }
    return record.next();
  });
  if (isCheckDue()) validate();
}

// Compares each row with the lookup entry of its owner, then the total number of rows with the
// total number of component bits. A row without its bit, or a bit without its row, changes only
// one of the two sums.
void World::validate() const {
  std::size_t componentsInPools = 0, componentsOfEntities = 0;
  for (const Pool* pool : pools_) {
    componentsInPools += pool->count;
    for (uint32_t row = 1; row <= pool->count; ++row) {
      const Entity owner = pool->owners[row];
      // An owner beyond the table yields 0, which equals no row from 1 on, so the check below
      // fails.
      const uint32_t entry = owner.index < pool->lookupSize ? pool->rows[owner.index] : 0;
      const bool isOn = pool->enabledBits[row / 64] >> row % 64 & 1;
      check(entry == (isOn ? row : row | Pool::kDisabled), "a pool row and its owner's lookup entry disagree");
      // A slot keeps its generation until its last component is gone, so the owner of an outliving
      // component must still match it.
      check(alive(owner) || (pool->type->outlives && slots_[owner.index].generation == owner.generation),
            "a component remains although its entity is destroyed");
    }
  }
  for (uint32_t index = 0; index < slots_.size(); ++index) {
    for (const uint64_t bits : componentBits_[index])
      componentsOfEntities += static_cast<std::size_t>(std::popcount(bits));
    check(slots_[index].sequence != 0 || slots_[index].livingGeneration == kNotAlive,
          "a free slot holds a living entity");
  }
  check(componentsInPools == componentsOfEntities, "pool sizes and the entities' component bits disagree");
  for (const uint32_t index : freeIndices_) check(slots_[index].sequence == 0, "a slot in use is in the free list");
}

// Plays back consecutive appends to lists of one type in one go. This is faster, because systems append hundreds of
// requests and events per frame. Returns the address of the next record.
std::byte* World::playAppends(CommandBuffer::Record& first, std::byte* end) {
  // All lists have this size, whatever their items are.
  struct AnyList {
    std::byte bytes[sizeof(Children)];
  };
  // This copy points to the same arrays, so setEnabled changes the real pool. Appending to lists
  // adds no rows, so the pointers stay valid during the run.
  const Pool pool = *pools_[first.type];
  const ComponentType type = *types[first.type];
  AnyList* const lists = reinterpret_cast<AnyList*>(pool.values);
  for (CommandBuffer::Record* record = &first;;) {
    const uint32_t index = record->entity.index, entry = index < pool.lookupSize ? pool.rows[index] : 0;
    const uint32_t row = entry & ~Pool::kDisabled;
    // An entity without the list leads to row 0, whose dummy owner equals neither a real handle
    // nor Entity{}.
    if (pool.owners[row] == record->entity) {
      type.append(lists + row, record + 1);
      // The two differ only by kDisabled, so the list was disabled.
      if (entry != row) pool.setEnabled(row, true);
    } else if (type.destroyItem != nullptr) type.destroyItem(record + 1);
    std::byte* const next = record->next();
    record = reinterpret_cast<CommandBuffer::Record*>(next);
    // `next == end` has to be tested first, because there is no record to read at the end of a
    // block.
    if (next == end || record->type != first.type || record->kind != first.kind) return next;
  }
}

bool World::refuseInLoop(const char* what) const {
  if (activeLoops_ == 0) return false;
  // Sanitizer builds abort here. Other builds log the error, and the caller skips the change.
  check(!kChecked, std::string(what) + " inside World::each");
  log(Log::Error, std::string("entities: ") + what + " is not allowed inside World::each");
  return true;
}

// ---- Entities

Entity World::reserveHandle() {
  // A new index first goes through the free list, so both cases continue alike. The vectors
  // indexed by entity grow together.
  if (freeIndices_.empty()) {
    freeIndices_.push_back(static_cast<uint32_t>(slots_.size()));
    slots_.emplace_back();
    componentBits_.emplace_back();
    pendingDestroy_.push_back(0);
  }
  const uint32_t index = freeIndices_.back();
  freeIndices_.pop_back();
  return {index, slots_[index].generation};
}

// The next generation makes old handles to this index fail alive(). No component may remain,
// because add looks only at the index and would take it for one of the next entity.
void World::releaseHandle(uint32_t index) {
  Slot& slot = slots_[index];
  ++slot.generation;
  slot.livingGeneration = kNotAlive;
  slot.sequence = 0;
  freeIndices_.push_back(index);
}

void World::instantiate(Entity entity, const Prototype& prototype) {
  slots_[entity.index].livingGeneration = entity.generation;
  slots_[entity.index].sequence = ++lastSequence_;
  indexLimit_ = std::max(indexLimit_, entity.index + 1);
  if (prototype.values_ == nullptr) return;
  // Sets the bits of all components at once, because append doesn't set them.
  componentBits_[entity.index] = prototype.values_->types;
  for (const Prototype::Values::Item& item : prototype.values_->items) {
    Pool* pool = pools_[item.type->number];
    // The empty pool has a `lookupSize` of 0, so this also covers a type that the world has not
    // stored yet. poolFor then creates its pool.
    if (pool->lookupSize < indexLimit_) pool = &poolFor(*item.type);
    copyValue(*item.type, append(*pool, entity, item.enabled), item.value);
  }
  if (get<LocalTransform>(entity) != nullptr) updateWorldTransform(entity);
}

Entity World::create(const Prototype& prototype) {
  if (refuseInLoop("creating an entity")) return {};
  const Entity entity = reserveHandle();
  instantiate(entity, prototype);
  return entity;
}

void World::destroy(Entity entity) {
  if (!alive(entity) || refuseInLoop("destroying an entity")) return;
  // Must happen while the entity is alive. For a dead entity, dropValue frees the index along with
  // the last component, and the end of this function would free it a second time.
  detach(entity);
  if (const Children* const children = get<Children>(entity)) {
    // A copy, because each detach removes the child from the original list.
    const Children orphans = *children;
    for (const Entity child : orphans) detach(child);
  }
  slots_[entity.index].livingGeneration = kNotAlive;
  pendingDestroy_[entity.index] = 0;
  // If a component outlives the entity, the slot stays in use until dropValue or sweep removes the
  // last one.
  if (!removeAll(entity.index, true)) releaseHandle(entity.index);
}

void World::markForDestroy(Entity entity) {
  if (alive(entity)) pendingDestroy_[entity.index] = 1;
}

void World::sweep(CreationStamp stamp) {
  if (refuseInLoop("sweeping entities")) return;
  // Returns the reserved handles first. Their slots have sequence 0, so the loop below would pass
  // over them.
  initEnd.clear();
  frameEnd.clear();
  for (uint32_t index = static_cast<uint32_t>(slots_.size()); --index > 0;) {
    // Free slots have sequence 0, so they are skipped here as well.
    if (slots_[index].sequence <= stamp.sequence) continue;
    if (slots_[index].livingGeneration != kNotAlive) destroy({index, slots_[index].generation});
    // destroy has released the slot unless some components outlived the entity. Those, and any
    // left by an earlier destroy, are removed now.
    if (slots_[index].sequence == 0) continue;
    removeAll(index, false);
    releaseHandle(index);
  }
  // Sorts the free indices, so that the next battle gets the same handles in the same order.
  std::sort(freeIndices_.begin(), freeIndices_.end(), std::greater{});
}

// ---- Components

Pool& World::poolFor(const ComponentType& type) {
  // A reference to the array element, so that the assignment below installs the new pool.
  Pool*& pool = pools_[type.ensureNumber()];
  if (pool == &emptyPool) {
    pool = new Pool{};
    pool->type = &type;
    grow(*pool);
  }
  // Sizes are powers of two from 1024 on: a limit of 1025 leads to 2048 entries.
  if (pool->lookupSize < indexLimit_) growLookup(*pool, std::bit_ceil(std::max(indexLimit_, kMinLookupSize)));
  return *pool;
}

// A lookup table doubles its size when the entities outgrow it. Each playback enlarges up to four tables in advance, so
// that no single frame has to enlarge all of them.
void World::growLookupsAhead() {
  constexpr int kPoolsPerCall = 4;
  for (int i = 0; i < kPoolsPerCall && typeCount > 0; ++i) {
    // Goes round the assigned numbers: with 3 types 1, 2, 3 and then 1 again.
    lastGrownPool_ = lastGrownPool_ % typeCount + 1;
    Pool* const pool = pools_[lastGrownPool_];
    // With a limit of 600, for example, a table of 1024 entries is below 1200 and grows to 2048,
    // although it still has room.
    if (pool != &emptyPool && pool->lookupSize < 2 * indexLimit_)
      growLookup(*pool, std::bit_ceil(std::max(2 * indexLimit_, kMinLookupSize)));
  }
}

// Adds a component that the entity does not have yet. Returns uninitialised memory for its value.
void* World::append(Pool& pool, Entity entity, bool enabled) {
  if (pool.count + 1 == pool.capacity) grow(pool);
  const uint32_t row = ++pool.count;
  pool.owners[row] = entity;
  pool.setEnabled(entity.index, row, enabled);
  return valueAt(pool, row);
}

// Adds or replaces a component. Returns uninitialised memory for its value.
void* World::add(Entity entity, const ComponentType& type, bool enabled) {
  // poolFor also makes the lookup table cover the entity's index, which the next line relies on.
  Pool& pool = poolFor(type);
  const uint32_t row = pool.rows[entity.index] & ~Pool::kDisabled;
  if (row == 0) {
    setBit(componentBits_[entity.index].data(), type.number, true);
    return append(pool, entity, enabled);
  }
  // A replaced component keeps its row, so only the old value has to go.
  destroyValue(type, valueAt(pool, row));
  pool.setEnabled(row, enabled);
  return valueAt(pool, row);
}

// Removes an entity's component. The last row of the pool moves into the gap.
void World::remove(Pool& pool, uint32_t index) {
  // Clears the lookup entry; the component bit is left to the callers.
  const uint32_t row = std::exchange(pool.rows[index], 0) & ~Pool::kDisabled;
  const uint32_t last = pool.count--;
  destroyValue(*pool.type, valueAt(pool, row));
  if (row != last) {
    moveValue(*pool.type, valueAt(pool, row), valueAt(pool, last));
    pool.owners[row] = pool.owners[last];
    // The moved component's entry still contains its old row. It equals `last` only if the
    // component is enabled, since a disabled entry also has kDisabled set. If row 9 moves to row
    // 4, an entry of 9 becomes 4, and a disabled one becomes 4 with kDisabled.
    pool.setEnabled(row, pool.rows[pool.owners[row].index] == last);
  }
  // World::each reads these bits without comparing them with `count`, so a bit left behind could
  // lead it to a row that is no longer in use.
  setBit(pool.enabledBits, last, false);
}

// With `mayOutlive`, keeps the components that outlive their entity. Returns whether any remain.
bool World::removeAll(uint32_t index, bool mayOutlive) {
  bool remains = false;
  for (uint32_t word = 0; word < componentBits_[index].size(); ++word) {
    uint64_t remaining = 0;
    // Takes one set bit per step, from the lowest up. For 12 (binary 1100), `bits & (~bits + 1)`
    // is 4, the bit kept for an outliving component, and `bits & (bits - 1)` leaves 8 for the next
    // step.
    for (uint64_t bits = componentBits_[index][word]; bits != 0; bits &= bits - 1) {
      Pool& pool = *pools_[word * 64 + static_cast<uint32_t>(std::countr_zero(bits))];
      if (mayOutlive && pool.type->outlives) remaining |= bits & (~bits + 1);
      else remove(pool, index);
    }
    componentBits_[index][word] = remaining;
    remains |= remaining != 0;
  }
  return remains;
}

// Null means that nothing was added. Otherwise the caller must construct a value in the memory,
// because the row already counts as used.
void* World::allocateValue(Entity entity, const ComponentType& type, bool enabled) {
  return !alive(entity) || refuseInLoop("adding a component") ? nullptr : add(entity, type, enabled);
}

void World::dropValue(Entity entity, const ComponentType& type) {
  Pool& pool = *pools_[type.number];
  // The lookup comes first, so dropping a missing component is not reported as an error, even
  // inside a loop.
  if (pool.find(entity) == 0 || refuseInLoop("removing a component")) return;
  remove(pool, entity.index);
  setBit(componentBits_[entity.index].data(), type.number, false);
  // The two transforms go together; detach relies on finding a WorldTransform wherever there is a
  // LocalTransform.
  if (&type == &componentType<LocalTransform>) dropValue(entity, componentType<WorldTransform>);
  // Only its remaining components kept the slot of a dead entity in use, so the index is freed
  // with the last one.
  const auto& owned = componentBits_[entity.index];
  if (!alive(entity) && std::all_of(owned.begin(), owned.end(), [](uint64_t bits) { return bits == 0; }))
    releaseHandle(entity.index);
}

// Skips Not<> terms, because their pools don't list the entities that lack the component. On a tie
// the earlier term wins: counts of 300, 20 and 20 give index 1.
std::size_t World::smallestPool(const Pool* const* pools, const Requirement* requirements, std::size_t count) {
  std::size_t best = count;
  for (std::size_t i = 0; i < count; ++i)
    if (requirements[i] != Requirement::NotEnabled && (best == count || pools[i]->count < pools[best]->count)) best = i;
  return best;
}

// ---- Parents and transforms

void World::attach(Entity child, Entity parent) {
  if (!alive(child) || refuseInLoop("attaching an entity")) return;
  if (!parent) return detach(child);
  if (!alive(parent)) return;
  // Walks up from the new parent to the root. If the child were among these ancestors, the
  // hierarchy would become a cycle and updateWorldTransform would never finish.
  for (Entity ancestor = parent; ancestor;) {
    if (ancestor == child) return log(Log::Error, "entities: an entity can't be attached to itself or its descendant");
    const Parent* const next = get<Parent>(ancestor);
    ancestor = next != nullptr ? next->entity : Entity{};
  }
  // Also done if the parent stays the same, in which case the child moves to the end of the list.
  removeFromParent(child);
  if (get<Children>(parent) == nullptr) put(parent, Children{});
  get<Children>(parent)->push(child);
  put(child, Parent{parent});
  // The local transform keeps its values but is now relative to the new parent, so the world
  // transforms of the child and its descendants have to follow.
  updateWorldTransform(child);
}

bool World::removeFromParent(Entity child) {
  const Parent* const parent = get<Parent>(child);
  if (parent == nullptr) return false;
  if (Children* const siblings = get<Children>(parent->entity))
    siblings->removeAt(
        static_cast<std::size_t>(std::find(siblings->begin(), siblings->end(), child) - siblings->begin()));
  // Comes last, because `parent` points into the pool from which this removes a row.
  drop<Parent>(child);
  return true;
}

// Removes a child from its parent. The child keeps its last world transform.
void World::detach(Entity child) {
  if (!removeFromParent(child)) return;
  // Without a parent, the local transform is the world transform, so taking over the last world
  // values keeps the child in place.
  if (LocalTransform* const local = get<LocalTransform>(child)) {
    const WorldTransform& world = *get<WorldTransform>(child);
    *local = {world.position, world.scale, world.rotation};
  }
}

} // namespace engine
