// Displays heroes. It doesn't steer them.
#pragma once

#include "engine/base/random.h"
#include "engine/draw/camera.h"
#include "engine/text/label.h"
#include "engine/ui/layout.h"
#include "game/combat/presentation/view_scripts.h"

namespace Combat {

// Script on the gun in a hero's hand.
struct PlayerGun : Behaviour {
  Node Muzzle;
  FIELDS(PlayerGun, Muzzle)
};

// Hearts, ammunition and reload bar at the hero that the player steers.
struct PlayerHud : Behaviour {
  Ref<Label> ClipCount;
  Node ReloadObj, ReloadPoint; // the reload bar, and the marker that moves along it
  float ReloadStartX = 0, ReloadEndX = 0;
  Ref<Row> HpGrid;
  Node HpHeart, ExtraHp; // copied for each heart in HpGrid
  FIELDS(PlayerHud, ClipCount, ReloadObj, ReloadPoint, ReloadStartX, ReloadEndX, HpGrid, HpHeart, ExtraHp)

  void StartReload(float reloadTime);
  void StopReload();
  void UpdateTimer(float deltaTime);
  void UpdateClip(int curClip, int maxClip);
  void UpdateHp(int curr, int max, int extra); // hit points, shown as hearts

  void created() override;

private:
  bool inReload_ = false;
  float reloadTimer_ = 0, reloadTime_ = 0;
  int hp_ = -1, maxHp_ = -1, extraHp_ = -1; // values that are displayed; -1: none yet
};

// View of a hero: a body for each direction, and the gun. The hero that the player steers also has hearts, an
// ammunition display and a light.
struct PlayerController : ResourceController {
  enum class ESide : int { Down, Up, Left, Right };

  std::vector<int> FootSteps{611, 612, 613, 614}; // sound ids

  // Only for the hero that the player steers.
  void CreateHud();
  void CreateLight();

  void AddGun(int gunId);
  void UpdateHp(int curr, int max, int extra); // hit points, shown as hearts
  void SetFallen(bool fallen); // true: the hero lies on the ground and his lamp is off; false: he stands up
  void UpdateAnimation(vec3 faceForward, bool inMove, float moveSpeed);
  static ESide GetFaceSide(vec2 forward);
  void OnShoot(float offset); // moves the gun back by `offset` units
  void SetViewRange(float viewRange, float addFactor);
  void SetViewRangeColor(vec4 color);
  void SetGlobalLightColor(vec4 color);
  void RevertGlobalLightColor();
  void StartSunrise();                 // after a victory: turns night into day within 3 s
  void CreateMasterRim(float seconds); // leaves a cyan copy of the hero behind
  void UpdateTimer(float deltaTime);   // called in each frame in which the battle is not paused
  const Ref<PlayerHud>& Hud() const { return hud_; }

  void created() override;
  void update(float dt) override;
  void destroyed() override;

private:
  void playFootsteps(float dt);
  void flashRed(float dt);
  void updateSunrise(float dt);

  Node sides_[3];     // front, back, side
  Node bodies_[3][2]; // first index: as in sides_; second index: 0 standing, 1 running
  Node gunSlots_[4];  // indexed by ESide
  Ref<PlayerHud> hud_;
  Ref<Light> light_, globalLight_;
  vec4 globalLightColor_{1}; // colour of the global light in its template
  float viewRange_ = 0;      // radius to which the hero's light gradually changes
  bool sunriseStarted_ = false;
  float sunriseProgress_ = 0; // 0 night, 1 day
  Ref<PlayerGun> gun_;
  bool standing_ = true;
  vec3 forward_{1, 0, 0};
  bool inMove_ = false;
  float moveSpeed_ = 0, distanceToNextStep_ = 0; // moveSpeed_ in units a second; distanceToNextStep_ in units
  float animationTime_ = 0;
  int hearts_ = 0;
  float redFlash_ = 0; // strength of the red flash after a hit, 1 to 0
  Node rimCopy_;       // copy of the hero, created by CreateMasterRim
  float rimSecondsLeft_ = 0;
  Random random_;
};

} // namespace Combat
