/*
 * Keeps one current offer, m_offer, and rebuilds the panel whenever another one is selected: info
 * panel, price, rewards, countdown and slide. Open reads the offer list once, creates a switch
 * button per entry and makes the first selection through Select, which the switch buttons and the
 * arrows use as well. The window is opened directly or from a queue; in the queue, the waiting
 * task ends when OnDispose sets the completion source. Buy closes the window after a successful
 * purchase.
 */
#include "game/screens/shop/ui_package.h"

#include "engine/base/text.h"
#include "game/meta/data/hero_tables.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/progression/hero_system.h"
#include "game/meta/shop/package_system.h"
#include "game/meta/shop/purchase_system.h"
#include "game/screens/city/city_modules.h"
#include "game/screens/shop/gun_offer.h"
#include "game/shell/hook.h"
#include "game/shell/time_utils.h"
#include "game/shell/ui_sound.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_image.h"
#include "game/ui/model/ui_screens.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/motion/tween_helper.h"
#include "game/ui/motion/ui_ani_helper.h"
#include "game/ui/widgets/ui_reward_icon.h"
#include "game/ui/widgets/ui_reward_panel.h"

#include <algorithm>
#include <utility>

using namespace engine;

WINDOW(UIPackage, "UI/Lobby/UIPackage")
WINDOW(UIPackageIcon, "UI/Comps/UIPackageIcon")
CITY_WINDOW(LimitPackage, UIPackage::Show)
HOOK(PackageSystem::ShowNewPackage, UIPackage::ShowInQueue)

namespace {

using enum EPackageType;

constexpr float kIconSize = 160, kSlideFromX = 1500, kTimerInterval = 0.5f;
constexpr float kHeroRiseDistance = 60, kHeroRiseTime = 0.2f;

EPackageType typeOf(const PackageInfo& info) { return static_cast<EPackageType>(info.type); }

} // namespace

// ---- buttons of the offers

std::shared_ptr<UIPackageIcon> UIPackageIcon::Create(Node parent, const std::shared_ptr<::PackageInfo>& info,
                                                     Handler<> onClick) {
  return G::UIManager->ShowWidget<UIPackageIcon>(parent, info, onClick);
}

void UIPackageIcon::Bind() { m_selected = findObject("Selected"); }

void UIPackageIcon::OnAwake(const std::shared_ptr<::PackageInfo>& info, const Handler<>& onClick) {
  PackageInfo = info;
  SetSelect(false);
  findText("Text")->setText(PackageSystem::GetPackageName(*info));
  findButton("")->clicks.add(onClick);
  const EPackageType type = typeOf(*info);
  const Ref<UIImage> icon = findImage("Icon");
  // Book and diamond offers show a fixed currency icon. For the other types, `param` is itself the
  // id of the item to show.
  const int iconItemId = type == Book      ? static_cast<int>(EValueType::Book2)
                         : type == Diamond ? static_cast<int>(EValueType::Diamond)
                                           : info->param;
  UIHelper::SetItemIcon(icon, ItemsDeploy::GetDeploy(iconItemId));
  if (type != GunPackage && type != NewGun) return;
  icon->node.setAnchoredPosition(icon->node.anchoredPosition() + vec2(0, 6));
  icon->node.setAngleZ(30);
  icon->node.setLocalScale({-1, 1, 1});
}

// ---- the window

void UIPackage::Show() { G::UIManager->ShowWindow<UIPackage>(UILayer::view); }

void UIPackage::ShowInQueue(std::shared_ptr<PackageInfo> info) {
  // The queued lambda owns queueFlag, so QueueFlag stays valid while the popup waits. A further
  // offer then returns here and needs no entry of its own, because Open reads the complete list
  // when the popup appears.
  if (!G::UIManager || !QueueFlag.expired()) return;
  const auto queueFlag = std::make_shared<int>();
  QueueFlag = queueFlag;
  G::UIManager->AddToQueue([info, queueFlag]() -> Task<> {
    const CompletionSource<> closed;
    // If no window was created, no OnDispose will set `closed`, and the task would wait forever.
    if (!G::UIManager->ShowWindow<UIPackage>(UILayer::viewTop, info, closed)) closed.set();
    co_await closed;
  });
}

void UIPackage::Bind() {
  PopupWindow::Bind();
  // Taken before the first slide moves the panel, so that SlideIn has a resting position to return
  // to.
  m_panelPosition = m_bg->node.anchoredPosition();
  m_remainingTime = findText("Bg/LeftTime");
  m_btnBuy = findButton("Bg/BtnGo");
  m_btnBuy->clicks.add([this] { return Buy(); });
  findButton("Bottom/BtnLeft")->clicks.add([this] { SelectRelative(-1); });
  findButton("Bottom/BtnRight")->clicks.add([this] { SelectRelative(1); });
  for (const char* buttonPath : {"Bg/HeroInfo/BtnInfo", "Bg/GunInfo/BtnInfo"})
    findButton(buttonPath)->clicks.add([this] {
      // Reads m_offer at the time of the click, so the handlers are added once and follow the
      // selection.
      const EPackageType type = typeOf(*m_offer);
      type == HeroPackage || type == NewHero ? UIScreens::HeroInfo(m_offer->param) : UIScreens::GunInfo(m_offer->param);
    });
}

void UIPackage::OnAwake(const std::shared_ptr<PackageInfo>& info, const CompletionSource<>& closed) {
  // Stored before Open, which closes the window at once if no offer is left. OnDispose needs the
  // source to end the queued task in that case too.
  m_closed = closed;
  Open(info);
}

void UIPackage::Open(const std::shared_ptr<PackageInfo>& selected) {
  // The list is read next, so an offer that comes later needs a new popup. Resetting the flag lets
  // ShowInQueue add one.
  QueueFlag.reset();
  m_offers = PackageSystem::GetPackageList();
  if (m_offers.empty()) return close();
  findObject("Bottom")->SetActive(m_offers.size() > 1);
  const Node iconRow = findObject("Bottom/Horiz/Viewport/Content")->node;
  for (std::size_t i = 0; i < m_offers.size(); ++i)
    m_icons.push_back(UIPackageIcon::Create(iconRow, m_offers[i], [this, i] { Select(i); }));
  const auto found = std::ranges::find(m_offers, selected);
  // Falls back to the first offer if `selected` is null or no longer in the list.
  Select(found == m_offers.end() ? 0 : static_cast<std::size_t>(found - m_offers.begin()));
}

void UIPackage::OnShown() { UISound::Play(EUISound::OpenView); }

void UIPackage::SlideIn() {
  TweenHelper::Kill(m_bg->node);
  // A killed slide leaves the panel where it was, so quick switching would shift it further each
  // time without this reset.
  m_bg->node.setAnchoredPosition(m_panelPosition);
  UIAniHelper::doRightToLeft(kSlideFromX, m_bg->node);
}

void UIPackage::SelectRelative(int by) {
  const int count = static_cast<int>(m_offers.size());
  // Adding `count` keeps the left side of % from going negative. With 3 offers, one step left from
  // index 0 gives (0 - 1 + 3) % 3 = 2, and one step right from index 2 gives 6 % 3 = 0.
  Select(static_cast<std::size_t>((static_cast<int>(m_offerIndex) + by + count) % count));
}

void UIPackage::Select(std::size_t index) {
  // m_offer is null before the first selection, so that one passes. Clicking the offer on display
  // doesn't rebuild the panel or repeat the slide.
  if (m_offer == m_offers[index]) return;
  m_offer = m_offers[index];
  m_offerIndex = index;
  for (std::size_t i = 0; i < m_icons.size(); ++i) m_icons[i]->SetSelect(i == index);
  for (const auto& icon : m_rewards) icon->close();
  m_rewards.clear();
  // The figure isn't part of the info panels, which are merely hidden, so it has to be destroyed
  // before the next offer may create another.
  if (m_model) m_model.destroy();
  m_model = {};

  findText("Bg/Title/Text")->setText(PackageSystem::GetPackageName(*m_offer));
  switch (typeOf(*m_offer)) {
  case HeroPackage: ShowHero(m_offer->param, false); break;
  case NewHero: ShowHero(m_offer->param, true); break;
  case GunPackage: ShowGun(m_offer->param, false); break;
  case NewGun: ShowGun(m_offer->param, true); break;
  case Book: ShowInfoPanel("BookInfo"); break;
  default: ShowInfoPanel("DiamondInfo");
  }
  m_btnBuy->setText(PurchaseSystem::GetPrice(m_offer->productId.value_or("")));
  const Node middle = findObject("Bg/Middle")->node;
  for (const ItemStruct& reward : m_offer->cacheRewards) {
    const auto icon = UIRewardIcon::Create(middle, reward, {}, UIRewardIcon::WithName);
    icon->root->node.setSize({kIconSize, kIconSize});
    m_rewards.push_back(icon);
  }
  RefreshTime();
  SlideIn();
}

void UIPackage::ShowInfoPanel(std::string_view name) {
  for (const std::string_view panel : {"GunInfo", "HeroInfo", "BookInfo", "DiamondInfo"})
    findObject(formatText("Bg/{0}", panel))->SetActive(panel == name);
}

void UIPackage::ShowHero(int heroItemId, bool isNew) {
  ShowInfoPanel("HeroInfo");
  const ItemsDeploy* hero = ItemsDeploy::GetDeploy(heroItemId);
  findText("Bg/HeroInfo/TopAttr/Title")->setText(hero ? hero->GetName() : "");
  findObject("Bg/HeroInfo/Unlock")->SetActive(isNew);
  if (isNew) {
    findText("Bg/HeroInfo/Unlock/Label")->setText(G::R("解锁奖励"));
    findText("Bg/HeroInfo/Unlock/Text")->setText(HeroSystem::GetUnlockAttrStr(heroItemId));
  }
  const Node slot = findObject("Bg/HeroInfo/modelSlot")->node;
  m_model = UIHelper::CreateHeroModel(heroItemId, slot);
  if (!m_model) return;
  // The distance is divided by the scale of the slot because local positions are multiplied by it.
  // With a scale of 2, the figure starts 30 local units lower, which is 60 units outside the slot.
  const float endY = m_model.localPosition().y, startY = endY - kHeroRiseDistance / slot.localScale().y;
  // Captures the node and both heights by value, because the steps run after this method has
  // returned and m_model may by then hold another figure.
  const auto rise = [model = m_model, endY, startY](float progress) {
    vec3 position = model.localPosition();
    position.y = startY + (endY - startY) * progress;
    model.setLocalPosition(position);
  };
  play(m_model, {{.seconds = kHeroRiseTime, .ease = {Curve::Back, Side::Out}, .step = rise}});
}

void UIPackage::ShowGun(int gunItemId, bool isNew) {
  ShowInfoPanel("GunInfo");
  GunOffer::Show(findObject("Bg/GunInfo")->node, gunItemId, isNew);
}

void UIPackage::OnUpdate(float deltaTime) {
  if ((m_timer += deltaTime) >= kTimerInterval) RefreshTime();
}

void UIPackage::RefreshTime() {
  // Select calls this too, so the interval restarts with the new offer instead of continuing from
  // the old one.
  m_timer = 0;
  if (!m_offer) return;
  // An expired offer counts as 0 seconds: with endTm 100 and the time 103, the -3 becomes 0, and
  // the buy button is disabled below.
  const int64_t left = std::max<int64_t>(m_offer->endTm - TimeUtils::GetTimeStampSec(), 0);
  m_remainingTime->setText(TimeUtils::FormatTime(left, "HH:mm:ss"));
  m_btnBuy->SetEnable(left > 0);
}

Task<> UIPackage::Buy() {
  const RpcResult result = co_await PackageSystem::RpcPurchase(m_offer);
  // On failure the window stays open with the same offer.
  if (result.Ret != 1) co_return PurchaseSystem::LogFailure("PackageSystem.RpcPurchase", result.Ret);
  UIRewardPanel::Show(result.Rewards, true, false);
  close();
}

void UIPackage::OnDispose() {
  m_closed.set();
  G::UIManager->TryNextQueue();
}
