// The fight that was left and can be resumed: its set-up and its statistics so far, in one text.
#pragma once

#include "game/meta/data/fight.h"

#include <memory>

namespace Lobby {
struct Fight {
  static std::shared_ptr<FightStruct> data(); // null when there is none to resume
  static std::shared_ptr<FightTempData> statistics();
  static void SetData(std::shared_ptr<FightStruct> fight,
                      std::shared_ptr<FightTempData> statistics = std::make_shared<FightTempData>());
  static void Clear(); // forgets the record; the next access reads it again

private:
  static inline std::shared_ptr<FightStruct> m_data;
  static inline std::shared_ptr<FightTempData> m_statistics; // null without a fight
};
} // namespace Lobby

struct FightUtils {
  static const FightChrData* ActiveHero(const FightStruct& fight);        // whom the player steers; null for none
  static const std::vector<int>& LearnedSkills(const FightStruct& fight); // his own
  static float SafeFloat(float value);                                    // 0 for what no fight can have
  static std::unique_ptr<FightStruct> SafeClone(const FightStruct& fight);
  static bool IsAbnormal(const FightStruct& fight); // its figures can't have come about in play
};
