/*
 * Switches between two layouts, a price with a purchase button or a hint on how to unlock, and
 * adds the ownership bonus to either.
 */
#include "game/screens/city/ui_unlock_info.h"

#include "game/meta/shop/purchase_system.h"
#include "game/shell/g.h"
#include "game/ui/model/ui_text.h"

void UIUnlockInfo::Bind() {
  m_panel = findObject("UnlockPanel");
  m_title = findObject("PurchaseTitle");
  m_reward = findObject("UnlockAttr");
  m_btnPurchase = findButton("BtnPurchase");
  findObject("UnlockPanel/Slider")->SetActive(false);
}

void UIUnlockInfo::Show(const Info& info) {
  // An empty productId selects the hint, so unlockHint is ignored for anything that has a product.
  const bool forSale = !info.productId.empty();
  m_title->SetActive(forSale);
  m_btnPurchase->SetActive(forSale);
  m_panel->SetActive(!forSale);
  m_reward->SetActive(!info.bonus.empty());
  findText("UnlockAttr/Name")->setText(G::R("解锁奖励"));
  findText("UnlockAttr/Desc")->setText(info.bonus);
  if (forSale) {
    findText("PurchaseTitle")->setText(G::R("立即解锁"));
    m_btnPurchase->setText(PurchaseSystem::GetPrice(info.productId));
  } else {
    findText("UnlockPanel/Title")->setText(G::R("解锁条件:"));
    findText("UnlockPanel/Name")->setText(info.unlockHint);
  }
}

void UIUnlockInfo::Hide() {
  for (const auto& part : {m_panel, m_title, m_reward}) part->SetActive(false);
  // The button stands apart because its Ref type differs, and the list in the loop needs a single
  // type.
  m_btnPurchase->SetActive(false);
}
