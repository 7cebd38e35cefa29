/*
 * Fills a hero's card from the values passed in: the star sets both the frame's rarity and the
 * star row, and level is shown as given.
 */
#include "game/screens/city/ui_hero_icon_simple.h"

#include "engine/base/text.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_rarity_bg.h"
#include "game/ui/widgets/ui_star.h"

void UIHeroIconSimple::Refresh(int heroItemId, int star, int level) {
  findRarityBg("RarityFrame_Hero")->SetRarity(star);
  findUIStar("UIStar")->SetStar(star);
  findObject("LevelBg")->SetActive(true);
  findText("LevelBg/Txt")->setText(engine::toText(level));
  UIHelper::CreateHeroModel(heroItemId, findRect("modelSlot"));
}
