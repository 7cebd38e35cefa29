/*
 * Keeps the player's place in the sign-in calendar and hands out its rewards. `day` is the
 * position of the current reward, counted from 0, and `get` tells whether it is claimed. The
 * methods of SignSystem start with refreshedData, which moves on to the next reward on a new day,
 * so even a query can change and save the data.
 */
#include "game/meta/progression/sign_system.h"

#include "game/meta/data/activity_tables.h"
#include "game/meta/data/module.h"
#include "game/meta/data/player.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/logger.h"
#include "game/shell/game_event.h"
#include "game/shell/time_utils.h"

namespace {

// The calendar advances only after a reward was claimed, so the player misses no reward on days without a login.
SignStruct& refreshedData() {
  SignStruct& data = Player::Get(&PlayerData::sign);
  if (TimeUtils::ResetIfElapsed(data.lastTm, EPeriod::Day) && data.get) {
    data.get = false;
    ++data.day;
    Player::Save(false);
  }
  // Waits until `get` is false, so that the last reward still shows as claimed on its own day.
  // With getMaxDay() 7, a claimed day 6 becomes 7 on the next day and then 0.
  if (!data.get && data.day >= SignDeploy::getMaxDay()) data.day = 0;
  return data;
}

} // namespace

std::vector<UISignData> SignSystem::GetSignList() {
  const SignStruct& data = refreshedData();
  std::vector<UISignData> list;
  for (const SignDeploy* row : SignDeploy::SortedBy(&SignDeploy::id)) {
    const int day = static_cast<int>(list.size());
    const bool claimed = day < data.day || (day == data.day && data.get);
    const ESignStage state = claimed ? ESignStage::Get : day == data.day ? ESignStage::Claim : ESignStage::Lock;
    list.push_back({day + 1, state, row->GetDrops()});
  }
  return list;
}

bool SignSystem::NeedRedTips() { return !refreshedData().get && SignDeploy::getMaxDay() > 0; }

RpcResult SignSystem::RpcGetSignReward() {
  SignStruct& data = refreshedData();
  if (data.get) return {-1, {}};
  // The ids of the rows count from 1, so day 2 needs the row with id 3.
  const SignDeploy* row = SignDeploy::GetDeploy(data.day + 1);
  if (!row) return {-2, {}};
  data.get = true;
  RpcResult result{1, ItemsSystem::addItems(EReason::Sign, row->GetDrops())};
  GameEventCenter::Send(GameEvent::RefreshRedTip, EModule::Sign);
  Lobby::Logger::LogSign(row->id);
  return result;
}
