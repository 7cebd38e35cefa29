// All that is heard, by rows of the table "Sound": one track of music, one of surroundings, single sounds of battle and
// windows, and loops. What does not exist is passed over after a log line.
#pragma once

struct Sound {
  static void Init();

  // 0 to 1. Music follows at once; what sounds already keeps its volume.
  static float GlobalMusicVolume();
  static void SetGlobalMusicVolume(float volume);
  static float GlobalAudioVolume();
  static void SetGlobalAudioVolume(float volume);

  static void PlayMusic(int id, bool loop = true); // in place of the track before
  static void StopMusic();
  static void PauseMusic(bool paused);
  static float GetBgmTime(); // seconds to animate by; 0 without music
  static void PlayEnvironmentMusic(int id, bool loop = true);
  static void StopEnvironmentMusic();

  // Not before the row's cool-down since the last time is over.
  static void PlayBattleAudio(int soundId);
  static void PlayAudioUI(int soundId);
  static void PlayLoop(int soundId); // from its beginning when it sounds already
  static void StopLoop(int soundId);
  static bool CheckCanPlay(int soundId);

  static void ClearAll(); // whenever a scene is left: single sounds still end by themselves

  // Silence during an ad, and the end of it.
  static void CloseSound();
  static void OpenSound();
};
