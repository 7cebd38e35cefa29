// Skills that were asked for, and those that have to go.
#include "engine/ecs/transform.h"
#include "game/combat/hero/skills/skill_helper.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/cache_helper.h"
#include "game/combat/world/factory_helper.h"
#include "game/combat/world/systems.h"

#include <algorithm>

namespace Combat {

void FactoryHelper::CreateSkill(World& world, int skillId, const CreateSkillBuffer& request, bool isBindSkill) {
  const SkillConfig* config = CacheHelper::GetSkillConfig(world, skillId);
  if (!config || !world.get<LocalTransform>(request.Master)) return;
  Changes& changes = world.initEnd;
  const Entity skill = changes.copy(world.one<GlobalTemplates>()->Skill);
  changes.attach(skill, request.Master);
  SkillTag tag;
  tag.Id = skillId;
  tag.Master = request.Master;
  tag.RootSkillId = request.RootSkillId;
  tag.CreateTime = world.one<GlobalTime>()->Time;
  tag.RecursionCount = request.Recursion;
  tag.AtkValue = request.AtkValue;
  tag.StartInfo = {.IsBindSkill = isBindSkill,
                   .IsFromSkill = request.IsFromSkill,
                   .StartEntity = request.StartEntity,
                   .StartPos = request.StartPos};
  tag.PrevTarget = request.PrevTarget;
  changes.put(skill, tag);
  changes.append(request.Master, SkillEntities{skill});

  // The skills of a binding group come together.
  if (isBindSkill || config->BindingGroup <= 0 || config->Group > 0) return;
  for (const SkillConfig& other : world.one<CacheProperties>()->SkillConfig)
    if (other.BindingGroup == config->BindingGroup && other.Id != skillId) CreateSkill(world, other.Id, request, true);
}

namespace {

struct Newcomer {
  Entity Master;
  int Group = 0;
  int SkillId = 0;
};

// A hero who lies there may come back, and what he has learned meanwhile is his.
bool waitsForReturn(const CreatureProperties& master, const CreateSkillBuffer& request) {
  return master.InDead && master.Type == ECreatureType::Character && !request.IsFromSkill;
}

// Of several skills of one group that come together, the one asked for last stays; it is served first.
bool isReplaced(const Newcomer& skill, const Temp<Newcomer>& later) {
  return skill.Group != 0 && std::any_of(later.begin(), later.end(), [&](const Newcomer& other) {
           return other.Master == skill.Master && other.Group == skill.Group && other.SkillId != skill.SkillId;
         });
}

} // namespace

void FactorySkillSystem::run(World& world) {
  List<CreateSkillBuffer>& requests = *world.get<List<CreateSkillBuffer>>(GlobalEntity(world));
  Temp<Newcomer> newcomers;
  const bool monstersFrozen = world.one<GlobalMonsterPause>()->InMonsterPause;
  for (std::size_t i = requests.size(); i-- > 0;) {
    const CreatureProperties* master = world.get<CreatureProperties>(requests[i].Master);
    if (master && monstersFrozen && master->AtkValue.Team == ETeamId::Monster) continue;
    if (master && waitsForReturn(*master, requests[i])) continue;
    requests[i].DelayTimer += FrameDelta(world);
    if (requests[i].DelayTimer < requests[i].CastDelay) continue;
    const SkillConfig* config = CacheHelper::GetSkillConfig(world, requests[i].SkillId);
    const Newcomer newcomer{requests[i].Master, config ? config->Group : 0, requests[i].SkillId};
    if (config && master && !master->InDead && !isReplaced(newcomer, newcomers)) {
      SkillHelper::CreateSkill(world, requests[i]);
      newcomers.push(newcomer);
    }
    requests.removeAt(i);
  }
}

void FactorySkillDeleteSystem::run(World& world) {
  List<RemoveSkillBuffer>& requests = *world.get<List<RemoveSkillBuffer>>(GlobalEntity(world));
  for (const RemoveSkillBuffer& request : requests)
    if (world.get<CreatureProperties>(request.Master)) SkillHelper::DeleteSkill(world, request.Master, request.SkillId);
  requests.clear();
}

} // namespace Combat
