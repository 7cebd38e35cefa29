// Compares laying out a new text with only shaping its letters.
#include "bench/goals.h"
#include "engine/device/device.h"
#include "engine/text/font_files.h"
#include "engine/text/layout.h"

#include <hb.h>

#include <filesystem>
#include <fstream>

using namespace engine;

namespace {

// Returns a text of 110 letters with a new number in it, so that no cache contains the text.
std::string nextText() {
  // Shared by both benchmarks, so neither repeats a text of the other. The number keeps six digits
  // for the first 899,999 calls, which keeps the text length constant.
  static int number = 100000;
  return "Möchtest du den Kampf wirklich verlassen? Alle aufgesammelten Münzen darfst du behalten, auch die von " +
         std::to_string(++number) + ".";
}

const Font* openFont() {
  const auto folder = std::filesystem::temp_directory_path() / "vantor-bench-text";
  std::filesystem::create_directories(folder / "fonts");
  // The temporary stream closes at the end of the statement, so the file is complete before the
  // device opens the folder.
  std::ofstream(folder / "fonts" / "fonts.txt") << "Noto text Noto\n";
  if (!std::filesystem::exists(folder / "fonts" / "Noto.ttf"))
    std::filesystem::create_symlink("/usr/share/fonts/truetype/noto/NotoSans-Bold.ttf", folder / "fonts" / "Noto.ttf");
  device().open({.backEnd = BackEnd::Null, .contentFolder = folder});
  return findFont("text");
}

void newLayout(benchmark::State& state) {
  TextSettings settings;
  settings.font = openFont();
  settings.size = 34;
  settings.width = 600;
  for (auto _ : state) benchmark::DoNotOptimize(layout(nextText(), settings));
}
BENCHMARK(newLayout);

void plainShaping(benchmark::State& state) {
  const FontFile& file = FontFiles::at(FontFiles::latinFile(*openFont()));
  // One buffer serves all iterations, so the baseline does not pay for creating it each time.
  hb_buffer_t* buffer = hb_buffer_create();
  for (auto _ : state) {
    const std::string text = nextText();
    hb_buffer_clear_contents(buffer);
    hb_buffer_add_utf8(buffer, text.data(), static_cast<int>(text.size()), 0, -1);
    // Derives direction, script and language from the letters. It must follow the adding of the
    // text, since clearing the buffer also resets these properties.
    hb_buffer_guess_segment_properties(buffer);
    hb_shape(file.hbFont, buffer, nullptr, 0);
  }
  hb_buffer_destroy(buffer);
}
BENCHMARK(plainShaping);

} // namespace

// Both sides include building the string, so the ratio is not purely layout against shaping.
GOALS({"text-layout", "newLayout", "plainShaping", 1.6})
