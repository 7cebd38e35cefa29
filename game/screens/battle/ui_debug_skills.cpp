/*
 * Lists buffs and skills as rows of text. Each Show goes through UIDebugPanel::Open, which admits
 * one panel at a time and pauses the battle; OnDispose ends the pause. Bind registers the template
 * row, which OnAwake then copies through AddRow, so Bind has to come first.
 */
#include "game/screens/battle/ui_debug_skills.h"

#include "engine/base/text.h"
#include "game/meta/data/items_tables.h"
#include "game/scenes/scene_fight.h"
#include "game/scenes/scene_loader.h"
#include "game/shell/battle_event_center.h"
#include "game/shell/battle_tables.h"
#include "game/shell/g.h"
#include "game/shell/pause_helper.h"
#include "game/shell/x_platform.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_tips.h"

#include <algorithm>
#include <tuple>

using namespace engine;

WINDOW(UIDebugRuntimeBuffs, "UI/Battle/UIDebugRuntimeSkills")
WINDOW(UIDebugRuntimeSkills, "UI/Battle/UIDebugRuntimeSkills")
WINDOW(UIDebugSkill, "UI/Battle/UIDebugSkill")

template<class T, class... Args> void UIDebugPanel::Open(const Args&... args) {
  // `inst` is shared by all panel types, so an open buff list also blocks the skill lists. Being
  // weak, it expires with the panel and needs no reset.
  if (!XPlatform::isDeveloper() || !inst.expired()) return;
  const auto panel = G::UIManager->ShowWindow<T>(UILayer::viewTop, args...);
  inst = panel;
  // Pauses only if a window was created, since OnDispose would otherwise never lift the pause.
  // Both calls must use the same key.
  if (panel) PauseHelper::Pause("DebugSkill");
}

void UIDebugPanel::BindList(std::string_view row) {
  m_row = findRect(row);
  // The template stays hidden, so AddRow has to activate each copy.
  m_row.setActive(false);
  m_list = findRect("Scroll/Viewport/Content");
  findButton("BtnClose")->clicks.set([this] { close(); });
}
void UIDebugPanel::OnDispose() { PauseHelper::UnPause("DebugSkill"); }

Node UIDebugPanel::AddRow(std::string_view text) const {
  const Node row = m_row.clone(m_list);
  row.setActive(true);
  row.findBelow<UIText>()->setText(text);
  return row;
}

namespace {

std::string nameOf(int chrId) {
  const ItemsDeploy* hero = ItemsDeploy::GetDeployByTableId(EItemCategory::Hero, chrId);
  return hero ? hero->GetName() : "";
}
template<class Deploy> std::string rowText(int chrId, int id) {
  const Deploy* row = Deploy::GetDeploy(id);
  // Hero 7 named Ann with buff 12 named Fire gives Ann_7... only the name and the id of the row
  // appear: Ann_12_Fire. Missing table rows leave their part empty, as in _12_, so the id remains
  // readable.
  return formatText("{0}_{1}_{2}", nameOf(chrId), id, row ? row->Name : "");
}

} // namespace

// ---- current buffs and skills

void UIDebugRuntimeBuffs::Show(const std::vector<RuntimeBuffs>& list) { Open<UIDebugRuntimeBuffs>(list); }
void UIDebugRuntimeBuffs::OnAwake(std::vector<RuntimeBuffs> list) {
  // Groups the entries by hero and orders them by id within each. The list is taken by value
  // because sorting reorders it.
  std::ranges::sort(list, {}, [](const RuntimeBuffs& buff) { return std::tuple(buff.ChrId, buff.BuffId); });
  for (const RuntimeBuffs& buff : list) AddRow(rowText<BuffDeploy>(buff.ChrId, buff.BuffId));
}

void UIDebugRuntimeSkills::Show(const std::vector<RuntimeSkills>& list) { Open<UIDebugRuntimeSkills>(list); }
void UIDebugRuntimeSkills::OnAwake(std::vector<RuntimeSkills> list) {
  std::ranges::sort(list, {}, [](const RuntimeSkills& skill) { return std::tuple(skill.ChrId, skill.SkillId); });
  for (const RuntimeSkills& skill : list) AddRow(rowText<SkillDeploy>(skill.ChrId, skill.SkillId));
}

// ---- all skills

void UIDebugSkill::Show() { Open<UIDebugSkill>(); }
void UIDebugSkill::OnAwake() {
  const auto fight = G::SceneManager->GetFightScene();
  // Without a battle the panel stays empty.
  if (!fight) return;
  const int chrId = fight->CurrChrId();
  for (const SkillSelectDeploy* row : SkillSelectDeploy::GetDeployList(false)) {
    const int id = row->id;
    const SkillDeploy* skill = SkillDeploy::GetDeploy(id);
    // Selectable entries without a skill row are left out, as there is no name to show.
    if (!skill) continue;
    // The handler copies both ids, so the skill goes to the hero who was current when the panel
    // opened.
    AddRow(formatText("{0} {1}", id, skill->Name)).get<UIButton>()->clicks.set([=] {
      BattleEventCenter::AddSkill(id, chrId);
      UITips::Show(formatText("Success, Id:{0}", id));
    });
  }
}
