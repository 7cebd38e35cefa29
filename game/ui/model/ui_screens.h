// Hooks through which widgets open the game's screens without depending on their code (game/screens). Each screen sets
// its hook in its own source file. Nothing opens while a hook is not set.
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
  // MainCity opens the main city. Challenges opens the challenges over it, at the page of the given type.
  static inline std::function<void()> MainCity;
  static inline std::function<void(EChallengeType)> Challenges;
  // Popups with details about an item id.
  static inline engine::Handler<int> GunInfo, HeroInfo;
  static inline engine::Handler<int> SkillTree; // takes the id of a skill class
  // Presents a new hero or gun. The task ends when the player has closed the window.
  static inline std::function<engine::Task<>(int itemId, bool isFirst, int star)> RewardHeroGun;
  // Plays the opening of a box: its contents, and the template of the effect.
  static inline std::function<void(const std::vector<ItemStruct>&, const std::string&)> OpenBox;
  // World positions in the main city of a currency's counter and of a module's button.
  static inline std::function<engine::vec3(int itemId)> CurrencyPos;
  static inline std::function<engine::vec3(EModule module)> ModulePos;
};
