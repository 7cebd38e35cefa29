// The shop's boxes: random rewards, and a guaranteed one after a number of draws without it.
#include "engine/base/text.h"
#include "game/meta/data/module.h"
#include "game/meta/data/player.h"
#include "game/meta/data/shop_tables.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/logger.h"
#include "game/meta/progression/random_helper.h"
#include "game/meta/progression/task_system.h"
#include "game/meta/shop/shop_system.h"
#include "game/shell/game_event.h"
#include "game/shell/time_utils.h"

#include <algorithm>

using namespace engine;
using Lobby::Logger;

namespace {

constexpr int kBulkDraws = 10;
constexpr int kMaxKeysAtOnce = 500; // keys that are used at a time; the player keeps the others

using RewardRows = std::vector<const ShopBoxRewardDeploy*>;

// Falls back to all rows if none is marked isBaodi, so that a guaranteed draw still has something
// to pick from.
RewardRows guaranteedRows(RewardRows rows) {
  RewardRows guaranteed = rows;
  std::erase_if(guaranteed, [](const ShopBoxRewardDeploy* row) { return !row->isBaodi; });
  return guaranteed.empty() ? rows : guaranteed;
}

std::vector<ItemStruct> drawReward(const ShopBoxDeploy& box, ShopBoxStruct& data, const RewardRows& rows,
                                   const RewardRows& guaranteed) {
  // The draw is counted before it is judged: if baodi of the box is 10 and nine draws are counted,
  // this one is the tenth and picks from the guaranteed rows. Without a guarantee the counter
  // isn't touched.
  const bool isGuaranteed = box.baodi > 0 && ++data.baodi >= box.baodi;
  const ShopBoxRewardDeploy* drawn = RandomHelper::randProb(isGuaranteed ? guaranteed : rows);
  // The draw stays counted, so a guarantee that was due remains due.
  if (!drawn) return {};
  // A special reward restarts the count even if it came by luck.
  if (drawn->isBaodi) data.baodi = 0;
  return ItemsSystem::AddItem(EReason::ShopBox, drawn->rewardId, drawn->rewardCount);
}

std::shared_ptr<ShopBoxStruct> findOrAddRecord(int boxId) {
  if (auto known = ShopSystem::GetShopBoxData(boxId)) return known;
  return Player::Record().shopBox.emplace_back(std::make_shared<ShopBoxStruct>(ShopBoxStruct{boxId, 0, 0}));
}

} // namespace

std::shared_ptr<ShopBoxStruct> ShopSystem::GetShopBoxData(int boxId) {
  const Records<ShopBoxStruct>& boxes = Player::Record().shopBox;
  const auto found = std::ranges::find(boxes, boxId, [](const auto& box) { return box->boxId; });
  if (found == boxes.end()) return nullptr;
  // The cooldown functions read the record through here, so the time is clamped before they
  // calculate with it.
  TimeUtils::ClampToNow((*found)->lastAdTm);
  return *found;
}

int64_t ShopSystem::GetBoxAdEndTime(int boxId) {
  const ShopBoxDeploy* row = ShopBoxDeploy::GetDeploy(boxId);
  const auto data = GetShopBoxData(boxId);
  // After an ad at 1000 with a freeCd of 600 this is 1600. Without a record the last ad counts as
  // time 0, so the first one is available at once.
  return (data ? data->lastAdTm : 0) + (row ? row->freeCd : 0);
}

bool ShopSystem::CheckBoxCanAd(int boxId) {
  const ShopBoxDeploy* row = ShopBoxDeploy::GetDeploy(boxId);
  // A freeCd of 0 means that the box has no ad opening. At the end time itself the answer is still
  // no; it turns to yes a second later.
  return row && row->freeCd > 0 && TimeUtils::HAS_SERVER_SYNC && GetBoxAdEndTime(boxId) < TimeUtils::GetTimeStampSec();
}

ShopSystem::BoxCost ShopSystem::GetShopBoxCost(int boxId) {
  const ShopBoxDeploy* row = ShopBoxDeploy::GetDeploy(boxId);
  if (!row) return {};
  // All keys are spent in one opening: 3 keys give 3 draws, 620 keys give 500 and leave 120.
  // Diamonds are the price only if there is no key.
  const int keys = std::min(ItemsSystem::GetItemCount(row->costItemId), kMaxKeysAtOnce);
  return keys > 0 ? BoxCost{row->costItemId, keys, keys} : BoxCost{ItemId(EValueType::Diamond), row->costDiamond, 1};
}

// ShopBoxDeploy::baodi is the number of draws until a reward is guaranteed, ShopBoxStruct::baodi the draws so far.
int ShopSystem::GetBoxBaodi(int boxId) {
  const ShopBoxDeploy* row = ShopBoxDeploy::GetDeploy(boxId);
  if (!row || row->baodi <= 0) return -1;
  const auto data = GetShopBoxData(boxId);
  // With a guarantee at 10 and 4 draws counted, 6 remain. The result is at least 1, even if the
  // counter has passed a limit that was lowered in the table.
  return std::max(row->baodi - (data ? std::max(data->baodi, 0) : 0), 1);
}

RpcResult ShopSystem::RpcOpenBox(int boxId, bool isAd, bool tenDraws) {
  const ShopBoxDeploy* row = ShopBoxDeploy::GetDeploy(boxId);
  const RewardRows rows = row ? ShopBoxRewardDeploy::GetDeployList(row->rewardTab) : RewardRows{};
  // Checked before the payment, so a box without rewards costs nothing.
  if (rows.empty()) return {-2, {}};
  // Ten draws are paid with diamonds even if the player has keys.
  const BoxCost cost =
      tenDraws ? BoxCost{ItemId(EValueType::Diamond), row->costDiamond10, kBulkDraws} : GetShopBoxCost(boxId);
  if (!isAd) {
    // A price of 0 refuses the opening instead of giving it for free.
    if (cost.count <= 0 || !ItemsSystem::hasEnoughItem(cost.itemId, cost.count)) return {-1, {}};
    if (!ItemsSystem::costItem(EReason::ShopBox, cost.itemId, cost.count)) return {-2, {}};
  }

  const std::shared_ptr<ShopBoxStruct> data = findOrAddRecord(boxId);
  if (isAd) data->lastAdTm = TimeUtils::GetStamp();
  const RewardRows guaranteed = guaranteedRows(rows);
  const int count = isAd ? 1 : cost.openCount;
  RpcResult result{1, {}};
  // The counter in data carries over from draw to draw, so the guarantee can fall inside a batch,
  // and more than once.
  for (int i = 0; i < count; ++i)
    std::ranges::copy(drawReward(*row, *data, rows, guaranteed), std::back_inserter(result.Rewards));
  std::ranges::stable_sort(result.Rewards, std::greater(), &ItemStruct::ra);
  // Each entry carries the price of the whole opening, not a share of it.
  for (const ItemStruct& reward : result.Rewards)
    Logger::LogShop(isAd       ? "box_ad"
                    : tenDraws ? "box_ten"
                               : "box",
                    boxId, isAd ? 0 : cost.itemId, isAd ? 0 : cost.count, reward.itemId, reward.ct);
  Logger::LogOpenBox(isAd ? "ad" : tenDraws ? "ten" : "one", boxId);
  TaskSystem::OnTaskEvent(ETaskCondition::OpenBox, count);
  TaskSystem::OnTaskEvent(ETaskCondition::OpenShopBox, count);
  GameEventCenter::Send(GameEvent::RefreshRedTip, EModule::Shop);
  return result;
}
