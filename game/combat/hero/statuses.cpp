/*
 * Searches the configuration tables for a way in which a hero can cause a given buff, without
 * simulating any combat. CanInflict starts from the gun's bullet, the buffs appended to hits and
 * the hero's skills, and stops at the first match. One StatusSearch serves the whole query: a
 * skill leads to its actions, and an action to buffs, bullets or further skills.
 */
#include "game/combat/hero/statuses.h"

#include "engine/base/maths.h"
#include "game/combat/actors/buff_helper.h"
#include "game/combat/actors/guns.h"
#include "game/combat/hero/skills/actions.h"
#include "game/combat/world/cache_helper.h"

#include <algorithm>
#include <vector>

namespace Combat {
namespace {

struct StatusSearch {
  World& world;
  int status;
  std::vector<int> seen = {}; // ids of the skills already searched

  // Follows the bullet to its doodad, which is looked up in the same table, but no further: a
  // BombDoodadId of the doodad itself is ignored.
  bool bulletInflicts(int id) const {
    const BulletConfig* bullet = CacheHelper::GetBulletConfig(world, id);
    if (bullet && bullet->HitBuffId == status) return true;
    const BulletConfig* doodad =
        bullet && bullet->BombDoodadId > 0 ? CacheHelper::GetBulletConfig(world, bullet->BombDoodadId) : nullptr;
    return doodad && doodad->HitBuffId == status;
  }

  bool skillInflicts(int id) {
    // Stops the recursion if skills cast each other in a circle. False is correct for a repeated
    // skill, since a match found earlier would already have ended the search.
    if (std::ranges::count(seen, id) > 0) return false;
    seen.push_back(id);
    const SkillConfig* skill = CacheHelper::GetSkillConfig(world, id);
    if (!skill) return false;
    for (const SkillActionConfig* action :
         {&skill->End1, &skill->End2, &skill->End3, &skill->End4, &skill->End5, &skill->End6})
      if (actionInflicts(*action)) return true;
    return false;
  }

  bool actionInflicts(const SkillActionConfig& action) {
    const ActionKind* kind = ActionKinds::find(action.Action);
    const float parameters[] = {action.Param1, action.Param2, action.Param3, action.Param4,
                                action.Param5, action.Param6, action.Param7, action.Param8};
    for (std::size_t i = 0; kind && i < kind->Parameters.size(); ++i) {
      const std::string_view table = kind->Parameters[i].Table;
      // A parameter is an id only if it names a table: with the table "Skill", 12 leads to skill
      // 12, while 0 refers to nothing.
      const int id = table.empty() ? 0 : toInt(parameters[i]);
      if (id <= 0) continue;
      if (table == "Buff" && kind->GivesBuffs && id == status) return true;
      if (table == "Bullet" && bulletInflicts(id)) return true;
      if (table == "Skill" && skillInflicts(id)) return true;
    }
    return false;
  }
};

} // namespace

bool CanInflict(World& world, Entity hero, EBuffId status) {
  const auto* creature = world.get<CreatureProperties>(hero);
  const BuffConfig* buff = creature ? CacheHelper::GetBuffConfig(world, static_cast<int>(status)) : nullptr;
  if (!buff) return false;
  // The filter holds the buff's type and not its id, so one row disables every status of that
  // type.
  const BuffFilter ofThisType{.checkInt = static_cast<int>(buff->BuffType)};
  if (BuffHelper::HasRow(world, hero, ::BuffType::MissionBuff_DisableBuff, ofThisType)) return false;

  StatusSearch search{world, buff->Id};
  // creature cannot be null here, because buff would then be null as well.
  const auto* gun = world.get<GunProperties>(creature->EquipGun);
  const GunConfig* gunConfig = gun ? CacheHelper::GetGunConfig(world, gun->Id) : nullptr;
  if (gunConfig && search.bulletInflicts(gunConfig->BulletId)) return true;
  if (const auto* buffsAddedToHits = world.get<List<BuffAppendData>>(hero))
    for (const BuffAppendData& entry : *buffsAddedToHits)
      if (std::ranges::count(std::array{entry.Append1, entry.Append2, entry.Append3, entry.Append4}, buff->Id) > 0)
        return true;
  if (const auto* skills = world.get<List<SkillEntities>>(hero))
    for (const SkillEntities& owned : *skills)
      if (const auto* tag = world.get<SkillTag>(owned.Value); tag && search.skillInflicts(tag->Id)) return true;
  return false;
}

} // namespace Combat
