// Sign in with Apple: one request at a time. What comes back is bound to a secret of the caller's, of which Apple only
// learns the digest.
#pragma once

#include "engine/async/task.h"
#include "game/services/ports.h"

#include <optional>
#include <string>
#include <string_view>

struct AppleAuthHandler {
  // Nothing when he doesn't want to, when it takes too long, or while another request runs.
  static engine::Task<std::optional<Credential>> Login(std::string rawNonce);

  static std::string GenerateRandomString(int length);
  static std::string GenerateSHA256NonceFromRawNonce(std::string_view rawNonce);

private:
  static inline bool _isProcessing = false;
};
