#include "engine/draw/material.h"

#include "engine/base/maths.h"
#include "engine/scene/loop.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace engine {

Prop prop(std::string_view name) {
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
  if (property >= Prop::None || property == Prop::Width || property == Prop::Height) return;
  ++changes_;
  dirtyFlag.mark();
  if (property < Prop::Width) {
    wide_[static_cast<int>(property)] = value;
    return;
  }
  float& own = single(property);
  if (property == Prop::Frame) {
    startPhase_ = 0;
    startTime_ = Loop::time();
  } else if (own == value.x) {
    return;
  } else if (property == Prop::Fps || property == Prop::FpsFactor || property == Prop::IsLoop) {
    keepPhase();
  }
  own = value.x;
}

vec4 Material::all(Prop property) const {
  if (property >= Prop::None) return vec4(0);
  return property < Prop::Width ? wide_[static_cast<int>(property)] : vec4(single(property), 0, 0, 0);
}

int Material::integer(Prop property) const { return toInt(get(property)); }

// Keeps the current cell when the speed of the animation changes.
void Material::keepPhase() {
  const double now = Loop::time();
  if (integer(Prop::IsLoop) != 0) startPhase_ = reached(now);
  startTime_ = now;
}

float Material::reached(double time) const {
  const double cells = single(Prop::Width) * single(Prop::Height);
  const double run = startPhase_ + (time - startTime_) * single(Prop::Fps) * single(Prop::FpsFactor);
  return static_cast<float>(run - std::floor(run / cells) * cells);
}

int Material::cell(double gameTime) const {
  const int cells = std::max(1, toInt(single(Prop::Width) * single(Prop::Height)));
  int shown = toInt(single(Prop::Frame));
  if (toInt(single(Prop::IsLoop)) != 0) {
    const auto running = static_cast<int64_t>(shown) + toInt(single(Prop::FpsStart)) + toInt(reached(gameTime));
    shown = static_cast<int>((running % cells + cells) % cells);
  }
  return std::clamp(shown, 0, cells - 1);
}

double Material::cellUntil(double gameTime) const {
  const double speed = static_cast<double>(single(Prop::Fps)) * single(Prop::FpsFactor);
  if (toInt(single(Prop::IsLoop)) == 0 || speed == 0) return INFINITY;
  const double run = std::floor(startPhase_ + (gameTime - startTime_) * speed);
  return startTime_ + ((speed > 0 ? run + 1 : run) - startPhase_) / speed;
}

void Material::setSheet(int columns, int rows) {
  ++changes_;
  dirtyFlag.mark();
  single(Prop::Width) = static_cast<float>(std::max(1, columns));
  single(Prop::Height) = static_cast<float>(std::max(1, rows));
}

} // namespace engine
