/*
 * Shows item counts that follow the player's stock, alone or as a row. UICurrencyItem::create
 * enters each counter in a list shared by the whole file, where PositionOfNewestCounter looks for
 * the latest one of an item. OnAwake shows the current count at once, and each later OnItemChange
 * makes the number run to the new one. UICurrency owns a row of such counters, replaces them all
 * on refresh and looks up positions in its own row only.
 */
#include "game/ui/widgets/ui_currency.h"

#include "game/meta/data/items_tables.h"
#include "game/meta/progression/items_system.h"
#include "game/shell/g.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_image.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"

#include <ranges>

using namespace engine;

WINDOW(UICurrencyItem, "UI/Comps/UICurrencyItem")

namespace {
// The pointers are weak so that the list keeps no counter alive; create drops the expired ones
// before it adds another.
std::vector<std::weak_ptr<UICurrencyItem>> counters; // all counters, the newest last
} // namespace

std::shared_ptr<UICurrencyItem> UICurrencyItem::create(Node parent, int itemId, Handler<> onClickAdd) {
  std::erase_if(counters, [](const auto& counter) { return counter.expired(); });
  const auto item = G::UIManager->ShowWidget<UICurrencyItem>(parent, itemId, onClickAdd);
  counters.push_back(item);
  return item;
}

std::optional<vec3> UICurrencyItem::PositionOfNewestCounter(int itemId) {
  // Create appends, so the search starts at the back. A disposed counter may still be held by
  // somebody, in which case lock() succeeds; hence the second check.
  for (const auto& counter : std::views::reverse(counters))
    if (const auto item = counter.lock(); item && !item->disposed && item->m_itemId == itemId) return item->getPos();
  return std::nullopt;
}

void UICurrencyItem::Bind() {
  m_icon = findImage("Icon");
  m_btnAdd = findButton("Button");
  m_text = findText("Text");
  m_fx = findObject("Icon/fx");
}

void UICurrencyItem::OnAwake(int itemId, const Handler<>& onClickAdd) {
  m_itemId = itemId;
  const ItemsDeploy* item = ItemsDeploy::GetDeploy(itemId);
  UIHelper::SetItemIcon(m_icon, item);
  m_fx->SetActive(item && item->grade > 2);
  m_btnAdd->SetActive(static_cast<bool>(onClickAdd));
  m_btnAdd->clicks.set(onClickAdd);
  if (!onClickAdd) { // the text also uses the space of the plus button
    Insets insets = m_text->node.insets();
    insets.right = 5;
    m_text->node.setInsets(insets);
  }
  Show(ItemsSystem::GetItemCount(m_itemId));
  GameEventCenter::Add(GameEvent::OnItemChange, this, &UICurrencyItem::OnItemChange);
}

void UICurrencyItem::Show(int count) {
  m_shownCount = count;
  m_text->setText(UIHelper::doTransNumTo_K_M(count));
}

void UICurrencyItem::OnItemChange(const ItemChangeData& data) {
  // The event arrives for changes of other items too.
  if (data.item->itemId != m_itemId) return;
  constexpr float kCountSeconds = 0.4f;
  // The run starts from the number on screen, not from the previous total. If a count from 100 to
  // 200 has reached 130 when the total becomes 250, it goes on from 130 without a jump.
  const auto getShown = [this] { return static_cast<double>(m_shownCount); };
  const auto setShown = [this](double count) { Show(static_cast<int>(count)); };
  const auto countStep = blend(getShown, setShown, static_cast<double>(data.item->ct));
  // The old run has to stop first, or two of them would write the same number in turn. The new one
  // uses the real clock, so the game's time scale doesn't stretch it.
  m_countTween.kill();
  m_countTween = play(m_text->node, {{.seconds = kCountSeconds, .step = countStep}}, {.clock = Clock::Real});
}
vec3 UICurrencyItem::getPos() const { return m_icon->node.worldPosition(); }

// ---- the row

void UICurrency::refresh(const std::vector<CurrencyInfo>& infoList) {
  // Counters aren't reused, so the new list may differ in items, order and handlers; an empty one
  // leaves an empty row.
  for (const auto& item : m_items) item->close();
  m_items.clear();
  for (const auto& [itemId, onClickAdd] : infoList)
    if (const auto item = UICurrencyItem::create(root->node, itemId, onClickAdd)) m_items.push_back(item);
}

std::optional<vec3> UICurrency::tryGetPos(int itemId) const {
  for (const auto& item : m_items)
    if (item->itemId() == itemId) return item->getPos();
  return std::nullopt;
}
