// The interrupted fight that the player can resume: its setup and its statistics so far, stored as one text.
#pragma once

#include "game/meta/data/fight.h"

#include <memory>

namespace Lobby {
struct Fight {
  static std::shared_ptr<FightStruct> data();         // null if there is none to resume
  static std::shared_ptr<FightTempData> statistics(); // null if there is none to resume
  // Saves a fight. Null deletes the saved one.
  static void SetData(std::shared_ptr<FightStruct> fight,
                      std::shared_ptr<FightTempData> statistics = std::make_shared<FightTempData>());
  static void Clear(); // unloads the fight; the next access reads it again

private:
  static inline std::shared_ptr<FightStruct> m_data;
  static inline std::shared_ptr<FightTempData> m_statistics; // null without a fight
};
} // namespace Lobby

struct FightUtils {
  // Returns the hero that the player controls, or null.
  static const FightChrData* ActiveHero(const FightStruct& fight);
  static const std::vector<int>& LearnedSkills(const FightStruct& fight); // of the active hero
  // Returns 0 for NaN, infinity and implausibly large values, else the value.
  static float SafeFloat(float value);
  // Returns a copy in which the total gold and the heroes' fatigue have passed through SafeFloat.
  static std::unique_ptr<FightStruct> SafeClone(const FightStruct& fight);
  static bool IsAbnormal(const FightStruct& fight); // whether it has implausible values
};
