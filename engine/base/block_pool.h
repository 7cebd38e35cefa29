// Blocks of memory that are kept for the next ones of their size: a game in full swing asks the system for none. They
// belong to the main thread.
#pragma once

#include <cstddef>

namespace engine {

// What a block of at least this size really holds.
constexpr std::size_t blockSize(std::size_t size) { return (size + 63) & ~std::size_t{63}; }
void* allocateBlock(std::size_t size);
void freeBlock(void* block, std::size_t size);

} // namespace engine
