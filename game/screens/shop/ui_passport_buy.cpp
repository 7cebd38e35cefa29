/*
 * Fills one purchase window for both paid passes: Show picks the template, and UIPassportNormal
 * inherits all the logic. A player who owns the pass sees all its benefits and no buy button;
 * otherwise the list has just the benefits that would be new. Buy sends the request for the stored
 * column and closes the window if it succeeds.
 */
#include "game/screens/shop/ui_passport_buy.h"

#include "engine/base/maths.h"
#include "engine/base/text.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/pass_tables.h"
#include "game/meta/shop/passport_system.h"
#include "game/meta/shop/purchase_system.h"
#include "game/screens/shop/ui_vip_permission.h"
#include "game/shell/g.h"
#include "game/shell/time_utils.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_tips.h"

#include <algorithm>

using namespace engine;

WINDOW(UIPassportBuy, "UI/Lobby/UIPassportBuy")
WINDOW(UIPassportNormal, "UI/Lobby/UIPassportNormal")

namespace {

// Returns the text of a benefit with its value. Fractions are shown as percentages; their texts already contain the
// percent sign.
std::string benefitText(const PassportPermissionDeploy& row) {
  // A param1 of 0.15 is shown as 15. Rounding before the conversion to int matters, because a
  // product such as 14.999999 would be cut to 14.
  const bool isPercentage = row.id == EPassportPermission::PatrolReward || row.id == EPassportPermission::SweepGold;
  return formatText(G::R(row.desc), toInt(roundEven(isPercentage ? row.param1 * 100 : row.param1)));
}

// Returns the benefits that the player doesn't have yet. Benefits of two passes don't add up.
std::vector<EPassportPermission> newBenefits(const PassportDeploy& row) {
  using enum EPassportPermission;
  // A benefit counts as present if its current value is above 0, whichever pass it comes from.
  const auto playerHas = [](EPassportPermission benefit) {
    return PassportSystem::GetPassportPermissionParam(benefit) > 0;
  };
  // A copy, so that erasing entries leaves the row of the table unchanged.
  std::vector<EPassportPermission> benefits = row.permissions;
  std::erase_if(benefits, [&](auto benefit) {
    // AddSweepCount is dropped as well if the player has InfinitySweepCount, even when its own
    // value is 0.
    return playerHas(benefit) || (benefit == AddSweepCount && playerHas(InfinitySweepCount));
  });
  return benefits;
}

// Buying the high pass starts a new season. The low pass ends with the current season.
int64_t timeLeft(EPassportType column) {
  if (column == EPassportType::High && !PassportSystem::CheckPurchased(column)) return PassportSystem::CONT_TIME;
  // Stops at 0, so a season that is over but not yet renewed doesn't show a negative time.
  return std::max<int64_t>(PassportSystem::GetEndTime() - TimeUtils::GetTimeStampSec(), 0);
}

} // namespace

void UIPassportBuy::Show(EPassportType column) {
  if (column == EPassportType::High) G::UIManager->ShowWindow<UIPassportBuy>(UILayer::view, column);
  else G::UIManager->ShowWindow<UIPassportNormal>(UILayer::view, column);
}

void UIPassportBuy::OnAwake(EPassportType column) {
  Column = column;
  const bool owned = PassportSystem::CheckPurchased(column), isHighPass = column == EPassportType::High;
  const PassportDeploy* row = PassportDeploy::GetDeploy(column);
  findText("Bg/Title/Text")->setText(G::R(isHighPass ? "高级通行证" : "通行证"));
  findText("Bg/Label")->setText(G::R(owned ? "特权一览:" : "立即激活获得以下特权:"));
  findText("Bg/Timer/Text")->setText(TimeUtils::GetLeftDay(timeLeft(column)));
  const Ref<UIButton> buy = findButton("Bg/BtnBuy");
  // Hidden if there is nothing to sell. This comes before the return below, so that the button is
  // hidden for a missing row too.
  buy->SetActive(!owned && row);
  if (!row) return;
  // The high pass shows the price of a store product, the other pass an amount of diamonds.
  buy->setText(isHighPass ? PurchaseSystem::GetPrice(row->productId) : UIHelper::doTransNumTo_K_M(row->diamond));
  buy->clicks.add([this] { return Buy(); });
  const Ref<UIElement> list = findObject("Bg/List/Viewport/Content");
  const std::vector<EPassportPermission> benefits = owned ? row->permissions : newBenefits(*row);
  // With no benefit to list, for example because the other pass already gives them all, one entry
  // names the extra reward per level, so the window isn't empty.
  if (benefits.empty()) UIVipPermission::Create(list->node, "wrapped-gift", G::R("每级多领一份奖励"));
  m_list.Fill(list, benefits, [list](EPassportPermission id) {
    const PassportPermissionDeploy* benefit = PassportPermissionDeploy::GetDeploy(id);
    return benefit ? UIVipPermission::Create(list->node, benefit->icon, benefitText(*benefit)) : nullptr;
  });
}

Task<> UIPassportBuy::Buy() {
  // Without the server time, it is unknown whether the season is over.
  if (!TimeUtils::HAS_SERVER_SYNC) co_return UITips::Show(G::R("未连接网络"));
  const int ret = co_await PassportSystem::RpcPurchaseColumn(Column);
  if (ret == 1) {
    close();
  } else if (ret == -3) {
    // -3 is the one failure that the player is told about: not enough diamonds. Others are passed
    // to LogFailure, and in both cases the window stays open.
    UITips::Show(formatText(G::R("{0}不足"), ItemsDeploy::GetDeploy(static_cast<int>(EValueType::Diamond))->GetName()));
  } else {
    PurchaseSystem::LogFailure("PassportSystem.RpcPurchaseColumn", ret);
  }
}
