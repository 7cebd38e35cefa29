/*
 * Collects the skill classes that have skills, sorts them and fills the grid with one label per
 * class. The work is done once in OnAwake, so the order reflects the items owned at that moment.
 */
#include "game/screens/activities/ui_skill_library.h"

#include "game/meta/data/items_tables.h"
#include "game/meta/progression/items_system.h"
#include "game/screens/battle/ui_skill_tree_label.h"
#include "game/screens/city/city_modules.h"
#include "game/shell/battle_tables.h"
#include "game/shell/ui_sound.h"

#include <algorithm>
#include <tuple>

WINDOW(UISkillLibrary, "UI/Lobby/UISkillLibrary")
CITY_WINDOW(SkillLibrary, UISkillLibrary::Show)

namespace {

// Returns the sort key of a skill class. Unlocked classes come first.
auto sortKeyOf(int skillClass) {
  const ItemsDeploy* item = ItemsDeploy::GetDeployByTableId(EItemCategory::SkillClass, skillClass);
  // Tuples compare from left to right and false sorts before true, so an owned class with sort 9
  // precedes a locked one with sort 1. A class without an item counts as locked.
  return std::tuple(!item || !ItemsSystem::hasEnoughItem(item->id, 1), item ? item->sort : 0, skillClass);
}

} // namespace

void UISkillLibrary::Show() { G::UIManager->ShowWindow<UISkillLibrary>(UILayer::view); }

void UISkillLibrary::Bind() {
  findButton("Bottom/BtnBack")->clicks.add([this] { close(); });
}

void UISkillLibrary::OnAwake() {
  UISound::Play(EUISound::OpenView);
  std::vector<int> classes;
  // Skipping classes without skills also makes the call to front() below valid.
  for (const SkillClassDeploy& row : SkillClassDeploy::GetTable())
    if (!SkillSelectDeploy::GetSkillClassList(row.id).empty()) classes.push_back(row.id);
  std::ranges::sort(classes, {}, sortKeyOf);
  const Ref<UIElement> grid = findObject("Scroll View/Viewport/Grid");
  m_list.Fill(grid, classes,
              [grid](int id) {
                const int anySkillId = SkillSelectDeploy::GetSkillClassList(id).front()->id;
                return UISkillTreeLabel::Create(grid->node, {}, id, anySkillId, true);
              },
              {.waitTime = 50});
}
