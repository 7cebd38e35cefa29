/*
 * Runs the controls on the screen and exchanges data with the battle through DataTransfer: item
 * positions and the hero's position are read from there, and a tap on the skill button is queued
 * there as an event. OnUpdate drives the joystick, the hint and the arrows, while the skill button
 * reacts to calls and clicks. SyncArrows must run before PlaceArrows, so that new arrows are
 * placed in the frame in which they appear.
 */
#include "game/screens/battle/ui_battle.h"

#include "engine/base/maths.h"
#include "engine/device/device.h"
#include "game/combat/presentation/camera.h"
#include "game/shell/battle_tables.h"
#include "game/shell/data_transfer.h"
#include "game/shell/g.h"
#include "game/shell/move_stick.h"
#include "game/shell/pause_helper.h"
#include "game/shell/virtual_move_joystick.h"
#include "game/ui/model/ui_image.h"
#include "game/ui/model/ui_manager.h"

#include <algorithm>
#include <cmath>

using namespace engine;

WINDOW(UIBattle, "UI/Battle/UIBattle")

std::shared_ptr<UIBattle> UIBattle::Show() { return G::UIManager->ShowWindow<UIBattle>(UILayer::main); }

void UIBattle::Bind() {
  m_joystick = find<VirtualMoveJoystick>("root/MoveJoystick");
  m_btnSkill = findButton("IconSkill");
  m_skillIcon = findImage("IconSkill/Mask/Icon");
  m_progress = findImage("IconSkill/progress/pro");
  m_coolDownCover = findObject("IconSkill/progress/mask");
  m_glow = findObject("IconSkill/effect");
  m_moveHint = findObject("HowToWalk");
  m_arrowTemplate = findRect("DropItem");
  m_btnSkill->SetActive(false);
}

void UIBattle::OnUpdate(float) {
  m_joystick->setEnabled(!PauseHelper::isPausing());
  HideMoveHintOnceMoving();
  SyncArrows();
  PlaceArrows();
}

// ---- joystick hint

void UIBattle::ShowMoveHint() {
  constexpr float kSwayDistance = 36, kSwayTime = 1.6f;
  m_moveHint->SetActive(true);
  // One run of the tween covers a full sine wave: the knob is at 36 after a quarter, at -36 after
  // three quarters and back at 0 at the end, so the restart shows no jump.
  const auto sway = [knob = m_joystick->Fore](float progress) {
    knob.setLocalPosition({kSwayDistance * sine(progress * 2 * kPi), 0, 0});
  };
  m_moveHintTween = play(m_joystick->Fore, {{.seconds = kSwayTime, .ease = {Curve::Linear}, .step = sway}},
                         {.repeat = Repeat::Restart});
}

void UIBattle::HideMoveHintOnceMoving() {
  // The tween also tells whether a hint was started; without one the knob is left alone. It is
  // killed before the knob is reset, or its next step could move the knob again.
  if (!m_moveHintTween || MoveStick::Mode != EMoveJoyMode::Walk) return;
  m_moveHintTween.kill();
  m_joystick->Fore.setLocalPosition({}); // otherwise the knob keeps its animated position until the next touch
  m_moveHint->SetActive(false);
}

// ---- skill button

void UIBattle::InitSkill(int skillId, std::string_view skillIcon) {
  ShowSkill(skillId, skillIcon, false);
  m_btnSkill->clicks.set([this] { return OnClickSkill(); });
}
void UIBattle::InitAutoSkill(int skillId, std::string_view skillIcon) {
  ShowSkill(skillId, skillIcon, true);
  // Removes a handler that an earlier InitSkill may have set, so that a tap on an automatic skill
  // sends no event.
  m_btnSkill->clicks.clear();
}

void UIBattle::ShowSkill(int skillId, std::string_view skillIcon, bool isAuto) {
  m_skillId = skillId;
  m_autoSkill = isAuto;
  m_skillIcon->SetSprite(skillIcon);
  // A manual skill starts ready, with a full ring and a glow. An automatic one starts with an
  // empty ring until its first cool-down report.
  m_coolDownCover->SetActive(false);
  m_glow->SetActive(!isAuto);
  m_progress->amount = isAuto ? 0 : 1;
  m_btnSkill->SetActive(true);
}

void UIBattle::SetSkillCD(float cur, float total) {
  if (!m_autoSkill) ShowCoolDown(cur, total);
}
void UIBattle::SetSkillCDAuto(float cur, float total) {
  if (m_autoSkill) ShowCoolDown(cur, total);
}
void UIBattle::ShowCoolDown(float cur, float total) {
  // `cur` counts up: 3 of 12 seconds fill a quarter of the ring. Once `cur` reaches `total` the
  // skill is ready, which also covers 0 of 0 without a division.
  const bool coolingDown = cur < total;
  m_coolDownCover->SetActive(coolingDown);
  m_glow->SetActive(!coolingDown);
  m_progress->amount = coolingDown ? cur / total : 1;
}

// Disables the button for 2 s, because the battle reports the cool-down with a delay.
Task<> UIBattle::OnClickSkill() {
  constexpr float kClickCooldown = 2;
  DataTransfer::ToBattleEvents.push_back({EEventCommand::ClickSkillJoystick});
  m_btnSkill->node.setInteractive(false);
  co_await wait(kClickCooldown);
  // The window may have been disposed during the wait; its button is then left alone.
  if (!disposed) m_btnSkill->node.setInteractive(true);
}

// ---- arrows to distant items

void UIBattle::SyncArrows() {
  const auto showsItem = [](const UIDrowItemArrow& arrow, const UIDropItemArrow& item) {
    return arrow.DropItemId == item.DropItemId && arrow.WorldPos == item.Position;
  };
  const std::vector<UIDropItemArrow>& items = DataTransfer::DropItemArrows;
  // Compares ids, positions and order. While nothing changed, no nodes are cloned; any difference
  // rebuilds all arrows.
  if (std::ranges::equal(_arrows, items, showsItem)) return;
  for (const UIDrowItemArrow& arrow : _arrows) arrow.Rect.destroy();
  _arrows.clear();
  for (const UIDropItemArrow& item : items) _arrows.push_back(MakeArrow(item));
}

UIBattle::UIDrowItemArrow UIBattle::MakeArrow(const UIDropItemArrow& item) const {
  const Node disc = m_arrowTemplate.clone(root->node);
  // An item without a table row keeps the icon of the template.
  if (const DropItemDeploy* row = DropItemDeploy::GetDeploy(item.DropItemId))
    disc.find<UIImage>("Icon")->SetSprite(row->UIIcon);
  return {item.DropItemId, item.Position, disc, disc.find("Arrow")};
}

// Places the arrows of items outside the screen on an ellipse below the head-up display.
void UIBattle::PlaceArrows() {
  constexpr float kFromSide = 150, kFromTop = 250;
  const Ref<Camera> camera = Combat::MainCamera::Main();
  if (!camera) return;
  const vec2 screen(device().info.width, device().info.height);
  const vec3 hero = DataTransfer::PlayerPos;
  const vec2 heroOnScreen = camera->toScreen(hero), halfSize = root->node.size() * 0.5f;
  for (const UIDrowItemArrow& arrow : _arrows) {
    // The item is projected at the hero's depth, whatever its own z is.
    const vec2 itemOnScreen = camera->toScreen({arrow.WorldPos.x, arrow.WorldPos.y, hero.z});
    const bool visible =
        itemOnScreen.x >= 0 && itemOnScreen.y >= 0 && itemOnScreen.x <= screen.x && itemOnScreen.y <= screen.y;
    arrow.Rect.setActive(!visible);
    if (visible) continue;
    // Two directions are needed: the arrow turns along the line from the hero to the item, while
    // the disc is placed along the line from the screen's centre. An item at the centre is visible
    // and was skipped above, so that direction is not zero.
    const vec2 fromHero = normalizeOrZero(itemOnScreen - heroOnScreen),
               fromCenter = normalizeOrZero(itemOnScreen - screen * 0.5f);
    // With a half size of 540 x 960 the axes are 390 x 710 in the upper half and 390 x 810 in the
    // lower. The direction (1, 0) then has the scaled length 1/390, and dividing by it puts the
    // disc at (390, 0), exactly on the ellipse.
    const vec2 axes = halfSize - vec2(kFromSide, fromCenter.y > 0 ? kFromTop : kFromSide);
    arrow.Arrow.setAngleZ(glm::degrees(std::atan2(-fromHero.x, fromHero.y)));
    arrow.Rect.setAnchoredPosition(fromCenter / glm::length(fromCenter / axes));
  }
}
