// The sign-in calendar: on each day on which the player opens the game, he can claim the next reward.
#pragma once

#include "game/meta/data/player_data.h"

enum class ESignStage : int { Get, Claim, Lock }; // already claimed; can be claimed today; available later

struct UISignData {
  int day = 0; // from 1
  ESignStage state{};
  std::vector<ItemStruct> rewards;
};

struct SignSystem {
  static std::vector<UISignData> GetSignList();
  static RpcResult RpcGetSignReward(); // -1: already claimed today, -2: no row for the day
  // Returns whether today's reward can be claimed. If so, the UI shows a red dot.
  static bool NeedRedTips();
};
