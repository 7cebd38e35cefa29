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
  using Thing = std::pair<std::tuple<EItemCategory, int, int>, ItemStruct>; // the item and its sort key
  std::vector<Thing> things;
  for (const auto& thing : BagSystem::GetBagList())
    if (const ItemsDeploy* item = ItemsDeploy::GetDeploy(thing->itemId))
      things.push_back({{item->category, -item->grade, item->id}, *thing});
  std::ranges::stable_sort(things, {}, &Thing::first);
  findText("Bg/EmptyTxt")->setText(things.empty() ? G::R("你的背包空空如也") : "");
  const Ref<UIElement> grid = findObject("Bg/List/Viewport/Content");
  m_list.Fill(grid, things, [grid](const Thing& thing) { return UIRewardIcon::Create(grid->node, thing.second); },
              {.animatedCount = 28});
}
