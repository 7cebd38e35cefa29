/*
 * Fills one window with samples of the shared widgets in their different states, so they can be
 * seen side by side. Toggle opens or closes it, Bind attaches the buttons that bring up dialogs,
 * toasts and reward panels, and OnAwake fills the sections one after another. The samples use
 * fixed values or the first rows of the game tables. Elements are found by path, so renaming one
 * in the template means changing it here as well.
 */
#include "game/ui/ui_gallery.h"

#include "game/meta/data/items_tables.h"
#include "game/meta/data/powerup_tables.h"
#include "game/shell/battle_tables.h"
#include "game/shell/g.h"
#include "game/ui/ui_back_ground.h"
#include "game/ui/ui_btn_page.h"
#include "game/ui/ui_btn_switch.h"
#include "game/ui/ui_chip_icon.h"
#include "game/ui/ui_currency.h"
#include "game/ui/ui_dialog.h"
#include "game/ui/ui_festival_item.h"
#include "game/ui/ui_floating_tips.h"
#include "game/ui/ui_helper.h"
#include "game/ui/ui_manager.h"
#include "game/ui/ui_monster_model.h"
#include "game/ui/ui_reward_icon.h"
#include "game/ui/ui_reward_panel.h"
#include "game/ui/ui_star.h"
#include "game/ui/ui_tab_bottom.h"
#include "game/ui/ui_tab_btn.h"
#include "game/ui/ui_text.h"
#include "game/ui/ui_tips.h"

#include <array>

using namespace engine;

WINDOW(UIGallery, "UI/Lobby/UIGallery")

namespace {

constexpr int kMany = 200;

// Of a gun, a hero and pieces, whatever the tables have first.
int firstOf(EItemCategory category) {
  // An empty category gives 0, which the callers pass on as the item id.
  const auto items = ItemsDeploy::GetListByCategory(category);
  return items.empty() ? 0 : items[0]->id;
}

} // namespace

void UIGallery::Toggle() {
  if (!G::UIManager) return;
  // `inst` does not keep the window alive, so the lock can come back empty. A window that is
  // closed but still held somewhere is recognised by `disposed`; in both cases a new one opens.
  const auto open = inst.lock();
  if (open && !open->disposed) return open->close();
  inst = G::UIManager->ShowWindow<UIGallery>(UILayer::view);
}

void UIGallery::Bind() {
  findButton("BtnClose")->clicks.add([this] { close(); });
  // The lambda captures nothing, so it can resume after the answer even if the gallery has closed
  // by then. If the dialog goes without an answer, the toast is not shown.
  findButton("List/Viewport/Content/Buttons/Dialog")->clicks.add([]() -> Task<> {
    const bool yes = co_await UIDialog::Show(G::R("是否继续进行未结束的战斗?"));
    UITips::Show(G::R(yes ? "确定" : "取消"), 2, yes);
  });
  findButton("List/Viewport/Content/Buttons/Toast")->clicks.add([] { UITips::Show(G::R("体力不足")); });
  findButton("List/Viewport/Content/Buttons/Rewards")->clicks.add([this] {
    UIRewardPanel::Show({{1, 2, 1200}, {2, 4, 30}, {3, firstOf(EItemCategory::HeroDebris), 8}});
  });
  findButton("List/Viewport/Content/Round/Bubble")->clicks.add([] {
    UIFloatingTips::Show(G::R("熬夜攒下来的本事。"));
  });
  findButton("List/Viewport/Content/Round/Box")->clicks.add([] {
    UIFloatingTipsRewards::Show({{0, 2, 500}, {0, 4, 10}, {0, 10, 3}});
  });
  findButton("List/Viewport/Content/Round/Many")->clicks.add([this] { ShowMany(); });
  // The answer is ignored and nothing is spent; the button only shows the dialog.
  findButton("List/Viewport/Content/Round/Cost")->clicks.add([]() -> Task<> {
    co_await UIDialogCost::Show(4, 300, G::R("消耗钻石提升到下一等级?"));
  });
  findButton("List/Viewport/Content/Ads/Disabled")->SetEnable(false);
}

void UIGallery::OnAwake() {
  find<UIBackGround>("Ground")->SetColor(EBackGroundColor::Blue);
  ShowTabs();
  ShowItems();
  ShowFigures();
  ShowChips();
  bindWidget<UIBtnSwitch>("List/Viewport/Content/Switches/On")->Refresh(true, {});
  bindWidget<UIBtnSwitch>("List/Viewport/Content/Switches/Off")->Refresh(false, {});
  findSlider("List/Viewport/Content/Switches/Slider")->set(0.62f);
  // The label and the fill are independent and must be kept in step by hand: 26/40 is 0.65 and
  // 80/100 is 0.8, while the 0.4 beside LV.5 is just a sample.
  constexpr std::array<std::pair<const char*, float>, 3> kBars{{{"26/40", 0.65f}, {"LV.5", 0.4f}, {"80/100", 0.8f}}};
  int bar = 0;
  for (const auto& [text, value] : kBars) {
    // `bar` is raised before use, so the entries go to Bar1, Bar2 and Bar3 in the order of the
    // table.
    const auto slider = findSlider("List/Viewport/Content/Bars/Bar" + std::to_string(++bar));
    slider->set(value);
    slider->node.find<UIText>("Text")->setText(text);
  }
  findSlider("List/Viewport/Content/Row/Progress")->set(0.78f);
  // The first two currencies get a click handler, the third has none.
  bindWidget<UICurrency>("List/Viewport/Content/Currency")
      ->refresh({{3, [] { UITips::Show("+"); }}, {4, [] { UITips::Show("+"); }}, {2}});
  bindWidget<UITabBtn>("List/Viewport/Content/Modules/Open")->Refresh(EModule::Battle, {});
  bindWidget<UITabBtn>("List/Viewport/Content/Modules/Closed")->Refresh(EModule::Chip, {});
  findUIStar("List/Viewport/Content/Modules/Stars")->SetStar(3);
  const Node pages = findRect("List/Viewport/Content/Pages");
  // Five pages with the second one selected. A page that could not be created is skipped.
  for (int i = 0; i < 5; ++i)
    if (const auto page = UIBtnPage::Create(pages, i, {})) page->SetSelect(i == 1);
}

void UIGallery::ShowTabs() {
  constexpr std::array kNames{"每日任务", "成就", "商店", "挑战"};
  std::vector<std::shared_ptr<UITabBottom>> tabs;
  // The tabs are all bound before the next loop, because each handler there copies the list and
  // would otherwise miss the later tabs. Names count from 0, elements from Tab1.
  for (std::size_t i = 0; i < kNames.size(); ++i)
    tabs.push_back(bindWidget<UITabBottom>("List/Viewport/Content/Tabs/Tab" + std::to_string(i + 1)));
  for (std::size_t i = 0; i < kNames.size(); ++i) {
    tabs[i]->SetIsOn(i == 0);
    tabs[i]->Refresh(G::R(kNames[i]), [tabs, i] {
      // Stops before the last tab, which is locked and never switched on. A click on the second
      // tab sets the first three to off, on, off.
      for (std::size_t k = 0; k + 1 < tabs.size(); ++k) tabs[k]->SetIsOn(k == i);
    });
  }
  tabs[1]->SetRed(true);
  tabs[3]->SetLock(true);
  // Refreshed a second time, so that a click on the locked tab shows a toast instead of switching
  // tabs.
  tabs[3]->Refresh(G::R(kNames[3]), [] { UITips::Show("???"); });
}

void UIGallery::ShowItems() {
  const Node items = findRect("List/Viewport/Content/Items"), pieces = findRect("List/Viewport/Content/Pieces");
  // One item for each rarity from 1 to 7, so the length must match the loop below. Rarity 3 takes
  // the id at index 2, which is 12, with an amount of 510.
  constexpr std::array kIds{5, 11, 12, 13, 14, 4, 2};
  for (int rarity = 1; rarity <= 7; ++rarity) {
    const auto icon =
        UIRewardIcon::Create(items, {0, kIds[static_cast<std::size_t>(rarity - 1)], rarity * 170, 0, rarity});
    // Leaves the whole function, so after a failed icon the row of pieces stays empty too.
    if (!icon) return;
    icon->SetRed(rarity == 3);
    icon->SetLock(rarity == 4);
    icon->SetGet(rarity == 6);
  }
  UIRewardIcon::Create(pieces, {0, firstOf(EItemCategory::HeroDebris), 8});
  UIRewardIcon::Create(pieces, {0, firstOf(EItemCategory::GunDebris), 12});
  UIRewardIcon::Create(pieces, {0, firstOf(EItemCategory::Hero), 1}, {}, UIRewardIcon::Named);
  UIRewardIcon::Create(pieces, {0, firstOf(EItemCategory::Gun), 1}, {}, UIRewardIcon::Named);
  // Rarities without a chip word are skipped, since `words[0]` needs at least one entry.
  for (int rarity = 2; rarity <= 4; ++rarity)
    if (const auto words = ChipListDeploy::GetDeployList(rarity); !words.empty())
      UIRewardIcon::Create(pieces, {0, 23, 1, words[0]->id, rarity});
}

// A hero, and a monster as he is, beaten, unknown and as a boss.
void UIGallery::ShowFigures() {
  const Node row = findRect("List/Viewport/Content/Figures");
  // The figure is centred on its parent, so the row's children decide where it stands and `size`
  // only sets the scale.
  const auto place = [](Node figure, float size) {
    figure.setLocalScale(size);
    figure.setLocalPosition({0, 0, 0});
  };
  place(UIHelper::CreateHeroModel(firstOf(EItemCategory::Hero), row.child(0)), 170);
  const auto monsters = MonsterDeploy::GetDeployList();
  // Child 0 holds the hero, children 1 to 4 hold the same first monster, with the first of them
  // left unchanged. The test for an empty table is needed before `monsters[0]` is read.
  for (int i = 1; i < 5 && !monsters.empty(); ++i) {
    const Node monster = UIMonsterModel::Create(monsters[0]->id, row.child(i));
    place(monster, 150);
    const Ref<UIMonsterModel> model = monster.get<UIMonsterModel>();
    // A figure without the component stays in the row, just without a special state.
    if (!model) continue;
    if (i == 2) model->SetDead();
    if (i == 3) model->SetLock();
    if (i == 4) model->SetBoss();
  }
}

void UIGallery::ShowChips() {
  const Node chips = findRect("List/Viewport/Content/Chips"), rows = findRect("List/Viewport/Content/Rows");
  const auto words = ChipListDeploy::GetDeployList(5);
  // Without words the id is 0. The bag and library icons are created all the same, and only the
  // label is left out.
  const int word = words.empty() ? 0 : words[0]->id;
  UIChipIcon::CreateBag(chips, {0, 23, 1, word, 5}, [](int) {});
  UIChipIcon::CreateSlot(chips, 1, [](int) {});
  UIChipIcon::CreateSlot(chips, 6, [](int) {});
  UIChipIcon::CreateLib(chips, word);
  if (word > 0) UIChipLabel::Create(rows, word);
  UIFestivalItem::Create(rows, 1);
  UIFestivalItem::Create(rows, 2);
  UIFestivalBox::Create(rows);
}

void UIGallery::ShowMany() {
  const Node many = findRect("List/Viewport/Content/Many");
  for (Node icon = many.firstChild(); icon; icon = icon.next()) icon.destroy();
  // Chips are left out: these icons get only an id and an amount, while the chip samples elsewhere
  // also carry a word and a rarity.
  const auto items = ItemsDeploy::Where([](const ItemsDeploy& row) { return row.category != EItemCategory::Chip; });
  // The modulo starts the table again when it has fewer than 200 rows: with 60, icon 60 shows row
  // 0. The test for an empty table prevents a modulo by zero. Amounts run from 0 to 39601, so
  // labels of one to five digits appear.
  for (int i = 0; i < kMany && !items.empty(); ++i)
    UIRewardIcon::Create(many, {0, items[static_cast<std::size_t>(i) % items.size()]->id, i * i});
}
