// Turns dying monsters into corpses: removes their buffs, effects and health bars, reports the death, and starts the
// death animation. Drops appear when the animation has ended.
#include "game/combat/actors/buff_helper.h"
#include "game/combat/actors/states.h"
#include "game/combat/hero/skills/skill_helper.h"
#include "game/combat/monsters/monsters.h"
#include "game/combat/monsters/systems.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/cache_helper.h"
#include "game/combat/world/factory_helper.h"

namespace Combat {
namespace {

constexpr float kDeathAnimationTimeout =
    2; // seconds until a corpse is removed even if its death animation has not ended

template<class Bar> void removeBar(World& world, Entity monster) {
  const Bar* bar = world.get<Bar>(monster);
  if (!bar) return;
  if (world.alive(bar->Value)) RequestDestroy(world, bar->Value);
  world.frameEnd.setEnabled<Bar>(monster, false);
}

// Notifies the master of a dead summon, so that the remaining summons spread evenly around the master.
void notifyMaster(World& world, Entity monster) {
  const SummonParent* parent = world.get<SummonParent>(monster);
  if (!parent) return;
  CreatureEvents event{ECreatureEvent::SummonEntitiesDie, monster};
  if (const auto* circling = world.get<MonsterAroundMove>(monster)) {
    event.Param1 = 1;
    event.Param3 = static_cast<float>(circling->CircleId);
  } else if (const auto* following = world.get<MonsterMoveFollowMaster>(monster)) {
    event.Param2 = 1;
    event.Param3 = static_cast<float>(following->CircleId);
  }
  world.frameEnd.append(parent->Value, event);
}

} // namespace

void MonsterDeadSystem::run(World& world) {
  world.each<EnterDieTag, MonsterProperties, CreatureProperties>(
      [&](Entity monster, const EnterDieTag& request, MonsterProperties& properties, CreatureProperties& creature) {
        if (creature.InDead) return;
        const MonsterConfig* row = CacheHelper::GetMonsterConfig(world, properties.Id);
        if (!row) return;
        creature.InDead = true;
        properties.BanDrop |= request.BanDrop;
        // Counts killed bosses, whatever has killed them, because the mission cannot be won without this count.
        if (creature.Type == ECreatureType::Boss && !creature.IsSummon) ++world.singleton<GlobalData>()->KillBoss;
        if (MatBlend* blend = world.get<MatBlend>(monster)) blend->Value = 0;
        world.frameEnd.setEnabled<EnterDieTag>(monster, false);
        world.frameEnd.put(monster, MonsterDestroyTag{kDeathAnimationTimeout, 0});

        BuffHelper::RemoveAllBuff(world, monster);
        FactoryHelper::RemoveAllDoodad(world, monster);
        FactoryHelper::RemoveAllEffect(world, monster);
        SkillHelper::DoSkillTrigger(world, monster, {ESkillTrigger::OnDead});
        removeBar<ProgressBarComponent>(world, monster);
        removeBar<ProgressDotsComponent>(world, monster);

        Request(world, MonsterDieEvent{properties.SpawnPointId});
        if (const int sound = CacheHelper::RandomInt(world, row->DieSound)) Request(world, PlaySoundBuffer{sound});
        notifyMaster(world, monster);
        world.frameEnd.append(monster, HybridEvent{EHybridEvent::Dead});
      });
}

} // namespace Combat
