/*
 * Renders SVG drawings with Cairo, one image per cell, and joins the images into a sheet through
 * makeSheet. Creatures go through drawPose, which places the drawing by its pose and then bends
 * the pixel rows; a death adds white shapes, and wedges cut from one shared rendering of the body.
 * Sequences and glyphs set up their own canvases. Rims come after the drawing of a cell, since
 * they work on its finished pixels.
 */
#include "tools/pack/sheets.h"

#include "tools/pack/builder.h"

#include <cairo-ft.h>

#include <algorithm>
#include <cmath>
#include <numbers>

namespace pack {

namespace {

constexpr float kRadians = std::numbers::pi_v<float> / 180;

// Cell sizes are multiples of 4 pixels, so that neighbouring cells don't mix in the first mip levels.
int cellSize(float pixels) { return static_cast<int>(std::ceil(pixels / 4)) * 4; }

// Up to kCells images go into rows of four or three if that leaves no gap, otherwise into a single
// row; more images go into rows of 12. So 8 cells become 4 x 2, 6 become 3 x 2, 5 become 5 x 1 and
// 72 become 12 x 6. There must be at least one cell, and the first one sets the size for all.
Sheet makeSheet(const std::vector<Image>& cells) {
  Sheet sheet;
  const int count = static_cast<int>(cells.size());
  sheet.columns = count > kCells ? 12 : count % 4 == 0 ? 4 : count % 3 == 0 ? 3 : count;
  sheet.rows = (count + sheet.columns - 1) / sheet.columns;
  const int w = cells[0].w, h = cells[0].h;
  sheet.image = Image(w * sheet.columns, h * sheet.rows);
  for (int i = 0; i < count; ++i) paste(sheet.image, cells[i], i % sheet.columns * w, i / sheet.columns * h);
  return sheet;
}

// Moves each row sideways by a sine of its height, with 1.2 waves over the height of the drawing.
// The fraction of a shift mixes two neighbouring pixels, so that slow waves don't jump. A shift of
// -2.25 is split into -3 and 0.75: pixel x takes a quarter of x + 3 and three quarters of x + 2.
void shiftRows(Image& image, const Pose& pose, int boxSize) {
  if (pose.waveAmplitude == 0) return;
  const Image from = image;
  std::fill(image.rgba.begin(), image.rgba.end(), 0);
  for (int y = 0; y < image.h; ++y) {
    const float phase = pose.wavePhase - 1.2f * static_cast<float>(y) / boxSize;
    const float shift = pose.waveAmplitude * boxSize * std::sin(2 * std::numbers::pi_v<float> * phase);
    // Rounding down, not towards zero, keeps the fraction between 0 and 1 for shifts to the left
    // as well.
    const float wholePixels = std::floor(shift), part = shift - wholePixels;
    for (int x = 0; x < image.w; ++x) {
      const int left = x - static_cast<int>(wholePixels);
      for (int channel = 0; channel < 4; ++channel) {
        const float a = left >= 0 && left < image.w ? from.at(left, y)[channel] : 0;
        const float b = left >= 1 && left <= image.w ? from.at(left - 1, y)[channel] : 0;
        image.at(x, y)[channel] = static_cast<uint8_t>(a + (b - a) * part + 0.5f);
      }
    }
  }
}

// Draws the body in a pose, in the centre of its cell.
Image drawPose(const Drawing& drawing, const CreatureDrawing& body, const Pose& pose, float size = 1) {
  // Cairo applies the last transformation first: the pivot moves to the origin, the body is scaled
  // and turned around it, then goes back to its place plus the offset. A positive `offsetY` lifts
  // the body, as y grows downwards. With a box of 100 and a cell scale of 1.3, the cell has 132
  // pixels, and the default pivot lands 47 pixels below its centre. `size` enlarges around the
  // centre of the cell, not around the pivot.
  const int cell = cellSize(body.boxSize * body.cellScale);
  Canvas canvas(cell, cell);
  cairo_translate(canvas, cell / 2.0, cell / 2.0);
  cairo_scale(canvas, body.boxSize * size, body.boxSize * size);
  cairo_translate(canvas, pose.pivotX - 0.5 + pose.offsetX, pose.pivotY - 0.5 - pose.offsetY);
  cairo_rotate(canvas, pose.rotation * kRadians);
  cairo_scale(canvas, pose.scaleX, pose.scaleY);
  cairo_translate(canvas, -pose.pivotX, -pose.pivotY);
  drawing.draw(canvas);
  Image image = canvas.image();
  shiftRows(image, pose, body.boxSize);
  return image;
}

void addRims(Image& image, const std::vector<Rim>& rims) {
  for (const Rim& rim : rims) addRim(image, rim);
}

// Expects colours that are already multiplied by their alpha; otherwise the sum could exceed 255.
// Both images must have the same size.
void blend(Image& to, const Image& over) {
  for (size_t i = 0; i < to.rgba.size(); i += 4) {
    const int transparency = 255 - over.rgba[i + 3];
    for (int channel = 0; channel < 4; ++channel)
      to.rgba[i + channel] = static_cast<uint8_t>(over.rgba[i + channel] + to.rgba[i + channel] * transparency / 255);
  }
}

// Draws the body as a white shape with open eyes.
Image awakeShape(const CreatureDrawing& body, float size) {
  // Two copies of the drawing are needed, because the white fill would also cover the eyes.
  Drawing shape(body.svg), eyes(body.svg);
  shape.show("eyes", false);
  Image image = drawPose(shape, body, {}, size);
  fill(image, 0xFFFFFFFF);
  eyes.showOnly("awake");
  blend(image, drawPose(eyes, body, {}, size));
  addRims(image, body.rims);
  return image;
}

// Returns some colours of the body, for the crumbs that fly off it.
std::vector<uint32_t> coloursOf(const Image& image) {
  std::vector<uint32_t> colours;
  // Skips pixels that aren't opaque, as they show little or nothing of the body. The positions are
  // shares of the cell, not of the drawing.
  for (const auto& [x, y] : {std::pair{0.5f, 0.42f}, {0.38f, 0.6f}, {0.62f, 0.6f}, {0.5f, 0.66f}}) {
    const uint8_t* at = image.at(static_cast<int>(x * image.w), static_cast<int>(y * image.h));
    if (at[3] == 255) colours.push_back(at[0] << 24 | at[1] << 16 | at[2] << 8 | 255u);
  }
  // drawCrumbs takes an index modulo the number of colours, so the list must not be empty.
  if (colours.empty()) colours.push_back(0xFFF0D2FF);
  return colours;
}

void setColour(cairo_t* context, uint32_t colour) {
  cairo_set_source_rgba(context, (colour >> 24) / 255.0, (colour >> 16 & 255) / 255.0, (colour >> 8 & 255) / 255.0,
                        (colour & 255) / 255.0);
}

// Draws the crumbs that fly off a dying creature. `progress` goes from 0 to 1 during the flight. Lengths are relative
// to the size of the body's drawing.
void drawCrumbs(cairo_t* context, const std::string& crumbKind, float progress, const std::vector<uint32_t>& colours) {
  static constexpr uint32_t partyColours[] = {0xFFD84AFF, 0x59D0F5FF, 0xFF7AA8FF, 0x7ED957FF};
  constexpr int kCount = 9;
  for (int i = 0; i < kCount; ++i) {
    // Depends on the index alone, so that each crumb keeps its direction from one cell to the
    // next. The first four fly at 0, 57, 114 and 120 degrees.
    const float angle = (i * 360.0f / kCount + 17 * (i % 3)) * kRadians;
    const float easedProgress = 1 - (1 - progress) * (1 - progress);
    const float distance = 0.12f + (0.42f + 0.11f * (i % 3)) * easedProgress;
    const float size = (0.034f + 0.013f * (i % 3)) * (1 - 0.6f * progress);
    cairo_save(context);
    cairo_translate(context, distance * std::cos(angle), distance * std::sin(angle) + 0.06f * progress * progress);
    cairo_rotate(context, angle + 4 * progress);
    setColour(context, crumbKind == "confetti" ? partyColours[i % 4]
                       : crumbKind == "leaves" ? (i % 2 ? 0x6FBF4AFF : 0x4F9A3BFF)
                                               : colours[i % colours.size()]);
    if (crumbKind == "confetti") cairo_rectangle(context, -size, -size / 2, 2 * size, size);
    else if (crumbKind == "leaves") {
      cairo_scale(context, 1.5, 0.7);
      cairo_arc(context, 0, 0, size, 0, 2 * std::numbers::pi);
    } else cairo_arc(context, 0, 0, crumbKind == "bubbles" ? 1.3 * size : size, 0, 2 * std::numbers::pi);
    if (crumbKind == "bubbles") {
      // Keeps the path for the outline. A path must be used up before the next crumb, because
      // cairo_restore doesn't reset it and the next arc would be joined to it.
      cairo_fill_preserve(context);
      cairo_set_source_rgba(context, 1, 1, 1, 0.85);
      cairo_set_line_width(context, size * 0.4);
      cairo_stroke(context);
    } else cairo_fill(context);
    cairo_restore(context);
  }
}

// Draws six wedges of a dying creature that fly outwards, turn and shrink, and the crumbs between them.
Image drawPieces(const CreatureDrawing& body, const Canvas& wholeBody, const std::string& crumbs, float progress,
                 const std::vector<uint32_t>& colours) {
  constexpr int kPieces = 6;
  const int cell = cellSize(body.boxSize * body.cellScale);
  Canvas canvas(cell, cell);
  cairo_translate(canvas, cell / 2.0, cell / 2.0);
  for (int i = 0; i < kPieces; ++i) {
    const float from = (i * 60 + 12) * kRadians, to = from + 60 * kRadians, middle = (from + to) / 2;
    const float easedProgress = 1 - (1 - progress) * (1 - progress); // fast at first
    const float distance = (0.1f + 0.46f * easedProgress) * body.boxSize, size = 1 - 0.75f * progress * progress;
    const float centre = 0.25f * body.boxSize; // distance from the body's centre to the centre of a wedge
    cairo_save(canvas);
    // Read from the last transformation to the first: the centre of the wedge goes to the origin,
    // is shrunk and turned there, and then moves outwards. So each wedge turns around its own
    // centre, and neighbours turn in opposite directions.
    cairo_translate(canvas, (distance + centre) * std::cos(middle), (distance + centre) * std::sin(middle));
    cairo_rotate(canvas, (i % 2 ? 1.2f : -1.2f) * progress);
    cairo_scale(canvas, size, size);
    cairo_translate(canvas, -centre * std::cos(middle), -centre * std::sin(middle));
    cairo_move_to(canvas, 0, 0);
    // A radius of a whole cell reaches beyond the corners, so that the arc cuts nothing off.
    cairo_arc(canvas, 0, 0, cell, from, to);
    cairo_close_path(canvas);
    cairo_clip(canvas);
    cairo_set_source_surface(canvas, wholeBody.surface(), -cell / 2.0, -cell / 2.0);
    cairo_paint(canvas);
    cairo_restore(canvas);
  }
  cairo_scale(canvas, body.boxSize, body.boxSize);
  drawCrumbs(canvas, crumbs, progress, colours);
  Image image = canvas.image();
  addRims(image, body.rims);
  return image;
}

// Transforms the context so that the visible part of the drawing fills the square from (0, 0) to (1, 1).
void trimTo(cairo_t* context, const Drawing& drawing) {
  constexpr int kSize = 128;
  Canvas canvas(kSize, kSize);
  cairo_scale(canvas, kSize, kSize);
  drawing.draw(canvas);
  const Image image = canvas.image();
  int left = kSize, top = kSize, right = 0, bottom = 0;
  for (int y = 0; y < kSize; ++y)
    for (int x = 0; x < kSize; ++x)
      if (image.at(x, y)[3] > 0)
        left = std::min(left, x), top = std::min(top, y), right = std::max(right, x + 1),
        bottom = std::max(bottom, y + 1);
  // Nothing is visible, so there are no bounds to scale to, and the context stays as it is.
  if (right <= left) return;
  // The longer side decides the size, which keeps the proportions; the shorter side is centred.
  // Bounds of 64 x 32 pixels give a factor of 2.
  const double size = static_cast<double>(kSize) / std::max(right - left, bottom - top);
  cairo_translate(context, 0.5, 0.5);
  cairo_scale(context, size, size);
  cairo_translate(context, -(left + right) / 2.0 / kSize, -(top + bottom) / 2.0 / kSize);
}

// The values are spread evenly over the progress from 0 to 1, and there must be at least one. For
// {0, 1, 0} and a progress of 0.75, the position is 1.5, so the result is 0.5. At progress 1, both
// indices stop at the last value.
float interpolate(const std::vector<float>& values, float progress) {
  const float position = progress * static_cast<float>(values.size() - 1);
  const size_t before = std::min(static_cast<size_t>(position), values.size() - 1);
  const size_t after = std::min(before + 1, values.size() - 1);
  return values[before] + (values[after] - values[before]) * (position - static_cast<float>(before));
}

} // namespace

Sheet drawMotion(const CreatureDrawing& body, const std::function<Pose(int)>& pose, bool awake) {
  std::vector<Image> cells;
  for (int i = 0; i < kCells; ++i) {
    // Starts each cell from the unchanged SVG, so that feet lifted in one cell don't carry over.
    Drawing drawing(body.svg);
    if (awake) drawing.openEyes();
    const Pose cellPose = pose(i);
    drawing.liftFeet(cellPose.firstFootLift, cellPose.secondFootLift);
    cells.push_back(drawPose(drawing, body, cellPose));
    addRims(cells.back(), body.rims);
  }
  return makeSheet(cells);
}

Sheet drawDeath(const CreatureDrawing& body, const std::string& crumbs) {
  // Checks the name first, because drawCrumbs would draw an unknown kind like ordinary crumbs.
  for (const char* known : {"crumbs", "bubbles", "leaves", "confetti"})
    if (crumbs == known) {
      std::vector<Image> cells{awakeShape(body, 1), awakeShape(body, 1.3f)};
      const int cell = cellSize(body.boxSize * body.cellScale);
      // Rendered once, without rims; the six later cells cut their wedges from it. The rims follow
      // in drawPieces, after the wedges have moved apart.
      Canvas wholeBody(cell, cell);
      cairo_translate(wholeBody, (cell - body.boxSize) / 2.0, (cell - body.boxSize) / 2.0);
      cairo_scale(wholeBody, body.boxSize, body.boxSize);
      Drawing(body.svg).draw(wholeBody);
      const std::vector<uint32_t> colours = coloursOf(wholeBody.image());
      const int pieceCellCount = kCells - static_cast<int>(cells.size());
      for (int i = 0; i < pieceCellCount; ++i)
        cells.push_back(drawPieces(body, wholeBody, crumbs, static_cast<float>(i) / (pieceCellCount - 1), colours));
      return makeSheet(cells);
    }
  throw ContentError("unknown crumbs \"" + crumbs + "\"");
}

Sheet drawSequence(const Sequence& sequence) {
  std::vector<Image> cells;
  const int width = cellSize(static_cast<float>(sequence.width)),
            height = cellSize(static_cast<float>(sequence.height));
  for (int i = 0; i < sequence.cells; ++i) {
    const float progress = sequence.cells > 1 ? static_cast<float>(i) / static_cast<float>(sequence.cells - 1) : 0;
    // The integer division spreads the drawings over the cells: with two drawings and five cells,
    // the indices are 0, 0, 0, 1, 1.
    const Drawing drawing(sequence.drawings[i * sequence.drawings.size() / sequence.cells]);
    Canvas canvas(width, height);
    cairo_translate(canvas, width / 2.0, height / 2.0);
    // The drawing is scaled first and turned afterwards, so that a picture that isn't square turns
    // without being skewed.
    cairo_rotate(canvas, interpolate(sequence.turn, progress) * kRadians);
    const double size = interpolate(sequence.scale, progress) / sequence.cellScale;
    cairo_scale(canvas, sequence.width * size, sequence.height * size);
    cairo_translate(canvas, -0.5, -0.5);
    if (sequence.trim) trimTo(canvas, drawing);
    // The group applies the alpha to the finished drawing as a whole; otherwise overlapping shapes
    // would show through each other.
    cairo_push_group(canvas);
    drawing.draw(canvas);
    cairo_pop_group_to_source(canvas);
    cairo_paint_with_alpha(canvas, interpolate(sequence.alpha, progress));
    cells.push_back(canvas.image());
    addRims(cells.back(), sequence.rims);
  }
  return makeSheet(cells);
}

Sheet drawGlyphs(std::string_view letters, const std::string& fontFile, int cell, const Rim& rim,
                 const std::string& lastCell) {
  // Fills the 12 x 6 cells of makeSheet. Cells after the last letter stay empty, except the very
  // last one, so `lastCell` appears if there are fewer than 72 letters.
  constexpr int kGlyphs = 72;
  // Font size, relative to the cell. With the rim, digits then fill 80 % of its height.
  constexpr double kSize = 1.02;
  constexpr double kWideSize = 0.84; // smaller, because these characters are as wide as they are high
  FT_Library library;
  FT_Face face;
  FT_Init_FreeType(&library);
  if (FT_New_Face(library, fontFile.c_str(), 0, &face) != 0) throw ContentError(fontFile + ": not a readable font");
  cairo_font_face_t* font = cairo_ft_font_face_create_for_ft_face(face, 0);
  std::vector<Image> cells;
  std::size_t next = 0;
  for (int i = 0; i < kGlyphs; ++i) {
    Canvas canvas(cell, cell);
    if (next < letters.size()) {
      // Wide characters, such as Chinese ones, have three bytes in UTF-8.
      const bool isWide = static_cast<unsigned char>(letters[next]) >= 0xE0;
      const std::string text(letters.substr(next, isWide ? 3 : 1));
      next += text.size();
      cairo_set_font_face(canvas, font);
      cairo_set_font_size(canvas, (isWide ? kWideSize : kSize) * cell);
      // `line` decides the baseline. It has the extents of a digit, except for wide characters.
      cairo_text_extents_t size, line;
      cairo_text_extents(canvas, text.c_str(), &size);
      cairo_text_extents(canvas, isWide ? text.c_str() : "0", &line);
      double y = (cell - line.height) / 2 - line.y_bearing;
      // Moves commas up if necessary, so that their rim stays inside the cell.
      if (size.height < 0.5 * cell) y = std::min(y, 0.9 * cell - size.height - size.y_bearing);
      cairo_move_to(canvas, (cell - size.width) / 2 - size.x_bearing, y);
      cairo_set_source_rgb(canvas, 1, 1, 1);
      cairo_show_text(canvas, text.c_str());
    } else if (i == kGlyphs - 1) {
      cairo_translate(canvas, 0.14 * cell, 0.14 * cell);
      cairo_scale(canvas, 0.72 * cell, 0.72 * cell);
      Drawing(lastCell).draw(canvas);
    }
    cells.push_back(canvas.image());
    addRim(cells.back(), rim);
  }
  cairo_font_face_destroy(font);
  return makeSheet(cells);
}

} // namespace pack
