// A talent: a window of the night school, or a subject on its blackboard.
#pragma once

#include "game/meta/data/enums.h"
#include "game/ui/model/ui_object.h"

struct TalentDeploy;

struct UITalentIcon : UIObject {
  // On the blackboard it shows what one more level brings.
  static std::shared_ptr<UITalentIcon> Create(Node parent, ETalentId id, bool fromChoose = false);

  ETalentId TalentId{};

  void Refresh();                                // with the player's level
  void RefreshFake(const TalentDeploy& passing); // one of those that fly past
  void RefreshFakeToResult();                    // where it has stopped
  void AddBtnListener(engine::Handler<> onClick);

  void Bind() override;
  void OnAwake(ETalentId id, bool fromChoose);

private:
  void ShowLook(const TalentDeploy& talent);
  void OnTalentChange() { Refresh(); }

  Ref<UIButton> m_btn;
  Ref<UIElement> m_yellow, m_normal, m_lockRoot;
  Ref<UIImage> m_icon;
  Ref<UIText> m_txtName, m_txtLv, m_txtValue, m_txtLock;
};
