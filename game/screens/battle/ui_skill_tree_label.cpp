/*
 * Shows the name and the tree of a skill class, and in the library puts a cover with an unlock
 * hint over a class the player does not own. OnAwake fills the name and tree first and decides
 * about the cover last, so a covered class still has its tree drawn underneath.
 */
#include "game/screens/battle/ui_skill_tree_label.h"

#include "game/meta/data/items_tables.h"
#include "game/meta/progression/items_system.h"
#include "game/screens/battle/ui_skill_tree.h"
#include "game/shell/battle_tables.h"
#include "game/shell/g.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"

WINDOW(UISkillTreeLabel, "UI/Battle/UISkillTreeLabel")

std::shared_ptr<UISkillTreeLabel> UISkillTreeLabel::Create(Node parent, const std::vector<int>& learnedSkills,
                                                           int skillClassId, int skillIdOfClass, bool fromLibrary) {
  return G::UIManager->ShowWidget<UISkillTreeLabel>(parent, learnedSkills, skillClassId, skillIdOfClass, fromLibrary);
}

void UISkillTreeLabel::Bind() {
  m_name = findText("name");
  m_cover = findObject("Cover");
  m_unlockTxt = findText("Cover/unlockTxt");
  m_tree = bindWidget<UISkillTree>("SkillTree");
}

void UISkillTreeLabel::OnAwake(const std::vector<int>& learnedSkills, int skillClassId, int skillIdOfClass,
                               bool fromLibrary) {
  // The class and the skill are looked up separately, so if one id is unknown the other part is
  // still filled.
  if (const SkillClassDeploy* skillClass = SkillClassDeploy::GetDeploy(skillClassId))
    m_name->setText(G::R(skillClass->class_name));
  // The 0 means that no skill is offered, so no icon is highlighted.
  if (const SkillSelectDeploy* skill = SkillSelectDeploy::GetDeploy(skillIdOfClass))
    m_tree->Refresh(learnedSkills, 0, *skill, fromLibrary ? ESkillTreeStyle::Library : ESkillTreeStyle::Pause);
  // Hidden by default, so outside the library the cover never appears, whatever the player owns.
  m_cover->SetActive(false);
  if (fromLibrary) CoverUnlessOwned(skillClassId);
}

void UISkillTreeLabel::CoverUnlessOwned(int skillClassId) {
  // Ownership of a class is recorded as an item, and having one of it is enough. A class without
  // such an item counts as locked and gets the general text, as does an item whose unlock
  // condition is not known.
  const ItemsDeploy* item = ItemsDeploy::GetDeployByTableId(EItemCategory::SkillClass, skillClassId);
  if (item && ItemsSystem::hasEnoughItem(item->id, 1)) return;
  const UIHelper::Unlock unlock = item ? UIHelper::GetItemUnlockDesc(item->id) : UIHelper::Unlock{};
  m_cover->SetActive(true);
  m_unlockTxt->setText(unlock.known ? unlock.text : G::R("未解锁"));
}
