// What the whole lobby shares: scenes, windows, texts, the remote configuration.
#pragma once

#include "engine/async/task.h"
#include "game/shell/remote_config.h"

#include <memory>
#include <string>
#include <string_view>

struct SceneLoader;
struct UIManager;

struct G {
  // Both are there as long as the app root is.
  static inline std::shared_ptr<SceneLoader> SceneManager;
  static inline std::shared_ptr<::UIManager> UIManager;

  // Keys of the player's records in LocalStorage.
  static constexpr std::string_view SAVE_PLAYER = "player";
  static constexpr std::string_view SAVE_SETTING = "setting";
  static constexpr std::string_view SAVE_FIGHT = "fight";
  static constexpr std::string_view SAVE_FIGHT_TEMP = "fight_temp";

  static inline bool android = false, ios = false;
  static inline ::Cfg Cfg;

  // Asks the web service for Cfg; false when it keeps its defaults, wholly or in part.
  static engine::Task<bool> InitCfg();
  // The text in the player's language.
  static std::string R(std::string_view locId);
};
