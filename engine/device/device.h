// The device on which the game runs: window, events, hardware, folders, clipboard. The null back end has no window. It
// pretends to be a phone, whose screen size and other values tests can set.
#pragma once

#include "engine/base/types.h"

#include <cstdint>
#include <filesystem>
#include <functional>
#include <string>
#include <vector>

namespace engine {

// Window: on the screen. Null: no window and no GPU. Offscreen: draws without a display, for screenshots.
enum class BackEnd : uint8_t { Window, Null, Offscreen };

// Hardware and system. Unknown values are 0 or empty; checks of minimum requirements must let them pass.
struct DeviceInfo {
  int width = 1080, height = 2160; // pixels
  float dpi = 400;
  vec4 safeArea{0, 0, 1080, 2160}; // left, bottom, right and top of the area without notches, in pixels
  int cores = 8;
  int memory = 8000; // MB
  std::string gpu = "none";
  int gpuMemory = 4000; // MB
  int maxTextureSize = 4096;
  std::string language = "English"; // as returned by languageName
  std::string appVersion, model, system;
};

struct DeviceSettings {
  BackEnd backEnd = BackEnd::Window;
  std::string title = "Vantor", appVersion;
  int width = 0, height = 0; // pixels; 0: as high as the screen allows, and half as wide as high
  // Folder of the packaged content. If empty, it is searched for from the program's folder upwards.
  std::filesystem::path contentFolder;
  std::filesystem::path icon = "atlas/TaskBar-0.png"; // picture for the task bar; path in the content folder
  // Prefaults heap memory, so that frames don't wait for it. Only the null back end can switch this off.
  bool prefaultMemory = true;
  std::filesystem::path playerFolder; // player's data; empty: the system's default folder, or none without a window
};

// Life-cycle events. Handlers run between two frames, so that the game can save before the system stops it.
enum class AppEvent : uint8_t { Background, Foreground, Unfocused, Focused, LowMemory, Quitting };

struct Device {
  DeviceInfo info;
  BackEnd backEnd = BackEnd::Null;
  std::filesystem::path contentFolder, playerFolder;

  // Returns an error message for the player (one line), empty on success. Until the first call the null back end is
  // active.
  std::string open(const DeviceSettings& settings);
  void close();

  // Calls step with the seconds since the last call, at most 60 times a second, until quit() or until the window is
  // closed.
  void run(const std::function<void(float elapsed)>& step);
  void quit();
  bool quitting() const { return quitting_; }

  int onAppEvent(std::function<void(AppEvent)> handler);
  void removeAppEventHandler(int handler);
  void sendAppEvent(AppEvent event);

  int64_t allocatedBytes() const; // bytes of heap memory in use
  std::string clipboard() const;
  void setClipboard(const std::string& text);
  bool openUrl(const std::string& url); // http and https only
  void vibrate(int strength);           // strength from 0 to 6; desktops ignore it
  void keepAwake(bool awake);
  void setTextInput(bool on); // shows or hides the on-screen keyboard

  void present(); // shows the finished frame; called by the renderer

private:
  void pump();
  void resized();

  void* window_ = nullptr;
  void* context_ = nullptr;
  bool quitting_ = false, background_ = false;
  std::string clipboard_; // used without a window
  struct Handler {
    int id;
    std::function<void(AppEvent)> call;
  };
  std::vector<Handler> handlers_;
  int lastHandler_ = 0;
};

Device& device();

// Returns the English name of a locale's language, such as "German" for "de_AT". Chinese is split by script into
// "ChineseSimplified" and "ChineseTraditional".
std::string languageName(const std::string& locale);

} // namespace engine
