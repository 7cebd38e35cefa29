// What widgets ask of the screens of the game, which are built upon them. A screen puts itself here in its own source
// file; without it nothing happens.
//
//   HOOK(UIScreens::GunInfo, UIGunInfo::Show)
#pragma once

#include "engine/async/task.h"
#include "engine/base/types.h"

#include <functional>
#include <string>
#include <vector>

struct ItemStruct;
enum class EChallengeType : int;
enum class EModule : int;

struct UIScreens {
  // The main city, and over it the challenges, after one of that type.
  static inline std::function<void()> MainCity;
  static inline std::function<void(EChallengeType)> Challenges;
  // Popups with all about an item.
  static inline engine::Handler<int> GunInfo, HeroInfo;
  static inline engine::Handler<int> SkillTree; // of a class of skills
  // Tells of a new hero or gun; ends when the player has seen it.
  static inline std::function<engine::Task<>(int itemId, bool isFirst, int star)> RewardHeroGun;
  // A box that opens: what was in it, and the effect of its opening.
  static inline std::function<void(const std::vector<ItemStruct>&, const std::string&)> OpenBox;
  // Where the main city shows a currency, and the way to a module: in the world of the windows.
  static inline std::function<engine::vec3(int itemId)> CurrencyPos;
  static inline std::function<engine::vec3(EModule module)> ModulePos;
};
