// An arena. Blocks added during a frame are merged into one at its end, so that later frames need no allocation.
#include "engine/base/frame_memory.h"

#include <sanitizer/asan_interface.h>

#include <algorithm>
#include <memory>
#include <vector>

namespace engine {
namespace {

struct Block {
  std::unique_ptr<std::byte[]> bytes;
  std::size_t size = 0;
};

struct Arena {
  std::vector<Block> blocks; // the last one is in use
  std::size_t used = 0;      // bytes of the last block

  void addBlock(std::size_t size) {
    blocks.push_back({std::make_unique_for_overwrite<std::byte[]>(size), size});
    ASAN_POISON_MEMORY_REGION(blocks.back().bytes.get(), size);
    used = 0;
  }
};

Arena& arena() {
  static Arena arena;
  return arena;
}

} // namespace

void* frameMemory(std::size_t bytes) {
  Arena& current = arena();
  bytes = (bytes + 15) & ~std::size_t{15};
  if (current.blocks.empty() || current.blocks.back().size - current.used < bytes)
    current.addBlock(std::max(bytes, std::size_t{1} << 18));
  std::byte* const memory = current.blocks.back().bytes.get() + current.used;
  ASAN_UNPOISON_MEMORY_REGION(memory, bytes);
  current.used += bytes;
  return memory;
}

void clearFrameMemory() {
  Arena& current = arena();
  if (current.blocks.empty()) return;
  if (current.blocks.size() > 1) {
    std::size_t totalSize = 0;
    for (const Block& block : current.blocks) totalSize += block.size;
    current.blocks.clear();
    current.addBlock(totalSize);
  }
  ASAN_POISON_MEMORY_REGION(current.blocks.back().bytes.get(), current.blocks.back().size);
  current.used = 0;
}

} // namespace engine
