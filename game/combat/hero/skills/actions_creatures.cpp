// What skills do to their master, to the creature they aim at and to the enemies around: through the creature's events,
// and through states that run down by themselves.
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

void tell(const ActionContext& c, Entity creature, const CreatureEvents& event) {
  c.world.frameEnd.append(creature, event);
}

// For the hero alone: monsters have no view range.
void tellHero(const ActionContext& c, const CreatureEvents& event) {
  if (c.world.get<PlayerProperties>(c.master)) tell(c, c.master, event);
}

void tellTarget(const ActionContext& c, const CreatureEvents& event, const char* whenPlace) {
  if (creature(c, c.target)) tell(c, c.target, event);
  else log(Log::Error, whenPlace);
}

} // namespace

namespace Actions {

// ---- hit points and shields

void Cure(const ActionContext& c) {
  if (creature(c, c.target))
    tell(c, c.target,
         {.Type = ECreatureEvent::Cure,
          .Param1 = c.params.Param1,
          .Param2 = whole(c.params.Param2),
          .Param3 = whole(c.params.Param3)});
}

void AddMaxHp(const ActionContext& c) {
  tellTarget(c, {.Type = ECreatureEvent::AddMaxHp, .Param1 = c.params.Param2, .Param2 = whole(c.params.Param1)},
             "AddMaxHp needs a creature, not a place");
}

void AddExtraHp(const ActionContext& c) {
  tellTarget(c, {.Type = ECreatureEvent::AddExtraHp, .Param1 = whole(c.params.Param1)},
             "AddExtraHp needs a creature, not a place");
}

void AddShield(const ActionContext& c) {
  tellTarget(c,
             {.Type = ECreatureEvent::AddShield,
              .Param1 = c.params.Param1,
              .Param2 = c.params.Param2,
              .Param3 = whole(c.params.Param3),
              .Param4 = whole(c.params.Param4)},
             "AddShield needs a creature, not a place");
}

void AddShieldCoolDown(const ActionContext& c) {
  tell(c, c.master, {.Type = ECreatureEvent::AddShieldCoolDown, .Param1 = c.params.Param1});
}

void AddShieldRecoveryTimer(const ActionContext& c) {
  tell(c, c.master, {.Type = ECreatureEvent::AddShieldRecoveryTimer, .Param1 = c.params.Param1});
  if (c.params.Param1 > 0 && isLocalPlayer(c))
    c.world.frameEnd.append(c.master, UIUpdateBuffer{EEventCommand::ShieldTimerAdd});
}

// All hearts turn black: extra hit points that cannot be healed.
void HeartToBlack(const ActionContext& c) {
  const CreatureProperties* master = creature(c, c.master);
  if (!master || !isLocalPlayer(c)) return;
  tell(c, c.master, {.Type = ECreatureEvent::AddExtraHp, .Param1 = master->MaxHp});
  tell(c, c.master, {.Type = ECreatureEvent::AddMaxHp, .Param2 = -master->MaxHp});
}

// ---- death

void Execution(const ActionContext& c) {
  const CreatureProperties* victim = creature(c, c.target);
  const auto* transform = c.world.get<LocalTransform>(c.target);
  if (!victim || !transform || victim->Type != ECreatureType::Small) return;
  if (!(victim->CurHp / victim->MaxHp <= c.params.Param1)) return;
  if (const int effectId = toInt(c.params.Param2); effectId >= 1) {
    EffectCreateBuffer effect;
    effect.ResourceId = effectId;
    effect.Pos = transform->position;
    effect.Scale = transform->scale;
    Request(c.world, effect);
  }
  const vec3* master = place(c, c.master);
  c.world.frameEnd.put(c.target, EnterDieTag{.HitForward = master ? unit(transform->position - *master) : vec3(0)});
}

void ImmediatelyDie(const ActionContext& c) {
  const CreatureProperties* victim = creature(c, c.target);
  if (!victim) return;
  if (victim->Type == ECreatureType::Character) return log(Log::Error, "ImmediatelyDie Acton不支持Character");
  c.world.frameEnd.put(c.target, EnterDieTag{});
}

// ---- movement

void StopMove(const ActionContext& c) {
  const float seconds = c.params.Param1;
  const bool unaimed = isOne(c.params.Param3), unturned = isOne(c.params.Param4);
  DisableMoveTag* hold = c.world.get<DisableMoveTag>(c.master);
  if (!creature(c, c.master) || !hold) return;
  // A hold that takes the place of another gives back what both have taken.
  hold->DisableAutoTarget |= unaimed;
  hold->BanTurn |= unturned;
  c.world.frameEnd.put(
      c.master,
      DisableMoveTag{.DestroyDelay = seconds, .DisableAutoTarget = hold->DisableAutoTarget, .BanTurn = hold->BanTurn});
  if (isOne(c.params.Param2)) c.world.frameEnd.put(c.master, DisableHitForceTag{.DestroyDelay = seconds});
  if (unaimed) tell(c, c.master, {.Type = ECreatureEvent::DisableAutoTarget, .Param1 = 1});
  if (unturned) tell(c, c.master, {.Type = ECreatureEvent::BanTurn, .Param1 = 1});
}

void Dash(const ActionContext& c) {
  const SkillActionConfig& p = c.params;
  if (!c.world.get<SkillDashAction>(c.master)) return;
  const vec3* master = place(c, c.master);
  c.world.frameEnd.put(
      c.master, SkillDashAction{.Pos = p.Param5 > 0 && master ? *master + unit(c.point - *master) * p.Param5 : c.point,
                                .Speed = p.Param1,
                                .ShadowResourceId = toInt(p.Param2),
                                .ShadowCount = toInt(p.Param3),
                                .AfterSkillId = toInt(p.Param4),
                                .SkillAtkValue = c.tag.AtkValue,
                                .SkillRecursionCount = c.tag.RecursionCount,
                                .RootSkillId = c.tag.RootSkillId,
                                .PrevTarget = c.tag.TargetCacheEntity,
                                .PrevTargetPos = c.tag.TargetCachePos});
}

void Transport(const ActionContext& c) {
  if (creature(c, c.master)) tell(c, c.master, {.Type = ECreatureEvent::Transport, .ParamFloat3 = c.point});
}

// ---- aim, sight and looks

void AddViewRange(const ActionContext& c) {
  tellHero(c, {.Type = ECreatureEvent::AddViewRange, .Param1 = c.params.Param1});
}

void ViewRangeColor(const ActionContext& c) {
  const SkillActionConfig& p = c.params;
  tellHero(c, {.Type = ECreatureEvent::ViewRangeColor,
               .Param1 = p.Param1,
               .Param2 = p.Param2,
               .Param3 = p.Param3,
               .Param4 = p.Param4});
}

void Blind(const ActionContext& c) { tellHero(c, {.Type = ECreatureEvent::Blind, .Param1 = c.params.Param1}); }

void DisableAutoTarget(const ActionContext& c) {
  tell(c, c.master, {.Type = ECreatureEvent::DisableAutoTarget, .Param1 = whole(c.params.Param1)});
}

void AddScale(const ActionContext& c) {
  if (creature(c, c.master)) tell(c, c.master, {.Type = ECreatureEvent::AddScale, .Param1 = c.params.Param1});
}

void PauseFps(const ActionContext& c) {
  tell(c, c.master, {.Type = ECreatureEvent::PauseFps, .Param1 = c.params.Param1});
}

// ---- the master's gun

void AddClip(const ActionContext& c) {
  const CreatureProperties* master = creature(c, c.master);
  if (master && c.world.get<GunProperties>(master->EquipGun))
    c.world.frameEnd.append(master->EquipGun, GunEvents{.Type = EGunEvent::AddClip, .Param1 = whole(c.params.Param1)});
}

// Counts at once, also for the actions after it.
void BanShoot(const ActionContext& c) {
  CreatureProperties* master = creature(c, c.master);
  if (!master) return;
  master->DisableShoot = isOne(c.params.Param1);
  if (!master->DisableShoot || !c.world.get<GunProperties>(master->EquipGun)) return;
  c.world.frameEnd.set<GunStopShootTag>(master->EquipGun, true);
  master->InShoot = false; // so that he starts anew, with muzzle flash and all, once he may
}

// ---- enemies around

void Taunt(const ActionContext& c) {
  for (const Entity enemy : PhysicsHelper::OverlapEnemies(c.world, c.master, c.point, c.params.Param1))
    if (c.world.get<ForceTargetTag>(enemy))
      c.world.frameEnd.put(enemy, ForceTargetTag{.Target = c.point, .DestroyDelay = c.params.Param2});
}

void AbsorbEnemy(const ActionContext& c) {
  const SkillActionConfig& p = c.params;
  if (!c.world.get<AttackerAbsorbTag>(c.master)) return log(Log::Error, "absorb enemy 仅支持player 释放");
  c.world.frameEnd.put(
      c.master,
      AttackerAbsorbTag{
          .CenterPos = c.point, .Speed = p.Param2, .Interval = p.Param4, .ContTime = p.Param3, .Radius = p.Param1});
}

void DestroyViewRangeBullet(const ActionContext& c) {
  const auto* player = c.world.get<PlayerProperties>(c.master);
  const vec3* master = place(c, c.master);
  if (!player || !master) return;
  const float range = player->ViewRange * player->ViewRange;
  c.world.each<MonsterBulletTag, LocalTransform>([&](Entity bullet, const LocalTransform& transform) {
    const vec2 way(transform.position - *master);
    if (glm::dot(way, way) <= range) RequestDestroy(c.world, bullet);
  });
}

// All monsters stand still. A freeze that is running starts anew, with its own sound.
void TheWorld(const ActionContext& c) {
  const int soundId = toInt(c.params.Param2);
  const GlobalMonsterPause& running = *c.world.one<GlobalMonsterPause>();
  if (running.InMonsterPause && running.SoundId != soundId)
    Request(c.world, PlaySoundBuffer{.SoundId = running.SoundId, .IsStop = true});
  c.world.frameEnd.put(GlobalEntity(c.world), GlobalMonsterPause{.InMonsterPause = true,
                                                                 .PauseMonsterTag = true,
                                                                 .ContTime = whole(c.params.Param1),
                                                                 .SoundId = soundId});
}

} // namespace Actions
} // namespace Combat
