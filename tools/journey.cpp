// Plays the real game by a script, from a player's first start on:
//
//   journey [--window] FILE
//
// It stops at the first line that fails and at the first error in the log. A script has one deed a line:
//
//   settings {"platform":1}       of this player, before the game starts
//   wait Loading 20s              until it is seen; "wait 2s" just waits, "gone" is the opposite
//   tap UIDialog/Bg/Grid/BtnOk    what lies over it gets the finger instead, and the line fails
//   hold PATH 1s                  drag PATH 0 -400 0.2s
//   key F2                        type some text
//   open UIDialog                 one that no screen opens yet, by its line in tools/pictures/examples.cpp
//   expect PATH                   expect PATH "text"       expect no PATH
//   hurry PATH PATH 10s           taps whatever can be tapped there, with several fingers, faster than anybody can
//   shot FILE.png                 errors fine
//
// A path begins with the name of any node, "UIDialog" for the window of that class.
#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/base/text.h"
#include "engine/draw/renderer.h"
#include "engine/scene/loop.h"
#include "engine/text/label.h"
#include "engine/ui/controls.h"
#include "engine/ui/player.h"
#include "engine/ui/pointers.h"
#include "game/shell/app.h"
#include "tools/pictures/examples.h"

#include <unistd.h>

#include <chrono>
#include <cstdio>
#include <fstream>
#include <mutex>
#include <thread>

namespace {

using namespace engine;
namespace fs = std::filesystem;

constexpr float kFrame = 1 / 60.0f;

struct Failed : std::runtime_error {
  using std::runtime_error::runtime_error;
};

struct Journey {
  bool window = false;
  fs::path player = fs::temp_directory_path() / ("vantor-journey-" + std::to_string(getpid()));
  bool started = false, errorsFine = false;
  Random random;
  std::mutex mutex;
  std::string error; // the first in the log

  // Requests to the web service need real time, too.
  void frame() {
    Loop::step(kFrame);
    std::this_thread::sleep_for(std::chrono::microseconds(window ? 16000 : 500));
    const std::lock_guard lock(mutex);
    if (!error.empty() && !errorsFine) throw Failed("the log says: " + error);
  }
  void pass(float seconds) {
    for (float time = 0; time < seconds; time += kFrame) frame();
  }
  void start(bool drawn) {
    started = true;
    const BackEnd backEnd = window ? BackEnd::Window : drawn ? BackEnd::Picture : BackEnd::Null;
    if (const std::string problem = App::Open(
            {.backEnd = backEnd, .version = "journey", .content = fs::absolute("build/content"), .player = player});
        !problem.empty())
      throw Failed(problem);
  }

  static Node find(std::string_view path) {
    const std::size_t slash = std::min(path.find('/'), path.size());
    const Node first = ui.findDeep(path.substr(0, slash));
    return slash == path.size() ? first : first.find(path.substr(slash + 1));
  }
  static bool seen(Node node) { return node && node.shown() && node.shownOpacity() > 0.01f; }
  static Node need(std::string_view path) {
    const Node node = find(path);
    if (!seen(node)) throw Failed("nobody sees " + std::string(path));
    return node;
  }

  void touch(Node node, float seconds, vec2 by) {
    const vec2 at = localToScreen(node, node.rect().centre()), end = uiToScreen(screenToUi(at) + by);
    if (const Node touched = target(at); touched != node && !touched.below(node))
      throw Failed("the finger touches " + (touched ? touched.path() : "nothing"));
    input().touch(1, Touch::Began, at);
    frame();
    for (float time = 0; time < seconds; time += kFrame) {
      input().touch(1, Touch::Moved, glm::mix(at, end, std::min(time / seconds, 1.0f)));
      frame();
    }
    input().touch(1, Touch::Ended, end);
    frame();
    frame();
  }

  void hurry(const std::vector<std::string_view>& paths, float seconds) {
    for (float time = 0; time < seconds; time += kFrame) {
      std::vector<vec2> places;
      for (const std::string_view path : paths) {
        const Node all = find(path);
        for (const Ref<Button>& button : all.all<Button>(false)) {
          const vec2 at = localToScreen(button->node, button->node.rect().centre());
          if (target(at).below(all)) places.push_back(at); // else it is cut off or covered
        }
      }
      for (int finger = 1; finger <= 3 && !places.empty(); ++finger) {
        const vec2 at = places[random.index(static_cast<uint32_t>(places.size()))];
        input().touch(finger, Touch::Began, at);
        if (random.unit() < 0.7f) input().touch(finger, Touch::Ended, at);
      }
      frame();
    }
    for (int finger = 1; finger <= 3; ++finger) input().touch(finger, Touch::Cancelled, {0, 0});
    frame();
  }

  void expect(std::string_view what) {
    if (what.starts_with("no ")) {
      if (seen(find(what.substr(3)))) throw Failed("it is there");
      return;
    }
    const std::size_t quote = what.find('"');
    const Node node = need(trimmed(what.substr(0, quote)));
    if (quote == std::string_view::npos) return;
    const std::string_view wanted = what.substr(quote + 1, what.rfind('"') - quote - 1);
    const Ref<Label> label = node.below<Label>();
    const std::string text = label ? label->text() : "";
    if (text != wanted) throw Failed("it says \"" + text + "\"");
  }

  void waitFor(std::string_view path, float seconds, bool there) {
    for (float time = 0; seen(find(path)) != there; time += kFrame) {
      if (time > seconds) throw Failed(there ? "it never came" : "it never went");
      frame();
    }
  }

  static Key keyOf(std::string_view name) {
    if (name == "Back") return Key::Back;
    if (name == "Enter") return Key::Enter;
    const int number = name.size() > 1 && name[0] == 'F' ? parseInt(name.substr(1)).value_or(0) : 0;
    if (number >= 1 && number <= 12) return static_cast<Key>(static_cast<int>(Key::F1) + number - 1);
    if (name.size() == 1 && name[0] >= 'A' && name[0] <= 'Z') return static_cast<Key>(name[0] - 'A');
    throw Failed("no such key");
  }

  void run(std::string_view line, bool drawn) {
    const std::size_t blank = std::min(line.find(' '), line.size());
    const std::string_view deed = line.substr(0, blank), what = trimmed(line.substr(blank));
    std::vector<std::string_view> words = split(what, ' ');
    // "20s" at the end is a time.
    float seconds = 0;
    const bool timed = !words.back().empty() && words.back().back() == 's' &&
                       parseFloat(words.back().substr(0, words.back().size() - 1)).has_value();
    if (timed) seconds = *parseFloat(words.back().substr(0, words.back().size() - 1));

    if (deed == "settings") return void(std::ofstream(player / "settings.json") << what);
    if (deed == "errors") return void(errorsFine = true);
    if (!started) start(drawn);
    if (deed == "wait" && timed && words.size() == 1) pass(seconds);
    else if (deed == "wait" || deed == "gone") waitFor(words[0], timed ? seconds : 5, deed == "wait");
    else if (deed == "tap") touch(need(what), 0, vec2(0));
    else if (deed == "hold") touch(need(words[0]), seconds, vec2(0));
    else if (deed == "drag" && words.size() == 4)
      touch(need(words[0]), seconds, {parseFloat(words[1]).value_or(0), parseFloat(words[2]).value_or(0)});
    else if (deed == "hurry") hurry({words.begin(), words.end() - 1}, seconds);
    else if (deed == "key") player::press(keyOf(what));
    else if (deed == "open" && pictures::examples().contains(std::string(what)))
      pictures::examples().at(std::string(what))();
    else if (deed == "type") player::type(what);
    else if (deed == "expect") expect(what);
    else if (deed == "shot") savePicture(std::string(what));
    else throw Failed("no such deed");
  }
};

} // namespace

int main(int count, char** words) {
  Journey journey;
  journey.window = count > 2 && std::string_view(words[1]) == "--window";
  const char* file = count > 1 ? words[count - 1] : "";
  std::ifstream script(file);
  if (!script) {
    std::puts("journey [--window] FILE");
    return 2;
  }
  std::vector<std::string> lines;
  for (std::string line; std::getline(script, line);) lines.emplace_back(trimmed(line));
  const bool drawn = std::ranges::any_of(lines, [](const std::string& line) { return line.starts_with("shot "); });

  fs::create_directories(journey.player);
  addLogSink([&](Log level, std::string_view text) {
    const std::lock_guard lock(journey.mutex);
    if (level >= Log::Error && journey.error.empty()) journey.error = text;
  });
  int result = 0;
  for (std::size_t i = 0; i < lines.size() && result == 0; ++i) {
    if (lines[i].empty() || lines[i][0] == '#') continue;
    try {
      journey.run(lines[i], drawn);
    } catch (const std::exception& failure) {
      std::printf("%s:%zu: %s\n  %s\n", file, i + 1, lines[i].c_str(), failure.what());
      result = 1;
    }
  }
  if (journey.started) App::Close();
  fs::remove_all(journey.player);
  return result;
}
