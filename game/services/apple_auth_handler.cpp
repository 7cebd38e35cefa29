/*
 * Login hashes the caller's nonce, asks the account port for an Apple credential and puts the raw
 * nonce into it, so that the receiver can match it with the hash. Each way out without a
 * credential gives nullopt, and the guard frees the busy flag on all of them. GenerateRandomString
 * makes nonces.
 */
#include "game/services/apple_auth_handler.h"

#include "engine/base/codecs.h"
#include "game/services/firebase_tools.h"
#include "game/shell/busy_guard.h"
#include "game/shell/dbg.h"

#include <stdexcept>

using namespace engine;

namespace {

constexpr float kLoginTimeout = 120; // seconds of game time
constexpr std::string_view kLetters = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz-.";
static_assert(kLetters.size() == 64); // a divisor of 256, so that all characters are equally likely

} // namespace

Task<std::optional<Credential>> AppleAuthHandler::Login(std::string rawNonce) {
  const BusyGuard processing(_isProcessing);
  if (!processing) {
    Dbg::LogWarning("[AppleAuth] Login is already in progress.");
    co_return std::nullopt;
  }
  if (!Ports::Accounts || !Ports::Accounts->offers(EProvider::Apple)) {
    Dbg::LogError("[AppleAuth] Not support current platform");
    co_return std::nullopt;
  }
  // Hashes a view of the nonce, because the raw text is still needed for the credential after the
  // answer.
  std::string hash = GenerateSHA256NonceFromRawNonce(rawNonce);
  auto answer = co_await withTimeout(Ports::Accounts->providerLogin(EProvider::Apple, std::move(hash)), kLoginTimeout,
                                     Clock::Game);
  if (!answer || !*answer) {
    Dbg::LogError("[AppleAuth] Login failed: " + (answer ? answer->error : "no answer"));
    FirebaseTools::ReportFailure();
    co_return std::nullopt;
  }
  // An answer without a token ends quietly, with neither a log entry nor a failure report.
  if (answer->value->token.empty()) co_return std::nullopt;
  answer->value->nonce = std::move(rawNonce);
  co_return std::move(answer->value);
}

std::string AppleAuthHandler::GenerateRandomString(int length) {
  if (length <= 0) throw std::invalid_argument("Expected nonce to have positive length");
  std::string text = randomBytes(static_cast<std::size_t>(length));
  // The cast keeps the index from going negative where char is signed: byte 200 gives 200 % 64 =
  // 8, the character '8'.
  for (char& letter : text) letter = kLetters[static_cast<unsigned char>(letter) % kLetters.size()];
  return text;
}

std::string AppleAuthHandler::GenerateSHA256NonceFromRawNonce(std::string_view rawNonce) { return sha256(rawNonce); }
