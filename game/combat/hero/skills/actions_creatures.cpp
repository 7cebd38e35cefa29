// Skill actions that affect the master, the target or the enemies around, through creature events and timed states.
#include "engine/base/log.h"
#include "game/combat/actors/bullets.h"
#include "game/combat/actors/guns.h"
#include "game/combat/actors/states.h"
#include "game/combat/hero/skills/actions.h"
#include "game/combat/world/physics_helper.h"
#include "game/combat/world/requests.h"
#include "game/shell/data_transfer.h"

namespace Combat {
namespace {

void sendEvent(const ActionContext& c, Entity creature, const CreatureEvents& event) {
  c.world.frameEnd.append(creature, event);
}

// Sends the event only if the master is a hero: monsters have no view range.
void sendToHero(const ActionContext& c, const CreatureEvents& event) {
  if (c.world.get<PlayerProperties>(c.master)) sendEvent(c, c.master, event);
}

void sendToTarget(const ActionContext& c, const CreatureEvents& event, const char* errorMessage) {
  if (creature(c, c.target)) sendEvent(c, c.target, event);
  else log(Log::Error, errorMessage);
}

// ---- hit points and shields

struct Cure {
  float Share = 0;        // heals this share of MaxHp
  int Hp = 0, Silent = 0; // Silent = 1: shows no healing number
  FIELDS(Cure, Share, Hp, Silent)
};
void act(const ActionContext& c, const Cure& p) {
  if (creature(c, c.target))
    sendEvent(c, c.target,
              {.Type = ECreatureEvent::Cure, .Param1 = p.Share, .Param2 = float(p.Hp), .Param3 = float(p.Silent)});
}
ACTION(Cure)

struct AddMaxHp {
  int Hp = 0;
  float Share = 0; // adds this share of OriginMaxHp
  FIELDS(AddMaxHp, Hp, Share)
};
void act(const ActionContext& c, const AddMaxHp& p) {
  sendToTarget(c, {.Type = ECreatureEvent::AddMaxHp, .Param1 = p.Share, .Param2 = float(p.Hp)},
               "AddMaxHp needs a creature as target, not a position");
}
ACTION(AddMaxHp)

struct AddExtraHp {
  int Hp = 0; // extra hit points, which cannot be healed
  FIELDS(AddExtraHp, Hp)
};
void act(const ActionContext& c, const AddExtraHp& p) {
  sendToTarget(c, {.Type = ECreatureEvent::AddExtraHp, .Param1 = float(p.Hp)},
               "AddExtraHp needs a creature as target, not a position");
}
ACTION(AddExtraHp)

struct AddShield {
  float Value = 0, Share = 0; // strength: an amount plus a share of MaxHp
  RowOf<"Resource"> Effect;
  RowOf<"Sound"> BreakSound;
  FIELDS(AddShield, Value, Share, Effect, BreakSound)
};
void act(const ActionContext& c, const AddShield& p) {
  sendToTarget(c,
               {.Type = ECreatureEvent::AddShield,
                .Param1 = p.Value,
                .Param2 = p.Share,
                .Param3 = float(p.Effect),
                .Param4 = float(p.BreakSound)},
               "AddShield needs a creature as target, not a position");
}
ACTION(AddShield)

struct AddShieldCoolDown {
  float Seconds = 0; // added to the time that broken shields need to recover
  FIELDS(AddShieldCoolDown, Seconds)
};
void act(const ActionContext& c, const AddShieldCoolDown& p) {
  sendEvent(c, c.master, {.Type = ECreatureEvent::AddShieldCoolDown, .Param1 = p.Seconds});
}
ACTION(AddShieldCoolDown)

struct AddShieldRecoveryTimer {
  float Seconds = 0; // a broken shield recovers this much earlier
  FIELDS(AddShieldRecoveryTimer, Seconds)
};
void act(const ActionContext& c, const AddShieldRecoveryTimer& p) {
  sendEvent(c, c.master, {.Type = ECreatureEvent::AddShieldRecoveryTimer, .Param1 = p.Seconds});
  if (p.Seconds > 0 && isLocalPlayer(c))
    c.world.frameEnd.append(c.master, UIUpdateBuffer{EEventCommand::ShieldTimerAdd});
}
ACTION(AddShieldRecoveryTimer)

// Converts the hero's hit points to extra hit points, which cannot be healed. Despite the action's name, the UI shows
// them as blue hearts: black hearts are lost hit points.
struct HeartToBlack {
  static constexpr bool ForHeroes = true;
};
void act(const ActionContext& c, const HeartToBlack&) {
  const CreatureProperties* master = creature(c, c.master);
  if (!master || !isLocalPlayer(c)) return;
  sendEvent(c, c.master, {.Type = ECreatureEvent::AddExtraHp, .Param1 = master->MaxHp});
  sendEvent(c, c.master, {.Type = ECreatureEvent::AddMaxHp, .Param2 = -master->MaxHp});
}
ACTION(HeartToBlack)

// ---- death

struct Execution {
  float HpShare = 0; // kills targets with at most this share of their hit points
  RowOf<"Resource"> Effect;
  FIELDS(Execution, HpShare, Effect)
};
void act(const ActionContext& c, const Execution& p) {
  const CreatureProperties* victim = creature(c, c.target);
  const auto* transform = c.world.get<LocalTransform>(c.target);
  if (!victim || !transform || victim->Type != ECreatureType::Small) return;
  if (!(victim->CurHp / victim->MaxHp <= p.HpShare)) return;
  if (p.Effect >= 1) {
    EffectCreateBuffer effect;
    effect.ResourceId = p.Effect;
    effect.Pos = transform->position;
    effect.Scale = transform->scale;
    Request(c.world, effect);
  }
  const vec3* masterPosition = positionOf(c, c.master);
  c.world.frameEnd.put(
      c.target,
      EnterDieTag{.HitForward = masterPosition ? normalizeOrZero(transform->position - *masterPosition) : vec3(0)});
}
ACTION(Execution)

// Kills the target, unless it is a hero.
struct ImmediatelyDie {};
void act(const ActionContext& c, const ImmediatelyDie&) {
  const CreatureProperties* victim = creature(c, c.target);
  if (!victim) return;
  if (victim->Type == ECreatureType::Character) return log(Log::Error, "ImmediatelyDie Acton不支持Character");
  c.world.frameEnd.put(c.target, EnterDieTag{});
}
ACTION(ImmediatelyDie)

// ---- movement

struct StopMove {
  float Seconds = 0;
  // Unaimed: automatic aim cannot choose the master as its target. Unturned: the master does not turn.
  bool CantBePushed = false, Unaimed = false, Unturned = false;
  FIELDS(StopMove, Seconds, CantBePushed, Unaimed, Unturned)
};
void act(const ActionContext& c, const StopMove& p) {
  DisableMoveTag* hold = c.world.get<DisableMoveTag>(c.master);
  if (!creature(c, c.master) || !hold) return;
  // Keeps the flags of a StopMove that is still running, so that they are reset when the new one ends.
  hold->DisableAutoTarget |= p.Unaimed;
  hold->BanTurn |= p.Unturned;
  c.world.frameEnd.put(c.master, DisableMoveTag{.DestroyDelay = p.Seconds,
                                                .DisableAutoTarget = hold->DisableAutoTarget,
                                                .BanTurn = hold->BanTurn});
  if (p.CantBePushed) c.world.frameEnd.put(c.master, DisableHitForceTag{.DestroyDelay = p.Seconds});
  if (p.Unaimed) sendEvent(c, c.master, {.Type = ECreatureEvent::DisableAutoTarget, .Param1 = 1});
  if (p.Unturned) sendEvent(c, c.master, {.Type = ECreatureEvent::BanTurn, .Param1 = 1});
}
ACTION(StopMove)

struct Dash {
  float Speed = 0;
  RowOf<"Resource"> Shadow;  // picture of the after-images that the creature leaves behind
  int Shadows = 0;           // number of after-images
  RowOf<"Skill"> AfterSkill; // skill to cast when the dash has ended
  float Distance = 0;        // 0: dashes to the target
  FIELDS(Dash, Speed, Shadow, Shadows, AfterSkill, Distance)
  Fault Check() const { return Speed > 0 ? Fault{} : Fault{1, "it has to be above 0"}; }
};
void act(const ActionContext& c, const Dash& p) {
  if (!c.world.get<SkillDashAction>(c.master)) return;
  const vec3* masterPosition = positionOf(c, c.master);
  c.world.frameEnd.put(
      c.master, SkillDashAction{.Pos = p.Distance > 0 && masterPosition
                                           ? *masterPosition + normalizeOrZero(c.point - *masterPosition) * p.Distance
                                           : c.point,
                                .Speed = p.Speed,
                                .ShadowResourceId = p.Shadow,
                                .ShadowCount = p.Shadows,
                                .AfterSkillId = p.AfterSkill,
                                .SkillAtkValue = c.tag.AtkValue,
                                .SkillRecursionCount = c.tag.RecursionCount,
                                .RootSkillId = c.tag.RootSkillId,
                                .PrevTarget = c.tag.TargetCacheEntity,
                                .PrevTargetPos = c.tag.TargetCachePos});
}
ACTION(Dash)

// Moves the master to the target immediately.
struct Transport {};
void act(const ActionContext& c, const Transport&) {
  if (creature(c, c.master)) sendEvent(c, c.master, {.Type = ECreatureEvent::Transport, .ParamFloat3 = c.point});
}
ACTION(Transport)

// ---- aim, view range and appearance

struct AddViewRange {
  static constexpr bool ForHeroes = true;
  float Factor = 0; // relative change: 0.5 adds 50 %
  FIELDS(AddViewRange, Factor)
};
void act(const ActionContext& c, const AddViewRange& p) {
  sendToHero(c, {.Type = ECreatureEvent::AddViewRange, .Param1 = p.Factor});
}
ACTION(AddViewRange)

struct ViewRangeColor {
  static constexpr bool ForHeroes = true;
  float Red = 0, Green = 0, Blue = 0, Alpha = 0;
  FIELDS(ViewRangeColor, Red, Green, Blue, Alpha)
};
void act(const ActionContext& c, const ViewRangeColor& p) {
  sendToHero(c, {.Type = ECreatureEvent::ViewRangeColor,
                 .Param1 = p.Red,
                 .Param2 = p.Green,
                 .Param3 = p.Blue,
                 .Param4 = p.Alpha});
}
ACTION(ViewRangeColor)

struct Blind {
  static constexpr bool ForHeroes = true;
  float On = 0; // 1: turns the light off, else on again
  FIELDS(Blind, On)
};
void act(const ActionContext& c, const Blind& p) { sendToHero(c, {.Type = ECreatureEvent::Blind, .Param1 = p.On}); }
ACTION(Blind)

struct DisableAutoTarget {
  int On = 0; // 1: automatic aim ignores the master, else targets it again
  FIELDS(DisableAutoTarget, On)
};
void act(const ActionContext& c, const DisableAutoTarget& p) {
  sendEvent(c, c.master, {.Type = ECreatureEvent::DisableAutoTarget, .Param1 = float(p.On)});
}
ACTION(DisableAutoTarget)

struct AddScale {
  float Factor = 0; // added size, as a share of the original size
  FIELDS(AddScale, Factor)
};
void act(const ActionContext& c, const AddScale& p) {
  if (creature(c, c.master)) sendEvent(c, c.master, {.Type = ECreatureEvent::AddScale, .Param1 = p.Factor});
}
ACTION(AddScale)

struct PauseFps {
  float On = 0; // 1: stops the animation, else resumes it
  FIELDS(PauseFps, On)
};
void act(const ActionContext& c, const PauseFps& p) {
  sendEvent(c, c.master, {.Type = ECreatureEvent::PauseFps, .Param1 = p.On});
}
ACTION(PauseFps)

// ---- the master's gun

struct AddClip {
  int Bullets = 0; // bullets added to the clip
  FIELDS(AddClip, Bullets)
};
void act(const ActionContext& c, const AddClip& p) {
  const CreatureProperties* master = creature(c, c.master);
  if (master && c.world.get<GunProperties>(master->EquipGun))
    c.world.frameEnd.append(master->EquipGun, GunEvents{.Type = EGunEvent::AddClip, .Param1 = float(p.Bullets)});
}
ACTION(AddClip)

// Forbids the master to shoot, or allows it again. Takes effect immediately, also for later actions of the same frame.
struct BanShoot {
  bool On = false; // true: the master cannot shoot
  FIELDS(BanShoot, On)
};
void act(const ActionContext& c, const BanShoot& p) {
  CreatureProperties* master = creature(c, c.master);
  if (!master) return;
  master->DisableShoot = p.On;
  if (!master->DisableShoot || !c.world.get<GunProperties>(master->EquipGun)) return;
  c.world.frameEnd.setEnabled<GunStopShootTag>(master->EquipGun, true);
  master->InShoot = false; // so that the muzzle flash plays when shooting starts again
}
ACTION(BanShoot)

// ---- groups of enemies and bullets

// Makes the enemies around the target run to it.
struct Taunt {
  float Radius = 0, Seconds = 0;
  FIELDS(Taunt, Radius, Seconds)
};
void act(const ActionContext& c, const Taunt& p) {
  for (const Entity enemy : PhysicsHelper::OverlapEnemies(c.world, c.master, c.point, p.Radius))
    if (c.world.get<ForceTargetTag>(enemy))
      c.world.frameEnd.put(enemy, ForceTargetTag{.Target = c.point, .DestroyDelay = p.Seconds});
}
ACTION(Taunt)

// Pulls the enemies around the target to it.
struct AbsorbEnemy {
  float Radius = 0, Speed = 0, Seconds = 0, Interval = 0;
  FIELDS(AbsorbEnemy, Radius, Speed, Seconds, Interval)
};
void act(const ActionContext& c, const AbsorbEnemy& p) {
  if (!c.world.get<AttackerAbsorbTag>(c.master)) return log(Log::Error, "absorb enemy 仅支持player 释放");
  c.world.frameEnd.put(
      c.master,
      AttackerAbsorbTag{
          .CenterPos = c.point, .Speed = p.Speed, .Interval = p.Interval, .ContTime = p.Seconds, .Radius = p.Radius});
}
ACTION(AbsorbEnemy)

// Destroys the monsters' bullets within the hero's view range.
struct DestroyViewRangeBullet {
  static constexpr bool ForHeroes = true;
};
void act(const ActionContext& c, const DestroyViewRangeBullet&) {
  const auto* player = c.world.get<PlayerProperties>(c.master);
  const vec3* masterPosition = positionOf(c, c.master);
  if (!player || !masterPosition) return;
  const float range = player->ViewRange * player->ViewRange;
  c.world.each<MonsterBulletTag, LocalTransform>([&](Entity bullet, const LocalTransform& transform) {
    const vec2 offset(transform.position - *masterPosition);
    if (glm::dot(offset, offset) <= range) RequestDestroy(c.world, bullet);
  });
}
ACTION(DestroyViewRangeBullet)

// Stops all monsters for some seconds. If they are already stopped, the time starts again, with the new sound.
struct TheWorld {
  int Seconds = 0;
  RowOf<"Sound"> Sound;
  FIELDS(TheWorld, Seconds, Sound)
};
void act(const ActionContext& c, const TheWorld& p) {
  const GlobalMonsterPause& running = *c.world.singleton<GlobalMonsterPause>();
  if (running.InMonsterPause && running.SoundId != p.Sound)
    Request(c.world, PlaySoundBuffer{.SoundId = running.SoundId, .IsStop = true});
  c.world.frameEnd.put(GlobalEntity(c.world), GlobalMonsterPause{.InMonsterPause = true,
                                                                 .PauseMonsterTag = true,
                                                                 .ContTime = static_cast<float>(p.Seconds),
                                                                 .SoundId = p.Sound});
}
ACTION(TheWorld)

} // namespace
} // namespace Combat
