// Maps modules to the pages and windows that the city's buttons open. Each page or window registers itself in its own
// source file. The page of an unregistered module stays empty, and its button logs an error.
//
//   CITY_PAGE(Shop, UIShop)
//   CITY_WINDOW(Patrol, UIPatrol::Show)
#pragma once

#include "game/meta/data/module.h"
#include "game/screens/city/ui_main_city_tab.h"
#include "game/shell/g.h"
#include "game/ui/model/ui_manager.h"

#include <memory>
#include <vector>

struct CityModules {
  using PageFactory = std::shared_ptr<UIMainCityTab> (*)(engine::Node parent);
  using WindowOpener = engine::Handler<>;

  // SetPage and SetWindow return the previous entry.
  static PageFactory SetPage(EModule module, PageFactory factory);
  static WindowOpener SetWindow(EModule module, WindowOpener opener);

  static std::shared_ptr<UIMainCityTab> MakePage(EModule module, engine::Node parent); // null if no page is registered
  static void OpenWindow(EModule module);
  static std::vector<EModule> Windows(); // modules with a registered window
};

#define CITY_PAGE(module, Class)                                                                                       \
  [[maybe_unused]] static const auto VT_JOIN(cityPage, __COUNTER__) =                                                  \
      CityModules::SetPage(EModule::module, [](engine::Node parent) -> std::shared_ptr<UIMainCityTab> {                \
        return G::UIManager->ShowWidget<Class>(parent);                                                                \
      });
#define CITY_WINDOW(module, ...)                                                                                       \
  [[maybe_unused]] static const auto VT_JOIN(cityWindow, __COUNTER__) =                                                \
      CityModules::SetWindow(EModule::module, __VA_ARGS__);
