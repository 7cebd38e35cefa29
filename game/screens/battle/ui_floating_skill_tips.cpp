/*
 * Fills a small window on the tips layer with a skill's name, coloured by rarity, and its
 * description, using the text elements that Bind must have found before OnAwake runs.
 */
#include "game/screens/battle/ui_floating_skill_tips.h"

#include "game/shell/battle_tables.h"
#include "game/shell/g.h"
#include "game/ui/formats/ui_color_helper.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_floating_tips.h"

WINDOW(UIFloatingSkillTips, "UI/Battle/UIFloatingSkillTips")

std::shared_ptr<UIFloatingSkillTips> UIFloatingSkillTips::Show(int skillId) {
  if (const auto last = Inst.lock()) last->close();
  const auto opened = G::UIManager->ShowWindow<UIFloatingSkillTips>(UILayer::tips, skillId);
  Inst = opened;
  return opened;
}

void UIFloatingSkillTips::Bind() {
  m_name = findText("Name");
  m_desc = findText("Desc");
  findButton("BtnClose")->clicks.add([this] { close(); });
}

void UIFloatingSkillTips::OnAwake(int skillId) {
  // An id without a table row leaves both texts untouched, but the bubble is still placed at the
  // finger.
  if (const SkillSelectDeploy* skill = SkillSelectDeploy::GetDeploy(skillId)) {
    m_name->setText(UIColorHelper::AddColorLabel(G::R(skill->name), UIColorHelper::GetRarityColorFight(skill->Rarity)));
    m_desc->setText(skill->GetDesc());
  }
  UIFloatingTips::OpenAtFinger(root->node);
}
