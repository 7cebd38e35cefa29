// Blocks of up to 4 kB are cut from 64 kB chunks, so that blocks allocated together are adjacent in memory.
#include "engine/base/block_pool.h"

#include <new>
#include <utility>

namespace engine {

#ifdef __SANITIZE_ADDRESS__
// No pool here: AddressSanitizer detects stale pointers only if each block is really freed.
void* allocateBlock(std::size_t size) { return ::operator new(size); }
void freeBlock(void* block, std::size_t) { ::operator delete(block); }
#else

namespace {

constexpr std::size_t kMaxPooledSize = 4096, kChunkSize = 1 << 16;
constexpr std::align_val_t kAlign{64};

struct FreeBlock {
  FreeBlock* next;
};
// Lists of free blocks, by block size / 64.
FreeBlock* freeBlocks[kMaxPooledSize / 64 + 1];
std::byte* chunk = nullptr;
std::size_t chunkLeft = 0; // unused bytes at the start of `chunk`

} // namespace

void* allocateBlock(std::size_t size) {
  size = blockSize(size);
  if (size > kMaxPooledSize) return ::operator new(size, kAlign);
  if (FreeBlock*& first = freeBlocks[size / 64]) return std::exchange(first, first->next);
  if (chunkLeft < size) {
    chunk = static_cast<std::byte*>(::operator new(kChunkSize, kAlign));
    chunkLeft = kChunkSize;
  }
  chunkLeft -= size;
  return chunk + chunkLeft;
}

// Not inlined, or the compiler reports a coroutine's `new` and this `delete` as mismatched.
[[gnu::noinline]] void freeBlock(void* block, std::size_t size) {
  size = blockSize(size);
  if (size > kMaxPooledSize) return ::operator delete(block, kAlign);
  freeBlocks[size / 64] = new (block) FreeBlock{freeBlocks[size / 64]};
}

#endif

} // namespace engine
