// Items on the ground, on their way to the hero, and what they do when they arrive.
#pragma once

#include "engine/base/types.h"
#include "engine/ecs/world.h"
#include "game/shell/table_enums.h"

namespace Combat {
using namespace engine;

struct DropItemProperties {
  int Id = 0;
  bool CanMagnet = false; // flies from the hero's pickup range, else it must be touched
  float Speed = 0;
  float DestroyDelay = 0; // seconds on the ground; 0: it stays
  // Above 0 they replace the row's.
  int DynamicParam1 = 0, DynamicParam2 = 0, DynamicParam3 = 0, DynamicParam4 = 0;
};

// Experience and gold on the ground wait for the hero: a saved fight finds them again. Sign -1 takes an item away.
void CountUncollected(World& world, const DropItemProperties& item, int sign);

struct DropItemIdleTag {
  float CreateTime = 0;
  bool IsAuto = false; // comes by itself after 3 s
};

struct DropItemFlyTag {
  float Speed = 0;
  bool BackAniFlag = false; // first it drifts away, then it comes back
  float TimeSpent = 0;
};

// An item that has reached the hero and waits for its effect.
struct PickupBuffer {
  EDropItemAction Action = EDropItemAction::None;
  int DropItemId = 0;
  double Param1 = 0, Param2 = 0, Param3 = 0, Param4 = 0;
};

struct PickupMagnetTag {
  float Radius = 0;
};

struct PickupSkillTag {
  int SkillId = 0;
  float ContTime = 0;
  float Timer = 0;
};

struct PickupGunTag {
  int GunId = 0;
  float ContTime = 0;
  float Timer = 0;
};

// An item that an arrow at the screen's edge points to.
struct PlayerMapItemInfo {
  int DropItemId = 0;
  vec3 Pos{0};
};

} // namespace Combat
