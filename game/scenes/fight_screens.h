// What a battle asks the player. Each window puts itself here in its own source file, and tests answer in its place:
//
//   HOOK(FightScreens::Dead, UIDead::Show)
//
// The battle stands still until the answer comes. When the scene goes first, the window's source goes with it, and
// whoever has asked ends silently.
#pragma once

#include "engine/async/task.h"
#include "game/meta/data/item_struct.h"
#include "game/shell/data_transfer.h"

#include <functional>
#include <memory>
#include <vector>

struct SceneFight;

// In place of a skill: other cards, please.
constexpr int kFreeReselect = -2, kAdReselect = -1; // the second one has paid with a video

struct UISkillSelectFirstData {
  int Ret = 0;                 // 1 one skill, 2 the series, -1 other cards
  int SelectId = 0;            // the skill
  std::vector<int> SelectList; // the series
};

struct FullModeResult {
  int Ret = 0;                // 1 a series, else kFreeReselect or kAdReselect
  std::vector<int> SkillList; // the series
};

enum class UIMissionEndRet : int {
  None,           // closed
  ClickAd,        // closed after the reward was doubled
  EndlessContinue // the next stage has begun
};

enum class EBattleNotice : int { Boss = 1, Elite, LargeEnemies, TimeOver, Sunrise }; // as the battle numbers them

// What the screen shows while the battle runs. It hears the battle's news when the fight has counted them.
struct FightDisplay {
  virtual ~FightDisplay() = default;
  virtual void OnEvent(const EventData& event) = 0;
  virtual void Refresh() = 0; // the hero has got experience or shards
};

struct FightScreens {
  template<class T> using Task = engine::Task<T>;
  using Fight = std::shared_ptr<SceneFight>;
  using Skills = std::vector<int>;

  static inline std::function<std::unique_ptr<FightDisplay>(Fight)> Display;
  // At each level: the skill, or kFreeReselect or kAdReselect. The counts say how often he may still ask for others.
  static inline std::function<Task<int>(Fight, Skills skillIds, int chrId, int freeCt, int adCt)> SkillSelect;
  // Before the battle: a skill, or the series behind a video. Without a series there is no third card.
  static inline std::function<Task<UISkillSelectFirstData>(Fight, int chrId, Skills normals, Skills adList,
                                                           int reselectCount)>
      SkillSelectFirst;
  // One of several series.
  static inline std::function<Task<FullModeResult>(Fight, std::vector<Skills> series, int chrId, int freeCt, int adCt)>
      SkillSelectFullMode;
  // Whether he gets up again. He can leftCount times.
  static inline std::function<Task<bool>(Fight, int leftCount)> Dead;
  static inline std::function<Task<UIMissionEndRet>(bool isWin, EChallengeType type, Fight,
                                                    std::vector<ItemStruct> rewards)>
      MissionEnd;
};
