/*
 * Chooses which skills a battle offers and counts collected shards. RandomSkill and
 * RandomSkillFullMode first look up what the hero has learned, then build a list of candidates,
 * and draw from it without putting anything back. Shards take a separate path: ActiveDebris
 * creates an entry in the battle's SkillDebrisList, RandomSkill offers it while it is incomplete,
 * and OnLearnDebrisSkill counts each chosen shard until the skill is earned. Random numbers for
 * the draws come from the generator that the caller passes in.
 */
#include "game/meta/progression/skill_select_helper.h"

#include "engine/base/log.h"
#include "engine/base/text.h"

#include <algorithm>

using engine::Random;

namespace {

using Rows = std::vector<const SkillSelectDeploy*>;

// Ids without a table row are left out, so the other functions can use the pointers without a null
// check.
Rows learnedRows(const SkillOffer& offer) {
  Rows rows;
  for (const RuntimeChr& hero : offer.runtime.RuntimeChr)
    if (hero.ChrId == offer.chrId)
      for (const int id : hero.List)
        if (const SkillSelectDeploy* row = SkillSelectDeploy::GetDeploy(id)) rows.push_back(row);
  return rows;
}

bool contains(const Rows& rows, int id) { return std::ranges::find(rows, id, &SkillSelectDeploy::id) != rows.end(); }

bool isExcluded(const SkillOffer& offer, const SkillSelectDeploy& row) {
  return (offer.disableRange && row.IsRange) || (offer.disableSummon && row.IsSummon) ||
         std::ranges::count(offer.ineffective, row.id) > 0;
}

// The skills of a class are learned in order, and only from one of its two branches.
bool isNextStep(const SkillSelectDeploy& row, const Rows& learned) {
  // Tests only learned skills of the same class as `row`.
  const auto anyLearned = [&](auto matches) {
    return std::ranges::any_of(learned, [&](const SkillSelectDeploy* learnedSkill) {
      return learnedSkill->Class == row.Class && matches(*learnedSkill);
    });
  };
  // Branch 0 marks the common skills, which neither block a branch nor are blocked by one. Once a
  // skill of branch 1 is learned, those of branch 2 are refused.
  if (row.Branch > 0 && anyLearned([&](const auto& learnedSkill) {
        return learnedSkill.Branch > 0 && learnedSkill.Branch != row.Branch;
      }))
    return false;
  // A skill with Index 2 needs a learned one with Index 1. Index 0 starts the class and needs
  // none.
  return row.Index <= 0 || anyLearned([&](const auto& learnedSkill) { return learnedSkill.Index == row.Index - 1; });
}

bool canBeOffered(const SkillSelectDeploy& row, const Rows& learned, int level) {
  // Both level limits apply, so the higher one decides: a skill of rarity 3 with NeedLevel 4 is
  // offered from level 10.
  if (contains(learned, row.id) || level < row.NeedLevel || level < SkillSelectHelper::GetSkillNeedLevel(row.Rarity))
    return false;
  // One learned skill out of NeedPrev is enough.
  const bool hasPrerequisite =
      row.NeedPrev.empty() || std::ranges::any_of(row.NeedPrev, [&](int id) { return contains(learned, id); });
  return hasPrerequisite && isNextStep(row, learned);
}

// A skill that can be offered, and its weight in the random choice.
struct SkillRandomData {
  int SkillId = 0;
  float Prob = 0;
};

// Removes a random skill from the candidates and returns its id.
int drawByWeight(Random& random, std::vector<SkillRandomData>& candidates) {
  // The candidates must not be empty. With the weights 50, 30 and 20, the point 65 lies beyond the
  // first 50 but within 50 + 30, so the second skill is picked.
  float total = 0;
  for (const SkillRandomData& candidate : candidates) total += candidate.Prob;
  const float randomPoint = random.range(0.0f, total);
  auto picked = candidates.begin();
  // The check against the end keeps the last candidate if rounding puts the point slightly above
  // the sum.
  for (float passed = picked->Prob; randomPoint > passed && picked + 1 != candidates.end(); passed += picked->Prob)
    ++picked;
  const int id = picked->SkillId;
  candidates.erase(picked);
  return id;
}

// Each item has the same chance. The list must not be empty.
template<class T> T takeRandom(Random& random, std::vector<T>& items) {
  const auto picked = items.begin() + random.index(static_cast<uint32_t>(items.size()));
  T item = std::move(*picked);
  items.erase(picked);
  return item;
}

} // namespace

int SkillSelectHelper::GetSkillNeedLevel(int rarity) {
  if (rarity <= 1) return 0;
  // Rarity 2 gives level 5 and rarity 3 level 10. Rarity 4 is set apart, since the formula would
  // give 15.
  return rarity == 4 ? 20 : 5 * rarity - 5;
}

// Returns the weight of each skill of this rarity in the random choice.
int SkillSelectHelper::GetSkillProb(int rarity) {
  switch (rarity) {
  case 2: return 30;
  case 3: return 20;
  case 4: return 10;
  default: return 50;
  }
}

std::vector<int> SkillSelectHelper::RandomSkill(Random& random, const SkillOffer& offer, int maxCount, int currLevel,
                                                bool disableDebris) {
  const Rows learned = learnedRows(offer);
  std::vector<SkillRandomData> candidates;
  // A negative level is raised to 0, as it would otherwise fail even the limit 0 of the lowest
  // rarities.
  for (const SkillSelectDeploy* row : offer.allows)
    if (!row->IsDebris && !row->IsFull && !isExcluded(offer, *row) &&
        canBeOffered(*row, learned, std::max(currLevel, 0)))
      candidates.push_back({row->id, static_cast<float>(GetSkillProb(row->Rarity))});
  // Only shards that ActiveDebris has entered are found here. Their weight of 100 is twice that of
  // a skill of rarity 1. They do not go through canBeOffered.
  if (!disableDebris)
    for (const SkillDebrisData& shards : offer.runtime.SkillDebrisList)
      if (!shards.bLearn && shards.currCount < shards.needCount) candidates.push_back({shards.skillId, 100});

  std::vector<int> ids;
  const auto isComplete = [&] { return static_cast<int>(ids.size()) >= maxCount; };
  while (!isComplete() && !candidates.empty()) ids.push_back(drawByWeight(random, candidates));
  if (isComplete()) return ids;
  // A copy, because takeRandom removes the drawn rows from it. Fillers have equal chances, and the
  // result stays shorter than maxCount if they run out too.
  Rows fillers = SkillSelectDeploy::GetDeployList(true);
  while (!isComplete() && !fillers.empty()) ids.push_back(takeRandom(random, fillers)->id);
  return ids;
}

// Offers series of skills. A series contains the common skills of a class and those of one of its two branches.
std::vector<std::vector<int>> SkillSelectHelper::RandomSkillFullMode(Random& random, const SkillOffer& offer,
                                                                     int maxCount, int maxRarity) {
  const Rows learned = learnedRows(offer);
  std::vector<int> classes;
  for (const SkillSelectDeploy* row : offer.allows) // skills without a class form no series
    if (row->Class > 0 && std::ranges::count(classes, row->Class) == 0) classes.push_back(row->Class);

  std::vector<std::vector<int>> candidates;
  // A class with the common skill A, B in branch 1 and C in branch 2 gives the series A, B and A,
  // C. If C is learned, only the first remains; if A is learned, neither does.
  for (const int skillClass : classes)
    for (const int branch : {1, 2}) {
      std::vector<int> series;
      bool available = true;
      for (const SkillSelectDeploy* row : offer.allows) {
        if (row->IsDebris || row->IsFull || row->Class != skillClass || (row->Branch != 0 && row->Branch != branch))
          continue;
        // Tested before the rarity limit, so a learned or excluded skill above maxRarity also
        // rules out the whole series.
        available = available && !isExcluded(offer, *row) && !contains(learned, row->id);
        if (maxRarity < 1 || row->Rarity <= maxRarity) series.push_back(row->id);
      }
      if (available && !series.empty()) candidates.push_back(std::move(series));
    }

  std::vector<std::vector<int>> picked;
  while (static_cast<int>(picked.size()) < maxCount && !candidates.empty())
    picked.push_back(takeRandom(random, candidates));
  return picked;
}

// "Debris" are shards: the hero learns the skill when he has collected all of them.
const SkillDebrisData* SkillSelectHelper::ActiveDebris(FightRuntime& runtime, int skillId, int needCount) {
  if (!SkillSelectDeploy::GetDeploy(skillId)) {
    log(engine::Log::Error, engine::formatText("ActiveDebris Skill error, skillId:{0}", skillId));
    return nullptr;
  }
  auto& list = runtime.SkillDebrisList;
  const auto known = std::ranges::find(list, skillId, &SkillDebrisData::skillId);
  // An existing entry keeps its own needCount and progress; the argument matters only for a new
  // one. The pointer leads into the battle's list, so read it before that list changes again.
  return known != list.end() ? &*known : &list.emplace_back(SkillDebrisData{needCount, 0, skillId});
}

int SkillSelectHelper::OnLearnDebrisSkill(FightRuntime& runtime, int skillId) {
  const SkillSelectDeploy* row = SkillSelectDeploy::GetDeploy(skillId);
  if (!row || !row->IsDebris) {
    log(engine::Log::Error, engine::formatText("OnLearnDebrisSkill Skill error, skillId:{0}", skillId));
    return 0;
  }
  const auto shards = std::ranges::find(runtime.SkillDebrisList, skillId, &SkillDebrisData::skillId);
  if (shards == runtime.SkillDebrisList.end()) return 0;
  // The count rises before the tests, and bLearn lets the skill be returned only once. With
  // needCount 3, the first two calls return 0, the third returns DebrisSkillId, and a fourth
  // returns 0 again.
  if (++shards->currCount < shards->needCount || shards->bLearn) return 0;
  shards->bLearn = true;
  return row->DebrisSkillId;
}
