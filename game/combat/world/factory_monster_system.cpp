// Creates the groups, summons and formations of monsters that were requested, and the bars above and below monsters.
#include "engine/ecs/transform.h"
#include "game/combat/actors/buff_helper.h"
#include "game/combat/actors/states.h"
#include "game/combat/monsters/formations.h"
#include "game/combat/monsters/monsters.h"
#include "game/combat/monsters/spawn_points.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/factory_helper.h"
#include "game/combat/world/systems.h"
#include "game/shell/data_transfer.h"

#include <algorithm>

namespace Combat {
namespace {

// Upper limit for the monsters of one request.
constexpr int kMaxGroupSize = 500;
// Attack factor 1 and no critical hits. The row of the monster multiplies the attack later.
constexpr AtkValue kMonsterAtk{1, 0, ETeamId::Monster};

// All monsters of a group share one set of parameters, and only BornPos changes between them.
// CenterPos stays at the requested position.
void createGroup(World& world, const CreateMonsterBuffer& request) {
  // With BTest, a boss also gets a spawn point for fences.
  if (request.BTest && request.Type == ECreatureType::Boss)
    addSpawnPoint(world, makeFencePoint(0, 0, 0), {kFenceMonsterId});
  SpawnMonsterProperties spawnProperties;
  spawnProperties.CreatureType = request.Type;
  if (request.BTest && request.Type == ECreatureType::Elite) spawnProperties.Hp = request.HpFac;
  MonsterSpawnParams params;
  params.MonsterId = request.MonsterId;
  params.Hp = request.HpFac;
  params.AtkValue = kMonsterAtk;
  params.CenterPos = request.BornPos;
  params.BornEffect = int(EResourceId::BornPurple);
  params.BanDrop = !request.BTest;
  CreatureHelper::RingPositions positions(request.BornPos, 1);
  // A Count of 0 or less still creates one monster, and 900 creates 500.
  for (int i = 0; i < std::clamp(request.Count, 1, kMaxGroupSize); ++i) {
    params.BornPos = positions.next();
    FactoryHelper::CreateMonster(world, spawnProperties, params);
  }
}

// Returns false if the parent has no creature properties or a table row is missing. In both cases
// nothing is added to the parent's list of summons.
bool createSummon(World& world, const SummonMonsterCreateBuffer& request) {
  const CreatureProperties* master = world.get<CreatureProperties>(request.Parent);
  if (!master) return false;
  const ETeamId team = master->AtkValue.Team;
  SpawnMonsterProperties spawnProperties;
  // An explicit type wins. Otherwise the team of the parent decides, so summons of enemies count
  // as small monsters.
  spawnProperties.CreatureType = request.BSetType          ? request.CreatureType
                                 : team == ETeamId::Player ? ECreatureType::Summon
                                                           : ECreatureType::Small;
  MonsterSpawnParams params;
  params.MonsterId = request.MonsterId;
  // A value of 0 or less keeps the default factor 1, since a factor of 0 would create a monster
  // without health.
  if (request.Hp > 0) params.Hp = request.Hp;
  params.AtkValue = {BuffHelper::CalcFactor(1, request.AddAtkFac), 0, team};
  params.BornPos = params.CenterPos = request.BornPos;
  params.Parent = request.Parent;
  params.AutoDestroyDelay = request.DelayDestroy;
  params.BornAngle = request.BornAngle;
  // Only the parent's SummonScale buffs that match this monster id enlarge the summon.
  params.AddScaleFactor =
      BuffHelper::GetBuffResult(world, request.Parent, ::BuffType::SummonScale, {.checkInt = request.MonsterId})
          .AddFactor;
  params.BornEffect = int(EResourceId::BornPurple);
  params.BanDrop = true;
  const Entity summon = FactoryHelper::CreateMonster(world, spawnProperties, params);
  if (!summon) return false;
  // This takes effect at the end of the phase, so the parent's list doesn't contain the new summon
  // while the requests are processed. The count in run() depends on this.
  world.initEnd.append(request.Parent, SummonEntities{summon});
  // A summon without an angle of its own makes the parent arrange its summons again. One with a
  // positive angle keeps it, and the others are not moved.
  if (request.BornAngle <= 0)
    world.initEnd.append(request.Parent,
                         CreatureEvents{.Type = ECreatureEvent::ResetSummonsAngle, .EntityValue = summon});
  return true;
}

// Formations belong to the Monster team, whoever requested them.
void createFormation(World& world, const SpawnFormationBuffer& request) {
  SpawnMonsterFormation formation;
  formation.Shape = request.Shape;
  formation.SplitInterval = request.Interval;
  formation.Width = request.Width;
  formation.Height = request.Height;
  formation.DelayDestroy = request.DelayDestroy;
  formation.BanDrop = request.BanDrop;
  CreatureHelper::SpawnFormation(world, request.MonsterId, {}, request.Hp, kMonsterAtk, request.Position, formation);
}

struct BarStyle {
  EResourceId Resource; // row of the table "Resource"
  float Height;         // above the monster's centre
  float Scale;          // doubled for a boss
};

// Component selects where the parent keeps the handle of the bar, so a progress bar and dots can
// exist side by side. `fill` is passed separately because the two kinds convert the request's
// value differently.
template<class Component, class Request>
void createBar(World& world, const Request& request, float fill, BarStyle style) {
  const CreatureProperties* parent = world.get<CreatureProperties>(request.Parent);
  // The creature can be gone or have died since the bar was requested. A bar must not be created
  // for it then.
  if (!parent || parent->InDead) return;
  // With a style scale of 1.5, the bar of a boss gets 3.
  const float scale = parent->Type == ECreatureType::Boss ? 2 * style.Scale : style.Scale;
  CommandBuffer& changes = world.initEnd;
  const Entity bar = changes.create(world.singleton<GlobalTemplates>()->Empty);
  changes.put(bar, EntityType{EEntityType::ProgressBar});
  changes.put(bar, LocalTransform{request.StartPos + vec3(0, style.Height, 0), scale});
  changes.put(bar, MatProgressFill{fill});
  changes.put(bar, HybridLinkTag{.Id = int(style.Resource), .Type = HybridType::ProgressBar, .Scale = scale});
  changes.put(request.Parent, Component{bar});
}

// Clears the whole list after the loop, so a request that `process` added to the same list would
// be lost.
template<class Request, class Serve> void processRequests(World& world, Serve&& process) {
  List<Request>& requests = *world.get<List<Request>>(GlobalEntity(world));
  for (const Request& request : requests) process(world, request);
  requests.clear();
}

} // namespace

void FactoryHelper::CreateProgressBar(World& world, const ProgressBarCreateBuffer& request) {
  // The fill of this bar is centred on 0: a Value of 1 becomes 0.5, and 0 becomes -0.5.
  createBar<ProgressBarComponent>(world, request, request.Value - 0.5f, {EResourceId::ProgressBar, 0.6f, 1.5f});
}

void FactoryHelper::CreateProgressDots(World& world, const ProgressBarDotsBuffer& request) {
  // The value is used unchanged here, and the negative height puts the dots below the monster's
  // centre.
  createBar<ProgressDotsComponent>(world, request, request.Value, {EResourceId::ProgressDots, -0.5f, 0.75f});
}

// Handles groups first, then summons, formations and bars. Monsters created here exist only after
// the phase, so bars can be attached only to creatures from earlier frames.
void FactoryMonsterSystem::run(World& world) {
  // Requests are dropped and not postponed, so that they don't pile up and appear all at once
  // later. Bars are still created, since they belong to monsters that already exist.
  if (CreatureHelper::HasTooManyMonsters(world)) {
    world.singleton<List<CreateMonsterBuffer>>()->clear();
    world.singleton<List<SummonMonsterCreateBuffer>>()->clear();
    world.singleton<List<SpawnFormationBuffer>>()->clear();
  }
  processRequests<CreateMonsterBuffer>(world, createGroup);

  const Entity hero = LocalPlayer(world);
  std::size_t summoned = 0;
  processRequests<SummonMonsterCreateBuffer>(world, [&](World& world, const SummonMonsterCreateBuffer& request) {
    // Only summons that were really created and belong to the local player count for the display.
    if (createSummon(world, request) && request.Parent == hero) ++summoned;
  });
  if (summoned > 0) {
    const List<SummonEntities>* summonsBefore = world.get<List<SummonEntities>>(hero);
    // The list still has its old size, so the new summons are added by hand: 3 existing and 2 new
    // ones report 5.
    world.initEnd.append(hero, UIUpdateBuffer{EEventCommand::SummonsCount, double(summonsBefore->size() + summoned)});
  }

  processRequests<SpawnFormationBuffer>(world, createFormation);
  processRequests<ProgressBarCreateBuffer>(world, FactoryHelper::CreateProgressBar);
  processRequests<ProgressBarDotsBuffer>(world, FactoryHelper::CreateProgressDots);
}

} // namespace Combat
