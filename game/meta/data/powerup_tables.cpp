/*
 * Selects and orders rows of the talent and chip tables, and turns chip rows into texts for the
 * player: a template goes through G::R, then formatText fills in numbers or a rarity colour.
 */
#include "game/meta/data/powerup_tables.h"

#include "engine/base/text.h"
#include "game/shell/g.h"
#include "game/shell/text_colors.h"

using namespace engine;

std::vector<const TalentDeploy*> TalentDeploy::GetDeployList() { return SortedBy(&TalentDeploy::sort); }

// ---- chips

std::vector<const ChipListDeploy*> ChipListDeploy::GetDeployList(int rarity) {
  // Rarity 0 lets every row through; 4, for example, keeps just the rows whose Rarity is 4.
  return Where([&](const ChipListDeploy& row) { return rarity == 0 || row.Rarity == rarity; });
}

std::string ChipListDeploy::GetName() const { return G::R(Name) + " " + Suffix; }
std::string ChipListDeploy::GetDesc() const { return formatText(G::R(Desc), Param1, Param2); }

std::string ChipSlotDeploy::GetDesc() const {
  switch (openCond) {
  case EChipSlotOpen::ChipLibCount:
    return formatText(G::R("累计激活<color=#02FF00>{0}个</color>芯片图鉴后解锁"), param1);
  case EChipSlotOpen::ChipGold:
    // Here {0} takes the colour of rarity 4; the count of 1 is part of the text, so param1 has no
    // effect.
    return formatText(G::R("获得1个<color={0}>史诗</color>芯片后解锁"), TextColors::GetRarityColor(4));
  case EChipSlotOpen::ChipRed:
    return formatText(G::R("获得1个<color={0}>传奇</color>芯片后解锁"), TextColors::GetRarityColor(5));
  case EChipSlotOpen::Vip: return G::R("购买<color=#02FF00>VIP</color>后解锁");
  case EChipSlotOpen::None: break;
  }
  return "";
}

// Mirrors the cases of GetDesc; a new condition needs a case in both, or its text stays empty.
std::string ChipSlotDeploy::GetDescShort() const {
  switch (openCond) {
  case EChipSlotOpen::ChipLibCount: return formatText(G::R("激活<color=#02FF00>{0}个</color>图鉴"), param1);
  case EChipSlotOpen::ChipGold:
    return formatText(G::R("获得<color={0}>史诗</color>芯片"), TextColors::GetRarityColor(4));
  case EChipSlotOpen::ChipRed:
    return formatText(G::R("获得<color={0}>传奇</color>芯片"), TextColors::GetRarityColor(5));
  case EChipSlotOpen::Vip: return G::R("激活<color=#02FF00>VIP</color>");
  case EChipSlotOpen::None: break;
  }
  return "";
}
