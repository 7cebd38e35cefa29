// <text> in the player's language: its font, the order and the shapes of Arabic, sizes that fit. A text that stands in
// a template is an id, too.
#pragma once

#include "engine/text/label.h"
#include "game/ui/model/ui_element.h"

#include <string>
#include <string_view>

struct UIText : UIPart<engine::Label> {
  bool banArabicAlign = false; // stays on its side when the text runs from right to left
  bool useArabic = false;      // runs from right to left in every language
  bool banTrans = false;       // keeps the template's text and font
  FIELDS(UIText, banArabicAlign, useArabic, banTrans)

  // A backslash with an "n" is a line break. `text()` gives the text as it is drawn.
  void setText(std::string_view text);
  void SetLanguageFont(std::string_view branch); // for texts in a language other than the player's
  void SetArabicAlign(bool arabic);
  void SetGray(bool on) { gray = on; }

  void attached() override;
  float fullSize() const override { return templateMaxSize_ > 0 ? templateMaxSize_ : Label::fullSize(); }
  void copied(const Component& from) override;
  void attributesSet() override;
  void beforeLayout() override;
  std::optional<engine::vec2> preferredSize(float width) override;

private:
  void useFont(std::string_view branch);
  void showSource();
  void adoptLabelText();
  bool isRightToLeft() const;
  std::string reorderedLines(engine::TextSettings room) const;

  std::string sourceText_; // as it was set
  std::string labelText_;  // what the label holds, unless somebody has set it there
  bool wraps_ = true;
  float templateMaxSize_ = 0; // the largest size that its first text could take; 0 before it
};
