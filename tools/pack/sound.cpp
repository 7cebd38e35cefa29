// Synthesises sound effects, and renders music from its notes. content/sound/README.md describes the format of both.
#include "tools/pack/sound.h"

#include <fluidsynth.h>
#include <nlohmann/json.hpp>
#include <sndfile.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cmath>
#include <mutex>
#include <numbers>
#include <optional>
#include <set>

extern char** environ;

namespace pack {

namespace {

using nlohmann::json;

// increase it when a change of this file alters the sound of clips, so that they are rendered again
constexpr int kVersion = 2;
constexpr double kSampleRate = 44100;

// One note of a sound's layer.
struct LayerNote {
  const json& layer;
  double start = 0;
  const json& note;
  double gain = 1;
  int scaleSteps = 0;
};

// Generates random numbers from -1 to 1, the same ones on every machine.
struct RandomNumbers {
  uint32_t state;
  // The state wraps around at 32 bits, and the result stays just below 1. A sound is reproducible
  // because its numbers are drawn in a fixed order; an additional call changes all the random
  // values after it.
  double operator()() {
    state = state * 1664525u + 1013904223u;
    return state / 2147483648.0 - 1;
  }
};

size_t toSamples(double seconds) { return static_cast<size_t>(seconds * kSampleRate + 0.5); }

// Returns the frequency of a note in Hz. A name such as "C4" is moved up by `scaleSteps` notes of the scale. A number
// is already a frequency, and stays unchanged.
double frequencyOf(const json& note, int scaleSteps) {
  if (note.is_number()) return note;
  static constexpr std::string_view names = "CDEGA";
  static constexpr int semitones[] = {0, 2, 4, 7, 9};
  const std::string name = note;
  const size_t noteIndex = name.size() == 2 ? names.find(name[0]) : std::string::npos;
  if (noteIndex == std::string::npos) throw ContentError("\"" + name + "\" is not a note of the scale C D E G A");
  // Counts the notes of the scale from C0, five per octave. "A4" moved up by one gives 5 * 4 + 4 +
  // 1 = 25, which is C5: 440 * 2^(1 - 9 / 12) = 523.25 Hz. The sum must not be negative, as it
  // picks an entry of `semitones`.
  const int step = 5 * (name[1] - '0') + static_cast<int>(noteIndex) + scaleSteps;
  return 440 * std::pow(2, step / 5 - 4 + (semitones[step % 5] - 9) / 12.0);
}

// A state variable filter, whose cut-off frequency glides from `first` to `last`.
struct Filter {
  enum Kind { Low, Band, High } kind;
  // `bandState` and `lowState` store the state of the filter between two samples.
  double first, last, damping, bandState = 0, lowState = 0;

  // Filters one sample. The states carry over to the next, so samples must come in order, and each
  // note needs its own filters.
  double operator()(double value, double progress) {
    // Glides by equal ratios: from 400 to 1600 Hz, the half-way point is 800 Hz.
    const double cutOff = first == last ? first : first * std::pow(last / first, progress);
    const double g = std::tan(std::numbers::pi * cutOff / kSampleRate);
    // Band and low depend on each other within the same sample. The division solves for both at
    // once, instead of using the band of the previous sample.
    const double band = (bandState + g * (value - lowState)) / (1 + g * (g + damping));
    const double low = lowState + g * band;
    bandState = 2 * band - bandState;
    lowState = 2 * low - lowState;
    // Low, `damping * band` and high add up to the input, so the high part is what remains.
    return kind == Low ? low : kind == Band ? damping * band : value - damping * band - low;
  }
};

std::vector<Filter> filtersOf(const json& layer) {
  std::vector<Filter> filters;
  // The filters run one after the other in this order, whatever the order in the recipe. A single
  // number is a fixed cut-off, a pair is a glide.
  const std::pair<const char*, Filter::Kind> kinds[] = {
      {"low", Filter::Low}, {"band", Filter::Band}, {"high", Filter::High}};
  for (const auto& [name, kind] : kinds) {
    if (!layer.contains(name)) continue;
    const json& cutOff = layer[name];
    const double first = cutOff.is_array() ? cutOff[0] : cutOff, last = cutOff.is_array() ? cutOff[1] : cutOff;
    filters.push_back({kind, first, last, 1 / layer.value("sharp", 0.7)});
  }
  return filters;
}

// Adds one note to the samples.
void addNote(std::vector<double>& out, const LayerNote& layerNote, const json& timbres, RandomNumbers& random) {
  const json& layer = layerNote.layer;
  // The largest random deviations: pitch in cents, loudness in decibels, start in seconds. Three
  // numbers are drawn even if these are 0, so switching one off leaves the later random numbers as
  // they were.
  const json vary = layer.value("vary", json{0, 0, 0});
  const double detune = std::pow(2, vary[0].get<double>() * random() / 1200);
  const double gain = layerNote.gain * std::pow(10, vary[1].get<double>() * random() / 20);
  const size_t begin = toSamples(std::max(0.0, layerNote.start + vary[2].get<double>() * random()));
  const double first = frequencyOf(layerNote.note, layerNote.scaleSteps) * detune;
  const double last = layer.contains("to") ? frequencyOf(layer["to"], layerNote.scaleSteps) * detune : first;
  const double attack = layer.value("attack", 0.001), hold = layer.value("hold", 0.0), fall = layer.at("fall");
  const double length = attack + hold + fall, glide = layer.value("glide", length);
  const json wobble = layer.value("wobble", json{0, 0});
  const double depth = wobble[0], speed = wobble[1];
  std::vector<Filter> filters = filtersOf(layer);

  struct Partial {
    double ratio, level, decayFactor;
  };
  const std::string timbre = layer.at("timbre");
  const bool isNoise = timbre == "noise";
  // Leaves out partials that would reach 19845 Hz at either end of the glide, because above half
  // the sample rate they would fold back as wrong, lower tones.
  std::vector<Partial> partials;
  if (!isNoise)
    for (const json& partial : timbres.at(timbre))
      if (std::max(first, last) * partial[0].get<double>() < 0.45 * kSampleRate)
        partials.push_back({partial[0], partial[1], partial[2]});

  const size_t count = toSamples(length);
  if (out.size() < begin + count) out.resize(begin + count);
  // The phase adds up sample by sample instead of being calculated from the time, so that glides
  // and wobbles change the pitch without jumps in the wave.
  double phase = 0;
  for (size_t i = 0; i < count; ++i) {
    const double time = i / kSampleRate, progress = std::min(1.0, time / glide);
    const double decay = -6.9 * std::max(0.0, time - attack - hold) / fall; // 6.9 is ln(1000): a fall by 60 dB
    double value = 0;
    if (isNoise) {
      value = random() * std::exp(decay);
    } else {
      // A decay factor of 0.5 makes a partial fall twice as fast as one with a factor of 1.
      for (const Partial& partial : partials)
        value += partial.level * std::sin(phase * partial.ratio) * std::exp(decay / partial.decayFactor);
      const double bend = depth == 0 ? 1 : std::pow(2, depth * std::sin(2 * std::numbers::pi * speed * time) / 1200);
      const double pitch = first == last ? first : first * std::pow(last / first, progress);
      phase += 2 * std::numbers::pi * pitch * bend / kSampleRate;
    }
    for (Filter& filter : filters) value = filter(value, progress);
    // Adds to what other notes have put there. The smallest factor counts: the rise during the
    // attack, or the fall over the last 4 ms, which prevents a click at the end.
    out[begin + i] += gain * value * std::min({1.0, time / attack, (length - time) / 0.004});
  }
}

double peakOf(const std::vector<double>& clip) {
  double top = 0;
  for (const double value : clip) top = std::max(top, std::abs(value));
  return top;
}

// Returns the recipe of a sound. Missing values are taken from the recipe that it names in "like".
json resolveRecipe(const json& sounds, const std::string& id) {
  // Follows "like" until a recipe has none, so the names must not form a circle. The recipe's own
  // values replace inherited ones as a whole: its "layers" aren't merged with the inherited
  // layers.
  const json& own = sounds.at(id);
  if (!own.contains("like")) return own;
  json all = resolveRecipe(sounds, own["like"]);
  all.update(own);
  return all;
}

std::vector<double> render(const json& recipes, const std::string& id) {
  const json sound = resolveRecipe(recipes["sounds"], id);
  // The id is the seed, so it must be a number. A sound comes out the same each time, while two
  // sounds with the same recipe can still differ.
  RandomNumbers random{static_cast<uint32_t>(std::stoul(id))};
  std::vector<double> out;
  for (const json& layer : sound.at("layers")) {
    // Noise needs no note: a frequency of 0 does no harm, as addNote uses no pitch there.
    const json note = layer.value("note", json(0));
    const json notes = note.is_array() ? note : json::array({note});
    const int times = layer.value("times", static_cast<int>(notes.size()));
    for (int i = 0; i < times; ++i) {
      const double share = static_cast<double>(i) / times;
      // With an ease of 0.5 and four times, the shares 0, 0.25, 0.5 and 0.75 become 0, 0.44, 0.75
      // and 0.94: the notes follow each other faster and faster. An ease above 1 slows them down.
      const double easedShare = 1 - std::pow(1 - share, 1 / layer.value("ease", 1.0));
      const double start = layer.value("at", 0.0) + layer.value("over", 0.0) * easedShare;
      const double gain = layer.value("gain", 1.0) * std::pow(layer.value("fade", 1.0), share);
      addNote(out, {layer, start, notes[i % notes.size()], gain, sound.value("up", 0)}, recipes["timbres"], random);
    }
  }
  if (sound.contains("drive")) {
    // Dividing by the peak makes the distortion independent of how loud the layers are together.
    const double drive = sound["drive"], top = peakOf(out);
    for (double& value : out) value = std::tanh(drive * value / top);
  }
  if (sound.contains("echo")) {
    const size_t delay = toSamples(sound["echo"][0]);
    const double share = sound["echo"][1];
    // Makes room for four echoes. The loop runs forwards, so the source already contains its own
    // echo: with a share of 0.5, the echoes have 0.5, 0.25, 0.125 and 0.0625 of the level. The
    // last `delay` samples fade out, so that the echoes don't break off.
    out.resize(out.size() + 4 * delay);
    for (size_t i = delay; i < out.size(); ++i) out[i] += share * out[i - delay];
    for (size_t i = 0; i < out.size(); ++i) out[i] *= std::min(1.0, static_cast<double>(out.size() - i) / delay);
  }
  if (sound.contains("loop")) {
    // Comes after the echo, so that everything beyond the loop's end, echoes included, is added to
    // its beginning. With a length of 1000, sample 2300 lands at 300. A shorter clip is filled up
    // with silence.
    const size_t length = toSamples(sound["loop"]);
    for (size_t i = length; i < out.size(); ++i) out[i % length] += out[i];
    out.resize(length);
  }
  // Comes last, as the steps above change the loudness. A peak of -6 dB gives a top of about 0.5.
  // It must not be above 0 dB, or the values wouldn't fit into the 16 bits of writeEffect.
  const double scale = std::pow(10, sound.at("peak").get<double>() / 20) / peakOf(out);
  for (double& value : out) value *= scale;
  return out;
}

void writeClip(const fs::path& path, const std::vector<short>& data, int channels, int format) {
  fs::create_directories(path.parent_path());
  SF_INFO info{};
  info.samplerate = static_cast<int>(kSampleRate);
  info.channels = channels;
  info.format = format;
  SNDFILE* file = sf_open(path.c_str(), SFM_WRITE, &info);
  if (!file) throw ContentError(path.string() + ": " + sf_strerror(nullptr));
  double quality = 0.7;
  sf_command(file, SFC_SET_VBR_ENCODING_QUALITY, &quality, sizeof quality);
  // Writes small blocks, because the encoder puts all samples of a call on the stack.
  const sf_count_t frames = static_cast<sf_count_t>(data.size()) / channels;
  sf_count_t done = 0;
  while (done < frames) {
    const sf_count_t piece = std::min<sf_count_t>(4096, frames - done);
    // Leaves the loop instead of throwing, so that the file is closed first; `done` then tells
    // that writing failed.
    if (sf_writef_short(file, data.data() + done * channels, piece) != piece) break;
    done += piece;
  }
  sf_close(file);
  if (done != frames) throw ContentError(path.string() + ": cannot be written");
}

void writeEffect(const fs::path& path, const json& recipes, const std::string& id) {
  std::vector<short> data;
  for (const double value : render(recipes, id)) data.push_back(static_cast<short>(std::nearbyint(32767 * value)));
  writeClip(path, data, 1, SF_FORMAT_FLAC | SF_FORMAT_PCM_16);
}

// Runs the Python script of a piece of music, which writes its notes to a MIDI file. Returns the number of samples
// after which the music repeats; 0 if it doesn't.
size_t runScoreScript(const fs::path& script, const fs::path& midi) {
  std::string words[] = {"python3", "-B", script.string(), midi.string()};
  char* arguments[] = {words[0].data(), words[1].data(), words[2].data(), words[3].data(), nullptr};
  int pipeEnds[2];
  if (pipe(pipeEnds) != 0) throw ContentError("cannot create a pipe to the score's script");
  posix_spawn_file_actions_t actions;
  posix_spawn_file_actions_init(&actions);
  posix_spawn_file_actions_adddup2(&actions, pipeEnds[1], STDOUT_FILENO);
  posix_spawn_file_actions_addclose(&actions, pipeEnds[0]);
  pid_t child = 0;
  const int error = posix_spawnp(&child, words[0].c_str(), &actions, nullptr, arguments, environ);
  posix_spawn_file_actions_destroy(&actions);
  // If the parent kept this end open, `read` would never report the end of the output.
  close(pipeEnds[1]);
  std::string text;
  char part[32];
  // Reads everything before waiting for the script; the other way round, a script that fills the
  // pipe would block forever.
  for (ssize_t length; (length = read(pipeEnds[0], part, sizeof part)) > 0;) text.append(part, length);
  close(pipeEnds[0]);
  int status = 1;
  if (error == 0) waitpid(child, &status, 0);
  if (status != 0 || text.empty()) throw ContentError(script.string() + ": the script failed to write its score");
  return std::stoul(text);
}

fs::path soundFont() {
  for (const char* path : {"/usr/share/sounds/sf2/FluidR3_GM.sf2", "/usr/share/soundfonts/FluidR3_GM.sf2"})
    if (fs::exists(path)) return path;
  throw ContentError("the sound font FluidR3_GM.sf2 is missing: install fluid-soundfont-gm");
}

std::vector<short> renderMidi(const fs::path& midi) {
  // Only one synthesiser is created at a time, because the first one initialises shared data and the library doesn't
  // lock it.
  static std::mutex creationMutex;
  std::unique_lock creationLock(creationMutex);
  fluid_settings_t* settings = new_fluid_settings();
  const std::pair<const char*, double> numbers[] = {
      {"synth.gain", 3.5},        {"synth.sample-rate", kSampleRate}, {"synth.reverb.room-size", 0.5},
      {"synth.reverb.damp", 0.3}, {"synth.reverb.width", 0.8},        {"synth.reverb.level", 0.7}};
  for (const auto& [name, value] : numbers) fluid_settings_setnum(settings, name, value);
  fluid_settings_setint(settings, "synth.chorus.active", 0);
  // Lets the player's clock advance with the rendered samples instead of real time, so that
  // rendering takes no longer than the calculation.
  fluid_settings_setstr(settings, "player.timing-source", "sample");
  fluid_settings_setint(settings, "synth.lock-memory", 0);
  fluid_synth_t* synth = new_fluid_synth(settings);
  creationLock.unlock();
  std::vector<short> data;
  // If the sound font can't be loaded, the result stays empty, and writeMusic throws.
  if (fluid_synth_sfload(synth, soundFont().c_str(), 1) != FLUID_FAILED) {
    fluid_player_t* player = new_fluid_player(synth);
    fluid_player_add(player, midi.c_str());
    fluid_player_play(player);
    constexpr int kBlock = 64;
    while (fluid_player_get_status(player) == FLUID_PLAYER_PLAYING) {
      data.resize(data.size() + 2 * kBlock);
      // Calculated anew for each block, because the resize can move the data.
      short* block = data.data() + data.size() - 2 * kBlock;
      fluid_synth_write_s16(synth, kBlock, block, 0, 2, block, 1, 2);
    }
    delete_fluid_player(player);
  }
  delete_fluid_synth(synth);
  delete_fluid_settings(settings);
  return data;
}

void writeMusic(const fs::path& path, const fs::path& script, const fs::path& scratch) {
  fs::create_directories(scratch);
  const fs::path midi = scratch / (script.stem().string() + ".mid");
  // Doubled, because the data holds a left and a right sample for each moment.
  const size_t loopLength = 2 * runScoreScript(script, midi);
  std::vector<short> data = renderMidi(midi);
  if (data.size() <= loopLength) throw ContentError(script.string() + ": the rendered score is shorter than its loop");
  if (loopLength > 0) { // mixes the notes that are still sounding at the end into the beginning
    for (size_t i = loopLength; i < data.size(); ++i)
      data[i - loopLength] = static_cast<short>(std::clamp(data[i - loopLength] + data[i], -32768, 32767));
    data.resize(loopLength);
  } else { // removes the silence at the end and fades out
    // Both channels must be quiet, and samples are removed in pairs, so that left and right stay
    // in step.
    while (data.size() > 2 && std::max(std::abs(data.back()), std::abs(data[data.size() - 2])) < 40)
      data.resize(data.size() - 2);
    // 8820 samples are 0.1 seconds of stereo. The loop counts from the end, where the factor is
    // smallest.
    const size_t fade = std::min<size_t>(8820, data.size());
    for (size_t i = 1; i < fade; ++i)
      data[data.size() - i] = static_cast<short>(data[data.size() - i] * static_cast<int>(i) / 8820);
  }
  // Samples at the limit have been clipped, because the music was too loud there.
  if (std::ranges::any_of(data, [](int value) { return std::abs(value) >= 32767; }))
    throw ContentError(script.string() + ": this piece clips, its loudest notes are cut off");
  writeClip(path, data, 2, SF_FORMAT_OGG | SF_FORMAT_VORBIS);
}

// Throws if two recipes have the same name, because the JSON parser would keep only the second one.
json readRecipes(const fs::path& file) {
  std::set<json> names;
  // Keys of the outermost object have depth 1, so depth 2 means the names inside "sounds" and
  // "timbres". They share one set, so a sound and a timbre can't have the same name either.
  const auto isNew = [&](int depth, json::parse_event_t event, const json& word) {
    if (event == json::parse_event_t::key && depth == 2 && !names.insert(word).second)
      throw ContentError(file.string() + ": duplicate recipe " + word.dump());
    return true;
  };
  try {
    return json::parse(readFile(file), isNew);
  } catch (const json::exception& error) {
    throw ContentError(file.string() + ": " + error.what());
  }
}

} // namespace

void addSounds(Builder& builder) {
  const fs::path folder = builder.content / "sound", out = builder.out / "Auto";
  const std::string version = std::to_string(kVersion);

  const fs::path recipesFile = folder / "effects.json";
  const json recipes = readRecipes(recipesFile);
  for (const auto& [id, own] : recipes["sounds"].items()) {
    const fs::path file = out / "Sound" / (id + ".flac");
    // Contains the resolved recipe, so that a change also reaches the sounds that name the changed
    // recipe in "like". All timbres are included, so a change to one of them reaches every sound.
    const std::string inputs = version + recipes["timbres"].dump() + resolveRecipe(recipes["sounds"], id).dump();
    builder.addProduct("sound-" + id, inputs, {file}, [=, id = id] {
      try {
        writeEffect(file, recipes, id);
      } catch (const std::exception& error) {
        throw ContentError(recipesFile.string() + ": sound " + id + ": " + error.what());
      }
    });
  }

  // Its text is part of the inputs of each piece, so that a change to it affects them all. The
  // loop skips it, as it gets no product of its own.
  const std::string score = readFile(folder / "music" / "score.py");
  for (const fs::path& script : filesBelow(folder / "music", ".py")) {
    const std::string name = script.stem();
    if (name == "score") continue;
    const fs::path file = out / "Music" / (name + ".ogg"), scratch = builder.cache / "scores";
    builder.addProduct("music-" + name, version + score + readFile(script), {file},
                       [=] { writeMusic(file, script, scratch); });
  }
}

} // namespace pack
