// The main city: five pages side by side, the tabs that lead to them, and the player's money. All other windows of the
// lobby open over it.
#pragma once

#include "engine/scene/tween.h"
#include "game/meta/data/module.h"
#include "game/screens/city/ui_main_city_tab.h"

#include <any>
#include <array>
#include <memory>

struct ItemChangeData;
struct UIBackGround;
struct UICurrency;
struct UIMainCityBtn;
struct UIScrollRect;

struct SwitchTabParams { // of the event "SwitchToTab"
  EModule tab{};
  std::any args{};
};

struct UIMainCity : UIObject {
  using OnSwitchTabParams = SwitchTabParams;

  static std::shared_ptr<UIMainCity> Show();
  static std::shared_ptr<UIMainCity> Inst(); // null when no city is open

  // Goes to the page of a module, unless it is locked. `param` goes to the pages: an item's id (int) is where the shop
  // sells it.
  void SwitchToTab(EModule module, const std::any& param = {});
  std::shared_ptr<UIMainCityTab> GetViewByModule(EModule module); // null, after an error line, for others

  // Where what was won flies to, in the world of the windows; (0, 0, 0) when there is no such place.
  static engine::vec3 GetModulePos(EModule module);
  static engine::vec3 GetCurrencyPos(int itemId);

  void Bind() override;
  void OnAwake();
  void OnUpdate(float deltaTime) override;

private:
  struct Tab {
    EModule module{};
    std::shared_ptr<UIMainCityBtn> button;
    std::shared_ptr<UIMainCityTab> panel;
    bool made = false;
    bool redStale = false; // at the next frame
  };
  Tab* Find(EModule module);
  const std::shared_ptr<UIMainCityTab>& Page(Tab& tab); // made when it is first needed
  Task<> MakePages();
  void RefreshBottomBtn();
  void RefreshBackGround();
  void FitScreen();
  float ScrollPositionOf(EModule module) const; // of its page in the scroll view

  void OnItemChange(const ItemChangeData& data);
  void OnRefreshRedTip(EModule module);
  void OnRefreshNewFlag(EModule module);
  void OnSwitchToTab(const OnSwitchTabParams& params);
  void OnScreenSizeChange() { FitScreen(); }

  static inline std::weak_ptr<UIMainCity> inst;

  std::array<Tab, 5> m_tabs{{{EModule::Shop}, {EModule::Hero}, {EModule::Battle}, {EModule::Gun}, {EModule::PowerUp}}};
  Ref<UIGridLayoutGroup> m_gridGroup;
  Ref<UIScrollRect> m_scrollRect;
  std::shared_ptr<UICurrency> m_currency;
  Ref<UIBackGround> m_backGround;
  engine::Tween m_slide;
  EModule m_curTab{};
};
