// Colours set by code: rarities, marked words in texts, city backgrounds.
#pragma once

#include "engine/base/fields.h"
#include "engine/base/types.h"
#include "engine/scene/behaviour.h"
#include "game/shell/text_colors.h"

#include <string>
#include <string_view>

struct UIImage;

enum class EBackGroundColor : int { Blue, BlueLight, Green, Yellow, Red, Purple, Gray, Orange };
NAMES(EBackGroundColor, Blue, BlueLight, Green, Yellow, Red, Purple, Gray, Orange)

struct UIColorHelper : TextColors {
  using vec4 = engine::vec4;
  static constexpr vec4 GreenCs{124 / 255.0f, 1, 0, 1}; // for bonuses
  static constexpr vec4 RedCs{1, 28 / 255.0f, 0, 1};    // for prices that the player can't afford
  static constexpr vec4 WhiteCs{1, 1, 1, 1};
  static constexpr vec4 OrangeCs{1, 0.7f, 0, 1};

  static vec4 ColorByName(std::string_view color); // Returns a colour of content/styles.xml, for example "cream".

  // Colours of rarities. Functions with "CS" in their name return a vec4, the others text such as "#62C60D". Functions
  // with "Fight" take the rarity of a battle skill, 1 to 4; the others that of an item, 1 to 7. Other rarities log an
  // error and return white.
  static vec4 GetRarityColorCS(int rarity);
  // Returns the translated name of a rarity, 1 to 6.
  static std::string GetRarityName(int rarity);
  static std::string_view GetRarityColorFight(int rarity);
  static vec4 GetRarityColorFightCS(int rarity);
  static std::string_view GetRarityBgColorFight(int rarity);
  static vec4 GetRarityColorBgFightCS(int rarity);
  static void SetChipRarity(engine::Ref<UIImage> bg, int rarity); // `rarity` is 1 to 5; other values are ignored

  struct BackGround {
    vec4 bg, fore; // the solid background, and the pattern that moves over it
  };
  static BackGround GetBackGround(EBackGroundColor color);
};
