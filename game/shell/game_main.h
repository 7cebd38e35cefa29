// The app root: it drives the lobby frame by frame. Restarting it builds the lobby anew from the player's records.
#pragma once

#include "engine/scene/behaviour.h"
#include "game/shell/data_transfer.h"

#include <string>
#include <string_view>
#include <vector>

struct GameMain : engine::Behaviour {
  static constexpr int order = -1; // before the windows' own scripts
  static inline engine::Ref<GameMain> Inst;

  void created() override;
  void update(float dt) override;
  void destroyed() override;

private:
  void UpdateToLobbyEvents();
  void UpdateRedDot(float dt);
  void UpdateConfiguration(float dt);

  float m_redUpdateTimer = 0, sinceAsked_ = 0;
  int notices_ = 0;
  std::vector<EventData> events_; // of this frame
};

struct LobbyManager {
  static void StartRun();
  static void Restart();
  static void DelayRestart(); // after a moment in which the window that asked for it can close
  static void Quit();
  static void DoOpenURL(const std::string& url);
  static bool IsDisposed() { return !GameMain::Inst; }
};

// The battle rests as long as anybody has a reason for it.
struct PauseHelper {
  static void Pause(std::string_view from);
  static void UnPause(std::string_view from);
  static void ResetPause();
  static bool isPausing() { return !pauseData.empty(); }
  static bool inPause(std::string_view from);

private:
  static inline std::vector<std::string> pauseData;
};

// Holds a reason for as long as it lives.
class PauseReason {
public:
  explicit PauseReason(std::string_view from) : from_(from) { PauseHelper::Pause(from); }
  ~PauseReason() { PauseHelper::UnPause(from_); }
  PauseReason(const PauseReason&) = delete;

private:
  std::string_view from_; // a literal
};
