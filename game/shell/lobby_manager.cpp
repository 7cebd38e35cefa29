/*
 * Keeps one lobby alive at a time under Root: StartRun refuses to run while Root is set, and
 * Restart refuses while it isn't.
 */
#include "game/shell/lobby_manager.h"

#include "engine/async/task.h"
#include "engine/device/device.h"
#include "game/shell/dbg.h"

using namespace engine;

void LobbyManager::StartRun() {
  if (Root) return Dbg::LogError("js manager is already running");
  const Scope lobby = Scope::process().start([] { return Scope(); });
  lobby.start([] {
    Root = makeNode("Lobby", world);
    Root.keepAcrossScenes();
    Build(Root);
  });
}

void LobbyManager::Restart() {
  if (!Root) return Dbg::LogError("restart ts error, gameMain not instantiated");
  Root.destroy();
  // The delayed start belongs to the process scope, not to the lobby that was just destroyed.
  Scope::process().start([] { return callLater(0.2f, Clock::Real, StartRun); });
}

void LobbyManager::DelayRestart() {
  Scope::process().start([] { return callLater(0.1f, Clock::Real, Restart); });
}

void LobbyManager::Quit() { device().quit(); }
void LobbyManager::DoOpenURL(const std::string& url) { device().openUrl(url); }
