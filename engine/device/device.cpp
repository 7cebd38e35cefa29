// Implements the device with SDL.
#include "engine/device/device.h"

#include "engine/base/log.h"
#include "engine/base/resources.h"
#include "engine/draw/gpu.h"
#include "engine/input/input.h"
#include "engine/scene/loop.h"

#include <SDL2/SDL.h>
#include <epoxy/gl.h>
#include <malloc.h>
#include <png.h>
#include <sys/utsname.h>
#include <unicode/locid.h>

#include <algorithm>

namespace engine {

namespace {

SDL_Window* sdlWindow(void* window) { return static_cast<SDL_Window*>(window); }

std::string languageOfSystem() {
  SDL_Locale* preferred = SDL_GetPreferredLocales();
  if (!preferred) return "";
  // SDL returns the list as one block, in the user's order of preference. A missing country gives
  // a text such as "en_".
  const auto text = [](const char* part) { return std::string(part ? part : ""); };
  const std::string locale = text(preferred[0].language) + "_" + text(preferred[0].country);
  SDL_free(preferred);
  return languageName(locale);
}

// Returns the folder of the packaged content, which is in a parent folder of the program; empty if there is none.
std::filesystem::path findContentAbove(std::filesystem::path folder) {
  std::error_code ignored;
  for (; folder.has_relative_path(); folder = folder.parent_path())
    if (std::filesystem::is_directory(folder / "content" / "atlas", ignored)) return folder / "content";
  return {};
}

// Sets the window's icon in the task bar from an atlas page. The page has premultiplied alpha, the icon must not.
void setIcon(SDL_Window* window, const std::filesystem::path& page) {
  png_image image{.version = PNG_IMAGE_VERSION};
  if (png_image_begin_read_from_file(&image, page.c_str())) {
    image.format = PNG_FORMAT_RGBA;
    std::vector<uint8_t> pixels(PNG_IMAGE_SIZE(image));
    if (png_image_finish_read(&image, nullptr, pixels.data(), 0, nullptr)) {
      // i | 3 is the index of the pixel's alpha byte, which is itself left unchanged. Colour 64
      // with alpha 128 becomes 64 * 255 / 128 = 127; where alpha is 0, the division is skipped.
      for (std::size_t i = 0; i < pixels.size(); ++i)
        if (const int alpha = pixels[i | 3]; i % 4 != 3 && alpha > 0)
          pixels[i] = static_cast<uint8_t>(std::min(pixels[i] * 255 / alpha, 255));
      const auto width = static_cast<int>(image.width), height = static_cast<int>(image.height);
      // The surface uses the pixels without copying them, so the vector has to outlive it.
      // SDL_SetWindowIcon() makes its own copy.
      SDL_Surface* icon =
          SDL_CreateRGBSurfaceWithFormatFrom(pixels.data(), width, height, 32, width * 4, SDL_PIXELFORMAT_RGBA32);
      SDL_SetWindowIcon(window, icon);
      SDL_FreeSurface(icon);
    }
  }
  png_image_free(&image);
}

// Copies a path that SDL has allocated, and frees the original.
std::filesystem::path takePath(char* path) {
  const std::filesystem::path copy = path ? path : "";
  SDL_free(path);
  return copy;
}

#if defined(__GLIBC__) && !defined(__SANITIZE_ADDRESS__)
constexpr std::size_t kPage = 4096;

// Keeps 4 MB of heap memory prefaulted beyond the part in use, because large battles need more than the 16 MB of
// prefaultAtStart(). Touches only a few pages at a time, so that no frame stalls.
void prefaultAhead() {
  // A step covers 32 pages of 4 KB, 128 KB in all, so 4 MB take 32 steps or 128 frames, about 2 s
  // at 60 frames a second.
  constexpr std::size_t kAheadSize = 4 << 20, kStepSize = 32 * kPage;
  constexpr int kStepInterval = 4; // number of frames between two steps
  static int frames = 0;
  static std::uintptr_t prefaultedEnd = 0; // memory below this address is prefaulted
  if (++frames % kStepInterval != 0) return;
  void* const memory = std::malloc(kAheadSize);
  if (!memory) return;
  // Resumes where the last step ended. Once the whole block lies below prefaultedEnd, `to` is not
  // above `from` and the loop does nothing.
  const auto begin = reinterpret_cast<std::uintptr_t>(memory), from = std::max(begin, prefaultedEnd);
  const std::uintptr_t to = std::min(begin + kAheadSize, from + kStepSize);
  // volatile keeps the compiler from dropping writes to memory that is freed unread.
  for (std::uintptr_t at = from; at < to; at += kPage) *reinterpret_cast<volatile std::byte*>(at) = {};
  prefaultedEnd = std::max(prefaultedEnd, to);
  std::free(memory);
}
#endif

// Prefaults heap memory, because the first access to each page is slow and would delay the opening of a long list. Also
// stops malloc from returning free memory to the system.
void prefaultAtStart() {
#if defined(__GLIBC__) && !defined(__SANITIZE_ADDRESS__)
  constexpr std::size_t kStartSize = 16 << 20;
  // Blocks below 32 MB come from the heap instead of a mapping of their own, which free() would
  // hand back at once. The heap's top is trimmed only above 1 GB.
  mallopt(M_MMAP_THRESHOLD, 2 * kStartSize);
  mallopt(M_TRIM_THRESHOLD, 64 * kStartSize);
  const std::unique_ptr<volatile std::byte[]> memory(new volatile std::byte[kStartSize]);
  for (std::size_t i = 0; i < kStartSize; i += kPage) memory[i] = {};
  // Static, so that the handler is added only once however often a device is opened.
  [[maybe_unused]] static const int endHandler = Loop::on(Step::End, [](float) { prefaultAhead(); });
#endif
}

} // namespace

// Returns an empty text on success, otherwise the reason for the failure. The null back end is
// done once the folders are set and starts no SDL video; the others go on to a window, a context
// and the GPU, in this order.
std::string Device::open(const DeviceSettings& settings) {
  close();
  info = {};
  info.appVersion = settings.appVersion;
  contentFolder =
      settings.contentFolder.empty() ? findContentAbove(takePath(SDL_GetBasePath())) : settings.contentFolder;
  playerFolder = settings.playerFolder;
  if (playerFolder.empty() && settings.backEnd == BackEnd::Window) {
    playerFolder = takePath(SDL_GetPrefPath("", settings.title.c_str()));
    if (playerFolder.empty())
      return std::string("Vantor can't make a folder for the player's records: ") + SDL_GetError();
  }
  Resources::setFolder(contentFolder.string());
  quitting_ = background_ = false;
  if (settings.backEnd == BackEnd::Null) {
    info.model = info.system = "none";
    if (settings.prefaultMemory) prefaultAtStart();
    return {};
  }

  const bool hidden = settings.backEnd == BackEnd::Offscreen;
  SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0"); // touches create no mouse events
  SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
  // The desktop shows this name as the reason why the screen stays on.
  SDL_SetHint(SDL_HINT_APP_NAME, settings.title.c_str());
  SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0"); // keeps the effects of the desktop on
  // The override priority makes this win over an SDL_VIDEODRIVER environment variable.
  if (hidden) SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "offscreen", SDL_HINT_OVERRIDE);
  const bool started = SDL_Init(SDL_INIT_VIDEO) == 0;
  // Without a display, SDL falls back to video drivers that show nothing.
  const std::string_view driver = started ? SDL_GetCurrentVideoDriver() : "";
  if (!started || (!hidden && (driver == "offscreen" || driver == "dummy"))) {
    // close() would return early here, as there is no window yet.
    if (started) SDL_QuitSubSystem(SDL_INIT_VIDEO);
    return "Vantor needs a display to open its window";
  }
  // SDL reads these attributes when it creates the window and the context, so they come first.
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);

  // Sizes of 0 or less are chosen here. A usable area of 1920 x 1040 gives a height of min(980,
  // 3840) = 980 and a width of 490; without a known area, the height is 1080 and the width 540.
  int width = settings.width, height = settings.height;
  if (SDL_Rect usableArea; height <= 0 && SDL_GetDisplayUsableBounds(0, &usableArea) == 0)
    height = std::min(usableArea.h - 60, usableArea.w * 2); // leaves space for the title bar
  if (height <= 0) height = 1080;
  if (width <= 0) width = height / 2;
  window_ = SDL_CreateWindow(settings.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height,
                             SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI |
                                 (hidden ? SDL_WINDOW_HIDDEN : SDL_WINDOW_SHOWN));
  if (window_) context_ = SDL_GL_CreateContext(sdlWindow(window_));
  std::string problem = context_ ? Gpu::start() : std::string("no OpenGL ES 3: ") + SDL_GetError();
  if (!problem.empty()) {
    close();
    return "Vantor can't draw on this machine: " + problem;
  }
  backEnd = settings.backEnd;
  prefaultAtStart(); // after the GPU driver has allocated its own memory

  info.cores = SDL_GetCPUCount();
  info.memory = SDL_GetSystemRAM();
  info.language = languageOfSystem();
  info.gpu = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
  info.gpuMemory = 0;
  glGetIntegerv(GL_MAX_TEXTURE_SIZE, &info.maxTextureSize);
  utsname system{};
  if (uname(&system) == 0) {
    info.system = std::string(system.sysname) + " " + system.release;
    info.model = system.machine;
  }
  if (!hidden) {
    setIcon(sdlWindow(window_), contentFolder / settings.icon);
    info.dpi = 0;
    SDL_GetDisplayDPI(SDL_GetWindowDisplayIndex(sdlWindow(window_)), &info.dpi, nullptr, nullptr);
    SDL_GL_SetSwapInterval(1);
    // SDL switches text input on with the video on desktops; it stays off until setTextInput().
    SDL_StopTextInput();
    resized();
  }
  return {};
}

void Device::close() {
  // Tests the window too, because open() sets backEnd only after the GPU has started and calls
  // this when the context or the GPU fails.
  if (backEnd == BackEnd::Null && !window_) return;
  // Torn down in the reverse order of open(), so the context still exists while Gpu::stop() runs.
  Gpu::stop();
  if (context_) SDL_GL_DeleteContext(context_);
  if (window_) SDL_DestroyWindow(sdlWindow(window_));
  context_ = window_ = nullptr;
  backEnd = BackEnd::Null;
  SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

void Device::resized() {
  int width = 0, height = 0;
  SDL_GL_GetDrawableSize(sdlWindow(window_), &width, &height);
  if (width <= 0 || height <= 0) return; // the window is minimized
  info.width = width;
  info.height = height;
  info.safeArea = vec4(0, 0, width, height);
}

// Blocks until quit() is called. In the foreground, each round handles the events, waits for the
// frame's time and calls `step` with the seconds between the starts of this call and the last.
void Device::run(const std::function<void(float elapsed)>& step) {
  const double secondsPerTick = 1.0 / static_cast<double>(SDL_GetPerformanceFrequency());
  const auto now = [secondsPerTick] { return static_cast<double>(SDL_GetPerformanceCounter()) * secondsPerTick; };
  constexpr double kFrame = 1.0 / 60;
  double last = now(), next = last;
  while (!quitting_) {
    pump();
    if (quitting_) break;
    if (background_) {
      // Passing null leaves the event in the queue for pump(), so the loop wakes when something
      // happens and sleeps up to 0.5 s otherwise.
      if (window_) SDL_WaitEventTimeout(nullptr, 500);
      // Keeps the time in the background out of the next step's elapsed time.
      last = next = now();
      continue;
    }
    // Limits the game to 60 frames a second on faster screens.
    next += kFrame;
    // `next` advances by whole frames, so small errors of a delay do not add up: 10.5 ms left give
    // a delay of 10 ms. When more than a frame late, the schedule restarts from now, because
    // catching up would run a burst of frames without a pause.
    if (const double wait = next - now(); wait > 0.001) SDL_Delay(static_cast<Uint32>(wait * 1000));
    else if (wait < -kFrame) next = now();
    const double begin = now();
    step(static_cast<float>(begin - last));
    last = begin;
  }
  sendAppEvent(AppEvent::Quitting);
}

void Device::quit() { quitting_ = true; }

void Device::present() {
  if (window_ && backEnd == BackEnd::Window) SDL_GL_SwapWindow(sdlWindow(window_));
}

int Device::onAppEvent(std::function<void(AppEvent)> handler) {
  handlers_.push_back({++lastHandler_, std::move(handler)});
  return lastHandler_;
}

void Device::removeAppEventHandler(int handler) {
  std::erase_if(handlers_, [handler](const Handler& known) { return known.id == handler; });
}

void Device::sendAppEvent(AppEvent event) {
  if (event == AppEvent::Background) background_ = true;
  if (event == AppEvent::Foreground) background_ = false;
  const std::vector<Handler> handlers = handlers_; // copied, because a handler may add or remove handlers
  // The copy also means that a handler removed during this loop is still called.
  for (const Handler& handler : handlers) guarded("app event handler", [&] { handler.call(event); });
}

int64_t Device::allocatedBytes() const {
  const struct mallinfo2 info = mallinfo2();
  // Blocks with a mapping of their own are missing from uordblks and are counted in hblkhd.
  return static_cast<int64_t>(info.uordblks + info.hblkhd);
}

std::string Device::clipboard() const {
  if (!window_) return clipboard_;
  char* text = SDL_GetClipboardText();
  const std::string copy = text ? text : "";
  SDL_free(text);
  return copy;
}

void Device::setClipboard(const std::string& text) {
  clipboard_ = text;
  if (window_) SDL_SetClipboardText(text.c_str());
}

bool Device::openUrl(const std::string& url) {
  const bool isWebAddress = url.starts_with("https://") || url.starts_with("http://");
  // The cast matters where char is signed: bytes of UTF-8 letters from 0x80 up would be negative
  // and count as spaces.
  const bool withoutSpaces =
      std::none_of(url.begin(), url.end(), [](char c) { return static_cast<uint8_t>(c) <= ' '; });
  if (!isWebAddress || !withoutSpaces) {
    log(Log::Error, "openUrl needs an http or https address without spaces, got: " + url.substr(0, 200));
    return false;
  }
  // Other back ends open nothing and report success.
  return backEnd != BackEnd::Window || SDL_OpenURL(url.c_str()) == 0;
}

void Device::vibrate(int) {} // desktops can't vibrate

void Device::keepAwake(bool awake) {
  if (backEnd != BackEnd::Window) return;
  if (awake) SDL_DisableScreenSaver();
  else SDL_EnableScreenSaver();
}

void Device::setTextInput(bool on) {
  if (backEnd != BackEnd::Window) return;
  if (on) SDL_StartTextInput();
  else SDL_StopTextInput();
}

void Device::pump() {
  SDL_Event event;
  // Tests the window before each event, so the loop also ends if a handler closes the device.
  while (window_ && SDL_PollEvent(&event)) {
    switch (event.type) {
    case SDL_QUIT: quit(); break;
    case SDL_APP_WILLENTERBACKGROUND:
      input().cancel();
      sendAppEvent(AppEvent::Background);
      break;
    case SDL_APP_DIDENTERFOREGROUND: sendAppEvent(AppEvent::Foreground); break;
    case SDL_APP_LOWMEMORY: sendAppEvent(AppEvent::LowMemory); break;
    case SDL_WINDOWEVENT:
      switch (event.window.event) {
      case SDL_WINDOWEVENT_SIZE_CHANGED: resized(); break;
      case SDL_WINDOWEVENT_MINIMIZED: sendAppEvent(AppEvent::Background); break;
      case SDL_WINDOWEVENT_RESTORED:
        // This event also follows a maximized window's return to normal size, when nothing was in
        // the background.
        if (background_) sendAppEvent(AppEvent::Foreground);
        break;
      case SDL_WINDOWEVENT_FOCUS_LOST:
        input().cancel();
        sendAppEvent(AppEvent::Unfocused);
        break;
      case SDL_WINDOWEVENT_FOCUS_GAINED: sendAppEvent(AppEvent::Focused); break;
      default: break;
      }
      break;
    default: {
      // Mouse events give positions in window units, while info.width and info.height are in
      // pixels, so both sizes go along: a window of 500 x 1000 units can have 1000 x 2000 pixels.
      int width = 1, height = 1;
      SDL_GetWindowSize(sdlWindow(window_), &width, &height);
      input().handleEvent(event, vec2(width, height), vec2(info.width, info.height));
    }
    }
  }
}

std::string languageName(const std::string& locale) {
  icu::Locale canonical = icu::Locale::createCanonical(locale.c_str());
  UErrorCode ignored = U_ZERO_ERROR;
  // Fills in the script from the region: "zh_TW" gets Hant and becomes "ChineseTraditional",
  // "zh_CN" gets Hans and becomes "ChineseSimplified".
  canonical.addLikelySubtags(ignored);
  icu::UnicodeString englishName;
  canonical.getDisplayLanguage(icu::Locale::getEnglish(), englishName);
  std::string name;
  englishName.toUTF8String(name);
  if (name != "Chinese") return name;
  return name + (std::string_view(canonical.getScript()) == "Hant" ? "Traditional" : "Simplified");
}

Device& device() {
  static Device device;
  return device;
}

} // namespace engine
