#include "game/screens/city/city_modules.h"

using namespace engine;

std::map<EModule, CityModules::Page>& CityModules::pages() {
  static std::map<EModule, Page> all;
  return all;
}
std::map<EModule, Handler<>>& CityModules::windows() {
  static std::map<EModule, Handler<>> all;
  return all;
}

std::shared_ptr<UIMainCityTab> CityModules::MakePage(EModule module, Node parent) {
  const auto page = pages().find(module);
  return page == pages().end() ? nullptr : page->second(parent);
}
void CityModules::OpenWindow(EModule module) {
  if (const auto window = windows().find(module); window != windows().end()) window->second();
}
