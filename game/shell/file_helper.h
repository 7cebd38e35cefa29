// The container that the player's records lie in: "PK", a version, and the scrambled bytes. It keeps nobody out who
// wants in; it hides nothing that has to stay secret.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace FileHelper {

// Version 3 has no checksum, 4 has one, 5 has one and a random byte. What is a container already stays as it is.
std::string CopyFrom(std::string_view plain, int version = 3);
// Bytes that are no container are their own content. Nothing when the container is damaged.
std::optional<std::string> CopyTo(std::string_view bytes);

} // namespace FileHelper
