// File format of the player's records: "PK", a version, and the obfuscated bytes. This is no encryption, so don't store
// secrets in it.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace FileHelper {

// Packs `plain` into a container. Version 3 has no checksum, 4 has one, 5 has one and a random byte. Returns data that
// is already a container unchanged.
std::string CopyFrom(std::string_view plain, int version = 3);
// Unpacks a container. Returns other data unchanged, and nullopt if the container is damaged.
std::optional<std::string> CopyTo(std::string_view bytes);

} // namespace FileHelper
