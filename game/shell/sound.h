// Plays the sounds of the table "Sound": a music track, an ambient track, single sounds of battle and windows, and
// loops. Missing sounds are logged and skipped.
#pragma once

struct Sound {
  static void Init();

  // Volumes, 0 to 1. A change affects the playing music immediately, but not other sounds that are already playing.
  static float GlobalMusicVolume();
  static void SetGlobalMusicVolume(float volume);
  static float GlobalAudioVolume();
  static void SetGlobalAudioVolume(float volume);

  static void PlayMusic(int id, bool loop = true); // replaces the current track
  static void StopMusic();
  static void PauseMusic(bool paused);
  static float GetBgmTime(); // playback position for animations, in seconds; 0 without music
  static void PlayEnvironmentMusic(int id, bool loop = true);
  static void StopEnvironmentMusic();

  // The Play functions below ignore a sound during its cooldown.
  static void PlayBattleAudio(int soundId);
  static void PlayAudioUI(int soundId);
  static void PlayLoop(int soundId); // restarts a loop that is already playing
  static void StopLoop(int soundId);
  static bool CheckCanPlay(int soundId); // false during the cooldown, while muted, or if the sound is missing

  static void ClearAll(); // stops music and loops when a scene is left; single sounds play to their end

  // CloseSound mutes all sounds while an ad is shown; OpenSound unmutes them.
  static void CloseSound();
  static void OpenSound();
};
