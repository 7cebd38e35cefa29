// Hooks through which a battle opens its windows. Each window sets its hook in its own source file:
//
//   HOOK(FightScreens::Dead, UIDead::Show)
//
// The battle is paused until the player answers. If the scene is left first, the waiting coroutine is cancelled. Tests
// replace the hooks.
#pragma once

#include "engine/async/task.h"
#include "game/meta/data/item_struct.h"
#include "game/shell/data_transfer.h"

#include <functional>
#include <memory>
#include <vector>

struct SceneFight;

// Results of a skill window if the player wants a reroll, which offers other skills: for free, or for watching an ad.
// Any other result is the id of the chosen skill.
constexpr int kFreeReselect = -2, kAdReselect = -1;

// The player's answer to the choice of skills before the battle.
struct UISkillSelectFirstData {
  int Ret = 0;                 // 1: chose one skill, 2: chose the series, -1 (kAdReselect): wants other skills
  int SelectId = 0;            // the chosen skill
  std::vector<int> SelectList; // the skills of the chosen series
};

// The player's answer to a choice between whole series of skills.
struct FullModeResult {
  int Ret = 0;                // 1: chose a series; else kFreeReselect or kAdReselect
  std::vector<int> SkillList; // the skills of the chosen series
};

// How the player left the result window.
enum class UIMissionEndRet : int {
  None,           // the player closed the window
  ClickAd,        // the player watched an ad to double the reward, and closed the window
  EndlessContinue // the next stage of the endless run has begun
};

// Battle events that are announced on the screen. Sunrise announces the victory. The values must match
// Combat::EBattleNotice in combat/monsters/spawn.h.
enum class EBattleNotice : int { Boss = 1, Elite, LargeEnemies, TimeOver, Sunrise };

// Displays the running battle. Receives each event after SceneFight has handled it.
struct FightDisplay {
  virtual ~FightDisplay() = default;
  virtual void OnEvent(const EventData& event) = 0;
  virtual void Refresh() = 0; // called when the hero has gained experience or skill shards
};

struct FightScreens {
  template<class T> using Task = engine::Task<T>;
  using Fight = std::shared_ptr<SceneFight>;
  using Skills = std::vector<int>; // skill ids

  // Creates the display when the scene of a battle opens.
  static inline std::function<std::unique_ptr<FightDisplay>(Fight)> Display;
  // Offers skills after each new level. Returns the id of the chosen skill, kFreeReselect or kAdReselect.
  static inline std::function<Task<int>(Fight, Skills skillIds, int chrId, int freeRerollsLeft, int adRerollsLeft)>
      SkillSelect;
  // Offers skills before the battle. The player chooses one of `skills`, or watches an ad to learn all skills of
  // `series`, which may be empty. `reselectCount`: rerolls left.
  static inline std::function<Task<UISkillSelectFirstData>(Fight, int chrId, Skills skills, Skills series,
                                                           int reselectCount)>
      SkillSelectFirst;
  // Offers a choice between several series of skills.
  static inline std::function<Task<FullModeResult>(Fight, std::vector<Skills> series, int chrId, int freeRerollsLeft,
                                                   int adRerollsLeft)>
      SkillSelectFullMode;
  // Opens when the hero has died. Returns whether the player revives the hero. `leftCount`: revives left.
  static inline std::function<Task<bool>(Fight, int leftCount)> Dead;
  // Shows the result of the battle and the rewards.
  static inline std::function<Task<UIMissionEndRet>(bool isWin, EChallengeType type, Fight,
                                                    std::vector<ItemStruct> rewards)>
      MissionEnd;
};
