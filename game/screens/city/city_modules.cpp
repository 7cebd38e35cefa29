#include "game/screens/city/city_modules.h"

#include "engine/base/text.h"
#include "game/meta/data/module.h"
#include "game/shell/dbg.h"

#include <map>
#include <utility>

using namespace engine;

namespace {
// Function-local statics, because other static initialisers register their entries before main.
auto& pages() {
  static std::map<EModule, CityModules::Page> all;
  return all;
}
auto& windows() {
  static std::map<EModule, CityModules::Window> all;
  return all;
}
} // namespace

CityModules::Page CityModules::SetPage(EModule module, Page page) { return std::exchange(pages()[module], page); }
CityModules::Window CityModules::SetWindow(EModule module, Window show) {
  return std::exchange(windows()[module], std::move(show));
}

std::shared_ptr<UIMainCityTab> CityModules::MakePage(EModule module, Node parent) {
  const Page page = pages()[module];
  return page ? page(parent) : nullptr;
}
void CityModules::OpenWindow(EModule module) {
  const Window window = windows()[module];
  if (!window) return Dbg::LogError(formatText("no window is registered for module {0}", enumName(module)));
  window();
}
std::vector<EModule> CityModules::Windows() {
  std::vector<EModule> all;
  for (const auto& [module, window] : windows())
    if (window) all.push_back(module);
  return all;
}
