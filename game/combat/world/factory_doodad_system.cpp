// Creates doodads: areas and traps, on the ground or attached to a creature.
#include "engine/base/log.h"
#include "engine/ecs/transform.h"
#include "game/combat/actors/buff_helper.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/cache_helper.h"
#include "game/combat/world/factory_helper.h"
#include "game/combat/world/systems.h"
#include "game/shell/data_transfer.h"

#include <string>

namespace Combat {
namespace {

// If several buffs replace the resource of this doodad, the first one in the list wins.
int resourceIdOf(World& world, const BulletConfig& config, Entity attacker) {
  const FrameList<BuffAppendInfo> replacements =
      BuffHelper::GetBuffAppend(world, attacker, ::BuffType::ChangeDoodadResId, config.Id);
  return replacements.empty() ? config.ResourceId : replacements[0].Id;
}

// Returns the factor by which the attacker's buffs enlarge an area. Traps are never enlarged.
float rangeBonus(World& world, const BulletConfig& config, Entity attacker) {
  // A row that names a bullet here grows with the scale buffs for that bullet instead of the buffs
  // for doodad range.
  const int bulletId = config.DoodadScaleWithBullet;
  const BuffResult bonus =
      bulletId > 0
          ? BuffHelper::GetBuffResult(world, attacker, ::BuffType::BulletScale, {.checkInt = bulletId})
          : BuffHelper::GetBuffResult(world, attacker, ::BuffType::AttackerDoodadRange, {.checkInt = config.Id});
  return bonus.AddFactor;
}

} // namespace

void FactoryHelper::CreateDoodad(World& world, const DoodadCreateBuffer& request) {
  const BulletConfig* config = CacheHelper::GetBulletConfig(world, request.DoodadId);
  // An unknown id is ignored without a message, while a row that cannot be used as a doodad is
  // logged below.
  if (!config) return;
  const ResourceConfig* resource =
      CacheHelper::GetResourceConfig(world, resourceIdOf(world, *config, request.Attacker));
  if (!resource || !config->IsDoodad)
    return log(Log::Error,
               "Bullet " + std::to_string(config->Id) + (resource ? " is not a doodad" : " has no resource"));

  // A doodad without an interval is a trap. This decides about range buffs, the UI message and the
  // IsTrap flag.
  const bool isTrap = config->DoodadInterval <= 0;
  // A request without a factor counts as 1: with a resource scale of 2 and a row scale of 1.5 the
  // result is 3.
  float scale = (request.ScaleFactor > 0 ? request.ScaleFactor : 1) * resource->Scale * config->Scale;
  // Only areas reach rangeBonus. The other branch tells the UI about a new trap, and only if the
  // local player has placed it.
  if (!isTrap) scale = BuffHelper::CalcFactor(scale, rangeBonus(world, *config, request.Attacker));
  else if (request.Attacker == LocalPlayer(world))
    world.initEnd.append(request.Attacker, UIUpdateBuffer{EEventCommand::InstallTrap});

  CommandBuffer& changes = world.initEnd;
  const Entity doodad = changes.create(world.singleton<GlobalTemplates>()->Doodad);
  const LocalTransform* parent = world.get<LocalTransform>(request.Parent);
  if (parent) {
    // A child's scale is multiplied by its parent's, so dividing keeps the intended size: 3 under
    // a parent of 1.5 becomes 2. The check prevents a division by zero.
    if (parent->scale > 0) scale /= parent->scale;
    changes.attach(doodad, request.Parent);
  }
  // An attached doodad sits at a fixed offset from its parent, and the requested position is
  // ignored. If the parent has no transform, the doodad stands free at that position.
  changes.put(doodad, LocalTransform{parent ? vec3(0, 0, 0.2f) : request.Position, scale});
  // A ContTime of exactly 0 takes the duration from the row. A negative one is kept, and
  // RemoveAllDoodad treats it as having no time limit.
  changes.put(doodad, DoodadProperties{.Id = config->Id,
                                       .ContTime = request.ContTime == 0 ? config->DoodadContTime : request.ContTime,
                                       .AtkValue = request.AtkValue,
                                       .SkillEntity = request.SkillEntity,
                                       .Attacker = request.Attacker,
                                       .IsTrap = isTrap});
  changes.put(doodad, request.MoveInfo);
  List<DoodadTeamBuffs> buffs;
  for (const BuffAppendInfo& buff :
       BuffHelper::GetBuffAppend(world, request.Attacker, ::BuffType::AttackerDoodadTeamBuff, config->Id))
    buffs.push({buff.Id});
  // Without such buffs the list is not added, so its presence means that there is at least one.
  if (!buffs.empty()) changes.put(doodad, std::move(buffs));
  changes.put(doodad, HybridLinkTag{.Id = resource->Id,
                                    .Type = HybridType::Doodad,
                                    .Scale = scale,
                                    .AllowAlpha = request.AtkValue.Team == ETeamId::Player});
}

// Removes only attached doodads without a time limit. Those with a positive ContTime stay, and so
// do doodads that stand free, because they are not children of the creature.
void FactoryHelper::RemoveAllDoodad(World& world, Entity creature) {
  const Children* children = world.get<Children>(creature);
  if (!children) return;
  for (const Entity child : *children) {
    const DoodadProperties* doodad = world.get<DoodadProperties>(child);
    if (doodad && doodad->ContTime <= 0) RequestDestroy(world, child);
  }
}

void FactoryDoodadSystem::run(World& world) {
  List<DoodadCreateBuffer>& requests = *world.get<List<DoodadCreateBuffer>>(GlobalEntity(world));
  for (const DoodadCreateBuffer& request : requests) {
    const CreatureProperties* parent = world.get<CreatureProperties>(request.Parent);
    // Only a dead creature as parent blocks the doodad. A request without a parent, or with one
    // that is no creature, goes through.
    if (!parent || !parent->InDead) FactoryHelper::CreateDoodad(world, request);
  }
  // Requests for dead parents are discarded here too, not kept for later.
  requests.clear();
}

} // namespace Combat
