// Looks up rows of the battle configuration by id. Returns null for an unknown id, and logs an error unless the id is 0
// or less, which means "none". The tables of the mission are read in monsters/spawn_tables.h.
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

// Returns the affixes (special abilities) that an elite or a boss can get, in table order.
FrameList<const MonsterWordConfig*> GetMonsterWordList(World& world, int cityLevel, ECreatureType type);
// Returns the behaviours of a bullet, in table order.
FrameList<const BulletBehaviourConfig*> GetBulletBehaviourByBullet(World& world, int bulletId);

// ---- random choice of an id
IntRandomArr CreateRandomArray(const std::vector<int>& ids);
// Returns the ids as a list, without the unused elements of the array.
FrameList<int> RandomToNativeList(const IntRandomArr& ids);
// Returns one of the ids, chosen with the battle's random source, or 0 if there are none.
int RandomInt(World& world, const IntRandomArr& ids);

} // namespace Combat::CacheHelper
