// For developers: the buffs and skills that the heroes have right now, and all skills for the taking. The battle stands
// still under them.
#pragma once

#include "game/shell/data_transfer.h"
#include "game/ui/model/ui_object.h"

// The battle fills both lists when it is asked for them (BattleEventCenter).
struct UIDebugRuntimeBuffs : UIObject {
  static void Show(std::vector<RuntimeBuffs> list);
  void Bind() override;
};
struct UIDebugRuntimeSkills : UIObject {
  static void Show(std::vector<RuntimeSkills> list);
  void Bind() override;
};

struct UIDebugSkill : UIObject {
  static void Show();
  void Bind() override;
};
