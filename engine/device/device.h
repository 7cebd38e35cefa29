// The machine the game runs on: window, events, facts, folders, clipboard. Without a window it is a phone of fixed
// size whose facts tests may set.
#pragma once

#include "engine/base/types.h"

#include <cstdint>
#include <filesystem>
#include <functional>
#include <string>
#include <vector>

namespace engine {

// Window: on the screen. Null: everything but the driver. Picture: draws without a display, for pictures of windows.
enum class BackEnd : uint8_t { Window, Null, Offscreen };

struct DeviceInfo {                // what is unknown is 0 or empty, and must be taken as "no objection"
  int width = 1080, height = 2160; // pixels
  float dpi = 400;
  vec4 safe{0, 0, 1080, 2160}; // left, bottom, right, top of the part that no notch covers
  int cores = 8;
  int memory = 8000; // MB
  std::string gpu = "none";
  int gpuMemory = 4000; // MB
  int maxTextureSize = 4096;
  std::string language = "English"; // see languageName
  std::string version, model, system;
};

struct DeviceSettings {
  BackEnd backEnd = BackEnd::Window;
  std::string title = "Vantor", version;
  int width = 0, height = 0;                          // 0: as high as the screen allows, half as wide
  std::filesystem::path content;                      // packaged content
  std::filesystem::path icon = "atlas/TaskBar-0.png"; // below the packaged content
  bool prefaultMemory = true;                         // frames don't wait for memory
  std::filesystem::path player; // the player's data; with a window the system knows a place for it
};

// Handlers are called between two frames, so that a save can be written before the system stops the program.
enum class AppEvent : uint8_t { Background, Foreground, Unfocused, Focused, LowMemory, Quitting };

struct Device {
  DeviceInfo info;
  BackEnd backEnd = BackEnd::Null;
  std::filesystem::path content, player;

  // An empty text, or what is missing, in one line for the player. Until then the null back end is there.
  std::string open(const DeviceSettings& settings);
  void close();

  // Calls step with the seconds since the last one, at most 60 times a second, until quit() or the window is closed.
  void run(const std::function<void(float elapsed)>& step);
  void quit();
  bool quitting() const { return quitting_; }

  int onAppEvent(std::function<void(AppEvent)> handler);
  void removeAppEventHandler(int handler);
  void sendAppEvent(AppEvent event);

  int64_t allocatedBytes() const; // bytes the program holds
  std::string clipboard() const;
  void setClipboard(const std::string& text);
  bool openUrl(const std::string& url); // http and https only
  void vibrate(int strength);           // 0 to 6
  void keepAwake(bool awake);
  void textInput(bool on); // the system's keyboard

  void present(); // for the renderer

private:
  void pump();
  void resized();

  void* window_ = nullptr;
  void* context_ = nullptr;
  bool quitting_ = false, background_ = false;
  std::string clipboard_; // without a window
  struct Handler {
    int id;
    std::function<void(AppEvent)> call;
  };
  std::vector<Handler> handlers_;
  int lastHandler_ = 0;
};

Device& device();

// The English name of a locale's language: "German" of "de_AT". There are two of Chinese, by their letters:
// "ChineseSimplified" and "ChineseTraditional".
std::string languageName(const std::string& locale);

} // namespace engine
