#include "game/meta/shop/vip_system.h"

#include "game/meta/data/pass_tables.h"
#include "game/meta/data/player.h"
#include "game/shell/time_utils.h"

bool VipSystem::InVip() {
  const PlayerData* data = Player::data();
  return data && data->vip && data->vip->inVip && TimeUtils::GetTimeStampSec() < data->vip->endTime;
}

bool VipSystem::CheckHasPermission(EVipPermission permission) {
  return InVip() && VipPermissionDeploy::GetDeploy(static_cast<int>(permission));
}

float VipSystem::GetPermissionParam(EVipPermission permission) {
  const VipPermissionDeploy* row = VipPermissionDeploy::GetDeploy(static_cast<int>(permission));
  return row ? row->param1 : 0;
}
