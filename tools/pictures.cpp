// Renders templates, views and windows to one picture, side by side:
//
//   pictures [--screens 1080x2160,1440x1920] [--languages de_DE,ar_AE] [--seconds 0.5] [--out FILE.png] NAME...
//   pictures --everywhere NAME...     on three shapes of screen, in the six languages that cause most layout problems
//   pictures --texts NAME...          draws nothing, but lists texts that are larger than their box, shrunk too much,
//                                     broken within a word or too close to another text; in all languages, on three
//                                     shapes of screen
//
// The picture is saved as build/pictures.png by default. NAME is the class of a window ("UIDialog"), "windows" for all
// windows, the path of a template ("Auto/Monster/101"), or "test" for a scene that uses all parts of the engine.
// tools/pack runs first, so changes in content/ are visible.
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/device/device.h"
#include "engine/draw/camera.h"
#include "engine/draw/gpu.h"
#include "engine/draw/renderer.h"
#include "engine/scene/loop.h"
#include "engine/scene/template.h"
#include "game/shell/app_settings.h"
#include "game/shell/battle_tables.h"
#include "game/shell/game_init.h"
#include "game/shell/x_game_setting.h"
#include "game/shell/x_resource.h"
#include "tools/pictures/examples/examples.h"
#include "tools/pictures/scene.h"
#include "tools/pictures/texts.h"
#include "tools/pictures/windows.h"

#include <png.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string>
#include <vector>

namespace {

using namespace engine;

struct Options {
  std::vector<std::string> names, languages{""};
  std::vector<std::pair<int, int>> screens{{1080, 2160}};
  float seconds = 0.5f;
  std::string out = "build/pictures.png";
  bool textsOnly = false;
};

const std::vector<std::pair<int, int>> kScreens{{1080, 2400}, {1080, 1920}, {1440, 1920}};

std::vector<std::string> splitList(std::string_view text) {
  std::vector<std::string> parts;
  for (const std::string_view part : split(text, ',')) parts.emplace_back(part);
  return parts;
}

bool parseOptions(int count, char** arguments, Options& options) {
  for (int i = 1; i < count; ++i) {
    const std::string argument = arguments[i];
    if (argument == "windows") {
      for (const auto& [name, open] : pictures::examples()) options.names.push_back(name);
      continue;
    }
    if (!argument.starts_with("--")) {
      options.names.push_back(argument);
      continue;
    }
    if (argument == "--everywhere") {
      options.languages = {"en_US", "zh_CN", "de_DE", "ru_RU", "th_TH", "ar_AE"};
      options.screens = kScreens;
      continue;
    }
    if (argument == "--texts") {
      options.textsOnly = true;
      options.languages.clear(); // empty: all languages
      options.screens = kScreens;
      continue;
    }
    if (++i == count) return false;
    if (argument == "--out") options.out = arguments[i];
    else if (argument == "--languages") options.languages = splitList(arguments[i]);
    else if (argument == "--seconds") options.seconds = parseFloat(arguments[i]).value_or(0);
    else if (argument == "--screens") {
      options.screens.clear();
      for (const std::string& screen : splitList(arguments[i])) {
        int width = 0, height = 0;
        if (std::sscanf(screen.c_str(), "%dx%d", &width, &height) != 2 || width < 16 || height < 16) return false;
        options.screens.emplace_back(width, height);
      }
    } else return false;
  }
  return !options.names.empty();
}

struct Screenshot {
  int width, height;
  std::vector<uint8_t> pixels;
};

// Top nodes that the game itself has created. clearAll doesn't destroy them.
std::vector<Node> gameNodes;

std::vector<Node> topNodes() {
  std::vector<Node> nodes;
  for (const Node root : {world, ui})
    for (Node child = root.firstChild(); child; child = child.next()) nodes.push_back(child);
  return nodes;
}
void clearAll() {
  for (const Node node : topNodes())
    if (std::ranges::find(gameNodes, node) == gameNodes.end()) node.destroy();
  pictures::closeWindows();
}

// Returns the bounds of all drawn world objects, in world units.
Rect visibleBounds(const Camera& camera) {
  Rect all{vec2(1e9f), vec2(-1e9f)};
  for (const DrawnItem& one : drawnItems()) {
    all.min = glm::min(all.min, vec2(camera.toWorld(vec3(one.rect.min, 0))));
    all.max = glm::max(all.max, vec2(camera.toWorld(vec3(one.rect.max, 0))));
  }
  return all;
}

// Opens a window as in the game, or displays a template. Objects of the battle are enlarged to fill the picture.
bool open(const std::string& name) {
  if (name == "test") {
    pictures::openTestScene();
    return true;
  }
  if (pictures::isWindow(name)) return pictures::openWindow(name);
  if (name.starts_with("UI/")) return static_cast<bool>(cloneTemplate(name, ui));
  const Node node = makeNode("Camera", world);
  node.setLocalPosition({0, 0, -10});
  const Ref<Camera> camera = node.add<Camera>();
  camera->half = 50;
  if (!cloneTemplate(name, world)) return false;
  Loop::step(1 / 60.0f);
  Loop::step(1 / 60.0f);
  const Rect all = visibleBounds(*camera);
  if (all.max.x <= all.min.x) return true;
  const float aspect = static_cast<float>(device().info.height) / static_cast<float>(device().info.width);
  node.setLocalPosition(vec3(all.centre(), -10));
  camera->half = 0.55f * std::max({all.size().y, all.size().x * aspect, 0.2f});
  return true;
}

// Opens a window or template and lets it run for `seconds`. Returns whether all its texts fit.
bool show(const std::string& name, const std::string& language, int width, int height, float seconds) {
  DeviceInfo& info = device().info;
  info.width = width;
  info.height = height;
  info.safeArea = vec4(0, 0, width, height);
  if (!language.empty()) XGameSetting::LanguageBranch = language;
  // Narrow screens keep the width of the canvas, wide ones its height.
  const float ratio = static_cast<float>(width) / static_cast<float>(height);
  UiCamera::setHalfHeight(ratio < 0.5f ? 540 / ratio : 1080);
  if (open(name)) {
    setDrawing(true, false);
    for (float time = 1 / 60.0f; time <= seconds; time += 1 / 60.0f) Loop::step(1 / 60.0f);
  }
  return pictures::textsFit(formatText("{0} {1} {2}x{3}", name, XGameSetting::LanguageBranch, width, height));
}

Screenshot render(const std::string& name, const std::string& language, int width, int height, float seconds) {
  show(name, language, width, height, seconds);
  setDrawing(true);
  Loop::step(1 / 60.0f);
  Screenshot shot{width, height, Gpu::readPixels(width, height)};
  clearAll();
  return shot;
}

bool allTextsFit(Options options) {
  if (options.languages.empty())
    for (const LanguageTypeDeploy& language : LanguageTypeDeploy::GetTable())
      options.languages.push_back(language.branch);
  bool allFit = true;
  for (const std::string& language : options.languages)
    for (const std::string& name : options.names)
      for (const auto& [width, height] : options.screens) {
        allFit &= show(name, language, width, height, options.seconds);
        clearAll();
      }
  return allFit;
}

// Returns the picture, scaled down by an integer factor.
Screenshot downscale(const Screenshot& shot, int factor) {
  Screenshot result{shot.width / factor, shot.height / factor, {}};
  result.pixels.reserve(static_cast<std::size_t>(result.width) * result.height * 4);
  for (int y = 0; y < result.height; ++y)
    for (int x = 0; x < result.width; ++x)
      for (int channel = 0; channel < 4; ++channel) {
        int sum = 0;
        for (int i = 0; i < factor * factor; ++i)
          sum +=
              shot.pixels[(static_cast<std::size_t>(y * factor + i / factor) * shot.width + x * factor + i % factor) *
                              4 +
                          channel];
        result.pixels.push_back(static_cast<uint8_t>(sum / (factor * factor)));
      }
  return result;
}

std::vector<std::vector<Screenshot>> renderAll(const Options& options) {
  const std::size_t nameCount = options.names.size(), languageCount = options.languages.size(),
                    screenCount = options.screens.size();
  // With several languages and several screens, each row shows one window on one screen, in all languages. Otherwise,
  // several windows share a row, so that the sheet is about square. The pictures are scaled down so that each side of
  // the sheet has about 4000 pixels.
  const bool rowPerScreen = languageCount > 1 && screenCount > 1;
  const std::size_t picturesPerName = rowPerScreen ? languageCount : languageCount * screenCount;
  std::size_t namesPerRow = 1;
  while (!rowPerScreen && (namesPerRow + 1) * (namesPerRow + 1) * picturesPerName <= 2 * nameCount) ++namesPerRow;
  const std::size_t rowCount = rowPerScreen ? nameCount * screenCount : (nameCount + namesPerRow - 1) / namesPerRow;
  const int factor = std::max(1, static_cast<int>((std::max(picturesPerName * namesPerRow, rowCount) + 3) / 4));
  std::vector<std::vector<Screenshot>> rows;
  for (const std::string& name : options.names)
    for (const auto& [width, height] : options.screens)
      for (const std::string& language : options.languages) {
        if (rows.empty() || rows.back().size() >= picturesPerName * namesPerRow) rows.emplace_back();
        rows.back().push_back(downscale(render(name, language, width, height, options.seconds), factor));
      }
  return rows;
}

bool writeSheet(const std::vector<std::vector<Screenshot>>& rows, const std::string& file) {
  constexpr int kGap = 24;
  int width = 0, height = -kGap;
  for (const std::vector<Screenshot>& row : rows) {
    int right = -kGap, highest = 0;
    for (const Screenshot& shot : row) right += shot.width + kGap, highest = std::max(highest, shot.height);
    width = std::max(width, right);
    height += highest + kGap;
  }
  std::vector<uint8_t> sheet(static_cast<std::size_t>(width) * height * 4, 0);
  int top = 0;
  for (const std::vector<Screenshot>& row : rows) {
    int left = 0, highest = 0;
    for (const Screenshot& shot : row) {
      for (int y = 0; y < shot.height; ++y)
        std::copy_n(&shot.pixels[static_cast<std::size_t>(y) * shot.width * 4], shot.width * 4,
                    &sheet[(static_cast<std::size_t>(top + y) * width + left) * 4]);
      left += shot.width + kGap;
      highest = std::max(highest, shot.height);
    }
    top += highest + kGap;
  }
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  image.width = static_cast<png_uint_32>(width);
  image.height = static_cast<png_uint_32>(height);
  image.format = PNG_FORMAT_RGBA;
  return png_image_write_to_file(&image, file.c_str(), 0, sheet.data(), 0, nullptr) != 0;
}

} // namespace

int main(int argc, char** argv) {
  Options options;
  if (!parseOptions(argc, argv, options)) {
    std::puts("pictures [--screens 1080x2160,...] [--languages de_DE,...] [--seconds 0.5] [--out FILE.png] NAME...\n"
              "pictures --everywhere NAME...     in six languages on three shapes of screen\n"
              "pictures --texts NAME...          lists texts that don't fit, in all languages");
    return 2;
  }
  for (const std::string& name : options.names)
    if (name != "test" && !pictures::isWindow(name) && name.find('/') == std::string::npos) {
      std::printf("%s: unknown window, add an example to tools/pictures/examples/\n", name.c_str());
      return 2;
    }
  const std::string pack = std::filesystem::path(argv[0]).replace_filename("pack").string();
  if (std::system(("'" + pack + "'").c_str()) != 0) return 1;
  logToConsole(false);
  int errors = 0;
  addLogSink([&errors](Log level, std::string_view line) {
    if (level < Log::Error) return;
    std::printf("%.*s\n", static_cast<int>(line.size()), line.data());
    ++errors;
  });
  const bool hasWindows = std::ranges::any_of(options.names, pictures::isWindow);
  setDrawing(false); // only the saved frames are drawn
  const BackEnd backEnd = options.textsOnly ? BackEnd::Null : BackEnd::Offscreen;
  const std::string problem = hasWindows ? pictures::openGame(backEnd) : device().open({.backEnd = backEnd});
  if (!problem.empty()) {
    std::puts(problem.c_str());
    return 1;
  }
  gameNodes = topNodes();
  setDrawing(true);
  setBackground({0.1f, 0.23f, 0.45f, 1});
  if (!hasWindows) XResource::CacheTableZip(AppSettings::Get().archivePassword);
  GameInit::Inited = true; // makes labels use the translation and the fonts of their language
  bool succeeded = false;
  if (options.textsOnly) {
    succeeded = allTextsFit(options);
  } else {
    succeeded = writeSheet(renderAll(options), options.out);
    std::printf(succeeded ? "%s\n" : "%s can't be written\n", options.out.c_str());
  }
  hasWindows ? pictures::closeGame() : device().close();
  return succeeded && errors == 0 ? 0 : 1;
}
