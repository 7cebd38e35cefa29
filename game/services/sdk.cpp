#include "game/services/sdk.h"

#include "engine/async/task.h"
#include "game/services/ports.h"

void Lobby::Sdk::ReportScore(const std::string& rankName, int64_t score) {
  if (!Ports::GameCentre || !Ports::GameCentre->signedIn()) return;
  engine::Scope::process().start([&] { return Ports::GameCentre->submit(rankName, score); });
}
