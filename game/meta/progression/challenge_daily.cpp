// The daily challenge: random monsters and bosses, other modifiers ("words") each day, and a box for each boss.
#include "engine/base/maths.h"
#include "engine/base/text.h"
#include "game/combat/presentation/fight.h"
#include "game/meta/data/challenge_tables.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/player.h"
#include "game/meta/data/saved_fight.h"
#include "game/meta/progression/challenge_system.h"
#include "game/meta/progression/fight_system.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/logger.h"
#include "game/meta/progression/random_helper.h"
#include "game/meta/progression/stage_system.h"
#include "game/meta/progression/task_system.h"
#include "game/shell/battle_tables.h"
#include "game/shell/dbg.h"

#include <algorithm>

using namespace engine;
using Lobby::Logger;
using enum EChallengeType;

namespace {

// kBoxCount: how many boxes a victory wins. kStartingSeries: how many skill series the player chooses at the start of
// the fight.
constexpr int kBoxCount = 3, kStartingSeries = 4;
// The monsters get the hit points of an earlier mission: this many missions before the best one that the player passed.
constexpr int kMissionsBelowBest = 2;
// The state of a box, stored in ValueKV::v. A box that isn't in the list can't be opened.
enum BoxState : int { Won = 1, Opened = 2 };

// Removes a random monster from the list and returns it; 0 if the list is empty.
int takeRandomMonster(std::vector<int>& monsters) {
  if (monsters.empty()) return 0;
  const int monster = monsters[RandomHelper::RandomInt(0, static_cast<int>(monsters.size()))];
  // Erases by value, so duplicates of the monster go too and later calls with this list can't
  // return it again.
  std::erase(monsters, monster);
  return monster;
}

// Returns the hit points of monsters in a mission slightly below the player's best one.
float monsterHp() {
  const int bestMission = StageSystem::GetMaxPassMissionItemId(EDifficult::Normal);
  // If the best mission is five above the first, this gives the one three above the first. Up to
  // two above, it gives the first mission itself.
  const int referenceMission = std::max(bestMission - kMissionsBelowBest, StageSystem::FIRST_MISSION_ID);
  Dbg::Log(formatText("最大通过关卡:{0}  使用关卡难度:{1}", bestMission, referenceMission));
  const ItemsDeploy* item = ItemsDeploy::GetDeploy(referenceMission);
  const MissionDeploy* mission = item ? MissionDeploy::GetDeploy(item->tableId) : nullptr;
  // Also 0 if the item or its mission has no row.
  return mission ? mission->Hp : 0;
}

// Returns null if the box isn't in this state. The pointer leads into the saved list, so the
// caller can change the box in place, but clearing or extending the list invalidates it.
ValueKV* findBox(int boxId, BoxState state) {
  std::vector<ValueKV>& boxes = ChallengeSystem::GetData(Daily).boxes;
  const auto found = std::ranges::find_if(boxes, [=](const ValueKV& box) { return box.id == boxId && box.v == state; });
  return found == boxes.end() ? nullptr : &*found;
}

} // namespace

void ChallengeSystem::ResetDaily(ChallengeStruct& data) {
  data.words = RandomDailyWords();
  // Boxes that were won but not opened survive the reset, so the player can still open them.
  std::erase_if(data.boxes, [](const ValueKV& box) { return box.v == Opened; }); // opened boxes can be won again
}

// ---- modifiers ("words")

std::vector<int> ChallengeSystem::RandomDailyWords() {
  std::vector<const MissionWordDeploy*> goodModifiers = MissionWordDeploy::GetDeployList(true),
                                        badModifiers = goodModifiers;
  std::erase_if(goodModifiers, [](const MissionWordDeploy* modifier) { return !modifier->IsGood; });
  std::erase_if(badModifiers, [](const MissionWordDeploy* modifier) { return modifier->IsGood; });
  std::vector<int> drawnIds;
  // Draws up to `count` modifiers from a pool, fewer if it runs empty. After each draw, the
  // modifier's whole group leaves both pools, so a day has at most one modifier per group, whether
  // good or bad.
  const auto drawFrom = [&](std::vector<const MissionWordDeploy*>& pool, int count) {
    for (int i = 0; i < count && !pool.empty(); ++i) {
      const MissionWordDeploy& modifier = *pool[RandomHelper::RandomInt(0, static_cast<int>(pool.size()))];
      drawnIds.push_back(modifier.id);
      // `pool` is one of these two lists. `modifier` refers to the table's row and not to an
      // element of the pool, so it stays valid while they shrink.
      RemoveSameGroup(modifier.Group, goodModifiers);
      RemoveSameGroup(modifier.Group, badModifiers);
    }
  };
  // Good modifiers are drawn first, so their groups are closed to the bad ones, not the other way
  // round.
  drawFrom(goodModifiers, DailyChallengeDeploy::GetDeploy().goodCount);
  drawFrom(badModifiers, DailyChallengeDeploy::GetDeploy().badCount);
  return drawnIds;
}

void ChallengeSystem::RemoveSameGroup(int group, std::vector<const MissionWordDeploy*>& modifiers) {
  std::erase_if(modifiers, [=](const MissionWordDeploy* modifier) { return modifier->Group == group; });
}

int ChallengeSystem::RpcManualRefreshDailyWords() {
  const int price = DailyChallengeDeploy::GetDeploy().refreshCost;
  // Without enough diamonds, nothing is paid and the old modifiers stay.
  if (!ItemsSystem::hasEnoughItem(EValueType::Diamond, price)) return -1;
  ItemsSystem::costItem(EReason::ChallengeDaily, EValueType::Diamond, price);
  GetData(Daily).words = RandomDailyWords();
  Player::Save(false);
  return 1;
}

// ---- the fight

int ChallengeSystem::EnterDailyChallenge(int heroItemId, int gunItemId) {
  // Returns -1 if no attempts are left today, -2 without a hero or gun, and -3 if a won box is
  // still unopened. The last check matters because a new fight clears the boxes.
  if (GetTodayLeftCount(Daily) <= 0) return -1;
  if (heroItemId <= 0 || gunItemId <= 0) return -2;
  if (CheckAnyDailyBoxNotClaim()) return -3;
  const auto fight =
      FightSystem::InitFightData(1, DailyChallengeDeploy::GetDeploy().missionId, Daily, heroItemId, gunItemId);
  fight->MissionWords = GetData(Daily).words;
  fight->FirstFullCt = kStartingSeries;
  fight->TotalDropGold = static_cast<float>(FightSystem::GetCommonDropGold(1));
  fight->MonsterProps = FightSystem::ReadMonsters(monsterHp());
  std::vector<int> firstMonsters = DailyChallengeMonsterDeploy::GetNormal1(),
                   secondMonsters = DailyChallengeMonsterDeploy::GetNormal2(),
                   bosses = DailyChallengeMonsterDeploy::GetBossList();
  // The pool gets two monsters from the first list, then two from the second. A list that runs out
  // contributes 0.
  for (std::vector<int>* monsters : {&firstMonsters, &firstMonsters, &secondMonsters, &secondMonsters})
    fight->NormalPool.push_back(takeRandomMonster(*monsters));
  for (int* boss : {&fight->Boss1, &fight->Boss2, &fight->Boss3}) *boss = takeRandomMonster(bosses);
  // Comes before the lines that clear the boxes and use up the attempt, so a fight that doesn't
  // begin costs the player nothing.
  if (!FightSystem::Begin(fight)) return 0;

  GetData(Daily).boxes.clear();
  UseAttempt(Daily);
  SaveSelection(Daily, heroItemId, gunItemId);
  TaskSystem::OnTaskEvent(ETaskCondition::PlayDailyChallenge, 1);
  Logger::LogDailyMission("enter", 0, 0, 0, heroItemId, gunItemId, {});
  return 1;
}

RpcResult ChallengeSystem::RpcDailyChallengeEnd(FightStruct& fight, const FightTempData& statistics, bool won) {
  int& boxesWon = fight.Runtime.DailyBox;
  // A victory wins all boxes. Otherwise the fight's own count stands, limited to the range from 0
  // to 3: 2 stays 2, and 5 becomes 3. As boxesWon is a reference, this also updates the fight.
  boxesWon = won ? kBoxCount : std::clamp(boxesWon, 0, kBoxCount);
  std::vector<ValueKV>& boxes = GetData(Daily).boxes;
  boxes.clear();
  // Ids start at 1, so two won boxes get 1 and 2. RpcGetDailyBox uses the same ids to find the
  // rows with their rewards.
  for (int id = 1; id <= boxesWon; ++id) boxes.push_back({id, Won});
  RpcResult result{1, ItemsSystem::addItems(EReason::ChallengeDaily, FightSystem::PickedGold(fight))};

  Logger::LogDailyMission("end", boxesWon, toInt(statistics.SpendTime), Combat::Fight::GetFps(), fight.HeroItemId,
                          fight.GunItemId, FightUtils::LearnedSkills(fight));
  // The fight is closed last, after its gold and skills have been read.
  FightSystem::Close(fight, statistics, won);
  return result;
}

// ---- boxes

bool ChallengeSystem::CheckAnyDailyBoxNotClaim() {
  return std::ranges::any_of(GetData(Daily).boxes, [](const ValueKV& box) { return box.v == Won; });
}
bool ChallengeSystem::CheckDailyBoxCanGet(int boxId) { return findBox(boxId, Won); }
bool ChallengeSystem::CheckDailyBoxHasGet(int boxId) { return findBox(boxId, Opened); }

RpcResult ChallengeSystem::RpcGetDailyBox(int boxId) {
  // Looks for a won box only, so a box that is already opened or was never won gives -1.
  ValueKV* box = findBox(boxId, Won);
  if (!box) return {-1, {}};
  const DailyChallengeBoxDeploy* row = DailyChallengeBoxDeploy::GetDeploy(boxId);
  if (!row) return {-2, {}};
  // Set only after the row was found, so a box without a row stays unopened. From here on, another
  // call for this box gets -1.
  box->v = Opened;
  RpcResult result{1, ItemsSystem::addItems(EReason::ChallengeDaily, row->GetRewards(true))};
  TaskSystem::OnTaskEvent(ETaskCondition::OpenDailyBox, 1);
  return result;
}
