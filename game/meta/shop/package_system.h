// Packages that are on offer for a time: for a new hero or gun, and for comfort after a lost mission.
#pragma once

#include "engine/async/task.h"
#include "game/meta/progression/items_system.h"

#include <functional>
#include <optional>

struct PackageSystem {
  static inline bool Clicked = false; // since the last new package

  // Tells of a new one, when no other popup is in the way.
  static inline std::function<void(std::shared_ptr<PackageInfo>)> Announce;

  static void OnItemChange(const ItemChangeData& data);
  static void TryNextPackage();
  static void OnMissionFail(int missionId);
  static bool IsMaxed(int itemId); // a hero or gun that has no use for more pieces

  static PackageStruct& GetData();
  static Records<PackageInfo> GetPackageList(); // those that can be taken now
  static bool NeedRedTips();
  static std::string GetPackageName(const PackageInfo& info);
  // -2: it is over, or taken; -3: it is no longer known.
  static engine::Task<RpcResult> RpcPurchase(std::shared_ptr<PackageInfo> info);
  static std::vector<ItemStruct> DoPurchaseRewards(std::shared_ptr<PackageInfo> info);
  // The player has paid, but his package is forgotten or taken by now: he gets what a new one would hold.
  static std::vector<ItemStruct> GrantExpiredPackage(EPackageType type);

  // ---- how a package comes about
  // Nothing when there can be none of that type now; else the hero or gun that it would be about, or 0.
  static std::optional<int> CheckCanGenePackage(EPackageType type);
  static void GenerateNewPackage(EPackageType type, int param);
  static std::vector<ItemStruct> GetPackageDrops(EPackageType type, int param);
  static int RandomNewHero(); // one that only the shop's boxes have; 0: the player has them all
  static int RandomNewGun();
};
