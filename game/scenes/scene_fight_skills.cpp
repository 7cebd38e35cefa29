// Experience, levels, and the choices of skills that they bring.
#include "game/meta/data/challenge_tables.h"
#include "game/scenes/scene_fight.h"

#include <algorithm>

using namespace engine;

namespace {

// The slime hunt counts slimes. Its levels come from the highest down.
BattleLevel slimeLevel(int kills) {
  const std::vector<const HuntingSlimeExpDeploy*> rows = HuntingSlimeExpDeploy::GetDeployList();
  const auto reached = std::ranges::find_if(rows, [&](const auto* row) { return row->needCount <= kills; });
  if (reached == rows.end()) return {1, 0, 1};
  const auto* row = *reached;
  const auto* next = reached == rows.begin() ? row : *(reached - 1);
  const int width = next->needCount - row->needCount;
  return {row->id, next->needCount,
          width == 0 ? 1 : static_cast<float>(kills - row->needCount) / static_cast<float>(width)};
}

} // namespace

// ---- levels

int SceneFight::GetLevel(int totalExp) {
  int level = 1, reached = 0, need = DataTransfer::GetLevelExp(1);
  while (need > reached && need <= totalExp) { // the table ends where it no longer grows
    reached = need;
    need = DataTransfer::GetLevelExp(++level);
  }
  return level;
}

BattleLevel SceneFight::GetLevelAndProgress(int totalExp) const {
  if (ChallengeType() == EChallengeType::Slime) return slimeLevel(totalExp);
  const int level = GetLevel(totalExp);
  const int from = DataTransfer::GetLevelExp(level - 1), to = DataTransfer::GetLevelExp(level);
  return {level, 0, to > from ? static_cast<float>(totalExp - from) / static_cast<float>(to - from) : 0};
}
