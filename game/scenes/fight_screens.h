// Hooks through which a battle opens its windows. Each window sets its hook in its own source file, and tests replace
// them:
//
//   HOOK(FightScreens::Dead, UIDead::Show)
//
// The battle is paused until the player answers. If the scene is left first, the waiting coroutine is cancelled.
#pragma once

#include "engine/async/task.h"
#include "game/meta/data/item_struct.h"
#include "game/shell/data_transfer.h"

#include <functional>
#include <memory>
#include <vector>

struct SceneFight;

// Answers of the skill windows instead of a skill id: the player wants to see other skills, for free or for an ad.
constexpr int kFreeReselect = -2, kAdReselect = -1;

struct UISkillSelectFirstData {
  int Ret = 0;                 // 1: one skill, 2: the series, -1: show other skills
  int SelectId = 0;            // the chosen skill
  std::vector<int> SelectList; // the skills of the chosen series
};

// Answer to a choice between whole series of skills.
struct FullModeResult {
  int Ret = 0;                // 1: a series; else kFreeReselect or kAdReselect
  std::vector<int> SkillList; // the skills of the chosen series
};

enum class UIMissionEndRet : int {
  None,           // closed
  ClickAd,        // closed after the reward was doubled
  EndlessContinue // the next stage has begun
};

// Same values as Combat::EBattleNotice in combat/monsters/spawn.h.
enum class EBattleNotice : int { Boss = 1, Elite, LargeEnemies, TimeOver, Sunrise };

// Displays the running battle. Receives each event after SceneFight has handled it.
struct FightDisplay {
  virtual ~FightDisplay() = default;
  virtual void OnEvent(const EventData& event) = 0;
  virtual void Refresh() = 0; // the hero gained experience or skill shards
};

struct FightScreens {
  template<class T> using Task = engine::Task<T>;
  using Fight = std::shared_ptr<SceneFight>;
  using Skills = std::vector<int>;

  static inline std::function<std::unique_ptr<FightDisplay>(Fight)> Display;
  // Opens after each new level. Returns the chosen skill, kFreeReselect or kAdReselect. `freeCount` and `adCount` are
  // the rerolls left.
  static inline std::function<Task<int>(Fight, Skills skillIds, int chrId, int freeCount, int adCount)> SkillSelect;
  // Opens before the battle. Offers single skills (`skills`), and a series of skills (`series`, may be empty) that the
  // player gets for watching an ad. `reselectCount`: rerolls left.
  static inline std::function<Task<UISkillSelectFirstData>(Fight, int chrId, Skills skills, Skills series,
                                                           int reselectCount)>
      SkillSelectFirst;
  // Offers a choice between several series of skills.
  static inline std::function<Task<FullModeResult>(Fight, std::vector<Skills> series, int chrId, int freeCount,
                                                   int adCount)>
      SkillSelectFullMode;
  // Returns whether the player revives the hero. `leftCount`: revives left.
  static inline std::function<Task<bool>(Fight, int leftCount)> Dead;
  static inline std::function<Task<UIMissionEndRet>(bool isWin, EChallengeType type, Fight,
                                                    std::vector<ItemStruct> rewards)>
      MissionEnd;
};
