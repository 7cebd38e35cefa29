/*
 * Keeps two registries, one of page factories and one of window openers, both keyed by module. The
 * registration macros fill them during static initialisation, and the city screens read them later
 * through MakePage and OpenWindow.
 */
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
  static std::map<EModule, CityModules::PageFactory> all;
  return all;
}
auto& windows() {
  static std::map<EModule, CityModules::WindowOpener> all;
  return all;
}
} // namespace

CityModules::PageFactory CityModules::SetPage(EModule module, PageFactory factory) {
  // A module's first registration returns null, because operator[] creates an empty entry.
  // Registering again replaces the entry and returns the old one.
  return std::exchange(pages()[module], factory);
}
CityModules::WindowOpener CityModules::SetWindow(EModule module, WindowOpener opener) {
  return std::exchange(windows()[module], std::move(opener));
}

std::shared_ptr<UIMainCityTab> CityModules::MakePage(EModule module, Node parent) {
  const PageFactory factory = pages()[module];
  return factory ? factory(parent) : nullptr;
}
void CityModules::OpenWindow(EModule module) {
  // Looking up an unknown module leaves an empty entry in the map. The opener is copied, so the
  // call does not depend on the map entry.
  const WindowOpener opener = windows()[module];
  if (!opener) return Dbg::LogError(formatText("no window is registered for module {0}", enumName(module)));
  opener();
}
std::vector<EModule> CityModules::Windows() {
  std::vector<EModule> all;
  // Skips the empty entries that failed lookups leave behind. The result is sorted by module
  // value, not by order of registration.
  for (const auto& [module, opener] : windows())
    if (opener) all.push_back(module);
  return all;
}
