// The mixer keeps all voices and their positions. The sound device only plays them, so it can be lost and opened again.
#include "engine/audio/audio.h"

#include "engine/base/log.h"
#include "engine/base/resources.h"
#include "engine/scene/loop.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>
#include <dlfcn.h>
#include <sndfile.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

namespace engine {

// Short clips are decoded when loaded, music is decoded while it plays.
struct ClipData {
  std::vector<short> samples; // decoded short clip, interleaved if stereo
  Resources::Bytes file;      // encoded music
  int channels = 1, rate = 44100;
  sf_count_t frames = 0;
  mutable ALuint buffer = 0; // OpenAL buffer of a short clip; valid only if `deviceNumber` equals that of the mixer
  mutable int deviceNumber = 0;

  ClipData() = default;
  ClipData(const ClipData&) = delete;
  ClipData& operator=(const ClipData&) = delete;
  ~ClipData();

  float seconds() const { return static_cast<float>(frames) / static_cast<float>(rate); }
  ALenum format() const { return channels == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16; }
};

namespace {

constexpr std::size_t kMaxVoices = 32;
constexpr float kRetrySeconds = 2;      // seconds until the next attempt to open a device
constexpr float kMaxDecodedSeconds = 5; // longer clips are decoded while they play

// A sound file in memory, with the read position of the decoder.
struct Reader {
  const std::string& bytes;
  sf_count_t position = 0;
};

SNDFILE* openSound(Reader& reader, SF_INFO& info) {
  static SF_VIRTUAL_IO functions{
      .get_filelen = [](void* user) { return static_cast<sf_count_t>(static_cast<Reader*>(user)->bytes.size()); },
      .seek =
          [](sf_count_t offset, int whence, void* user) {
            Reader& reader = *static_cast<Reader*>(user);
            const auto size = static_cast<sf_count_t>(reader.bytes.size());
            const sf_count_t base = whence == SEEK_SET ? 0 : whence == SEEK_CUR ? reader.position : size;
            return reader.position = std::clamp<sf_count_t>(base + offset, 0, size);
          },
      .read =
          [](void* to, sf_count_t count, void* user) {
            Reader& reader = *static_cast<Reader*>(user);
            count = std::min(count, static_cast<sf_count_t>(reader.bytes.size()) - reader.position);
            std::memcpy(to, reader.bytes.data() + reader.position, static_cast<std::size_t>(count));
            reader.position += count;
            return count;
          },
      .write = [](const void*, sf_count_t, void*) { return sf_count_t{0}; },
      .tell = [](void* user) { return static_cast<Reader*>(user)->position; }};
  return sf_open_virtual(&functions, SFM_READ, &info, &reader);
}

// Decodes music shortly before it is heard.
class Stream {
public:
  Stream(ALuint source, const ClipData& clip, bool loop, float startSeconds)
      : source_(source), clip_(clip), loop_(loop), reader_{*clip.file} {
    SF_INFO info{};
    file_ = openSound(reader_, info);
    queueStart_ = static_cast<sf_count_t>(startSeconds * static_cast<float>(clip.rate)) % clip.frames;
    sf_seek(file_, queueStart_, SEEK_SET);
    alGenBuffers(kBufferCount, buffers_);
    feed();
  }
  Stream(const Stream&) = delete;
  ~Stream() { // the caller has stopped the source
    alDeleteBuffers(kBufferCount, buffers_);
    sf_close(file_);
  }

  // Decodes at most one buffer a frame, so that no frame stalls.
  void feed() {
    ALint playedBuffers = 0;
    alGetSourcei(source_, AL_BUFFERS_PROCESSED, &playedBuffers);
    for (; playedBuffers > 0; --playedBuffers, --queued_) {
      ALuint buffer = 0;
      alSourceUnqueueBuffers(source_, 1, &buffer);
      queueStart_ = (queueStart_ + kBufferFrames) % clip_.frames;
    }
    if (queued_ == kBufferCount) return;
    static std::vector<short> samples;
    samples.resize(static_cast<std::size_t>(kBufferFrames * clip_.channels));
    sf_count_t decodedFrames = 0;
    for (bool mayRewind = true; decodedFrames < kBufferFrames;) {
      const sf_count_t read =
          sf_readf_short(file_, samples.data() + decodedFrames * clip_.channels, kBufferFrames - decodedFrames);
      decodedFrames += read;
      if (read > 0) mayRewind = true;
      else if (!loop_ || !std::exchange(mayRewind, false) || sf_seek(file_, 0, SEEK_SET) != 0) break;
    }
    if (decodedFrames == 0) return;
    const ALuint buffer = buffers_[nextBuffer_++ % kBufferCount];
    alBufferData(buffer, clip_.format(), samples.data(), static_cast<ALsizei>(decodedFrames * clip_.channels * 2),
                 clip_.rate);
    alSourceQueueBuffers(source_, 1, &buffer);
    ++queued_;
  }
  sf_count_t queueStart() const { return queueStart_; } // the sample frame with which the queued buffers begin

private:
  static constexpr int kBufferCount = 8;
  static constexpr sf_count_t kBufferFrames = 1 << 14; // about a third of a second

  ALuint source_;
  const ClipData& clip_;
  bool loop_;
  Reader reader_;
  SNDFILE* file_ = nullptr;
  sf_count_t queueStart_ = 0;
  ALuint buffers_[kBufferCount] = {};
  int queued_ = 0;
  unsigned nextBuffer_ = 0;
};

struct Voice {
  int channel = 0;
  Clip clip;
  float volume = 1, seconds = 0;
  bool isTrack = false, loop = false, paused = false;
  ALuint source = 0;
  std::unique_ptr<Stream> stream;

  bool isOver() const { return !loop && seconds >= clip->seconds(); }
};

struct Mixer {
  std::vector<Voice> voices;              // oldest first
  std::unordered_map<int, float> volumes; // track volumes by channel id
  std::unordered_map<std::string, std::weak_ptr<const ClipData>> clips;
  int lastChannelId = 0;
  bool deviceWanted = false, paused = false, noDeviceLogged = false;
  float secondsSinceTry = 0;
  ALCdevice* device = nullptr;
  ALCcontext* context = nullptr;
  int deviceNumber = 0; // number of devices opened so far; buffers of earlier devices no longer exist
};

Mixer& mixer() {
  static Mixer* mixer = new Mixer; // never destroyed, because channels may outlive other static objects
  return *mixer;
}

// Reads a sound file, and decodes it if it is short. Returns false unless it is a mono or stereo sound.
bool decode(const Resources::Bytes& bytes, ClipData& clip) {
  Reader reader{*bytes};
  SF_INFO info{};
  SNDFILE* file = openSound(reader, info);
  if (!file) return false;
  const bool isSupported = (info.channels == 1 || info.channels == 2) && info.samplerate > 0 && info.frames > 0;
  if (isSupported) {
    clip.channels = info.channels;
    clip.rate = info.samplerate;
    clip.frames = info.frames;
    if (clip.seconds() > kMaxDecodedSeconds) clip.file = bytes;
    else {
      clip.samples.resize(static_cast<std::size_t>(info.frames * info.channels));
      clip.frames = sf_readf_short(file, clip.samples.data(), info.frames);
      clip.samples.resize(static_cast<std::size_t>(clip.frames * info.channels));
    }
  }
  sf_close(file);
  return clip.frames > 0;
}

void stopSource(Voice& voice) {
  if (voice.source == 0) return;
  alSourceStop(voice.source);
  alSourcei(voice.source, AL_BUFFER, 0);
  voice.stream.reset();
  alDeleteSources(1, &voice.source);
  voice.source = 0;
}

ALuint bufferOf(const ClipData& clip) {
  if (clip.buffer != 0 && clip.deviceNumber == mixer().deviceNumber) return clip.buffer;
  alGenBuffers(1, &clip.buffer);
  clip.deviceNumber = mixer().deviceNumber;
  std::vector<short> stereo; // mono is converted, too, because devices play it 4.5 dB quieter
  for (const short sample : clip.samples) stereo.insert(stereo.end(), clip.channels == 1 ? 2 : 1, sample);
  alBufferData(clip.buffer, AL_FORMAT_STEREO16, stereo.data(), static_cast<ALsizei>(stereo.size() * sizeof(short)),
               clip.rate);
  return clip.buffer;
}

// Starts the voice on the device, at its current position.
void startSource(Voice& voice) {
  const Mixer& state = mixer();
  if (!state.context || voice.source != 0 || voice.clip->frames == 0) return;
  alGetError();
  alGenSources(1, &voice.source);
  if (alGetError() != AL_NO_ERROR) {
    voice.source = 0;
    return;
  }
  alSourcei(voice.source, AL_SOURCE_RELATIVE, AL_TRUE);
  alSourcef(voice.source, AL_GAIN, voice.volume);
  if (voice.clip->file) voice.stream = std::make_unique<Stream>(voice.source, *voice.clip, voice.loop, voice.seconds);
  else {
    alSourcei(voice.source, AL_BUFFER, static_cast<ALint>(bufferOf(*voice.clip)));
    alSourcei(voice.source, AL_LOOPING, voice.loop ? AL_TRUE : AL_FALSE);
    alSourcef(voice.source, AL_SEC_OFFSET, voice.seconds);
  }
  if (!voice.paused && !state.paused) alSourcePlay(voice.source);
}

// Takes the voice's position from the device, because frame times can be late or capped.
void syncPosition(Voice& voice) {
  if (voice.source == 0) return;
  if (voice.stream) voice.stream->feed();
  ALint state = 0, offset = 0;
  alGetSourcei(voice.source, AL_SOURCE_STATE, &state);
  if (state == AL_PLAYING) {
    alGetSourcei(voice.source, AL_SAMPLE_OFFSET, &offset);
    const sf_count_t frame = offset + (voice.stream ? voice.stream->queueStart() : 0);
    voice.seconds = static_cast<float>(frame % voice.clip->frames) / static_cast<float>(voice.clip->rate);
  } else if (voice.stream && !voice.isOver()) alSourcePlay(voice.source); // ran out of buffers during a long frame
}

void closeDevice() {
  Mixer& state = mixer();
  if (!state.device) return;
  for (Voice& voice : state.voices) stopSource(voice);
  alcMakeContextCurrent(nullptr);
  alcDestroyContext(state.context);
  alcCloseDevice(state.device);
  state.device = nullptr;
  state.context = nullptr;
}

void ignoreMessage(const char*, int, const char*, int, const char*, ...) {}

// Returns a function of ALSA, which OpenAL uses if there is no sound server; null if ALSA is missing.
template<class Function> Function* alsaFunction([[maybe_unused]] const char* name) {
#ifdef __linux__
  static void* const library = dlopen("libasound.so.2", RTLD_LAZY);
  if (library) return reinterpret_cast<Function*>(dlsym(library, name));
#endif
  return nullptr;
}

// Keeps the libraries from logging an error every 2 seconds on machines without a sound device.
void silenceLibraryLogs() {
  setenv("ALSOFT_LOGLEVEL", "0", 0);
  if (auto* const setErrorHandler = alsaFunction<int(decltype(&ignoreMessage))>("snd_lib_error_set_handler"))
    setErrorHandler(ignoreMessage);
}

// Adds the game's sound/alsoft.conf to OpenAL's configuration with the lowest priority, so that /etc/openal and the
// player's own file override it. OpenAL reads the folders in XDG_CONFIG_DIRS from the last to the first, and each file
// overrides those read before, so the game's folder is last in the list.
void addConfigFolder() {
  const char* const configured = std::getenv("XDG_CONFIG_DIRS");
  const std::string folders = configured && *configured ? configured : "/etc/xdg";
  setenv("XDG_CONFIG_DIRS", (folders + ":/etc/openal:" + Resources::folder() + "/sound").c_str(), 1);
}

void openDevice() {
  Mixer& state = mixer();
  [[maybe_unused]] static const bool prepared = (silenceLibraryLogs(), addConfigFolder(), true);
  // ALSA caches its configuration. Without freeing it, a sound server that started later would not be found. This is
  // safe, because no device is open here.
  if (auto* const freeConfiguration = alsaFunction<int()>("snd_config_update_free_global")) freeConfiguration();
  state.device = alcOpenDevice(nullptr);
  if (state.device) state.context = alcCreateContext(state.device, nullptr);
  if (!state.context || !alcMakeContextCurrent(state.context)) {
    if (!std::exchange(state.noDeviceLogged, true)) log(Log::Info, "no sound device found; retrying every 2 seconds");
    if (state.context) alcDestroyContext(state.context);
    if (state.device) alcCloseDevice(state.device);
    state.device = nullptr;
    state.context = nullptr;
    return;
  }
  state.noDeviceLogged = false;
  ++state.deviceNumber;
  for (Voice& voice : state.voices) startSource(voice);
}

bool deviceLost() {
  const Mixer& state = mixer();
  if (!state.device || !alcIsExtensionPresent(state.device, "ALC_EXT_disconnect")) return false;
  ALCint connected = ALC_TRUE;
  alcGetIntegerv(state.device, ALC_CONNECTED, 1, &connected);
  return connected == ALC_FALSE;
}

Voice* findTrack(int channel) {
  for (Voice& voice : mixer().voices)
    if (voice.isTrack && voice.channel == channel) return &voice;
  return nullptr;
}

template<class Fits> void endVoices(Fits matches) {
  std::erase_if(mixer().voices, [&](Voice& voice) {
    if (!matches(voice)) return false;
    stopSource(voice);
    return true;
  });
}

void startVoice(Voice voice) {
  std::vector<Voice>& voices = mixer().voices;
  if (voices.size() >= kMaxVoices) {
    const auto oldest = std::find_if(voices.begin(), voices.end(), [](const Voice& other) { return !other.isTrack; });
    if (oldest != voices.end()) {
      stopSource(*oldest);
      voices.erase(oldest);
    } else if (!voice.isTrack) {
      return;
    }
  }
  voices.push_back(std::move(voice));
  startSource(voices.back());
}

[[maybe_unused]] const int stepHandler = Loop::on(Step::Waits, Audio::step);

} // namespace

ClipData::~ClipData() {
  if (buffer != 0 && deviceNumber == mixer().deviceNumber && mixer().context) alDeleteBuffers(1, &buffer);
}

Clip loadClip(std::string_view path) {
  std::string name(Resources::withoutExtension(path));
  std::weak_ptr<const ClipData>& cacheEntry = mixer().clips[name];
  if (Clip cached = cacheEntry.lock()) return cached;
  const char* extension = ".flac";
  for (const char* other : {".ogg", ".wav"})
    if (!Resources::exists(name, extension) && Resources::exists(name, other)) extension = other;
  const Resources::Bytes bytes = Resources::bytes(name, extension);
  if (!bytes) return nullptr;
  const auto clip = std::make_shared<ClipData>();
  if (!decode(bytes, *clip)) log(Log::Error, name + extension + ": not a mono or stereo sound file; it stays silent");
  cacheEntry = clip;
  return clip;
}

float lengthOf(const Clip& clip) { return clip ? clip->seconds() : 0; }

Channel::Channel() : id_(++mixer().lastChannelId) {}

Channel::~Channel() {
  endVoices([this](const Voice& voice) { return voice.channel == id_; });
  mixer().volumes.erase(id_);
}

void Channel::playOnce(const Clip& clip, float volume) {
  if (clip) startVoice({.channel = id_, .clip = clip, .volume = std::max(volume, 0.0f)});
}

void Channel::play(const Clip& clip, bool loop) {
  stop();
  if (clip) startVoice({.channel = id_, .clip = clip, .volume = volume(), .isTrack = true, .loop = loop});
}

void Channel::stop() {
  endVoices([this](const Voice& voice) { return voice.isTrack && voice.channel == id_; });
}

void Channel::pause(bool paused) {
  Voice* voice = findTrack(id_);
  if (!voice || voice->paused == paused) return;
  voice->paused = paused;
  if (voice->source == 0) return;
  if (paused) alSourcePause(voice->source);
  else if (!mixer().paused) alSourcePlay(voice->source);
}

bool Channel::playing() const { return findTrack(id_) != nullptr; }

float Channel::volume() const {
  const auto found = mixer().volumes.find(id_);
  return found == mixer().volumes.end() ? 1 : found->second;
}

void Channel::setVolume(float volume) {
  volume = std::max(volume, 0.0f);
  mixer().volumes[id_] = volume;
  Voice* voice = findTrack(id_);
  if (!voice) return;
  voice->volume = volume;
  if (voice->source != 0) alSourcef(voice->source, AL_GAIN, volume);
}

float Channel::seconds() const {
  const Voice* voice = findTrack(id_);
  return voice ? voice->seconds : 0;
}

// `device`: whether to open a sound device; if false, sounds play silently.
void Audio::open(bool device) {
  mixer().deviceWanted = device;
  if (device && !mixer().device) openDevice();
}

void Audio::close() {
  closeDevice();
  mixer().deviceWanted = false;
}

void Audio::step(float elapsed) {
  Mixer& state = mixer();
  if (deviceLost()) closeDevice();
  if (state.deviceWanted && !state.device && (state.secondsSinceTry += elapsed) >= kRetrySeconds) {
    state.secondsSinceTry = 0;
    openDevice();
  }
  if (state.paused) return;
  for (Voice& voice : state.voices) {
    if (voice.paused) continue;
    voice.seconds += elapsed;
    const float length = voice.clip->seconds();
    if (voice.loop && length > 0) voice.seconds = std::fmod(voice.seconds, length);
    syncPosition(voice);
  }
  endVoices([](const Voice& voice) { return voice.isOver(); });
}

void Audio::pauseAll(bool paused) {
  Mixer& state = mixer();
  if (state.paused == paused) return;
  state.paused = paused;
  for (Voice& voice : state.voices) {
    if (voice.source == 0 || voice.paused) continue;
    if (paused) alSourcePause(voice.source);
    else alSourcePlay(voice.source);
  }
}

int Audio::voiceCount() { return static_cast<int>(mixer().voices.size()); }

} // namespace engine
