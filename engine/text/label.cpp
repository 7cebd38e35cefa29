/*
 * Turns a text and its settings into a layout for the size of a node, and the glyphs of that
 * layout into instances of a draw list. Setters drop the kept layout when a value differs, and
 * layout() makes a new one when it is next asked for, for example by draw(). Measuring for another
 * width goes around the kept layout and leaves it as it is.
 */
#include "engine/text/label.h"

#include "engine/base/text.h"
#include "engine/draw/draw_list.h"
#include "engine/draw/gpu.h"
#include "engine/scene/tree.h"
#include "engine/text/font_files.h"
#include "engine/text/glyphs.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace engine {

KIND("text", Label)

bool fromText(std::string_view text, Align& value) {
  // The order must match the values of Align, because the index is cast to it. The layout takes
  // the column as value % 3 and the row as value / 3: "r" is 5, so column 2 and row 1.
  static constexpr std::string_view kNames[] = {"tl", "t", "tr", "l", "c", "r", "bl", "b", "br"};
  const auto it = std::find(std::begin(kNames), std::end(kNames), text);
  const auto found = it == std::end(kNames) ? enumFrom<Align>(text) : static_cast<Align>(it - std::begin(kNames));
  value = found.value_or(value);
  return found.has_value();
}

void Label::changed() {
  layout_ = nullptr;
  ++changes;
  if (node) markLayoutDirty(node);
}

void Label::setText(std::string_view text) {
  if (text == text_) return;
  text_ = text;
  changed();
}
void Label::setFont(const Font* font) {
  if (font == settings_.font) return;
  settings_.font = font;
  changed();
}
void Label::setLanguage(Language* language) {
  if (language == settings_.language) return;
  settings_.language = language;
  changed();
}
void Label::setSize(float size) {
  if (size == settings_.size) return;
  settings_.size = size;
  changed();
}
void Label::setSpacing(float spacing) {
  if (spacing == settings_.spacing) return;
  settings_.spacing = spacing;
  changed();
}
// A `max` of 0 turns best fit off, and setSize() then decides the size.
void Label::setBestFit(float min, float max) {
  if (min == settings_.bestMin && max == settings_.bestMax) return;
  settings_.bestMin = min;
  settings_.bestMax = max;
  changed();
}
// Unlike the other setters, this neither raises `changes` nor marks the node's layout dirty.
void Label::setMaxSize(float size) {
  if (size == maxSize_) return;
  maxSize_ = size;
  layout_ = nullptr;
}
float Label::bestSize() {
  layout(); // also calls beforeLayout(), which may convert the text
  // Lifts the limit for one call. The result stays out of `layout_`, so the label keeps its
  // limited layout.
  const float largest = std::exchange(maxSize_, 0);
  const float size = engine::layout(text_, settings())->size;
  maxSize_ = largest;
  return size;
}
void Label::setAlign(Align align) {
  if (align == settings_.align) return;
  settings_.align = align;
  changed();
}
void Label::setWrap(bool wrap) {
  if (wrap == settings_.wrap) return;
  settings_.wrap = wrap;
  changed();
}

TextSettings Label::settings() const {
  TextSettings settings = settings_;
  if (!settings.font) settings.font = engine::findFont("text");
  const vec2 size = node.size();
  settings.width = size.x;
  settings.height = size.y;
  // With best fit from 10 to 40, a limit of 24 gives 10 to 24, and a limit of 5 gives 10 to 10. If
  // best fit is off, `bestMax` stays 0.
  if (maxSize_ > 0) settings.bestMax = std::min(settings.bestMax, std::max(settings.bestMin, maxSize_));
  return settings;
}

// The reference is valid only until the layout is dropped, by a setter or by a later call after
// the node's size has changed.
const TextLayout& Label::layout() {
  const vec2 size = node.size();
  if (!layout_ || size != layoutNodeSize_) {
    layout_ = nullptr;
    if (size != layoutNodeSize_) ++changes;
    layoutNodeSize_ = size;
    beforeLayout();
    // beforeLayout() may have led to a nested call that already filled `layout_`.
    if (!layout_) layout_ = engine::layout(text_, settings());
  }
  return *layout_;
}

std::optional<vec2> Label::preferredSize(float width) { return measure(text_, settings(), width); }
// If the node fits its height to the text, its present height must not shrink the text. So the
// height limit is dropped, and best fit from 20 to 40 is measured at a fixed 40.
vec2 Label::measure(std::string_view text, TextSettings settings, float width) const {
  const bool fitsHeight = tree[node.index].is(NodeData::FitsHeight);
  settings.width = width;
  if (fitsHeight) settings.height = 0;
  if (fitsHeight && settings.bestMax > 0) {
    settings.size = settings.bestMax;
    settings.bestMin = settings.bestMax = 0;
  }
  const std::shared_ptr<const TextLayout> measured = engine::layout(text, settings);
  return {measured->width, measured->inkHeight};
}

Rect Label::bounds() const {
  const Rect rect = node.rect();
  const float margin = settings_.size + outline; // glyphs may extend beyond their lines
  if (!layout_) return {rect.min - margin, rect.max + margin};
  // The excess is added on both sides, because the alignment decides where the text sticks out. A
  // text 130 wide in a node 100 wide, with size 20 and outline 2, gets 30 + 22 = 52 on the left
  // and on the right.
  const vec2 overflow = glm::max((vec2(layout_->width, layout_->height) - rect.size()), vec2(0)) + margin;
  return {rect.min - overflow, rect.max + overflow};
}

// Writes the fields directly, without changed(). Returns false for an unknown name or an
// unreadable value; an unknown font leaves null, which settings() replaces by "text".
bool Label::attribute(std::string_view name, std::string_view value) {
  if (name == "text") return text_ = value, true;
  if (name == "font") return (settings_.font = engine::findFont(value)) != nullptr;
  if (name == "size") return fromText(value, settings_.size);
  if (name == "best" || name == "outline") {
    const std::vector<std::string_view> parts = words(value);
    if (parts.size() != 2) return false;
    if (name == "best") return fromText(parts[0], settings_.bestMin) && fromText(parts[1], settings_.bestMax);
    return fromText(parts[0], outline) && fromText(parts[1], outlineColor);
  }
  if (name == "wrap") return fromText(value, settings_.wrap);
  if (name == "rich") return fromText(value, settings_.rich);
  if (name == "spacing") return fromText(value, settings_.spacing);
  if (name == "color") return fromText(value, color);
  if (name == "gray") return fromText(value, gray);
  if (name == "align") return fromText(value, settings_.align);
  return false;
}

void Label::draw(DrawList& list) {
  if (text_.empty()) return;
  const TextLayout& text = layout();
  const Transform& transform = *list.transform;
  // Upper left corner of the node, relative to its pivot, y up: pivot (0.5, 0.5) and size 200 by
  // 100 give (-100, 50).
  const vec2 corner(-list.pivot.x * list.size.x, (1 - list.pivot.y) * list.size.y);

  // Glyphs are rasterised at their size on the screen. For scaled nodes, such as a window that pops up, the scale is
  // rounded up to a power of two and the glyphs are stretched, so that an animation doesn't need new ones in each
  // frame.
  const float unit = list.viewRect.pixelsPerUnit();
  const float scale = glm::length(vec2(transform.y)) * unit;
  // Also catches NaN. A scale of 0 would make `rasterScale` 0, by which positions are divided
  // below.
  if (!(scale > 0)) return;
  // The factor 0.94 lets glyphs be stretched by up to about 6% before the next power is used: 1.05
  // stays at 1, while 1.5 becomes 2.
  const float powerOfTwo = std::exp2(std::ceil(std::log2(scale / unit * 0.94f)));
  const float rasterScale = std::abs(scale / unit - 1) < 0.06f ? unit : powerOfTwo * unit;
  const bool upright = transform.x.y == 0 && transform.y.x == 0 && transform.x.x > 0 && transform.y.y > 0;
  const bool exact = upright && std::abs(scale / rasterScale - 1) < 0.001f;

  const auto addGlyph = [&](const TextGlyph& glyph, float edge, uint32_t color) {
    const GlyphPicture picture =
        glyph.file == FontFiles::kBox
            ? GlyphPicture{}
            : Glyphs::use(glyph.file, glyph.id, glyph.size * rasterScale, edge * rasterScale, glyph.flags & 1);
    vec2 pen = corner + vec2(glyph.pen.x, -glyph.pen.y);
    if (glyph.file == FontFiles::kBox) {
      Instance& box = list.add(Instance::Panel);
      // A box is 0.5 font sizes wide, with 0.05 free on each side, which adds up to its advance of
      // 0.6 in the layout. With size 20 and edge 2, the quad is 14 by 18.
      const vec2 size = vec2(0.5f, 0.7f) * glyph.size;
      list.placeQuad(box, pen + vec2(0.05f, 0) * glyph.size - edge, pen + vec2(0.05f, 0) * glyph.size + size + edge);
      box.extra = size + 2 * edge;
      box.params = {0, glyph.size * 0.06f + edge, 0, 0};
      box.color = box.color2 = 0;
      box.color3 = color;
      return;
    }
    if (picture.layer < 0 && Gpu::running()) return;
    Instance& letter = list.add(Instance::Glyph);
    // The picture is measured in raster pixels, so division by `rasterScale` leads back to units.
    // With top 12 and height 15, the lower edge is 3 pixels below the pen.
    const vec2 from = pen + vec2(picture.left, picture.top - picture.h) / rasterScale;
    list.placeQuad(letter, from, from + vec2(picture.w, picture.h) / rasterScale);
    if (exact) { // aligns the glyph to whole pixels
      const vec2 at = list.viewRect.toScreen(letter.origin);
      letter.origin = list.viewRect.toUnits(vec2(std::floor(at.x + 0.5f), std::floor(at.y + 0.5f)));
      // Sets the quad to exactly as many screen pixels as the picture has, because `scale` may
      // still differ slightly from `rasterScale`.
      letter.right = vec2(picture.w, 0) / unit;
      letter.up = vec2(0, picture.h) / unit;
    }
    letter.page = static_cast<uint8_t>(std::max<int16_t>(0, picture.layer));
    letter.cell[0] = picture.x;
    letter.cell[1] = picture.y;
    letter.cell[2] = picture.w;
    letter.cell[3] = picture.h;
    letter.params = {1, 1, 0, 0};
    letter.color = color;
    letter.color2 = letter.color3 = 0;
  };

  const auto grayed = [](vec4 color) {
    const float luminance = (0.299f * color.x + 0.587f * color.y + 0.114f * color.z) * kGrayedBrightness;
    return vec4(luminance, luminance, luminance, color.w);
  };
  const uint32_t textColor = packColor(gray ? grayed(color) : color), edgeColor = packColor(outlineColor);
  // All edges are added before the first letter, so that the edge of one glyph doesn't come after
  // its neighbour. `gray` doesn't change their colour.
  if (outline > 0 && outlineColor.w > 0)
    for (const TextGlyph& glyph : text.glyphs) addGlyph(glyph, outline, edgeColor);
  for (const TextGlyph& glyph : text.glyphs) {
    // A colour from a tag also gets the opacity of the text.
    uint32_t glyphColor = textColor;
    // 0 means that no tag set a colour. The top byte is the opacity: 128 in a text with opacity
    // 0.5 gives 0.5 * 128 / 255, about 0.25.
    if (glyph.color)
      glyphColor = (glyph.color & 0xFFFFFF) | static_cast<uint32_t>(toByte(color.w * (glyph.color >> 24) / 255)) << 24;
    addGlyph(glyph, 0, glyphColor);
  }
}

} // namespace engine
