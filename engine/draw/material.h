// The properties that every sprite carries and the drawing program reads: cell, colours, outline, gray, fill, opacity.
#pragma once

#include "engine/base/types.h"

#include <array>
#include <cstdint>
#include <string_view>

namespace engine {

// First those of up to four numbers, then single ones.
enum class Prop : uint8_t {
  Color,
  OutlineColor,
  BlendColor,
  Tiling,
  Offset,
  Width,
  Height,
  Fps,
  FpsFactor,
  FpsStart,
  IsLoop,
  Frame,
  OutlineThickness,
  Gray,
  BlendOpacity,
  FillRate,
  Alpha,
  None,
  Tile = Frame,
};

// Where somebody waits for changes: a bit is set there. A copied look has nobody waiting, a written one tells.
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

// "_Fps" and the like; None for an unknown name. Ask once and keep the answer.
Prop prop(std::string_view name);

class Material {
public:
  void set(Prop property, float value) { set(property, vec4(value, 0, 0, 0)); }
  void set(Prop property, int value) { set(property, static_cast<float>(value)); }
  void set(Prop property, vec2 value) { set(property, vec4(value, 0, 0)); }
  // A single number takes the first part. Width and Height belong to the picture and stay.
  void set(Prop property, vec4 value);

  float get(Prop property) const { return all(property).x; }
  int integer(Prop property) const; // truncated
  vec4 all(Prop property) const;

  // The cell shown at a point of game time, counted from the upper left one, and until when it is.
  int cell(double gameTime) const;
  double cellUntil(double gameTime) const;

  // For the owner of the record.
  void setSheet(int columns, int rows);
  uint32_t changes() const { return changes_; } // grows whenever a value is written
  DirtyFlag dirtyFlag;

private:
  static constexpr int kWide = static_cast<int>(Prop::Width);
  static constexpr int kSingle = static_cast<int>(Prop::None) - kWide;

  float& single(Prop property) { return single_[static_cast<int>(property) - kWide]; }
  float single(Prop property) const { return single_[static_cast<int>(property) - kWide]; }
  void keepPhase();
  float reached(double time) const;

  std::array<vec4, kWide> wide_{vec4(1), vec4(0), vec4(1), vec4(1, 1, 0, 0), vec4(0)};
  std::array<float, kSingle> single_{1, 1, 0, 1, 0, 0, 0, 0, 0, 0, 0, 1};
  float startPhase_ = 0; // cells run through until `since_`, the game time of the last change of speed
  double startTime_ = 0;
  uint32_t changes_ = 0;
};

} // namespace engine
