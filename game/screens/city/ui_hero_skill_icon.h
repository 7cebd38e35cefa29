// The icon of a hero's skill, with the stars that unlock it. A tap shows the description.
#pragma once

#include "game/ui/model/ui_object.h"

struct HeroSkillDeploy;

struct UIHeroSkillIcon : UIObject {
  static std::shared_ptr<UIHeroSkillIcon> Create(Node parent, int heroSkillId, int star, bool locked = false,
                                                 engine::Handler<int> onClick = {});
  static void ShowDetails(const HeroSkillDeploy& skill);
  void Refresh(int heroSkillId, int star, bool locked);

  void Bind() override;
  void OnAwake(int heroSkillId, int star, bool locked, const engine::Handler<int>& onClick);

private:
  int m_heroSkillId = 0;
  Ref<UIImage> m_border, m_bg, m_icon;
  Ref<UIStar> m_star;
  Ref<UIElement> m_lock;
  Ref<UIButton> m_btn;
};
