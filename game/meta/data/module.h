// Features of the lobby. Each value is the id of the item that unlocks the feature.
#pragma once

#include "engine/base/fields.h"

// clang-format off

enum class EModule : int { None, Battle = 101, Hero, Gun, Shop, PowerUp, Chip, Achievement, DailyTask, Patrol, Challenge,
  Setting, Sign, Roulette, Comment, SkillLibrary, MonsterLibrary, Bag, GunLevelup, Vip, Fund, Passport, Sweep,
  DailyChallenge, SlimeChallenge, Endless, Expedition, HardMode, EvilMode, LimitPackage, FirstRechargePkg, NewbeeTask,
  ThreeDayPkg, NoAds, ChipReset, GoldChallenge = 141, BookChallenge, IosFirstRwd = 181, Festival };
NAMES(EModule, None, Battle, Hero, Gun, Shop, PowerUp, Chip, Achievement, DailyTask, Patrol, Challenge, Setting, Sign,
  Roulette, Comment, SkillLibrary, MonsterLibrary, Bag, GunLevelup, Vip, Fund, Passport, Sweep, DailyChallenge,
  SlimeChallenge, Endless, Expedition, HardMode, EvilMode, LimitPackage, FirstRechargePkg, NewbeeTask, ThreeDayPkg,
  NoAds, ChipReset, GoldChallenge, BookChallenge, IosFirstRwd, Festival)
