// Settings window. Each change is applied and saved immediately.
#pragma once

#include "game/ui/model/popup_window.h"

struct UISetting : PopupWindow {
  static void Show(bool inFight = false);

  void OnAwake(bool inFight);

private:
  void HideRow(const std::string& row);
  void ShowSlider(const std::string& row, float value, engine::Handler<float> onChange);
  void ShowSwitch(const std::string& row, bool isOn, engine::Handler<bool> onChange);
  Task<> OpenAccount();
  void ShowUid();
};
