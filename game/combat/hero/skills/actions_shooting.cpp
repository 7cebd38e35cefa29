// Skill actions that make the master shoot.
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

// Queues `count` copies of `shot`, each turned by `angle` degrees and fired `pause` seconds after the one before.
void volley(const ActionContext& c, CreatureShootBullet shot, int count, float angle, float pause) {
  const vec3 direction = shot.Direction;
  count = clampCount(count, kMaxPerAction, c.tag.Id);
  for (int i = 0; i < count; ++i) {
    const auto step = static_cast<float>(i);
    shot.Direction = i == 0 ? direction : MathHelper::RotateAngle(direction, angle * step);
    shot.ShootTimer = pause * step;
    c.world.frameEnd.append(c.master, shot);
  }
}

// ---- shots with the bullet of the action

struct ShootBullet {
  RowOf<"Bullet"> Bullet; // 0: the gun's bullet
  int Count = 0;
  float Pause = 0, Angle = 0;  // seconds and degrees between the shots
  bool AlongFacing = false;    // in the direction that the master faces, not toward the target
  bool StaysWhole = false;     // buffs cannot split the bullets
  float Scale = 0, Damage = 0; // factors, 0 counts as 1
  FIELDS(ShootBullet, Bullet, Count, Pause, Angle, AlongFacing, StaysWhole, Scale, Damage)
  Fault Check() const { return Count > kMaxPerAction ? Fault{2, "at most 360 shots"} : Fault{}; }
};
void act(const ActionContext& c, const ShootBullet& p) {
  int bulletId = p.Bullet;
  if (const GunProperties* gun = GunHelper::GetGun(c.world, c.master); bulletId <= 0 && gun)
    bulletId = gun->DefaultBulletId;
  if (bulletId <= 0) return log(Log::Error, "Skill Action ShootBullet Error, bulletId <= 0");
  const CreatureProperties* master = creature(c, c.master);
  const vec3* pos = positionOf(c, c.master);
  if (!master || !pos) return;

  CreatureShootBullet shot;
  shot.BulletId = bulletId;
  shot.Direction = p.AlongFacing ? master->FaceForward : aimFrom(c, c.startPoint);
  shot.SkillEntity = c.skill;
  shot.IsSkillBullet = true;
  shot.ShootEntity = p.AlongFacing ? c.master : Entity{};
  shot.ShootPos = p.AlongFacing ? *pos : c.startPoint;
  shot.DisableSplitBuff = p.StaysWhole;
  shot.ScaleFactor = (p.Scale > 0 ? p.Scale : 1) * master->ScaleWithSkill;
  shot.DamageFactor = p.Damage;
  if (p.AlongFacing) shot.LocalMuzzlePos = CreatureHelper::GetLocalMuzzlePos(c.world, c.master);
  volley(c, shot, std::max(1, p.Count), p.Angle, p.Pause);
}
ACTION(ShootBullet)

// Fires a ring of shots, the first one toward the target.
struct ShootBulletMuzzle {
  NeededRow<"Bullet"> Bullet;
  RowOf<"Resource"> Muzzle; // effect at the muzzle
  int Count = 0;
  FIELDS(ShootBulletMuzzle, Bullet, Muzzle, Count)
  Fault Check() const { return Count > kMaxPerAction ? Fault{3, "at most 360 shots"} : Fault{}; }
};
void act(const ActionContext& c, const ShootBulletMuzzle& p) {
  if (!creature(c, c.master)) return;
  CreatureShootBullet shot;
  shot.BulletId = p.Bullet;
  shot.Direction = aimFrom(c, c.startPoint);
  shot.SkillEntity = c.skill;
  shot.IsSkillBullet = true;
  shot.ShootEntity = c.master;
  shot.ShootPos = c.startPoint;
  shot.DisableSplitBuff = shot.DisableHitForce = shot.DisableBounce = true;
  shot.DamageFactor = 1;
  shot.MuzzleId = p.Muzzle;
  const int count = std::max(1, p.Count);
  volley(c, shot, count, 360.0f / static_cast<float>(count), 0);
}
ACTION(ShootBulletMuzzle)

// ---- shots with the gun's bullet

// Bullet 206 is only for the gun's own shots. Skills fire bullet 222 instead, a plain copy of it.
constexpr int kGunOnlyBullet = 206, kSkillBulletTwin = 222;

struct ShootBulletCurrGun {
  int Count = 0;
  float Pause = 0, Angle = 0;                        // seconds and degrees between the shots
  bool AlongFacing = false;                          // in the direction that the master faces, not toward the target
  float Scale = 0, Damage = 0, Range = 0, Speed = 0; // factors, 0 counts as 1
  FIELDS(ShootBulletCurrGun, Count, Pause, Angle, AlongFacing, Scale, Damage, Range, Speed)
  Fault Check() const { return Count < 1 || Count > kMaxPerAction ? Fault{1, "from 1 to 360 shots"} : Fault{}; }
};
struct ShootBulletCurrGunNoPene : ShootBulletCurrGun {};
struct ShootBulletCurrGunPlayFx : ShootBulletCurrGun {};

enum class ShotVariant { None, NoPenetration, Effects };

void shootWithGun(const ActionContext& c, const ShootBulletCurrGun& p, ShotVariant variant) {
  const CreatureProperties* master = creature(c, c.master);
  const GunProperties* gun = GunHelper::GetGun(c.world, c.master);
  const vec3* pos = positionOf(c, c.master);
  if (!master || !gun || !pos) return;

  CreatureShootBullet shot;
  shot.BulletId = gun->DefaultBulletId == kGunOnlyBullet ? kSkillBulletTwin : gun->DefaultBulletId;
  shot.FromGun = master->EquipGun;
  shot.Direction = p.AlongFacing ? master->FaceForward : aimFrom(c, c.startPoint);
  shot.SkillEntity = c.skill;
  shot.FromSkillId = c.config.Id;
  shot.ShootEntity = p.AlongFacing ? c.master : Entity{};
  shot.ShootPos = p.AlongFacing ? *pos : c.startPoint;
  shot.DisableSplit = shot.DisableHitForce = shot.DisableBounce = true;
  shot.DisablePene = variant == ShotVariant::NoPenetration;
  shot.ScaleFactor = p.Scale;
  shot.DamageFactor = p.Damage;
  shot.RangeFactor = p.Range;
  shot.SpeedFactor = p.Speed;
  if (variant == ShotVariant::Effects)
    if (const GunConfig* config = CacheHelper::GetGunConfig(c.world, gun->Id)) {
      shot.MuzzleId = config->MuzzleLoop ? 0 : config->MuzzleResourceId;
      shot.SoundId = std::max(0, CacheHelper::RandomInt(c.world, config->ShootSound));
    }
  volley(c, shot, p.Count, p.Angle, p.Pause);
}

void act(const ActionContext& c, const ShootBulletCurrGun& p) { shootWithGun(c, p, ShotVariant::None); }
void act(const ActionContext& c, const ShootBulletCurrGunNoPene& p) { shootWithGun(c, p, ShotVariant::NoPenetration); }
void act(const ActionContext& c, const ShootBulletCurrGunPlayFx& p) { shootWithGun(c, p, ShotVariant::Effects); }
ACTION(ShootBulletCurrGun)
ACTION(ShootBulletCurrGunNoPene)
ACTION(ShootBulletCurrGunPlayFx)

// Makes the gun empty its clip in all directions.
struct ShootAllBullet {
  float Rate = 0;            // shots a second
  bool AnyDirection = false; // fires in random directions, else in the direction that the master faces
  RowOf<"Resource"> Effect;  // looping effect on the master
  int AddClip = 0;           // bullets added to the clip at the start
  FIELDS(ShootAllBullet, Rate, AnyDirection, Effect, AddClip)
};
void act(const ActionContext& c, const ShootAllBullet& p) {
  const SkillAutoShootAllBullet* const running = c.world.get<SkillAutoShootAllBullet>(c.master);
  if (!running) return;
  const float speedBonus = BuffHelper::GetBuffResult(c.world, c.master, BuffType::ShootAllBulletSpeed).AddFactor;
  c.world.frameEnd.put(c.master, SkillAutoShootAllBullet{.FireRate = BuffHelper::CalcFactor(p.Rate, speedBonus),
                                                         .RandomForward = p.AnyDirection,
                                                         .EffectId = p.Effect,
                                                         .AddClip = p.AddClip,
                                                         // keeps the effect if the skill is already running
                                                         .BodyEffectUid = running->BodyEffectUid});
}
ACTION(ShootAllBullet)

// ---- lasers

struct ShootLaser {
  NeededRow<"Resource"> Effect;
  NeededRow<"Bullet"> Bullet; // deals the damage along the beams
  RowOf<"Resource"> Muzzle;
  int Length = 0;
  float Seconds = 0;
  int Beams = 0;
  float Turn = 0;     // degrees a second
  float Distance = 0; // from the muzzle to the start of the beams
  FIELDS(ShootLaser, Effect, Bullet, Muzzle, Length, Seconds, Beams, Turn, Distance)
};
void act(const ActionContext& c, const ShootLaser& p) {
  const vec3* pos = positionOf(c, c.master);
  if (!pos || !c.world.get<CreatureShootLaser>(c.master)) return;
  c.world.frameEnd.put(c.master, CreatureShootLaser{.EffectId = p.Effect,
                                                    .MuzzleId = p.Muzzle,
                                                    .BulletId = p.Bullet,
                                                    .Length = static_cast<float>(p.Length),
                                                    .ContTime = p.Seconds,
                                                    .Forward = aimFrom(c, *pos),
                                                    .SplitCount = clampCount(p.Beams, kMaxPerAction, c.tag.Id),
                                                    .RotateSpeed = p.Turn,
                                                    .CenterDist = p.Distance});
}
ACTION(ShootLaser)

} // namespace
} // namespace Combat
