// Icon of a talent, for the talent panel and for the choice between random talents.
#pragma once

#include "game/meta/data/enums.h"
#include "game/ui/model/ui_object.h"

struct TalentDeploy;

struct UITalentIcon : UIObject {
  // `fromChoose`: the icon is one of the talents offered to the player. It shows the bonus of one level instead of the
  // level that the player has reached.
  static std::shared_ptr<UITalentIcon> Create(Node parent, ETalentId id, bool fromChoose = false);

  ETalentId TalentId{};

  void Refresh();                                // shows the level that the player has reached in this talent
  void RefreshFake(const TalentDeploy& passing); // shows another talent while the icon spins
  void RefreshFakeToResult();                    // shows the icon's own talent when the spin ends
  void AddBtnListener(engine::Handler<> onClick);

  void Bind() override;
  void OnAwake(ETalentId id, bool fromChoose);

private:
  void ShowNameAndIcon(const TalentDeploy& talent);
  void OnTalentChange() { Refresh(); }

  Ref<UIButton> m_btn;
  Ref<UIElement> m_yellow, m_normal, m_lockRoot; // backgrounds of rare and of common talents; overlay while locked
  Ref<UIImage> m_icon;
  Ref<UIText> m_txtName, m_txtLv, m_txtValue, m_txtLock; // m_txtValue: the bonus
};
