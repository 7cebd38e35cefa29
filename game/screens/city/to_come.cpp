// Windows that the city's street leads to and that are not built yet: nothing opens.
#include "game/screens/activities/ui_sweep.h"
#include "game/screens/city/ui_attr_panel.h"
#include "game/screens/city/ui_change_gun.h"
#include "game/screens/city/ui_change_hero.h"

engine::Task<int> UIChangeHero::Show(int, bool, bool, bool) { return {}; }
engine::Task<int> UIChangeGun::Show(int, bool, bool) { return {}; }
void UIAttrPanel::Show(int, int) {}
void UISweep::Show(int, EDifficult) {}
