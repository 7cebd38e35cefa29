// Creates the buffs that were requested.
#include "engine/ecs/transform.h"
#include "game/combat/actors/buff_helper.h"
#include "game/combat/monsters/monsters.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/cache_helper.h"
#include "game/combat/world/creature_helper.h"
#include "game/combat/world/factory_helper.h"
#include "game/combat/world/systems.h"

#include <algorithm>

namespace Combat {
namespace {

// Requests the buff's looped effect. Returns the id by which it is removed when the buff ends, or 0 if there is none.
uint32_t addEffect(World& world, const BuffConfig& config, Entity master) {
  if (config.EffectId <= 0 || world.singleton<SettingData>()->LowEffect) return 0;
  const uint32_t uid = GetUid(world);
  Request(world, EffectCreateBuffer{.Uid = uid,
                                    .ResourceId = config.EffectId,
                                    .Parent = master,
                                    .RotByParentMove = config.EffectRotByMove,
                                    .IsLoop = true,
                                    .LimitGroup = 3});
  return uid;
}

// Returns the duration in seconds. Buffs of the attacker, or of a summon's master, can extend it.
float durationOf(World& world, const BuffConfig& config, const CreateBuffData& request) {
  const BuffResult bonus = BuffHelper::GetBuffResult(
      world, CreatureHelper::OwnerOf(world, request.Attacker), ::BuffType::AttackerBuffTime,
      {.checkInt = int(config.BuffType), .isSummon = world.get<SummonParent>(request.Attacker) != nullptr});
  const float duration = request.ContTime == 0 ? config.Duration : request.ContTime;
  return BuffHelper::CalcFactor(duration + bonus.AddValue, bonus.AddFactor);
}

// Returns whether newer requests already fill all layers of the buff. Without this check the list would grow without
// limit if more than one attack per frame adds the buff.
bool isSurplus(World& world, const List<CreateBuffData>& requests, std::span<const uint32_t> newerRequests,
               uint32_t index) {
  const CreateBuffData& request = requests[index];
  const auto equalCount = std::count_if(newerRequests.begin(), newerRequests.end(), [&](uint32_t other) {
    return requests[other].Master == request.Master && requests[other].BuffId == request.BuffId;
  });
  const BuffConfig* config = equalCount > 0 ? CacheHelper::GetBuffConfig(world, request.BuffId) : nullptr;
  return config && equalCount > std::max(config->LayerLimit, 0);
}

} // namespace

void FactoryHelper::CreateBuff(World& world, const CreateBuffData& request) {
  const BuffConfig* config = CacheHelper::GetBuffConfig(world, request.BuffId);
  const LocalTransform* transform = world.get<LocalTransform>(request.Master);
  if (!config || !transform) return;
  const ProgressDotsComponent* dots = world.get<ProgressDotsComponent>(request.Master);
  if (config->BuffType == ::BuffType::Spore && dots && !world.isEnabled<ProgressDotsComponent>(request.Master))
    Request(world, ProgressBarDotsBuffer{transform->position, 1, request.Master});

  CommandBuffer& changes = world.initEnd;
  const Entity buff = changes.create(world.singleton<GlobalTemplates>()->Buff);
  changes.put(buff, BuffProperties{.BuffId = config->Id,
                                   .BuffType = config->BuffType,
                                   .Attacker = request.Attacker,
                                   .Master = request.Master,
                                   .LoopEffectUid = addEffect(world, *config, request.Master)});
  if (const float duration = durationOf(world, *config, request); duration > 0)
    changes.put(buff, BuffTimeProperty{world.singleton<GlobalTime>()->Time, duration + 0.1f});
  changes.append(buff, BuffUpdateBuffer{EBuffUpdate::Add});
  changes.append(request.Master, BuffEntities{buff});
}

// Adds at most one buff to each creature per frame, newest request first. The other requests wait for the next frame.
void FactoryBuffSystem::run(World& world) {
  List<CreateBuffData>& requests = *world.get<List<CreateBuffData>>(GlobalEntity(world));
  FrameList<uint32_t> byMaster(requests.size());
  for (uint32_t i = 0; i < requests.size(); ++i) byMaster.push(i);
  std::sort(byMaster.begin(), byMaster.end(), [&](uint32_t a, uint32_t b) {
    const Entity left = requests[a].Master, right = requests[b].Master;
    return left == right ? a > b : std::pair(left.index, left.generation) < std::pair(right.index, right.generation);
  });

  FrameList<uint32_t> waiting;
  Entity lastMaster;
  std::size_t firstOfMaster = 0; // index in `waiting` of the first request for the current creature
  for (const uint32_t index : byMaster) {
    const CreateBuffData& request = requests[index];
    const CreatureProperties* master = world.get<CreatureProperties>(request.Master);
    if (!master || master->InDead) continue;
    if (request.Master != lastMaster) {
      BuffHelper::AddBuff(world, request);
      lastMaster = request.Master;
      firstOfMaster = waiting.size();
    } else if (!isSurplus(world, requests, waiting.span().subspan(firstOfMaster), index)) waiting.push(index);
  }

  std::sort(waiting.begin(), waiting.end());
  for (std::size_t i = 0; i < waiting.size(); ++i) requests[i] = requests[waiting[i]];
  while (requests.size() > waiting.size()) requests.removeAt(requests.size() - 1);
}

} // namespace Combat
