// All that skills can do. Nothing here changes the battle at once: an action leaves requests, events and states that
// others serve in the next frame. Each group has its own file.
#pragma once

#include "engine/base/maths.h"
#include "engine/ecs/transform.h"
#include "game/combat/hero/skills/action_context.h"
#include "game/combat/world/battle.h"

namespace Combat {

// ---- what many actions need

inline bool isOne(float param) { return toInt(param) == 1; }
inline float whole(float param) { return static_cast<float>(toInt(param)); }
inline vec3 planar(vec3 v) { return {v.x, v.y, 0}; }

inline CreatureProperties* creature(const ActionContext& c, Entity entity) {
  return c.world.get<CreatureProperties>(entity);
}
// Null without a place.
inline const vec3* place(const ActionContext& c, Entity entity) {
  const auto* transform = c.world.get<LocalTransform>(entity);
  return transform ? &transform->position : nullptr;
}
inline float skillScale(const ActionContext& c) {
  const CreatureProperties* master = creature(c, c.master);
  return master ? master->ScaleWithSkill : 1;
}
inline bool isLocalPlayer(const ActionContext& c) { return c.world.get<LocalPlayerTag>(c.master) != nullptr; }
// From a place to the target. Who aims at himself means the way he faces.
inline vec3 aimFrom(const ActionContext& c, vec3 from) {
  const vec3 way = unit(planar(c.point - from));
  const CreatureProperties* master = creature(c, c.master);
  return way == vec3(0) && master ? planar(master->FaceForward) : way;
}

namespace Actions {

using Action = void(const ActionContext&);

// shooting
Action ShootBullet, ShootBulletMuzzle, ShootBulletCurrGun, ShootBulletCurrGunNoPene, ShootBulletCurrGunPlayFx,
    ShootAllBullet, ShootLaser;
// damage
Action Explosion, Damage, DamageAoe, ViewRangeDamage, CalcSpore;
// doodads, effects and warnings
Action Doodad, UnbindDoodad, ShootDoodad, PlayEffect, PlayMuzzleEffect, WarningLine, WarningLaser, WarningCircle;
// buffs
Action AddBuff, AddRandomBuff, AddBuffRange, RemoveBuff, CalcDot, AddDotTimer, SetDotDamageFac;
// the state of creatures
Action Cure, Dash, AddViewRange, ViewRangeColor, DestroyViewRangeBullet, Blind, StopMove, DisableAutoTarget,
    AbsorbEnemy, Taunt, AddClip, AddMaxHp, AddExtraHp, AddShield, AddScale, Execution, ImmediatelyDie, PauseFps,
    Transport, TheWorld, BanShoot, AddShieldCoolDown, AddShieldRecoveryTimer, HeartToBlack;
// skills, creatures and drops
Action CastSkill, SummonMonster, CreateMonster, SummonSelf, DropItem, BindSkill, UnbindSkill, SpawnFormation;
// what is seen and heard
Action PlayMasterRim, PlaySound, PlayShootAni, PlayShootAni2, PlayAtkAni, ExitAtkAni, SetMasterActive,
    UI_ActiveSkillDebris, UI_ActiveFireKill, UI_AddSkillLayerIcon, UI_ActiveBloodSkill, CameraShake;

} // namespace Actions
} // namespace Combat
