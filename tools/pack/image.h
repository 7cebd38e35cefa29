// Pictures while content is built: premultiplied colours, four bytes a pixel: red, green, blue, alpha.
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

struct Rim {
  float width = 0;     // pixels
  uint32_t colour = 0; // 0xRRGGBBAA
};

// Copies `from` into `to`, clipped to it.
void paste(Image& to, const Image& from, int x, int y);
// Lays a widened, filled copy of the shape behind it.
void addRim(Image& image, const Rim& rim);
// The whole shape in one colour; its alpha stays.
void fill(Image& image, uint32_t colour);

void writePng(const std::filesystem::path& path, const Image& image);
Image readPng(const std::filesystem::path& path);

// "#RRGGBB" or "#RRGGBBAA"; throws Problem for anything else.
uint32_t colour(const std::string& text);

} // namespace pack
