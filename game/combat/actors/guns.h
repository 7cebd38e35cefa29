// A gun is an entity of its own. Its master only sets when and in which direction it shoots; the gun handles its rate,
// clip and reloading.
#pragma once

#include "engine/ecs/world.h"
#include "game/combat/actors/enums.h"
#include "game/combat/world/creature.h"

namespace Combat {
using namespace engine;

struct GunProperties {
  int Id = 0;                   // row id in the table "Gun"
  Entity Master;                // creature that holds the gun
  Combat::AtkValue AtkValue;    // attack values of the master
  bool MuzzleLoop = false;      // the muzzle flame burns as long as the gun fires, else it flashes at each shot
  float BulletSourceDamage = 0; // damage of one bullet without buffs
  int DefaultBulletId = 0;      // bullet that the gun usually fires
  int CurrClip = 0;             // bullets left in the clip
  int MaxClip = 0;              // clip capacity with buffs
  int MaxClipOrigin = 0;        // clip capacity without buffs
  bool InReload = false;
  float InReloadTime = 0;       // seconds until the reload ends
  uint32_t MuzzleEffectId = 0;  // running muzzle flame, 0: none
  uint32_t LaserEffectId = 0;   // running laser beam, 0: none
  bool InShoot = false;         // the master shoots
  vec3 ShootDirection{0};       // set by the master
  float ForceShootRate = 0;     // above 0: shots per second, overrides the normal rate
  float StopShootTimestamp = 0; // battle time at which shooting stopped
  bool InCharge = false;        // a shot is being charged
  float NextShootTime = 0;      // seconds until the next shot is possible
};

// Every NeedShootCount-th shot fires BulletId instead of the usual bullet.
struct GunChangeNextBulletId {
  bool Enable = false;
  int BulletId = 0; // the special bullet
  int NeedShootCount = 0;
  int CurrShootCount = 0; // shots since the last special bullet
};

// Enabled for guns of all fire modes except Charge.
struct GunDefaultMode {
  int BulletId = 0;
  GunChangeNextBulletId ChangeNextBullet;
};

// Enabled for guns of the fire mode Charge.
struct GunChargeMode {
  int BulletId = 0;         // fired only while ForceShootRate is set
  int ChargeBulletId = 0;   // fired when the charge is complete
  float OriginNeedTime = 0; // seconds to charge, without buffs
  int EffectId = 0;         // effect that is shown during the charge
  int ChargeSoundId = 0;
  float ChargeTimer = 0;       // seconds since the charge began
  float ChargeMaxTime = 0;     // seconds to charge, with buffs
  uint32_t EffectUniqueId = 0; // charge effect that is shown now, 0: none
};

struct GunStartShootTag {}; // the master has just begun to shoot
struct GunStopShootTag {};  // the master has just stopped shooting, or a reload has begun

// One bullet in flight. Each gun has a list of its bullets.
struct GunBulletEntities {
  Entity Value;
};

// An entry in the gun's list of queued events. EGunEvent documents the parameters.
struct GunEvents {
  EGunEvent Type{};
  float Param1 = 0, Param2 = 0, Param3 = 0;
  bool InShoot = false;
  vec3 Dir{0};
};

} // namespace Combat
