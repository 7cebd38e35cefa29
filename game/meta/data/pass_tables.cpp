/*
 * Finds the rewards of the battle pass and the growth fund by column, page and level, and lists
 * VIP benefits. Battle pass rewards come back as items, fund rewards as plain diamond counts.
 * Lookups of a single fund row take the first match.
 */
#include "game/meta/data/pass_tables.h"

#include "game/meta/progression/items_system.h"

// Values other than High and Low fall back to the Normal column.
ItemStruct PassportRewardDeploy::GetReward(EPassportType column) const {
  if (column == EPassportType::High) return ItemsSystem::newStruct(reward3, count3);
  if (column == EPassportType::Low) return ItemsSystem::newStruct(reward2, count2);
  return ItemsSystem::newStruct(reward1, count1);
}

// ---- the fund

const FundDeploy* FundDeploy::GetDeploy(int page, EFundColumn column) {
  return First([&](const FundDeploy& row) { return row.column == column && row.page == page; });
}

const FundRewardDeploy* FundRewardDeploy::GetDeployByLevel(int page, int level) {
  return First([&](const FundRewardDeploy& row) { return row.page == page && row.level == level; });
}

std::vector<const FundRewardDeploy*> FundRewardDeploy::GetDeployList(int page) {
  return Where([&](const FundRewardDeploy& row) { return row.page == page; });
}

int FundRewardDeploy::GetRewardCount(EFundColumn column) const {
  switch (column) {
  case EFundColumn::None: return 0;
  case EFundColumn::Free: return diamond1;
  case EFundColumn::Mid: return diamond2;
  case EFundColumn::High: return diamond3;
  }
  // Reached only by a value that matches no case, for example one cast from a stored number; it
  // pays nothing.
  return 0;
}

// ---- VIP membership

std::vector<const VipPermissionDeploy*> VipPermissionDeploy::GetDeployList() {
  return SortedBy(&VipPermissionDeploy::sort);
}
