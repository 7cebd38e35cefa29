#include "game/meta/shop/passport_system.h"

#include "engine/base/fields.h"
#include "game/meta/data/pass_tables.h"
#include "game/meta/data/player.h"
#include "game/shell/dbg.h"

#include <algorithm>

float PassportSystem::GetPassportPermissionParam(EPassportPermission permission) {
  const PlayerData* data = Player::data();
  if (!data || !data->passport) return 0;
  for (const int column : data->passport->purchased) {
    const PassportDeploy* row = PassportDeploy::GetDeploy(static_cast<EPassportType>(column));
    if (!row || !std::ranges::count(row->permissions, permission)) continue;
    if (const PassportPermissionDeploy* found = PassportPermissionDeploy::GetDeploy(permission)) return found->param1;
    Dbg::LogError("PassportPermissionDeploy error, id:" + std::string(engine::enumName(permission)));
    return 0;
  }
  return 0;
}
