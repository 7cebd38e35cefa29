// What the player has set, as the running game reads it. The settings write it whenever they are loaded or changed.
#pragma once

#include <string>

enum class EResolution : int { Low, Mid, High };

struct XGameSetting {
  static inline std::string LanguageBranch = "en_US"; // "zh_CN", "ar_AE" and so on
  static inline bool CameraShake = true;
  static inline bool Vibration = true;
  static inline bool EffectAlpha = false;   // the hero's effects are nearly transparent
  static inline bool BanHurtNumber = false; // no damage numbers
  static inline bool LowEffect = false;     // few effects

  static bool LowQuality();
  static void SetLowQuality(bool on); // phones draw fewer pixels then
  static void SetAudioVolume(float volume);
  static void SetMusicVolume(float volume);

  static void RefreshGameResolutions(EResolution resolution);
  static const std::string& GetSystemLanguage(); // by its English name
};

struct PhoneVibrateHelper {
  // 0 a touch, 1 success, 2 warning, 3 failure, 4 to 6 a light to a heavy push. Only when the player likes it.
  static void Vibrate(int pattern);
};
