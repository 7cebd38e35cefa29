/*
 * Shows either the store price or the place where an item is found, depending on whether it has a
 * product, with the bonus for owning it alongside.
 */
#include "game/screens/city/ui_way_to_own.h"

#include "game/meta/shop/purchase_system.h"
#include "game/shell/g.h"
#include "game/ui/model/ui_text.h"

void UIWayToOwn::Bind() {
  m_panel = findObject("UnlockPanel");
  m_title = findObject("PurchaseTitle");
  m_reward = findObject("UnlockAttr");
  m_purchase = findButton("BtnPurchase");
  // Hidden once here; neither Show nor Hide turns the slider on again.
  findObject("UnlockPanel/Slider")->SetActive(false);
}

void UIWayToOwn::Show(const About& about) {
  const bool sold = !about.productId.empty();
  m_title->SetActive(sold);
  m_purchase->SetActive(sold);
  m_panel->SetActive(!sold);
  // The bonus block is independent of the sale: it disappears only when `brings` is empty.
  m_reward->SetActive(!about.brings.empty());
  findText("UnlockAttr/Name")->setText(G::R("解锁奖励"));
  findText("UnlockAttr/Desc")->setText(about.brings);
  if (sold) {
    findText("PurchaseTitle")->setText(G::R("立即解锁"));
    m_purchase->setText(PurchaseSystem::GetPrice(about.productId));
  } else {
    findText("UnlockPanel/Title")->setText(G::R("解锁条件:"));
    findText("UnlockPanel/Name")->setText(about.where);
  }
}

void UIWayToOwn::Hide() {
  for (const auto& part : {m_panel, m_title, m_reward}) part->SetActive(false);
  m_purchase->SetActive(false);
}
