/*
 * Turns requests to add or remove a creature's skills into new skill entities or destroy requests,
 * and passes battle events to the skills that listen to them. AddSkill and RemoveSkill only queue
 * a request; the size limit and the group rules apply later, in CreateSkill and DeleteSkill.
 * DoSkillTrigger uses the creature's SkillListeners as a cache, which is rebuilt when the last
 * entry of its skill list changes. Actions and events are appended at the end of the frame, so
 * nothing reacts to them within the call.
 */
#include "game/combat/hero/skills/skill_helper.h"

#include "engine/base/log.h"
#include "engine/base/text.h"
#include "game/combat/hero/skills/skill_trigger_system.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/cache_helper.h"
#include "game/combat/world/factory_helper.h"

namespace Combat {
namespace {

// Maximum number of skills of one creature. Without it, a skill that casts itself endlessly would fill the memory.
constexpr std::size_t kMaxSkills = 1000;

// Removes the other skills of the new skill's group.
void removeGroup(World& world, Entity master, const SkillConfig& added) {
  const auto* skills = world.get<List<SkillEntities>>(master);
  if (!skills) return;
  for (std::size_t i = skills->size(); i-- > 0;) {
    const auto* tag = world.get<SkillTag>((*skills)[i].Value);
    const SkillConfig* config = tag ? CacheHelper::GetSkillConfig(world, tag->Id) : nullptr;
    // Copies of the added skill itself stay, so the same skill can be stacked. If 11 and 12 share
    // a group, adding 12 deletes 11 but keeps an earlier 12.
    if (config && config->Group == added.Group && config->Id != added.Id)
      SkillHelper::DeleteSkill(world, master, config->Id);
  }
}

// A trigger method without an entry in TriggerKinds listens to the event of its own value.
ESkillTrigger eventFor(ESkillTrigger method) {
  const TriggerKind* kind = TriggerKinds::find(method);
  return kind ? kind->Event : method;
}

// The mask keeps the shift below 64, so values 64 apart share a bit: 1 and 65 both give 2. The
// bits can therefore only rule an event out; a match still needs the exact comparison in
// DoSkillTrigger.
uint64_t eventBit(ESkillTrigger event) { return uint64_t{1} << (static_cast<uint32_t>(event) & 63); }

// The list must not be empty, because its last entry serves as the key of the cache. Removing an
// older skill leaves the key unchanged and a stale entry behind, so the caller has to look each
// skill up again.
void updateListeners(World& world, const List<SkillEntities>& skills, SkillListeners& listeners) {
  const Entity newest = skills.back().Value;
  if (listeners.Last == newest) return;
  listeners.Last = newest;
  listeners.Events = 0;
  listeners.All.clear();
  for (const auto& [skill] : skills) {
    const auto* tag = world.get<SkillTag>(skill);
    // Skills cast by other skills are left out, so they receive no events through DoSkillTrigger.
    if (!tag || tag->IsOver || tag->StartInfo.IsFromSkill) continue;
    const SkillConfig* config = CacheHelper::GetSkillConfig(world, tag->Id);
    if (!config) continue;
    const ESkillTrigger event = eventFor(config->Trigger.Method);
    listeners.Events |= eventBit(event);
    listeners.All.push_back({skill, event});
  }
}

} // namespace

int clampCount(int count, int limit, int skillId) {
  // There is no lower bound: with a limit of 360, 400 becomes 360, but -5 is returned as it is.
  if (count <= limit) return count;
  log(Log::Error, formatText("skill {0}: count {1} is above the limit of {2}", skillId, count, limit));
  return limit;
}

void SkillHelper::AddSkill(World& world, Entity creature, int skillId, const AtkValue& atkValue, vec3 startPos) {
  if (skillId <= 0) return;
  CreateSkillBuffer request;
  request.Master = creature;
  request.SkillId = skillId;
  request.AtkValue = atkValue;
  request.StartEntity = creature;
  request.StartPos = startPos;
  request.RootSkillId = skillId;
  Request(world, request);
}

void SkillHelper::RemoveSkill(World& world, Entity creature, int skillId) {
  if (skillId > 0) Request(world, CreateSkillBuffer{.Master = creature, .SkillId = skillId, .Remove = true});
}

void SkillHelper::CreateSkill(World& world, const CreateSkillBuffer& request) {
  const SkillConfig* config = CacheHelper::GetSkillConfig(world, request.SkillId);
  if (!config) return;
  const auto* skills = world.get<List<SkillEntities>>(request.Master);
  // This check comes before removeGroup, so that a refused skill does not cost the creature the
  // others of its group. With 999 skills one more is accepted, with 1000 it is refused.
  if (skills && skills->size() >= kMaxSkills)
    return log(Log::Error, formatText("skill {0} not added: its creature has too many skills", request.SkillId));
  // Group 0 stands for no group; such skills do not displace each other.
  if (config->Group != 0) removeGroup(world, request.Master, *config);
  FactoryHelper::CreateSkill(world, request.SkillId, request);
}

// A skill with a positive BindingGroup takes all skills of that group with it, whatever their ids.
// Otherwise all copies with the given id go. Skills cast by other skills are spared here, unlike
// in RemoveAllSkill.
void SkillHelper::DeleteSkill(World& world, Entity creature, int skillId) {
  const SkillConfig* removed = CacheHelper::GetSkillConfig(world, skillId);
  if (!removed) return;
  const auto* skills = world.get<List<SkillEntities>>(creature);
  if (!skills) return;
  for (std::size_t i = skills->size(); i-- > 0;) {
    const Entity skill = (*skills)[i].Value;
    const auto* tag = world.get<SkillTag>(skill);
    if (!tag || tag->StartInfo.IsFromSkill) continue;
    if (removed->BindingGroup > 0) {
      const SkillConfig* config = CacheHelper::GetSkillConfig(world, tag->Id);
      if (config && config->BindingGroup == removed->BindingGroup) RequestDestroy(world, skill);
    } else if (tag->Id == skillId) RequestDestroy(world, skill);
  }
}

void SkillHelper::RemoveAllSkill(World& world, Entity creature) {
  const auto* skills = world.get<List<SkillEntities>>(creature);
  if (!skills) return;
  for (std::size_t i = skills->size(); i-- > 0;) RequestDestroy(world, (*skills)[i].Value);
}

bool SkillHelper::IsValidSkill(World& world, Entity skill) { return world.get<SkillTag>(skill) != nullptr; }

void SkillHelper::DoAppendAction(World& world, Entity skill, const SkillActionConfig& action, Entity target, vec3 pos,
                                 const AtkValue& atkValue) {
  // Empty slots are dropped here, so callers can pass all six actions of a skill without checking
  // them.
  if (action.Action == ESkillAction::None) return;
  world.frameEnd.append(skill, SkillActionBuffer{action, pos, target, atkValue});
}

bool SkillHelper::CheckSkillEndContains(const SkillConfig& config, ESkillAction action) {
  for (const SkillActionConfig* end :
       {&config.End1, &config.End2, &config.End3, &config.End4, &config.End5, &config.End6})
    if (end->Action == action) return true;
  return false;
}

void SkillHelper::DoSkillTrigger(World& world, Entity master, const SkillTriggerData& event) {
  const auto* skills = world.get<List<SkillEntities>>(master);
  if (!skills || skills->empty()) return;
  // Stands in for the cache on creatures without a SkillListeners component; it is then rebuilt on
  // each call.
  SkillListeners temporary;
  auto* cached = world.get<SkillListeners>(master);
  SkillListeners& listeners = cached ? *cached : temporary;
  updateListeners(world, *skills, listeners);
  if (!(listeners.Events & eventBit(event.Type))) return;
  for (const auto& [skill, listenedEvent] : listeners.All) {
    // The cached entry may be older than the skill's present state, so a skill that has lost its
    // tag or is over is skipped here.
    const auto* tag = listenedEvent == event.Type ? world.get<SkillTag>(skill) : nullptr;
    if (tag && !tag->IsOver) world.frameEnd.append(skill, event);
  }
}

} // namespace Combat
