/*
 * Opens the question windows and carries the player's answer back to the coroutine that asked.
 * Show creates a Source, hands it to the window together with the texts and awaits it; OnAwake
 * gives the buttons handlers that close the window and set the answer. Bind has to run before
 * OnAwake, which uses the elements Bind looks up.
 */
#include "game/ui/ui_dialog.h"

#include "game/meta/data/items_tables.h"
#include "game/meta/progression/items_system.h"
#include "game/shell/g.h"
#include "game/ui/ui_ani_helper.h"
#include "game/ui/ui_color_helper.h"
#include "game/ui/ui_helper.h"
#include "game/ui/ui_image.h"
#include "game/ui/ui_manager.h"
#include "game/ui/ui_sound.h"
#include "game/ui/ui_text.h"

using namespace engine;

WINDOW(UIDialog, "UI/Lobby/UIDialog")
WINDOW(UIDialogLanguage, "UI/Lobby/UIDialogLanguage")
WINDOW(UIDialogCost, "UI/Lobby/UIDialogCost")

Task<bool> UIDialog::Show(UIDialogArgs args) {
  const Source<bool> back;
  // Without a window no button could ever set the answer, so the source is dropped instead of
  // leaving the asker waiting.
  if (!G::UIManager->ShowWindow<UIDialog>(UILayer::tips, args, back)) back.drop();
  co_return co_await back;
}
// Differs from UIDialog::Show only in the window type, which selects another template. Bind is
// inherited, so that template needs the same element paths.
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
  // Makes the click handler for one answer. `back` is captured by value because the handler
  // outlives this call.
  const auto answer = [this, back](bool confirmed) {
    return [this, back, confirmed] {
      close();
      back.set(confirmed);
    };
  };
  m_btnConfirm->clicks.set(answer(true));
  m_btnCancel->clicks.set(answer(false));
  m_btnClose->clicks.set(answer(false));

  // Only the cancel button goes. BtnClose still answers false, so a dialog with a single choice
  // can return false too.
  m_btnCancel->SetActive(!args.isSingle);
  // Alignment and font change for the description alone; the title and buttons keep theirs.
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

// ---- the one that spends

Task<bool> UIDialogCost::Show(int itemId, int needCount, std::string desc, std::optional<std::string> title) {
  const Source<bool> back;
  if (!G::UIManager->ShowWindow<UIDialogCost>(UILayer::tips, itemId, needCount, desc, title, back)) back.drop();
  co_return co_await back;
}

void UIDialogCost::Bind() {
  m_bg = findObject("Bg");
  m_btnClose = findButton("Bg/BtnClose");
  m_btnConfirm = findButton("Bg/BtnOk");
  m_title = findText("Bg/Top/Text");
  m_desc = findText("Bg/Desc");
  m_btnIcon = findImage("Bg/BtnOk/Icon");
}

void UIDialogCost::OnAwake(int itemId, int needCount, std::string_view desc, const std::optional<std::string>& title,
                           const Source<bool>& back) {
  // Read once, when the dialog opens; owning exactly `needCount` is enough. Nothing is taken from
  // the player here: after a true answer the spending is up to the caller.
  const bool enough = ItemsSystem::GetItemCount(itemId) >= needCount;
  m_btnClose->clicks.set([this, back] {
    close();
    back.set(false);
  });
  m_btnConfirm->clicks.set([this, back, enough] {
    // With too few items the button does nothing and the dialog stays open, so the only answer
    // left is the false of BtnClose.
    if (!enough) return;
    close();
    back.set(true);
  });
  m_desc->setText(desc);
  m_title->setText(title ? *title : G::R("提示"));
  m_btnConfirm->setText(UIHelper::doTransNumTo_K_M(needCount));
  m_btnConfirm->setTextColor(enough ? vec4(1) : vec4(1, 0, 0, 1));
  UIHelper::SetItemIcon(m_btnIcon, ItemsDeploy::GetDeploy(itemId));
  UISound::Play(EUISound::DialogOpen);
  UIAniHelper::DoScaleOpen(m_bg->node);
}
