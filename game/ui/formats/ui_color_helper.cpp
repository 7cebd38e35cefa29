/*
 * Looks up colors, names and sprites for rarities, and color pairs for backgrounds. Rarities count
 * from 1, so the tables are read at the rarity minus 1 after a range check. Outside the range,
 * colorOf logs an error and returns white, a name falls back to the first one, and a chip keeps
 * its sprite. The functions that return a vec4 pass the color text through ColorByName.
 */
#include "game/ui/formats/ui_color_helper.h"

#include "engine/base/text.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/ui/model/ui_image.h"

#include <array>
#include <span>
#include <stdexcept>

using namespace engine;

namespace {

using ColorNames = std::span<const std::string_view>;
// Covers rarities 1 to 4, as does the table of background colors below; both must keep the same
// order.
constexpr std::string_view kFightColors[] = {"#62C60D", "#83C0FF", "#F956FF", "#FF4646"};
constexpr std::string_view kFightBgColors[] = {"#387B00", "#0067D2", "#85008A", "#A90000"};
constexpr std::string_view kRarityNames[] = {"普通", "精良", "稀有", "史诗", "传奇", "神话"};

std::string_view colorOf(ColorNames colors, int rarity) {
  // Rarity 2 reads index 1, which is "#83C0FF" in kFightColors. The views refer to constants, so
  // callers may keep them.
  if (rarity >= 1 && rarity <= static_cast<int>(colors.size())) return colors[static_cast<std::size_t>(rarity - 1)];
  Dbg::LogError(formatText("GetRarityColor error, rarity:{0}", rarity));
  return "#FFFFFF";
}

} // namespace

vec4 UIColorHelper::ColorByName(std::string_view color) {
  // Starts as opaque white, which remains if fromText doesn't change it.
  vec4 value(1);
  fromText(color, value);
  return value;
}

vec4 UIColorHelper::GetRarityColorCS(int rarity) { return ColorByName(GetRarityColor(rarity)); }
std::string_view UIColorHelper::GetRarityColorFight(int rarity) { return colorOf(kFightColors, rarity); }
vec4 UIColorHelper::GetRarityColorFightCS(int rarity) { return ColorByName(GetRarityColorFight(rarity)); }
std::string_view UIColorHelper::GetRarityBgColorFight(int rarity) { return colorOf(kFightBgColors, rarity); }
vec4 UIColorHelper::GetRarityColorBgFightCS(int rarity) { return ColorByName(GetRarityBgColorFight(rarity)); }

std::string UIColorHelper::GetRarityName(int rarity) {
  // The limit 6 must match the number of names, since the array access itself is unchecked.
  return G::R(kRarityNames[rarity >= 1 && rarity <= 6 ? static_cast<std::size_t>(rarity - 1) : 0]);
}

void UIColorHelper::SetChipRarity(Ref<UIImage> bg, int rarity) {
  if (rarity >= 1 && rarity <= 5) bg->SetSprite(formatText("chip_rarity_{0}", rarity));
}

UIColorHelper::BackGround UIColorHelper::GetBackGround(EBackGroundColor color) {
  static constexpr std::array<BackGround, 8> kBackgrounds{{
      {{0.0981f, 0.2350f, 0.4623f, 1}, {0.0999f, 0.2222f, 0.4151f, 1}},
      {{0.1686f, 0.4431f, 0.8980f, 1}, {0.1388f, 0.3706f, 0.7547f, 1}},
      {{0.0196f, 0.3882f, 0.1490f, 1}, {0.0157f, 0.4510f, 0.1686f, 1}},
      {{0.5000f, 0.4487f, 0.1014f, 1}, {0.3962f, 0.3505f, 0.0000f, 1}},
      {{0.4245f, 0.0000f, 0.1089f, 1}, {0.3208f, 0.0000f, 0.0812f, 1}},
      {{0.1914f, 0.0000f, 0.5849f, 1}, {0.1395f, 0.0000f, 0.4717f, 1}},
      {{0.2314f, 0.1961f, 0.3020f, 1}, {0.3053f, 0.2598f, 0.3962f, 1}},
      {{0.5000f, 0.2300f, 0.0000f, 1}, {0.4623f, 0.1878f, 0.0153f, 1}},
  }};
  // The enum's value is the index, so the rows must follow the order of EBackGroundColor. A value
  // outside the table throws std::out_of_range.
  return kBackgrounds.at(static_cast<std::size_t>(color));
}
