// <text>: a text on a node, in windows as well as in the world.
#pragma once

#include "engine/draw/sprite.h"
#include "engine/text/layout.h"

namespace engine {

bool fromText(std::string_view text, Align& value); // tl t tr l c r bl b br

struct Label : Drawable {
  vec4 color{1};
  vec4 outlineColor{0};
  float outline = 0; // what shows outside the letters
  bool gray = false;

  const std::string& text() const { return text_; }
  void setText(std::string_view text);
  const Font* font() const { return settings_.font; }
  void setFont(const Font* font);
  void setLanguage(Language* language);
  float size() const { return settings_.size; }
  void setSize(float size);
  float spacing() const { return settings_.spacing; }
  void setSpacing(float spacing);
  bool best() const { return settings_.bestMax > 0; }
  float bestMin() const { return settings_.bestMin; }
  float bestMax() const { return settings_.bestMax; }
  void setBest(float min, float max);
  virtual float fullSize() const { return best() ? bestMax() : size(); } // where there is room enough
  // Texts beside each other share a size: none of them becomes larger than this. 0: no limit.
  void setMaxSize(float size);
  float bestSize(); // without that limit
  Align align() const { return settings_.align; }
  void setAlign(Align align);
  bool wrap() const { return settings_.wrap; }
  void setWrap(bool wrap);

  // As it is laid out now, and how the text would be with another text, size or width.
  TextSettings settings() const;
  const TextLayout& layout();

  // Font, size, width or text changed and the lines are about to be broken anew: the place to convert the text.
  virtual void beforeLayout() {}

  void copied(const Component& from) override { *this = static_cast<const Label&>(from); }
  bool attribute(std::string_view name, std::string_view value) override;
  void draw(DrawList& list) override;
  Rect bounds() const override;
  std::optional<vec2> preferredSize(float width) override;

  static inline uint32_t changes = 0; // of any label's text, look or room

protected:
  vec2 measure(std::string_view text, TextSettings settings, float width) const; // that it would like to have

private:
  void changed();

  std::string text_;
  TextSettings settings_;
  float maxSize_ = 0;
  std::shared_ptr<const TextLayout> layout_;
  vec2 laidOut_{-1}; // the box it was broken for
};

} // namespace engine
