#include "game/ui/widgets/ui_dialog.h"

#include "game/shell/g.h"
#include "game/shell/ui_sound.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/motion/ui_ani_helper.h"

using namespace engine;

WINDOW(UIDialog, "UI/Lobby/UIDialog")
WINDOW(UIDialogLanguage, "UI/Lobby/UIDialogLanguage")
WINDOW(UIDialogCost, "UI/Lobby/UIDialogCost")

// The dialog's buttons hold the only sources: with them goes the hope of an answer.
Task<bool> UIDialog::Show(std::string_view desc, bool isSingle, const Text& title, const Text& confirmText,
                          const Text& cancelText) {
  const Source<bool> back;
  G::UIManager->ShowWindow<UIDialog>(UILayer::tips, desc, isSingle, title, confirmText, cancelText, "", back);
  return back.task();
}
Task<bool> UIDialogLanguage::Show(std::string_view desc, std::string_view langBranch, const Text& title,
                                  const Text& confirmText, const Text& cancelText) {
  const Source<bool> back;
  G::UIManager->ShowWindow<UIDialogLanguage>(UILayer::tips, desc, false, title, confirmText, cancelText, langBranch,
                                             back);
  return back.task();
}

void UIDialog::Bind() {
  m_bg = findObject("Bg");
  m_btnClose = findButton("Bg/BtnClose");
  m_btnConfirm = findButton("Bg/Grid/BtnOk");
  m_btnCancel = findButton("Bg/Grid/BtnCancel");
  m_title = findText("Bg/Top/Text");
  m_desc = findText("Bg/Desc");
}

void UIDialog::OnAwake(std::string_view desc, bool isSingle, const Text& title, const Text& confirmText,
                       const Text& cancelText, std::string_view langBranch, const Source<bool>& back) {
  const auto answer = [this, back](bool confirmed) {
    return [this, back, confirmed] {
      close();
      back.set(confirmed);
    };
  };
  m_btnConfirm->clicks.set(answer(true));
  m_btnCancel->clicks.set(answer(false));
  m_btnClose->clicks.set(answer(false));

  m_btnCancel->SetActive(!isSingle);
  if (!langBranch.empty()) {
    m_desc->SetArabicAlign(langBranch == "ar_AE");
    m_desc->SetLanguageFont(langBranch);
  }
  m_desc->setText(desc);
  m_title->setText(title ? *title : G::R("提示"));
  m_btnConfirm->setText(confirmText ? *confirmText : G::R("确定"));
  m_btnCancel->setText(cancelText ? *cancelText : G::R("取消"));
  UISound::Play(EUISound::DialogOpen);
  UIAniHelper::DoScaleOpen(m_bg->node);
}

// ---- the one that spends

Task<bool> UIDialogCost::Show(int itemId, int needCount, std::string_view desc, const UIDialog::Text& title) {
  const Source<bool> back;
  G::UIManager->ShowWindow<UIDialogCost>(UILayer::tips, itemId, needCount, desc, title, back);
  return back.task();
}

void UIDialogCost::Bind() {
  m_bg = findObject("Bg");
  m_btnClose = findButton("Bg/BtnClose");
  m_btnConfirm = findButton("Bg/BtnOk");
  m_title = findText("Bg/Top/Text");
  m_desc = findText("Bg/Desc");
}

void UIDialogCost::OnAwake(int itemId, int needCount, std::string_view desc, const UIDialog::Text& title,
                           const Source<bool>& back) {
  const bool enough = UIHelper::SetPrice(m_btnConfirm, itemId, needCount);
  m_btnClose->clicks.set([this, back] {
    close();
    back.set(false);
  });
  m_btnConfirm->clicks.set([this, back, enough] {
    if (!enough) return;
    close();
    back.set(true);
  });
  m_desc->setText(desc);
  m_title->setText(title ? *title : G::R("提示"));
  UISound::Play(EUISound::DialogOpen);
  UIAniHelper::DoScaleOpen(m_bg->node);
}
