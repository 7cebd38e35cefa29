// Shots that skills let their master fire.
#include "engine/base/log.h"
#include "game/combat/actors/buff_helper.h"
#include "game/combat/actors/gun_helper.h"
#include "game/combat/actors/states.h"
#include "game/combat/hero/skills/actions.h"
#include "game/combat/hero/skills/skill_helper.h"
#include "game/combat/world/cache_helper.h"
#include "game/combat/world/creature_helper.h"
#include "game/shell/math_helper.h"

namespace Combat {
namespace {

// The hero's bullet 206 belongs to his gun's own firing; skills shoot its plain twin.
constexpr int kGunOnlyBullet = 206, kItsTwin = 222;

// `shot` again and again, each turned by `angle` and `pause` seconds later than the one before.
void volley(const ActionContext& c, CreatureShootBullet shot, int count, float angle, float pause) {
  const vec3 direction = shot.Direction;
  count = limited(count, kMostAtOnce, c.tag.Id);
  for (int i = 0; i < count; ++i) {
    const auto step = static_cast<float>(i);
    shot.Direction = i == 0 ? direction : MathHelper::RotateAngle(direction, angle * step);
    shot.ShootTimer = pause * step;
    c.world.frameEnd.append(c.master, shot);
  }
}

enum class Extra { None, NoPenetration, Effects };

void shootWithGun(const ActionContext& c, Extra extra) {
  const SkillActionConfig& p = c.params;
  const CreatureProperties* master = creature(c, c.master);
  const GunProperties* gun = GunHelper::GetGun(c.world, c.master);
  const vec3* pos = place(c, c.master);
  if (!master || !gun || !pos) return;
  const bool alongFacing = isOne(p.Param4);

  CreatureShootBullet shot;
  shot.BulletId = gun->DefaultBulletId == kGunOnlyBullet ? kItsTwin : gun->DefaultBulletId;
  shot.FromGun = master->EquipGun;
  shot.Direction = alongFacing ? master->FaceForward : aimFrom(c, c.startPoint);
  shot.SkillEntity = c.skill;
  shot.FromSkillId = c.config.Id;
  shot.ShootEntity = alongFacing ? c.master : Entity{};
  shot.ShootPos = alongFacing ? *pos : c.startPoint;
  shot.DisableSplit = shot.DisableHitForce = shot.DisableBounce = true;
  shot.DisablePene = extra == Extra::NoPenetration;
  shot.ScaleFactor = p.Param5;
  shot.DamageFactor = p.Param6;
  shot.RangeFactor = p.Param7;
  shot.SpeedFactor = p.Param8;
  if (extra == Extra::Effects)
    if (const GunConfig* config = CacheHelper::GetGunConfig(c.world, gun->Id)) {
      shot.MuzzleId = config->MuzzleLoop ? 0 : config->MuzzleResourceId;
      shot.SoundId = std::max(0, CacheHelper::RandomInt(c.world, config->ShootSound));
    }
  volley(c, shot, toInt(p.Param1), p.Param3, p.Param2);
}

} // namespace

namespace Actions {

void ShootBullet(const ActionContext& c) {
  const SkillActionConfig& p = c.params;
  int bulletId = toInt(p.Param1);
  if (const GunProperties* gun = GunHelper::GetGun(c.world, c.master); bulletId <= 0 && gun)
    bulletId = gun->DefaultBulletId;
  if (bulletId <= 0) return log(Log::Error, "Skill Action ShootBullet Error, bulletId <= 0");
  const CreatureProperties* master = creature(c, c.master);
  const vec3* pos = place(c, c.master);
  if (!master || !pos) return;
  const bool alongFacing = isOne(p.Param5);

  CreatureShootBullet shot;
  shot.BulletId = bulletId;
  shot.Direction = alongFacing ? master->FaceForward : aimFrom(c, c.startPoint);
  shot.SkillEntity = c.skill;
  shot.IsSkillBullet = true;
  shot.ShootEntity = alongFacing ? c.master : Entity{};
  shot.ShootPos = alongFacing ? *pos : c.startPoint;
  shot.DisableSplitBuff = isOne(p.Param6);
  shot.ScaleFactor = (p.Param7 > 0 ? p.Param7 : 1) * master->ScaleWithSkill;
  shot.DamageFactor = p.Param8;
  if (alongFacing) shot.LocalMuzzlePos = CreatureHelper::GetLocalMuzzlePos(c.world, c.master);
  volley(c, shot, std::max(1, toInt(p.Param2)), p.Param4, p.Param3);
}

// A ring of shots, the first of them toward the target.
void ShootBulletMuzzle(const ActionContext& c) {
  if (!creature(c, c.master)) return;
  CreatureShootBullet shot;
  shot.BulletId = toInt(c.params.Param1);
  shot.Direction = aimFrom(c, c.startPoint);
  shot.SkillEntity = c.skill;
  shot.IsSkillBullet = true;
  shot.ShootEntity = c.master;
  shot.ShootPos = c.startPoint;
  shot.DisableSplitBuff = shot.DisableHitForce = shot.DisableBounce = true;
  shot.DamageFactor = 1;
  shot.MuzzleId = toInt(c.params.Param2);
  const int count = std::max(1, toInt(c.params.Param3));
  volley(c, shot, count, 360.0f / static_cast<float>(count), 0);
}

void ShootBulletCurrGun(const ActionContext& c) { shootWithGun(c, Extra::None); }
void ShootBulletCurrGunNoPene(const ActionContext& c) { shootWithGun(c, Extra::NoPenetration); }
void ShootBulletCurrGunPlayFx(const ActionContext& c) { shootWithGun(c, Extra::Effects); }

void ShootAllBullet(const ActionContext& c) {
  const SkillAutoShootAllBullet* const running = c.world.get<SkillAutoShootAllBullet>(c.master);
  if (!running) return;
  const float faster = BuffHelper::GetBuffResult(c.world, c.master, BuffType::ShootAllBulletSpeed).AddFactor;
  c.world.frameEnd.put(c.master, SkillAutoShootAllBullet{.FireRate = BuffHelper::CalcFactor(c.params.Param1, faster),
                                                         .RandomForward = isOne(c.params.Param2),
                                                         .EffectId = toInt(c.params.Param3),
                                                         .AddClip = toInt(c.params.Param4),
                                                         // still shown when the skill begins anew
                                                         .BodyEffectUid = running->BodyEffectUid});
}

void ShootLaser(const ActionContext& c) {
  const SkillActionConfig& p = c.params;
  const vec3* pos = place(c, c.master);
  if (!pos || !c.world.get<CreatureShootLaser>(c.master)) return;
  c.world.frameEnd.put(c.master, CreatureShootLaser{.EffectId = toInt(p.Param1),
                                                    .MuzzleId = toInt(p.Param3),
                                                    .BulletId = toInt(p.Param2),
                                                    .Length = whole(p.Param4),
                                                    .ContTime = p.Param5,
                                                    .Forward = aimFrom(c, *pos),
                                                    .SplitCount = limited(toInt(p.Param6), kMostAtOnce, c.tag.Id),
                                                    .RotateSpeed = p.Param7,
                                                    .CenterDist = p.Param8});
}

} // namespace Actions
} // namespace Combat
