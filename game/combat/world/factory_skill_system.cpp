// Adds and removes the skills that were requested.
#include "engine/ecs/transform.h"
#include "game/combat/hero/skills/skill_helper.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/cache_helper.h"
#include "game/combat/world/creature_helper.h"
#include "game/combat/world/factory_helper.h"
#include "game/combat/world/systems.h"

#include <algorithm>

namespace Combat {

void FactoryHelper::CreateSkill(World& world, int skillId, const CreateSkillBuffer& request, bool isBindSkill) {
  const SkillConfig* config = CacheHelper::GetSkillConfig(world, skillId);
  if (!config || !world.get<LocalTransform>(request.Master)) return;
  CommandBuffer& changes = world.initEnd;
  const Entity skill = changes.create(world.singleton<GlobalTemplates>()->Skill);
  changes.attach(skill, request.Master);
  SkillTag tag;
  tag.Id = skillId;
  tag.Master = request.Master;
  tag.RootSkillId = request.RootSkillId;
  tag.CreateTime = world.singleton<GlobalTime>()->Time;
  tag.RecursionCount = request.Recursion;
  tag.AtkValue = request.AtkValue;
  tag.StartInfo = {.IsBindSkill = isBindSkill,
                   .IsFromSkill = request.IsFromSkill,
                   .StartEntity = request.StartEntity,
                   .StartPos = request.StartPos};
  tag.PrevTarget = request.PrevTarget;
  changes.put(skill, tag);
  changes.append(request.Master, SkillEntities{skill});

  // All skills of a binding group are added together.
  if (isBindSkill || config->BindingGroup <= 0 || config->Group > 0) return;
  for (const SkillConfig& other : world.singleton<CacheProperties>()->SkillConfig)
    if (other.BindingGroup == config->BindingGroup && other.Id != skillId) CreateSkill(world, other.Id, request, true);
}

namespace {

// A dead hero can be revived, so requests for skills that he has learned wait until then.
bool waitsForRevive(const CreatureProperties& master, const CreateSkillBuffer& request) {
  return master.InDead && master.Type == ECreatureType::Character && !request.IsFromSkill;
}

bool mustWait(World& world, const CreatureProperties& master, CreateSkillBuffer& request) {
  if (CreatureHelper::IsPausedMonster(world, master) || waitsForRevive(master, request)) return true;
  request.DelayTimer += FrameDelta(world);
  return request.DelayTimer < request.CastDelay;
}

// A request that makes earlier ones obsolete: it removes a skill, or it replaces the skill of a group.
struct OverridingRequest {
  Entity Master;
  const SkillConfig* Skill = nullptr;
  bool Remove = false;
};

bool isSuperseded(const CreateSkillBuffer& request, const SkillConfig& skill,
                  const FrameList<OverridingRequest>& laterRequests) {
  return std::any_of(laterRequests.begin(), laterRequests.end(), [&](const OverridingRequest& other) {
    if (other.Master != request.Master) return false;
    const bool isSameSkill = other.Skill->Id == skill.Id;
    if (!other.Remove) return !isSameSkill && other.Skill->Group == skill.Group;
    return !request.IsFromSkill &&
           (isSameSkill || (skill.BindingGroup > 0 && other.Skill->BindingGroup == skill.BindingGroup));
  });
}

} // namespace

// Processes the newest request first. If several skills of one group are requested, only the last one is added. A skill
// is not added if its removal was requested later.
void FactorySkillSystem::run(World& world) {
  List<CreateSkillBuffer>& requests = *world.get<List<CreateSkillBuffer>>(GlobalEntity(world));
  FrameList<OverridingRequest> laterRequests;
  for (std::size_t i = requests.size(); i-- > 0;) {
    const CreatureProperties* master = world.get<CreatureProperties>(requests[i].Master);
    const SkillConfig* skill = master ? CacheHelper::GetSkillConfig(world, requests[i].SkillId) : nullptr;
    const bool addsSkill = skill && !requests[i].Remove && !isSuperseded(requests[i], *skill, laterRequests);
    if (addsSkill && mustWait(world, *master, requests[i])) continue;
    const CreateSkillBuffer request = requests[i];
    requests.removeAt(i);
    if (!skill || (addsSkill ? master->InDead : !request.Remove)) continue;
    if (addsSkill) SkillHelper::CreateSkill(world, request);
    else SkillHelper::DeleteSkill(world, request.Master, request.SkillId);
    if (request.Remove || skill->Group != 0) laterRequests.push({request.Master, skill, request.Remove});
  }
}

} // namespace Combat
