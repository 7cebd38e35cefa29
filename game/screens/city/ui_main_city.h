// The main city: five pages side by side, the tabs to switch between them, and counters for gold and diamonds. The
// lobby's other windows open in front of it.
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

struct SwitchTabParams { // argument of GameEvent::SwitchToTab
  EModule tab{};
  std::any args{};
};

struct UIMainCity : UIObject {
  using OnSwitchTabParams = SwitchTabParams;

  static std::shared_ptr<UIMainCity> Show();
  static std::shared_ptr<UIMainCity> Inst(); // null while no city is open

  // Opens the page of a module unless it is locked. `param` is passed to UIMainCityTab::onSwitch. For the shop, it can
  // be an item id (int): the shop then scrolls to the offers for that item.
  void SwitchToTab(EModule module, const std::any& param = {});
  // returns null and logs an error if the module has no page
  std::shared_ptr<UIMainCityTab> GetViewByModule(EModule module);

  // Return the world position to which rewards fly, (0, 0, 0) if there is none.
  static engine::vec3 GetModulePos(EModule module);
  static engine::vec3 GetCurrencyPos(int itemId);

  void Bind() override;
  void OnAwake();
  void OnUpdate(float deltaTime) override;

private:
  struct Tab {
    EModule module{};
    std::shared_ptr<UIMainCityBtn> button;
    std::shared_ptr<UIMainCityTab> panel; // the module's page
    bool pageCreated = false;
    bool redDotStale = false; // updates the tab's red dot in the next frame
  };
  Tab* Find(EModule module);
  const std::shared_ptr<UIMainCityTab>& GetOrCreatePage(Tab& tab);
  Task<> MakePages();
  void RefreshBottomBtn();
  void RefreshBackGround();
  void FitScreen();
  float ScrollPositionOf(EModule module) const; // normalised scroll position of the page, 0 to 1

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
  engine::Tween m_slideTween;
  EModule m_curTab{};
};
