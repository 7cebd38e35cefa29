// The player's settings, including the language. Changes take effect immediately and are saved.
#pragma once

#include "engine/async/task.h"
#include "engine/base/fields.h"

#include <memory>
#include <string>
#include <string_view>

namespace Lobby {
struct SettingData {
  float MusicVolume = 1, AudioVolume = 1;
  bool CameraShake = true;
  bool LowQuality = false;
  // Hides damage numbers.
  bool BanHurtNumber = false;
  // Makes the hero's effects nearly transparent.
  bool EffectAlpha = false;
  bool Vibration = true;
  std::string LanguageId; // for example "en_US"; empty: the device's language
  bool IsFirstStart = true;
  // Reduces the number of effects.
  bool LowEffect = false;
  FIELDS(SettingData, MusicVolume, AudioVolume, CameraShake, LowQuality, BanHurtNumber, EffectAlpha, Vibration,
         LanguageId, IsFirstStart, LowEffect)
};
} // namespace Lobby

struct Setting {
  static Lobby::SettingData& data();
  static void Init(); // copies all settings to XGameSetting, where the running game reads them
  static void Save();
  static void Flush(); // writes pending changes immediately
  static void Clear(); // calls Flush and unloads the settings; the next access reads them again

  static float AudioVolume() { return data().AudioVolume; }
  static float MusicVolume() { return data().MusicVolume; }
  static bool CameraShake() { return data().CameraShake; }
  static bool Vibration() { return data().Vibration; }
  static bool LowQuality() { return data().LowQuality; }
  static bool BanHurtNumber() { return data().BanHurtNumber; }
  static bool EffectAlpha() { return data().EffectAlpha; }
  static bool LowEffect() { return data().LowEffect; }

  static void SetAudioVolume(float volume);
  static void SetMusicVolume(float volume);
  static void SetCameraShake(bool on);
  static void SetVibration(bool on);
  static void SetLowQuality(bool on);
  static void SetBanHurtNumber(bool hidden);
  static void SetEffectAlpha(bool transparent);
  static void SetLowEffect(bool reduced);

  // Returns a language id such as "zh_CN": the player's choice, else the device's language, else English.
  static const std::string& GetLanguageId();
  static void SetLanguageId(std::string_view languageId);     // takes effect when the lobby restarts
  static std::string GetLocalString(std::string_view textId); // returns a text in the player's language

private:
  static engine::Task<> SaveSoon();        // saves after half a second
  static inline bool savePending_ = false; // SaveSoon is waiting
  static inline std::unique_ptr<Lobby::SettingData> m_data;
};
