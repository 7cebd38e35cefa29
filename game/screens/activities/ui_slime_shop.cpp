/*
 * Trades slime tokens for rewards. UISlimeShop lists the available offers, and each
 * UISlimeShopIcon handles the purchase of its own row. An icon does not update the shop itself:
 * the OnBuySlimeShop event makes the window refresh the token count and the prices, since one
 * purchase can make other offers too expensive.
 */
#include "game/screens/activities/ui_slime_shop.h"

#include "engine/base/text.h"
#include "game/meta/data/challenge_tables.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/progression/challenge_system.h"
#include "game/meta/progression/items_system.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/ui/formats/ui_color_helper.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_reward_icon.h"
#include "game/ui/widgets/ui_reward_panel.h"
#include "game/ui/widgets/ui_tips.h"

using namespace engine;

WINDOW(UISlimeShop, "UI/Lobby/UISlimeShop")
WINDOW(UISlimeShopIcon, "UI/Comps/UISlimeShopIcon")

void UISlimeShop::Show() { G::UIManager->ShowWindow<UISlimeShop>(UILayer::view); }

void UISlimeShop::OnAwake() {
  findText("Bg/Top/Text_Title")->setText(G::R("史莱姆兑换商店"));
  GameEventCenter::Add(GameEvent::OnBuySlimeShop, this, &UISlimeShop::RefreshTokensAndPrices);
  // The list is still empty here, so this sets just the token count. New icons set their own price
  // in OnAwake.
  RefreshTokensAndPrices();
  auto offers = HuntingSlimeShopDeploy::GetDeployList();
  // An offer may require a module, which counts as unlocked when the player owns its item. Offers
  // with needModule 0 have no condition. Erasing affects this local list only.
  std::erase_if(offers, [](const HuntingSlimeShopDeploy* offer) {
    return offer->needModule > 0 && !ItemsSystem::hasEnoughItem(offer->needModule, 1);
  });
  const auto grid = findObject("Bg/ScrollView/Viewport/Content");
  m_list.Fill(grid, offers,
              [grid](const HuntingSlimeShopDeploy* offer) { return UISlimeShopIcon::Create(grid->node, offer->id); });
}

void UISlimeShop::RefreshTokensAndPrices() {
  findText("Bg/Currency/Name")->setText(UIHelper::doTransNumTo_K_M(ItemsSystem::GetItemCount(EValueType::Slime)));
  for (const auto& icon : m_list.Entries<UISlimeShopIcon>()) icon->RefreshPrice();
}

std::shared_ptr<UISlimeShopIcon> UISlimeShopIcon::Create(Node parent, int rowId) {
  return G::UIManager->ShowWidget<UISlimeShopIcon>(parent, rowId);
}

void UISlimeShopIcon::Bind() {
  findButton("")->clicks.add([this] { Buy(); });
}

void UISlimeShopIcon::OnAwake(int rowId) {
  // Must be set before RefreshPrice, which looks up the row by this id.
  m_dpId = rowId;
  const HuntingSlimeShopDeploy* row = HuntingSlimeShopDeploy::GetDeploy(rowId);
  const int count = row->GetCount();
  // The icon's own count is hidden because Text_Num shows it.
  UIRewardIcon::Create(findObject("UIRewardIcon")->node, {.itemId = row->reward, .ct = count})->HideCount();
  findText("Text_Num")->setText("x" + UIHelper::doTransNumTo_K_M(count));
  RefreshPrice();
}

void UISlimeShopIcon::RefreshPrice() {
  // The color depends on the tokens owned: a price of 50 is marked as too high with 30 tokens, and
  // as affordable with 50.
  const int price = HuntingSlimeShopDeploy::GetDeploy(m_dpId)->needSlime;
  findText("Price/Text_Price")
      ->setText(UIColorHelper::AddGreenRedLabel(UIHelper::doTransNumTo_K_M(price),
                                                ItemsSystem::hasEnoughItem(EValueType::Slime, price)));
}

void UISlimeShopIcon::Buy() {
  const RpcResult result = ChallengeSystem::RpcBuySlimeShop(m_dpId);
  // Offers that are too expensive can still be tapped. The call then returns -2, which leads to a
  // tip and not to an error log.
  if (result.Ret == -2)
    return UITips::Show(
        formatText(G::R("{0}不足"), ItemsDeploy::GetDeploy(static_cast<int>(EValueType::Slime))->GetName()));
  if (result.Ret != 1) return Dbg::LogError(formatText("RpcBuySlimeShop error:{0}", result.Ret));
  UIRewardPanel::Show(result.Rewards);
}
