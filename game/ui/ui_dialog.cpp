#include "game/ui/ui_dialog.h"

#include "game/shell/g.h"
#include "game/ui/ui_ani_helper.h"
#include "game/ui/ui_manager.h"
#include "game/ui/ui_sound.h"
#include "game/ui/ui_text.h"

using namespace engine;

WINDOW(UIDialog, "UI/Lobby/UIDialog")
WINDOW(UIDialogLanguage, "UI/Lobby/UIDialogLanguage")

Task<bool> UIDialog::Show(UIDialogArgs args) {
  const Source<bool> back;
  if (!G::UIManager->ShowWindow<UIDialog>(UILayer::tips, args, back)) back.drop();
  co_return co_await back;
}
Task<bool> UIDialogLanguage::Show(UIDialogArgs args) {
  const Source<bool> back;
  if (!G::UIManager->ShowWindow<UIDialogLanguage>(UILayer::tips, args, back)) back.drop();
  co_return co_await back;
}

void UIDialog::Bind() {
  m_bg = findObject("Bg");
  m_btnClose = findButton("Bg/BtnClose");
  m_btnConfirm = findButton("Bg/Grid/BtnOk");
  m_btnCancel = findButton("Bg/Grid/BtnCancel");
  m_title = findText("Bg/Top/Text");
  m_desc = findText("Bg/Desc");
}

void UIDialog::OnAwake(const UIDialogArgs& args, const Source<bool>& back) {
  const auto answer = [this, back](bool confirmed) {
    return [this, back, confirmed] {
      close();
      back.set(confirmed);
    };
  };
  m_btnConfirm->clicks.set(answer(true));
  m_btnCancel->clicks.set(answer(false));
  m_btnClose->clicks.set(answer(false));

  m_btnCancel->SetActive(!args.isSingle);
  if (!args.langBranch.empty()) {
    m_desc->SetArabicAlign(args.langBranch == "ar_AE");
    m_desc->SetLanguageFont(args.langBranch);
  }
  m_desc->setText(args.desc);
  m_title->setText(args.title ? *args.title : G::R("提示"));
  m_btnConfirm->setText(args.confirmText ? *args.confirmText : G::R("确定"));
  m_btnCancel->setText(args.cancelText ? *args.cancelText : G::R("取消"));
  UISound::Play(EUISound::DialogOpen);
  UIAniHelper::DoScaleOpen(m_bg->node);
}
