// Blocks for lists, one chain of free ones for each power of two.
#include "engine/ecs/list.h"

#include <bit>

namespace engine {
namespace {

struct FreeBlock {
  FreeBlock* next;
};
FreeBlock* freeBlocks[64];

} // namespace

void* takeListMemory(std::size_t& bytes) {
  bytes = std::bit_ceil(bytes < 16 ? 16 : bytes);
  FreeBlock*& first = freeBlocks[std::countr_zero(bytes)];
  if (first == nullptr) return ::operator new(bytes);
  return std::exchange(first, first->next);
}

void giveListMemory(void* memory, std::size_t bytes) {
#ifdef __SANITIZE_ADDRESS__
  (void)bytes; // so that a late use is found
  ::operator delete(memory);
#else
  FreeBlock*& first = freeBlocks[std::countr_zero(std::bit_ceil(bytes < 16 ? 16 : bytes))];
  first = new (memory) FreeBlock{first};
#endif
}

} // namespace engine
