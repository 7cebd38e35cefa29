// Controls of a battle: joystick, skill button, and arrows at the screen's edge that point to distant items.
#pragma once

#include "engine/scene/tween.h"
#include "game/ui/model/ui_object.h"

struct UIDropItemArrow;
struct VirtualMoveJoystick;

struct UIBattle : UIObject {
  static std::shared_ptr<UIBattle> Show();

  // InitSkill shows the hero's manual skill as a button. InitAutoSkill shows his automatic skill, of which only the
  // cool-down is visible. Until one of them is called, no skill is shown.
  void InitSkill(int skillId, std::string_view skillIcon);
  void InitAutoSkill(int skillId, std::string_view skillIcon);
  // Update the cool-down with its elapsed and total seconds. SetSkillCD affects only a skill with a button,
  // SetSkillCDAuto only an automatic one.
  void SetSkillCD(float cur, float total);
  void SetSkillCDAuto(float cur, float total);
  void ShowMoveHint(); // shown until the player uses the joystick

  void Bind() override;
  void OnUpdate(float dt) override;

private:
  // An arrow at the edge of the screen that points to a distant item.
  struct UIDrowItemArrow {
    int DropItemId = 0;
    engine::vec3 WorldPos{0};
    Node Rect, Arrow; // the disc with the item's icon, and the arrow that rotates around it
  };

  void ShowSkill(int skillId, std::string_view skillIcon, bool isAuto);
  void ShowCoolDown(float cur, float total);
  Task<> OnClickSkill();
  void HideMoveHintOnceMoving();
  void SyncArrows();
  void PlaceArrows();
  UIDrowItemArrow MakeArrow(const UIDropItemArrow& item) const;

  int m_skillId = 0;
  bool m_autoSkill = false;
  std::vector<UIDrowItemArrow> _arrows;
  Ref<VirtualMoveJoystick> m_joystick;
  Ref<UIButton> m_btnSkill;
  Ref<UIImage> m_skillIcon, m_progress; // m_progress shows the cool-down
  Ref<UIElement> m_coolDownCover, m_glow, m_moveHint;
  engine::Tween m_moveHintTween;
  Node m_arrowTemplate; // copied for each arrow
};
