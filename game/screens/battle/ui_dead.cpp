/*
 * Asks the player for a decision and delivers it through a CompletionSource. Show returns the task
 * at once, and it completes when one of the handlers set in OnAwake closes the window and sets the
 * result. Viewing the attributes gives no answer and leaves the question open.
 */
#include "game/screens/battle/ui_dead.h"

#include "engine/base/text.h"
#include "game/meta/data/enums.h"
#include "game/scenes/scene_fight.h"
#include "game/screens/battle/ui_pause.h"
#include "game/screens/battle/watch_ad.h"
#include "game/shell/g.h"
#include "game/shell/hook.h"
#include "game/shell/ui_sound.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"

using namespace engine;

WINDOW(UIDead, "UI/Battle/UIDead")
HOOK(FightScreens::Dead, UIDead::Show)

Task<bool> UIDead::Show(const std::shared_ptr<SceneFight>& fight, int leftCount) {
  const CompletionSource<bool> result;
  G::UIManager->ShowWindow<UIDead>(UILayer::view, fight, leftCount, result);
  return result.task();
}

void UIDead::OnAwake(const std::shared_ptr<SceneFight>& fight, int leftCount, const CompletionSource<bool>& result) {
  // Builds the handler for either answer. It holds its own copy of `result`, as it runs long after
  // OnAwake has returned.
  const auto answer = [this, result](bool revive) {
    return [this, result, revive] {
      close();
      result.set(revive);
    };
  };
  // If the configured limit is 3, mission 3 is free on normal difficulty and mission 4 needs an
  // ad. Other difficulties need one in each mission.
  const bool isFree = fight->Difficult() == static_cast<int>(EDifficult::Normal) && fight->MissionId() <= G::Cfg.revive;
  const Ref<UIButton> freeRevive = findButton("UIBtnFree"), adRevive = findButton("UIBtnAd");
  freeRevive->SetActive(isFree);
  adRevive->SetActive(!isFree);
  freeRevive->clicks.set(answer(true));
  adRevive->clicks.set([this, revive = Handler<>(answer(true))] { return WatchAdForRevive(revive); });
  findButton("BtnExit")->clicks.set(answer(false));
  // A weak pointer, so that this handler does not keep the battle alive.
  findButton("BtnAttr")->clicks.set([weakFight = std::weak_ptr(fight)] {
    if (const auto fight = weakFight.lock()) UIPause::Show(fight, true);
  });
  findText("LeftCount")->setText(formatText(G::R("本场战斗剩余{0}次"), leftCount));
  UISound::Play(EUISound::Dead);
}

Task<> UIDead::WatchAdForRevive(Handler<> onWatched) {
  // If the ad does not count as watched, no answer is given and the player can choose again.
  if (co_await WatchAd(*this, EAdScene::Revive)) onWatched();
}
