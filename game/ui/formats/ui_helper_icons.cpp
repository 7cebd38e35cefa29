// UIHelper: item icons, prices and hero pictures.
#include "engine/base/text.h"
#include "engine/draw/atlas.h"
#include "engine/scene/template.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/shop/ad_system.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_image.h"

using namespace engine;

void UIHelper::SetItemIcon(Ref<UIImage> image, const ItemsDeploy* item) {
  if (item) image->SetSprite(item->icon, item->pixelAtlas ? EAtlas::IconPixel : EAtlas::Icon);
}

bool UIHelper::ShowItem(const ItemIconParts& parts, const ItemsDeploy& item) {
  const bool card = item.category == EItemCategory::HeroDebris || item.category == EItemCategory::GunDebris ||
                    item.id == static_cast<int>(EValueType::RandomGunDebris) ||
                    item.id == static_cast<int>(EValueType::RandomHeroDebris);
  const bool gun = item.category == EItemCategory::Gun || item.category == EItemCategory::GunDebris;
  const Ref<UIImage> icon = card ? parts.cardIcon : parts.icon;
  const float scale = card ? 1 : parts.gunScale;
  parts.card->SetActive(card);
  parts.icon->SetActive(!card);
  SetItemIcon(icon, &item);
  icon->node.setAngleZ(gun ? (card ? 45.0f : 40.0f) : 0);
  icon->node.setLocalScale(gun ? vec3(-scale, scale, 1) : vec3(1));
  return card;
}

bool UIHelper::SetPrice(Ref<UIButton> button, int itemId, int count) {
  const bool enough = ItemsSystem::GetItemCount(itemId) >= count;
  SetItemIcon(button->node.find<UIImage>("Icon"), ItemsDeploy::GetDeploy(itemId));
  button->setText(doTransNumTo_K_M(count));
  button->setTextColor(enough ? vec4(1) : vec4(1, 0, 0, 1));
  return enough;
}

void UIHelper::SetAdsIcon(Ref<UIImage> image) {
  image->SetSprite(AdSystem::IsNoAds(EAdType::Rewarded) ? "icon_noads" : "icon_ads");
}

Node UIHelper::CreateHeroModel(int itemId, Node parent) {
  const ItemsDeploy* item = ItemsDeploy::GetDeploy(itemId);
  const Picture* large = item ? findPicture(formatText("hero-{0}/large", item->tableId)) : nullptr;
  if (!large) return {};
  const Node figure = cloneTemplate("UI/Parts/Figure", parent);
  figure.get<UIImage>()->SetSprite(large);
  return figure;
}
