// Asks players who enjoy the game to rate it: with a window and a reward, or through the store's own one.
#pragma once

#include "game/meta/data/player_data.h"

#include <functional>

struct CommentSystem {
  static CommentStruct& GetData();
  static void OnLogin();
  static void OnMissionWin(int missionId);
  static void TryShow();

  // ---- the offer, open for a day
  static bool CheckCanActive();
  static void Active();
  static void DisActive();
  static int64_t GetEndTime();                    // 0 once the reward is taken
  static RpcResult RpcCommentReward();            // -1: it is taken
  static inline std::function<void()> ShowWindow; // queues the rating window, which puts itself here

  // ---- the store's own window, where the web service asks for it
  static bool NeedImmShow();
  static inline bool ImmShowCommentFlag = false; // it is due as soon as the lobby has a moment
  static void ShowAndroidComment();
};
