/*
 * Turns sprites and images into quad instances on the frame's draw list. A sprite resolves its
 * material into a cached quad, which is renewed when its time runs out or when the change counters
 * of its material or of the pages differ; drawing copies that quad and adds the clip box and
 * opacity of the moment. An image keeps no such cache: each draw builds the shadow, the panel and
 * then the picture, so that later parts cover earlier ones. Both find their texels through
 * `PicturePages::use`, and show a pink square if there is no usable picture.
 */
#include "engine/draw/sprite.h"

#include "engine/base/maths.h"
#include "engine/base/text.h"
#include "engine/draw/draw_list.h"
#include "engine/draw/pages.h"
#include "engine/scene/tree.h"

#include <algorithm>

namespace engine {

KIND("sheet", Sprite)
KIND("image", Image)
KIND("raw", Image)

namespace {

constexpr ClipBox kNoClip;
// Width of an outline of thickness 1, in units.
constexpr float kOutlineUnit = 0.1f;
// Canvas units; wider than any screen.
constexpr float kWiderThanScreen = 1e5f;

// Drawn in place of a missing picture.
void drawPinkSquare(DrawList& list, vec2 min, vec2 max) {
  Instance& square = list.add(Instance::Panel);
  list.placeQuad(square, min, max);
  // The shader computes the panel's shape from `extra`, so it must match the quad's size. Zero
  // `params` mean sharp corners, no border and no blur.
  square.extra = max - min;
  square.params = vec4(0);
  square.color = square.color2 = square.color3 = packColor({1, 0.3f, 0.8f, 1});
}

// `x` and `y` count pixels from the picture's top left corner, with y down. The location of the
// page is added here, so callers need not know where the picture lies in its texture layer.
void setCell(Instance& instance, const Picture& picture, int x, int y, int w, int h) {
  const PageLocation location = PicturePages::use(picture);
  instance.page = location.resident ? static_cast<uint8_t>(location.layer) : Instance::NotLoaded;
  instance.cell[0] = static_cast<uint16_t>(location.x + picture.x + x);
  instance.cell[1] = static_cast<uint16_t>(location.y + picture.y + y);
  instance.cell[2] = static_cast<uint16_t>(w);
  instance.cell[3] = static_cast<uint16_t>(h);
}

} // namespace

// Cells are numbered row by row from the top left. With 4 columns, cell 6 is in column 6 % 4 = 2
// and row 6 / 4 = 1.
void showCell(Instance& quad, const Picture& picture, int cell) {
  const int w = picture.w / picture.columns, h = picture.h / picture.rows;
  setCell(quad, picture, cell % picture.columns * w, cell / picture.columns * h, w, h);
}

// --- Sprites ----------------------------------------------------------------------------------------------------

void Sprite::setPicture(const Picture* shown) {
  picture = shown;
  // The material picks the cell to show, so it has to know the layout of the sheet. Without a
  // picture it gets a single cell.
  material.setSheet(shown ? shown->columns : 1, shown ? shown->rows : 1);
}

// Returns false for an unknown name or an unreadable value. A picture that is not found still
// counts as read, and shows up as a pink square when drawn.
bool Sprite::attribute(std::string_view name, std::string_view value) {
  if (name == "sheet" || name == "sprite") {
    setPicture(value);
    return true;
  }
  if (name == "fps" || name == "loop") {
    float number = 0;
    bool on = false;
    if (name == "fps" ? !fromText(value, number) : !fromText(value, on)) return false;
    material.set(name == "fps" ? Prop::Fps : Prop::IsLoop, name == "fps" ? number : static_cast<float>(on));
    return true;
  }
  const Prop property = findProp(name);
  if (property == Prop::None) return false;
  // Relies on the order of `Prop`: what comes before `Width` is a colour or a pair, and the rest
  // are single numbers. A new property has to be put on the right side of it.
  if (property < Prop::Width) {
    vec4 color(0);
    vec2 pair(0);
    if (property == Prop::Tiling || property == Prop::Offset ? !fromText(value, pair) : !fromText(value, color))
      return false;
    material.set(property, property == Prop::Tiling || property == Prop::Offset ? vec4(pair, 0, 0) : color);
    return true;
  }
  float number = 0;
  if (!fromText(value, number)) return false;
  material.set(property, number);
  return true;
}

// The pivot lies at the node's origin. A picture of 2 x 3 units with pivot (0.5, 0) reaches from
// (-1, 0) to (1, 3). Without a picture it is a centred unit square, which is also the size of the
// pink one.
Rect Sprite::bounds() const {
  const vec2 size = picture ? picture->size() : vec2(1), pivot = picture ? picture->pivot : vec2(0.5f);
  return {-pivot * size, (vec2(1) - pivot) * size};
}

void Sprite::refresh(double time) {
  // The time and both counters are what `cachedQuad` compares. They are stored before the early
  // return below, so that a sprite without a picture is not refreshed on every call either.
  cachedQuad_.validUntil = material.nextCellChange(time);
  materialChanges_ = material.changes();
  pageChanges_ = pageChanges;
  const Rect rect = bounds();
  cachedQuad_.min = rect.min;
  cachedQuad_.size = rect.size();
  cachedQuad_.alpha = material.get(Prop::Alpha);
  isSingleQuad_ = picture && meter != Meter::Pips && !PicturePages::use(*picture).damaged;
  if (!picture) return;

  Instance& quad = cachedQuad_.instance = {};
  quad.kind = Instance::Picture;
  // Only a placeholder: `draw` replaces it with the clip box of the list.
  std::memcpy(quad.clip, &kNoClip, sizeof quad.clip);
  showCell(quad, *picture, material.cellAt(time));
  if (quad.page == Instance::NotLoaded) cachedQuad_.validUntil = time; // still loading: updates again in the next frame
  const vec4 tiling = material.values(Prop::Tiling), offset = material.values(Prop::Offset);
  quad.params = {tiling.x, tiling.y, offset.x, offset.y};
  // With the default tiling and offset neither flag is set, so `clamp` matters only once one of
  // them has changed.
  if (quad.params != vec4(1, 1, 0, 0)) quad.kind |= clamp ? Instance::Clamp : Instance::Wrap;
  if (lit) quad.kind |= Instance::Lit;
  if (add) quad.kind |= Instance::Add;
  quad.color = packColor(material.values(Prop::Color));
  const vec4 blend = material.values(Prop::BlendColor);
  // The alpha of `color3` is the strength of the blend: the shader mixes the picture's colour
  // towards it by that fraction.
  quad.color3 = packColor({blend.x, blend.y, blend.z, material.get(Prop::BlendOpacity)});
  if (const float thickness = material.get(Prop::OutlineThickness); thickness > 0) {
    // The shader expects the outline in texels. Thickness 1 at 100 pixels per unit gives 1 * 0.1 *
    // 100 = 10. Without a scale, the cell's width counts as one unit, so `showCell` must have run
    // before.
    quad.outline = thickness * kOutlineUnit * (picture->pixelsPerUnit > 0 ? picture->pixelsPerUnit : quad.cell[2]);
    quad.color2 = packColor(material.values(Prop::OutlineColor));
  }
  quad.gray = toByte(material.get(Prop::Gray));
  // The rate is centred on zero: -0.5 is empty, -0.2 shows the left 30 %, and 0.5 or more shows
  // the whole picture.
  quad.fill = meter == Meter::Bar ? std::clamp(0.5f + material.get(Prop::FillRate), 0.0f, 1.0f) : 1.0f;
}

void Sprite::draw(DrawList& list) {
  // This call also refreshes `cachedQuad_` when it returns null, so the pink square and the pips
  // below can rely on its fields.
  const bool isSingle = cachedQuad(list.time) != nullptr;
  if (!isSingle && (!picture || meter != Meter::Pips))
    return drawPinkSquare(list, cachedQuad_.min, cachedQuad_.min + cachedQuad_.size);
  const auto add = [&]() -> Instance& {
    Instance& quad = list.add(Instance::Picture);
    // Overwrites the whole instance, so the values that depend on the list have to be set after
    // it.
    quad = cachedQuad_.instance;
    std::memcpy(quad.clip, &list.clip, sizeof quad.clip);
    quad.alpha = toByte(list.opacity * cachedQuad_.alpha);
    return quad;
  };
  if (isSingle) return list.placeQuad(add(), cachedQuad_.min, cachedQuad_.min + cachedQuad_.size);

  // Draws the first `pips` cells side by side, in rows as in the sheet. Fewer cells than a row are centred.
  const int columns = picture->columns, rows = picture->rows;
  const int pips = std::clamp(material.integer(Prop::FillRate), 0, columns * rows);
  for (int i = 0; i < pips; ++i) {
    Instance& pip = add();
    showCell(pip, *picture, i);
    // Offset from the sprite's own place, in cells. Three pips in a sheet of 5 columns get x = -1,
    // 0, 1. With 7 pips the first row runs from -2 to 2, and the second starts at -2 again.
    const vec2 offset(static_cast<float>(i % columns) - 0.5f * static_cast<float>(std::min(pips, columns) - 1),
                      0.5f * static_cast<float>(rows - 1) - static_cast<float>(i / columns));
    const vec2 min = cachedQuad_.min + offset * cachedQuad_.size;
    list.placeQuad(pip, min, min + cachedQuad_.size);
  }
}

// --- Images -----------------------------------------------------------------------------------------------------

void Image::setPicture(const Picture* shown) {
  // Setting the same picture again costs nothing. A real change marks the layout dirty, because
  // `preferredSize` depends on the picture.
  if (picture == shown) return;
  picture = shown;
  pictureMissing_ = false;
  if (node) markLayoutDirty(node);
}

void Image::setPicture(std::string_view path) {
  setPicture(path.empty() ? nullptr : engine::findPicture(path));
  // Has to follow the call above, which clears the flag. An empty path is no error; only a path
  // without a result leads to the pink square.
  pictureMissing_ = !path.empty() && !picture;
}

bool Image::attribute(std::string_view name, std::string_view value) {
  const std::vector<std::string_view> parts = words(value);
  const auto readNumber = [&](std::size_t i, float& target) { return i < parts.size() && fromText(parts[i], target); };
  const auto readColor = [&](std::size_t i, vec4& target) { return i < parts.size() && fromText(parts[i], target); };
  if (name == "sprite") {
    setPicture(value);
    return true;
  }
  if (name == "color") return fromText(value, this->color);
  if (name == "fill") {
    if (parts.empty() || parts.size() > 2 || !readColor(0, panel.fill)) return false;
    // With a single colour, top and bottom are equal and the gradient is flat. A second word
    // replaces the bottom colour.
    panel.fillBottom = panel.fill;
    return parts.size() == 1 || readColor(1, panel.fillBottom);
  }
  if (name == "border") return parts.size() == 2 && readNumber(0, panel.border) && readColor(1, panel.borderColor);
  if (name == "round") return fromText(value, panel.radius);
  if (name == "shadow")
    return parts.size() == 4 && readNumber(0, panel.shadow.x) && readNumber(1, panel.shadow.y) &&
           readNumber(2, panel.blur) && readColor(3, panel.shadowColor);
  return false;
}

std::optional<vec2> Image::preferredSize(float) {
  if (!picture) return std::nullopt;
  return picture->size();
}

// Has to enclose what `draw` adds, since an image whose bounds are off the screen is not drawn.
// This is why the mirrored ends and the shadow widen it.
Rect Image::bounds() const {
  Rect rect = node.rect();
  if (!node.hasRect() && picture)
    rect = {-picture->pivot * picture->size(), (vec2(1) - picture->pivot) * picture->size()};
  if (ends > 0) rect.min.x -= kWiderThanScreen, rect.max.x += kWiderThanScreen;
  if (panel.shadowColor.w <= 0) return rect;
  // The shadow's offset counts y down, while rectangles have y up. For a rectangle from (0, 0) to
  // (10, 10), shadow (2, 3) and blur 4 give bounds from (-2, -7) to (16, 11).
  const vec2 shift(panel.shadow.x, -panel.shadow.y);
  return {glm::min(rect.min, rect.min + shift - panel.blur), glm::max(rect.max, rect.max + shift + panel.blur)};
}

void Image::draw(DrawList& list) {
  Rect rect{-list.pivot * list.size, (vec2(1) - list.pivot) * list.size};
  if (!list.hasRect && picture)
    rect = {-picture->pivot * picture->size(), (vec2(1) - picture->pivot) * picture->size()};
  const vec2 size = rect.size();
  // Written as a negation so that a size that is not a number is rejected too.
  if (!(size.x > 0 && size.y > 0)) return;
  const vec4 tint = gray ? color * vec4(vec3(kGrayedBrightness), 1) : color;
  const Rect panelRect = filledPart(rect);

  const auto addPanel = [&](vec4 top, vec4 bottom, vec2 shift, float blur, float border) {
    Instance& box = list.add(Instance::Panel);
    // The quad grows by the blur on each side, while `extra` keeps the size of the box itself. The
    // last of the `params` tells the shader about this margin.
    list.placeQuad(box, panelRect.min + shift - blur, panelRect.max + shift + blur);
    box.extra = panelRect.size();
    box.params = {panel.radius, border, blur, blur};
    box.color = packColor(top * tint);
    box.color2 = packColor(bottom * tint);
    box.color3 = packColor(panel.borderColor * tint);
    box.gray = gray ? 255 : 0;
    // For `Left` and `Up`, `filledPart` has already shortened the box; cutting it here as well
    // would apply `amount` twice.
    if (part == Filled::Round) applyAmount(box, rect, rect);
  };
  if (panel.shadowColor.w > 0 && part == Filled::All)
    addPanel(panel.shadowColor, panel.shadowColor, {panel.shadow.x, -panel.shadow.y}, panel.blur, 0);
  const bool panelVisible = panel.fill.w > 0 || panel.fillBottom.w > 0 || (panel.border > 0 && panel.borderColor.w > 0);
  if (panelVisible && panelRect.size().x > 0 && panelRect.size().y > 0)
    addPanel(panel.fill, panel.fillBottom, vec2(0), 0, panel.border);

  if (pictureMissing_ || (picture && PicturePages::use(*picture).damaged)) drawPinkSquare(list, rect.min, rect.max);
  else if (picture) drawPicture(list, rect, packColor(tint));
}

// Returns the part of a panel's rectangle that is filled, according to `amount`. The panel gets shorter instead of
// being cut off, so that both ends stay round. It is never shorter than a full circle, unless `amount` is 0.
Rect Image::filledPart(Rect rect) const {
  if (part == Filled::All || part == Filled::Round) return rect;
  const int axis = part == Filled::Up ? 1 : 0;
  const vec2 size = rect.size();
  // A panel of 100 x 20 with radius 10 is at least 20 long, so an amount of 0.5 gives 20 + 80 *
  // 0.5 = 60.
  const float minLength = std::min({2 * panel.radius, size.x, size.y}), fraction = std::clamp(amount, 0.0f, 1.0f);
  rect.max[axis] = rect.min[axis] + (fraction > 0 ? minLength + (size[axis] - minLength) * fraction : 0);
  return rect;
}

// Cuts off the part of a picture's piece that is not filled. `amount` refers to the whole picture.
void Image::applyAmount(Instance& piece, const Rect& rect, const Rect& wholeRect) const {
  if (part == Filled::All) return;
  if (part == Filled::Round) {
    piece.kind |= Instance::Round;
    piece.fill = std::clamp(amount, 0.0f, 1.0f);
    return;
  }
  const int axis = part == Filled::Up ? 1 : 0;
  if (axis == 1) piece.kind |= Instance::Up;
  // Finds the cut in the whole picture first, then within this piece. If the whole spans 0 to 100
  // and `amount` is 0.5, the cut is at 50: a piece from 0 to 10 is full, one from 10 to 90 is half
  // full and one from 90 to 100 is empty. The piece must not have zero length.
  const float end = wholeRect.min[axis] + amount * (wholeRect.max[axis] - wholeRect.min[axis]);
  piece.fill = std::clamp((end - rect.min[axis]) / (rect.max[axis] - rect.min[axis]), 0.0f, 1.0f);
}

void Image::drawPicture(DrawList& list, Rect rect, uint32_t tint) {
  const auto addPiece = [&](const Rect& pieceRect) -> Instance& {
    Instance& piece = list.add(Instance::Picture);
    list.placeQuad(piece, pieceRect.min, pieceRect.max);
    piece.params = {1, 1, 0, 0};
    piece.color = tint;
    piece.color2 = piece.color3 = 0;
    piece.gray = gray ? 255 : 0;
    return piece;
  };
  const vec2 pictureSize = picture->size();
  if (keep) {
    // The smaller ratio makes the picture fit both ways: 50 x 50 in a rectangle of 200 x 100 is
    // scaled by 2 and centred.
    const vec2 size = pictureSize * std::min(rect.size().x / pictureSize.x, rect.size().y / pictureSize.y);
    rect = {rect.centre() - size * 0.5f, rect.centre() + size * 0.5f};
  }

  const vec4 border = picture->border;
  // `Round` needs a single quad, because the shader measures the angle around the centre of each
  // quad.
  if (!slice || tile || border == vec4(0) || part == Filled::Round) {
    Instance& piece = addPiece(rect);
    showCell(piece, *picture, 0);
    // `params` holds the scale first and then the offset, hence the swapped halves of `uv`. Tiling
    // uses the number of repetitions as the scale.
    piece.params = tile ? vec4(rect.size() / pictureSize, 0, 0) : vec4(uv.z, uv.w, uv.x, uv.y);
    if (piece.params != vec4(1, 1, 0, 0)) piece.kind |= Instance::Wrap;
    applyAmount(piece, rect, rect);
    if (ends > 0) drawMirroredEnds(list, rect, piece);
    return;
  }

  // Nine-slice: corners keep their size, edges stretch along one axis. If the rectangle is too small for them, all of
  // them shrink.
  const float unit = picture->pixelsPerUnit > 0 ? picture->pixelsPerUnit : 1;
  const vec2 size = rect.size();
  // Two borders of 20 in a width of 30, at one pixel per unit, shrink by 0.75 to 15 each. The
  // lower limit of 1 avoids a division by zero for missing borders.
  const float shrink = std::min(
      {1.0f, size.x * unit / std::max(1.0f, border.x + border.z), size.y * unit / std::max(1.0f, border.y + border.w)});
  const vec4 edge = border / unit * shrink;
  const float x[] = {rect.min.x, rect.min.x + edge.x, rect.max.x - edge.z, rect.max.x};
  // Runs from top to bottom, like `v`, because rows of texels count downwards. `u` and `v` are not
  // shrunk, so small corners still show their whole texels.
  const float y[] = {rect.max.y, rect.max.y - edge.y, rect.min.y + edge.w, rect.min.y};
  const int w = picture->w / picture->columns, h = picture->h / picture->rows;
  const int u[] = {0, toInt(border.x), w - toInt(border.z), w};
  const int v[] = {0, toInt(border.y), h - toInt(border.w), h};
  for (int row = 0; row < 3; ++row)
    for (int column = 0; column < 3; ++column) {
      const Rect pieceRect{{x[column], y[row + 1]}, {x[column + 1], y[row]}};
      // Missing borders and a squeezed centre give empty pieces. Skipping them also keeps
      // `applyAmount` from dividing by zero.
      if (pieceRect.size().x <= 0 || pieceRect.size().y <= 0 || u[column + 1] <= u[column] || v[row + 1] <= v[row])
        continue;
      Instance& piece = addPiece(pieceRect);
      setCell(piece, *picture, u[column], v[row], u[column + 1] - u[column], v[row + 1] - v[row]);
      applyAmount(piece, pieceRect, rect);
    }
}

// Repeats both ends of the picture up to the sides of the screen. Each strip mirrors the one before it, so that no seam
// is visible.
void Image::drawMirroredEnds(DrawList& list, const Rect& rect, Instance strip) const {
  const vec4 wholeUv = strip.params;
  // The share of the texture that one strip covers: strips of 100 on a picture 1000 wide take 0.1
  // of its width.
  const float stripUv = wholeUv.x * ends / rect.size().x;
  bool mirrored = true;
  // Each round adds one strip per side, moving outwards. With a picture 1000 wide, strips of 100
  // and half a view of 620, it runs for 500 and 600, and the last strip reaches past the edge.
  for (float distance = rect.size().x / 2; distance < list.viewRect.half.x; distance += ends, mirrored = !mirrored)
    for (const bool right : {false, true}) {
      const float from = right ? wholeUv.z + wholeUv.x - stripUv : wholeUv.z;
      // A negative scale that starts at the far end flips the strip. The first one on the left
      // runs from 0.1 to 0 and so meets the picture's edge at 0; the next runs from 0 to 0.1 and
      // meets the first at 0.1.
      strip.params.x = mirrored ? -stripUv : stripUv;
      strip.params.z = mirrored ? from + stripUv : from;
      const float x = rect.centre().x + (right ? distance : -distance - ends);
      list.placeQuad(strip, {x, rect.min.y}, {x + ends, rect.max.y});
      list.append() = strip;
    }
}

} // namespace engine
