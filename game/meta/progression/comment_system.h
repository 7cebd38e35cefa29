// Asks players to rate the game: in a window of the game with a reward, or in the store's own dialog.
#pragma once

#include "game/meta/data/player_data.h"

#include <functional>

// In the code, "comment" means a rating in the store.
struct CommentSystem {
  static CommentStruct& GetData();
  static void OnLogin();
  static void OnMissionWin(int missionId);
  // Shows the rating window, or the store's own dialog, if it is time to ask.
  static void TryShow();

  // ---- the reward for a rating, which is offered for one day
  // Returns whether the reward can be offered: it is not claimed yet, and the player was last asked for a rating at
  // least a day ago.
  static bool CheckCanActive();
  // Start and end the offer of the reward.
  static void Active();
  static void DisActive();
  static int64_t GetEndTime();                    // end of the offer; 0 once the reward is claimed
  static RpcResult RpcCommentReward();            // -1: already claimed
  static inline std::function<void()> ShowWindow; // queues the rating window; set by the UI

  // ---- the store's own dialog, if the web service enables it
  // Returns whether the store's dialog replaces the game's own rating window.
  static bool NeedImmShow();
  static inline bool ImmShowCommentFlag = false; // if true, the lobby shows the dialog as soon as it is idle
  static void ShowAndroidComment();              // opens the dialog
};
