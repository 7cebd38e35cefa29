#include "game/services/firebase_tools.h"

#include "game/services/ports.h"
#include "game/shell/dbg.h"

using namespace engine;

namespace {

std::optional<User> currentUser() { return Ports::Accounts ? Ports::Accounts->current() : std::nullopt; }

} // namespace

Task<bool> FirebaseTools::InitRoutine() {
  ready_ = false;
  if (!Ports::Accounts) co_return false;
  const std::optional<std::string> problem = co_await within(Ports::Accounts->prepare(), 10, Clock::Game);
  if (problem && problem->empty()) co_return ready_ = true;
  Dbg::LogError("Accounts can't be used: " + problem.value_or("no answer"));
  co_return false;
}

std::string FirebaseTools::CurrentUid() {
  const std::optional<User> user = currentUser();
  return user ? user->uid : _currentUid;
}

bool FirebaseTools::HasLocalUserCache() { return ready_ && currentUser(); }

bool FirebaseTools::IsLinked() {
  const std::optional<User> user = currentUser();
  return user && !user->anonymous;
}

Task<std::string> FirebaseTools::SilentLogin() {
  if (!ready_ && !co_await InitRoutine()) co_return "";
  if (const std::optional<User> user = currentUser()) co_return user->uid;
  const std::optional<Answer<User>> answer = co_await within(Ports::Accounts->signInAnonymously(), 5, Clock::Game);
  if (answer && *answer) co_return _currentUid = answer->value->uid;
  Dbg::LogError("[Auth] Anonymous Login Error: " + (answer ? answer->error : "no answer"));
  co_return "";
}

void FirebaseTools::Logout() {
  if (Ports::Accounts) Ports::Accounts->signOut();
  _currentUid.clear();
}

void FirebaseTools::Log(std::string_view eventName) {
  post([name = std::string(eventName)] {
    if (Ports::Telemetry) Ports::Telemetry->event(name);
  });
}
