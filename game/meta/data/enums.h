// Enumerations used by the lobby's tables and the player's record. Both store the numbers, so a number must never
// change its meaning.
#pragma once

#include "engine/base/fields.h"

// clang-format off

// Categories of items. "Debris" are pieces with which heroes and guns are upgraded. A SkillClass unlocks battle skills.
enum class EItemCategory : int { None, Value, NormalItem, Module, Mission, Gun, Hero, HeroDebris, GunDebris, SkillClass,
  Chip, RandomChip };
NAMES(EItemCategory, None, Value, NormalItem, Module, Mission, Gun, Hero, HeroDebris, GunDebris, SkillClass, Chip,
  RandomChip)

// Items that the code refers to, with their item ids. Power is stamina. AdapterBook is a placeholder in tables: the
// player gets hero books (Book1 to Book5) instead.
enum class EValueType : int { None, Exp, Gold, Power, Diamond, Key1, Key2, Key3, Slime, FestivalExp, AdapterBook, Book1,
  Book2, Book3, Book4, Book5, RandomGunDebris = 21, RandomHeroDebris, Chip, ChipRefiningItem = 25 };
NAMES(EValueType, None, Exp, Gold, Power, Diamond, Key1, Key2, Key3, Slime, FestivalExp, AdapterBook, Book1, Book2,
  Book3, Book4, Book5, RandomGunDebris, RandomHeroDebris, Chip, ChipRefiningItem)

// Why an item was added or removed. GM: by a developer command.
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

// Difficulties of missions. The game's texts call Evil "Nightmare".
enum class EDifficult : int { None, Normal, Hard, Evil };
NAMES(EDifficult, None, Normal, Hard, Evil)

// Attributes that skills, guns and talents raise. BulletFactor to DamageFactor are bonuses to damage: by bullets,
// elements and summons, in an area (Range), and of all kinds. ...Atk is the attack on which that damage is based.
enum class EAttr : int { None, BulletFactor, ElementFactor, SummonFactor, RangeFactor, DamageFactor, MoveSpeedFactor,
  GoldFactor, PickRangeFactor, SummonAtk = 11, ElementAtk, RangeAtk, HeroAtk = 101, MaxHp, MoveSpeed };
NAMES(EAttr, None, BulletFactor, ElementFactor, SummonFactor, RangeFactor, DamageFactor, MoveSpeedFactor, GoldFactor,
  PickRangeFactor, SummonAtk, ElementAtk, RangeAtk, HeroAtk, MaxHp, MoveSpeed)

// Talents. Each has the same number as its attribute in EAttr. RangeDamage is area damage; PickRange is the distance at
// which the hero collects items.
enum class ETalentId : int { None, BulletDamage, ElementDamage, SummonDamage, RangeDamage, AllDamage, MoveSpeed,
  GoldFactor, PickRange };
NAMES(ETalentId, None, BulletDamage, ElementDamage, SummonDamage, RangeDamage, AllDamage, MoveSpeed, GoldFactor,
  PickRange)

// Conditions that unlock a chip slot: enough effects in the chip library, an effect of rarity 4 (gold) or 5 (red), or
// VIP membership.
enum class EChipSlotOpen : int { None, ChipLibCount, ChipGold, ChipRed, Vip };
NAMES(EChipSlotOpen, None, ChipLibCount, ChipGold, ChipRed, Vip)

// Events that tasks count. Tasks with AutoFin are finished from the start.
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

// Limited-time packages. HeroPackage and GunPackage contain pieces for an owned hero or gun, NewHero and NewGun a new
// one.
enum class EPackageType : int { None, HeroPackage, GunPackage, NewHero, NewGun, Book, Diamond };
NAMES(EPackageType, None, HeroPackage, GunPackage, NewHero, NewGun, Book, Diamond)

// Columns of rewards in the battle pass. Normal is free.
enum class EPassportType : int { Normal, Low, High };
NAMES(EPassportType, Normal, Low, High)

// Benefits of the battle pass.
enum class EPassportPermission : int { None, AddSweepCount, InfinitySweepCount, AddBuyPowerCount = 5, AddDailyCount,
  PowerMax, PatrolReward, SweepGold, QuickPatrolCount };
NAMES(EPassportPermission, None, AddSweepCount, InfinitySweepCount, AddBuyPowerCount, AddDailyCount, PowerMax,
  PatrolReward, SweepGold, QuickPatrolCount)

// Columns of rewards in the festival.
enum class EFestivalType : int { Free, Mid, Plus };
NAMES(EFestivalType, Free, Mid, Plus)

// Columns of rewards in the growth fund.
enum class EFundColumn : int { None, Free, Mid, High };
NAMES(EFundColumn, None, Free, Mid, High)

// Benefits of the VIP membership.
enum class EVipPermission : int { None, DailyDiamond, MaxPatrolTime, ReviveCount, FreeSkillSelect, ChipSlot, AddHeart };
NAMES(EVipPermission, None, DailyDiamond, MaxPatrolTime, ReviveCount, FreeSkillSelect, ChipSlot, AddHeart)

// clang-format on
