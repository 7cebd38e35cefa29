// Sounds and music. Without a sound device all of it is silent, and everything else goes on as if it were heard.
#pragma once

#include <memory>
#include <string_view>

namespace engine {

struct ClipData;
// Whoever holds a clip keeps its data, a sounding voice too.
using Clip = std::shared_ptr<const ClipData>;

// By its path below the content folder, without extension. Null and one error line when there is none; a damaged one is
// silent.
Clip loadClip(std::string_view path);
float lengthOf(const Clip& clip); // seconds

// Plays one track and any number of single sounds. All of them end with it.
struct Channel {
  Channel();
  ~Channel();
  Channel(const Channel&) = delete;
  Channel& operator=(const Channel&) = delete;

  // Beside whatever sounds already. With 32 voices in use it takes the place of the oldest single sound.
  void playOnce(const Clip& clip, float volume = 1);
  // The track, from its beginning; it takes the place of the one before.
  void play(const Clip& clip, bool loop);
  void stop();
  void pause(bool paused);
  bool playing() const; // not at its end and not stopped; a paused track is playing
  float volume() const; // of the track
  void setVolume(float volume);
  float seconds() const; // the track's position, 0 without one

private:
  int id_;
};

struct Audio {
  // With a device, or silent: the null back end.
  static void open(bool device);
  static void close();
  // The frame's loop calls it with the real frame time.
  static void step(float elapsed);
  // During ads and in the background.
  static void pauseAll(bool paused);
  static int voiceCount(); // sounding or paused
};

} // namespace engine
