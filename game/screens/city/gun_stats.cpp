/*
 * Builds the texts that describe a gun. RowsOf asks UIAttrHelper for the attributes and turns them
 * into name and value rows, while OwnershipBonus goes from the item to its row in the gun table.
 * Both are static and keep nothing between calls.
 */
#include "game/screens/city/gun_stats.h"

#include "engine/base/text.h"
#include "game/meta/data/hero_tables.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/progression/ui_attr_helper.h"
#include "game/shell/g.h"
#include "game/ui/formats/ui_color_helper.h"
#include "game/ui/formats/ui_helper.h"

using engine::formatText;

std::vector<GunStats::Row> GunStats::RowsOf(int gunItemId, bool withBlastRadius) {
  const GunAttr gun = UIAttrHelper::GetGunAttr(gunItemId);
  const std::string damage = UIHelper::formatFloat(gun.Damage);
  // Split above 1 is added to the damage: text "12" with Split 3 reads "12(x3)", with Split 1 just
  // "12".
  std::vector<Row> rows{
      {G::R("子弹攻击力"),
       gun.Split > 1 ? formatText(G::R("{0}({1})"), damage, formatText("x{0}", gun.Split)) : damage},
      {G::R("装填时间"), formatText(G::R("{0}秒"), UIHelper::formatFloat(gun.ReloadTime))},
      {G::R("弹匣容量"), engine::toText(gun.ClipCount)},
      {G::R("射速"), formatText(G::R("{0}/秒"), UIHelper::formatFloat(gun.ShootSpeed))},
  };
  // A radius of 0 gives no row, even when the caller asks for it.
  if (withBlastRadius && gun.BombRange > 0) rows.push_back({G::R("爆炸半径"), UIHelper::formatFloat(gun.BombRange)});
  rows.push_back({G::R("视野范围"), UIHelper::formatFloat(gun.ViewRange)});
  if (gun.DamageWith == EDamageWith::Element) rows.push_back({G::R("受元素伤害影响"), ""});
  if (gun.DamageWith == EDamageWith::Summon) rows.push_back({G::R("受部署物伤害影响"), ""});
  return rows;
}

std::string GunStats::OwnershipBonus(int gunItemId) {
  const ItemsDeploy* item = ItemsDeploy::GetDeploy(gunItemId);
  // An unknown id and an item without a gun row both end as "", like a bonus of 0 or less.
  const GunListDeploy* row = item ? item->GetGunListDeploy() : nullptr;
  if (!row || row->unlockValue <= 0) return "";
  return formatText(G::R("{0}+{1}"), UIAttrHelper::GetAttrName(row->unlockType),
                    UIColorHelper::AddGreenLabel(UIHelper::toPercent(row->unlockValue)));
}
