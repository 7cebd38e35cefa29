// Colour tags for words within a text.
#pragma once

#include <string>
#include <string_view>

struct TextColors {
  // Returns the colour of a rarity from 1 to 7. For others, logs an error and returns white.
  static std::string_view GetRarityColor(int rarity);

  static std::string AddColorLabel(std::string_view source, std::string_view color);
  static std::string AddGreenLabel(std::string_view source) { return AddColorLabel(source, "#02FF00"); }
  static std::string AddRedLabel(std::string_view source) { return AddColorLabel(source, "#FF4A4A"); }
  static std::string AddYellowLabel(std::string_view source) { return AddColorLabel(source, "#FFA800"); }
  static std::string AddGreenRedLabel(std::string_view source, bool enough) {
    return enough ? AddGreenLabel(source) : AddRedLabel(source);
  }
};
