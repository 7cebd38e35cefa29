/*
 * Fills a small window on the tips layer with the name and skill tree of a class, both looked up
 * in the tables by class id.
 */
#include "game/screens/battle/ui_floating_skill_tree.h"

#include "game/screens/battle/ui_skill_tree.h"
#include "game/shell/battle_tables.h"
#include "game/shell/g.h"
#include "game/shell/hook.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_screens.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_floating_tips.h"

WINDOW(UIFloatingSkillTree, "UI/Battle/UIFloatingSkillTree")
HOOK(UIScreens::SkillTree, UIFloatingSkillTree::Show)

std::shared_ptr<UIFloatingSkillTree> UIFloatingSkillTree::Show(int classId) {
  if (const auto last = Inst.lock()) last->close();
  const auto opened = G::UIManager->ShowWindow<UIFloatingSkillTree>(UILayer::tips, classId);
  Inst = opened;
  return opened;
}

void UIFloatingSkillTree::Bind() {
  m_name = findText("Name");
  m_tree = bindWidget<UISkillTree>("SkillTree");
  findButton("BtnClose")->clicks.add([this] { close(); });
}

void UIFloatingSkillTree::OnAwake(int classId) {
  if (const SkillClassDeploy* skillClass = SkillClassDeploy::GetDeploy(classId))
    m_name->setText(G::R(skillClass->class_name));
  // The tree is refreshed with the first skill of the class's list. The check for an empty list
  // guards skills[0], so a class without skills leaves the tree as it was.
  if (const auto skills = SkillSelectDeploy::GetSkillClassList(classId); !skills.empty())
    m_tree->Refresh({}, 0, *skills[0], ESkillTreeStyle::Lobby);
  UIFloatingTips::OpenAtFinger(root->node);
}
