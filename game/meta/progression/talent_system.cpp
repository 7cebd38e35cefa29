/*
 * Sells random offers of talents and raises the level of the one that the player picks.
 * RpcRandomTalents and RpcRandomAd draw an offer through drawTalents and RandResult and store it
 * in the player's data, where it replaces the previous one. RpcLearnTalent consumes that offer, so
 * a new one must be drawn before the next level. The sum of the learned levels ties the rest
 * together: it sets the gold price, unlocks further talents and determines the refund of RpcReset.
 */
#include "game/meta/progression/talent_system.h"

#include "engine/base/maths.h"
#include "game/meta/data/module.h"
#include "game/meta/data/player.h"
#include "game/meta/data/powerup_tables.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/logger.h"
#include "game/meta/progression/random_helper.h"
#include "game/meta/progression/task_system.h"
#include "game/shell/dbg.h"
#include "game/shell/game_event.h"

#include <algorithm>
#include <limits>
#include <map>

using namespace engine;

namespace {

// Compares with >=, so a saved level above the table's maximum also counts as full.
bool isFull(const TalentDeploy& row) { return TalentSystem::GetTalentLevel(row.id) >= row.maxLevel; }
// unlockLevel is compared with the sum of the levels of all talents, not with the level of this
// one.
bool canBeDrawn(const TalentDeploy& row) { return row.unlockLevel <= TalentSystem::GetTotalLevel() && !isFull(row); }

// Limits the upper end only. The callers add up in 64 bits, so a huge sum becomes the largest int
// instead of wrapping around to a negative price.
int clampToInt(int64_t gold) { return static_cast<int>(std::min<int64_t>(gold, std::numeric_limits<int>::max())); }

std::vector<int> drawTalents(bool isDiamond, int count) {
  std::vector<int> drawn;
  // Passing the talents drawn so far keeps the offer free of duplicates while there are others. If
  // only 4 and 7 can be drawn and count is 3, the third draw repeats one of them. A result of 0
  // means none and is dropped.
  for (int i = 0; i < count; ++i)
    if (const int talent = TalentSystem::RandResult(isDiamond, drawn)) drawn.push_back(talent);
  return drawn;
}

} // namespace

std::vector<ValueKV>& TalentSystem::GetData() { return Player::Get(&PlayerData::talents).list; }

// Returns the ids of the offered talents. First removes those that no longer have a table row.
std::vector<int>& TalentSystem::GetTalentLastRandom() {
  std::vector<int>& offered = Player::Get(&PlayerData::talents).last;
  std::erase_if(offered, [](int id) { return !TalentDeploy::GetDeploy(static_cast<ETalentId>(id)); });
  return offered;
}

int TalentSystem::GetTalentLevel(ETalentId talent) {
  const std::vector<ValueKV>& learned = GetData();
  const auto found = std::ranges::find(learned, static_cast<int>(talent), &ValueKV::id);
  // A talent that was never learned has level 0, and so does one with a negative saved level.
  return found == learned.end() ? 0 : std::max(found->v, 0);
}

int TalentSystem::GetTalentMaxLevel(ETalentId talent) {
  const TalentDeploy* row = TalentDeploy::GetDeploy(talent);
  return row ? row->maxLevel : 0;
}

bool TalentSystem::IsAllMaxLevel(int rarity) {
  // Rows of other rarities count as met, so a rarity without any rows gives true.
  return std::ranges::all_of(TalentDeploy::GetTable(), [&](const TalentDeploy& row) {
    return (rarity != 0 && row.rarity != rarity) || isFull(row);
  });
}

int TalentSystem::GetTotalLevel() {
  int64_t sum = 0;
  // Adds up the saved list without looking at the table, so levels of talents that have no row
  // still count.
  for (const ValueKV& learned : GetData()) sum += std::max(learned.v, 0);
  return clampToInt(sum);
}

float TalentSystem::GetValuePercent(ETalentId talent) {
  const TalentDeploy* row = TalentDeploy::GetDeploy(talent);
  return row ? row->levelValue * static_cast<float>(GetTalentLevel(talent)) : 0;
}

// ---- prices in gold: each learned level makes the next offer more expensive

int TalentSystem::GetLevelCostGold(int level) {
  const TalentCostDeploy& row = TalentCostDeploy::GetDeploy();
  // With init 100 and levelAdd 50, the offer at level 3 costs 250.
  return clampToInt(row.init + int64_t{level} * row.levelAdd);
}

int TalentSystem::GetCostGold() { return GetLevelCostGold(GetTotalLevel()); }

// Adds up GetLevelCostGold for the levels from 0 to the total minus 1 without a loop. With init
// 100 and levelAdd 50, three levels cost 100 + 150 + 200 = 450, computed as 3 * 100 + 3 * 2 / 2 *
// 50. It depends on the levels alone, not on how the offers were paid for.
int TalentSystem::GetTotalCost() {
  const TalentCostDeploy& row = TalentCostDeploy::GetDeploy();
  // The cap of about a million levels keeps the product below within 64 bits, even with a levelAdd
  // in the millions.
  const int64_t levels = std::min(GetTotalLevel(), 1 << 20);
  return clampToInt(levels * row.init + levels * (levels - 1) / 2 * row.levelAdd);
}

// ---- drawing and learning

// Picks a random rarity first, then a random talent of this rarity.
int TalentSystem::RandResult(bool isDiamond, const std::vector<int>& except) {
  std::map<int, std::vector<int>> talents; // ids of the talents that can be drawn, by rarity
  for (const TalentDeploy& row : TalentDeploy::GetTable())
    if (const int id = static_cast<int>(row.id); canBeDrawn(row) && !std::ranges::count(except, id))
      talents[row.rarity].push_back(id);
  std::vector<const TalentProbDeploy*> rarities = TalentProbDeploy::GetDeployList();
  // Rarities without a candidate must go before the random pick, which could otherwise land on an
  // empty group.
  std::erase_if(rarities, [&](const TalentProbDeploy* rarity) { return !talents.contains(rarity->id); });
  const TalentProbDeploy* rarity =
      rarities.empty()
          ? nullptr
          : RandomHelper::randProb(rarities, isDiamond ? &TalentProbDeploy::prob2 : &TalentProbDeploy::prob);
  const std::vector<int>& candidates =
      rarity ? talents[rarity->id] : except; // repeats a talent if there is no other one
  // The index stays in range because RandomInt excludes its upper bound. With no candidate and
  // nothing in `except`, the result is 0.
  return candidates.empty() ? 0 : candidates[RandomHelper::RandomInt(0, static_cast<int>(candidates.size()))];
}

int TalentSystem::RpcRandomTalents(bool isDiamond, int count) {
  const ItemId currency = isDiamond ? EValueType::Diamond : EValueType::Gold;
  const int price = isDiamond ? TalentCostDeploy::GetDeploy().diamond : GetCostGold(), priceError = isDiamond ? -2 : -1;
  if (!ItemsSystem::hasEnoughItem(currency, price)) return priceError;
  // Draws before paying, so that an empty draw can return without having cost anything.
  std::vector<int> drawn = drawTalents(isDiamond, count);
  // RandResult repeats talents once it has one, so a short offer is an empty one. That is an error
  // only if some talent isn't full yet, for example because the remaining ones are still locked.
  if (static_cast<int>(drawn.size()) < count && !IsAllMaxLevel(0)) Dbg::LogError("rand talent error, none??");
  if (drawn.empty()) return -3;
  if (!ItemsSystem::costItem(EReason::Talent, currency, price)) return priceError;
  Lobby::Logger::LogTalent(isDiamond ? "random_diamond" : "start", 0, 0, price, 0);
  // Stored only after the payment went through; on each error above, the previous offer remains.
  GetTalentLastRandom() = std::move(drawn);
  Player::Save(false);
  return 1;
}

int TalentSystem::RpcRandomAd(int count) {
  // Uses the same rarity weights as an offer paid with diamonds.
  std::vector<int> drawn = drawTalents(true, count);
  if (drawn.empty()) return -3;
  GetTalentLastRandom() = std::move(drawn);
  Lobby::Logger::LogTalent("random_ad", 0, 0, 0, 0);
  Player::Save(false);
  return 1;
}

int TalentSystem::RpcLearnTalent(int id) {
  // This is a reference to the saved offer, so clearing it below uses the offer up. The maximum
  // level isn't tested here: the draw has already left out full talents, and one offer gives one
  // level.
  std::vector<int>& offered = GetTalentLastRandom();
  if (!std::ranges::count(offered, id)) return -1;
  offered.clear();
  std::vector<ValueKV>& learned = GetData();
  auto found = std::ranges::find(learned, id, &ValueKV::id);
  // insert may move the elements, so the iterator is replaced by the one it returns. The new entry
  // starts at 0 and the next line makes it level 1.
  if (found == learned.end()) found = learned.insert(found, {id, 0});
  const int level = ++found->v;
  // Sent after the level is stored, so that listeners read the new one.
  GameEventCenter::Send(GameEvent::OnTalentChange, static_cast<ETalentId>(id));
  GameEventCenter::Send(GameEvent::RefreshRedTip, EModule::PowerUp);
  Lobby::Logger::LogTalent("learn", id, level, 0, GetTotalLevel());
  TaskSystem::OnTaskEvent(ETaskCondition::Powerup, 1);
  Player::Save(false);
  return 1;
}

RpcResult TalentSystem::RpcReset() {
  // Must be computed before the list is cleared, because it is derived from the learned levels.
  const int gold = GetTotalCost();
  if (gold <= 0) return {-1, {}};
  GetData().clear();
  RpcResult result{1, ItemsSystem::AddItem(EReason::Talent, EValueType::Gold, gold)};
  Player::Save(false);
  GameEventCenter::Send(GameEvent::RefreshRedTip, EModule::PowerUp);
  return result;
}
