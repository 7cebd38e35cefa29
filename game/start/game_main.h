// The root of the lobby, which updates all its systems each frame. Restarting the lobby creates a new GameMain and
// reloads the player's records.
#pragma once

#include "engine/scene/behaviour.h"
#include "game/shell/data_transfer.h"

#include <vector>

struct GameMain : engine::Behaviour {
  static constexpr int order = -1; // updated before the windows' scripts
  static inline engine::Ref<GameMain> Inst;

  void created() override;
  void update(float dt) override;
  void destroyed() override;

private:
  void UpdateToLobbyEvents();  // handles the events that the battle has sent to the lobby
  void UpdateRedDot(float dt); // also checks the season pass and the login day
  void UpdateConfiguration(float dt);

  // Seconds since the last refresh of the red dots, and since the last request for the configuration.
  float m_redUpdateTimer = 0, sinceConfigRequest_ = 0;
  int appEventListener_ = 0;
  std::vector<EventData> events_; // battle events that are handled in this frame
};
