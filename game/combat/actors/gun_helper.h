// The rules of guns: how fast they fire and reload, and what one shot does.
#pragma once

#include "game/combat/actors/guns.h"

namespace Combat {

struct GunConfig;

struct GunHelper {
  // In the creature's hand; null without one.
  static const GunProperties* GetGun(World& world, Entity creature);
  // Shots per second of the master's gun.
  static float CalcFireRate(World& world, float baseRate, Entity master);
  // Seconds of one reload.
  static float CalcReloadTime(World& world, const GunConfig& config, const GunProperties& gun, Entity master);
  static void ShootBullet(World& world, Entity gun, const GunConfig& config, int bulletId, int cost, vec3 shootPos);
  static void StartCharge(World& world, Entity gun, GunChargeMode& charge);
};

} // namespace Combat
