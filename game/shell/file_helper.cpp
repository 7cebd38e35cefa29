/*
 * Converts records between plain bytes and the container format. CopyFrom scrambles first and then
 * computes the checksum over the scrambled bytes; CopyTo therefore checks the sum before it
 * restores anything. Both directions use the same XOR step.
 */
#include "game/shell/file_helper.h"

#include "engine/base/codecs.h"
#include "engine/base/random.h"

#include <array>
#include <bit>
#include <cstdint>

namespace {

// Part of the file format: with other values, no stored file can be read.
constexpr uint32_t kChecksumSeed = 0x5EED1A7E;
constexpr std::size_t kKeyLength = 2192;

// The bytes come from a fixed seed, so each run gets the same key. The generator, its seed and the
// shift belong to the file format as well.
const std::array<uint8_t, kKeyLength>& key() {
  static const auto bytes = [] {
    std::array<uint8_t, kKeyLength> values{};
    engine::Random random{0x2B9D41C7};
    for (uint8_t& byte : values) byte = static_cast<uint8_t>(random.raw() >> 13);
    return values;
  }();
  return bytes;
}

bool isContainer(std::string_view bytes) { return bytes.size() >= 3 && bytes.starts_with("PK"); }

// Three bytes for "PK" and the version, four more for the checksum from version 4, and one for the
// random byte in version 5.
std::size_t headerLength(int version) { return version == 5 ? 8 : version == 4 ? 7 : 3; }

uint32_t checksum(std::string_view scrambled) {
  uint32_t sum = kChecksumSeed;
  // The rotation makes the order of the bytes count; a plain XOR wouldn't notice two swapped
  // bytes.
  for (const char c : scrambled) sum = std::rotl(sum, 8) ^ static_cast<uint8_t>(c);
  return sum;
}

// Scrambles plain bytes, and restores scrambled ones.
std::string xorWithKey(std::string_view bytes, uint8_t extra) {
  std::string result(bytes);
  // The start in the key depends on the length: 5000 bytes begin at index 616. Scrambling keeps
  // the length, so restoring finds the same start, but only if the header has been cut off.
  std::size_t keyIndex = bytes.size() % kKeyLength;
  for (char& c : result) {
    c = static_cast<char>(static_cast<uint8_t>(c) ^ key()[keyIndex] ^ extra);
    if (++keyIndex == kKeyLength) keyIndex = 0;
  }
  return result;
}

} // namespace

std::string FileHelper::CopyFrom(std::string_view plain, int version) {
  if (isContainer(plain)) return std::string(plain);
  const char extra = version == 5 ? engine::randomBytes(1)[0] : '\0';
  const std::string scrambled = xorWithKey(plain, static_cast<uint8_t>(extra));
  std::string container = {'P', 'K', static_cast<char>(version)};
  if (version == 4 || version == 5) {
    const uint32_t sum = checksum(scrambled);
    // Lowest byte first: 0x11223344 is stored as 44 33 22 11, whatever the device's byte order.
    for (int shift = 0; shift < 32; shift += 8) container += static_cast<char>(sum >> shift);
  }
  if (version == 5) container += extra;
  return container + scrambled;
}

std::optional<std::string> FileHelper::CopyTo(std::string_view bytes) {
  if (!isContainer(bytes)) return std::string(bytes);
  const int version = static_cast<uint8_t>(bytes[2]);
  const std::size_t header = headerLength(version);
  // Must precede the reads below: a version 4 container of 6 bytes lacks a part of its checksum.
  if (bytes.size() < header) return std::nullopt;
  const std::string_view scrambled = bytes.substr(header);
  if (version == 4 || version == 5) {
    uint32_t stored = 0;
    for (std::size_t i = 0; i < 4; ++i) stored |= static_cast<uint32_t>(static_cast<uint8_t>(bytes[3 + i])) << (8 * i);
    if (stored != checksum(scrambled)) return std::nullopt;
  }
  return xorWithKey(scrambled, version == 5 ? static_cast<uint8_t>(bytes[7]) : uint8_t{0});
}
