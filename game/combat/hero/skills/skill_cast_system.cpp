// Casts skills at their chosen targets: immediately, after a delay, or with a bullet that carries the cast to the
// target.
#include "engine/base/log.h"
#include "engine/base/log_context.h"
#include "engine/base/maths.h"
#include "engine/base/text.h"
#include "engine/ecs/transform.h"
#include "game/combat/actors/gun_helper.h"
#include "game/combat/hero/skills.h"
#include "game/combat/hero/skills/skill_systems.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/cache_helper.h"
#include "game/combat/world/requests.h"

namespace Combat {
namespace {

// A positive Param1 in the table overrides the default bullet of the master's gun. Without either
// the result is 0, which castBullet refuses with an error.
int bulletOf(World& world, const SkillTag& tag, const SkillCastConfig& cast) {
  if (const int id = toInt(cast.Param1); id > 0) return id;
  const GunProperties* gun = GunHelper::GetGun(world, tag.Master);
  return gun ? gun->DefaultBulletId : 0;
}

void castBullet(World& world, Entity skill, const SkillTag& tag, const SkillCastConfig& cast, vec3 target) {
  const int bulletId = bulletOf(world, tag, cast);
  if (bulletId <= 0) return log(Log::Error, "配置了SkillCastMethod Bullet Error, 出现了 BulletId = 0的情况");
  const auto* start = world.get<WorldTransform>(tag.StartInfo.StartEntity);
  BulletCreateBuffer bullet;
  bullet.BulletId = bulletId;
  bullet.DisableSplit = true;
  // A start entity that still has a transform shoots from where it is now, otherwise the recorded
  // start position is used.
  bullet.ShootPos = start ? start->position : tag.StartInfo.StartPos;
  bullet.Direction = normalizeOrZero(target - bullet.ShootPos);
  bullet.ParentCreature = tag.Master;
  bullet.AtkValue = tag.AtkValue;
  // Unless Param2 is 1, the distance to the target is forced on the bullet. Shot from (0,0,0) at
  // (3,4,0), it gets the direction (0.6,0.8,0) and a ForceDistance of 5.
  if (toInt(cast.Param2) != 1) bullet.ForceDistance = glm::length(target - bullet.ShootPos);
  bullet.SkillEntity = skill;
  bullet.IsSkillBullet = true;
  bullet.AllowSkillEndAction = true;
  bullet.DisableBounce = true;
  Request(world, bullet);
}

void cast(World& world, Entity skill, const SkillTag& tag, const SkillCastConfig& cast,
          const SkillTargetBuffer& target) {
  switch (cast.Method) {
  case ESkillCast::Imminently:
  // Both methods end the same way, because run has already waited for the delay. The result is
  // appended at the end of the frame, for SkillOtherSystem to pick up.
  case ESkillCast::DelayCast:
    return world.frameEnd.append(skill, SkillEndBuffer{target.Pos, target.Entity, tag.AtkValue});
  case ESkillCast::Bullet: return castBullet(world, skill, tag, cast, target.Pos);
  default: log(Log::Error, formatText("配置了不存在的SkillCast:{0}", static_cast<int>(cast.Method)));
  }
}

} // namespace

void SkillCastSystem::run(World& world) {
  const GlobalTime& time = *world.singleton<GlobalTime>();
  world.each<List<SkillTargetBuffer>, SkillTag>([&](Entity skill, List<SkillTargetBuffer>& targets, SkillTag& tag) {
    const SkillConfig* config = CacheHelper::GetSkillConfig(world, tag.Id);
    if (!config) return;
    // Going backwards keeps the indexes still to be visited valid when removeAt takes out the
    // current element.
    for (std::size_t i = targets.size(); i-- > 0;) {
      // This has to be a copy: the element is removed from the list before the cast uses it.
      const SkillTargetBuffer target = targets[i];
      // DelayCast takes its delay from the skill's own table entry and ignores the one the trigger
      // passed along with the target. With a delay of 0, the target is cast the first time it is
      // seen here.
      const float delay = config->Cast.Method == ESkillCast::DelayCast ? config->Cast.Param1 : target.CastDelay;
      if (time.Time - target.CreateTime < delay) continue;
      targets.removeAt(i);
      const LogContext source("Skill", tag.Id, enumName(config->Cast.Method));
      cast(world, skill, tag, config->Cast, target);
      // When several targets are due in one run, the one cast last, with the lowest index, stays
      // in the cache.
      tag.TargetCacheEntity = target.Entity;
      tag.TargetCachePos = target.Pos;
      if (tag.IsOver) tag.OverTime = time.Time; // keeps the skill alive for the actions of a late cast
    }
    // The list stays enabled while some targets still wait for their delay.
    if (targets.empty()) world.setEnabled<List<SkillTargetBuffer>>(skill, false);
  });
}

} // namespace Combat
