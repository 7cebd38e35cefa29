// Looking up the configuration. Each lookup gives null for an id that its table does not have, and says so in the log
// unless the id is 0 or less, which stands for "none". The tables of the mission are read in monsters/spawn_tables.h.
#pragma once

#include "engine/base/frame_memory.h"
#include "game/combat/world/config.h"

namespace Combat::CacheHelper {

const MonsterConfig* GetMonsterConfig(World& world, int id);
const MonsterWordConfig* GetMonsterWordConfig(World& world, int id);
const PlayerConfig* GetPlayerConfig(World& world, int id);
const BulletConfig* GetBulletConfig(World& world, int id);
const BulletBehaviourConfig* GetBulletBehaviourConfig(World& world, int id);
const DropItemConfig* GetDropItemConfig(World& world, int id);
const GunConfig* GetGunConfig(World& world, int id);
const BuffConfig* GetBuffConfig(World& world, int id);
const ResourceConfig* GetResourceConfig(World& world, int id);
const SkillConfig* GetSkillConfig(World& world, int id);

// The affix words that a creature of this type may draw, in the order of the table.
FrameList<const MonsterWordConfig*> GetMonsterWordList(World& world, int cityLevel, ECreatureType type);
// The behaviours of a bullet, in the order of the table.
FrameList<const BulletBehaviourConfig*> GetBulletBehaviourByBullet(World& world, int bulletId);

// ---- ids to pick from
IntRandomArr CreateRandomArray(const std::vector<int>& ids);
FrameList<int> RandomToNativeList(const IntRandomArr& ids);
// One of the ids by the battle's random source; 0 and no draw when there is none.
int RandomInt(World& world, const IntRandomArr& ids);

} // namespace Combat::CacheHelper
