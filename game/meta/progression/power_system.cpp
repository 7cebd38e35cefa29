#include "game/meta/progression/power_system.h"

#include "engine/base/maths.h"
#include "game/meta/data/login_system.h"
#include "game/meta/data/player.h"
#include "game/meta/data/stage_tables.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/shop/passport_system.h"
#include "game/shell/time_utils.h"

#include <algorithm>

void PowerSystem::OnUpdate(float dt) {
  if (!LoginSystem::m_inited || (_deltaTime += dt) <= 1) return;
  _deltaTime = 0;
  RefreshPower();
}

int PowerSystem::GetMaxPower() {
  const PowerDeploy* row = PowerDeploy::GetDeploy(1);
  return (row ? row->max : 0) +
         engine::toInt(PassportSystem::GetPassportPermissionParam(EPassportPermission::PowerMax));
}

void PowerSystem::RefreshPower() {
  PlayerData* data = TimeUtils::HAS_SERVER_SYNC ? Player::data() : nullptr;
  const PowerDeploy* row = PowerDeploy::GetDeploy(1);
  if (!data || !data->power || !row) return;
  TryRefreshDailyBuy();

  const int64_t now = TimeUtils::GetTimeStampSec();
  data->power->lastTm = std::min(data->power->lastTm, now); // a clock that was ahead must not stop it until then
  const int64_t elapsed = now - data->power->lastTm;
  const int64_t intervals = row->interval > 0 ? elapsed / row->interval : 0;
  if (intervals <= 0) return;
  const int64_t room = GetMaxPower() - ItemsSystem::GetItemCount(EValueType::Power);
  data->power->lastTm = now - elapsed % row->interval;
  if (room <= 0) return;
  ItemsSystem::AddItem(EReason::Power, EValueType::Power, static_cast<int>(std::min(intervals, room)));
  Player::Save(false);
}

void PowerSystem::TryRefreshDailyBuy() {
  PowerStruct& power = *Player::data()->power;
  const int64_t now = TimeUtils::GetTimeStampSec();
  if (TimeUtils::IsSameDayS(power.lastBuyTm, now)) return;
  power.todayCt = power.todayAd = 0;
  power.lastBuyTm = now;
  Player::Save(false);
}
