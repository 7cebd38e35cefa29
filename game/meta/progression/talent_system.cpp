#include "game/meta/progression/talent_system.h"

#include "game/meta/data/player.h"
#include "game/meta/data/powerup_tables.h"

int TalentSystem::GetTalentLevel(ETalentId talent) {
  const PlayerData* data = Player::data();
  if (data && data->talents)
    for (const ValueKV& learned : data->talents->list)
      if (learned.id == static_cast<int>(talent)) return learned.v;
  return 0;
}

float TalentSystem::GetValuePercent(ETalentId talent) {
  const TalentDeploy* row = TalentDeploy::GetDeploy(talent);
  return row ? row->levelValue * static_cast<float>(GetTalentLevel(talent)) : 0;
}
