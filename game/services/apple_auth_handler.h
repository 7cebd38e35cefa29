// Sign-in with Apple, one request at a time. The result is bound to the caller's nonce, of which Apple receives only
// the hash.
#pragma once

#include "engine/async/task.h"
#include "game/services/ports.h"

#include <optional>
#include <string>
#include <string_view>

struct AppleAuthHandler {
  // Returns nullopt if the player cancels, on failure or time-out, and while another request runs.
  static engine::Task<std::optional<Credential>> Login(std::string rawNonce);

  static std::string GenerateRandomString(int length); // for nonces
  static std::string GenerateSHA256NonceFromRawNonce(std::string_view rawNonce);

private:
  static inline bool _isProcessing = false;
};
