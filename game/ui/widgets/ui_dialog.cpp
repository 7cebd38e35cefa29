/*
 * Asks the player questions in popup windows and hands the answers to coroutines. A static Show or
 * Choose makes a completion source, passes it through ShowWindow to the window's OnAwake, and
 * returns the task. ShowQuestion stores the source in the window, and a button or GoBack ends in
 * Answer, which completes the task. The hook lets shell code ask through PlayerPrompts without
 * including this widget.
 */
#include "game/ui/widgets/ui_dialog.h"

#include "game/shell/g.h"
#include "game/shell/hook.h"
#include "game/shell/player_prompts.h"
#include "game/shell/ui_sound.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"

using namespace engine;

// An empty title turns into nullopt, so that ShowQuestion puts in the default title instead of
// leaving the line blank.
HOOK(PlayerPrompts::Ask, [](std::string_view text, bool isSingle, std::string title) {
  return UIDialog::Show(text, isSingle, title.empty() ? std::nullopt : std::optional(title));
})

WINDOW(UIDialog, "UI/Lobby/UIDialog")
WINDOW(UIDialogLanguage, "UI/Lobby/UIDialogLanguage")
WINDOW(UIDialogCost, "UI/Lobby/UIDialogCost")

// ---- common parts

void UIDialogBase::Bind() {
  PopupWindow::Bind();
  m_title = findText("Bg/Top/Text");
  m_desc = findText("Bg/Desc");
}

void UIDialogBase::ShowQuestion(std::string_view desc, const Text& title, const CompletionSource<bool>& result) {
  m_result = result;
  m_desc->setText(desc);
  m_title->setText(title ? *title : G::R("提示"));
}

// Closes first and sets the result second, so code that resumes on the answer finds this dialog
// already told to close.
void UIDialogBase::Answer(bool confirmed) {
  close();
  m_result.set(confirmed);
}

EUISound UIDialogBase::OpenSound() const { return EUISound::DialogOpen; }

// ---- questions

Task<bool> UIDialog::Show(std::string_view desc, bool isSingle, const Text& title, const Text& confirmText,
                          const Text& cancelText) {
  const CompletionSource<bool> result;
  G::UIManager->ShowWindow<UIDialog>(UILayer::tips, desc, isSingle, title, confirmText, cancelText, "", result);
  return result.task();
}
Task<bool> UIDialog::Choose(std::string_view desc) {
  const CompletionSource<bool> result;
  const auto dialog =
      G::UIManager->ShowWindow<UIDialog>(UILayer::tips, desc, false, Text(), Text(), Text(), "", result);
  // With no window there is nobody to keep the source after this return, so the caller is
  // cancelled and doesn't mistake it for a "no".
  if (!dialog) return result.task();
  // Set once the window is open, because OnAwake has no parameter for it. From here GoBack is
  // ignored and the close button is hidden, which leaves the two answer buttons.
  dialog->m_mustAnswer = true;
  dialog->findButton("Bg/BtnClose")->SetActive(false);
  return result.task();
}
Task<bool> UIDialogLanguage::Show(std::string_view desc, std::string_view languageId, const Text& title,
                                  const Text& confirmText, const Text& cancelText) {
  const CompletionSource<bool> result;
  G::UIManager->ShowWindow<UIDialogLanguage>(UILayer::tips, desc, false, title, confirmText, cancelText, languageId,
                                             result);
  return result.task();
}

void UIDialog::Bind() {
  UIDialogBase::Bind();
  m_btnConfirm = findButton("Bg/Grid/BtnOk");
  m_btnCancel = findButton("Bg/Grid/BtnCancel");
  m_btnConfirm->clicks.add([this] { Answer(true); });
  m_btnCancel->clicks.add([this] { Answer(false); });
}

void UIDialog::GoBack() {
  if (!m_mustAnswer) Answer(false);
}

void UIDialog::OnAwake(std::string_view desc, bool isSingle, const Text& title, const Text& confirmText,
                       const Text& cancelText, std::string_view languageId, const CompletionSource<bool>& result) {
  // Only UIDialogLanguage passes an id. Alignment and font are chosen before ShowQuestion writes
  // the text, and they affect the description alone: default button texts still come from G::R.
  if (!languageId.empty()) {
    m_desc->SetArabicAlign(languageId == "ar_AE");
    m_desc->SetLanguageFont(languageId);
  }
  ShowQuestion(desc, title, result);
  m_btnCancel->SetActive(!isSingle);
  m_btnConfirm->setText(confirmText ? *confirmText : G::R("确定"));
  m_btnCancel->setText(cancelText ? *cancelText : G::R("取消"));
}

// ---- spending items

Task<bool> UIDialogCost::Show(int itemId, int needCount, std::string_view desc, const Text& title) {
  const CompletionSource<bool> result;
  G::UIManager->ShowWindow<UIDialogCost>(UILayer::tips, itemId, needCount, desc, title, result);
  return result.task();
}

void UIDialogCost::Bind() {
  UIDialogBase::Bind();
  m_btnConfirm = findButton("Bg/BtnOk");
  // The flag is read at the time of the click. With too few items a click does nothing and the
  // dialog stays open, so true means that the price could be paid when the dialog opened.
  m_btnConfirm->clicks.add([this] {
    if (m_canPay) Answer(true);
  });
}

void UIDialogCost::OnAwake(int itemId, int needCount, std::string_view desc, const Text& title,
                           const CompletionSource<bool>& result) {
  ShowQuestion(desc, title, result);
  // SetPrice does two jobs: it writes the price on the button, and its result decides whether the
  // button answers.
  m_canPay = UIHelper::SetPrice(m_btnConfirm, itemId, needCount);
}
