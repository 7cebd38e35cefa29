// What the city's signs lead to: patrol, bag, books, calendar, wheel, settings.
#include "game/screens/activities/ui_bag.h"
#include "game/screens/activities/ui_comment.h"
#include "game/screens/activities/ui_ios_reward.h"
#include "game/screens/activities/ui_language_select.h"
#include "game/screens/activities/ui_monster_library.h"
#include "game/screens/activities/ui_patrol.h"
#include "game/screens/activities/ui_quick_patrol.h"
#include "game/screens/activities/ui_roulette.h"
#include "game/screens/activities/ui_setting.h"
#include "game/screens/activities/ui_sign.h"
#include "game/screens/activities/ui_skill_library.h"
#include "game/shell/debug_gui.h"
#include "tools/pictures/examples/examples.h"
#include "tools/pictures/examples/player.h"

namespace {

template<class Window> void open() {
  pictures::meetPlayer();
  Window::Show();
}

} // namespace

EXAMPLE("UIPatrol", open<UIPatrol>)
EXAMPLE("UIQuickPatrol", open<UIQuickPatrol>)
EXAMPLE("UIBag", open<UIBag>)
EXAMPLE("UIMonsterLibrary", open<UIMonsterLibrary>)
EXAMPLE("UISkillLibrary", open<UISkillLibrary>)
EXAMPLE("UISign", open<UISign>)
EXAMPLE("UIRoulette", open<UIRoulette>)
EXAMPLE("UIComment", open<UIComment>)
EXAMPLE("UIIosReward", open<UIIosReward>)
EXAMPLE("UIGm", [] {
  pictures::meetPlayer();
  if (DebugGUI::TestButtons) DebugGUI::TestButtons();
})
EXAMPLE("UILanguageSelect", open<UILanguageSelect>)
EXAMPLE("UISetting", [] {
  pictures::meetPlayer();
  UISetting::Show();
})
