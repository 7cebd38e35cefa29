#include "tools/pictures/windows.h"

#include "engine/device/device.h"
#include "engine/scene/loop.h"
#include "game/shell/app.h"
#include "game/shell/g.h"
#include "game/shell/game_init.h"
#include "game/shell/screen_scale_helper.h"
#include "game/shell/x_game_setting.h"
#include "game/ui/formats/arabic_helper.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/model/ui_touch_manager.h"
#include "tools/pictures/examples/examples.h"

#include <unistd.h>

#include <cctype>
#include <chrono>
#include <set>
#include <thread>

namespace pictures {

using namespace engine;

namespace {

std::filesystem::path player;

// ---- languages without texts

std::string spoken = "zh_CN";
std::set<std::string> imitated; // what needs no change any more

bool isLetter(char c) { return std::isalpha(static_cast<unsigned char>(c)); }

// Words, one by one; tags, numbers and marks stay.
template<class Change> std::string eachWord(std::string_view text, Change change) {
  std::string result;
  for (std::size_t i = 0; i < text.size();) {
    std::size_t end = i + 1;
    if (text[i] == '<') end = std::min(text.find('>', i), text.size() - 1) + 1;
    while (isLetter(text[i]) && end < text.size() && isLetter(text[end])) ++end;
    const std::string_view part = text.substr(i, end - i);
    result += isLetter(part[0]) ? change(part) : std::string(part);
    i = end;
  }
  return result;
}

std::string german(std::string_view word) {
  constexpr const char* kEnds[] = {"", "", "", "e", "en", "ung", "keit", "ungen", "en"};
  return std::string(word) + kEnds[std::min<std::size_t>(word.size(), 8)];
}
std::string arabic(std::string_view word) {
  constexpr const char* kLetters[] = {"ا", "ب", "ك", "د", "ي", "ف", "ج", "ه", "ي", "ج", "ك", "ل", "م",
                                      "ن", "و", "ب", "ق", "ر", "س", "ت", "و", "ف", "و", "س", "ي", "ز"};
  std::string result;
  for (const char c : word) result += kLetters[(c | 0x20) - 'a'];
  return result;
}

// Everything is written in English; before it is laid out it becomes the other language.
[[maybe_unused]] const int imitating = Loop::on(Step::Late, [](float) {
  if (spoken != "de_DE" && spoken != "ar_AE") return;
  XGameSetting::LanguageBranch = spoken;
  for (const Ref<UIText>& label : ui.all<UIText>(false)) {
    const bool number = label->font() && label->font()->family == "Jersey10";
    if (number || label->banTrans || label->text().empty() || imitated.contains(label->text()) ||
        ArabicHelper::HasArabicChar(label->text()))
      continue;
    if (spoken == "ar_AE") label->SetArabicAlign(true);
    const std::string text = eachWord(label->text(), spoken == "de_DE" ? german : arabic);
    label->setText(text);
    label->layout(); // Arabic is turned round there
    imitated.insert(label->text());
  }
});
[[maybe_unused]] const int writing = Loop::on(Step::Input, [](float) {
  if (spoken == "de_DE" || spoken == "ar_AE") XGameSetting::LanguageBranch = "en_US";
});

} // namespace

void speak(std::string_view branch) {
  spoken = branch;
  imitated.clear();
  XGameSetting::LanguageBranch = branch;
}

// ---- the game

std::string openGame() {
  player = std::filesystem::temp_directory_path() / ("vantor-pictures-" + std::to_string(getpid()));
  std::filesystem::create_directories(player);
  const std::string problem =
      App::Open({.backEnd = BackEnd::Picture, .content = std::filesystem::absolute("build/content"), .player = player});
  for (int i = 0; i < 3000 && problem.empty() && (!GameInit::Inited || GameInit::Inst->LoadingRoot.active()); ++i) {
    Loop::step(1 / 60.0f);
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  return problem;
}

void closeGame() {
  App::Close();
  std::filesystem::remove_all(player);
}

// ---- windows

bool isWindow(const std::string& name) { return examples().contains(name); }

bool openWindow(const std::string& name) {
  if (spoken == "de_DE" || spoken == "ar_AE") XGameSetting::LanguageBranch = "en_US";
  ScreenScaleHelper::Inst->Init();
  UITouchManager::StartTouchPos = {540, 1000}; // bubbles open above it
  examples().at(name)();
  return true;
}

void closeWindows() {
  for (int i = 0; i < 3; ++i) { // some open others when they go
    if (G::UIManager) G::UIManager->Clear();
    Loop::step(0);
  }
}

} // namespace pictures
