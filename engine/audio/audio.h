// Plays sounds and music. Without a sound device everything is silent, but the playback positions still advance.
#pragma once

#include <memory>
#include <string_view>

namespace engine {

struct ClipData;
// A loaded sound. Voices that play it keep it alive.
using Clip = std::shared_ptr<const ClipData>;

// Loads a sound by its path in the content folder, without extension. Logs an error and returns null if the file is
// missing; a damaged sound is silent.
Clip loadClip(std::string_view path);
float lengthOf(const Clip& clip); // seconds

// Plays one track, such as music, and any number of single sounds. Destroying the channel stops them all.
struct Channel {
  Channel();
  ~Channel();
  Channel(const Channel&) = delete;
  Channel& operator=(const Channel&) = delete;

  // Plays a single sound together with the others. If all 32 voices are in use, it replaces the oldest single sound.
  void playOnce(const Clip& clip, float volume = 1);
  // Plays the track from its beginning and stops the previous one.
  void play(const Clip& clip, bool loop);
  void stop();
  void pause(bool paused);
  bool playing() const; // also true while paused; false once the track is over
  float volume() const; // volume of the track; playOnce() sets that of a single sound
  void setVolume(float volume);
  float seconds() const; // position in the track, 0 without one

private:
  int id_;
};

struct Audio {
  // Opens a sound device. If `device` is false, sounds play silently.
  static void open(bool device);
  static void close();
  // Called by the frame loop with the real frame time.
  static void step(float elapsed);
  // Pauses or resumes all channels, for ads and while the game is in the background.
  static void pauseAll(bool paused);
  static int voiceCount(); // number of sounds that are playing or paused
};

} // namespace engine
