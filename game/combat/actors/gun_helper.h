// The rules of guns: how fast they fire and reload, and what one shot does.
#pragma once

#include "game/combat/actors/guns.h"

namespace Combat {

struct GunConfig;

struct GunHelper {
  // Returns the gun that the creature has equipped, or null.
  static const GunProperties* GetGun(World& world, Entity creature);
  // Returns shots per second: baseRate with the modifiers of the gun's master.
  static float CalcFireRate(World& world, float baseRate, Entity master);
  // Returns the seconds that a reload takes.
  static float CalcReloadTime(World& world, const GunConfig& config, const GunProperties& gun, Entity master);
  // Fires one shot. cost: bullets taken from the clip, unless a buff makes the shot free.
  static void ShootBullet(World& world, Entity gun, const GunConfig& config, int bulletId, int cost, vec3 shootPos);
  static void StartCharge(World& world, Entity gun, GunChargeMode& charge);
};

} // namespace Combat
