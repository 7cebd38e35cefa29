// Examples of the window of all challenges, and of windows that open from it.
#include "game/meta/data/module.h"
#include "game/meta/progression/challenge_system.h"
#include "game/meta/progression/endless_system.h"
#include "game/meta/progression/items_system.h"
#include "game/screens/activities/ui_buy_count.h"
#include "game/screens/activities/ui_challenge.h"
#include "game/screens/activities/ui_help.h"
#include "game/screens/activities/ui_slime_shop.h"
#include "game/screens/activities/ui_sweep.h"
#include "game/shell/g.h"
#include "game/shell/time_utils.h"
#include "tools/pictures/examples/examples.h"
#include "tools/pictures/examples/player.h"

namespace {

using Page = UIChallenge::ETabType;

// Creates a player who has played each challenge before.
void createChallenger() {
  // Set before the player is created, so that the setup below already runs with the server's time
  // marked as known.
  TimeUtils::HAS_SERVER_SYNC = true;
  // Must precede the changes below, which all edit the current player's data.
  pictures::createPlayer();
  ItemsSystem::AddItem(EReason::GM, EValueType::Slime, 640);
  ChallengeSystem::GetData(EChallengeType::Slime).best = 214;
  // These three types get difficulty 4 through SetDiff, while the other progress is written
  // straight into the data.
  for (const EChallengeType type : {EChallengeType::Gold, EChallengeType::Book, EChallengeType::Expedition})
    ChallengeSystem::SetDiff(4, type, ChallengeSystem::GetData(type));
  ChallengeSystem::GetData(EChallengeType::Expedition).weak = {{601, 60}};
  ChallengeSystem::GetData(EChallengeType::Daily).boxes = {{1, 2}, {2, 1}};
  // A reference, so the assignments change the stored data and not a copy.
  EndlessStruct& endless = EndlessSystem::GetData();
  endless.bestSec = 1284;
  endless.curr = 3;
  // An empty fight is enough here, as it makes the pointer non-null.
  endless.mid = std::make_unique<FightStruct>();
}

// Each call starts from a new challenger, so the pages don't depend on the order in which they are
// drawn.
void openChallenges(Page page) {
  createChallenger();
  UIChallenge::Show(page);
}

} // namespace

EXAMPLE("UIChallenge", [] { openChallenges(Page::Survivor); })
EXAMPLE("UIChallenge daily", [] { openChallenges(Page::Daily); })
EXAMPLE("UIChallenge farms", [] { openChallenges(Page::Farm); })
EXAMPLE("UIChallenge closed", [] {
  createChallenger();
  // Modules are held like items, so taking one of each away closes these two challenges. This must
  // follow createChallenger, which would otherwise replace the changed player.
  for (const EModule module : {EModule::Endless, EModule::SlimeChallenge})
    ItemsSystem::costItem(EReason::GM, module, 1);
  UIChallenge::Show(Page::Survivor);
})
EXAMPLE("UIHelp", [] {
  createChallenger();
  UIHelp::Show(G::R("1.无限生存模式，敌人强度将随着生存时间不断提升。") + "\n\n" +
               G::R("4.该模式无挑战次数与体力限制，可无限次进入挑战。"));
})
EXAMPLE("UISlimeShop", [] {
  createChallenger();
  UISlimeShop::Show();
})
EXAMPLE("UIBuyCount", [] {
  createChallenger();
  // The callback does nothing, since the picture only needs the open window.
  UIBuyCount::Show(EChallengeType::Daily, [] {});
})
EXAMPLE("UISweep", [] {
  createChallenger();
  UISweep::Show(202, EDifficult::Normal);
})
