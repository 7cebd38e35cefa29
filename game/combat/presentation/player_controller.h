// The view of a hero: his body from four sides, the gun in his hand, and, for the one that the player steers, his
// hearts, his clip and his light.
#pragma once

#include "engine/base/random.h"
#include "engine/draw/camera.h"
#include "engine/text/label.h"
#include "engine/ui/layout.h"
#include "game/combat/presentation/view_scripts.h"

namespace Combat {

struct PlayerGun : Behaviour {
  Node Muzzle;
  FIELDS(PlayerGun, Muzzle)
};

struct PlayerHud : Behaviour {
  Ref<Label> ClipCount;
  Node ReloadObj, ReloadPoint; // the reload bar, and the mark that runs along it
  float ReloadStartX = 0, ReloadEndX = 0;
  Ref<Row> HpGrid;
  Node HpHeart, ExtraHp; // what the hearts in it are copied from
  FIELDS(PlayerHud, ClipCount, ReloadObj, ReloadPoint, ReloadStartX, ReloadEndX, HpGrid, HpHeart, ExtraHp)

  void StartReload(float reloadTime);
  void StopReload();
  void UpdateTimer(float deltaTime);
  void UpdateClip(int curClip, int maxClip);
  void UpdateHp(int curr, int max, int extra);

  void created() override;

private:
  bool inReload_ = false;
  float reloadTimer_ = 0, reloadTime_ = 0;
  int curr_ = -1, max_ = -1, extra_ = -1;
};

struct PlayerController : ResourceController {
  enum class ESide : int { Down, Up, Left, Right };

  std::vector<int> FootSteps{611, 612, 613, 614}; // sounds

  // For the hero that the player steers.
  void CreateHud();
  void CreateLight();

  void AddGun(int gunId);
  void UpdateHp(int curr, int max, int extra);
  void SetFallen(bool down); // he lies there, and his lamp is out; or he gets up
  void UpdateAnimation(vec3 faceForward, bool inMove, float moveSpeed);
  static ESide GetFaceSide(vec2 forward);
  void OnShoot(float offset);
  void SetViewRange(float viewRange, float addFactor);
  void SetViewRangeColor(vec4 color);
  void SetGlobalLightColor(vec4 color);
  void RevertGlobalLightColor();
  void StartSunrise();                 // the night is over: his lamp's light runs out over the street and into the day
  void CreateMasterRim(float seconds); // a cyan picture of him that stays behind
  void UpdateTimer(float deltaTime);   // while the battle is not paused
  const Ref<PlayerHud>& Hud() const { return hud_; }

  void created() override;
  void update(float dt) override;
  void destroyed() override;

private:
  void playFootsteps(float dt);
  void flashRed(float dt);
  void updateSunrise(float dt);

  Node sides_[3];     // front, back, side
  Node bodies_[3][2]; // standing, running
  Node gunSlots_[4];  // by ESide
  Ref<PlayerHud> hud_;
  Ref<Light> light_, globalLight_;
  vec4 globalColor_{1};
  float viewRange_ = 0; // that the light grows to
  bool sunriseStarted_ = false;
  float sunriseProgress_ = 0; // from 0, the night, to 1
  Ref<PlayerGun> gun_;
  bool standing_ = true;
  vec3 forward_{1, 0, 0};
  bool inMove_ = false;
  float moveSpeed_ = 0, toNextStep_ = 0; // units
  float time_ = 0;
  int hearts_ = 0;
  float redFlash_ = 0; // how red he still is, from 1 to 0
  Node rim_;
  float rimLeft_ = 0;
  Random random_;
};

} // namespace Combat
