// Tables of talents and chips.
#pragma once

#include "game/meta/data/meta_table.h"
#include "game/shell/table_enums.h"

// A permanent bonus. The player pays for an offer of random talents, and learns one of them or raises its level.
struct TalentDeploy : BaseDeploy<TalentDeploy, ETalentId> {
  static constexpr std::string_view TableName = "Powerup/Talent";
  ETalentId id{};
  std::string name, desc;
  int maxLevel = 0;
  // Bonus per level; 0.1 is 10 %.
  float levelValue = 0;
  int sort = 0, rarity = 0;
  int unlockLevel = 0; // total level of all talents at which this one is unlocked
  std::string icon;
  FIELDS(TalentDeploy, id, name, desc, maxLevel, levelValue, sort, rarity, unlockLevel, icon)

  static std::vector<const TalentDeploy*> GetDeployList(); // in display order
};

struct TalentProbDeploy : BaseDeploy<TalentProbDeploy> { // one row for each rarity
  static constexpr std::string_view TableName = "Powerup/TalentProb";
  int id = 0;                // rarity
  float prob = 0, prob2 = 0; // probability weights in offers bought with gold, and with diamonds
  FIELDS(TalentProbDeploy, id, prob, prob2)
};

struct TalentCostDeploy : SingleRowDeploy<TalentCostDeploy> { // only row 1 is used
  static constexpr std::string_view TableName = "Powerup/TalentCost";
  // An offer of random talents costs `init` gold plus `levelAdd` gold for each learned level, or `diamond` diamonds.
  // The other columns are unused.
  int id = 0, init = 0, levelAdd = 0, diamond = 0, minusDiamond = 0, minusLimitLevel = 0;
  float goldPercent = 0;
  FIELDS(TalentCostDeploy, id, init, levelAdd, diamond, minusDiamond, minusLimitLevel, goldPercent)
};

struct ChipListDeploy : BaseDeploy<ChipListDeploy> { // effects that a chip can have
  static constexpr std::string_view TableName = "Powerup/ChipList";
  int id = 0;
  std::string Desc;
  int Rarity = 0;
  int Group = 0; // a chip set contains at most one effect of each group
  // What the effect does: gives the hero a skill, or applies the rule `Key` with the number KeyParam.
  int SkillId = 0;
  EWordKey Key{};
  float KeyParam = 0;
  std::string Icon, Name, Suffix, Param1, Param2; // Suffix follows the name; Param1 and Param2 are filled into Desc
  FIELDS(ChipListDeploy, id, Desc, Rarity, Group, SkillId, Key, KeyParam, Icon, Name, Suffix, Param1, Param2)

  static std::vector<const ChipListDeploy*> GetDeployList(int rarity); // 0: all rarities
  std::string GetName() const;
  std::string GetDesc() const;
};

struct ChipMergeDeploy : BaseDeploy<ChipMergeDeploy> { // one row for each rarity
  static constexpr std::string_view TableName = "Powerup/ChipMerge";
  // mergeNeed: how many chips become one of the next rarity
  int id = 0, mergeNeed = 0;
  FIELDS(ChipMergeDeploy, id, mergeNeed)
};

// A slot for a chip, and the condition that unlocks it.
struct ChipSlotDeploy : BaseDeploy<ChipSlotDeploy> {
  static constexpr std::string_view TableName = "Powerup/ChipSlot";
  int id = 0;
  EChipSlotOpen openCond{};
  // For ChipLibCount: the number of effects that the player needs in the library.
  int param1 = 0;
  FIELDS(ChipSlotDeploy, id, openCond, param1)

  // Return texts that tell the player how to unlock the slot.
  std::string GetDesc() const;
  std::string GetDescShort() const;
};
