// What the thumbs touch in a battle: the stick, the hero's skill, and arrows at the edge to things that lie far away.
#pragma once

#include "game/ui/model/ui_object.h"

struct UIBattle : UIObject {
  static std::shared_ptr<UIBattle> Show();

  // A skill with a button, or one that works by itself and only shows its cool-down. Without either there is no button.
  void InitSkill(int skillId, std::string_view skillIcon);
  void InitAutoSkill(int skillId, std::string_view skillIcon);
  // Seconds passed of the whole cool-down. Each counts for its own kind of skill alone.
  void SetSkillCD(float cur, float total);
  void SetSkillCDAuto(float cur, float total);

  void Bind() override;
  void OnUpdate(float dt) override;
};
