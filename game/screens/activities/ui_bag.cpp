/*
 * Fills the bag window when it opens: copies the owned items out of BagSystem, sorts them and lets
 * the list filler turn each one into a reward icon.
 */
#include "game/screens/activities/ui_bag.h"

#include "game/meta/data/items_tables.h"
#include "game/meta/progression/bag_system.h"
#include "game/screens/city/city_modules.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_reward_icon.h"

#include <algorithm>
#include <tuple>

WINDOW(UIBag, "UI/Lobby/UIBag")
CITY_WINDOW(Bag, UIBag::Show)

void UIBag::Show() { G::UIManager->ShowWindow<UIBag>(UILayer::view); }

void UIBag::OnAwake() {
  using SortableItem = std::pair<std::tuple<EItemCategory, int, int>, ItemStruct>; // sort key and item
  std::vector<SortableItem> sortedItems;
  // An owned id without a row in ItemsDeploy is left out, so it doesn't suppress the empty text
  // either.
  for (const auto& owned : BagSystem::GetBagList())
    if (const ItemsDeploy* item = ItemsDeploy::GetDeploy(owned->itemId))
      sortedItems.push_back({{item->category, -item->grade, item->id}, *owned});
  // Grades are negated in the key, so within a category grade 5 (-5) comes before grade 3 (-3).
  // Equal grades go by rising id.
  std::ranges::stable_sort(sortedItems, {}, &SortableItem::first);
  findText("Bg/EmptyTxt")->setText(sortedItems.empty() ? G::R("你的背包空空如也") : "");
  const Ref<UIElement> grid = findObject("Bg/List/Viewport/Content");
  m_list.Fill(grid, sortedItems,
              [grid](const SortableItem& entry) { return UIRewardIcon::Create(grid->node, entry.second); },
              {.animatedCount = 28});
}
