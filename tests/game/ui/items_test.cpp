// Tests of item icons, reward panels, flying icons, currency counters and chips.
#include "engine/ui/pointers.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/module.h"
#include "game/meta/data/player.h"
#include "game/meta/data/powerup_tables.h"
#include "game/meta/progression/chip_system.h"
#include "game/meta/progression/hero_system.h"
#include "game/meta/progression/ui_attr_helper.h"
#include "game/meta/shop/festival_system.h"
#include "game/ui/model/ui_image.h"
#include "game/ui/model/ui_screens.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/motion/ui_ani_helper.h"
#include "game/ui/widgets/ui_chip_icon.h"
#include "game/ui/widgets/ui_currency.h"
#include "game/ui/widgets/ui_dialog.h"
#include "game/ui/widgets/ui_festival_item.h"
#include "game/ui/widgets/ui_rarity_bg.h"
#include "game/ui/widgets/ui_reward_icon.h"
#include "game/ui/widgets/ui_reward_panel.h"
#include "game/ui/widgets/ui_tab_btn.h"
#include "testkit/within_time.h"
#include "tests/game/ui/ui_fixture.h"

using namespace engine;

namespace {

// Each test starts with an empty inventory and fresh chip data, because the player data is static
// and would otherwise carry over.
struct ItemWidgets : UiFixture {
  Node view = G::UIManager->GetLayerRect(UILayer::view);

  ItemWidgets() {
    Player::m_data = std::make_unique<PlayerData>();
    Player::m_data->chip = std::make_unique<ChipStruct>();
  }
  // The hooks are static as well. They must be cleared here, since a test can store a lambda that
  // refers to its local variables, as RewardPanelListsRewardsThenFliesThem does.
  ~ItemWidgets() override {
    Player::m_data = nullptr;
    UIScreens::CurrencyPos = nullptr;
    UIScreens::RewardHeroGun = nullptr;
  }
  // Adds an item directly to the inventory and sends the event. The rules for granting items don't apply.
  void addItem(int itemId, int count, int level = 0) {
    auto& items = Player::m_data->items;
    // The eid is the position in the inventory plus 1, so the first item gets 1. Tests rely on
    // this when they name chips by eid.
    const auto entry =
        std::make_shared<ItemStruct>(ItemStruct{static_cast<int>(items.size()) + 1, itemId, count, level, 0});
    // The entry is stored before the event goes out, so that a listener that reads the inventory
    // finds it there.
    items.push_back(entry);
    GameEventCenter::Send(GameEvent::OnItemChange, ItemChangeData{entry, count, EReason::GM});
  }
  static std::string textOf(Node node, const char* path) { return node.find<UIText>(path)->text(); }
  // Counts the direct children of a layer. Icons in flight are children of the tips layer too, so
  // they count like windows.
  static int windowCount(UILayer layer) { return G::UIManager->GetLayerRect(layer).childCount(); }
};

TEST_F(ItemWidgets, ShowEachItemCategoryInItsStyle) {
  enum IconStyle { Framed, Card, Chip };
  const struct {
    ItemStruct item;
    IconStyle style;
    // An empty count means that no number is visible. Large counts are shortened, so 12500 becomes
    // 1.25万. A chip with a count of 1 shows no number, but one with a count of 3 does.
    const char *count, *name;
  } cases[] = {
      {{0, 2, 12500}, Framed, "1.25万", ""},
      {{0, 2, 1}, Framed, "1", ""},
      {{0, 601, 1}, Framed, "", "阿灯"},
      {{0, 102, 1}, Framed, "", ""},
      {{0, 21, 3}, Card, "3", ""},
      {{0, 1601, 8}, Card, "8", ""},
      {{0, 23, 1, 12, 2}, Chip, "", "子弹记忆 II"},
      {{0, 801, 1}, Chip, "", ""},
      {{0, 801, 3}, Chip, "3", ""},
  };
  for (const auto& c : cases) {
    const auto icon = UIRewardIcon::Create(view, c.item, {}, UIRewardIcon::WithHeroGunName);
    const Node node = icon->root->node;
    EXPECT_EQ(node.find("BgNormal").active(), c.style == Framed) << c.item.itemId;
    EXPECT_EQ(node.find("BgCard").active(), c.style == Card) << c.item.itemId;
    EXPECT_EQ(node.find("ChipIcon").active(), c.style == Chip) << c.item.itemId;
    // A hidden Count may still hold a text, so the text is read only while the node is active.
    EXPECT_EQ(node.find("Count").active() ? textOf(node, "Count") : "", c.count) << c.item.itemId;
    EXPECT_EQ(textOf(node, "ChipName"), c.name) << c.item.itemId;
  }
  // This comes before the unknown id below, so that nothing logged for that id counts here.
  // errors[0] is evaluated only if the check fails, when the list has an entry.
  EXPECT_TRUE(errors.empty()) << errors[0];
  EXPECT_TRUE(UIRewardIcon::Create(view, {0, 987654, 1})) << "an item id that the tables no longer have";
}

TEST_F(ItemWidgets, TapShowsDetailsUnlessHandled) {
  int clicks = 0;
  const auto icon = UIRewardIcon::Create(view, {0, 2, 1}, [&] { ++clicks; });
  pass(0.3f);
  EXPECT_TRUE(player::tap(icon->root->node));
  runFrames(2);
  EXPECT_EQ(clicks, 1);
  EXPECT_EQ(windowCount(UILayer::tips), 0);
  // An empty function takes the handler away again, and the next tap opens the details in the tips
  // layer.
  icon->SetOnClick({});
  EXPECT_TRUE(player::tap(icon->root->node));
  runFrames(2);
  EXPECT_EQ(windowCount(UILayer::tips), 1);
}

TEST_F(ItemWidgets, CostDialogConfirmsOnlyAffordablePrices) {
  // With 300 owned, a price of 300 is still affordable and 301 isn't. An item that the player
  // doesn't own can't be paid with even at a price of 1.
  addItem(4, 300);
  const struct {
    int item, price;
    bool canAfford;
  } cases[] = {{4, 300, true}, {4, 301, false}, {987654, 1, false}};
  for (const auto& c : cases) {
    const Task<bool> asked = UIDialogCost::Show(c.item, c.price, "?");
    pass(0.3f);
    const Node panel = top(UILayer::tips).find("Bg");
    player::tap(panel.find("BtnOk"));
    runFrames(2);
    // If the price is too high, BtnOk leaves the dialog open and the answer pending. BtnClose then
    // ends it with false.
    EXPECT_EQ(asked.done(), c.canAfford);
    if (!c.canAfford) player::tap(panel.find("BtnClose"));
    runFrames(2);
    // This has to be an ASSERT, as value() is dereferenced next.
    ASSERT_TRUE(asked.done()) << c.item;
    EXPECT_EQ(*asked.value(), c.canAfford);
  }
}

TEST_F(ItemWidgets, RewardPanelListsRewardsThenFliesThem) {
  std::string presentedItems;
  UIScreens::RewardHeroGun = [&](int itemId, bool, int) -> Task<> {
    presentedItems += std::to_string(itemId) + " ";
    co_await wait(0.1f);
  };
  // Gives every item the same flight target, so the flights don't need an open currency counter.
  UIScreens::CurrencyPos = [](int) { return vec3(100, 900, 0); };
  // The player already owns hero 601, so this one was converted to the pieces in the next entry. An eid of 0 marks
  // that, and the hero isn't presented as new.
  const Task<> shown = UIRewardPanel::Show({{7, 2, 1000}, {0, 601, 1}, {8, 1601, 20}, {9, 987654, 1}});
  pass(0.6f);
  EXPECT_EQ(presentedItems, "");
  ASSERT_EQ(windowCount(UILayer::viewTop), 1);
  const Node panel = top(UILayer::viewTop);
  // Four rewards were passed, so one of them gets no icon.
  EXPECT_EQ(panel.find("Bg/List/Viewport/Content").childCount(), 3);
  EXPECT_TRUE(player::tap(panel.find("Bg/BtnOk")));
  // This tap follows right after the first. The 17 nodes counted below show that it starts no
  // second set of flights.
  player::tap(panel.find("Dimed"));
  runFrames(2);
  EXPECT_TRUE(shown.done());
  EXPECT_EQ(windowCount(UILayer::tips), 2 + 5 + 10) << "two source icons and 5 + 10 flying copies";
  pass(2.2f);
  EXPECT_EQ(windowCount(UILayer::tips), 0);
}

TEST_F(ItemWidgets, CurrencyFliesToTheNewestCounter) {
  constexpr int kGold = 2, kDiamond = 4;
  const auto city = UICurrencyItem::create(view, kGold, {}), page = UICurrencyItem::create(view, kGold, {});
  // Without this move both counters could share a position, and the checks couldn't tell which one
  // was chosen.
  page->root->node.setAnchoredPosition({300, 300});
  EXPECT_EQ(UICurrencyItem::PositionOfNewestCounter(kGold), page->getPos());
  EXPECT_FALSE(UICurrencyItem::PositionOfNewestCounter(kDiamond));
  // Once the newest counter has closed, the older one becomes the target again.
  page->close();
  runFrames(2);
  EXPECT_EQ(UICurrencyItem::PositionOfNewestCounter(kGold), city->getPos());
}

TEST_F(ItemWidgets, FinishedEffectsAreRemoved) {
  const int before = view.childCount();
  // Three effects play at the same time, and each has to remove its own node for the count to
  // return to its start value.
  for (int i = 0; i < 3; ++i) EXPECT_TRUE(UIAniHelper::PlayEffect("RewardEffect", view));
  pass(3);
  EXPECT_EQ(view.childCount(), before);
}

TEST_F(ItemWidgets, RewardPanelMakesRoomForChipNames) {
  // Dropping the returned task doesn't close the panel. It keeps running and is found in viewTop
  // below.
  UIRewardPanel::Show({{7, 23, 1, 12, 2}});
  pass(0.6f);
  const Node list = top(UILayer::viewTop).find("Bg/List/Viewport"),
             name = list.find("Content").child(0).find("ChipName");
  EXPECT_FALSE(name.get<UIText>()->text().empty());
  // The lower edges are compared in screen coordinates, because the two nodes have different
  // parents. y grows upwards, so the name isn't cut off while its edge is at or above that of the
  // viewport.
  EXPECT_GE(localToScreen(name, name.rect().min).y, localToScreen(list, list.rect().min).y);
}

TEST_F(ItemWidgets, SceneChangeCancelsRewardFlights) {
  UIRewardPanel::Show({{7, 2, 1000}, {8, 4, 30}});
  pass(0.13f); // the animation of the first icon is still running
  // The panel must be open at this point, otherwise the final check for empty layers would pass
  // without testing anything.
  ASSERT_EQ(windowCount(UILayer::viewTop), 1);
  G::SceneManager->CurrentScene = nullptr;
  G::UIManager->OnSceneLeave();
  runFrames(3);
  EXPECT_EQ(windowCount(UILayer::tips) + windowCount(UILayer::viewTop), 0);
}

TEST_F(ItemWidgets, CountersAndTabsFollowTheInventory) {
  Templates::define("Test/Screen",
                    R"(<box at="fill"><row name="Currency"/><box name="Tab" use="UI/Parts/ModuleTab"/></box>)");
  struct Screen : UIObject {
    std::shared_ptr<UICurrency> money;
    std::shared_ptr<UITabBtn> tab;
    void Bind() override {
      money = bindWidget<UICurrency>("Currency");
      tab = bindWidget<UITabBtn>("Tab");
    }
  };
  // ShowWindow finds the template through this entry, so it must be set first.
  windowTemplate<Screen> = "Test/Screen";
  const auto screen = G::UIManager->ShowWindow<Screen>(UILayer::view);
  int clicks = 0;
  // Item 4 comes with a callback and item 2 without one. Only the counter with a callback shows
  // its button.
  screen->money->refresh({{4, [] {}}, {2}});
  screen->tab->Refresh(EModule::Chip, [&] { ++clicks; });
  pass(0.3f);
  const Node row = screen->money->root->node, tab = screen->tab->root->node;
  ASSERT_EQ(row.childCount(), 2);
  EXPECT_TRUE(row.child(0).find("Button").active());
  EXPECT_FALSE(row.child(1).find("Button").active());
  EXPECT_EQ(textOf(row.child(1), "Text"), "0");
  EXPECT_TRUE(tab.find("IconLock").active());
  // The tab is locked, so this tap opens a tip and doesn't reach the callback. The check for one
  // click at the end covers both taps.
  EXPECT_TRUE(player::tap(tab));
  runFrames(2);
  EXPECT_EQ(windowCount(UILayer::tips), 1) << "a tip says how to unlock the module";

  addItem(2, 10500);
  // The number of a module is also the id of the item that unlocks it.
  addItem(static_cast<int>(EModule::Chip), 1);
  pass(0.5f);
  EXPECT_EQ(textOf(row.child(1), "Text"), "1.05万");
  EXPECT_FALSE(tab.find("IconLock").active());
  EXPECT_TRUE(player::tap(tab));
  runFrames(2);
  EXPECT_EQ(clicks, 1);
  EXPECT_TRUE(screen->money->tryGetPos(2));
  EXPECT_FALSE(screen->money->tryGetPos(5));
}

TEST_F(ItemWidgets, ChipIconsFollowTheirSuits) {
  // For chips, the level holds the id of a row in ChipListDeploy. These two chips get the eids 1
  // and 2.
  addItem(23, 1, 12);
  addItem(23, 1, 13);
  // This is a copy. It keeps effect 12 for the whole test, even after the inventory entry changes
  // to 13 below.
  const ItemStruct chip = *Player::m_data->items[0];
  const auto bag = UIChipIcon::CreateBag(view, chip);
  // The library entry for effect 12 stays unknown although a chip with that effect is in the
  // inventory.
  const auto slot = UIChipIcon::CreateSlot(view, 1), locked = UIChipIcon::CreateSlot(view, 99),
             unknown = UIChipIcon::CreateLib(view, 12);
  EXPECT_TRUE(bag->root->node.find("RedPoint").active()) << "a free slot can take the chip";
  EXPECT_TRUE(locked->root->node.find("Lock").active());
  EXPECT_EQ(textOf(unknown->root->node, "Name"), "???");
  EXPECT_FALSE(slot->root->node.find("Rarity").active());

  // The lists are changed directly, so the events below have to be sent by hand. Suits are counted
  // from 0 but shown from 1, so 0 and 2 give the marks 1 and 3.
  for (const int suit : {0, 2})
    ChipSystem::GetSuitData(suit).chips.push_back(std::make_shared<ChipSlotStruct>(ChipSlotStruct{1, chip.eid}));
  GameEventCenter::Send(GameEvent::OnChipEquippingChange, chip.eid);
  GameEventCenter::Send(GameEvent::OnChipSlotChange, 1);
  const Node suitMarks = bag->root->node.find("SuitGird");
  ASSERT_EQ(suitMarks.childCount(), 2);
  EXPECT_EQ(textOf(suitMarks.child(0), "Text") + textOf(suitMarks.child(1), "Text"), "13");
  EXPECT_FALSE(bag->root->node.find("RedPoint").active());
  EXPECT_TRUE(slot->root->node.find("Rarity").active());
  EXPECT_EQ(textOf(slot->root->node, "Name"), "子弹记忆 II");

  // The icons must look the chip up by its eid again, because the copy passed to CreateBag still
  // holds 12.
  Player::m_data->items[0]->lv = 13;
  GameEventCenter::Send(GameEvent::OnChipReset, chip.eid);
  for (const auto& icon : {bag, slot})
    EXPECT_EQ(textOf(icon->root->node, "Name"), ChipListDeploy::GetDeploy(13)->GetName())
        << "the icon shows the chip's new effect";
}

TEST_F(ItemWidgets, TotalAttributesIncludeOwnedItems) {
  // With nothing owned the totals are the base values, among them one revive and no damage bonus.
  EXPECT_EQ(UIAttrHelper::GetTotalAttr(EAttr::DamageFactor), 0);
  EXPECT_EQ(UIAttrHelper::GetElementDamage(601), 10);
  EXPECT_EQ(UIAttrHelper::GetReviveCount(), 1);
  EXPECT_EQ(UIAttrHelper::GetAdReselectCount(), 2);
  EXPECT_EQ(UIAttrHelper::GetSpeedDesc(2.9f) + UIAttrHelper::GetSpeedDesc(2.5f) + UIAttrHelper::GetSpeedDesc(2.2f),
            "快中等慢");

  addItem(601, 1, 1);
  addItem(501, 1, 1);
  // The row is looked up by its effect and not by a fixed id, so the test still works if the ids
  // in the tables change.
  const auto revives = ChipListDeploy::Where([](const ChipListDeploy& row) { return row.Key == EWordKey::AddRevive; });
  ASSERT_FALSE(revives.empty());
  addItem(23, 1, revives[0]->id);
  addItem(23, 1, 99999); // the tables no longer contain this chip effect
  auto& slots = ChipSystem::GetSuitData(0).chips;
  // The two chips have the eids 3 and 4, because items 601 and 501 were added first as 1 and 2.
  // The chip without a table row must add nothing and not stop the sum.
  for (const int eid : {3, 4}) slots.push_back(std::make_shared<ChipSlotStruct>(ChipSlotStruct{eid, eid}));
  EXPECT_EQ(UIAttrHelper::GetReviveCount(), 1 + static_cast<int>(revives[0]->KeyParam));

  // The bonuses are added to 1 and applied together, not multiplied one after another. The damage
  // is compared exactly, and a float sum can depend on the order of its terms, so keep this order.
  const float factor = HeroSystem::GetHeroAtk(601).value + 1 + UIAttrHelper::GetTotalAttr(EAttr::DamageFactor) +
                       UIAttrHelper::GetTotalAttr(EAttr::BulletFactor);
  // With no bonus the factor would be 1, and the next check couldn't show that bonuses are
  // applied.
  EXPECT_GT(factor, 1);
  EXPECT_EQ(UIAttrHelper::GetBulletDamage(601, 501), UIAttrHelper::GetBulletAtk(501) * factor);
  EXPECT_GE(UIAttrHelper::GetFinalGunDamage(601, 501), UIAttrHelper::GetBulletDamage(601, 501));
  EXPECT_EQ(UIAttrHelper::GetGunAttr(987654).Damage, 0);
  EXPECT_GT(UIAttrHelper::GetMissionBossId(1), 0);
}

TEST_F(ItemWidgets, FestivalSellsOnlyTheNextLevel) {
  addItem(4, 500);
  FestivalSystem::GetData().exp = 100; // level 2 needs 80, level 3 needs 160
  const auto first = UIFestivalItem::Create(view, 1), second = UIFestivalItem::Create(view, 2),
             third = UIFestivalItem::Create(view, 3);
  // A bar runs from the exp that the row's level needs to that of the next level. For the second
  // row this is (100 - 80) / (160 - 80) = 0.25. The keyword template is needed because the type of
  // row depends on the argument.
  const auto bar = [](const auto& row) { return row->root->node.template find<UISlider>("Slider")->value; };
  const auto isForSale = [](const auto& row) { return row->root->node.find("Bg2").active(); };
  EXPECT_EQ(bar(first), 1);
  EXPECT_EQ(bar(second), 0.25f);
  EXPECT_EQ(bar(third), 0);
  EXPECT_TRUE(!isForSale(first) && isForSale(second) && !isForSale(third));

  // Runs the click handlers directly, so it doesn't matter whether a touch would reach the button.
  second->root->node.find<UIButton>("Bg2/BtnUnlock")->clicks.run({});
  ASSERT_EQ(windowCount(UILayer::tips), 1);
  // Level 3 is 160 - 100 = 60 exp away, and the dialog asks 120 for them.
  EXPECT_EQ(textOf(top(UILayer::tips), "Bg/BtnOk/Text"), "120");
  pass(0.3f);
  EXPECT_TRUE(player::tap(top(UILayer::tips).find("Bg/BtnOk")));
  EXPECT_EQ(FestivalSystem::GetCurrLevel(), 3);
  for (const auto& row : {first, second, third}) row->Refresh();
  EXPECT_TRUE(!isForSale(second) && isForSale(third));

  // Child 0 is the free column and child 1 the one that has to be bought. Level 1 is reached, so
  // the free reward can be collected at once.
  const Node rewards = first->root->node.find("RewardGrid");
  EXPECT_TRUE(rewards.child(0).find("RedPoint").active() && !rewards.child(1).find("RedPoint").active());
  EXPECT_TRUE(rewards.child(1).find("Lock").active()) << "the column has not been bought";
  rewards.child(0).find<UIButton>("Btn")->clicks.run({});
  EXPECT_TRUE(rewards.child(0).find("IconGet").active());
  EXPECT_TRUE(FestivalSystem::CheckHasGet(1, EFestivalType::Free));
}

// The measured time includes the first frame, which has to look up pictures and glyphs.
TEST_F(ItemWidgets, TwoHundredIconsOpenWithinOneFrame) {
  Templates::define("Test/List", R"(<scroll at="fill" lay="grid" cell="160" gap="20 60"/>)");
  const auto items = ItemsDeploy::Where([](const ItemsDeploy& row) { return row.category != EItemCategory::Chip; });
  const Node list = cloneTemplate("Test/List", view);
  const float longest = this->longestFrame(30, [&] {
    // The index wraps around if the tables have fewer than 200 matching rows. The counts run from
    // 0 to 199 * 199 = 39601, so both short and shortened numbers occur.
    for (std::size_t i = 0; i < 200; ++i)
      UIRewardIcon::Create(list.find("Viewport/Content"), {0, items[i % items.size()]->id, static_cast<int>(i * i)});
  });
  EXPECT_TRUE(withinTime(longest, 16));
}

} // namespace
