// Examples of windows for talents and chips.
#include "game/meta/data/module.h"
#include "game/meta/progression/chip_system.h"
#include "game/meta/progression/talent_system.h"
#include "game/screens/city/ui_attr_panel_chip.h"
#include "game/screens/city/ui_chip_equip.h"
#include "game/screens/city/ui_chip_library.h"
#include "game/screens/city/ui_main_city.h"
#include "game/screens/city/ui_talent_choose.h"
#include "tools/pictures/examples/examples.h"
#include "tools/pictures/examples/player.h"

namespace {

// Adds the chips after createPlayer, which replaces the player's data and would discard them.
void openPage() {
  pictures::createPlayer();
  ChipSystem::GmAddChipAll();
  UIMainCity::Show()->SwitchToTab(EModule::PowerUp);
}
// Equips three chips and opens the tab that shows them.
void openChips() {
  openPage();
  int slot = 1;
  // The slot advances only when equipping returns 1, so a refused chip leaves its slot to the next
  // one. After the third success `slot` is 4 and the loop ends; with fewer usable chips, the
  // remaining slots stay as they are.
  for (const auto& chip : ChipSystem::GetChipList())
    if (ChipSystem::RpcEquipChip(ChipSystem::GetCurSuitId(), chip->eid, slot) == 1 && ++slot > 3) break;
  // Runs the button's click handlers directly, without a touch. The page from openPage must be
  // open for the search to find it.
  engine::ui.findDeep("UIPowerUp").find("Tabs/Tab2").findBelow<UIButton>(true)->clicks.run({});
}

} // namespace

EXAMPLE("UIPowerUp", openPage)
EXAMPLE("UIPowerUp chips", openChips)
EXAMPLE("UITalentChoose", [] {
  pictures::createPlayer();
  // Draws talents only if no earlier draw is stored.
  if (TalentSystem::GetTalentLastRandom().empty()) TalentSystem::RpcRandomTalents(false, 3);
  UITalentChoose::Show();
})
EXAMPLE("UIAttrPanelChip", [] {
  openChips();
  UIAttrPanelChip::Show(ChipSystem::GetCurSuitId());
})
EXAMPLE("UIChipEquip", [] {
  openPage();
  // Without chips, no window opens, because chips[0] would not exist.
  if (const auto chips = ChipSystem::GetChipList(); !chips.empty()) UIChipEquip::Show(chips[0]->eid);
})
EXAMPLE("UIChipLibrary", [] {
  openPage();
  UIChipLibrary::Show();
})
