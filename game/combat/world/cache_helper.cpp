/*
 * Reads the battle's configuration from the CacheProperties singleton. Lookups by id share one
 * template that takes the table as a pointer to member, while the list functions scan a whole
 * table. The remaining functions handle fixed arrays of ids in which 0 marks an unused element:
 * one fills such an array, one drops its zeros, and RandomInt draws from what is left. Returned
 * rows are pointers into the singleton's tables, not copies.
 */
#include "game/combat/world/cache_helper.h"

#include "engine/base/log.h"
#include "game/combat/world/singletons.h"

#include <string>

namespace Combat {
namespace {

// `table` selects the member of CacheProperties to search, while `name` serves only the log
// message. Adding rows to that table later could move them and invalidate the returned pointer.
template<class Row> const Row* find(World& world, Rows<Row> CacheProperties::*table, const char* name, int id) {
  const Row* row = (world.singleton<CacheProperties>()->*table).find(id);
  if (!row && id > 0) log(Log::Error, std::string("Table \"") + name + "\" has no row " + std::to_string(id));
  return row;
}

} // namespace

const MonsterConfig* CacheHelper::GetMonsterConfig(World& world, int id) {
  return find(world, &CacheProperties::MonsterConfig, "Monster", id);
}
const MonsterWordConfig* CacheHelper::GetMonsterWordConfig(World& world, int id) {
  return find(world, &CacheProperties::MonsterWordConfig, "MonsterWord", id);
}
const PlayerConfig* CacheHelper::GetPlayerConfig(World& world, int id) {
  return find(world, &CacheProperties::PlayerConfig, "Character", id);
}
const BulletConfig* CacheHelper::GetBulletConfig(World& world, int id) {
  return find(world, &CacheProperties::BulletConfig, "Bullet", id);
}
const BulletBehaviourConfig* CacheHelper::GetBulletBehaviourConfig(World& world, int id) {
  return find(world, &CacheProperties::BulletBehaviourConfig, "BulletBehaviour", id);
}
const DropItemConfig* CacheHelper::GetDropItemConfig(World& world, int id) {
  return find(world, &CacheProperties::DropItemConfig, "DropItem", id);
}
const GunConfig* CacheHelper::GetGunConfig(World& world, int id) {
  return find(world, &CacheProperties::GunConfig, "Gun", id);
}
const BuffConfig* CacheHelper::GetBuffConfig(World& world, int id) {
  return find(world, &CacheProperties::BuffConfig, "Buff", id);
}
const ResourceConfig* CacheHelper::GetResourceConfig(World& world, int id) {
  return find(world, &CacheProperties::ResourceConfig, "Resource", id);
}
const SkillConfig* CacheHelper::GetSkillConfig(World& world, int id) {
  return find(world, &CacheProperties::SkillConfig, "Skill", id);
}

FrameList<const MonsterWordConfig*> CacheHelper::GetMonsterWordList(World& world, int cityLevel, ECreatureType type) {
  FrameList<const MonsterWordConfig*> affixes;
  // An affix with OpenLv 5 is already included at city level 5. DisableBoss matters only if `type`
  // is Boss.
  for (const MonsterWordConfig& affix : world.singleton<CacheProperties>()->MonsterWordConfig)
    if (affix.OpenLv <= cityLevel && !(affix.DisableBoss && type == ECreatureType::Boss)) affixes.push(&affix);
  return affixes;
}

FrameList<const BulletBehaviourConfig*> CacheHelper::GetBulletBehaviourByBullet(World& world, int bulletId) {
  FrameList<const BulletBehaviourConfig*> behaviours;
  for (const BulletBehaviourConfig& behaviour : world.singleton<CacheProperties>()->BulletBehaviourConfig)
    if (behaviour.BulletId == bulletId) behaviours.push(&behaviour);
  return behaviours;
}

IntRandomArr CacheHelper::CreateRandomArray(const std::vector<int>& ids) {
  IntRandomArr array;
  // Ids beyond the array's capacity are dropped, and a shorter list leaves the remaining elements
  // at their initial value.
  for (std::size_t i = 0; i < std::min(ids.size(), std::size(array.Ids)); ++i) array.Ids[i] = ids[i];
  return array;
}

FrameList<int> CacheHelper::RandomToNativeList(const IntRandomArr& ids) {
  FrameList<int> list;
  // Zeros are skipped wherever they stand, so 7, 0, 9 becomes 7, 9.
  for (const int id : ids.Ids)
    if (id != 0) list.push(id);
  return list;
}

int CacheHelper::RandomInt(World& world, const IntRandomArr& ids) {
  const FrameList<int> usedIds = RandomToNativeList(ids);
  // An id listed twice fills two positions of the list. An empty list has no valid index, so it
  // returns 0 without using the random source.
  return usedIds.empty() ? 0 : usedIds[world.singleton<RandomSeeds>()->index(static_cast<uint32_t>(usedIds.size()))];
}

} // namespace Combat
