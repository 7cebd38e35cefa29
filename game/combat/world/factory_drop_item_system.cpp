// Creates items that the hero can pick up. The timeline defines how much experience and gold should have dropped by
// now: if less has dropped, dying monsters drop more.
#include "engine/base/log.h"
#include "engine/base/maths.h"
#include "engine/ecs/transform.h"
#include "game/combat/hero/drops.h"
#include "game/combat/monsters/spawn_tables.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/cache_helper.h"
#include "game/combat/world/factory_helper.h"
#include "game/combat/world/systems.h"
#include "game/shell/math_helper.h"

#include <string>

namespace Combat {
namespace {

constexpr int kMaxItems = 300; // limit for one request; a resumed fight restores about as many

// The upper bounds are inclusive: 5 gives 1006, 6 gives 1007, and 101 or more gives 1010.
int expItemId(int amount) {
  if (amount <= 5) return 1006;
  if (amount <= 20) return 1007;
  if (amount <= 50) return 1008;
  return amount <= 100 ? 1009 : 1010;
}

// Gold from monsters is chosen by who dropped it, whatever the amount. Restored gold uses
// savedGoldItemId instead.
int goldItemId(ECreatureType from) {
  if (from == ECreatureType::Boss) return 1003;
  return from == ECreatureType::Elite || from == ECreatureType::Box ? 1002 : 1001;
}

int savedGoldItemId(float share) { return share > 0.2f ? 1003 : share > 0.1f ? 1002 : 1001; }

// Returns the factor for the size of a drop: above 1 if less has dropped than planned, 2 for the first drop.
float catchUpFactor(float wanted, int dropped) {
  // With 100 wanted, 60 dropped gives 1.4 and 150 dropped gives 0.5. From 200 on the factor is 0
  // or negative, and the callers then drop nothing. The check of wanted also prevents a division
  // by zero.
  return wanted > 0 && dropped >= 1 ? 1 + (wanted - float(dropped)) / wanted : 2;
}

// Requests an item and adds its amount of experience or gold to `uncollected`.
void requestDrop(World& world, int itemId, vec3 position, float range, int amount, int& uncollected) {
  // One item carries the whole amount. Because the amount is counted at the request,
  // CreateDropItem must not count it again.
  Request(world, DropItemCreateBuffer{itemId, position, 1, range, amount});
  uncollected += amount;
}

void createItems(World& world, List<DropItemCreateBuffer>& requests) {
  for (const DropItemCreateBuffer& request : requests) {
    if (request.DropItemId <= 0) continue;
    // A request that is too large is cut to kMaxItems and logged, not rejected.
    if (request.Count > kMaxItems)
      log(Log::Error, "Too many items in one drop request: " + std::to_string(request.Count));
    for (int i = 0; i < std::min(request.Count, kMaxItems); ++i) FactoryHelper::CreateDropItem(world, request);
  }
  requests.clear();
}

void dropExp(World& world, List<DynamicExpDropEvents>& events, int second) {
  Random& random = *world.singleton<RandomSeeds>();
  DynamicExpData& expData = *world.singleton<DynamicExpData>();
  for (const DynamicExpDropEvents& event : events) {
    // A Prob of 0.3 drops if the random number is below 0.3.
    if (event.Prob <= random.unit()) continue;
    // The factor is calculated anew for each event, because TotalDropExp grows inside the loop.
    // When many monsters die at once, the later ones see what the earlier ones dropped.
    const float average =
        event.Factor * expData.AvgExp * catchUpFactor(CacheHelper::GetWantExp(world, second), expData.TotalDropExp);
    // The amount varies by a quarter in both directions: an average of 20 gives 15 to 25.
    const int amount = toInt(average * (0.75f + 0.5f * random.unit()));
    // This also catches the negative amounts that arise when far too much has dropped. Neither
    // total changes then.
    if (amount < 1) continue;
    requestDrop(world, expItemId(amount), event.Pos, 0.5f, amount, expData.Uncollected);
    expData.TotalDropExp += amount;
  }
  events.clear();
}

void dropGold(World& world, List<DynamicGoldDropEvents>& events, int second) {
  Random& random = *world.singleton<RandomSeeds>();
  DynamicGoldData& goldData = *world.singleton<DynamicGoldData>();
  for (const DynamicGoldDropEvents& event : events) {
    if (event.Prob <= random.unit()) continue;
    // Extra raises the planned gold, so it makes the following drops larger instead of creating an
    // item itself.
    const float wanted = CacheHelper::GetWantGold(world, second) + goldData.Extra;
    const float average = event.Factor * goldData.AvgGold * catchUpFactor(wanted, goldData.TotalDropGold);
    // Written this way, the check rejects NaN as well as 0 and negative values.
    if (!(average > 0)) continue;
    // Unlike experience, gold never exceeds the average: 20 gives 15 to 20.
    const int amount = toInt(average * (0.75f + 0.25f * random.unit()));
    if (amount < 1) continue;
    requestDrop(world, goldItemId(event.FromType), event.Pos, 0.5f, amount, goldData.Uncollected);
    goldData.TotalDropGold += amount;
  }
  events.clear();
}

// Places restored items in a ring between 5 and 12 units from the centre, so none lies directly on
// it.
vec3 randomOffset(Random& random) {
  const float heading = random.unit() * 360;
  return MathHelper::GetCirclePos(heading, 5 + 7 * random.unit());
}

} // namespace

void FactoryHelper::CreateDropItem(World& world, const DropItemCreateBuffer& request) {
  const DropItemConfig* config = CacheHelper::GetDropItemConfig(world, request.DropItemId);
  const ResourceConfig* resource = config ? CacheHelper::GetResourceConfig(world, config->ResourceId) : nullptr;
  if (!resource) return;
  vec3 position = request.Pos;
  // Each axis gets its own shift between -range and +range. With a range of 0.5, a random number
  // of 0.75 shifts by 0.25.
  if (const float range = request.RandomRange; range > 0)
    for (int axis = 0; axis < 3; ++axis) position[axis] += 2 * range * world.singleton<RandomSeeds>()->unit() - range;
  const float scale = resource->Scale * config->Scale;

  CommandBuffer& changes = world.initEnd;
  const Entity item = changes.create(world.singleton<GlobalTemplates>()->DropItem);
  changes.put(item, LocalTransform{position, scale});
  const DropItemProperties properties{config->Id,
                                      config->CanMagnet,
                                      config->Speed,
                                      config->DestroyDelay,
                                      request.DynamicParam1,
                                      request.DynamicParam2,
                                      request.DynamicParam3,
                                      request.DynamicParam4};
  changes.put(item, properties);
  if (request.DynamicParam1 <= 0) CountUncollected(world, properties, 1); // otherwise requestDrop has counted it
  changes.put(item, DropItemIdleTag{world.singleton<GlobalTime>()->Time, config->AutoPick});
  // Items with a map level are also listed at the local player, with the position after the random
  // shift.
  if (config->InMapLevel > 0) changes.append(LocalPlayer(world), PlayerMapItemInfo{config->Id, position});
  changes.put(item, HybridLinkTag{.Id = resource->Id, .Type = HybridType::DropItem, .Scale = scale});
}

// The more experience is saved, the more each item contains, so that the number of items stays limited.
void FactoryDropItemSystem::DropStartExp(World& world, vec3 centre) {
  Random& random = *world.singleton<RandomSeeds>();
  int remaining = world.singleton<GlobalData>()->StartDropExp;
  // Items hold about half of the maximum on average, hence 60 per item. The division is between
  // integers: up to 17999 the maximum is 120, from 18000 it is 240, and from 36000 it is 360.
  const int maxAmount = 120 * (1 + remaining / (60 * kMaxItems));
  while (remaining > 0) {
    const int limit = std::min(remaining, maxAmount);
    // A limit of 1 skips the random range, whose two bounds would be equal. Each amount has to be
    // at least 1, or the loop would not end.
    const int amount = limit == 1 ? 1 : random.range(1, limit);
    // TotalDropExp is not raised here, so restored experience does not reduce what monsters drop.
    requestDrop(world, expItemId(amount), centre + randomOffset(random), 0.2f, amount,
                world.singleton<DynamicExpData>()->Uncollected);
    remaining -= amount;
  }
}

void FactoryDropItemSystem::DropStartGold(World& world, vec3 centre) {
  Random& random = *world.singleton<RandomSeeds>();
  const int total = world.singleton<GlobalData>()->StartDropGold;
  for (int remaining = total; remaining > 0;) {
    const float share = 0.02f + 0.23f * random.unit();
    // Each item holds 2 to 25 percent of the total, but at least 3, so small totals do not break
    // into tiny items and the loop always advances. The last item gets only what remains.
    const int amount = std::min(std::max(toInt(share * float(total)), 3), remaining);
    requestDrop(world, savedGoldItemId(share), centre + randomOffset(random), 0.2f, amount,
                world.singleton<DynamicGoldData>()->Uncollected);
    remaining -= amount;
  }
}

void FactoryDropItemSystem::run(World& world) {
  const Entity global = GlobalEntity(world);
  const int second = toInt(world.singleton<GlobalTime>()->MissionTime);
  // Items requested by dropExp and dropGold below are created in a later run, because createItems
  // has already gone through its list and cleared it.
  createItems(world, *world.get<List<DropItemCreateBuffer>>(global));
  dropExp(world, *world.get<List<DynamicExpDropEvents>>(global), second);
  dropGold(world, *world.get<List<DynamicGoldDropEvents>>(global), second);
}

} // namespace Combat
