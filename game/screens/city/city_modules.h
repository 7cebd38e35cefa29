// Where the city's buttons lead to. Pages and windows put themselves here, each in its own source file; a module that
// nobody has put here has no page, or a button that does nothing.
//
//   CITY_PAGE(Shop, UIShop)
//   CITY_WINDOW(Patrol, UIPatrol::Show)
#pragma once

#include "game/meta/data/enums.h"
#include "game/screens/city/ui_main_city_tab.h"
#include "game/shell/g.h"
#include "game/ui/model/ui_manager.h"

#include <map>
#include <memory>

struct CityModules {
  using Page = std::shared_ptr<UIMainCityTab> (*)(engine::Node parent);

  static std::shared_ptr<UIMainCityTab> MakePage(EModule module, engine::Node parent); // null without one
  static void OpenWindow(EModule module);

  static bool AddPage(EModule module, Page page) { return pages()[module] = page; }
  static bool AddWindow(EModule module, engine::Handler<> show) {
    windows()[module] = std::move(show);
    return true;
  }

private:
  static std::map<EModule, Page>& pages();
  static std::map<EModule, engine::Handler<>>& windows();
};

#define CITY_PAGE(module, Class)                                                                                       \
  [[maybe_unused]] static const bool VT_JOIN(cityPage, __COUNTER__) =                                                  \
      CityModules::AddPage(EModule::module, [](engine::Node parent) -> std::shared_ptr<UIMainCityTab> {                \
        return G::UIManager->ShowWidget<Class>(parent);                                                                \
      });
#define CITY_WINDOW(module, ...)                                                                                       \
  [[maybe_unused]] static const bool VT_JOIN(cityWindow, __COUNTER__) =                                                \
      CityModules::AddWindow(EModule::module, __VA_ARGS__);
