/*
 * Maps a rarity to a hex colour and wraps text in the colour tags that use it.
 */
#include "game/shell/text_colors.h"

#include "engine/base/text.h"
#include "game/shell/dbg.h"

using engine::formatText;

std::string_view TextColors::GetRarityColor(int rarity) {
  constexpr std::string_view kColors[] = {"#898989", "#62C60D", "#83C0FF", "#F956FF", "#F7E437", "#FF4646", "#BCECE8"};
  // Rarities count from 1 and the array from 0, so rarity 7 reads index 6.
  if (rarity >= 1 && rarity <= 7) return kColors[rarity - 1];
  Dbg::LogError(formatText("GetRarityColor error, rarity:{0}", rarity));
  return "#FFFFFF";
}

std::string TextColors::AddColorLabel(std::string_view source, std::string_view color) {
  return formatText("<color={0}>{1}</color>", color, source);
}
