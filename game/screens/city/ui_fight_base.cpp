/*
 * Surrounds the fight page with buttons for the game's modules, a menu for further ones and the
 * player's level. MakeButtons creates an entry for each row of BtnModuleData, with either a
 * `button` on the page or a `menuButton` in the menu; other methods test `button` to tell them
 * apart. Events mostly just mark the buttons as stale, and OnUpdate does the costly refresh later.
 * Bind must come before OnAwake, and a derived class has to call both.
 */
#include "game/screens/city/ui_fight_base.h"

#include "engine/base/text.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/module.h"
#include "game/meta/progression/level_system.h"
#include "game/meta/progression/stage_system.h"
#include "game/screens/city/btn_module_data.h"
#include "game/screens/city/ui_btn_module.h"
#include "game/screens/city/ui_btn_other.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/motion/icon_hint_ani.h"
#include "game/ui/motion/tween_helper.h"

#include <algorithm>

using namespace engine;

namespace {
constexpr float kMenuSlideOffset = 1000, kMenuSlideTime = 0.25f;
} // namespace

void UIFightBase::Bind() {
  m_gridLeftBtn = findObject("GridBtnLeft");
  m_gridRightBtn = findObject("GridBtnRight");
  m_midLeft = bindWidget<UIBtnModule>("BtnLeft");
  m_midRight = bindWidget<UIBtnModule>("BtnRight");
  m_midRightGuide = findObject("BtnRight/Guide");
  m_btnOther = findButton("Top/BtnOthers");
  m_btnOtherRed = findObject("Top/BtnOthers/Red");
  m_btnOtherHint = m_btnOther->node.getOrAdd<IconHintAni>();
  m_panelOtherRoot = findObject("PanelOtherRoot");
  m_panelOthers = findObject("PanelOtherRoot/Grid");
  m_lvSlider = findSlider("Top/lv");
  m_lvText = findText("Top/lv/txt");
  // The resting position has to be read before the first slide moves the menu.
  m_panelOtherPos = m_panelOthers->node.anchoredPosition();
  m_btnOther->clicks.add([this] { m_panelOtherRoot->node.active() ? HideExtraPanel() : ShowExtraPanel(); });
  findButton("PanelOtherRoot/BtnBlack")->clicks.add([this] { HideExtraPanel(); });
}

void UIFightBase::OnAwake() {
  m_midRightGuide->SetActive(false);
  MakeButtons();
  RefreshButtons();
  HideExtraPanel();
  RefreshExp();
  GameEventCenter::Add(GameEvent::RefreshRedTip, this, &UIFightBase::MarkStale);
  // The handler is virtual, so UIFight receives the event in its override and has to pass it on to
  // this class.
  GameEventCenter::Add(GameEvent::OnItemChange, this, &UIFightBase::OnItemChange);
  GameEventCenter::Add(GameEvent::OnClickChallenge, this, &UIFightBase::OnClickChallenge);
  GameEventCenter::Add(GameEvent::FestivalEnd, this, &UIFightBase::OnFestivalEnd);
}

// ---- buttons

void UIFightBase::MakeButtons() {
  const auto initButton = [](const std::shared_ptr<UIBtnModule>& button, const BtnModuleData& data) {
    button->Init(data);
    return button;
  };
  for (const BtnModuleData& data : BtnModuleData::All()) {
    // The entry keeps a pointer to the row, so the table must live as long as the page.
    ModuleButton& entry = m_moduleButtons.emplace_back(ModuleButton{&data});
    switch (data.slot) {
    case EModuleBtnSlot::Left: entry.button = UIBtnModule::Show(m_gridLeftBtn->node, data); break;
    case EModuleBtnSlot::Right: entry.button = UIBtnModule::Show(m_gridRightBtn->node, data); break;
    // The two middle buttons are part of the template and are only filled with data, while those
    // at the sides are created.
    case EModuleBtnSlot::MidLeft: entry.button = initButton(m_midLeft, data); break;
    case EModuleBtnSlot::MidRight: entry.button = initButton(m_midRight, data); break;
    case EModuleBtnSlot::Extra:
      entry.menuButton = UIBtnOther::Show(m_panelOthers->node, data, [this] { HideExtraPanel(); });
      break;
    }
  }
  // The last entry has no separator line. This requires the table to end with a row for the menu,
  // since other entries have no `menuButton`.
  m_moduleButtons.back().menuButton->SetLineActive(false);
  RefreshDifficultIcon();
}

void UIFightBase::RefreshButtons() {
  bool anyRedDot = false;
  for (const ModuleButton& entry : m_moduleButtons) {
    if (entry.button) entry.button->Refresh();
    else anyRedDot |= entry.menuButton->Refresh();
  }
  m_btnOtherRed->SetActive(anyRedDot);
  m_btnOtherHint->EnableHint(anyRedDot);
}

// Updates the buttons at most once per frame, and only while the page is visible: a reward sends many events, and the
// checks are expensive.
void UIFightBase::OnUpdate(float deltaTime) {
  UIMainCityTab::OnUpdate(deltaTime);
  if (m_refreshTrigger.Fired()) MarkStale();
  // On a hidden page the flag stays set, and the refresh is made up for once the page is visible.
  if (m_buttonsStale && root->node.opacity() > 0) {
    // Cleared first, so that an event sent during the refresh marks the buttons again for the next
    // frame.
    m_buttonsStale = false;
    RefreshButtons();
  }
}

void UIFightBase::RefreshDifficultIcon() {
  switch (StageSystem::GetCurDifficult()) {
  case EDifficult::Hard: return m_midLeft->SetIcon("ItemIcon_Skull_2");
  case EDifficult::Evil: return m_midLeft->SetIcon("ItemIcon_Skull_Boss_Red");
  default: return m_midLeft->SetIcon("ItemIcon_Skill_DamageEnemy");
  }
}

// ---- the menu

void UIFightBase::ShowExtraPanel() {
  m_panelOtherRoot->SetActive(true);
  const Node menu = m_panelOthers->node;
  // Closing the menu doesn't stop its slide, so an old one may still be running when it is opened
  // again.
  TweenHelper::Kill(menu);
  // Starts 1000 units left of the resting place: with a resting x of 20, the menu slides from -980
  // to 20.
  menu.setAnchoredPosition(m_panelOtherPos - vec2(kMenuSlideOffset, 0));
  TweenHelper::DoAnchorPos(menu, m_panelOtherPos, kMenuSlideTime, {.ease = {Curve::Back, Side::Out}});
}
void UIFightBase::HideExtraPanel() { m_panelOtherRoot->SetActive(false); }

// ---- events

void UIFightBase::RefreshExp() {
  m_lvSlider->set(LevelSystem::GetLevelPercent());
  m_lvText->setText(formatText(G::R("{0}级"), LevelSystem::currLevel()));
}

void UIFightBase::OnItemChange(const ItemChangeData& data) {
  if (data.item->itemId == static_cast<int>(EValueType::Exp)) return RefreshExp();
  const ItemsDeploy* item = ItemsDeploy::GetDeploy(data.item->itemId);
  if (item && item->category == EItemCategory::Module) MarkStale();
  // The guide appears when the Endless item changes, and stays until OnClickChallenge hides it.
  if (data.item->itemId == static_cast<int>(EModule::Endless)) m_midRightGuide->SetActive(true);
}

void UIFightBase::OnClickChallenge() { m_midRightGuide->SetActive(false); }

void UIFightBase::OnFestivalEnd() {
  const auto festivalButton = std::ranges::find(m_moduleButtons, EModule::Festival,
                                                [](const ModuleButton& entry) { return entry.data->module; });
  if (festivalButton == m_moduleButtons.end()) return;
  // The festival entry must have a `button` on the page, not one in the menu.
  festivalButton->button->close();
  // Without its entry, RefreshButtons and GetModulePos no longer reach the closed button.
  m_moduleButtons.erase(festivalButton);
}

// ---- targets of flying rewards

vec3 UIFightBase::GetModulePos(EModule module) const {
  // A module in the menu has no visible button of its own, so its rewards fly to the button that
  // opens the menu.
  for (const ModuleButton& entry : m_moduleButtons)
    if (entry.data->module == module)
      return (entry.button ? entry.button->root->node : m_btnOther->node).worldPosition();
  Dbg::LogError("todo ui fight get module pos: " + std::string(enumName(module)));
  return {};
}

vec3 UIFightBase::GetCurrencyPos(int itemId) const {
  // Experience is the only currency with a target here. Others are logged and get the zero
  // position.
  if (itemId == static_cast<int>(EValueType::Exp)) return m_lvText->node.worldPosition();
  log(Log::Info, formatText("GetCurrencyPos error, type:{0}", enumName(static_cast<EValueType>(itemId))));
  return {};
}
