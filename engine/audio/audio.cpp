// Voices and their positions are kept here; the device only makes them heard, so that it may come and go.
#include "engine/audio/audio.h"

#include "engine/base/log.h"
#include "engine/base/resources.h"
#include "engine/scene/loop.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>
#include <sndfile.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <string>
#include <unordered_map>
#include <vector>

namespace engine {

struct ClipData {
  std::vector<short> samples; // of both speakers in turn, when there are two
  int channels = 1, rate = 44100;
  mutable ALuint buffer = 0; // on the device with number `device`
  mutable int device = 0;

  ClipData() = default;
  ClipData(const ClipData&) = delete;
  ClipData& operator=(const ClipData&) = delete;
  ~ClipData();

  float seconds() const { return static_cast<float>(samples.size()) / static_cast<float>(channels * rate); }
};

namespace {

constexpr std::size_t kVoices = 32;
constexpr float kRetry = 2; // seconds until a missing device is looked for again

struct Voice {
  int channel = 0;
  Clip clip;
  float volume = 1, seconds = 0;
  bool track = false, loop = false, paused = false;
  ALuint source = 0;

  bool over() const { return !loop && seconds >= clip->seconds(); }
};

struct Mixer {
  std::vector<Voice> voices;              // the oldest first
  std::unordered_map<int, float> volumes; // of the channels' tracks
  std::unordered_map<std::string, std::weak_ptr<const ClipData>> clips;
  int lastChannel = 0;
  bool wanted = false, paused = false;
  float retry = 0;
  ALCdevice* device = nullptr;
  ALCcontext* context = nullptr;
  int number = 0; // of the device: buffers made for an earlier one are gone
};

Mixer& mixer() {
  static Mixer* mixer = new Mixer; // channels may outlive everything else
  return *mixer;
}

struct Reader {
  const std::string& bytes;
  sf_count_t at = 0;
};

SF_VIRTUAL_IO readerFunctions() {
  SF_VIRTUAL_IO functions{};
  functions.get_filelen = [](void* user) { return static_cast<sf_count_t>(static_cast<Reader*>(user)->bytes.size()); };
  functions.seek = [](sf_count_t offset, int whence, void* user) {
    Reader& reader = *static_cast<Reader*>(user);
    const auto size = static_cast<sf_count_t>(reader.bytes.size());
    const sf_count_t from = whence == SEEK_SET ? 0 : whence == SEEK_CUR ? reader.at : size;
    return reader.at = std::clamp<sf_count_t>(from + offset, 0, size);
  };
  functions.read = [](void* to, sf_count_t count, void* user) {
    Reader& reader = *static_cast<Reader*>(user);
    count = std::min(count, static_cast<sf_count_t>(reader.bytes.size()) - reader.at);
    std::memcpy(to, reader.bytes.data() + reader.at, static_cast<std::size_t>(count));
    reader.at += count;
    return count;
  };
  functions.write = [](const void*, sf_count_t, void*) { return sf_count_t{0}; };
  functions.tell = [](void* user) { return static_cast<Reader*>(user)->at; };
  return functions;
}

// False for what is no sound, or one that no loudspeaker of ours plays.
bool decode(const std::string& bytes, ClipData& clip) {
  Reader reader{bytes};
  SF_VIRTUAL_IO functions = readerFunctions();
  SF_INFO info{};
  SNDFILE* file = sf_open_virtual(&functions, SFM_READ, &info, &reader);
  if (!file) return false;
  constexpr sf_count_t kLongest = 44100 * 60 * 20;
  const bool fits =
      (info.channels == 1 || info.channels == 2) && info.samplerate > 0 && info.frames > 0 && info.frames < kLongest;
  if (fits) {
    clip.channels = info.channels;
    clip.rate = info.samplerate;
    clip.samples.resize(static_cast<std::size_t>(info.frames * info.channels));
    const sf_count_t read = sf_readf_short(file, clip.samples.data(), info.frames);
    clip.samples.resize(static_cast<std::size_t>(read * info.channels));
  }
  sf_close(file);
  return fits && !clip.samples.empty();
}

void silence(Voice& voice) {
  if (voice.source == 0) return;
  alSourceStop(voice.source);
  alSourcei(voice.source, AL_BUFFER, 0);
  alDeleteSources(1, &voice.source);
  voice.source = 0;
}

// Lets the device play the voice from where it is.
void sound(Voice& voice) {
  const Mixer& all = mixer();
  if (!all.context || voice.source != 0 || voice.clip->samples.empty()) return;
  const ClipData& clip = *voice.clip;
  if (clip.buffer == 0 || clip.device != all.number) {
    alGenBuffers(1, &clip.buffer);
    clip.device = all.number;
    alBufferData(clip.buffer, clip.channels == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16, clip.samples.data(),
                 static_cast<ALsizei>(clip.samples.size() * sizeof(short)), clip.rate);
  }
  alGetError();
  alGenSources(1, &voice.source);
  if (alGetError() != AL_NO_ERROR) {
    voice.source = 0;
    return;
  }
  alSourcei(voice.source, AL_SOURCE_RELATIVE, AL_TRUE);
  alSourcei(voice.source, AL_BUFFER, static_cast<ALint>(clip.buffer));
  alSourcei(voice.source, AL_LOOPING, voice.loop ? AL_TRUE : AL_FALSE);
  alSourcef(voice.source, AL_GAIN, voice.volume);
  alSourcef(voice.source, AL_SEC_OFFSET, voice.seconds);
  if (!voice.paused && !all.paused) alSourcePlay(voice.source);
}

void closeDevice() {
  Mixer& all = mixer();
  if (!all.device) return;
  for (Voice& voice : all.voices) silence(voice);
  alcMakeContextCurrent(nullptr);
  alcDestroyContext(all.context);
  alcCloseDevice(all.device);
  all.device = nullptr;
  all.context = nullptr;
}

void openDevice() {
  Mixer& all = mixer();
  setenv("ALSOFT_LOGLEVEL", "0", 0); // a machine without loudspeakers is nothing to complain about every 2 seconds
  all.device = alcOpenDevice(nullptr);
  if (!all.device) return;
  all.context = alcCreateContext(all.device, nullptr);
  if (!all.context || !alcMakeContextCurrent(all.context)) {
    if (all.context) alcDestroyContext(all.context);
    alcCloseDevice(all.device);
    all.device = nullptr;
    all.context = nullptr;
    return;
  }
  ++all.number;
  for (Voice& voice : all.voices) sound(voice);
}

bool deviceLost() {
  const Mixer& all = mixer();
  if (!all.device || !alcIsExtensionPresent(all.device, "ALC_EXT_disconnect")) return false;
  ALCint connected = ALC_TRUE;
  alcGetIntegerv(all.device, ALC_CONNECTED, 1, &connected);
  return connected == ALC_FALSE;
}

Voice* track(int channel) {
  for (Voice& voice : mixer().voices)
    if (voice.track && voice.channel == channel) return &voice;
  return nullptr;
}

template<class Fits> void end(Fits fits) {
  std::erase_if(mixer().voices, [&](Voice& voice) {
    if (!fits(voice)) return false;
    silence(voice);
    return true;
  });
}

void begin(Voice voice) {
  std::vector<Voice>& voices = mixer().voices;
  if (voices.size() >= kVoices) {
    const auto oldest = std::find_if(voices.begin(), voices.end(), [](const Voice& other) { return !other.track; });
    if (oldest != voices.end()) {
      silence(*oldest);
      voices.erase(oldest);
    } else if (!voice.track) {
      return;
    }
  }
  voices.push_back(std::move(voice));
  sound(voices.back());
}

[[maybe_unused]] const int stepping = Loop::on(Step::Waits, Audio::step);

} // namespace

ClipData::~ClipData() {
  if (buffer != 0 && device == mixer().number && mixer().context) alDeleteBuffers(1, &buffer);
}

Clip clip(std::string_view path) {
  std::string name(Resources::withoutExtension(path));
  std::weak_ptr<const ClipData>& known = mixer().clips[name];
  if (Clip there = known.lock()) return there;
  const char* kind = ".flac";
  for (const char* other : {".ogg", ".wav"})
    if (!Resources::exists(name, kind) && Resources::exists(name, other)) kind = other;
  const Resources::Bytes bytes = Resources::bytes(name, kind);
  if (!bytes) return nullptr;
  const auto clip = std::make_shared<ClipData>();
  if (!decode(*bytes, *clip)) log(Log::Error, name + kind + ": this sound is damaged and stays silent");
  known = clip;
  return clip;
}

float lengthOf(const Clip& clip) { return clip ? clip->seconds() : 0; }

Channel::Channel() : id_(++mixer().lastChannel) {}

Channel::~Channel() {
  end([this](const Voice& voice) { return voice.channel == id_; });
  mixer().volumes.erase(id_);
}

void Channel::once(const Clip& clip, float volume) {
  if (clip) begin({.channel = id_, .clip = clip, .volume = std::max(volume, 0.0f)});
}

void Channel::play(const Clip& clip, bool loop) {
  stop();
  if (clip) begin({.channel = id_, .clip = clip, .volume = volume(), .track = true, .loop = loop});
}

void Channel::stop() {
  end([this](const Voice& voice) { return voice.track && voice.channel == id_; });
}

void Channel::pause(bool paused) {
  Voice* voice = track(id_);
  if (!voice || voice->paused == paused) return;
  voice->paused = paused;
  if (voice->source == 0) return;
  if (paused) alSourcePause(voice->source);
  else if (!mixer().paused) alSourcePlay(voice->source);
}

bool Channel::playing() const { return track(id_) != nullptr; }

float Channel::volume() const {
  const auto own = mixer().volumes.find(id_);
  return own == mixer().volumes.end() ? 1 : own->second;
}

void Channel::setVolume(float volume) {
  volume = std::max(volume, 0.0f);
  mixer().volumes[id_] = volume;
  Voice* voice = track(id_);
  if (!voice) return;
  voice->volume = volume;
  if (voice->source != 0) alSourcef(voice->source, AL_GAIN, volume);
}

float Channel::seconds() const {
  const Voice* voice = track(id_);
  return voice ? voice->seconds : 0;
}

void Audio::open(bool device) {
  mixer().wanted = device;
  if (device && !mixer().device) openDevice();
}

void Audio::close() {
  closeDevice();
  mixer().wanted = false;
}

void Audio::step(float elapsed) {
  Mixer& all = mixer();
  if (deviceLost()) closeDevice();
  if (all.wanted && !all.device && (all.retry += elapsed) >= kRetry) {
    all.retry = 0;
    openDevice();
  }
  if (all.paused) return;
  for (Voice& voice : all.voices) {
    if (voice.paused) continue;
    voice.seconds += elapsed;
    const float length = voice.clip->seconds();
    if (voice.loop && length > 0) voice.seconds = std::fmod(voice.seconds, length);
  }
  end([](const Voice& voice) { return voice.over(); });
}

void Audio::pauseAll(bool paused) {
  Mixer& all = mixer();
  if (all.paused == paused) return;
  all.paused = paused;
  for (Voice& voice : all.voices) {
    if (voice.source == 0 || voice.paused) continue;
    if (paused) alSourcePause(voice.source);
    else alSourcePlay(voice.source);
  }
}

int Audio::voices() { return static_cast<int>(mixer().voices.size()); }

} // namespace engine
