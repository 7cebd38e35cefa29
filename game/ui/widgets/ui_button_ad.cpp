/*
 * Sets the ad icon at creation and again on each OnNoAdsChange event; a button without an "Icon"
 * child stays as it is.
 */
#include "game/ui/widgets/ui_button_ad.h"

#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_image.h"

SCRIPT(UIButtonAd)

void UIButtonAd::created() {
  GameEventCenter::Add(GameEvent::OnNoAdsChange, this, &UIButtonAd::Show);
  Show();
}
void UIButtonAd::Show() {
  if (const auto icon = node.find<UIImage>("Icon")) UIHelper::SetAdsIcon(icon);
}
