// Objects shared by the whole lobby: scene loader, window manager, texts and remote configuration.
#pragma once

#include "engine/async/task.h"
#include "game/shell/remote_config.h"

#include <memory>
#include <string>
#include <string_view>

struct SceneLoader;
struct UIManager;

struct G {
  // Both exist as long as GameMain does.
  static inline std::shared_ptr<SceneLoader> SceneManager;
  static inline std::shared_ptr<::UIManager> UIManager;

  // Keys of the player's records in LocalStorage.
  static constexpr std::string_view SAVE_PLAYER = "player";
  static constexpr std::string_view SAVE_SETTING = "setting";
  static constexpr std::string_view SAVE_FIGHT = "fight";
  static constexpr std::string_view SAVE_FIGHT_TEMP = "fight_temp";

  static inline bool android = false, ios = false;
  static inline ::Cfg Cfg;

  // Requests Cfg from the web service. Returns false if some or all of the packaged values remain.
  static engine::Task<bool> InitCfg();
  // Returns a text in the player's language.
  static std::string R(std::string_view locId);
};
