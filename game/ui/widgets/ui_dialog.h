// Questions to the player, over everything else. Whoever asks waits for the answer; when the dialog goes with its scene
// there is none, and the asking code ends silently.
#pragma once

#include "game/ui/model/ui_object.h"

#include <optional>
#include <string>

struct UIDialog : UIObject {
  using Text = std::optional<std::string>; // the usual word unless given

  // True when he confirmed. A single one has nothing to refuse.
  static Task<bool> Show(std::string_view desc, bool isSingle = false, const Text& title = {},
                         const Text& confirmText = {}, const Text& cancelText = {});

  void Bind() override;
  void OnAwake(std::string_view desc, bool isSingle, const Text& title, const Text& confirmText, const Text& cancelText,
               std::string_view langBranch, const Source<bool>& back);

private:
  Ref<UIElement> m_bg;
  Ref<UIButton> m_btnClose, m_btnConfirm, m_btnCancel;
  Ref<UIText> m_title, m_desc;
};

// The question comes in another language than the player's.
struct UIDialogLanguage : UIDialog {
  static Task<bool> Show(std::string_view desc, std::string_view langBranch, const Text& title = {},
                         const Text& confirmText = {}, const Text& cancelText = {});
};

// Spends an item: the amount stands on the button, in red when he has less.
struct UIDialogCost : UIObject {
  static Task<bool> Show(int itemId, int needCount, std::string_view desc, const UIDialog::Text& title = {});

  void Bind() override;
  void OnAwake(int itemId, int needCount, std::string_view desc, const UIDialog::Text& title, const Source<bool>& back);

private:
  Ref<UIElement> m_bg;
  Ref<UIButton> m_btnClose, m_btnConfirm;
  Ref<UIText> m_title, m_desc;
};
