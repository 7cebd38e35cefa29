// The street around the stage list: the ways to all other screens, and the player's level.
#pragma once

#include "game/screens/city/btn_module_data.h"
#include "game/screens/city/ui_main_city_tab.h"

#include <memory>
#include <vector>

struct IconHintAni;
struct ItemChangeData;
struct UIBtnModule;
struct UIBtnOther;

struct UIFightBase : UIMainCityTab {
  engine::vec3 GetModulePos(EModule module) const; // of its button
  engine::vec3 GetCurrencyPos(int itemId) const;
  void ShowExtraPanel();
  void HideExtraPanel();
  void RefreshDifficultIcon();
  virtual void OnItemChange(const ItemChangeData& data);

  bool NeedRedTip() override { return false; } // its own buttons tell
  void Bind() override;

protected:
  void OnAwake();
};
