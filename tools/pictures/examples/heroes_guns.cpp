// Examples of the city's pages for heroes and guns, and of windows that open from there.
#include "game/meta/data/module.h"
#include "game/meta/progression/items_system.h"
#include "game/screens/city/ui_attr_panel.h"
#include "game/screens/city/ui_change_gun.h"
#include "game/screens/city/ui_change_hero.h"
#include "game/screens/city/ui_gun.h"
#include "game/screens/city/ui_gun_info.h"
#include "game/screens/city/ui_gun_level_up.h"
#include "game/screens/city/ui_hero.h"
#include "game/screens/city/ui_hero_info.h"
#include "game/screens/city/ui_hero_level_up.h"
#include "game/screens/city/ui_hero_star_up.h"
#include "game/screens/city/ui_main_city.h"
#include "game/screens/city/ui_reward_hero_gun.h"
#include "tools/pictures/examples/examples.h"
#include "tools/pictures/examples/player.h"

namespace {

// The examples below reach other items by offsets from these ids: kHero + 1 is 602 and kGun + 2 is
// 503, both of which createPlayer hands out.
constexpr int kHero = 601, kGun = 501;

// Creates the player before the city is shown, because createPlayer ends by clearing the UI
// manager. The windows of the examples then open on top of the chosen page.
std::shared_ptr<UIMainCity> openPage(EModule module) {
  pictures::createPlayer();
  const auto city = UIMainCity::Show();
  city->SwitchToTab(module);
  return city;
}

} // namespace

EXAMPLE("UIHero", [] { openPage(EModule::Hero); })
EXAMPLE("UIGun", [] { openPage(EModule::Gun); })
EXAMPLE("UIHeroInfo", [] {
  openPage(EModule::Hero);
  UIHeroInfo::Show(kHero);
})
EXAMPLE("UIHeroLevelUp", [] {
  openPage(EModule::Hero);
  UIHeroLevelUp::Show(kHero);
})
EXAMPLE("UIHeroLevelUp late", [] {
  openPage(EModule::Hero);
  // Overrides the ra of 2 and the lv of 12 from createPlayer. Both must be set before Show, so
  // that the window opens with them.
  ItemsSystem::GetItem(kHero)->ra = 5;
  ItemsSystem::GetItem(kHero)->lv = 78;
  UIHeroLevelUp::Show(kHero);
})
EXAMPLE("UIHeroStarUp", [] {
  openPage(EModule::Hero);
  UIHeroStarUp::Show(kHero);
})
EXAMPLE("UIHeroStarUp last", [] {
  openPage(EModule::Hero);
  ItemsSystem::GetItem(kHero)->ra = 5;
  UIHeroStarUp::Show(kHero);
})
EXAMPLE("UIHeroStarUp Luna", [] { // the hero with the longest description of a star
  constexpr int kLuna = 612;
  openPage(EModule::Hero);
  // createPlayer doesn't hand out 612 by its id, so the hero is added first. GetItem is
  // dereferenced in the next step without a check.
  ItemsSystem::AddItem(EReason::GM, kLuna, 1);
  ItemsSystem::GetItem(kLuna)->ra = 2;
  UIHeroStarUp::Show(kLuna);
})
EXAMPLE("UIChangeHero", [] {
  openPage(EModule::Battle);
  UIChangeHero::Show(kHero);
})
EXAMPLE("UIGunInfo", [] {
  openPage(EModule::Gun);
  UIGunInfo::Show(kGun);
})
EXAMPLE("UIGunLevelUp", [] {
  openPage(EModule::Gun);
  UIGunLevelUp::Show(kGun);
})
EXAMPLE("UIChangeGun", [] {
  openPage(EModule::Battle);
  UIChangeGun::Show(kGun);
})
EXAMPLE("UIAttrPanel", [] {
  openPage(EModule::Battle);
  UIAttrPanel::Show(kHero, kGun);
})
EXAMPLE("UIRewardHeroGun", [] {
  pictures::createPlayer();
  // Opens without a city page, so nothing else lies behind the window.
  UIRewardHeroGun::Show(kHero + 1, true, 0);
})
EXAMPLE("UIRewardHeroGun gun", [] {
  pictures::createPlayer();
  UIRewardHeroGun::Show(kGun + 2, true, 0);
})
EXAMPLE("UIRewardHeroGun star", [] {
  pictures::createPlayer();
  // Uses a hero whom the player already has, and 3 instead of 0 as the last argument.
  UIRewardHeroGun::Show(kHero, true, 3);
})
