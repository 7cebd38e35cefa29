// The player's settings, as the running game uses them. Updated by Setting whenever they are loaded or changed.
#pragma once

#include <string>

enum class EResolution : int { Low, Mid, High };

struct XGameSetting {
  static inline std::string LanguageBranch = "en_US"; // "zh_CN", "ar_AE" and so on
  static inline bool CameraShake = true;
  static inline bool Vibration = true;
  static inline bool EffectAlpha = false;   // makes the hero's effects nearly transparent
  static inline bool BanHurtNumber = false; // hides damage numbers
  static inline bool LowEffect = false;     // reduces the number of effects

  static bool LowQuality();
  static void SetLowQuality(bool on); // also lowers the resolution on phones
  static void SetAudioVolume(float volume);
  static void SetMusicVolume(float volume);

  static void RefreshGameResolutions(EResolution resolution); // sets the render resolution on phones
  static const std::string& GetSystemLanguage();              // English name, such as "German"
};

struct PhoneVibrateHelper {
  // Vibrates unless the player has disabled it. Patterns: 0 touch, 1 success, 2 warning, 3 failure, 4 to 6 light to
  // heavy impact.
  static void Vibrate(int pattern);
};
