// Dialogs that ask the player and return his answer:
//
//   if (!co_await UIDialog::Show(question)) co_return;
//
// If the scene closes a dialog unanswered, the awaiting coroutine is cancelled.
#pragma once

#include "game/ui/model/popup_window.h"

#include <optional>
#include <string>

// Base class of all dialogs. Only the window keeps the completion source: destroying it unanswered cancels the awaiting
// coroutine.
struct UIDialogBase : PopupWindow {
  using Text = std::optional<std::string>; // nullopt: the default text

  void Bind() override;

protected:
  void ShowQuestion(std::string_view desc, const Text& title, const CompletionSource<bool>& result);
  void Answer(bool confirmed);
  void GoBack() override { Answer(false); }
  EUISound OpenSound() const override;

  Ref<UIText> m_title, m_desc;

private:
  CompletionSource<bool> m_result;
};

struct UIDialog : UIDialogBase {
  // Returns true if the player confirmed. `isSingle` hides the cancel button.
  static Task<bool> Show(std::string_view desc, bool isSingle = false, const Text& title = {},
                         const Text& confirmText = {}, const Text& cancelText = {});
  // Can be closed only by its two buttons. For questions where "no" destroys something.
  static Task<bool> Choose(std::string_view desc);

  void Bind() override;
  void OnAwake(std::string_view desc, bool isSingle, const Text& title, const Text& confirmText, const Text& cancelText,
               std::string_view languageId, const CompletionSource<bool>& result);

protected:
  void GoBack() override;

private:
  Ref<UIButton> m_btnConfirm, m_btnCancel;
  bool m_mustAnswer = false;
};

// A dialog in another language than the player's.
struct UIDialogLanguage : UIDialog {
  static Task<bool> Show(std::string_view desc, std::string_view languageId, const Text& title = {},
                         const Text& confirmText = {}, const Text& cancelText = {});
};

// Asks the player to spend items. The price is on the confirm button, in red if he has too few.
struct UIDialogCost : UIDialogBase {
  static Task<bool> Show(int itemId, int needCount, std::string_view desc, const Text& title = {});

  void Bind() override;
  void OnAwake(int itemId, int needCount, std::string_view desc, const Text& title,
               const CompletionSource<bool>& result);

private:
  Ref<UIButton> m_btnConfirm;
  bool m_canPay = false;
};
