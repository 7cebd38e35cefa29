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
  // MainCity opens the main city. Challenges opens the challenge window in front of it, at the tab of the given
  // challenge.
  static inline std::function<void()> MainCity;
  static inline std::function<void(EChallengeType)> Challenges;
  // Open a popup with details about the gun or hero with this item id.
  static inline engine::Handler<int> GunInfo, HeroInfo;
  static inline engine::Handler<int> SkillTree; // shows the tree of a skill class
  // Presents a new hero or gun. The task ends when the player has closed the window.
  static inline std::function<engine::Task<>(int itemId, bool isFirst, int star)> RewardHeroGun;
  // Plays the opening of a box. Takes the contents of the box and the template of the effect.
  static inline std::function<void(const std::vector<ItemStruct>&, const std::string&)> OpenBox;
  // Return world positions in the main city: the counter of a currency, and the button of a module.
  static inline std::function<engine::vec3(int itemId)> CurrencyPos;
  static inline std::function<engine::vec3(EModule module)> ModulePos;
};
