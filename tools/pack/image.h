// Images for the content builder: RGBA with 8 bits per channel and premultiplied alpha.
#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

namespace pack {

struct Image {
  int w = 0, h = 0;
  std::vector<uint8_t> rgba;

  Image() = default;
  Image(int width, int height) : w(width), h(height), rgba(static_cast<size_t>(width) * height * 4) {}
  uint8_t* at(int x, int y) { return &rgba[(static_cast<size_t>(y) * w + x) * 4]; }
  const uint8_t* at(int x, int y) const { return &rgba[(static_cast<size_t>(y) * w + x) * 4]; }
};

// An outline around a shape.
struct Rim {
  float width = 0;     // pixels
  uint32_t colour = 0; // 0xRRGGBBAA
};

// Copies `from` into `to` at (x, y), clipped to the edges of `to`.
void paste(Image& to, const Image& from, int x, int y);
// Draws the rim behind the image.
void addRim(Image& image, const Rim& rim);
// Gives all pixels of a shape one colour. Their alpha is multiplied by that of the colour.
void fill(Image& image, uint32_t colour);

void writePng(const std::filesystem::path& path, const Image& image);
Image readPng(const std::filesystem::path& path);

// Parses "#RRGGBB" or "#RRGGBBAA" to 0xRRGGBBAA. Throws ContentError for other texts.
uint32_t parseColour(const std::string& text);

} // namespace pack
