/*
 * Shows the request to rate the game, either directly or as an entry in the UI queue. In the
 * queue, the window and the waiting task share a completion source, which OnDispose sets when the
 * window goes away. The button opens the store, waits, then asks CommentSystem for the reward and
 * shows it in place of this window.
 */
#include "game/screens/activities/ui_comment.h"

#include "engine/base/text.h"
#include "game/meta/data/activity_tables.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/module.h"
#include "game/meta/progression/comment_system.h"
#include "game/screens/city/city_modules.h"
#include "game/shell/busy_guard.h"
#include "game/shell/dbg.h"
#include "game/shell/hook.h"
#include "game/shell/lobby_manager.h"
#include "game/shell/remote_config.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_reward_icon.h"
#include "game/ui/widgets/ui_reward_panel.h"

using namespace engine;

WINDOW(UIComment, "UI/Lobby/UIComment")
CITY_WINDOW(Comment, UIComment::Show)

HOOK(CommentSystem::ShowWindow, UIComment::ShowInQueue)

void UIComment::Show() { G::UIManager->ShowWindow<UIComment>(UILayer::viewTop); }

void UIComment::ShowInQueue() {
  G::UIManager->AddToQueue([]() -> Task<> {
    const CompletionSource<> closed;
    // If the window couldn't be opened, no OnDispose will ever set the source. Setting it here
    // keeps the queue from waiting forever.
    if (!G::UIManager->ShowWindow<UIComment>(UILayer::viewTop, closed)) closed.set();
    co_await closed;
  });
}

void UIComment::Bind() {
  PopupWindow::Bind();
  findButton("Bg/BtnGo")->clicks.add([this] { OpenStore(); });
}

void UIComment::OnAwake(const CompletionSource<>& closed) {
  // Keeps the caller's source for OnDispose. A plain Show passes none, so a default one is set and
  // nobody waits for it.
  m_closed = closed;
  const CommentDeploy& row = CommentDeploy::GetDeploy();
  findText("Bg/Title/Text")->setText(ItemsDeploy::GetDeploy(int(EModule::Comment))->GetName());
  findText("Bg/Desc1")->setText(G::R(row.desc));
  findText("Bg/Desc2")->setText(G::R(row.desc2));
  for (const ItemStruct& reward : row.GetDrops()) UIRewardIcon::Create(findRect("Bg/Middle"), reward);
}

// The reward comes 2 s after the store was opened, because the store doesn't report whether the player has rated the
// game.
Task<> UIComment::OpenStore() {
  const BusyGuard guard(m_busy);
  // Further clicks during the wait do nothing, so the reward is requested once.
  if (!guard) co_return;
  LobbyManager::DoOpenURL(G::ios ? URLS::STORE_IOS() : URLS::STORE_ANDROID());
  co_await waitReal(2);
  const RpcResult result = CommentSystem::RpcCommentReward();
  // On an error the window stays open, so the player can press the button again.
  if (result.Ret != 1) co_return Dbg::LogError(formatText("CommentSystem.RpcCommentReward error, ret:{0}", result.Ret));
  close();
  UIRewardPanel::Show(result.Rewards);
}
