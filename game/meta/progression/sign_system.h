// The calendar: a reward for each day on which the player comes, one after the other.
#pragma once

#include "game/meta/data/player_data.h"

enum class ESignStage : int { Get, Claim, Lock }; // taken, to be taken now, later

struct UISignData {
  int day = 0; // from 1
  ESignStage state{};
  std::vector<ItemStruct> rewards;
};

struct SignSystem {
  static std::vector<UISignData> GetSignList();
  static RpcResult RpcGetSignReward(); // -1: today's is taken, -2: there is none
  static bool NeedRedTips();
};
