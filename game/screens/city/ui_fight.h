// The fight page: the missions as market stalls, who goes out tonight, and the way into the battle.
#pragma once

#include "game/screens/city/ui_fight_base.h"

struct UIFight : UIFightBase {
  void OnItemChange(const ItemChangeData& data) override;
  void onSwitch(bool isOn, const std::any& param) override;

  void Bind() override;
  void OnAwake();
};
