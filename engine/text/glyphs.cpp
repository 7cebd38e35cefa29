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

struct GlyphCache {
  std::unordered_map<uint64_t, GlyphPicture> glyphs;
  std::array<uint64_t, Gpu::kGlyphLayers> lastUsed{}; // for each layer, the last frame that used one of its glyphs
  uint64_t frame = 1;
  std::chrono::steady_clock::duration rasterTime{0}; // time spent on rasterising in this frame
  int layer = 0, x = 0, y = 0, rowHeight = 0;        // position of the next glyph
  FT_Stroker stroker = nullptr;
  std::vector<uint8_t> pixels;       // of the current layer
  int dirtyTop = 0, dirtyBottom = 0; // range of rows that are not uploaded yet
};
GlyphCache& glyphCache() {
  static auto& cache = *new GlyphCache;
  return cache;
}

// Uploads the new rows of the current layer. One large upload is faster than one per glyph.
void uploadRows(GlyphCache& cache) {
  if (cache.dirtyBottom <= cache.dirtyTop) return;
  Gpu::uploadGlyphs(cache.layer, cache.dirtyTop, cache.dirtyBottom - cache.dirtyTop,
                    cache.pixels.data() + static_cast<std::size_t>(cache.dirtyTop) * Gpu::kGlyphSide);
  cache.dirtyTop = Gpu::kGlyphSide;
  cache.dirtyBottom = 0;
}

// Clears the least recently used layer for new glyphs. Returns false if this frame uses all layers, because its draw
// list already refers to their glyphs.
bool recycleLayer(GlyphCache& cache) {
  const auto oldest = std::ranges::min_element(cache.lastUsed);
  if (*oldest >= cache.frame) return false;
  uploadRows(cache);
  cache.pixels.assign(cache.pixels.size(), 0);
  cache.layer = static_cast<int>(oldest - cache.lastUsed.begin());
  cache.x = cache.y = cache.rowHeight = 0;
  std::erase_if(cache.glyphs, [&](const auto& entry) { return entry.second.layer == cache.layer; });
  return true;
}

bool allocate(GlyphCache& cache, GlyphPicture& picture) {
  const int w = picture.w + kGap, h = picture.h + kGap;
  if (cache.x + w > Gpu::kGlyphSide) cache.x = 0, cache.y += cache.rowHeight, cache.rowHeight = 0;
  if (cache.y + h > Gpu::kGlyphSide && !recycleLayer(cache)) return false;
  cache.lastUsed[cache.layer] = cache.frame;
  picture.layer = static_cast<int16_t>(cache.layer);
  picture.x = static_cast<uint16_t>(cache.x);
  picture.y = static_cast<uint16_t>(cache.y);
  cache.x += w;
  cache.rowHeight = std::max(cache.rowHeight, h);
  return true;
}

GlyphPicture rasterize(GlyphCache& cache, const FontFile& file, uint16_t index, float size, float edge, bool slanted) {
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
    const int margin = toInt(edge);
    picture.left = static_cast<int16_t>((box.xMin >> 6) - margin);
    picture.top = static_cast<int16_t>((box.yMax >> 6) + 1 + margin);
    picture.w = static_cast<uint16_t>((box.xMax >> 6) + 1 + margin - picture.left);
    picture.h = static_cast<uint16_t>(picture.top - (box.yMin >> 6) + margin);
    return picture;
  }
  FT_Glyph glyph = nullptr;
  if (FT_Get_Glyph(face->glyph, &glyph) != 0) return picture;
  if (edge > 0) {
    if (!cache.stroker) FT_Stroker_New(face->glyph->library, &cache.stroker);
    FT_Stroker_Set(cache.stroker, toInt(edge * 64), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_MITER_FIXED, 0x20000);
    FT_Glyph_StrokeBorder(&glyph, cache.stroker, false, true);
  }
  if (FT_Glyph_To_Bitmap(&glyph, FT_RENDER_MODE_NORMAL, nullptr, true) == 0) {
    const auto* bitmapGlyph = reinterpret_cast<FT_BitmapGlyph>(glyph);
    const FT_Bitmap& bitmap = bitmapGlyph->bitmap;
    picture.w = static_cast<uint16_t>(bitmap.width);
    picture.h = static_cast<uint16_t>(bitmap.rows);
    picture.left = static_cast<int16_t>(bitmapGlyph->left);
    picture.top = static_cast<int16_t>(bitmapGlyph->top);
    if (picture.w > 0 && picture.h > 0 && picture.w < Gpu::kGlyphSide && picture.h < Gpu::kGlyphSide) {
      if (allocate(cache, picture)) {
        for (int y = 0; y < picture.h; ++y)
          std::copy_n(bitmap.buffer + y * bitmap.pitch, picture.w,
                      cache.pixels.data() + static_cast<std::size_t>(picture.y + y) * Gpu::kGlyphSide + picture.x);
        cache.dirtyTop = std::min<int>(cache.dirtyTop, picture.y);
        // Includes the gap below, which may still contain old pixels of a recycled layer.
        cache.dirtyBottom = std::max<int>(cache.dirtyBottom, picture.y + picture.h + kGap);
      }
    }
  }
  FT_Done_Glyph(glyph);
  return picture;
}

} // namespace

GlyphPicture Glyphs::use(uint16_t file, uint16_t glyph, float size, float edge, bool slanted) {
  GlyphCache& cache = glyphCache();
  // Rounds size and edge to quarters of a pixel, so that similar sizes share a glyph.
  const auto sizeInQuarters = static_cast<uint64_t>(std::clamp(toInt(size * 4 + 0.5f), 4, toInt(kMaxSize * 4)));
  const auto edgeInQuarters = static_cast<uint64_t>(std::clamp(toInt(edge * 4 + 0.5f), 0, 255));
  const uint64_t key =
      uint64_t{file} << 48 | uint64_t{glyph} << 32 | sizeInQuarters << 16 | edgeInQuarters << 1 | uint64_t{slanted};
  if (const auto it = cache.glyphs.find(key); it != cache.glyphs.end()) {
    if (it->second.layer >= 0) cache.lastUsed[it->second.layer] = cache.frame;
    return it->second;
  }
  if (cache.rasterTime > kRasterTimePerFrame && !waitsForLoading()) return {};
  const FontFile& fontFile = FontFiles::at(file);
  const auto startTime = std::chrono::steady_clock::now();
  const GlyphPicture picture = fontFile.loaded
                                   ? rasterize(cache, fontFile, glyph, static_cast<float>(sizeInQuarters) / 4,
                                               static_cast<float>(edgeInQuarters) / 4, slanted)
                                   : GlyphPicture{};
  cache.rasterTime += std::chrono::steady_clock::now() - startTime;
  // Without space, the glyph is not cached, so that the next frame tries again.
  const bool noSpace = Gpu::running() && picture.layer < 0 && picture.w > 0;
  if (!noSpace) cache.glyphs.emplace(key, picture);
  return picture;
}

void Glyphs::contextLost() {
  GlyphCache& cache = glyphCache();
  cache.glyphs.clear();
  cache.lastUsed.fill(0);
  cache.layer = cache.x = cache.y = cache.rowHeight = cache.dirtyBottom = 0;
  cache.pixels.assign(std::size_t{Gpu::kGlyphSide} * Gpu::kGlyphSide, 0);
}

void Glyphs::upload() { uploadRows(glyphCache()); }

void Glyphs::nextFrame() {
  ++glyphCache().frame;
  glyphCache().rasterTime = {};
}

} // namespace engine
