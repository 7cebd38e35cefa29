/*
 * Keeps the selection, the list and the upgrade marks of a card page in step with the inventory.
 * Events redraw the affected card or list immediately but only flag the marks, which OnUpdate then
 * refreshes. The derived page supplies the drawing and the purchase itself.
 */
#include "game/screens/city/ui_card_page.h"

#include "game/meta/data/items_tables.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/shop/purchase_system.h"
#include "game/shell/busy_guard.h"
#include "game/shell/game_event.h"
#include "game/ui/widgets/ui_reward_panel.h"

#include <utility>

using namespace engine;

void UICardPage::ListenToUpgrades(std::initializer_list<Event<int>> upgradeEvents) {
  GameEventCenter::Add(GameEvent::OnItemChange, this, &UICardPage::OnItemChange);
  for (const Event<int> event : upgradeEvents) GameEventCenter::Add(event, this, &UICardPage::OnUpgraded);
}

// Selects the hero or gun that is used in missions, each time the page is opened.
void UICardPage::onSwitch(bool isOn, const std::any&) {
  if (!isOn || m_cards.empty()) return;
  const int selected = SelectedForMissions();
  // `force` is needed because this card may be selected already while its data has changed.
  Select(selected > 0 ? selected : m_cards.front()->id, true);
  RefreshIconsReds();
}

void UICardPage::OnUpdate(float deltaTime) {
  UIMainCityTab::OnUpdate(deltaTime);
  // Clears the flag while reading it, so many changes within one frame cost a single refresh.
  if (std::exchange(m_redDotsStale, false)) RefreshIconsReds();
}

void UICardPage::OnItemChange(const ItemChangeData& data) {
  const ItemsDeploy* item = ItemsDeploy::GetDeploy(data.item->itemId);
  if (item && item->category == m_category) RefreshList();
  // Set for items of every category, not just the page's own.
  m_redDotsStale = true;
}

void UICardPage::OnUpgraded(int itemId) {
  if (itemId == m_curItemId) Select(itemId, true);
  m_redDotsStale = true;
}

Task<> UICardPage::OnClickPurchase() {
  const BusyGuard guard(m_busy);
  if (!guard) co_return;
  const RpcResult result = co_await Purchase(m_curItemId);
  if (result.Ret != 1) co_return PurchaseSystem::LogFailure("UICardPage.Purchase", result.Ret);
  co_await UIRewardPanel::Show(result.Rewards);
  // Uses the card selected by now, which can differ from the one bought.
  if (!disposed) Select(m_curItemId, true);
}
