// Skill actions that deal damage. They create bullets that explode on the spot or hit one creature at any distance.
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "game/combat/actors/buff_helper.h"
#include "game/combat/hero/skills/actions.h"
#include "game/combat/world/creature_helper.h"
#include "game/combat/world/physics_helper.h"
#include "game/combat/world/requests.h"

namespace Combat {
namespace {

// Common part of the damage requests in this file. It only fills in the struct: nothing is queued
// until the caller passes it to Request, so callers can still override fields. The attack values
// come from the skill's tag, not from c.atkValue, which may be those of a bullet.
BulletCreateBuffer bulletAt(const ActionContext& c, int bulletId, vec3 pos) {
  BulletCreateBuffer bullet;
  bullet.BulletId = bulletId;
  bullet.DisableSplit = true;
  bullet.ShootPos = pos;
  bullet.ParentCreature = c.master;
  bullet.AtkValue = c.tag.AtkValue;
  bullet.SkillEntity = c.skill;
  bullet.IsSkillBullet = true;
  return bullet;
}

// Unlike hit, this names no victim: the request carries only a position and a radius.
void explode(const ActionContext& c, int bulletId, vec3 pos, float radius, float scale) {
  BulletCreateBuffer bullet = bulletAt(c, bulletId, pos);
  bullet.ImmediatelyBomb = true;
  bullet.ForceBombRange = radius;
  bullet.BombRangeFactor = scale;
  Request(c.world, bullet);
}

// The victim is fixed by ForceHitCreature; pos only sets where the bullet is created.
void hit(const ActionContext& c, int bulletId, Entity victim, vec3 pos) {
  BulletCreateBuffer bullet = bulletAt(c, bulletId, pos);
  bullet.ForceHitCreature = victim;
  Request(c.world, bullet);
}

// Queues a separate bullet for each enemy found, created at that enemy's own position. Enemies
// without a position are skipped.
void hitAll(const ActionContext& c, int bulletId, vec3 centre, float radius) {
  for (const Entity enemy : PhysicsHelper::OverlapEnemies(c.world, c.master, centre, radius))
    if (const vec3* pos = positionOf(c, enemy)) hit(c, bulletId, enemy, *pos);
}

struct Explosion {
  NeededRow<"Bullet"> Bullet;
  float Radius = 0; // -1: the hero's view range
  FIELDS(Explosion, Bullet, Radius)
};
void act(const ActionContext& c, const Explosion& p) {
  if (p.Bullet < 1) return;
  // Negative radii become 0 here. The special value -1 is therefore tested on p.Radius below, not
  // on this variable.
  float radius = std::max(0.0f, p.Radius);
  if (toInt(p.Radius) == -1) {
    const auto* player = c.world.get<PlayerProperties>(c.master);
    // A master without PlayerProperties has no view range, so -1 gives it radius 0.
    radius = player ? player->ViewRange : 0;
  }
  explode(c, p.Bullet, c.point, radius, skillScale(c));
}
ACTION(Explosion)

// Hits the target at any distance.
struct Damage {
  NeededRow<"Bullet"> Bullet;
  FIELDS(Damage, Bullet)
};
void act(const ActionContext& c, const Damage& p) {
  // A target that is only a position ends the action silently, before the bullet id is checked.
  if (!creature(c, c.target)) return;
  if (p.Bullet <= 0)
    return log(Log::Error, formatText("Skill action error, Damage 中使用的子弹ID为0, skillId:{0}", c.tag.Id));
  const vec3* pos = positionOf(c, c.target);
  if (!pos) return;
  const Entity owner = CreatureHelper::OwnerOf(c.world, c.master);
  // The buff is looked up on the owner, while the bullet still gets c.master as its parent.
  // Without a positive AddFactor the damage stays a direct hit; with 2, for example, an explosion
  // of radius 2 at the target replaces it.
  const float radius =
      BuffHelper::GetBuffResult(c.world, owner, BuffType::DirectDamageToExplosion, {.checkInt = p.Bullet}).AddFactor;
  if (radius > 0) explode(c, p.Bullet, *pos, radius, 0);
  else hit(c, p.Bullet, c.target, *pos);
}
ACTION(Damage)

// Hits all enemies around the target.
struct DamageAoe {
  NeededRow<"Bullet"> Bullet;
  float Radius = 0;
  FIELDS(DamageAoe, Bullet, Radius)
};
void act(const ActionContext& c, const DamageAoe& p) {
  // Needs only c.point, so it also works if the target is a position without a creature.
  if (p.Bullet >= 1 && p.Radius > 0) hitAll(c, p.Bullet, c.point, p.Radius);
}
ACTION(DamageAoe)

// Hits all enemies within the hero's view range.
struct ViewRangeDamage {
  static constexpr bool ForHeroes = true;
  NeededRow<"Bullet"> Bullet;
  FIELDS(ViewRangeDamage, Bullet)
};
void act(const ActionContext& c, const ViewRangeDamage& p) {
  if (p.Bullet <= 0)
    return log(Log::Error, formatText("Skill action error, ViewRangeDamage 中使用的子弹ID为0, skillId:{0}", c.tag.Id));
  const auto* player = c.world.get<PlayerProperties>(c.master);
  const vec3* pos = positionOf(c, c.master);
  // The circle is centred on the master; the skill's target plays no part.
  if (player && pos) hitAll(c, p.Bullet, *pos, player->ViewRange);
}
ACTION(ViewRangeDamage)

// Converts the spores on the target into damage.
struct CalcSpore {
  NeededRow<"Bullet"> Bullet;
  FIELDS(CalcSpore, Bullet)
};
void act(const ActionContext& c, const CalcSpore& p) {
  const CreatureProperties* victim = creature(c, c.target);
  const CreatureProperties* master = creature(c, c.master);
  const vec3* pos = positionOf(c, c.target);
  if (!victim || !master || !pos) return;
  // Returns before the buff is removed, so summons, fences and members of the master's team keep
  // their spores.
  if (victim->IsSummon || victim->Type == ECreatureType::Fence || victim->AtkValue.Team == master->AtkValue.Team)
    return;
  const float stored = BuffHelper::GetBuffResult(c.world, c.target, BuffType::Spore).AddValue;
  if (!(stored > 0)) return;
  // The stored value has to be read before this removal, because it becomes the bullet's attack.
  BuffHelper::RemoveBuffByType(c.world, BuffType::Spore, c.target);
  BulletCreateBuffer bullet = bulletAt(c, p.Bullet, *pos);
  bullet.ForceHitCreature = c.target;
  // Replaces all attack values set by bulletAt: a stored value of 30 gives Atk 30 with Crit 0,
  // whatever the skill's own attack is. Only the team is kept.
  bullet.AtkValue = {.Atk = stored, .Crit = 0, .Team = c.tag.AtkValue.Team};
  bullet.DamageType = EDamageType::Element;
  Request(c.world, bullet);
}
ACTION(CalcSpore)

} // namespace
} // namespace Combat
