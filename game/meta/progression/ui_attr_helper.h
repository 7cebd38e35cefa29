// The figures of heroes and guns, for the screens and for the battle that begins: what heroes, guns, talents and chips
// add up to. All of it is worked out anew at each call.
#pragma once

#include "game/meta/data/enums.h"
#include "game/shell/table_enums.h"

#include <string>

struct HeroAttr {
  int Hp = 0;
  float MoveSpeed = 0, PickRange = 0;
};
struct GunAttr {
  float Damage = 0, ReloadTime = 0, ShootSpeed = 0;
  int ClipCount = 0, Split = 0;
  float ViewRange = 0, BombRange = 0;
  EDamageWith DamageWith{};
};

// Heroes and guns are named by their items. What has no row counts nothing.
struct UIAttrHelper {
  static float GetTotalAttr(EAttr attr); // of all that the player has
  static std::string GetAttrName(EAttr attr);

  // ---- points of attack
  static float GetElementAtk();
  static float GetRangeAtk();
  static float GetSummonAtk();
  static float GetBulletAtk(int gunItemId);

  // ---- damage
  static float GetBulletDamage(int heroItemId, int gunItemId);
  static float GetElementDamage(int heroItemId);
  static float GetRangeDamage(int heroItemId);
  static float GetSummonDamage(int heroItemId);
  static float GetFinalGunDamage(int heroItemId, int gunItemId); // with what its bullets do besides

  static HeroAttr GetHeroAttr(int heroItemId);
  static GunAttr GetGunAttr(int gunItemId);
  static std::string GetSpeedDesc(float speed);
  static int GetMissionBossId(int missionId); // a monster, 0 for none

  // ---- how often in one battle
  static int GetReviveCount();
  static int GetSacrificeCount();
  static int GetAdReselectCount();
  static int GetFreeReselectCount();
};
