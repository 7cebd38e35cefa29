// What the thumbs touch in a battle: the stick, the hero's skill, and arrows at the edge to things that lie far away.
#pragma once

#include "engine/scene/tween.h"
#include "game/ui/model/ui_object.h"

struct UIDropItemArrow;
struct VirtualMoveJoystick;

struct UIBattle : UIObject {
  static std::shared_ptr<UIBattle> Show();

  // A skill with a button, or one that works by itself and only shows its cool-down. Without either there is no button.
  void InitSkill(int skillId, std::string_view skillIcon);
  void InitAutoSkill(int skillId, std::string_view skillIcon);
  // Seconds passed of the whole cool-down. Each counts for its own kind of skill alone.
  void SetSkillCD(float cur, float total);
  void SetSkillCDAuto(float cur, float total);
  void ShowMoveHint(); // until he does

  void Bind() override;
  void OnUpdate(float dt) override;

private:
  // An arrow and where it points to.
  struct UIDrowItemArrow {
    int DropItemId = 0;
    engine::vec3 WorldPos{0};
    Node Rect, Arrow; // the disc, and what turns around it
  };

  void ShowSkill(int skillId, std::string_view skillIcon, bool isAuto);
  void ShowCoolDown(float cur, float total);
  Task<> OnClickSkill();
  void HideMoveHintOnceMoving();
  void FollowDropItems();
  void PlaceArrows();
  UIDrowItemArrow MakeArrow(const UIDropItemArrow& item) const;

  int m_skillId = 0;
  bool m_autoSkill = false;
  std::vector<UIDrowItemArrow> _arrows;
  Ref<VirtualMoveJoystick> m_joystick;
  Ref<UIButton> m_btnSkill;
  Ref<UIImage> m_skillIcon, m_progress;
  Ref<UIElement> m_cover, m_glow, m_moveHint;
  engine::Tween m_moveHintTween;
  Node m_arrow; // what the others are copied from
};
