// The sounds of windows. Their numbers are ids in the table "Sound".
#pragma once

#include "game/shell/sound.h"

enum class EUISound : int {
  CityBgm = 1,
  Dead = 31,
  MissionWin,
  MissionFailed,
  ButtonClick,
  OpenView,
  DialogOpen,
  TipsSuccess,
  TipsError,
  OpenBox1,
  OpenBox2,
  TalentLearn,
  TalentResult, // the result of learning a talent
  Upgrade,
  StarUp,
  TaskTips,
  RewardStamp, // a reward appears in the reward panel
  BuySuccess,
  RewardIcon1,
  RewardIcon2,
  RewardPanel,
  Scroll,
  Sell,
  Beep, // repeated during warnings in a battle
  LearnSkill,
  LevelUp,
  SingleFireWork,
  NewGunHero, // a new gun or hero is presented
  ZpStart,    // the wheel of fortune starts to turn
  ZpEnd,      // the wheel has stopped
};

struct UISound {
  static void Play(EUISound id) { Sound::PlayAudioUI(static_cast<int>(id)); }
  static void PlayLoop(EUISound id) { Sound::PlayLoop(static_cast<int>(id)); }
  static void StopLoop(EUISound id) { Sound::StopLoop(static_cast<int>(id)); }
  static void PlayBgm(EUISound id) { Sound::PlayMusic(static_cast<int>(id)); }
};
