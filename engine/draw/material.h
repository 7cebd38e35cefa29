// The properties of a sprite that the shader uses: cell, colours, outline, gray, fill, opacity.
#pragma once

#include "engine/base/types.h"

#include <array>
#include <cstdint>
#include <string_view>

namespace engine {

// Properties before Width have up to four components, all others a single number. Width and Height are the columns and
// rows of the picture's sheet.
enum class Prop : uint8_t {
  Color,
  OutlineColor,
  BlendColor,
  Tiling,
  Offset,
  Width,
  Height,
  Fps,
  FpsFactor, // multiplies Fps
  FpsStart,  // number of cells by which the animation starts later in the sheet
  IsLoop,    // 1: animated; 0: shows the cell Frame
  Frame,     // index of a cell
  OutlineThickness,
  Gray,
  BlendOpacity, // 0 to 1: how much BlendColor replaces the colours of the picture
  FillRate,     // see Meter
  Alpha,
  None,         // unknown property
  Tile = Frame, // another name of Frame
};

// A member that reports changes of its object: each change or assignment sets a bit in a flags variable elsewhere. A
// copied object reports nothing until `bind` is called on its own flag.
class DirtyFlag {
public:
  DirtyFlag() = default;
  DirtyFlag(const DirtyFlag&) {}
  DirtyFlag& operator=(const DirtyFlag&) {
    mark();
    return *this;
  }
  void bind(uint32_t& flags, uint32_t bit) { flags_ = &flags, bit_ = bit; }
  void mark() {
    if (flags_) *flags_ |= bit_;
  }

private:
  uint32_t* flags_ = nullptr;
  uint32_t bit_ = 0;
};

// Finds a property by its name, such as "_Fps". Returns None for unknown names. Store the result: this is a linear
// search.
Prop findProp(std::string_view name);

class Material {
public:
  void set(Prop property, float value) { set(property, vec4(value, 0, 0, 0)); }
  void set(Prop property, int value) { set(property, static_cast<float>(value)); }
  void set(Prop property, vec2 value) { set(property, vec4(value, 0, 0)); }
  // A single number sets the first component and clears the others. Width and Height come from the picture and are
  // ignored here.
  void set(Prop property, vec4 value);

  float get(Prop property) const { return values(property).x; }
  int integer(Prop property) const; // truncated
  vec4 values(Prop property) const;

  // Returns the cell that the animation shows at `gameTime`, counted row by row from the upper left.
  int cellAt(double gameTime) const;
  // Returns the game time at which the animation changes to another cell; infinity if it stands still.
  double nextCellChange(double gameTime) const;

  // Only for the sprite that owns the material.
  void setSheet(int columns, int rows);
  uint32_t changes() const { return changes_; } // increases with each write
  DirtyFlag dirtyFlag;

private:
  static constexpr int kVectorCount = static_cast<int>(Prop::Width);
  static constexpr int kNumberCount = static_cast<int>(Prop::None) - kVectorCount;

  float& number(Prop property) { return numbers_[static_cast<int>(property) - kVectorCount]; }
  float number(Prop property) const { return numbers_[static_cast<int>(property) - kVectorCount]; }
  void keepCurrentCell();
  float phaseAt(double time) const;

  std::array<vec4, kVectorCount> vectors_{vec4(1), vec4(0), vec4(1), vec4(1, 1, 0, 0), vec4(0)};
  std::array<float, kNumberCount> numbers_{1, 1, 0, 1, 0, 0, 0, 0, 0, 0, 0, 1};
  // Position of the animation at `startTime_` (game time), in cells. Both are set when the speed changes, so that the
  // animation continues from the current cell.
  float startPhase_ = 0;
  double startTime_ = 0;
  uint32_t changes_ = 0;
};

} // namespace engine
