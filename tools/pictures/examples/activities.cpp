// Examples of windows that open from the city's buttons: patrol, bag, books, calendar, wheel, settings.
#include "game/screens/activities/ui_account.h"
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
#include "game/services/desktop_ports.h"
#include "game/shell/g.h"
#include "game/ui/widgets/debug_gui.h"
#include "testkit/scripted_ports.h"
#include "tools/pictures/examples/examples.h"
#include "tools/pictures/examples/player.h"

namespace {

// Suits windows whose Show needs no arguments. The player is created first, so that the window
// finds its data when it opens.
template<class Window> void open() {
  pictures::createPlayer();
  Window::Show();
}

// The user decides which state of the window appears: one example passes only a uid, another an
// account linked to Google. The scripted port must be in place before Show, so that the window
// meets this user and not a real sign-in.
void openAccount(const User& user) {
  pictures::createPlayer();
  G::android = true; // phones offer more ways to sign in
  const auto accounts = std::make_shared<ScriptedAccounts>();
  accounts->user = user;
  Ports::Accounts = accounts;
  UIAccount::Show();
}

} // namespace

// Entries with open<> start from a newly created player. Those that pass a Show function directly
// create none here.
EXAMPLE("UIPatrol", open<UIPatrol>)
EXAMPLE("UIQuickPatrol", open<UIQuickPatrol>)
EXAMPLE("UIBag", UIBag::Show) // shows the late-game player, who has many items
EXAMPLE("UIMonsterLibrary", UIMonsterLibrary::Show)
EXAMPLE("UISkillLibrary", open<UISkillLibrary>)
EXAMPLE("UISign", open<UISign>)
EXAMPLE("UIRoulette", open<UIRoulette>)
EXAMPLE("UIComment", open<UIComment>)
EXAMPLE("UIIosReward", open<UIIosReward>)
EXAMPLE("UIGm", [] {
  pictures::createPlayer();
  // TestButtons may be unset, and calling it then would fail. In that case the example opens
  // nothing.
  if (DebugGUI::TestButtons) DebugGUI::TestButtons();
})
EXAMPLE("UILanguageSelect", open<UILanguageSelect>)
EXAMPLE("UISetting", [] {
  pictures::createPlayer();
  UISetting::Show();
})
EXAMPLE("UIAccount", [] { openAccount({.uid = "guest"}); })
EXAMPLE("UIAccount-linked", [] { openAccount({"anna", false, {EProvider::Google}}); })
EXAMPLE("UIAccount-alone", [] { // on a machine without a way to sign in
  // Replaces the port as well as the player, because an earlier example in the same run may have
  // left its scripted accounts there.
  pictures::createPlayer();
  Ports::Accounts = std::make_shared<LocalAccounts>();
  UIAccount::Show();
})
