// Parameters with which the lobby starts or resumes a battle.
#pragma once

#include "engine/base/fields.h"
#include "game/shell/table_enums.h"

#include <vector>

enum class EChallengeType : int { None, Gold, Book, Slime, Expedition, Daily, Endless };
NAMES(EChallengeType, None, Gold, Book, Slime, Expedition, Daily, Endless)

// Values for the hero whom the player steers.
struct PlayerProps {
  int UseChrId = 0;  // the hero that the player steers
  float GoldFac = 0; // bonus to the gold that the hero picks up; 0.5: +50 %
  FIELDS(PlayerProps, UseChrId, GoldFac)
};

// Basic health and attack of monsters. Each monster multiplies them by its own factors.
struct MonsterProps {
  float BaseHp = 0;
  float BaseAtk = 0;
  FIELDS(MonsterProps, BaseHp, BaseAtk)
};

// Attributes of a hero. For each damage type, Atk is the attack and Factor the bonus to it.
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
  // How many more times a summon dies in place of the hero.
  int Sacrifice = 0;
  // If above 0, the hero's speed and damage are divided by 1 + Weak.
  float Weak = 0;
};

// Living enemies of one monster type in a saved fight.
struct EnemyInfo {
  int Id = 0;
  ECreatureType Type{};
  int Count = 0;
  float HpFac = 0;
  FIELDS(EnemyInfo, Id, Type, Count, HpFac)
};

struct MissionParam {
  bool IsResume = false; // continues a saved fight
  int MissionId = 0;
  int SceneId = 0;
  float TotalDropGold = 0; // gold that the whole mission drops
  // Speed of the mission time; 0 or less counts as 1.
  float TimeFactor = 0;
  bool KeyboardMode = false; // keyboard and mouse control the hero, not the joystick
  EChallengeType Type{};
  int CityLevel = 0;
  ::PlayerProps PlayerProps;
  ::MonsterProps MonsterProps;
  std::vector<HeroData> Heroes;
  // Skills that the mission's modifiers give to the hero whom the player steers.
  std::vector<int> LocalPlayerSkills;
  std::vector<int> NormalPool; // monster ids; the next five fields are monster ids, too
  int Boss1 = 0, Boss2 = 0, Boss3 = 0;
  int Special1 = 0;
  int Elite = 0;
  float StartSec = 0; // this field and all below: progress of a resumed battle
  int StartExp = 0, StartGold = 0;
  int StartDropExp = 0, StartDropGold = 0;
  int StartKillBoss = 0; // number of bosses killed so far
  std::vector<EnemyInfo> StartEnemies;

  // Resets the parameters before the next battle, except for a few that every battle sets again.
  void Clear();
};
