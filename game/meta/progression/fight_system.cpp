/*
 * Prepares the record that a battle starts from, and turns a finished battle into rewards, task
 * progress and a saved player record. EnterMission lets InitFightData fill a FightStruct, adds
 * what depends on the difficulty, and hands it to the Begin hook. After the battle, Settle picks
 * the end function by the type of the fight; plain missions go to RpcMissionEnd, which grants the
 * rewards and finishes with Close. CacheMissionReward carries what was granted from there to
 * RpcDoubleMissionReward. Rewards have to be granted before Close, because Close saves the record
 * and marks the fight as paid.
 */
#include "game/meta/progression/fight_system.h"

#include "engine/base/maths.h"
#include "engine/base/text.h"
#include "game/combat/presentation/fight.h"
#include "game/meta/data/hero_tables.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/player.h"
#include "game/meta/data/saved_fight.h"
#include "game/meta/data/stage_tables.h"
#include "game/meta/progression/challenge_system.h"
#include "game/meta/progression/chip_system.h"
#include "game/meta/progression/endless_system.h"
#include "game/meta/progression/hero_system.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/logger.h"
#include "game/meta/progression/monster_library_system.h"
#include "game/meta/progression/random_helper.h"
#include "game/meta/progression/stage_system.h"
#include "game/meta/progression/task_system.h"
#include "game/meta/progression/ui_attr_helper.h"
#include "game/meta/shop/package_system.h"
#include "game/meta/shop/vip_system.h"
#include "game/shell/battle_tables.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"

#include <algorithm>
#include <utility>

using namespace engine;
using Lobby::Logger;

namespace {

constexpr int kBeginnersRerolls = 2; // how often beginners can replace the offered skills for free

// The player's items have item ids, while the battle tables are read by table id. An unknown item
// gives 0.
int tableIdOf(int itemId) {
  const ItemsDeploy* item = ItemsDeploy::GetDeploy(itemId);
  return item ? item->tableId : 0;
}

// Adds the skills that the hero has gained with his stars. One of them may have a button (MSkill), another one may be
// automatic (ASkill).
void addStarSkills(FightChrData& hero, int heroItemId) {
  for (const int id : HeroSystem::GetHeroStarSkills(heroItemId)) {
    const HeroSkillDeploy* row = HeroSkillDeploy::GetDeploy(id);
    if (!row || row->SkillId <= 0) continue;
    // Skills gets the SkillId, while ASkill and MSkill keep the id of the HeroSkillDeploy row. If
    // several skills have the same trigger method, the last one in the list wins.
    hero.Skills.push_back(row->SkillId);
    const SkillDeploy* skill = SkillDeploy::GetDeploy(row->SkillId);
    if (skill && skill->TriggerMethod == ESkillTrigger::Interval) hero.ASkill = id;
    if (skill && skill->TriggerMethod == ESkillTrigger::PressKey) hero.MSkill = id;
  }
}

// A defeat pays half of the rewards at most, in proportion to the time survived.
void scaleForDefeat(std::vector<ItemStruct>& rewards, const FightTempData& statistics) {
  // A TotalTime of 0 counts as no time survived, which also avoids a division by zero. Surviving
  // 150 of 300 seconds gives a share of 0.5, so a reward of 100 shrinks to 0.5 * 0.5 * 100 = 25.
  const float share =
      statistics.TotalTime > 0 ? std::clamp(statistics.SpendTime / statistics.TotalTime, 0.0f, 1.0f) : 0;
  for (ItemStruct& reward : rewards) reward.ct = toInt(share * 0.5f * static_cast<float>(reward.ct));
  // With a share of 0 this empties the list. Otherwise entries with a count of 0 would be passed
  // on to be granted.
  std::erase_if(rewards, [](const ItemStruct& reward) { return reward.ct <= 0; });
}

// Reports the kills of each gun or hero to the tasks. Kills are counted by table row, but tasks refer to item ids.
void reportToTasks(ETaskCondition condition, EItemCategory category, const std::vector<ValueKV>& kills) {
  // A row without a matching item is skipped, as there is no item id that a task could refer to.
  for (const ValueKV& row : kills)
    if (const ItemsDeploy* item = ItemsDeploy::GetDeployByTableId(category, row.id))
      TaskSystem::OnTaskEvent(condition, row.v, static_cast<float>(item->id));
}

void reportToTasks(const FightTempData& statistics) {
  using enum ETaskCondition;
  // A boss counts for two conditions: 1 boss and 3 elites report 1 for KillBoss and 4 for
  // KillEliteBoss.
  const std::pair<ETaskCondition, int> counts[] = {
      {FireMonster, statistics.FireCt},
      {VirusMonster, statistics.VirusCt},
      {PoisonMonster, statistics.PoisonCt},
      {IceMonster, statistics.IceCt},
      {SummonKillMonster, statistics.SummonKill},
      {InstallTrap, statistics.TrapCt},
      {KillBoss, statistics.KillBoss},
      {KillEliteBoss, statistics.KillBoss + statistics.KillElite},
      {KillMonster, statistics.Kills},
  };
  for (const auto& [condition, count] : counts) TaskSystem::OnTaskEvent(condition, count);
  // Unlike the counts above, this is one event per fight, with the number of summons as its
  // parameter.
  TaskSystem::OnTaskEvent(SummonsCount, 1, static_cast<float>(statistics.SummonCt));
  reportToTasks(GunKillMonster, EItemCategory::Gun, statistics.GunKills);
  reportToTasks(HeroKillMonster, EItemCategory::Hero, statistics.ChrKills);
}

} // namespace

// ---- setup of a fight

std::shared_ptr<FightStruct> FightSystem::InitFightData(int difficult, int missionId, EChallengeType type,
                                                        int heroItemId, int gunItemId) {
  auto fight = std::make_shared<FightStruct>();
  fight->Difficult = difficult;
  fight->MissionId = missionId;
  fight->Type = type;
  fight->HeroItemId = heroItemId;
  fight->GunItemId = gunItemId;
  // Set here and not in InitStage, so setting up a further stage on the same record leaves this
  // value alone.
  fight->SacrificeCt = UIAttrHelper::GetSacrificeCount();
  fight->ChrList.push_back(ReadCharacters(heroItemId, gunItemId));
  fight->PlayerProps = ReadProps(heroItemId);
  // Needs MissionId, from which it picks the scene, so it has to follow the assignments above.
  // MonsterProps and TotalDropGold are left to the caller.
  InitStage(*fight);
  return fight;
}

// Overwrites the rerolls and the revive total with fresh values, so changes to them, such as those
// for beginners in EnterMission, must come after this call.
void FightSystem::InitStage(FightStruct& fight) {
  // An open fight has a number one above the counter of settled fights: after 7 fights it is No 8.
  // Close then raises the counter to 8, and the equal numbers show that the fight is paid.
  fight.No = Player::Get(&PlayerData::player).fights + 1;
  fight.SceneId = GetSceneId(fight.MissionId);
  fight.AdReroll = UIAttrHelper::GetAdReselectCount();
  fight.FreeReroll = UIAttrHelper::GetFreeReselectCount();
  fight.ReviveTotal = UIAttrHelper::GetReviveCount();
}

// Takes a snapshot of the hero's attributes for the battle. Ids without an item leave ChrId or
// GunId at 0 and are not reported here.
FightChrData FightSystem::ReadCharacters(int heroItemId, int gunItemId) {
  FightChrData hero;
  hero.ChrId = tableIdOf(heroItemId);
  hero.GunId = tableIdOf(gunItemId);
  hero.Chips = ChipSystem::GetCurrSuitChipIds();
  addStarSkills(hero, heroItemId);

  using enum EVipPermission;
  // The parameter is read only if the player has the permission; otherwise no hit points are
  // added.
  const int hearts = VipSystem::CheckHasPermission(AddHeart) ? toInt(VipSystem::GetPermissionParam(AddHeart)) : 0;
  // The initializers must keep the order in which the struct declares its fields. The hero's own
  // attack has no field here: it is added to DamageFactor, on top of the player's total for that
  // attribute.
  hero.Props = {
      .MoveSpeed = HeroSystem::GetMoveSpeed(heroItemId).value,
      .MaxHp = static_cast<float>(HeroSystem::GetMaxHp(heroItemId) + hearts),
      .PickRange = HeroSystem::GetPickupRange(heroItemId).value,
      .BulletAtk = UIAttrHelper::GetBulletAtk(gunItemId),
      .BulletFactor = UIAttrHelper::GetTotalAttr(EAttr::BulletFactor),
      .ElementAtk = UIAttrHelper::GetElementAtk(),
      .ElementFactor = UIAttrHelper::GetTotalAttr(EAttr::ElementFactor),
      .RangeAtk = UIAttrHelper::GetRangeAtk(),
      .RangeFactor = UIAttrHelper::GetTotalAttr(EAttr::RangeFactor),
      .SummonAtk = UIAttrHelper::GetSummonAtk(),
      .SummonFactor = UIAttrHelper::GetTotalAttr(EAttr::SummonFactor),
      .DamageFactor = UIAttrHelper::GetTotalAttr(EAttr::DamageFactor) + HeroSystem::GetHeroAtk(heroItemId).value,
  };
  return hero;
}

PlayerProps FightSystem::ReadProps(int heroItemId) {
  return {tableIdOf(heroItemId), UIAttrHelper::GetTotalAttr(EAttr::GoldFactor)};
}

// The second value is derived from the first: 200 hit points give 200 and 100.
MonsterProps FightSystem::ReadMonsters(float hp) { return {hp, hp * 0.5f}; }

// Returns 0 for an unknown mission. A list of random scenes takes precedence over the single
// SceneId.
int FightSystem::GetSceneId(int missionId) {
  const MissionDeploy* mission = MissionDeploy::GetDeploy(missionId);
  if (!mission) return 0;
  const std::vector<int>& scenes = mission->RandomSceneId;
  // The index must stay below the size, so this relies on RandomInt excluding its upper bound:
  // three scenes need a result from 0 to 2.
  return scenes.empty() ? mission->SceneId : scenes[RandomHelper::RandomInt(0, static_cast<int>(scenes.size()))];
}

// The base amount is 1000 gold for a factor of 1, so a factor of 1.5 passes 1500 on to be scaled.
int FightSystem::GetCommonDropGold(float factor) { return ItemsSystem::transToLevelGold(toInt(factor * 1000)); }

// ---- missions

int FightSystem::EnterMission(int missionItemId) {
  // A mission that the player doesn't own gets the id 0, so it ends in the same error as one
  // without a table row.
  const int missionId = ItemsSystem::GetItem(missionItemId) ? tableIdOf(missionItemId) : 0;
  const MissionDeploy* mission = MissionDeploy::GetDeploy(missionId);
  if (!mission) {
    Dbg::LogError(formatText("Enter mission error, no mission:{0}", missionItemId));
    return -1;
  }
  const EDifficult difficult = StageSystem::GetCurDifficult();
  const int hero = StageSystem::GetCurrHero(difficult), gun = StageSystem::GetCurrGun(difficult);
  const auto fight = InitFightData(static_cast<int>(difficult), missionId, EChallengeType::None, hero, gun);
  // Beginners get free rerolls in place of those for ads, on normal difficulty up to and including
  // the mission in freeReselect. With a value of 3, this covers missions 1 to 3. It has to follow
  // InitFightData, which sets both counts.
  if (difficult == EDifficult::Normal && G::Cfg.freeReselect >= missionId) {
    fight->AdReroll = 0;
    fight->FreeReroll = kBeginnersRerolls;
  }
  const MissionDifficultWordDeploy* modifiers = MissionDifficultWordDeploy::GetDeploy(missionItemId);
  // The normal hit points are the default, which the two higher difficulties replace below. Only
  // these two get modifiers.
  fight->MonsterProps = ReadMonsters(mission->Hp);
  if (difficult == EDifficult::Hard) {
    fight->MonsterProps = ReadMonsters(mission->HpHard);
    if (modifiers) fight->MissionWords = modifiers->hard;
  } else if (difficult == EDifficult::Evil) {
    fight->MonsterProps = ReadMonsters(mission->HpEvil);
    if (modifiers) fight->MissionWords = modifiers->evil;
  }
  if (const MissionRewardDeploy* rewards = MissionRewardDeploy::GetDeploy(missionItemId))
    fight->TotalDropGold = static_cast<float>(rewards->pickGold);
  // A refused start returns before the task event and the logs, so it doesn't count as a played
  // mission. The hook gets its own copy of the pointer, which leaves `fight` usable below.
  if (!Begin(fight)) return 0;

  TaskSystem::OnTaskEvent(ETaskCondition::PlayMission, 1);
  Player::Save(false);
  Logger::LogMission("enter", missionId, fight->Difficult, 0, false, 0, hero, gun, {});
  if (!StageSystem::PassFirst()) Logger::LogFirstFight("enter", 0, 0, hero, gun, {});
  return 1;
}

RpcResult FightSystem::RpcMissionEnd(const FightStruct& fight, const FightTempData& statistics, bool won) {
  const int missionId = fight.MissionId;
  const ItemsDeploy* mission = ItemsDeploy::GetDeployByTableId(EItemCategory::Mission, missionId);
  // Both errors return before anything is granted and before Close, so the fight is neither
  // counted nor deleted.
  if (!mission) return {-1, {}};
  if (!ItemsSystem::hasEnoughItem(mission->id, 1)) return {-2, {}};
  const auto difficult = static_cast<EDifficult>(fight.Difficult);
  const int seconds = toInt(statistics.SpendTime), fps = Combat::Fight::GetFps();
  const std::vector<int>& skills = FightUtils::LearnedSkills(fight);
  // Asked before RecordStageInfo stores this result, so the answer describes the player's progress
  // before the fight.
  if (!StageSystem::PassFirst())
    Logger::LogFirstFight(won ? "pass" : "lose", seconds, fps, fight.HeroItemId, fight.GunItemId, skills);
  StageSystem::RecordStageInfo(mission->id, won, statistics.SpendTime, difficult);

  // Picked gold starts the list and stays out of scaleForDefeat, so a defeat still pays it in
  // full.
  std::vector<ItemStruct> rewards = PickedGold(fight);
  if (const MissionRewardDeploy* row = MissionRewardDeploy::GetDeploy(mission->id)) {
    std::vector<ItemStruct> missionRewards = row->GetRewards(difficult);
    if (!won) scaleForDefeat(missionRewards, statistics);
    std::ranges::copy(missionRewards, std::back_inserter(rewards));
    // A first victory on normal difficulty also unlocks an item. The ownership check keeps a
    // replay from adding it again. It is granted apart from `rewards`, so it is neither returned
    // nor doubled later.
    if (won && difficult == EDifficult::Normal && row->openItemId > 0 &&
        !ItemsSystem::hasEnoughItem(row->openItemId, 1))
      ItemsSystem::AddItem(EReason::MissionEnd, row->openItemId, 1);
  }
  // Keeps what addItems returned, not what was asked for, because the two can differ for
  // duplicates.
  CacheMissionReward = ItemsSystem::addItems(EReason::MissionEnd, rewards);

  if (won) TaskSystem::OnTaskEvent(ETaskCondition::PassNormal, 1, static_cast<float>(missionId));
  else PackageSystem::OnMissionFail(missionId);
  Logger::LogMission("end", missionId, fight.Difficult, seconds, won, fps, fight.HeroItemId, fight.GunItemId, skills);
  // Stays last, so that the save contains the rewards and the stage record.
  Close(fight, statistics, won);
  return {1, CacheMissionReward};
}

// Grants the rewards of the last mission again. Skips entries without an eid: they only show a duplicate hero or gun,
// for which the player got pieces instead.
std::vector<ItemStruct> FightSystem::RpcDoubleMissionReward() {
  // Emptying the cache while reading it makes a second call grant nothing.
  std::vector<ItemStruct> rewards = std::exchange(CacheMissionReward, {});
  std::erase_if(rewards, [](const ItemStruct& reward) { return reward.eid == 0; });
  return ItemsSystem::addItems(EReason::MissionDouble, rewards);
}

// ---- the end of any fight

RpcResult FightSystem::Settle(FightStruct& fight, const FightTempData& statistics, bool won) {
  // An endless run continues with a copy of this record. Also, the city resumes a won fight without a question, which
  // would repeat if the fight can't be settled.
  fight.Runtime.Won = false;
  // A type without its own case reaches RpcMissionEnd below the switch.
  switch (fight.Type) {
  case EChallengeType::None: break;
  case EChallengeType::Gold:
  case EChallengeType::Book: return ChallengeSystem::RpcHuntingEnd(fight, statistics, won);
  case EChallengeType::Slime: return ChallengeSystem::RpcSlimeEnd(fight, statistics, won);
  case EChallengeType::Expedition: return ChallengeSystem::RpcExpeditionEnd(fight, statistics, won);
  case EChallengeType::Daily: return ChallengeSystem::RpcDailyChallengeEnd(fight, statistics, won);
  case EChallengeType::Endless: {
    // RpcResult carries only the code and the rewards, so PassAll, BestRecord and PassTime are
    // dropped here.
    const auto end = EndlessSystem::RpcEndlessEnd(fight, statistics, won);
    return {end.Ret, end.Rewards};
  }
  }
  return RpcMissionEnd(fight, statistics, won);
}

int FightSystem::ValidPickGold(float totalGold, int picked) {
  // With a totalGold of 100 the limit is 200: 150 picked gold is paid in full, 250 is cut to 200.
  const float limit = 2 * totalGold;
  return limit < static_cast<float>(picked) ? toInt(limit) : picked;
}

std::vector<ItemStruct> FightSystem::PickedGold(const FightStruct& fight) {
  // Estimates the most gold that can be picked up: talents raise the dropped amount, and effects in the battle may
  // double it. ValidPickGold doubles this estimate to get the limit.
  const float totalGold = 2 * fight.TotalDropGold * (1 + std::max(fight.PlayerProps.GoldFac, 0.0f));
  // A drop of 100 with a gold bonus of 0.5 gives an estimate of 2 * 100 * 1.5 = 300, so at most
  // 600 is paid. A negative bonus counts as 0 and doesn't lower the limit.
  const int gold = ValidPickGold(totalGold, fight.Runtime.PickGold);
  if (gold <= 0) return {};
  return {ItemsSystem::newStruct(EValueType::Gold, gold)};
}

// Tasks, monster library and counter are updated before the save, so that one save holds them all
// along with the rewards. The saved fight may go only after that; deleted earlier, it would be
// lost if the game exited before the rewards were saved.
void FightSystem::Close(const FightStruct& fight, const FightTempData& statistics, bool won) {
  reportToTasks(statistics);
  MonsterLibrarySystem::OnMissionEnd(statistics.KillList);
  ++Player::Get(&PlayerData::player).fights;
  // Save(true) also uploads the record. Defeats in other modes earn little, so they are uploaded with the next victory.
  Player::Save(won || fight.Type == EChallengeType::Slime || fight.Type == EChallengeType::Endless);
  Lobby::Fight::SetData(nullptr);
}

// Returns whether an ad is shown after the fight. For some modes, G::Cfg contains the first level or mission that is
// followed by an ad, or -1 for no ads.
bool FightSystem::CheckHasForceAd(const FightStruct& fight) {
  // The test for -1 is needed because any level from 0 up would pass the comparison with it. A
  // threshold of 5 is reached by 5 and above.
  const auto reached = [](int threshold, int value) { return threshold != -1 && value >= threshold; };
  const ::Cfg& cfg = G::Cfg;
  switch (fight.Type) {
  case EChallengeType::Gold: return cfg.adFarmGold;
  case EChallengeType::Book: return cfg.adFarmBook;
  case EChallengeType::Slime: return cfg.adSlime;
  case EChallengeType::Daily: return cfg.adDaily;
  case EChallengeType::Expedition: return reached(cfg.adExpedition, fight.Difficult);
  case EChallengeType::Endless: return EndlessSystem::IsAdDue(fight.Difficult + 1); // the stage that follows a victory
  case EChallengeType::None: break;
  }
  // For missions, Difficult holds an EDifficult. Expedition and Endless keep a level or stage in
  // the same field, so they must return before this cast.
  switch (static_cast<EDifficult>(fight.Difficult)) {
  case EDifficult::Evil: return reached(cfg.adEvil, fight.MissionId);
  case EDifficult::Hard: return reached(cfg.adHard, fight.MissionId);
  default: return reached(cfg.adEasy, fight.MissionId);
  }
}
