/*
 * Sorts item categories by ownership limits: five allow a single copy, while chips may repeat but
 * don't stack.
 */
#include "game/meta/data/player_data.h"

bool UniqueCategory::IsUniqueCategory(EItemCategory category) {
  using enum EItemCategory;
  return category == Module || category == Mission || category == Gun || category == Hero || category == SkillClass;
}

bool UniqueCategory::IsSingleStack(EItemCategory category) { return category == EItemCategory::Chip; }
