/*
 * Keeps one current tab, m_curTab, which the scroll position, button widths, background and page
 * visibility all follow. Clicks, events and the start-up coroutine lead to SwitchToTab, which
 * creates the page if necessary, slides to it and tells the existing pages whether they are on.
 * Pages are created one per frame or on first demand, so a tab's panel can be null. Events only
 * mark red dots as stale, and OnUpdate computes them. The static position lookups work on the open
 * city and fall back to its fight page.
 */
#include "game/screens/city/ui_main_city.h"

#include "game/meta/data/module.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/stage_system.h"
#include "game/meta/shop/passport_system.h"
#include "game/screens/city/city_modules.h"
#include "game/screens/city/ui_fight_base.h"
#include "game/screens/city/ui_main_city_btn.h"
#include "game/shell/dbg.h"
#include "game/shell/hook.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_screens.h"
#include "game/ui/model/ui_scroll_rect.h"
#include "game/ui/motion/tween_helper.h"
#include "game/ui/widgets/ui_back_ground.h"
#include "game/ui/widgets/ui_currency.h"
#include "game/ui/widgets/ui_tips.h"

#include <algorithm>

using namespace engine;

WINDOW(UIMainCity, "UI/Lobby/UIMainCity")
HOOK(UIScreens::ModulePos, UIMainCity::GetModulePos)
HOOK(UIScreens::CurrencyPos, UIMainCity::GetCurrencyPos)
HOOK(UIScreens::MainCity, UIMainCity::Show)

namespace {

constexpr float kSlideTime = 0.15f;
constexpr float kDesignWidth = 1080; // screen width for which the tab sizes are given

// Returns the background of a page. On the fight page its colour shows the difficulty.
EBackGroundColor backgroundOf(EModule page) {
  if (page != EModule::Battle) return EBackGroundColor::Blue;
  switch (StageSystem::GetCurDifficult()) {
  case EDifficult::Hard: return EBackGroundColor::Orange;
  case EDifficult::Evil: return EBackGroundColor::Red;
  default: return EBackGroundColor::Blue;
  }
}

// Returns the module whose page or button leads to `module`, for modules without a button of their own.
EModule buttonModuleOf(EModule module) {
  // The result can still be a module without a tab, such as Challenge. GetModulePos then asks the
  // fight page, and OnRefreshRedTip ignores it.
  switch (module) {
  case EModule::DailyChallenge:
  case EModule::SlimeChallenge:
  case EModule::Endless:
  case EModule::Expedition:
  case EModule::GoldChallenge:
  case EModule::BookChallenge: return EModule::Challenge;
  case EModule::Chip:
  case EModule::ChipReset: return EModule::PowerUp;
  case EModule::GunLevelup: return EModule::Gun;
  case EModule::Sweep: return EModule::Battle;
  case EModule::EvilMode: return EModule::HardMode;
  case EModule::ThreeDayPkg:
  case EModule::NoAds: return EModule::Shop;
  default: return module;
  }
}

} // namespace

std::shared_ptr<UIMainCity> UIMainCity::Show() {
  const auto city = G::UIManager->ShowWindow<UIMainCity>(UILayer::main);
  inst = city;
  return city;
}
std::shared_ptr<UIMainCity> UIMainCity::Inst() {
  const auto city = inst.lock();
  // A city that is disposed but still referenced elsewhere counts as closed too.
  return city && !city->disposed ? city : nullptr;
}

void UIMainCity::Bind() {
  m_gridGroup = findGridLayoutGroup("Scroll View/Viewport/Content");
  m_scrollRect = findScrollRect("Scroll View");
  m_currency = bindWidget<UICurrency>("Currency");
  m_backGround = find<UIBackGround>("Background/Tile");
  // A tab's index in m_tabs is also the number of its button, the slot of its page in the grid and
  // the base of its scroll position. Reordering the tabs therefore needs matching templates.
  for (std::size_t i = 0; i < m_tabs.size(); ++i)
    m_tabs[i].button = bindWidget<UIMainCityBtn>("Buttons/Btn" + std::to_string(i));
}

void UIMainCity::OnAwake() {
  PassportSystem::TryRefreshPassport(); // otherwise a red dot might announce rewards of the last season
  m_gridGroup->setCell(root->node.size());
  const auto toShop = [this](EValueType money) {
    // The cast to int matters: std::any keeps the exact type, and the shop expects an item id as
    // int.
    return UICurrency::CurrencyInfo{static_cast<int>(money),
                                    [=, this] { SwitchToTab(EModule::Shop, static_cast<int>(money)); }};
  };
  m_currency->refresh({toShop(EValueType::Diamond), toShop(EValueType::Gold)});
  for (const Tab& tab : m_tabs) tab.button->init(tab.module, [this](EModule module) { SwitchToTab(module); });
  // This waits a frame before it creates anything, so the listeners below are registered before
  // the first page exists.
  MakePages();

  GameEventCenter::Add(GameEvent::OnItemChange, this, &UIMainCity::OnItemChange);
  GameEventCenter::Add(GameEvent::RefreshRedTip, this, &UIMainCity::OnRefreshRedTip);
  GameEventCenter::Add(GameEvent::RefreshNewFlag, this, &UIMainCity::OnRefreshNewFlag);
  GameEventCenter::Add(GameEvent::SwitchToTab, this, &UIMainCity::OnSwitchToTab);
  GameEventCenter::Add(GameEvent::OnDifficultChange, this, &UIMainCity::RefreshBackGround);
  GameEventCenter::Add(GameEvent::ScreenSizeChange, this, &UIMainCity::OnScreenSizeChange);
}

// ---- pages

UIMainCity::Tab* UIMainCity::Find(EModule module) {
  const auto tab = std::ranges::find(m_tabs, module, &Tab::module);
  return tab == m_tabs.end() ? nullptr : &*tab;
}

const std::shared_ptr<UIMainCityTab>& UIMainCity::GetOrCreatePage(Tab& tab) {
  // The flag is set before the page is made, so a module whose page could not be made is not tried
  // again: later calls return the stored null.
  if (std::exchange(tab.pageCreated, true)) return tab.panel;
  // The pointer difference is the tab's index, so `tab` must be an element of m_tabs and not a
  // copy.
  const Node slot = m_gridGroup->node.child(static_cast<int>(&tab - m_tabs.data()));
  tab.panel = CityModules::MakePage(tab.module, slot);
  if (!tab.panel) return tab.panel;
  tab.redDotStale = true;
  tab.button->SetNewFlag(tab.panel->NeedNewTip());
  // A page made in advance starts hidden. SwitchToTab sets m_curTab before it calls this, so a
  // page made on demand starts visible.
  tab.panel->root->SetActiveByGroup(tab.module == m_curTab);
  return tab.panel;
}

// Creates one page per frame, the fight page first.
Task<> UIMainCity::MakePages() {
  co_await frames(1);
  if (disposed) co_return;
  // Keeps the choice of anyone who has already switched to a tab during the first frame.
  if (m_curTab == EModule::None) SwitchToTab(EModule::Battle);
  for (Tab& tab : m_tabs) {
    if (tab.pageCreated) continue;
    co_await frames(1);
    // The city may have been closed during the wait.
    if (disposed) co_return;
    GetOrCreatePage(tab);
  }
}

std::shared_ptr<UIMainCityTab> UIMainCity::GetViewByModule(EModule module) {
  if (Tab* tab = Find(module)) return GetOrCreatePage(*tab);
  Dbg::LogError("getViewByModule error, type:" + std::string(enumName(module)));
  return nullptr;
}

void UIMainCity::SwitchToTab(EModule module, const std::any& param) {
  const Tab* requestedTab = Find(module);
  if (!requestedTab) return Dbg::LogError("getBtnByModule error, module:" + std::string(enumName(module)));
  const bool locked = requestedTab->button->IsLocked();
  // A locked tab resolves to the current one, so the rest runs as a switch to the page already
  // open. If no page is open yet, the call ends before the tip is shown.
  const EModule target = locked ? m_curTab : module;
  if (target == EModule::None) return;
  if (locked) UITips::Show(UIHelper::GetModuleUnlockDesc(module));

  const bool tabChanges = target != std::exchange(m_curTab, target);
  GetOrCreatePage(*Find(target));
  // Two slides at once would both write the scroll position.
  m_slideTween.kill();
  m_slideTween = TweenHelper::DoHorizontalNormalizedPos(m_scrollRect, ScrollPositionOf(target), kSlideTime);
  for (const Tab& tab : m_tabs) {
    if (!tab.panel) continue;
    tab.panel->root->SetActiveByGroup(tab.module == target);
    tab.panel->onSwitch(tab.module == target, param);
  }
  // Choosing the current tab again has passed on `param` by now, for example when gold is tapped
  // while the shop is open. Buttons and background stay as they are.
  if (!tabChanges) return;
  RefreshBottomBtn();
  RefreshBackGround();
}

float UIMainCity::ScrollPositionOf(EModule module) const {
  const auto tab = std::ranges::find(m_tabs, module, &Tab::module);
  // Five pages have four steps between them: Shop is at 0 / 4 = 0, Battle at 2 / 4 = 0.5 and
  // PowerUp at 4 / 4 = 1.
  return static_cast<float>(tab - m_tabs.begin()) / static_cast<float>(m_tabs.size() - 1);
}

// ---- tabs and background

void UIMainCity::RefreshBottomBtn() {
  // Four normal tabs and a selected one fill the design width: 4 * 206 + 256 = 1080. At a width of
  // 1620, the scale is 1.5 and the tabs are 309 and 384 wide.
  const float scale = root->node.width() / kDesignWidth;
  float left = 0;
  for (const Tab& tab : m_tabs) {
    const bool selected = tab.module == m_curTab;
    const float width = scale * (selected ? UIMainCityBtn::SelectedSize : UIMainCityBtn::NormalSize).x;
    tab.button->SetSelect(selected, left, width);
    left += width;
  }
}

void UIMainCity::RefreshBackGround() { m_backGround->SetColor(backgroundOf(m_curTab)); }

void UIMainCity::FitScreen() {
  // Cell size and layout come first, because the normalised scroll position must be applied to
  // pages that already have their new size.
  m_gridGroup->setCell(root->node.size());
  RefreshBottomBtn();
  layoutNow(m_scrollRect->node); // updates the positions of the pages
  m_scrollRect->setPosition({ScrollPositionOf(m_curTab), 0});
}

// ---- events

// Updates red dots at most once per frame, because the checks are expensive and events come in bursts.
void UIMainCity::OnUpdate(float) {
  // The mark is cleared even if the page does not exist yet. Nothing is lost, since
  // GetOrCreatePage sets it again.
  for (Tab& tab : m_tabs)
    if (std::exchange(tab.redDotStale, false) && tab.panel) tab.button->SetRedDot(tab.panel->NeedRedTip());
}

void UIMainCity::OnItemChange(const ItemChangeData& data) {
  for (Tab& tab : m_tabs) {
    // A module's number is also the id of the item that unlocks it, so receiving that item can
    // change the lock.
    if (data.item->itemId == static_cast<int>(tab.module)) tab.button->RefreshLock();
    tab.redDotStale = true;
  }
}
void UIMainCity::OnRefreshRedTip(EModule module) {
  if (Tab* tab = Find(buttonModuleOf(module))) tab->redDotStale = true;
}
void UIMainCity::OnRefreshNewFlag(EModule module) {
  // Without a page there is nobody to ask; GetOrCreatePage sets the flag later.
  if (const Tab* tab = Find(module); tab && tab->panel) tab->button->SetNewFlag(tab->panel->NeedNewTip());
}
void UIMainCity::OnSwitchToTab(const OnSwitchTabParams& params) { SwitchToTab(params.tab, params.args); }

// ---- targets of flying rewards

vec3 UIMainCity::GetModulePos(EModule module) {
  const auto city = Inst();
  if (!city) return {};
  const EModule buttonModule = buttonModuleOf(module);
  // Chip maps to PowerUp, which has a tab, so its icon is the target. Endless maps to Challenge,
  // which has none, so the fight page is asked, and created first if necessary.
  if (const Tab* tab = city->Find(buttonModule)) return tab->button->GetIconPosition();
  const auto fight = std::dynamic_pointer_cast<UIFightBase>(city->GetViewByModule(EModule::Battle));
  return fight ? fight->GetModulePos(buttonModule) : vec3();
}

vec3 UIMainCity::GetCurrencyPos(int itemId) {
  const auto city = Inst();
  if (!city) return {};
  if (const auto position = city->m_currency->tryGetPos(itemId)) return *position;
  const auto fight = std::dynamic_pointer_cast<UIFightBase>(city->GetViewByModule(EModule::Battle));
  return fight ? fight->GetCurrencyPos(itemId) : vec3();
}
