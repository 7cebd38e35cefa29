// The battle to start or to resume, as the lobby hands it over.
#pragma once

#include "engine/base/fields.h"
#include "game/shell/table_enums.h"

#include <vector>

enum class EChallengeType : int { None, Gold, Book, Slime, Expedition, Daily, Endless };
NAMES(EChallengeType, None, Gold, Book, Slime, Expedition, Daily, Endless)

struct PlayerProps {
  int UseChrId = 0; // the hero that the player steers
  float GoldFac = 0;
  FIELDS(PlayerProps, UseChrId, GoldFac)
};

// What a monster with the factors 1 has.
struct MonsterProps {
  float BaseHp = 0;
  float BaseAtk = 0;
  FIELDS(MonsterProps, BaseHp, BaseAtk)
};

struct ChrProps {
  float MoveSpeed = 0, MaxHp = 0, PickRange = 0;
  float BulletAtk = 0, BulletFactor = 0;
  float ElementAtk = 0, ElementFactor = 0;
  float RangeAtk = 0, RangeFactor = 0;
  float SummonAtk = 0, SummonFactor = 0;
  float DamageFactor = 0;
  FIELDS(ChrProps, MoveSpeed, MaxHp, PickRange, BulletAtk, BulletFactor, ElementAtk, ElementFactor, RangeAtk,
         RangeFactor, SummonAtk, SummonFactor, DamageFactor)
};

struct HeroData {
  int HeroId = 0;
  int GunId = 0;
  std::vector<int> Skills;
  ChrProps Props;
  int Sacrifice = 0;
  float Weak = 0;
};

// Enemies of one kind that were alive when the fight was saved.
struct EnemyInfo {
  int Id = 0;
  ECreatureType Type{};
  int Count = 0;
  float HpFac = 0;
  FIELDS(EnemyInfo, Id, Type, Count, HpFac)
};

struct MissionParam {
  bool IsResume = false;
  int MissionId = 0;
  int SceneId = 0;
  float TotalDropGold = 0;
  float TimeFactor = 0;
  bool KeyboardMode = false;
  EChallengeType Type{};
  int CityLevel = 0;
  ::PlayerProps PlayerProps;
  ::MonsterProps MonsterProps;
  std::vector<HeroData> Heroes;
  std::vector<int> LocalPlayerSkills;
  std::vector<int> NormalPool; // monsters, like the five below
  int Boss1 = 0, Boss2 = 0, Boss3 = 0;
  int Special1 = 0;
  int Elite = 0;
  float StartSec = 0; // from here on: what a saved fight had reached
  int StartExp = 0, StartGold = 0;
  int StartDropExp = 0, StartDropGold = 0;
  int StartKillBoss = 0;
  std::vector<EnemyInfo> StartEnemies;

  // For the next fight, which sets the fields that are left as they are.
  void Clear();
};
