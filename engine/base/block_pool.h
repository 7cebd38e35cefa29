// A pool of memory blocks, so that a running battle makes no system allocations. Main thread only.
#pragma once

#include <cstddef>

namespace engine {

// Returns the usable size of a block: `size` rounded up to a multiple of 64.
constexpr std::size_t blockSize(std::size_t size) { return (size + 63) & ~std::size_t{63}; }
void* allocateBlock(std::size_t size);
void freeBlock(void* block, std::size_t size);

} // namespace engine
