// Components of items: on the ground, flying to the hero, and collected.
#pragma once

#include "engine/base/types.h"
#include "engine/ecs/world.h"
#include "game/shell/table_enums.h"

namespace Combat {
using namespace engine;

struct DropItemProperties {
  int Id = 0;             // row id in the table "DropItem"
  bool CanMagnet = false; // flies to the hero from pickup range, else has to be touched
  float Speed = 0;
  float DestroyDelay = 0; // seconds on the ground; 0: no limit
  // Values above 0 replace those of the DropItem table.
  int DynamicParam1 = 0, DynamicParam2 = 0, DynamicParam3 = 0, DynamicParam4 = 0;
};

// Adds an item's experience or gold to the uncollected total, or subtracts it if `sign` is -1. When a saved fight is
// resumed, this total is put on the ground again as new items.
void CountUncollected(World& world, const DropItemProperties& item, int sign);

struct DropItemIdleTag {
  float CreateTime = 0; // battle time
  bool IsAuto = false;  // flies to the hero on its own after 3 s
};

struct DropItemFlyTag {
  float Speed = 0;
  bool BackAniFlag = false; // false: still drifting away from the hero; true: flying to the hero
  float TimeSpent = 0;      // seconds since it began to drift or to fly
};

// A collected item whose effect has not been applied yet.
struct PickupBuffer {
  EDropItemAction Action = EDropItemAction::None;
  int DropItemId = 0;
  double Param1 = 0, Param2 = 0, Param3 = 0, Param4 = 0; // parameters of Action
};

// Makes all items within Radius fly to the hero.
struct PickupMagnetTag {
  float Radius = 0;
};

// A skill that an item has granted for ContTime seconds.
struct PickupSkillTag {
  int SkillId = 0;
  float ContTime = 0;
  float Timer = 0; // seconds since the skill was granted
};

// A gun that an item has granted for ContTime seconds.
struct PickupGunTag {
  int GunId = 0;
  float ContTime = 0;
  float Timer = 0; // seconds since the gun was granted
};

// An item that an arrow at the screen's edge points to.
struct PlayerMapItemInfo {
  int DropItemId = 0; // row id in the table "DropItem"
  vec3 Pos{0};
};

} // namespace Combat
