/*
 * Builds the icon of one item and decides what a tap on it does. Create picks the template and
 * passes its arguments on to OnAwake, which resets the marks, looks up the item's table row and
 * takes one of three paths: a chip, a random chip, or an ordinary item with a frame or a card. The
 * chip paths return early, so the flags that control names have no effect on them.
 */
#include "game/ui/widgets/ui_reward_icon.h"

#include "engine/base/text.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/powerup_tables.h"
#include "game/meta/progression/items_system.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/ui/formats/ui_color_helper.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_image.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_screens.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_floating_tips.h"
#include "game/ui/widgets/ui_rarity_bg.h"

using namespace engine;

WINDOW(UIRewardIcon, "UI/Comps/UIRewardIcon")
WINDOW(UIRewardIconCube, "UI/Comps/UIRewardIconCube")

namespace {
constexpr float kNameMargin = 24; // keeps the names of neighbouring icons apart
} // namespace

std::shared_ptr<UIRewardIcon> UIRewardIcon::Create(Node parent, const ItemStruct& data, Handler<> onClick, int flags) {
  std::shared_ptr<UIRewardIcon> icon;
  // Both classes share all code; the type only selects the template registered above.
  if (flags & Small) icon = G::UIManager->ShowWidget<UIRewardIconCube>(parent, data, onClick, flags);
  else icon = G::UIManager->ShowWidget<UIRewardIcon>(parent, data, onClick, flags);
  if (icon && flags & AtFront) icon->root->node.toFirst();
  return icon;
}

void UIRewardIcon::Bind() {
  m_bgNormal = findRarityBg("BgNormal");
  m_bgCard = findObject("BgCard");
  m_iconNormal = findImage("BgNormal/Icon");
  m_iconCard = findImage("BgCard/Icon");
  m_txtCount = findText("Count");
  m_iconGet = findObject("IconGet");
  m_chipRoot = findObject("ChipIcon");
  m_chipIcon = findImage("ChipIcon/Icon");
  m_chipRarity = findImage("ChipIcon/Rarity");
  m_txtName = findText("ChipName");
  m_Red = findObject("RedPoint");
  m_lock = findObject("Lock");
  // The handler is looked up at the time of the tap, so SetOnClick still works after the icon has
  // been created.
  findButton("Btn")->clicks.add([this] { m_onClick ? m_onClick() : ShowDetails(m_data); });
}

void UIRewardIcon::OnAwake(const ItemStruct& data, const Handler<>& onClick, int flags) {
  m_data = data;
  m_onClick = onClick;
  SetRed(false);
  SetLock(false);
  SetGet(flags & Claimed);
  m_dp = ItemsDeploy::GetDeploy(data.itemId);
  // An item without a table row gets no picture or name; only the marks above have been set. The
  // methods called below use m_dp without a check and rely on this return.
  if (!m_dp) return;

  const bool isChip = m_dp->category == EItemCategory::Chip, isRandomChip = m_dp->category == EItemCategory::RandomChip;
  m_chipRoot->SetActive(isChip || isRandomChip);
  // Both item frames are hidden first, so that a chip shows neither of them. An ordinary item
  // turns on the one it needs below.
  m_bgCard->SetActive(false);
  m_bgNormal->SetActive(false);
  if (isChip) return ShowChip();
  if (isRandomChip) return ShowUnknownChip();
  // ShowItem returns whether the item uses the card. The rarity matters only for the normal frame,
  // so it is skipped for cards.
  const bool usesCard = UIHelper::ShowItem({m_iconNormal, m_bgCard, m_iconCard}, *m_dp);
  m_bgNormal->SetActive(!usesCard);
  if (!usesCard) SetRarity(ItemsSystem::GetGrade(m_data));
  ShowNameAndCount(flags);
}

void UIRewardIcon::ShowChip() {
  // For a chip, `lv` is not a level but the id of its row in ChipListDeploy.
  const ChipListDeploy* effect = ChipListDeploy::GetDeploy(m_data.lv);
  if (!effect) return Dbg::LogError(formatText("Get chip deploy failed, id:{0}", m_data.lv));
  UIColorHelper::SetChipRarity(m_chipRarity, effect->Rarity);
  m_chipIcon->SetSprite(effect->Icon);
  // The margin is subtracted from the current width, so each further call on the same icon would
  // make the name narrower again.
  m_txtName->node.setSize(m_txtName->node.size() - vec2(kNameMargin, 0));
  m_txtName->setText(effect->GetName());
  HideCount();
}

void UIRewardIcon::ShowUnknownChip() {
  // The chip itself isn't known yet, so rarity and picture come from the item's row instead of
  // ChipListDeploy.
  UIColorHelper::SetChipRarity(m_chipRarity, m_dp->grade);
  UIHelper::SetItemIcon(m_chipIcon, m_dp);
  // A single chip shows no number; the count appears from 2 on.
  m_txtCount->setText(m_data.ct >= 2 ? UIHelper::doTransNumTo_K_M(m_data.ct) : "");
}

void UIRewardIcon::ShowNameAndCount(int flags) {
  const bool heroOrGun = m_dp->category == EItemCategory::Gun || m_dp->category == EItemCategory::Hero;
  // With the flags WithHeroGunName, a gun gets its name but a module doesn't; WithName names both.
  const bool showName = flags & WithName || (flags & WithHeroGunName && heroOrGun);
  // The unlock text takes precedence over the name flags. It may need a third line, so the text
  // box becomes 28 higher and moves down by 28. Both changes are relative to the current values
  // and must run once per icon.
  if (flags & WithUnlockText && IsUnlock(m_data)) {
    constexpr float kThirdLineHeight = 28;
    m_txtName->node.setSize(m_txtName->node.size() + vec2(-kNameMargin, kThirdLineHeight));
    m_txtName->node.setAnchoredPosition(m_txtName->node.anchoredPosition() - vec2(0, kThirdLineHeight));
    m_txtName->setText(formatText(G::R("{0}已开放"), m_dp->GetName()));
  } else m_txtName->setText(showName ? m_dp->GetName() : "");
  // A count says nothing about items that are unique or don't stack, so it stays empty for them.
  const bool hidesCount =
      UniqueCategory::IsUniqueCategory(m_dp->category) || UniqueCategory::IsSingleStack(m_dp->category);
  m_txtCount->setText(hidesCount ? "" : UIHelper::doTransNumTo_K_M(m_data.ct));
}

void UIRewardIcon::SetRarity(int rarity) { m_bgNormal->SetRarity(rarity); }
void UIRewardIcon::HideCount() { m_txtCount->SetActive(false); }

// Also accepts items without a table row, for which it returns false.
bool UIRewardIcon::IsUnlock(const ItemStruct& item) {
  const ItemsDeploy* row = ItemsDeploy::GetDeploy(item.itemId);
  return row && (row->category == EItemCategory::Module || row->category == EItemCategory::SkillClass);
}

// Heroes, guns and skill classes open a window of their own, and the rest show a floating tip. An
// unknown item does nothing, and neither does a chip whose `lv` has no row.
void UIRewardIcon::ShowDetails(const ItemStruct& item) {
  const ItemsDeploy* row = ItemsDeploy::GetDeploy(item.itemId);
  if (!row) return;
  switch (row->category) {
  case EItemCategory::Gun: return UIScreens::GunInfo(row->id);
  case EItemCategory::Hero: return UIScreens::HeroInfo(row->id);
  case EItemCategory::SkillClass: return UIScreens::SkillTree(row->tableId);
  case EItemCategory::Chip:
    if (const ChipListDeploy* effect = ChipListDeploy::GetDeploy(item.lv)) UIFloatingTips::Show(effect->GetDesc());
    return;
  // Without a description, the tip shows at least the item's name.
  default: UIFloatingTips::Show(row->desc.empty() ? row->GetName() : row->GetDesc());
  }
}
