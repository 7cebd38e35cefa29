// The common parts of all challenges: records, attempts, levels, and the selected hero and gun.
#include "game/meta/progression/challenge_system.h"

#include "engine/base/maths.h"
#include "game/meta/data/challenge_tables.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/module.h"
#include "game/meta/data/player.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/random_helper.h"
#include "game/meta/progression/sdk.h"
#include "game/meta/progression/stage_system.h"
#include "game/meta/shop/passport_system.h"
#include "game/shell/g.h"
#include "game/shell/time_utils.h"

#include <algorithm>

namespace {

// Returns the hero or gun id that the member pointer selects. A value of 0 or less means nothing
// is chosen yet: the default is then fetched and stored, so later changes of the default no longer
// affect this challenge.
int selectionOrDefault(EChallengeType type, int ChallengeStruct::*selection, int (*getDefault)(EDifficult)) {
  ChallengeStruct& data = ChallengeSystem::GetData(type);
  if (data.*selection <= 0) {
    data.*selection = getDefault(EDifficult::Normal);
    Player::Save(false);
  }
  return data.*selection;
}

} // namespace

const ChallengeDeploy& ChallengeSystem::GetRow(EChallengeType type) {
  // An unknown type gets this default row, which spares callers a null check. It is static because
  // the function returns a reference to it.
  static const ChallengeDeploy none;
  const ChallengeDeploy* row = ChallengeDeploy::GetDeploy(type);
  return row ? *row : none;
}

const ChallengeListDeploy* ChallengeSystem::GetLevelRow(EChallengeType type, int level) {
  // Challenges without a level list get null here, before GetMissionDeploy is asked.
  return GetRow(type).listTab.empty() ? nullptr : GetRow(type).GetMissionDeploy(level);
}

// Finds or creates the record of the challenge. The daily reset happens inside this lookup, so
// whoever reads the counters through it gets those of today. The records are held by shared
// pointers, so a returned reference stays valid when the list grows.
ChallengeStruct& ChallengeSystem::GetData(EChallengeType type) {
  Records<ChallengeStruct>& challenges = Player::Record().challenge;
  const auto found = std::ranges::find(challenges, type, [](const auto& data) { return data->Type; });
  const bool isNew = found == challenges.end();
  const auto data = isNew ? std::make_shared<ChallengeStruct>(ChallengeStruct{.Type = type}) : *found;
  if (!TimeUtils::ResetIfElapsed(data->lastTm, EPeriod::Day)) return *data;

  // This also discards attempts that were bought or earned by ads but not used.
  data->todayCt = data->todayBuy = data->todayAd = 0;
  if (type == EChallengeType::Daily) ResetDaily(*data);
  // A new record starts at level 1 with its first reward picked. SetDiff receives the record as a
  // parameter and must not call GetData for it, because the record is not in the list yet.
  if (isNew) {
    SetDiff(1, type, *data);
    challenges.push_back(data);
  }
  Player::Save(false);
  return *data;
}

// Picks random rewards in advance, because the window shows them before the fight.
void ChallengeSystem::SetDiff(int level, EChallengeType type, ChallengeStruct& data) {
  // Only these two challenges keep a reward in cacheRwd. For the others, this function just stores
  // the level.
  const bool hasLevels = type == EChallengeType::Expedition || type == EChallengeType::Book;
  const ChallengeListDeploy* row = hasLevels ? GetLevelRow(type, level) : nullptr;
  if (row && type == EChallengeType::Expedition) {
    // The expedition pays count1 pieces of one randomly chosen kind. The check for an empty list
    // prevents a random pick from nothing; the reward is then empty.
    const auto pieces = ItemsDeploy::GetListByCategory(EItemCategory::GunDebris);
    data.cacheRwd.clear();
    if (!pieces.empty())
      data.cacheRwd.push_back(
          ItemsSystem::newStruct(pieces[RandomHelper::RandomInt(0, static_cast<int>(pieces.size()))]->id, row->count1));
  } else if (row) {
    data.cacheRwd = row->GetDrops();
    ItemsSystem::transBook(data.cacheRwd);
  }
  // The level is stored as given, so callers that calculate a level pass it through ClampLevel
  // first.
  data.diff = level;
}

int ChallengeSystem::ClampLevel(int level, EChallengeType type) {
  // The inner max keeps the upper bound at 1 or more, because std::clamp requires that it is not
  // below the lower one. With 30 levels, 31 becomes 30 and 0 becomes 1; without levels the result
  // is 1.
  return std::clamp(level, 1, std::max(GetRow(type).GetMaxDiff(), 1));
}
int ChallengeSystem::GetLevel(EChallengeType type) {
  ChallengeStruct& data = GetData(type);
  // Writes the clamped level back, so a stored level outside the table is corrected on reading.
  return data.diff = ClampLevel(data.diff, type);
}

// The ranking lists have separate names on Android and iOS.
std::string ChallengeSystem::GetRankName(EChallengeType type) {
  return G::android ? GetRow(type).rank_android : GetRow(type).rank_ios;
}
void ChallengeSystem::ReportBest(EChallengeType type) {
  // A best of 0 means there is no result yet, so nothing is sent.
  if (const int best = GetData(type).best; best > 0) Lobby::Sdk::ReportScore(GetRankName(type), best);
}

// ---- attempts

int ChallengeSystem::GetDailyCount(EChallengeType type) {
  // The passport adds attempts to the daily challenge only.
  const int extraAttempts =
      type == EChallengeType::Daily
          ? engine::toInt(PassportSystem::GetPassportPermissionParam(EPassportPermission::AddDailyCount))
          : 0;
  return GetRow(type).dailyLimit + extraAttempts;
}

// Extra attempts lower todayCt instead of raising the limit. With a limit of 3, all 3 used and 1
// bought, todayCt is 2 and 1 attempt is left.
int ChallengeSystem::GetTodayLeftCount(EChallengeType type) { return GetDailyCount(type) - GetData(type).todayCt; }

// Return how many more attempts the player can get today by paying diamonds, and by watching ads.
int ChallengeSystem::GetDiamondBuyDayCount(EChallengeType type) {
  // buyCost has one price per purchase, so its length is also the daily limit of purchases.
  return static_cast<int>(GetRow(type).buyCost.size()) - std::max(GetData(type).todayBuy, 0);
}
int ChallengeSystem::GetAdBuyDayCount(EChallengeType type) { return GetRow(type).adMax - GetData(type).todayAd; }

int ChallengeSystem::GetBuyCost(EChallengeType type) {
  // The number of earlier purchases is the index of the next price: with prices 20 and 50 and one
  // purchase made, the cost is 50. The check before it keeps the index inside the list and gives 0
  // when no purchase is left.
  return GetDiamondBuyDayCount(type) > 0 ? GetRow(type).buyCost[std::max(GetData(type).todayBuy, 0)] : 0;
}

int ChallengeSystem::CheckCanBuyDayCount(EChallengeType type) {
  if (GetDiamondBuyDayCount(type) <= 0) return -1;
  return ItemsSystem::hasEnoughItem(EValueType::Diamond, GetBuyCost(type)) ? 1 : -3;
}

// Buys another attempt for today.
int ChallengeSystem::RpcBuyDayCount(EChallengeType type) {
  // The check result is passed on unchanged, so the caller gets the same codes as from
  // CheckCanBuyDayCount.
  if (const int error = CheckCanBuyDayCount(type); error != 1) return error;
  // Must come before todayBuy is increased, since GetBuyCost would then return the price of the
  // following purchase.
  ItemsSystem::costItem(EReason::ChallengeHunting, EValueType::Diamond, GetBuyCost(type));
  ChallengeStruct& data = GetData(type);
  // The counter may become negative if the player buys before using an attempt: with a limit of 3,
  // -1 leaves 4.
  --data.todayCt;
  ++data.todayBuy;
  Player::Save(false);
  return 1;
}

int ChallengeSystem::RpcAddCountByAd(EChallengeType type) {
  // Ads have their own counter and limit, so they don't reduce the purchases by diamonds.
  if (GetAdBuyDayCount(type) <= 0) return -2;
  ChallengeStruct& data = GetData(type);
  --data.todayCt;
  ++data.todayAd;
  Player::Save(false);
  return 1;
}

// Slime hunts and daily challenges use an attempt when the fight starts, so only they need a refund. The other
// challenges use it when the fight ends.
void ChallengeSystem::RefundAttempt(EChallengeType type) {
  if (type != EChallengeType::Slime && type != EChallengeType::Daily) return;
  --GetData(type).todayCt;
  Player::Save(false);
}

// Only changes the counter and doesn't save. In EnterSlimeFarm, the SaveSelection that follows
// does that.
void ChallengeSystem::UseAttempt(EChallengeType type) { ++GetData(type).todayCt; }

// ---- selected hero and gun

int ChallengeSystem::GetHeroId(EChallengeType type) {
  return selectionOrDefault(type, &ChallengeStruct::heroId, StageSystem::GetCurrHero);
}
int ChallengeSystem::GetGunId(EChallengeType type) {
  return selectionOrDefault(type, &ChallengeStruct::gunId, StageSystem::GetCurrGun);
}

int ChallengeSystem::RpcChangeHero(EChallengeType type, int heroItemId) {
  // Owning at least one item with the hero's id means that the player has the hero.
  if (!ItemsSystem::hasEnoughItem(heroItemId, 1)) return -1;
  GetData(type).heroId = heroItemId;
  Player::Save(false);
  return 1;
}

// Stores both ids and saves once. The farms, the slime hunt and the expedition call it after the
// fight has begun, so a failed start keeps the previous choice.
void ChallengeSystem::SaveSelection(EChallengeType type, int heroItemId, int gunItemId) {
  ChallengeStruct& data = GetData(type);
  data.heroId = heroItemId;
  data.gunId = gunItemId;
  Player::Save(false);
}

// ---- red dots

bool ChallengeSystem::NeedsRedDot(EModule module, EChallengeType type) {
  // An unlocked feature is kept as an item with the module's id, so the item check comes down to
  // whether it is unlocked.
  return ItemsSystem::hasEnoughItem(module, 1) && GetTodayLeftCount(type) > 0;
}

bool ChallengeSystem::NeedRed_Gold() { return NeedsRedDot(EModule::GoldChallenge, EChallengeType::Gold); }
bool ChallengeSystem::NeedRed_Book() { return NeedsRedDot(EModule::BookChallenge, EChallengeType::Book); }
bool ChallengeSystem::NeedRed_Slime() { return NeedsRedDot(EModule::SlimeChallenge, EChallengeType::Slime); }
bool ChallengeSystem::NeedRed_Expedition() { return NeedsRedDot(EModule::Expedition, EChallengeType::Expedition); }

bool ChallengeSystem::NeedRed_Daily() {
  // A box that is won but not opened keeps the dot visible even when no attempt is left.
  return ItemsSystem::hasEnoughItem(EModule::DailyChallenge, 1) &&
         (GetTodayLeftCount(EChallengeType::Daily) > 0 || CheckAnyDailyBoxNotClaim());
}

bool ChallengeSystem::NeedRedTipsAll() {
  return NeedRed_Daily() || NeedRed_Book() || NeedRed_Gold() || NeedRed_Slime() || NeedRed_Expedition();
}
