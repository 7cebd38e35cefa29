// Enumerations used by the lobby's tables and the player's record. Both store the numbers, so a number must never
// change its meaning.
#pragma once

#include "engine/base/fields.h"

// clang-format off

enum class EItemCategory : int { None, Value, NormalItem, Module, Mission, Gun, Hero, HeroDebris, GunDebris, SkillClass,
  Chip, RandomChip };
NAMES(EItemCategory, None, Value, NormalItem, Module, Mission, Gun, Hero, HeroDebris, GunDebris, SkillClass, Chip,
  RandomChip)

// Items that the code refers to; the values are their item ids.
enum class EValueType : int { None, Exp, Gold, Power, Diamond, Key1, Key2, Key3, Slime, FestivalExp, AdapterBook, Book1,
  Book2, Book3, Book4, Book5, RandomGunDebris = 21, RandomHeroDebris, Chip, ChipRefiningItem = 25 };
NAMES(EValueType, None, Exp, Gold, Power, Diamond, Key1, Key2, Key3, Slime, FestivalExp, AdapterBook, Book1, Book2,
  Book3, Book4, Book5, RandomGunDebris, RandomHeroDebris, Chip, ChipRefiningItem)

// Why an item was added or removed.
enum class EReason : int { Unknown, GM, Register, MissionEnd, MissionFirstPass, MissionDouble, Talent, LevelUp,
  HeroLevelUp, HeroStarUp, GunLevelUp, Sign, ChallengeSlime, ChallengeEndless, ChallengeHunting, ChallengeExpedition,
  ChallengeDaily, ShopDaily, ShopBox, ShopRecharge, ShopGold, Comment, NewbeeTask, Achievement, DailyTask, Fund,
  Passport, Patrol, Roulette, MonsterLib, Sweep, Power, Vip, Purchase, NoAds, FirstRechargePkg, ThreeDayPkg, Packages,
  ChipRefining, ChipMerge, HeroResetLv, GunResetLv, IosFirstRwd, Refund, Festival };
NAMES(EReason, Unknown, GM, Register, MissionEnd, MissionFirstPass, MissionDouble, Talent, LevelUp, HeroLevelUp,
  HeroStarUp, GunLevelUp, Sign, ChallengeSlime, ChallengeEndless, ChallengeHunting, ChallengeExpedition, ChallengeDaily,
  ShopDaily, ShopBox, ShopRecharge, ShopGold, Comment, NewbeeTask, Achievement, DailyTask, Fund, Passport, Patrol,
  Roulette, MonsterLib, Sweep, Power, Vip, Purchase, NoAds, FirstRechargePkg, ThreeDayPkg, Packages, ChipRefining,
  ChipMerge, HeroResetLv, GunResetLv, IosFirstRwd, Refund, Festival)

enum class EDifficult : int { None, Normal, Hard, Evil };
NAMES(EDifficult, None, Normal, Hard, Evil)

// Attributes that skills, guns and talents raise.
enum class EAttr : int { None, BulletFactor, ElementFactor, SummonFactor, RangeFactor, DamageFactor, MoveSpeedFactor,
  GoldFactor, PickRangeFactor, SummonAtk = 11, ElementAtk, RangeAtk, HeroAtk = 101, MaxHp, MoveSpeed };
NAMES(EAttr, None, BulletFactor, ElementFactor, SummonFactor, RangeFactor, DamageFactor, MoveSpeedFactor, GoldFactor,
  PickRangeFactor, SummonAtk, ElementAtk, RangeAtk, HeroAtk, MaxHp, MoveSpeed)

enum class ETalentId : int { None, BulletDamage, ElementDamage, SummonDamage, RangeDamage, AllDamage, MoveSpeed,
  GoldFactor, PickRange };
NAMES(ETalentId, None, BulletDamage, ElementDamage, SummonDamage, RangeDamage, AllDamage, MoveSpeed, GoldFactor,
  PickRange)

// Conditions that unlock a slot for chips.
enum class EChipSlotOpen : int { None, ChipLibCount, ChipGold, ChipRed, Vip };
NAMES(EChipSlotOpen, None, ChipLibCount, ChipGold, ChipRed, Vip)

// Events that tasks count.
enum class ETaskCondition : int { AutoFin, DailyShopBuy, EndlessMinute, FastPatrol, GunCount, HeroCount, HeroLevel,
  HeroLevelUp, HeroStar, Login, OpenBox, OpenShopBox, OpenDailyBox, PassNormal, PlayDailyChallenge, PlayEndless,
  PlayExpedition, PlayMission, Powerup, Purchase, Revive, Roulette, Sweep, WatchAd, SlimeKillCount, PoisonMonster,
  FireMonster, VirusMonster, IceMonster, SummonKillMonster, HeroKillMonster, GunKillMonster, InstallTrap, KillBoss,
  KillEliteBoss, KillMonster, SummonsCount };
NAMES(ETaskCondition, AutoFin, DailyShopBuy, EndlessMinute, FastPatrol, GunCount, HeroCount, HeroLevel, HeroLevelUp,
  HeroStar, Login, OpenBox, OpenShopBox, OpenDailyBox, PassNormal, PlayDailyChallenge, PlayEndless, PlayExpedition,
  PlayMission, Powerup, Purchase, Revive, Roulette, Sweep, WatchAd, SlimeKillCount, PoisonMonster, FireMonster,
  VirusMonster, IceMonster, SummonKillMonster, HeroKillMonster, GunKillMonster, InstallTrap, KillBoss, KillEliteBoss,
  KillMonster, SummonsCount)

enum class EPackageType : int { None, HeroPackage, GunPackage, NewHero, NewGun, Book, Diamond };
NAMES(EPackageType, None, HeroPackage, GunPackage, NewHero, NewGun, Book, Diamond)

enum class EPassportType : int { Normal, Low, High };
NAMES(EPassportType, Normal, Low, High)

// Benefits of the battle pass.
enum class EPassportPermission : int { None, AddSweepCount, InfinitySweepCount, AddBuyPowerCount = 5, AddDailyCount,
  PowerMax, PatrolReward, SweepGold, QuickPatrolCount };
NAMES(EPassportPermission, None, AddSweepCount, InfinitySweepCount, AddBuyPowerCount, AddDailyCount, PowerMax,
  PatrolReward, SweepGold, QuickPatrolCount)

enum class EFestivalType : int { Free, Mid, Plus };
NAMES(EFestivalType, Free, Mid, Plus)

enum class EFundColumn : int { None, Free, Mid, High };
NAMES(EFundColumn, None, Free, Mid, High)

// Benefits of the VIP membership.
enum class EVipPermission : int { None, DailyDiamond, MaxPatrolTime, ReviveCount, FreeSkillSelect, ChipSlot, AddHeart };
NAMES(EVipPermission, None, DailyDiamond, MaxPatrolTime, ReviveCount, FreeSkillSelect, ChipSlot, AddHeart)

// clang-format on
