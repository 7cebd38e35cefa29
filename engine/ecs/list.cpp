// Blocks for lists, cut from large pieces; one chain of free ones for each power of two.
#include "engine/ecs/list.h"

#include <algorithm>
#include <bit>

namespace engine {
namespace {

constexpr std::size_t kPiece = 1 << 16, kLine = 64;

struct FreeBlock {
  FreeBlock* next;
};
[[maybe_unused]] FreeBlock* freeBlocks[64]; // not with the sanitizers, see below
[[maybe_unused]] std::byte* piece = nullptr;
[[maybe_unused]] std::size_t left = 0; // of the piece

std::size_t sizeOf(std::size_t bytes) { return std::bit_ceil(std::max(bytes, std::size_t{16})); }

} // namespace

void* takeListMemory(std::size_t& bytes) {
  bytes = sizeOf(bytes);
#ifndef __SANITIZE_ADDRESS__
  if (FreeBlock*& first = freeBlocks[std::countr_zero(bytes)]) return std::exchange(first, first->next);
  if (bytes < kPiece / 4) {
    left -= left % std::min(bytes, kLine); // none lies across two lines of the cache without need
    if (left < bytes) {
      piece = static_cast<std::byte*>(::operator new (kPiece, std::align_val_t{kLine}));
      left = kPiece;
    }
    left -= bytes;
    return piece + left;
  }
#endif
  return ::operator new (bytes, std::align_val_t{kLine});
}

void giveListMemory(void* memory, std::size_t bytes) {
#ifdef __SANITIZE_ADDRESS__
  (void)bytes; // each block on its own, so that a late use is found
  ::operator delete (memory, std::align_val_t{kLine});
#else
  FreeBlock*& first = freeBlocks[std::countr_zero(sizeOf(bytes))];
  first = new (memory) FreeBlock{first};
#endif
}

} // namespace engine
