#include "game/scenes/scene_lobby.h"

#include "game/meta/data/saved_fight.h"
#include "game/meta/progression/comment_system.h"
#include "game/meta/progression/logger.h"
#include "game/meta/progression/patrol_system.h"
#include "game/meta/progression/stage_system.h"
#include "game/meta/shop/ad_system.h"
#include "game/meta/shop/package_system.h"
#include "game/meta/shop/purchase_system.h"
#include "game/scenes/fight_set_up.h"
#include "game/scenes/scene_loader.h"
#include "game/scenes/scene_login.h"
#include "game/shell/g.h"
#include "game/shell/game_init.h"
#include "game/shell/ui_sound.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_screens.h"
#include "game/ui/widgets/ui_dialog.h"
#include "game/ui/widgets/ui_reward_panel.h"

using namespace engine;

namespace {

// After this many resumes, a saved battle is deleted, because it may crash the game each time.
constexpr int kMaxResumes = 5;

// Asks whether to resume an unfinished battle. A battle that was already won resumes without a question, to show its
// result. Returns whether the battle starts.
Task<bool> askToResumeFight() {
  const std::shared_ptr<FightStruct> fight = Lobby::Fight::data();
  const std::shared_ptr<FightTempData> statistics = Lobby::Fight::statistics();
  if (!fight) co_return false;
  const bool resumedTooOften = fight->ResumeCt > kMaxResumes;
  if (resumedTooOften || !SanitizeFight(*fight, *statistics)) {
    Lobby::Fight::SetData(nullptr);
    if (!resumedTooOften) co_await UIDialog::Show(G::R("这场战斗无法开始。"), true);
    co_return false;
  }
  if (fight->Runtime.Won || co_await UIDialog::Choose(G::R("是否继续进行未结束的战斗?"))) {
    fight->FromResume = true;
    ++fight->ResumeCt;
    // Adds the gold from the ground here, because the resumed battle ends before the hero could collect it again.
    if (fight->Runtime.Won) fight->Runtime.PickGold += std::exchange(statistics->lyingGold, 0);
    Lobby::Fight::SetData(fight, statistics);
    co_return G::SceneManager->EnterFight(fight, statistics);
  }
  if (!StageSystem::PassFirst()) Lobby::Logger::LogFirstFight("cancelResume", 0, 0, 0, 0, {});
  Lobby::Fight::SetData(nullptr);
  co_return false;
}

Task<> grantUnfinishedPurchases() {
  const std::vector<ItemStruct> granted = co_await PurchaseSystem::GrantUnfinished();
  if (!granted.empty()) co_await UIRewardPanel::Show(granted);
}

} // namespace

void SceneLobby::OnInit() { Open(); }

Task<> SceneLobby::Open() {
  UISound::PlayBgm(EUISound::CityBgm);
  AdSystem::PreloadReward();
  co_await frames(2);
  if (std::exchange(SceneLogin::loginFlag, false)) {
    // Runs in the process scope, because the player may have left the lobby for a battle before the service answers.
    Scope::process().start(SceneLogin::LoginSdk);
    CommentSystem::OnLogin();
  }
  UIScreens::MainCity();
  GameInit::Fadeout();
  if (co_await askToResumeFight()) co_return;
  grantUnfinishedPurchases();
  PackageSystem::TryNextPackage();
  PatrolSystem::TryPatrolRefresh();
  if (endedChallenge_ == EChallengeType::None) TryPopupWindow();
  else UIScreens::Challenges(endedChallenge_);
  G::UIManager->TryNextQueue();
}

bool SceneLobby::TryPopupWindow() {
  if (!std::exchange(CommentSystem::ImmShowCommentFlag, false)) return false;
  CommentSystem::ShowAndroidComment();
  return true;
}
