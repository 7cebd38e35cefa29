/*
 * Plays table sounds through one shared State. Music and environment each have a track that
 * remembers its condition, while other sounds pass through beginSound, which checks CheckCanPlay
 * and starts the cooldown before a channel plays the clip. Volumes are the table's value times the
 * global one. Clips stay cached until ClearAll.
 */
#include "game/shell/sound.h"

#include "engine/audio/audio.h"
#include "engine/scene/loop.h"
#include "game/shell/battle_tables.h"
#include "game/shell/dbg.h"

#include <map>
#include <unordered_map>

using namespace engine;

namespace {

struct MusicTrack {
  Channel channel;
  // `playing` stays set until stop, even after a track without loop has ended. `paused` is what
  // PauseMusic asked for, kept apart from muting so that OpenSound can restore it.
  bool playing = false, paused = false;
  float volume = 1; // from the table
};

struct State {
  MusicTrack music, environment;
  Channel ui, battle;
  std::map<int, Channel> loops;
  std::unordered_map<int, double> lastPlayed;
  std::unordered_map<std::string, Clip> clips; // clips that were loaded in this scene; null for missing files
  float musicVolume = 1, audioVolume = 1;
  bool muted = false;
};
State& state() {
  // Never deleted, so that it can still be used while other static objects are destroyed at exit.
  static auto& state = *new State;
  return state;
}

const Clip& load(const SoundDeploy& row) {
  const std::string path = row.LoadPath();
  // Inserts a null clip first. If loading fails, the null stays and the file isn't tried again
  // until ClearAll.
  const auto [it, isNew] = state().clips.try_emplace(path);
  if (isNew) it->second = loadClip(path);
  return it->second;
}

void refreshVolume(MusicTrack& track) { track.channel.setVolume(state().musicVolume * track.volume); }

void play(MusicTrack& track, int id, bool loop) {
  const SoundDeploy* row = SoundDeploy::GetDeploy(id);
  const Clip found = row ? load(*row) : nullptr;
  // Leaves before the track is touched, so an unknown id or a missing file lets the current music
  // go on.
  if (!found) return;
  track.playing = true;
  track.paused = false;
  track.volume = row->volume;
  track.channel.play(found, loop);
  // While muted, the new track is started but paused at once, and OpenSound lets it run.
  track.channel.pause(state().muted);
  refreshVolume(track);
}

void stop(MusicTrack& track) {
  track.channel.stop();
  track.playing = track.paused = false;
}

struct PlayableSound {
  Clip clip; // null if the sound can't play now
  float volume = 0;
};

// Starts the cooldown of a sound and returns its clip and volume.
PlayableSound beginSound(int soundId) {
  if (!Sound::CheckCanPlay(soundId)) return {};
  // Set before the clip is loaded, so a sound without a file has a cooldown too.
  state().lastPlayed[soundId] = Loop::time();
  // The row can't be null here, because CheckCanPlay has already looked it up.
  const SoundDeploy& row = *SoundDeploy::GetDeploy(soundId);
  return {load(row), state().audioVolume * row.volume};
}

void playOnce(Channel& channel, int soundId) {
  if (const PlayableSound sound = beginSound(soundId); sound.clip) channel.playOnce(sound.clip, sound.volume);
}

} // namespace

void Sound::Init() {
  SetGlobalMusicVolume(1);
  SetGlobalAudioVolume(1);
}

float Sound::GlobalMusicVolume() { return state().musicVolume; }
void Sound::SetGlobalMusicVolume(float volume) {
  state().musicVolume = volume;
  refreshVolume(state().music);
  refreshVolume(state().environment);
}
float Sound::GlobalAudioVolume() { return state().audioVolume; }
void Sound::SetGlobalAudioVolume(float volume) { state().audioVolume = volume; }

void Sound::PlayMusic(int id, bool loop) { play(state().music, id, loop); }
void Sound::StopMusic() { stop(state().music); }
void Sound::PauseMusic(bool paused) {
  MusicTrack& music = state().music;
  // A pause without a track isn't remembered, and PlayMusic clears an earlier one.
  if (!music.playing) return;
  music.paused = paused;
  // Ending the pause while muted only updates `paused`; the channel stays silent until OpenSound.
  music.channel.pause(paused || state().muted);
}
float Sound::GetBgmTime() {
  const MusicTrack& music = state().music;
  return music.playing ? music.channel.seconds() + 0.6f : 0;
}
void Sound::PlayEnvironmentMusic(int id, bool loop) { play(state().environment, id, loop); }
void Sound::StopEnvironmentMusic() { stop(state().environment); }

bool Sound::CheckCanPlay(int soundId) {
  if (state().audioVolume <= 0 || state().muted) return false;
  const SoundDeploy* row = SoundDeploy::GetDeploy(soundId);
  if (!row || row->url.empty()) return false;
  const auto last = state().lastPlayed.find(soundId);
  // With a cooldown of 2 s, a sound played at 10.0 is refused at 11.5 and allowed again at 12.0.
  // One that hasn't been played yet has no entry.
  return last == state().lastPlayed.end() || Loop::time() - last->second >= row->cd;
}

void Sound::PlayBattleAudio(int soundId) { playOnce(state().battle, soundId); }
void Sound::PlayAudioUI(int soundId) { playOnce(state().ui, soundId); }

void Sound::PlayLoop(int soundId) {
  const PlayableSound sound = beginSound(soundId);
  if (!sound.clip) return;
  // Each sound id has one channel, so playing it again reuses that channel instead of adding a
  // second loop.
  Channel& channel = state().loops[soundId];
  channel.play(sound.clip, true);
  channel.setVolume(sound.volume);
}
// Erasing the entry destroys its channel, which ends the loop.
void Sound::StopLoop(int soundId) { state().loops.erase(soundId); }

void Sound::ClearAll() {
  StopMusic();
  StopEnvironmentMusic();
  state().loops.clear();
  // Cooldowns don't carry over into the next scene.
  state().lastPlayed.clear();
  state().clips.clear();
}

void Sound::CloseSound() {
  // Calls aren't counted: a second CloseSound only logs an error, and a single OpenSound unmutes.
  if (state().muted) return Dbg::LogError("sound already closed");
  state().muted = true;
  for (MusicTrack* track : {&state().music, &state().environment}) track->channel.pause(true);
}

void Sound::OpenSound() {
  if (!state().muted) return Dbg::LogError("sound already open");
  state().muted = false;
  // Music that was paused through PauseMusic stays paused.
  for (MusicTrack* track : {&state().music, &state().environment}) track->channel.pause(track->paused);
}
