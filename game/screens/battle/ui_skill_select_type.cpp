/*
 * Shows the name of a skill's damage type on a background chosen by rarity. Bind collects the
 * backgrounds in a fixed order, and OnAwake relies on that order to switch on the one that
 * matches.
 */
#include "game/screens/battle/ui_skill_select_type.h"

#include "game/shell/g.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"

WINDOW(UISkillSelectType, "UI/Battle/UISkillSelectType")

std::shared_ptr<UISkillSelectType> UISkillSelectType::Create(Node parent, ESkillClassType type, int rarity) {
  return G::UIManager->ShowWidget<UISkillSelectType>(parent, type, rarity);
}

void UISkillSelectType::Bind() {
  m_txt = findText("Txt");
  // The order matters: the entry at position i belongs to rarity i + 1.
  for (const char* path : {"BgBullet", "BgSummon", "BgRange", "BgElement"}) m_backgrounds.push_back(findObject(path));
}

void UISkillSelectType::OnAwake(ESkillClassType type, int rarity) {
  // Rarity 1 shows the first background and rarity 4 the last. A rarity outside 1 to 4 hides them
  // all.
  for (int i = 0; i < static_cast<int>(m_backgrounds.size()); ++i)
    m_backgrounds[static_cast<std::size_t>(i)]->SetActive(i + 1 == rarity);
  switch (type) {
  case ESkillClassType::Bullet: return m_txt->setText(G::R("子弹"));
  case ESkillClassType::Range: return m_txt->setText(G::R("区域"));
  case ESkillClassType::Element: return m_txt->setText(G::R("元素"));
  case ESkillClassType::Summon: return m_txt->setText(G::R("部署物"));
  case ESkillClassType::None: return;
  }
}
