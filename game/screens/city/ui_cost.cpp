/*
 * Compares the owned amount of an item with a price. Show stores the result and the item's name
 * for CheckEnough, so both are as old as the last call of Show.
 */
#include "game/screens/city/ui_cost.h"

#include "engine/base/text.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/progression/items_system.h"
#include "game/shell/g.h"
#include "game/ui/formats/ui_color_helper.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_image.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_tips.h"

using namespace engine;

void UICost::Bind() {
  m_icon = findImage("Icon");
  m_text = findText("Text");
}

void UICost::Show(int itemId, int count) {
  const ItemsDeploy* item = itemId > 0 && count > 0 ? ItemsDeploy::GetDeploy(itemId) : nullptr;
  root->SetActive(item != nullptr);
  const int have = item ? ItemsSystem::GetItemCount(itemId) : 0;
  // With 3 owned and a price of 5 this is false, with 5 owned it is true. A hidden price can
  // always be paid.
  m_canPay = !item || have >= count;
  if (!item) return;
  m_itemName = item->GetName();
  UIHelper::SetItemIcon(m_icon, item);
  m_text->setText(formatText("{0}/{1}", UIColorHelper::AddGreenRedLabel(UIHelper::doTransNumTo_K_M(have), m_canPay),
                             UIHelper::doTransNumTo_K_M(count)));
}

bool UICost::CheckEnough() const {
  if (!m_canPay) UITips::Show(formatText(G::R("{0}不足"), m_itemName));
  return m_canPay;
}
