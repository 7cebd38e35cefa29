// Runs the queued actions of skills.
#include "engine/base/log.h"
#include "engine/base/log_context.h"
#include "engine/base/text.h"
#include "game/combat/hero/skills/actions.h"
#include "game/combat/hero/skills/skill_systems.h"
#include "game/combat/world/cache_helper.h"

namespace Combat {
namespace {

void runAction(World& world, Entity skill, const SkillTag& tag, const SkillConfig& config,
               const SkillActionBuffer& action) {
  const ActionKind* kind = ActionKinds::find(action.Config.Action);
  if (!kind)
    return log(Log::Error, formatText("配置了不存在的SkillAction:{0}", static_cast<int>(action.Config.Action)));
  // The position an entity has now takes precedence, as it may have moved since the action was
  // queued. The stored position steps in when the entity has no LocalTransform.
  const auto currentPosition = [&](Entity entity, vec3 otherwise) {
    const auto* transform = world.get<LocalTransform>(entity);
    return transform ? transform->position : otherwise;
  };
  const LogContext source("Skill", tag.Id, enumName(action.Config.Action));
  // The target's position is passed twice: where the target is now, and action.Pos as it was
  // recorded when the action was queued. The two differ once the target has moved.
  kind->Run({world, skill, tag, config, action.Config, tag.Master,
             currentPosition(tag.StartInfo.StartEntity, tag.StartInfo.StartPos), action.Entity,
             currentPosition(action.Entity, action.Pos), action.Pos, action.AtkValue});
}

} // namespace

void SkillActionSystem::run(World& world) {
  world.each<List<SkillActionBuffer>, SkillTag>(
      [&](Entity skill, List<SkillActionBuffer>& actions, const SkillTag& tag) {
        const SkillConfig* config = CacheHelper::GetSkillConfig(world, tag.Id);
        if (!config) return;
        // The actions run from last to first: with three queued, the indexes are 2, 1, 0. An empty
        // list runs nothing.
        for (std::size_t i = actions.size(); i-- > 0;) runAction(world, skill, tag, *config, actions[i]);
        actions.clear();
        world.setEnabled<List<SkillActionBuffer>>(skill, false);
      });
}

} // namespace Combat
