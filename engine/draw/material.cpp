/*
 * Stores the shader properties of a sprite and computes from the game time which cell of its sheet
 * is visible. Nothing advances per frame: the position follows from a start phase, a start time
 * and the speed, and writes that change the speed move this starting point first.
 */
#include "engine/draw/material.h"

#include "engine/base/maths.h"
#include "engine/scene/loop.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace engine {

Prop findProp(std::string_view name) {
  static constexpr std::pair<std::string_view, Prop> names[] = {
      {"_Color", Prop::Color},
      {"_OutlineColor", Prop::OutlineColor},
      {"_BlendColor", Prop::BlendColor},
      {"_Tiling", Prop::Tiling},
      {"_Offset", Prop::Offset},
      {"_Width", Prop::Width},
      {"_Height", Prop::Height},
      {"_Fps", Prop::Fps},
      {"_FpsFactor", Prop::FpsFactor},
      {"_FpsStart", Prop::FpsStart},
      {"_IsLoop", Prop::IsLoop},
      {"_Frame", Prop::Frame},
      {"_Tile", Prop::Tile},
      {"_OutlineThickness", Prop::OutlineThickness},
      {"_Gray", Prop::Gray},
      {"_BlendOpacity", Prop::BlendOpacity},
      {"_FillRate", Prop::FillRate},
      {"_Alpha", Prop::Alpha},
  };
  for (const auto& [known, property] : names)
    if (known == name) return property;
  return Prop::None;
}

void Material::set(Prop property, vec4 value) {
  // The sheet size is changed through `setSheet` instead. The test for None also keeps the array
  // index in range.
  if (property >= Prop::None || property == Prop::Width || property == Prop::Height) return;
  ++changes_;
  dirtyFlag.mark();
  if (property < Prop::Width) {
    vectors_[static_cast<int>(property)] = value;
    return;
  }
  float& stored = number(property);
  // Writing Frame restarts the animation, even with the value it already has.
  if (property == Prop::Frame) {
    startPhase_ = 0;
    startTime_ = Loop::time();
  } else if (stored == value.x) {
    return;
  } else if (property == Prop::Fps || property == Prop::FpsFactor || property == Prop::IsLoop) {
    // Must run before the new value is stored, because it computes the phase with the old speed.
    keepCurrentCell();
  }
  stored = value.x;
}

vec4 Material::values(Prop property) const {
  if (property >= Prop::None) return vec4(0);
  return property < Prop::Width ? vectors_[static_cast<int>(property)] : vec4(number(property), 0, 0, 0);
}

int Material::integer(Prop property) const { return toInt(get(property)); }

// Keeps the current cell when the speed of the animation changes.
void Material::keepCurrentCell() {
  const double now = Loop::time();
  // A still animation keeps its stored phase, so the time it stood still is not added when it
  // starts again.
  if (integer(Prop::IsLoop) != 0) startPhase_ = phaseAt(now);
  startTime_ = now;
}

float Material::phaseAt(double time) const {
  const double cells = number(Prop::Width) * number(Prop::Height);
  const double phase = startPhase_ + (time - startTime_) * number(Prop::Fps) * number(Prop::FpsFactor);
  // `floor` wraps negative phases too: with 8 cells, -1.5 becomes 6.5.
  return static_cast<float>(phase - std::floor(phase / cells) * cells);
}

int Material::cellAt(double gameTime) const {
  const int cells = std::max(1, toInt(number(Prop::Width) * number(Prop::Height)));
  int index = toInt(number(Prop::Frame));
  if (toInt(number(Prop::IsLoop)) != 0) {
    const auto unwrapped = static_cast<int64_t>(index) + toInt(number(Prop::FpsStart)) + toInt(phaseAt(gameTime));
    // With 8 cells, Frame 6, FpsStart 1 and phase 3.7, the sum 10 gives cell 2. Adding `cells`
    // corrects the negative remainder of a negative sum: -3 gives 5.
    index = static_cast<int>((unwrapped % cells + cells) % cells);
  }
  return std::clamp(index, 0, cells - 1);
}

double Material::nextCellChange(double gameTime) const {
  const double speed = static_cast<double>(number(Prop::Fps)) * number(Prop::FpsFactor);
  if (toInt(number(Prop::IsLoop)) == 0 || speed == 0) return INFINITY;
  const double phase = std::floor(startPhase_ + (gameTime - startTime_) * speed);
  // With speed 4 from phase 0 at time 10, the phase at 10.6 is 2.4, so cell 3 comes at 10.75.
  // Backwards, the next limit is the lower whole number.
  return startTime_ + ((speed > 0 ? phase + 1 : phase) - startPhase_) / speed;
}

void Material::setSheet(int columns, int rows) {
  ++changes_;
  dirtyFlag.mark();
  // At least 1, so that `phaseAt` never divides by zero cells.
  number(Prop::Width) = static_cast<float>(std::max(1, columns));
  number(Prop::Height) = static_cast<float>(std::max(1, rows));
}

} // namespace engine
