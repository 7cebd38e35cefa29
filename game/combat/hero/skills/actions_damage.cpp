// Damage travels on bullets that explode where they are made, or hit one creature wherever it is.
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "game/combat/actors/buff_helper.h"
#include "game/combat/hero/skills/actions.h"
#include "game/combat/world/creature_helper.h"
#include "game/combat/world/physics_helper.h"
#include "game/combat/world/requests.h"

namespace Combat {
namespace {

BulletCreateBuffer bulletAt(const ActionContext& c, vec3 pos) {
  BulletCreateBuffer bullet;
  bullet.BulletId = toInt(c.params.Param1);
  bullet.DisableSplit = true;
  bullet.ShootPos = pos;
  bullet.ParentCreature = c.master;
  bullet.AtkValue = c.tag.AtkValue;
  bullet.SkillEntity = c.skill;
  bullet.IsSkillBullet = true;
  return bullet;
}

void explode(const ActionContext& c, vec3 pos, float radius, float scale) {
  BulletCreateBuffer bullet = bulletAt(c, pos);
  bullet.ImmediatelyBomb = true;
  bullet.ForceBombRange = radius;
  bullet.BombRangeFactor = scale;
  Request(c.world, bullet);
}

void hit(const ActionContext& c, Entity victim, vec3 pos) {
  BulletCreateBuffer bullet = bulletAt(c, pos);
  bullet.ForceHitCreature = victim;
  Request(c.world, bullet);
}

void hitAll(const ActionContext& c, vec3 centre, float radius) {
  for (const Entity enemy : PhysicsHelper::OverlapEnemies(c.world, c.master, centre, radius))
    if (const vec3* pos = place(c, enemy)) hit(c, enemy, *pos);
}

} // namespace

namespace Actions {

void Explosion(const ActionContext& c) {
  if (toInt(c.params.Param1) < 1) return;
  float radius = std::max(0.0f, c.params.Param2);
  if (toInt(c.params.Param2) == -1) { // as far as the hero sees
    const auto* player = c.world.get<PlayerProperties>(c.master);
    radius = player ? player->ViewRange : 0;
  }
  explode(c, c.point, radius, skillScale(c));
}

void Damage(const ActionContext& c) {
  if (!creature(c, c.target)) return;
  const int bulletId = toInt(c.params.Param1);
  if (bulletId <= 0)
    return log(Log::Error, compose("Skill action error, Damage 中使用的子弹ID为0, skillId:{0}", c.tag.Id));
  const vec3* pos = place(c, c.target);
  if (!pos) return;
  const Entity owner = CreatureHelper::OwnerOf(c.world, c.master);
  const float radius =
      BuffHelper::GetBuffResult(c.world, owner, BuffType::DirectDamageToExplosion, {.checkInt = bulletId}).AddFactor;
  if (radius > 0) explode(c, *pos, radius, 0);
  else hit(c, c.target, *pos);
}

void DamageAoe(const ActionContext& c) {
  if (toInt(c.params.Param1) >= 1 && c.params.Param2 > 0) hitAll(c, c.point, c.params.Param2);
}

void ViewRangeDamage(const ActionContext& c) {
  if (toInt(c.params.Param1) <= 0)
    return log(Log::Error, compose("Skill action error, ViewRangeDamage 中使用的子弹ID为0, skillId:{0}", c.tag.Id));
  const auto* player = c.world.get<PlayerProperties>(c.master);
  const vec3* pos = place(c, c.master);
  if (player && pos) hitAll(c, *pos, player->ViewRange);
}

// The spores on a creature turn into damage.
void CalcSpore(const ActionContext& c) {
  const CreatureProperties* victim = creature(c, c.target);
  const CreatureProperties* master = creature(c, c.master);
  const vec3* pos = place(c, c.target);
  if (!victim || !master || !pos) return;
  if (victim->IsSummon || victim->Type == ECreatureType::Fence || victim->AtkValue.Team == master->AtkValue.Team)
    return;
  const float stored = BuffHelper::GetBuffResult(c.world, c.target, BuffType::Spore).AddValue;
  if (!(stored > 0)) return;
  BuffHelper::RemoveBuffByType(c.world, BuffType::Spore, c.target);
  BulletCreateBuffer bullet = bulletAt(c, *pos);
  bullet.ForceHitCreature = c.target;
  bullet.AtkValue = {.Atk = stored, .Crit = 0, .Team = c.tag.AtkValue.Team};
  bullet.DamageType = EDamageType::Element;
  Request(c.world, bullet);
}

} // namespace Actions
} // namespace Combat
