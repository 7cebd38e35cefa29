// The functions of UIHelper for item icons, prices and hero pictures.
#include "engine/base/text.h"
#include "engine/draw/atlas.h"
#include "engine/scene/template.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/shop/ad_system.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_image.h"

using namespace engine;

// A null item leaves the image unchanged, so an icon that is used again keeps its earlier picture.
void UIHelper::SetItemIcon(Ref<UIImage> image, const ItemsDeploy* item) {
  if (item) image->SetSprite(item->icon, item->pixelAtlas ? EAtlas::IconPixel : EAtlas::Icon);
}

bool UIHelper::ShowItem(const ItemIconParts& parts, const ItemsDeploy& item) {
  // The two random entries are matched by id, whatever their category, so isGun below depends only
  // on their category.
  const bool useCard = item.category == EItemCategory::HeroDebris || item.category == EItemCategory::GunDebris ||
                       item.id == static_cast<int>(EValueType::RandomGunDebris) ||
                       item.id == static_cast<int>(EValueType::RandomHeroDebris);
  const bool isGun = item.category == EItemCategory::Gun || item.category == EItemCategory::GunDebris;
  const Ref<UIImage> icon = useCard ? parts.cardIcon : parts.icon;
  const float scale = useCard ? 1 : parts.gunScale;
  parts.card->SetActive(useCard);
  parts.icon->SetActive(!useCard);
  SetItemIcon(icon, &item);
  // Angle and scale are set for every item, because the same parts may have shown a gun before.
  // The negative x mirrors guns: with the default gunScale a framed gun gets (-1.2, 1.2, 1), and
  // one on a card (-1, 1, 1).
  icon->node.setAngleZ(isGun ? (useCard ? 45.0f : 40.0f) : 0);
  icon->node.setLocalScale(isGun ? vec3(-scale, scale, 1) : vec3(1));
  return useCard;
}

bool UIHelper::SetPrice(Ref<UIButton> button, int itemId, int count) {
  // Owning exactly the price is enough.
  const bool enough = ItemsSystem::GetItemCount(itemId) >= count;
  SetItemIcon(button->node.find<UIImage>("Icon"), ItemsDeploy::GetDeploy(itemId));
  button->setText(doTransNumTo_K_M(count));
  // White is set again as well, so a button that was red recovers.
  button->setTextColor(enough ? vec4(1) : vec4(1, 0, 0, 1));
  return enough;
}

void UIHelper::SetAdsIcon(Ref<UIImage> image) {
  image->SetSprite(AdSystem::IsNoAds(EAdType::Rewarded) ? "icon_noads" : "icon_ads");
}

Node UIHelper::CreateHeroModel(int itemId, Node parent) {
  const ItemsDeploy* item = ItemsDeploy::GetDeploy(itemId);
  const Picture* largePicture = item ? findPicture(formatText("hero-{0}/large", item->tableId)) : nullptr;
  // Checked before cloning, so that no empty figure is left under the parent.
  if (!largePicture) return {};
  const Node figure = cloneTemplate("UI/Parts/Figure", parent);
  figure.get<UIImage>()->SetSprite(largePicture);
  return figure;
}
