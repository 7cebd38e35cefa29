/*
 * Shows samples of the shared widgets in one window, for looking at them side by side. Toggle
 * opens or closes it, Bind connects the buttons that open dialogs and tips, and OnAwake builds the
 * samples of all pages at once. ShowPage then merely switches which page is active. The samples
 * use real tables and widgets, so a loaded player is required.
 */
#include "game/ui/widgets/ui_gallery.h"

#include "game/meta/data/items_tables.h"
#include "game/meta/data/module.h"
#include "game/meta/data/player.h"
#include "game/meta/data/powerup_tables.h"
#include "game/shell/battle_tables.h"
#include "game/shell/g.h"
#include "game/ui/formats/ui_color_helper.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_btn_page.h"
#include "game/ui/widgets/ui_btn_switch.h"
#include "game/ui/widgets/ui_chip_icon.h"
#include "game/ui/widgets/ui_currency.h"
#include "game/ui/widgets/ui_dialog.h"
#include "game/ui/widgets/ui_festival_item.h"
#include "game/ui/widgets/ui_floating_tips.h"
#include "game/ui/widgets/ui_monster_model.h"
#include "game/ui/widgets/ui_reward_icon.h"
#include "game/ui/widgets/ui_reward_panel.h"
#include "game/ui/widgets/ui_star.h"
#include "game/ui/widgets/ui_tab_bottom.h"
#include "game/ui/widgets/ui_tab_btn.h"
#include "game/ui/widgets/ui_tips.h"

#include <array>

using namespace engine;

WINDOW(UIGallery, "UI/Lobby/UIGallery")

namespace {

// These are names of nodes as well as labels: ShowPage looks up each page by its name, and the
// index here is the page number that Toggle takes.
constexpr std::array kPageNames{"Parts", "Things", "Windows"};
constexpr int kManyIcons = 200; // as many icons as in the longest list of the game

// Returns the first item of a category, 0 if there is none.
int firstItemOf(EItemCategory category) {
  // The 0 goes on to the widgets as an item id, so callers here don't check for an empty category.
  const auto items = ItemsDeploy::GetListByCategory(category);
  return items.empty() ? 0 : items[0]->id;
}

} // namespace

void UIGallery::Toggle(int page) {
  if (!G::UIManager || Player::CheckEmpty()) return; // no player is loaded
  const auto open = inst.lock();
  // A window can be closed while something still holds it, so a live pointer alone doesn't prove
  // that it is open. When this call closes the gallery, `page` has no effect.
  if (open && !open->disposed) return open->close();
  inst = G::UIManager->ShowWindow<UIGallery>(UILayer::view, page);
}

void UIGallery::Bind() {
  findButton("BtnClose")->clicks.add([this] { close(); });
  findButton("Parts/Ads/Disabled")->SetEnable(false);
  // The name passed in is the name of the button's node under Windows/Openers, so the two must
  // match.
  const auto addOpener = [this](const char* window, const Handler<>& show) {
    findButton(std::string("Windows/Openers/") + window)->clicks.add(show);
  };
  // The lambda captures nothing, so the coroutine doesn't depend on the gallery or on the handler
  // while it waits for the answer.
  addOpener("Dialog", []() -> Task<> {
    const bool confirmed = co_await UIDialog::Choose(G::R("是否继续进行未结束的战斗?"));
    UITips::Show(G::R(confirmed ? "确定" : "取消"), 2, confirmed);
  });
  // The answer is dropped, so confirming spends nothing. The arguments are item 4 and a price of
  // 300.
  addOpener("DialogCost", []() -> Task<> { co_await UIDialogCost::Show(4, 300, G::R("消耗钻石提升到下一等级?")); });
  addOpener("Tips", [] { UITips::Show(G::R("体力不足")); });
  addOpener("FloatingTips", [] { UIFloatingTips::Show(G::R("熬夜攒下来的本事。")); });
  // The second number of each entry is the item id and the third the count, so the first entry is
  // 500 of item 2.
  addOpener("FloatingTipsRewards", [] { UIFloatingTipsRewards::Show({{0, 2, 500}, {0, 4, 10}, {0, 10, 3}}); });
  addOpener("RewardPanel", [] {
    UIRewardPanel::Show({{1, 2, 1200}, {2, 4, 30}, {3, firstItemOf(EItemCategory::HeroDebris), 8}});
  });
}

void UIGallery::OnAwake(int page) {
  ShowParts();
  ShowTabs();
  ShowItems();
  ShowFigures();
  ShowChips();
  ShowManyIcons();
  for (int i = 0; i < static_cast<int>(kPageNames.size()); ++i) {
    // Buttons are added in page order because ShowPage uses the page number as index into m_pages.
    // It touches all of them, so it can be called only after this loop.
    m_pages.push_back(UIBtnPage::Create(findRect("Pages"), i, [this](int chosen) { ShowPage(chosen); }));
    m_pages.back()->root->node.setName(kPageNames[i]);
  }
  ShowPage(page);
}

void UIGallery::ShowPage(int page) {
  for (int i = 0; i < static_cast<int>(kPageNames.size()); ++i) {
    findRect(kPageNames[i]).setActive(i == page);
    m_pages[i]->SetSelect(i == page);
  }
}

void UIGallery::ShowParts() {
  bindWidget<UIBtnSwitch>("Parts/Switches/On")->Refresh(true, {});
  bindWidget<UIBtnSwitch>("Parts/Switches/Off")->Refresh(false, {});
  findSlider("Parts/Switches/Slider")->set(0.62f);
  constexpr std::array<std::pair<const char*, float>, 3> kBars{{{"26/40", 0.65f}, {"LV.5", 0.4f}, {"80/100", 0.8f}}};
  int bar = 0;
  for (const auto& [text, value] : kBars) {
    // The nodes are numbered from 1, so the counter is raised before use: Bar1 to Bar3.
    const auto slider = findSlider("Parts/Bars/Bar" + std::to_string(++bar));
    slider->set(value);
    slider->node.find<UIText>("Text")->setText(text);
  }
  findSlider("Parts/Row/Progress")->set(0.78f);
  // The third counter gets no handler and so shows the look without a plus button.
  bindWidget<UICurrency>("Parts/Currency")
      ->refresh({{3, [] { UITips::Show("+"); }}, {4, [] { UITips::Show("+"); }}, {2}});
  bindWidget<UITabBtn>("Things/Modules/Open")->Refresh(EModule::Battle, {});
  bindWidget<UITabBtn>("Things/Modules/Closed")->Refresh(EModule::Chip, {});
  findUIStar("Things/Modules/Stars")->SetStar(3);
}

void UIGallery::ShowTabs() {
  constexpr std::array kNames{"每日任务", "成就", "挑战", "商店"};
  std::vector<std::shared_ptr<UITabBottom>> tabs;
  for (std::size_t i = 0; i < kNames.size(); ++i)
    tabs.push_back(bindWidget<UITabBottom>("Parts/Tabs/Tab" + std::to_string(i + 1)));
  // A second loop, because each handler copies the whole list of tabs. In a single loop the first
  // handler would hold only the first tab.
  for (std::size_t i = 0; i < kNames.size(); ++i) {
    tabs[i]->SetIsOn(i == 0);
    tabs[i]->Refresh(G::R(kNames[i]), [tabs, i] {
      // Stops before the last tab, which is locked below: of four tabs, 0 to 2 are switched.
      for (std::size_t k = 0; k + 1 < tabs.size(); ++k) tabs[k]->SetIsOn(k == i);
    });
  }
  tabs[1]->SetRed(true);
  tabs[3]->SetLock(true);
  // Gives the locked tab a handler that shows a message instead of selecting it.
  tabs[3]->Refresh(G::R(kNames[3]), [] { UITips::Show("???"); });
}

// Shows one icon for each rarity, then pieces and chips.
void UIGallery::ShowItems() {
  const Node items = findRect("Parts/Items"), pieces = findRect("Parts/Pieces");
  constexpr std::array kItemIds{5, 11, 12, 13, 14, 4, 2};
  for (int rarity = 1; rarity <= 7; ++rarity) {
    // Grows from 17 through 459 to 5831, so the samples show counts of two to four digits.
    const int count = rarity * rarity * rarity * 17;
    const auto icon =
        UIRewardIcon::Create(items, {0, kItemIds[static_cast<std::size_t>(rarity - 1)], count, 0, rarity});
    // Leaves the method, so the pieces and chips below are not shown either.
    if (!icon) return;
    icon->root->node.find<UIText>("ChipName")->setText(UIColorHelper::GetRarityName(rarity));
    // Three of the icons also demonstrate a state: red point at rarity 3, lock at 4, already
    // claimed at 6.
    icon->SetRed(rarity == 3);
    icon->SetLock(rarity == 4);
    icon->SetGet(rarity == 6);
  }
  UIRewardIcon::Create(pieces, {0, firstItemOf(EItemCategory::HeroDebris), 8});
  UIRewardIcon::Create(pieces, {0, firstItemOf(EItemCategory::GunDebris), 12});
  // Takes a different place in the list for each rarity and wraps around: for rarity 3 with 4
  // effects, 6 % 4 picks index 2. Rarities without effects are skipped, which also avoids a
  // remainder by zero.
  for (int rarity = 1; rarity <= 5; ++rarity)
    if (const auto effects = ChipListDeploy::GetDeployList(rarity); !effects.empty())
      UIRewardIcon::Create(pieces,
                           {0, 23, 1, effects[static_cast<std::size_t>(rarity * 2) % effects.size()]->id, rarity}, {},
                           UIRewardIcon::Small);
}

// Shows a hero, and a monster in four states: alive, dead, unknown and as a boss.
void UIGallery::ShowFigures() {
  const Node row = findRect("Things/Figures");
  const auto place = [](Node figure, float size, float y) {
    figure.setLocalScale(size);
    figure.setLocalPosition({0, y, 0});
  };
  place(UIHelper::CreateHeroModel(firstItemOf(EItemCategory::Hero), row.child(0)), 150, -30);
  const auto monsters = MonsterDeploy::GetDeployList();
  // The index is both the child of the row and the state to show. Child 0 holds the hero, and
  // monster 1 stays as created, alive.
  for (int i = 1; i < 5 && !monsters.empty(); ++i) {
    const Node monster = UIMonsterModel::Create(monsters[0]->id, row.child(i));
    place(monster, 150, -90);
    const Ref<UIMonsterModel> model = monster.get<UIMonsterModel>();
    if (!model) continue;
    if (i == 2) model->SetDead();
    if (i == 3) model->SetLock();
    if (i == 4) model->SetBoss();
  }
}

void UIGallery::ShowChips() {
  const Node chips = findRect("Things/Chips"), rows = findRect("Things/Rows");
  const auto effects = ChipListDeploy::GetDeployList(5);
  // Without any effect of rarity 5 this is 0, and the label below is left out.
  const int effect = effects.empty() ? 0 : effects[0]->id;
  UIChipIcon::CreateBag(chips, {0, 23, 1, effect, 5}, [](int) {});
  UIChipIcon::CreateSlot(chips, 1, [](int) {});
  UIChipIcon::CreateSlot(chips, 6, [](int) {});
  UIChipIcon::CreateLib(chips, effect);
  if (effect > 0) UIChipLabel::Create(rows, effect);
  // These are the working widgets: a claim or purchase made here counts for the loaded player.
  UIFestivalItem::Create(rows, 1);
  UIFestivalItem::Create(rows, 2);
  UIFestivalBox::Create(rows);
}

void UIGallery::ShowManyIcons() {
  const Node list = findRect("Windows/List/Many/Viewport/Content");
  // A chip would also need an effect and a rarity, while the icons below get just an id and a
  // count.
  const auto items = ItemsDeploy::Where([](const ItemsDeploy& row) { return row.category != EItemCategory::Chip; });
  // Starts over at the first item when the list is shorter than 200. The counts are squares from 0
  // to 39601, so the number texts vary in length.
  for (int i = 0; i < kManyIcons && !items.empty(); ++i)
    UIRewardIcon::Create(list, {0, items[static_cast<std::size_t>(i) % items.size()]->id, i * i});
}
