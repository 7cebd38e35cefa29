// <text> in the player's language, with its font, fitting sizes, and the order and letter forms of Arabic. Texts in
// templates are text ids.
#pragma once

#include "engine/text/label.h"
#include "game/ui/model/ui_element.h"

#include <string>
#include <string_view>

struct UIText : UIPart<engine::Label> {
  bool banArabicAlign = false; // keeps its alignment in Arabic
  bool useArabic = false;      // allows right-to-left text even if the player's language isn't Arabic
  bool banTrans = false;       // keeps the template's text and font in every language
  FIELDS(UIText, banArabicAlign, useArabic, banTrans)

  // Turns "\n" written as backslash and "n" into line breaks. `text()` returns the text as it is drawn, which differs
  // for Arabic.
  void setText(std::string_view text);
  void SetLanguageFont(std::string_view languageId); // for texts in another language than the player's
  void SetArabicAlign(bool arabic);
  void SetGray(bool on) { gray = on; }

  void attached() override;
  float fullSize() const override { return templateMaxSize_ > 0 ? templateMaxSize_ : Label::fullSize(); }
  void copied(const Component& from) override;
  void attributesSet() override;
  void beforeLayout() override;
  std::optional<engine::vec2> preferredSize(float width) override;

private:
  void useFont(std::string_view languageId);
  void showSource();
  void adoptLabelText();
  bool isRightToLeft() const;
  std::string reorderedLines(engine::TextSettings layoutSettings) const;

  std::string sourceText_; // the text in reading order, as passed to setText
  std::string labelText_;  // what this class last wrote to the label; differs from text() if other code has set it
  bool wraps_ = true;
  // The template's maximum font size. beforeLayout() saves it before it lowers the maximum to the size that fits the
  // first text; 0 until then.
  float templateMaxSize_ = 0;
};
