/*
 * Pastes, recolours and outlines images, and converts them and their colours from and to files and
 * text. Colours stay multiplied by alpha throughout, so blending needs only one multiplication per
 * channel. addRim draws the outline in a second image of the same size, colours it with fill and
 * puts it beneath the original, so whatever extends past the edge of the image is cut off.
 */
#include "tools/pack/image.h"

#include "tools/pack/builder.h"

#include <png.h>

#include <algorithm>
#include <cmath>
#include <cstring>

namespace pack {

void paste(Image& to, const Image& from, int x, int y) {
  // The columns of `from` that land inside `to`. With a width of 10, x = -3 starts at column 3,
  // and x = 95 in an image of width 100 stops before column 5.
  const int left = std::max(0, -x), right = std::min(from.w, to.w - x);
  if (left >= right) return;
  for (int row = std::max(0, -y); row < std::min(from.h, to.h - y); ++row)
    std::memcpy(to.at(x + left, y + row), from.at(left, row), static_cast<size_t>(right - left) * 4);
}

void fill(Image& image, uint32_t colour) {
  const uint32_t opacity = colour & 255;
  for (size_t i = 0; i < image.rgba.size(); i += 4) {
    const uint32_t alpha = image.rgba[i + 3] * opacity / 255;
    for (int channel = 0; channel < 3; ++channel)
      image.rgba[i + channel] = static_cast<uint8_t>((colour >> (24 - 8 * channel) & 255) * alpha / 255);
    image.rgba[i + 3] = static_cast<uint8_t>(alpha);
  }
}

void addRim(Image& image, const Rim& rim) {
  if (rim.width <= 0) return;
  // Widens the shape: each pixel gets the highest alpha within the rim's width. The outermost pixels fade out.
  struct Offset {
    int x, y;
    float opacity;
  };
  std::vector<Offset> offsets;
  const int radius = static_cast<int>(std::ceil(rim.width + 0.5f));
  for (int y = -radius; y <= radius; ++y)
    for (int x = -radius; x <= radius; ++x) {
      // The half pixel softens the edge: with a width of 2, a distance of 1 gives full opacity, 2
      // gives 0.5, and 2.5 or more gives none.
      const float opacity =
          std::clamp(rim.width + 0.5f - std::hypot(static_cast<float>(x), static_cast<float>(y)), 0.0f, 1.0f);
      if (opacity > 0) offsets.push_back({x, y, opacity});
    }
  Image wide(image.w, image.h);
  for (int y = 0; y < image.h; ++y)
    for (int x = 0; x < image.w; ++x) {
      const uint8_t alpha = image.at(x, y)[3];
      // Only the edge of the shape has to be widened, because pixels inside have opaque neighbours.
      if (alpha == 0) continue;
      // A pixel on the border of the image counts as an edge; testing that first keeps at() in
      // range.
      const bool inside = x > 0 && y > 0 && x + 1 < image.w && y + 1 < image.h && image.at(x - 1, y)[3] == 255 &&
                          image.at(x + 1, y)[3] == 255 && image.at(x, y - 1)[3] == 255 && image.at(x, y + 1)[3] == 255;
      if (inside) {
        wide.at(x, y)[3] = 255;
        continue;
      }
      for (const Offset& offset : offsets) {
        const int toX = x + offset.x, toY = y + offset.y;
        if (toX < 0 || toY < 0 || toX >= image.w || toY >= image.h) continue;
        uint8_t& to = wide.at(toX, toY)[3];
        // The maximum, not the sum, so that overlapping neighbours don't thicken the soft edge.
        to = std::max(to, static_cast<uint8_t>(alpha * offset.opacity));
      }
    }
  fill(wide, rim.colour);
  for (size_t i = 0; i < image.rgba.size(); i += 4) {
    // The rim shows only as far as the image lets it through. Alpha 200 over a rim of 255 gives
    // 200 + 55 = 255, so the sum fits in a byte.
    const int transparency = 255 - image.rgba[i + 3];
    for (int channel = 0; channel < 4; ++channel)
      image.rgba[i + channel] =
          static_cast<uint8_t>(image.rgba[i + channel] + wide.rgba[i + channel] * transparency / 255);
  }
}

void writePng(const std::filesystem::path& path, const Image& image) {
  png_image png{};
  png.version = PNG_IMAGE_VERSION;
  png.width = static_cast<png_uint_32>(image.w);
  png.height = static_cast<png_uint_32>(image.h);
  png.format = PNG_FORMAT_RGBA;
  png.flags = PNG_IMAGE_FLAG_FAST;
  // The pixels are passed on as they are, still premultiplied, and readPng doesn't convert them
  // either. The stride of 0 means rows without gaps.
  if (!png_image_write_to_file(&png, path.c_str(), 0, image.rgba.data(), 0, nullptr))
    throw ContentError(path.string() + ": " + png.message);
}

Image readPng(const std::filesystem::path& path) {
  png_image png{};
  png.version = PNG_IMAGE_VERSION;
  if (!png_image_begin_read_from_file(&png, path.c_str())) throw ContentError(path.string() + ": " + png.message);
  // Set after the header was read, because that fills in the file's own format; libpng then
  // converts to this one.
  png.format = PNG_FORMAT_RGBA;
  Image image(static_cast<int>(png.width), static_cast<int>(png.height));
  if (!png_image_finish_read(&png, nullptr, image.rgba.data(), 0, nullptr))
    throw ContentError(path.string() + ": " + png.message);
  return image;
}

uint32_t parseColour(const std::string& text) {
  // Checks each digit, because stoul alone would accept a sign or stop quietly at a wrong letter.
  const bool isHex = text.size() > 1 && text.find_first_not_of("0123456789abcdefABCDEF", 1) == std::string::npos;
  if (text.empty() || text[0] != '#' || !isHex || (text.size() != 7 && text.size() != 9))
    throw ContentError("not a colour: \"" + text + "\"");
  const uint32_t value = static_cast<uint32_t>(std::stoul(text.substr(1), nullptr, 16));
  // "#FF8000" becomes 0xFF8000FF, which is opaque.
  return text.size() == 7 ? value << 8 | 255 : value;
}

} // namespace pack
