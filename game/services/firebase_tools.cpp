#include "game/services/firebase_tools.h"

#include "game/services/ports.h"
#include "game/shell/dbg.h"

using namespace engine;

Task<bool> FirebaseTools::InitRoutine() {
  if (!Ports::Accounts) co_return false;
  const std::optional<std::string> problem = co_await within(Ports::Accounts->prepare(), 10, Clock::Game);
  if (problem && problem->empty()) co_return true;
  Dbg::LogError("Accounts can't be used: " + problem.value_or("no answer"));
  co_return false;
}
