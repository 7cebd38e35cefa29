#include "game/meta/progression/comment_system.h"

#include "game/meta/data/activity_tables.h"
#include "game/meta/data/module.h"
#include "game/meta/data/player.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/logger.h"
#include "game/services/google_review_mgr.h"
#include "game/shell/g.h"
#include "game/shell/game_event.h"
#include "game/shell/time_utils.h"

using Lobby::Logger;

namespace {

constexpr int64_t kMinPlayTime = 3600; // seconds of play before the player is first asked for a rating
// The player is not asked for a rating after victories up to this mission.
constexpr int kLastMissionWithoutRequest = 2;

bool isRequestDue() { return TimeUtils::IsOver(CommentSystem::GetData().lastTm, TimeUtils::DAY); }

// Returns whether the game has a page in the store, where it can be rated.
bool hasStorePage() { return !(G::ios ? URLS::STORE_IOS() : URLS::STORE_ANDROID()).empty(); }

} // namespace

CommentStruct& CommentSystem::GetData() {
  CommentStruct& data = Player::Get(&PlayerData::comment);
  TimeUtils::ClampToNow(data.lastTm);
  return data;
}

void CommentSystem::OnLogin() {
  if ((G::android || G::ios) && Player::Record().playTime > kMinPlayTime) TryShow();
}
void CommentSystem::OnMissionWin(int missionId) {
  if (missionId > kLastMissionWithoutRequest) TryShow();
}

void CommentSystem::TryShow() {
  if (!G::ios && NeedImmShow()) {
    ImmShowCommentFlag |= isRequestDue();
    return;
  }
  if (!hasStorePage() || !CheckCanActive()) return;
  Active();
  if (ShowWindow) ShowWindow();
  Logger::LogComment("show");
}

// ---- the reward for a rating

// Returns whether the reward for a rating can be offered. An offer that the player ignored is repeated after a day,
// even if DisActive was never called.
bool CommentSystem::CheckCanActive() { return GetData().get != 1 && isRequestDue(); }

// Starts the offer of a reward for rating the game. The offer ends after a day.
void CommentSystem::Active() {
  GetData().active = true;
  GetData().lastTm = TimeUtils::GetTimeStampSec();
  Player::Save(false);
}

// Ends the offer of a reward for rating the game.
void CommentSystem::DisActive() {
  GetData().active = false;
  GameEventCenter::Send(GameEvent::RefreshRedTip, EModule::Comment);
  Player::Save(false);
}

int64_t CommentSystem::GetEndTime() { return GetData().get == 1 ? 0 : GetData().lastTm + TimeUtils::DAY; }

RpcResult CommentSystem::RpcCommentReward() {
  if (GetData().get == 1) return {-1, {}};
  GetData().get = 1;
  RpcResult result{1, ItemsSystem::addItems(EReason::Comment, CommentDeploy::GetDeploy().GetDrops())};
  DisActive();
  Logger::LogComment("reward");
  return result;
}

// ---- the store's own dialog

// Returns whether the store's dialog replaces the game's rating window.
bool CommentSystem::NeedImmShow() { return G::android && G::Cfg.commentImm; }

void CommentSystem::ShowAndroidComment() {
  GetData().lastTm = TimeUtils::GetTimeStampSec();
  GoogleReviewMgr::Review([](bool) {});
  Logger::LogComment("show_imm");
  Player::Save(false);
}
