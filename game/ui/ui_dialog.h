// Questions to the player, over everything else. Whoever asks waits for the answer; when the dialog goes with its scene
// there is none, and the asking code ends silently.
#pragma once

#include "game/ui/ui_object.h"

#include <optional>
#include <string>

struct UIDialogArgs {
  std::string desc;
  bool isSingle = false;                                     // nothing to refuse
  std::optional<std::string> title, confirmText, cancelText; // the usual words unless given
  std::string langBranch;                                    // the text is in that language
};

struct UIDialog : UIObject {
  // True when he confirmed.
  static Task<bool> Show(UIDialogArgs args);
  static Task<bool> Show(std::string desc, bool isSingle = false) {
    return Show(UIDialogArgs{.desc = std::move(desc), .isSingle = isSingle});
  }

  void Bind() override;
  void OnAwake(const UIDialogArgs& args, const Source<bool>& back);

private:
  Ref<UIElement> m_bg;
  Ref<UIButton> m_btnClose, m_btnConfirm, m_btnCancel;
  Ref<UIText> m_title, m_desc;
};

// The one for another language than the player's.
struct UIDialogLanguage : UIDialog {
  static Task<bool> Show(UIDialogArgs args);
};

// Spends an item: the amount stands on the button, in red when he has less.
struct UIDialogCost : UIObject {
  static Task<bool> Show(int itemId, int needCount, std::string desc, std::optional<std::string> title = {});

  void Bind() override;
  void OnAwake(int itemId, int needCount, std::string_view desc, const std::optional<std::string>& title,
               const Source<bool>& back);

private:
  Ref<UIElement> m_bg;
  Ref<UIButton> m_btnClose, m_btnConfirm;
  Ref<UIText> m_title, m_desc;
  Ref<UIImage> m_btnIcon;
};
