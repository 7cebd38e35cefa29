// Queues all actions of a skill for each of its finished casts.
#include "game/combat/hero/skills/skill_helper.h"
#include "game/combat/hero/skills/skill_systems.h"
#include "game/combat/world/cache_helper.h"

namespace Combat {

void SkillOtherSystem::run(World& world) {
  world.each<List<SkillEndBuffer>, SkillTag>([&](Entity skill, List<SkillEndBuffer>& results, const SkillTag& tag) {
    const SkillConfig* config = CacheHelper::GetSkillConfig(world, tag.Id);
    // Without a config no result is handled, but the list is still cleared below, so those results
    // are dropped.
    for (std::size_t i = config ? results.size() : 0; i-- > 0;) {
      const SkillEndBuffer& result = results[i];
      for (const SkillActionConfig* action :
           {&config->End1, &config->End2, &config->End3, &config->End4, &config->End5, &config->End6})
        SkillHelper::DoAppendAction(world, skill, *action, result.Entity, result.Pos, result.AtkValue);
      // The event is sent once per finished cast, but its target comes from the tag and not from
      // the result. Three results in one frame thus send three events with the same target.
      SkillHelper::DoSkillTrigger(world, tag.Master,
                                  {.Type = ESkillTrigger::AfterSkillCast,
                                   .EntityValue = tag.TargetCacheEntity,
                                   .Pos = tag.TargetCachePos,
                                   .IntValue1 = tag.Id});
    }
    results.clear();
    world.setEnabled<List<SkillEndBuffer>>(skill, false);
  });
}

} // namespace Combat
