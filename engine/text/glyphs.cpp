#include "engine/text/glyphs.h"

#include "engine/base/maths.h"
#include "engine/draw/gpu.h"
#include "engine/draw/renderer.h"
#include "engine/text/font_files.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_OUTLINE_H
#include FT_STROKER_H

#include <algorithm>
#include <array>
#include <chrono>
#include <unordered_map>
#include <vector>

namespace engine {

namespace {

constexpr std::chrono::milliseconds kRasterTimePerFrame{4}; // the remaining glyphs follow in later frames
constexpr int kGap = 1;         // pixels between glyphs, because filtering reads neighbouring pixels
constexpr float kMaxSize = 300; // pixels; larger glyphs are stretched

struct Cache {
  std::unordered_map<uint64_t, GlyphPicture> known;
  std::array<uint64_t, Gpu::kGlyphLayers> lastUsed{}; // the last frame that used a glyph of each layer
  uint64_t frame = 1;
  std::chrono::steady_clock::duration rasterTime{0}; // in this frame
  int layer = 0, x = 0, y = 0, rowHeight = 0;        // position of the next glyph
  FT_Stroker stroker = nullptr;
  std::vector<uint8_t> pixels; // of the current layer
  int top = 0, bottom = 0;     // range of rows that are not uploaded yet
};
Cache& cache() {
  static auto& cache = *new Cache;
  return cache;
}

// Uploads the new rows of the current layer. One large upload is faster than one per glyph.
void uploadRows(Cache& all) {
  if (all.bottom <= all.top) return;
  Gpu::uploadGlyphs(all.layer, all.top, all.bottom - all.top,
                    all.pixels.data() + static_cast<std::size_t>(all.top) * Gpu::kGlyphSide);
  all.top = Gpu::kGlyphSide;
  all.bottom = 0;
}

// Clears the least recently used layer for new glyphs. Returns false if this frame uses all layers, because its draw
// list already refers to their glyphs.
bool recycleLayer(Cache& all) {
  const auto oldest = std::ranges::min_element(all.lastUsed);
  if (*oldest >= all.frame) return false;
  uploadRows(all);
  all.pixels.assign(all.pixels.size(), 0);
  all.layer = static_cast<int>(oldest - all.lastUsed.begin());
  all.x = all.y = all.rowHeight = 0;
  std::erase_if(all.known, [&](const auto& letter) { return letter.second.layer == all.layer; });
  return true;
}

bool allocate(Cache& all, GlyphPicture& picture) {
  const int w = picture.w + kGap, h = picture.h + kGap;
  if (all.x + w > Gpu::kGlyphSide) all.x = 0, all.y += all.rowHeight, all.rowHeight = 0;
  if (all.y + h > Gpu::kGlyphSide && !recycleLayer(all)) return false;
  all.lastUsed[all.layer] = all.frame;
  picture.layer = static_cast<int16_t>(all.layer);
  picture.x = static_cast<uint16_t>(all.x);
  picture.y = static_cast<uint16_t>(all.y);
  all.x += w;
  all.rowHeight = std::max(all.rowHeight, h);
  return true;
}

GlyphPicture rasterize(Cache& all, const FontFile& file, uint16_t index, float size, float edge, bool slanted) {
  GlyphPicture picture;
  const FT_Face face = file.ftFace;
  FT_Set_Char_Size(face, 0, toInt(size * 64), 72, 72);
  if (FT_Load_Glyph(face, index, FT_LOAD_NO_BITMAP | FT_LOAD_NO_HINTING) != 0) return picture;
  if (slanted) {
    constexpr FT_Matrix kSlant{0x10000, 0x3300, 0, 0x10000};
    FT_Outline_Transform(&face->glyph->outline, &kSlant);
  }
  if (!Gpu::running()) { // without a GPU, only the size is needed
    FT_BBox box;
    FT_Outline_Get_CBox(&face->glyph->outline, &box);
    const int around = toInt(edge);
    picture.left = static_cast<int16_t>((box.xMin >> 6) - around);
    picture.top = static_cast<int16_t>((box.yMax >> 6) + 1 + around);
    picture.w = static_cast<uint16_t>((box.xMax >> 6) + 1 + around - picture.left);
    picture.h = static_cast<uint16_t>(picture.top - (box.yMin >> 6) + around);
    return picture;
  }
  FT_Glyph glyph = nullptr;
  if (FT_Get_Glyph(face->glyph, &glyph) != 0) return picture;
  if (edge > 0) {
    if (!all.stroker) FT_Stroker_New(face->glyph->library, &all.stroker);
    FT_Stroker_Set(all.stroker, toInt(edge * 64), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_MITER_FIXED, 0x20000);
    FT_Glyph_StrokeBorder(&glyph, all.stroker, false, true);
  }
  if (FT_Glyph_To_Bitmap(&glyph, FT_RENDER_MODE_NORMAL, nullptr, true) == 0) {
    const auto* drawn = reinterpret_cast<FT_BitmapGlyph>(glyph);
    const FT_Bitmap& bitmap = drawn->bitmap;
    picture.w = static_cast<uint16_t>(bitmap.width);
    picture.h = static_cast<uint16_t>(bitmap.rows);
    picture.left = static_cast<int16_t>(drawn->left);
    picture.top = static_cast<int16_t>(drawn->top);
    if (picture.w > 0 && picture.h > 0 && picture.w < Gpu::kGlyphSide && picture.h < Gpu::kGlyphSide) {
      if (allocate(all, picture)) {
        for (int y = 0; y < picture.h; ++y)
          std::copy_n(bitmap.buffer + y * bitmap.pitch, picture.w,
                      all.pixels.data() + static_cast<std::size_t>(picture.y + y) * Gpu::kGlyphSide + picture.x);
        all.top = std::min<int>(all.top, picture.y);
        all.bottom = std::max<int>(all.bottom, picture.y + picture.h);
      }
    }
  }
  FT_Done_Glyph(glyph);
  return picture;
}

} // namespace

GlyphPicture Glyphs::use(uint16_t file, uint16_t glyph, float size, float edge, bool slanted) {
  Cache& all = cache();
  // Rounds both to quarters of a pixel, so that similar sizes share a glyph.
  const auto size4 = static_cast<uint64_t>(std::clamp(toInt(size * 4 + 0.5f), 4, toInt(kMaxSize * 4)));
  const auto edge4 = static_cast<uint64_t>(std::clamp(toInt(edge * 4 + 0.5f), 0, 255));
  const uint64_t key = uint64_t{file} << 48 | uint64_t{glyph} << 32 | size4 << 16 | edge4 << 1 | uint64_t{slanted};
  if (const auto at = all.known.find(key); at != all.known.end()) {
    if (at->second.layer >= 0) all.lastUsed[at->second.layer] = all.frame;
    return at->second;
  }
  if (all.rasterTime > kRasterTimePerFrame && !waitsForLoading()) return {};
  const FontFile& from = FontFiles::at(file);
  const auto begun = std::chrono::steady_clock::now();
  const GlyphPicture picture =
      from.loaded ? rasterize(all, from, glyph, static_cast<float>(size4) / 4, static_cast<float>(edge4) / 4, slanted)
                  : GlyphPicture{};
  all.rasterTime += std::chrono::steady_clock::now() - begun;
  // not cached, so the next frame tries again
  const bool noSpace = Gpu::running() && picture.layer < 0 && picture.w > 0;
  if (!noSpace) all.known.emplace(key, picture);
  return picture;
}

void Glyphs::contextLost() {
  Cache& all = cache();
  all.known.clear();
  all.lastUsed.fill(0);
  all.layer = all.x = all.y = all.rowHeight = all.bottom = 0;
  all.pixels.assign(std::size_t{Gpu::kGlyphSide} * Gpu::kGlyphSide, 0);
}

void Glyphs::upload() { uploadRows(cache()); }

void Glyphs::nextFrame() {
  ++cache().frame;
  cache().rasterTime = {};
}

} // namespace engine
