/*
 * Signs the player in, as a guest or with a provider, on top of the accounts port, which may be
 * null. A provider login passes through stages: Init prepares the port, requestCredential obtains
 * a credential, ProcessFirebaseLogin exchanges it for a user, and the OnSignedIn hook decides the
 * final result. Static flags shared by all callers keep two preparations or two provider logins
 * from overlapping.
 */
#include "game/services/firebase_tools.h"

#include "engine/base/text.h"
#include "game/services/apple_auth_handler.h"
#include "game/shell/busy_guard.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/shell/player_prompts.h"

#include <algorithm>
#include <array>

using namespace engine;

namespace {

// Time-outs in seconds of game time.
constexpr float kProviderTimeout = 120, kSignInTimeout = 20;

std::optional<User> currentUser() { return Ports::Accounts ? Ports::Accounts->current() : std::nullopt; }

// Lets the player sign in at the provider. Returns nullopt if that fails or the player cancels.
Task<std::optional<Credential>> requestCredential(EProvider provider) {
  // Apple logins leave here, so the time-out and the failure message below don't cover them.
  if (provider == EProvider::Apple)
    co_return co_await AppleAuthHandler::Login(AppleAuthHandler::GenerateRandomString(32));
  const auto answer = co_await withTimeout(Ports::Accounts->providerLogin(provider, ""), kProviderTimeout, Clock::Game);
  // Three things can be missing: the answer after a time-out, its value after an error, or the
  // token inside the value.
  if (answer && *answer && !answer->value->token.empty()) co_return answer->value;
  Dbg::LogWarning(formatText("[Auth] {0} Login Error: {1}", enumName(provider), answer ? answer->error : "no answer"));
  // A value with an empty token is only logged; the player sees no message for it.
  if (!answer || !*answer) FirebaseTools::ReportFailure();
  co_return std::nullopt;
}

} // namespace

// Initializes accounts at the start of the game. Unlike Init, it repeats the initialization even if an earlier one
// succeeded.
Task<bool> FirebaseTools::InitRoutine() {
  // Without this reset, Init would return early after an earlier success.
  ready_ = false;
  return Init();
}

Task<bool> FirebaseTools::Init() {
  const BusyGuard initializing(_isInitializing);
  // Another call is already preparing the port. Wait until it releases the flag, then share its
  // result through ready_.
  if (!initializing) {
    co_await until([] { return !_isInitializing; });
    co_return ready_;
  }
  if (ready_ || !Ports::Accounts) co_return ready_;
  const std::optional<std::string> problem = co_await withTimeout(Ports::Accounts->prepare(), 10, Clock::Game);
  // An empty text means success, while no text at all means that the 10 seconds ran out. ready_ is
  // set before the guard releases its flag, so waiting callers read the final value.
  if (problem && problem->empty()) co_return ready_ = true;
  Dbg::LogError("Accounts can't be used: " + problem.value_or("no answer"));
  co_return false;
}

void FirebaseTools::Update() {
  if (Ports::Accounts) Ports::Accounts->update();
}

std::string FirebaseTools::CurrentUid() {
  const std::optional<User> user = currentUser();
  // The port's user takes precedence; the stored uid only fills in when the port reports nobody.
  return user ? user->uid : _currentUid;
}

bool FirebaseTools::HasLocalUserCache() { return ready_ && currentUser(); }

bool FirebaseTools::IsLinked() {
  const std::optional<User> user = currentUser();
  return user && !user->anonymous;
}

bool FirebaseTools::IsOffered() {
  const auto offered = [](EProvider provider) { return Ports::Accounts->offers(provider); };
  // The null check must precede any_of, because the lambda dereferences the port. A linked player
  // passes even if no provider is offered.
  return IsLinked() ||
         (Ports::Accounts && std::ranges::any_of(std::array{EProvider::Google, EProvider::Facebook}, offered));
}

bool FirebaseTools::IsLoggedInWith(EProvider provider) {
  const std::optional<User> user = currentUser();
  return user && std::ranges::count(user->providers, provider) > 0;
}

Task<std::string> FirebaseTools::SilentLogin() {
  if (!co_await Init()) co_return "";
  // A known user is returned before a guest is requested, so an existing account is never replaced
  // by a new guest.
  if (const std::optional<User> user = currentUser()) co_return user->uid;
  const std::optional<Result<User>> answer = co_await withTimeout(Ports::Accounts->signInAnonymously(), 5, Clock::Game);
  if (answer && *answer) co_return _currentUid = answer->value->uid;
  Dbg::LogError("[Auth] Anonymous Login Error: " + (answer ? answer->error : "no answer"));
  co_return "";
}

Task<bool> FirebaseTools::Login(EProvider provider) {
  // Held until the whole login has ended, including the OnSignedIn hook. A second call meanwhile
  // fails at once and without a message.
  const BusyGuard loggingIn(loggingIn_);
  if (!loggingIn) co_return false;
  if (!co_await Init()) {
    ReportFailure();
    co_return false;
  }
  if (!Ports::Accounts->offers(provider)) co_return false;
  std::optional<Credential> credential = co_await requestCredential(provider);
  co_return credential&& co_await ProcessFirebaseLogin(std::move(*credential));
}

Task<bool> FirebaseTools::ProcessFirebaseLogin(Credential credential) {
  // Copied first, because the credential is moved away below and the error log still needs the
  // provider.
  const EProvider provider = credential.provider;
  const auto answer =
      co_await withTimeout(Ports::Accounts->signInWith(std::move(credential)), kSignInTimeout, Clock::Game);
  if (answer && *answer) {
    // Set before the hook runs, so that CurrentUid can already fall back on it there.
    _currentUid = answer->value->uid;
    co_return co_await OnSignedIn();
  }
  Dbg::LogError(formatText("[Auth] {0} Process Error: {1}", enumName(provider), answer ? answer->error : "no answer"));
  ReportFailure();
  Logout(); // the sign-in could still succeed after the time-out
  co_return false;
}

void FirebaseTools::ReportFailure() {
  if (PlayerPrompts::ShowMessage) PlayerPrompts::ShowMessage(G::R("账号系统异常, 请稍后再试."));
}

void FirebaseTools::Logout() {
  if (Ports::Accounts) Ports::Accounts->signOut();
  // CurrentUid falls back on this copy, so it has to go together with the port's user.
  _currentUid.clear();
  Dbg::Log("[Auth] Logged out.");
}

void FirebaseTools::Log(std::string_view eventName) {
  // The name is copied because the caller's text may be gone when the posted function runs.
  post([name = std::string(eventName)] {
    if (Ports::Telemetry) Ports::Telemetry->event(name);
  });
}
