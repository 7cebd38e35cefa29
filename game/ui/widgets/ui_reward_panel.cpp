/*
 * Presents rewards to the player and lets the caller wait until he has closed the panel. Show
 * filters the list, awaits the presentation of each new hero or gun, and then queues the popup.
 * The caller, the queue and the panel share one completion, `closed`, which OnDispose sets.
 * OnDispose also starts the flights to the main city, which go on after the panel is gone.
 */
#include "game/ui/widgets/ui_reward_panel.h"

#include "engine/ui/layout.h"
#include "game/meta/data/items_tables.h"
#include "game/shell/g.h"
#include "game/shell/scene_base.h"
#include "game/shell/ui_sound.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_screens.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/motion/ui_ani_helper.h"
#include "game/ui/widgets/ui_reward_icon.h"

#include <algorithm>

using namespace engine;

WINDOW(UIRewardPanel, "UI/Lobby/UIRewardPanel")

namespace {

constexpr float kNameHeight = 120; // space for names below the icons

// Reads the table row without a check, as isHeroOrGun does, so rewards must have passed the first
// filter in Show.
bool showsName(const ItemStruct& reward) {
  return UIRewardIcon::IsUnlock(reward) || ItemsDeploy::GetDeploy(reward.itemId)->category == EItemCategory::Chip;
}

bool isHeroOrGun(const ItemStruct& reward) {
  const EItemCategory category = ItemsDeploy::GetDeploy(reward.itemId)->category;
  return category == EItemCategory::Hero || category == EItemCategory::Gun;
}
// Returns whether the player already owned the hero or gun. The pieces that he received instead are the next entry.
bool isDuplicate(const ItemStruct& reward) { return reward.eid == 0; }

// Merges equal rewards, because they may come from hundreds of boxes, and starts one flight per frame.
Task<> flyToMainCity(std::vector<ItemStruct> rewards) {
  // Rewards are equal if both itemId and lv match: counts of 10, 20 and 30 of one item become a
  // single flight with 60. The sum saturates instead of overflowing.
  std::vector<ItemStruct> flights;
  for (const ItemStruct& reward : rewards) {
    if (isDuplicate(reward)) continue;
    const auto existing = std::ranges::find_if(
        flights, [&](const ItemStruct& flight) { return flight.itemId == reward.itemId && flight.lv == reward.lv; });
    if (existing == flights.end()) flights.push_back(reward);
    else existing->ct = saturatedSum(existing->ct, reward.ct);
  }
  const auto scene = SceneBase::Current;
  for (const ItemStruct& flight : flights) {
    // The scene may change during the wait for the next frame. The remaining flights are then
    // dropped.
    if (!scene || SceneBase::Current != scene) co_return;
    UIAniHelper::PlayItemFly(flight);
    co_await frames(1);
  }
}

} // namespace

Task<> UIRewardPanel::Show(std::vector<ItemStruct> rewards, bool isFirst, bool banHero) {
  // Must come first, because the helpers used below dereference the table row.
  std::erase_if(rewards, [](const ItemStruct& reward) { return !ItemsDeploy::GetDeploy(reward.itemId); });
  // The presentations run one after another, since each is awaited before the next starts.
  for (const ItemStruct& reward : rewards)
    if (isHeroOrGun(reward) && !isDuplicate(reward) && !banHero && UIScreens::RewardHeroGun)
      co_await UIScreens::RewardHeroGun(reward.itemId, isFirst, 0);
  // A duplicate hero or gun stays in the list, followed by what the player got instead. Other
  // duplicates disappear.
  std::erase_if(rewards, [](const ItemStruct& reward) { return isDuplicate(reward) && !isHeroOrGun(reward); });
  const CompletionSource<> closed;
  G::UIManager->AddToQueue(
      [rewards, closed]() -> Task<> {
        // If the window can't be shown, there is no OnDispose to set `closed`, and the queue and
        // the caller would wait forever.
        if (!G::UIManager->ShowWindow<UIRewardPanel>(UILayer::viewTop, rewards, closed)) closed.set();
        // Keeps this queue entry running until the panel has closed.
        co_await closed;
      },
      isFirst);
  co_await closed;
}

void UIRewardPanel::Bind() {
  PopupWindow::Bind();
  m_btnClose = findButton("Bg/BtnOk");
  m_txtTitle = findText("Bg/Top/Title/Title");
  m_grid = findObject("Bg/List/Viewport/Content");
  m_effectSlot = findObject("effectSlot");
  m_btnClose->clicks.add([this] { close(); });
}

void UIRewardPanel::OnAwake(const std::vector<ItemStruct>& rewards, const CompletionSource<>& closed) {
  m_rewards = rewards;
  m_closed = closed;
  m_txtTitle->setText(G::R("获得奖励"));
  m_btnClose->setText(G::R("好的"));
  UIAniHelper::PlayEffect("RewardEffect", m_effectSlot->node);
  // One reward with a name is enough to enlarge the spacing of the whole grid. The bottom margin
  // is needed as well as the gap, because the last row has no gap below it.
  if (std::ranges::any_of(rewards, showsName)) {
    const Ref<Grid> rows = m_grid->node.get<Grid>();
    rows->inner.bottom = rows->gap.y = kNameHeight;
    rows->changed();
  }
  const auto stamp = [this](const ItemStruct& reward) {
    UISound::Play(EUISound::RewardStamp);
    return UIRewardIcon::Create(m_grid->node, reward, {}, UIRewardIcon::WithUnlockText);
  };
  m_list.Fill(m_grid, rewards, stamp, {.ani = EAniList::Stamp});
}

EUISound UIRewardPanel::OpenSound() const { return EUISound::RewardPanel; }

void UIRewardPanel::OnDispose() {
  // The flights run in the scope of the process, not of the panel. flyToMainCity takes the list by
  // value, so the task keeps its own copy when m_rewards is destroyed.
  Scope::process().start([&] { return flyToMainCity(m_rewards); });
  // Lets both the popup queue and the caller of Show continue.
  m_closed.set();
}
