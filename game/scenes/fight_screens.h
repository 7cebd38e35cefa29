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

// Answers instead of a skill id: the player wants other cards.
constexpr int kFreeReselect = -2, kAdReselect = -1; // the second: after watching an ad

struct UISkillSelectFirstData {
  int Ret = 0;                 // 1: one skill, 2: the series, -1: other cards
  int SelectId = 0;            // the chosen skill
  std::vector<int> SelectList; // the skills of the chosen series
};

struct FullModeResult {
  int Ret = 0;                // 1: a series; else kFreeReselect or kAdReselect
  std::vector<int> SkillList; // the skills of the chosen series
};

enum class UIMissionEndRet : int {
  None,           // closed
  ClickAd,        // closed after the reward was doubled
  EndlessContinue // the next stage has begun
};

// Same values as in combat/monsters/spawn.h.
enum class EBattleNotice : int { Boss = 1, Elite, LargeEnemies, TimeOver, Sunrise };

// The display during a battle. Receives each event after SceneFight has counted it.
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
  // Opens at each level. Returns the chosen skill, kFreeReselect or kAdReselect. The counts are the rerolls left.
  static inline std::function<Task<int>(Fight, Skills skillIds, int chrId, int freeCount, int adCount)> SkillSelect;
  // Opens before the battle and offers single skills, or a series of skills (`adList`) for watching an ad. If `adList`
  // is empty, there is no card for it.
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
