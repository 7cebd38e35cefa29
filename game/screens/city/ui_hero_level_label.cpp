/*
 * Builds one row of the perk list in a single pass: the level, the skill's description and a tag
 * for its state. The caller decides both flags, as the row knows nothing of the hero.
 */
#include "game/screens/city/ui_hero_level_label.h"

#include "engine/base/text.h"
#include "game/meta/data/hero_tables.h"
#include "game/shell/g.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"

using namespace engine;

WINDOW(UIHeroLevelLabel, "UI/Comps/UIHeroLevelLabel")

namespace {
constexpr vec4 kActive{0, 1, 0, 1}, kNext{1, 235 / 255.0f, 4 / 255.0f, 1};
}

std::shared_ptr<UIHeroLevelLabel> UIHeroLevelLabel::Create(Node parent, int heroSkillId, int level, bool locked,
                                                           bool isNext) {
  return G::UIManager->ShowWidget<UIHeroLevelLabel>(parent, heroSkillId, level, locked, isNext);
}

void UIHeroLevelLabel::OnAwake(int heroSkillId, int level, bool locked, bool isNext) {
  findText("Name")->setText(formatText(G::R("{0}级"), level));
  const HeroSkillDeploy* skill = HeroSkillDeploy::GetDeploy(heroSkillId);
  findText("Desc")->setText(skill ? skill->GetDesc() : "");
  // A reached level gets the green tag and the next one the yellow tag. Locked levels further on
  // hide it, so the text set below stays unseen.
  findObject("Next")->SetActive(!locked || isNext);
  const Ref<UIText> next = findText("Next/NextTxt");
  next->setText(locked ? G::R("下一个") : G::R("已激活"));
  next->color = locked ? kNext : kActive;
}
