// The component of <text> elements in templates: shows a text on a node, in the UI or in the world.
#pragma once

#include "engine/draw/sprite.h"
#include "engine/text/layout.h"

namespace engine {

bool fromText(std::string_view text, Align& value); // tl t tr l c r bl b br, from top left to bottom right

struct Label : Drawable {
  vec4 color{1};
  vec4 outlineColor{0};
  float outline = 0; // width in units; the outline is outside the letters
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
  bool hasBestFit() const { return settings_.bestMax > 0; }
  float bestMin() const { return settings_.bestMin; }
  float bestMax() const { return settings_.bestMax; }
  void setBestFit(float min, float max);
  // Font size that is used if there is enough space.
  virtual float fullSize() const { return hasBestFit() ? bestMax() : size(); }
  // Limits the size that best fit may choose, so that neighbouring texts can share one size. 0: no limit.
  void setMaxSize(float size);
  float bestSize(); // size that best fit chooses without the limit of setMaxSize()
  Align align() const { return settings_.align; }
  void setAlign(Align align);
  bool wraps() const { return settings_.wrap; }
  void setWrap(bool wrap);

  // Returns the settings of the current layout. Callers can change them to measure other texts or sizes.
  TextSettings settings() const;
  const TextLayout& layout();

  // Called before the lines are broken again, because the text, its style or the node's size has changed. Derived
  // classes may convert the text here.
  virtual void beforeLayout() {}

  void copied(const Component& from) override { *this = static_cast<const Label&>(from); }
  bool attribute(std::string_view name, std::string_view value) override;
  void draw(DrawList& list) override;
  Rect bounds() const override;
  std::optional<vec2> preferredSize(float width) override;

  static inline uint32_t changes = 0; // increases when the text, style or size of any label changes

protected:
  vec2 measure(std::string_view text, TextSettings settings, float width) const; // returns the size that the text needs

private:
  void changed();

  std::string text_;
  TextSettings settings_;
  float maxSize_ = 0;
  std::shared_ptr<const TextLayout> layout_;
  vec2 layoutNodeSize_{-1}; // size of the node for which `layout_` was made
};

} // namespace engine
