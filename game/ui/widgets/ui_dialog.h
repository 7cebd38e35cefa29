// Questions to the player, over everything else. Whoever asks waits for the answer; when the dialog goes with its scene
// there is none, and the asking code ends silently.
#pragma once

#include "game/ui/model/popup_window.h"

#include <optional>
#include <string>

// What all of them have in common: the words, and one answer. The window holds its only source: with it goes the hope
// of one.
struct UIDialogBase : PopupWindow {
  using Text = std::optional<std::string>; // the usual word unless given

  void Bind() override;

protected:
  void Ask(std::string_view desc, const Text& title, const CompletionSource<bool>& back);
  void Answer(bool confirmed);
  void GoBack() override { Answer(false); }
  EUISound OpenSound() const override;

  Ref<UIText> m_title, m_desc;

private:
  CompletionSource<bool> m_back;
};

struct UIDialog : UIDialogBase {
  // True when he confirmed. A single one has nothing to refuse.
  static Task<bool> Show(std::string_view desc, bool isSingle = false, const Text& title = {},
                         const Text& confirmText = {}, const Text& cancelText = {});
  // For a "no" that destroys something: he says it with its button, there is no other way out.
  static Task<bool> Choose(std::string_view desc);

  void Bind() override;
  void OnAwake(std::string_view desc, bool isSingle, const Text& title, const Text& confirmText, const Text& cancelText,
               std::string_view langBranch, const CompletionSource<bool>& back);

protected:
  void GoBack() override;

private:
  Ref<UIButton> m_btnConfirm, m_btnCancel;
  bool m_mustAnswer = false;
};

// The question comes in another language than the player's.
struct UIDialogLanguage : UIDialog {
  static Task<bool> Show(std::string_view desc, std::string_view langBranch, const Text& title = {},
                         const Text& confirmText = {}, const Text& cancelText = {});
};

// Spends an item: the amount stands on the button, in red when he has less.
struct UIDialogCost : UIDialogBase {
  static Task<bool> Show(int itemId, int needCount, std::string_view desc, const Text& title = {});

  void Bind() override;
  void OnAwake(int itemId, int needCount, std::string_view desc, const Text& title, const CompletionSource<bool>& back);

private:
  Ref<UIButton> m_btnConfirm;
  bool m_enough = false;
};
