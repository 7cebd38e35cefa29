/*
 * Builds an item's icon and sends copies of it flying to the place on screen where the item
 * belongs. PlayItemFly opens one UIFlyIcon as a template, asks findFlightTarget for the
 * destination and number of copies, and leaves the movement to IconFlyAnimation. The template
 * stays hidden and is closed once the copies have started.
 */
#include "game/ui/widgets/ui_fly_icon.h"

#include "engine/base/text.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/module.h"
#include "game/meta/data/powerup_tables.h"
#include "game/meta/progression/items_system.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/shell/scene_base.h"
#include "game/shell/ui_sound.h"
#include "game/ui/formats/ui_color_helper.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_image.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_screens.h"
#include "game/ui/motion/icon_fly_animation.h"
#include "game/ui/motion/ui_ani_helper.h"
#include "game/ui/widgets/ui_currency.h"
#include "game/ui/widgets/ui_rarity_bg.h"

#include <algorithm>

using namespace engine;

WINDOW(UIFlyIcon, "UI/Comps/UIFlyIcon")

std::shared_ptr<UIFlyIcon> UIFlyIcon::ShowIcon(const ItemStruct& data, bool showBg) {
  return G::UIManager->ShowWindow<UIFlyIcon>(UILayer::tips, data, showBg);
}

void UIFlyIcon::Bind() {
  m_bgNormal = findRarityBg("BgNormal");
  m_iconNormal = findImage("Icon");
  m_bgCard = findObject("BgCard");
  m_iconCard = findImage("BgCard/Icon");
  m_chipRoot = findObject("ChipIcon");
  m_chipIcon = findImage("ChipIcon/Icon");
  m_chipRarity = findImage("ChipIcon/Rarity");
}

void UIFlyIcon::OnAwake(const ItemStruct& data, bool showBg) {
  const ItemsDeploy* item = ItemsDeploy::GetDeploy(data.itemId);
  if (!item) return Dbg::LogError(formatText("UIFlyIcon Error, cant find itemId:{0}", data.itemId));
  using enum EItemCategory;
  // An item takes one of three looks: chip, card for hero and gun pieces, or plain icon. Just one
  // of the three pictures is active, and the frame belongs to the plain look.
  const bool isChip = item->category == Chip, isCard = item->category == HeroDebris || item->category == GunDebris;
  m_chipRoot->SetActive(isChip);
  m_bgCard->SetActive(isCard);
  m_iconNormal->SetActive(!isChip && !isCard);
  m_bgNormal->SetActive(!isChip && !isCard && showBg);
  if (isChip) {
    UIColorHelper::SetChipRarity(m_chipRarity, data.ra);
    // For chips, lv holds the id of the effect and not a level. An unknown id leaves the sprite
    // unchanged.
    if (const ChipListDeploy* effect = ChipListDeploy::GetDeploy(data.lv)) m_chipIcon->SetSprite(effect->Icon);
    return;
  }
  if (!isCard && showBg) m_bgNormal->SetRarity(ItemsSystem::GetGrade(data));
  UIHelper::SetItemIcon(isCard ? m_iconCard : m_iconNormal, item);
  // Only gun pictures go on from here. They are tilted, more steeply on a card, mirrored by the
  // negative x scale and enlarged by half.
  if (item->category != Gun && item->category != GunDebris) return;
  const Node picture = (isCard ? m_iconCard : m_iconNormal)->node;
  picture.setAngleZ(isCard ? 60 : 40);
  picture.setLocalScale({-1.5f, 1.5f, 1.5f});
}

// ---- the flight

namespace {

struct FlightTarget {
  vec3 position{0};
  int copies = 1;
};

// Looks at the item's id first, because the four values with counters have their own targets, and
// falls back on the category for the rest. Items of no listed category fly to the bag.
FlightTarget findFlightTarget(const ItemsDeploy& item, int count) {
  const auto toCounter = [&](int amountPerCopy) {
    // An open counter is preferred over the position from UIScreens. If that callback is unset
    // too, the flight ends at the origin.
    if (const auto counter = UICurrencyItem::PositionOfNewestCounter(item.id))
      return FlightTarget{*counter, count / amountPerCopy};
    return FlightTarget{UIScreens::CurrencyPos ? UIScreens::CurrencyPos(item.id) : vec3(0), count / amountPerCopy};
  };
  const auto toModuleButton = [&](EModule module) {
    // Here one copy flies per item, whereas counters get one copy per 10 or 200 units.
    return FlightTarget{UIScreens::ModulePos ? UIScreens::ModulePos(module) : vec3(0), count};
  };
  switch (static_cast<EValueType>(item.id)) {
  case EValueType::Exp:
  case EValueType::Power:
  case EValueType::Diamond: return toCounter(10);
  // The division drops the remainder: 1000 gold make 5 copies, and 150 make 0, which PlayItemFly
  // raises to 1.
  case EValueType::Gold: return toCounter(200);
  default: break;
  }
  switch (item.category) {
  case EItemCategory::Module: return toModuleButton(static_cast<EModule>(item.id));
  case EItemCategory::Gun:
  case EItemCategory::GunDebris: return toModuleButton(EModule::Gun);
  case EItemCategory::Hero:
  case EItemCategory::HeroDebris: return toModuleButton(EModule::Hero);
  case EItemCategory::SkillClass: return toModuleButton(EModule::SkillLibrary);
  case EItemCategory::Chip: return toModuleButton(EModule::PowerUp);
  default: return toModuleButton(EModule::Bag);
  }
}

} // namespace

void UIAniHelper::PlayItemFly(const ItemStruct& itemData, std::optional<vec3> forceEndPos) {
  const ItemsDeploy* item = ItemsDeploy::GetDeploy(itemData.itemId);
  if (!item || !G::UIManager || !SceneBase::Current) return; // no flights while scenes change
  const auto icon = UIFlyIcon::ShowIcon(itemData, item->category != EItemCategory::Value);
  if (!icon) return;
  icon->root->SetActiveByGroup(false); // only the copies are visible
  const FlightTarget target = findFlightTarget(*item, itemData.ct);
  IconFlyAnimation flight;
  // The captured pointer keeps the template alive while copies are still being made from it.
  // Closing it earlier would take flyObj away from the animation.
  flight.OnAllStartFly = [icon] { icon->close(); };
  flight.OnPlaySound = [] { UISound::Play(EUISound::RewardIcon1); };
  flight.OnOneFlyFinish = [] { UISound::Play(EUISound::RewardIcon2); };
  flight.flyObj = icon->root->node;
  flight.parent = G::UIManager->GetLayerRect(UILayer::tips);
  // A forced end position replaces the target only; the number of copies still follows from the
  // item.
  flight.target = forceEndPos.value_or(target.position);
  flight.count = std::max(target.copies, 1);
  flight.DoStart();
}
