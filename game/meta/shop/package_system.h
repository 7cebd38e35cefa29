// Limited-time packages: offered for a new hero or gun, and after a lost mission.
#pragma once

#include "engine/async/task.h"
#include "game/meta/progression/items_system.h"

#include <functional>
#include <optional>

struct PackageSystem {
  static inline bool Clicked = false; // the player has looked at the newest package

  // Shows a new package as soon as no other popup is open. Set by the UI.
  static inline std::function<void(std::shared_ptr<PackageInfo>)> ShowNewPackage;

  static void OnItemChange(const ItemChangeData& data); // may offer a package for a new hero or gun
  // Offers a package for a hero or gun that is waiting for one.
  static void TryNextPackage();
  static void OnMissionFail(int missionId); // may offer a package
  static bool IsMaxed(int itemId);          // a hero or gun at its maximum, which needs no more pieces

  static PackageStruct& GetData();
  static Records<PackageInfo> GetPackageList(); // packages on sale now
  // Whether there is a package that the player has not looked at, which shows a red dot.
  static bool NeedRedTips();
  static std::string GetPackageName(const PackageInfo& info);
  // Errors: -2: expired or already bought, -3: no row for its type
  static engine::Task<RpcResult> RpcPurchase(std::shared_ptr<PackageInfo> info);
  // Grants the contents of a package after its purchase.
  static std::vector<ItemStruct> DoPurchaseRewards(std::shared_ptr<PackageInfo> info);
  // For a paid package that is no longer in the list or was already granted: grants the contents of a new one.
  static std::vector<ItemStruct> GrantExpiredPackage(EPackageType type);

  // ---- new packages
  // Returns nullopt if no package of this type can be offered now, else the item id of its hero or gun, or 0.
  static std::optional<int> CheckCanGenePackage(EPackageType type);
  static void GenerateNewPackage(EPackageType type, int heroOrGunId);                 // offers a package from now on
  static std::vector<ItemStruct> GetPackageDrops(EPackageType type, int heroOrGunId); // contents of a package
  static int RandomNewHero(); // item id of a hero that the player lacks and that only the shop's boxes contain; 0: none
  static int RandomNewGun();  // like RandomNewHero, for guns
};
