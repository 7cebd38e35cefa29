// The main city: five pages side by side, the tabs that lead to them, and the player's money. Everything else of the
// lobby opens over it.
#pragma once

#include "game/meta/data/enums.h"
#include "game/screens/city/ui_main_city_tab.h"

#include <any>
#include <array>
#include <memory>

struct ItemChangeData;
struct UIBackGround;
struct UICurrency;
struct UIMainCityBtn;
struct UIScrollRect;

struct UIMainCity : UIObject {
  struct OnSwitchTabParams { // of the event "SwitchToTab"
    EModule tab{};
    std::any args{};
  };

  static std::shared_ptr<UIMainCity> Show();
  static std::shared_ptr<UIMainCity> Inst() { return inst.lock(); } // null when no city is open

  // The page of a module; a locked one stays closed. `param` goes to the pages: an item's id (int) shows where the shop
  // sells it.
  void SwitchToTab(EModule module, const std::any& param = {});
  std::shared_ptr<UIMainCityTab> GetViewByModule(EModule module) const; // null, after an error line, for others

  // Where what was won flies to, in the world of the windows; (0, 0, 0) when there is no such place.
  static engine::vec3 GetModulePos(EModule module);
  static engine::vec3 GetCurrencyPos(int itemId);

  void Bind() override;
  void OnAwake();

private:
  struct BottomBtnModuleData {
    EModule module{};
    std::shared_ptr<UIMainCityBtn> button;
    std::shared_ptr<UIMainCityTab> panel;
  };
  static inline std::weak_ptr<UIMainCity> inst;

  std::array<BottomBtnModuleData, 5> tabMap;
  Ref<UIGridLayoutGroup> m_gridGroup;
  Ref<UIScrollRect> m_scrollRect;
  std::shared_ptr<UICurrency> m_currency;
  Ref<UIBackGround> m_backGround;
  EModule m_curTab{};
};
