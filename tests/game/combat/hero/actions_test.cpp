// Runs every skill action, and checks the requests, events and states that it leaves.
#include "game/combat/actors/bullets.h"
#include "game/combat/actors/guns.h"
#include "game/combat/actors/states.h"
#include "game/combat/monsters/monsters.h"
#include "game/combat/presentation/views.h"
#include "game/shell/data_transfer.h"
#include "tests/game/combat/hero/skill_fixture.h"

namespace {

using A = ESkillAction;

// One skill action and the check of its result. The hero stands at the origin and looks to the right. The enemy is the
// skill's target: a small monster at (3, 4), 5 units away, with 20 of 100 hit points.
struct Case {
  // The values after the action's name are its parameters in order, starting with Param1. What
  // they mean differs from action to action.
  SkillActionConfig action;
  // A plain function pointer, so the lambdas in the table cannot capture anything and reach the
  // battle through their argument. They return a bool, and the test that runs them adds the
  // action's name to the failure message.
  bool (*check)(SkillFixture&);
  bool byEnemy = false; // the enemy uses the skill, and the hero is its target
};

// Returns the list's element, or null unless there is exactly one.
template<class T> const T* only(const List<T>& list) { return list.size() == 1 ? &list[0] : nullptr; }

// Directions such as (3, 4) / 5 = (0.6, 0.8) are rounded, so vectors are compared with a small
// tolerance and not for equality.
bool isNear(vec3 a, vec3 b) { return glm::length(a - b) < 1e-4f; }

// Looks for an event that is still queued on the creature. The parameters are those of the event
// and not of the action: AddMaxHp with 2 and 0.5 arrives as 0.5 and 2. They are compared exactly,
// an omitted one has to be 0, and the event's other fields are ignored.
bool hasReceived(SkillFixture& s, Entity creature, ECreatureEvent type, float param1 = 0, float param2 = 0) {
  for (const CreatureEvents& event : s.list<CreatureEvents>(creature))
    if (event.Type == type && event.Param1 == param1 && event.Param2 == param2) return true;
  return false;
}

// Searches the hero's list, also for actions that a monster would use, and compares nothing but
// the event and its first parameter.
bool hasHybridEvent(SkillFixture& s, EHybridEvent event, float param1 = 0) {
  for (const HybridEvent& queued : s.list<HybridEvent>(s.hero))
    if (queued.Event == event && queued.Param1 == param1) return true;
  return false;
}

// The notice holds doubles, so expected values should be exact in binary, such as 2.5. The cases
// show that some commands keep fractions and others drop them: the debris case passes on 2.5,
// while the fire kill case turns 2.9 into 2.
bool hasNotifiedUi(SkillFixture& s, EEventCommand command, double param1 = 0, double param2 = 0) {
  for (const UIUpdateBuffer& notice : s.list<UIUpdateBuffer>(s.hero))
    if (notice.Type == command && notice.Param1 == param1 && notice.Param2 == param2) return true;
  return false;
}

// Returns whether `count` shots are queued on the hero, the last one turned by `angle` and delayed by `delay` seconds.
bool hasQueuedShots(SkillFixture& s, std::size_t count, int bulletId, float angle, float delay) {
  // The size is compared first, so back() is not called on an empty list for counts of 1 or more.
  // The angle is measured from the first shot, which makes the check independent of where the
  // shooter aims. With a single shot, the last one is also the first, so the angle has to be 0.
  const auto& shots = s.list<CreatureShootBullet>(s.hero);
  return shots.size() == count && shots.back().BulletId == bulletId &&
         s.world.isEnabled<List<CreatureShootBullet>>(s.hero) &&
         isNear(shots.back().Direction, MathHelper::RotateAngle(shots[0].Direction, angle)) &&
         std::abs(shots.back().ShootTimer - delay) < 1e-5f;
}

// Each of these returns the only queued request of its type, or null unless there is exactly one.
const BulletCreateBuffer* bullet(SkillFixture& s) { return only(s.requests<BulletCreateBuffer>()); }
const EffectCreateBuffer* effect(SkillFixture& s) { return only(s.requests<EffectCreateBuffer>()); }
const CreateBuffData* buff(SkillFixture& s) { return only(s.requests<CreateBuffData>()); }
const SummonMonsterCreateBuffer* summon(SkillFixture& s) { return only(s.requests<SummonMonsterCreateBuffer>()); }

// Every row runs in a battle of its own, so the order of the rows has no influence on the results.
// The first row asks for 3 shots of bullet 5, each 0.2 seconds and 15 degrees after the one
// before. The last shot is two steps from the first, hence 30 degrees and 0.4 seconds. The second
// row shows the defaults: with bullet 0 and a count of 0, one shot of kBullet is queued.
const Case kCases[] = {
    // ---- shooting
    {{A::ShootBullet, 5, 3, 0.2f, 15}, [](SkillFixture& s) { return hasQueuedShots(s, 3, 5, 30, 0.4f); }},
    {{A::ShootBullet, 0, 0}, [](SkillFixture& s) { return hasQueuedShots(s, 1, SkillFixture::kBullet, 0, 0); }},
    {{A::ShootBulletMuzzle, 5, 9, 4},
     [](SkillFixture& s) {
       // The four shots are spread over the full circle, 360 / 4 = 90 degrees apart, so the last
       // one is turned by 3 * 90 = 270. They are all due at once, without a delay.
       return hasQueuedShots(s, 4, 5, 270, 0) && s.list<CreatureShootBullet>(s.hero)[0].MuzzleId == 9;
     }},
    {{A::ShootBulletCurrGun, 2, 0.1f, 20, 0, 2, 3, 4, 5},
     [](SkillFixture& s) {
       // Here the first parameter is the number of shots, since the bullet is that of the gun. The
       // interval of 0.1 seconds and the step of 20 degrees follow, and the last four parameters
       // become the factors for scale, damage, range and speed.
       const auto& shot = s.list<CreatureShootBullet>(s.hero).back();
       return hasQueuedShots(s, 2, SkillFixture::kBullet, 20, 0.1f) && !shot.DisablePene &&
              shot.FromSkillId == SkillFixture::kSkill && shot.ScaleFactor == 2 && shot.DamageFactor == 3 &&
              shot.RangeFactor == 4 && shot.SpeedFactor == 5;
     }},
    {{A::ShootBulletCurrGun, 0}, [](SkillFixture& s) { return s.list<CreatureShootBullet>(s.hero).empty(); }},
    {{A::ShootBulletCurrGunNoPene, 1},
     [](SkillFixture& s) {
       // The same shot as with ShootBulletCurrGun, except for DisablePene, which the case for that
       // action expects to be unset.
       return hasQueuedShots(s, 1, SkillFixture::kBullet, 0, 0) && s.list<CreatureShootBullet>(s.hero)[0].DisablePene;
     }},
    {{A::ShootBulletCurrGunPlayFx, 1},
     [](SkillFixture& s) {
       // The action gives nothing but the number of shots. The muzzle effect and the sound are
       // filled in without being named in the row.
       const auto& shot = s.list<CreatureShootBullet>(s.hero)[0];
       return shot.MuzzleId == SkillFixture::kMuzzle && shot.SoundId == SkillFixture::kShotSound;
     }},
    {{A::ShootAllBullet, 2, 1, 30, 4},
     [](SkillFixture& s) {
       // A component can be present and still be disabled, so its enabled state is checked apart
       // from its values. The parameters are the fire rate, the switch for random directions, the
       // effect and the bullets to add to the clip.
       const auto& all = *s.world.get<SkillAutoShootAllBullet>(s.hero);
       return s.world.isEnabled<SkillAutoShootAllBullet>(s.hero) && all.FireRate == 2 && all.RandomForward &&
              all.EffectId == 30 && all.AddClip == 4;
     }},
    {{A::ShootLaser, 30, 5, 31, 6, 2, 3, 90, 0.5f},
     [](SkillFixture& s) {
       // The bullet is the second parameter here, the muzzle effect the third and the number of
       // split beams the sixth. The direction points from the hero at the origin to the enemy: (3,
       // 4) / 5 = (0.6, 0.8).
       const auto& laser = *s.world.get<CreatureShootLaser>(s.hero);
       return s.world.isEnabled<CreatureShootLaser>(s.hero) && laser.BulletId == 5 && laser.MuzzleId == 31 &&
              laser.SplitCount == 3 && isNear(laser.Forward, {0.6f, 0.8f, 0});
     }},

    // ---- damage
    {{A::Explosion, 5, 2},
     [](SkillFixture& s) {
       // An explosion is a bullet that bursts at the target's position without flying there. The
       // second parameter is its radius, and the next row shows that -1 stands for the view range.
       const auto* b = bullet(s);
       return b && b->ImmediatelyBomb && b->ForceBombRange == 2 && isNear(b->ShootPos, s.enemyPos);
     }},
    {{A::Explosion, 5, -1},
     [](SkillFixture& s) { return bullet(s) && bullet(s)->ForceBombRange == SkillFixture::kViewRange; }},
    {{A::Damage, 5},
     [](SkillFixture& s) {
       // Direct damage also travels as a bullet request, bound to its victim by ForceHitCreature.
       // That it does not burst distinguishes it from an explosion.
       return bullet(s) && bullet(s)->ForceHitCreature == s.enemy && !bullet(s)->ImmediatelyBomb;
     }},
    {{A::DamageAoe, 5, 2}, [](SkillFixture& s) { return bullet(s) && bullet(s)->ForceHitCreature == s.enemy; }},
    {{A::ViewRangeDamage, 5}, [](SkillFixture& s) { return bullet(s) && bullet(s)->ForceHitCreature == s.enemy; }},
    {{A::CalcSpore, 5},
     [](SkillFixture& s) { // the damage is the value of the spores on the enemy, 30
       return bullet(s) && bullet(s)->AtkValue.Atk == 30 && bullet(s)->DamageType == EDamageType::Element;
     }},

    // ---- doodads, effects and warnings
    {{A::Doodad, 12, 4},
     [](SkillFixture& s) {
       // The doodad is attached to the skill's target and not to the hero who uses the skill.
       const auto* doodad = only(s.requests<DoodadCreateBuffer>());
       return doodad && doodad->DoodadId == 12 && doodad->ContTime == 4 && doodad->Parent == s.enemy;
     }},
    {{A::ShootDoodad, 12, 4, 6, 1},
     [](SkillFixture& s) {
       // Unlike the doodad above, this one starts at the hero's position, the origin, and moves
       // towards the enemy.
       const auto* doodad = only(s.requests<DoodadCreateBuffer>());
       return doodad && doodad->MoveInfo.Enable && isNear(doodad->MoveInfo.Forward, {0.6f, 0.8f, 0}) &&
              isNear(doodad->Position, {});
     }},
    {{A::UnbindDoodad, 12}, [](SkillFixture& s) { return hasReceived(s, s.hero, ECreatureEvent::UnbindDoodad, 12); }},
    {{A::PlayEffect, 30, 2, 1},
     [](SkillFixture& s) {
       // The effect is placed at the enemy's position without being attached to it. The muzzle
       // effect in the next row is attached to the hero instead.
       return effect(s) && effect(s)->ResourceId == 30 && !effect(s)->Parent && isNear(effect(s)->Pos, s.enemyPos);
     }},
    {{A::PlayMuzzleEffect, 30, 2}, [](SkillFixture& s) { return effect(s) && effect(s)->Parent == s.hero; }},
    {{A::WarningLine, 1, 0.5f, 0, 0, 3},
     [](SkillFixture& s) { // two more warning lines run parallel to the first one, 2 units away
       // The first line runs along (0.6, 0.8). The direction at right angles to it is (0.8, -0.6),
       // and 2 units of it give the starting points (1.6, -1.2) and (-1.6, 1.2).
       const auto& lines = s.requests<EffectCreateBuffer>();
       return lines.size() == 3 && isNear(lines[0].StretchData.TargetPos, s.enemyPos) &&
              lines[0].StretchData.Time == 0.9f && !lines[1].StretchData.TargetEntity &&
              isNear(lines[1].Pos, {1.6f, -1.2f, 0}) && isNear(lines[2].Pos, {-1.6f, 1.2f, 0});
     }},
    {{A::WarningLaser, 1, 8, 1, 4},
     [](SkillFixture& s) {
       // The last parameter is the number of beams, and each beam is an effect request of its own.
       // The action also tells the hero that it is in the laser state.
       return s.requests<EffectCreateBuffer>().size() == 4 && s.requests<EffectCreateBuffer>()[0].Length == 8 &&
              hasReceived(s, s.hero, ECreatureEvent::SetInLaser, 1);
     }},
    {{A::WarningCircle, 1, 3},
     [](SkillFixture& s) { return effect(s) && effect(s)->Scale == 3 && effect(s)->Link == s.hero; }},

    // ---- buffs
    {{A::AddBuff, 40, 3},
     [](SkillFixture& s) {
       // Master is the creature that receives the buff. It is the target here, and the hero in the
       // next row, where the third parameter is 1. The row for AddRandomBuff offers the ids 0 and
       // 41 and expects 41, so its result does not depend on chance.
       return buff(s) && buff(s)->Master == s.enemy && buff(s)->BuffId == 40 && buff(s)->ContTime == 3;
     }},
    {{A::AddBuff, 40, 3, 1}, [](SkillFixture& s) { return buff(s) && buff(s)->Master == s.hero; }},
    {{A::AddRandomBuff, 0, 41}, [](SkillFixture& s) { return buff(s) && buff(s)->BuffId == 41; }},
    {{A::AddBuffRange, 40, 3, 1}, [](SkillFixture& s) { return buff(s) && buff(s)->Master == s.enemy; }},
    {{A::RemoveBuff, SkillFixture::kSporeBuff},
     [](SkillFixture& s) {
       // The action does not take the buff away itself. It queues a Remove update on the buff's
       // entity, which still exists at this moment.
       const auto& updates = s.list<BuffUpdateBuffer>(s.sporeBuff);
       return updates.size() == 1 && updates[0].Value == EBuffUpdate::Remove;
     }},
    {{A::CalcDot, 40, 0, 1},
     [](SkillFixture& s) {
       // The request is queued on the enemy and is not yet carried out. The two rows that follow
       // use the same list and are told apart by the Type.
       const auto* dot = only(s.list<CreatureDotAction>(s.enemy));
       return dot && dot->Type == EDotAction::CalcDot && dot->AddFac == 1 && dot->IsMelt && !dot->IsCurse;
     }},
    {{A::AddDotTimer, 40, 0.5f},
     [](SkillFixture& s) { return only(s.list<CreatureDotAction>(s.enemy))->Type == EDotAction::AddDotTimer; }},
    {{A::SetDotDamageFac, 40, 2},
     [](SkillFixture& s) { return only(s.list<CreatureDotAction>(s.enemy))->Type == EDotAction::SetDotDamageFac; }},

    // ---- hit points and shields
    {{A::Cure, 0.25f, 2.9f}, [](SkillFixture& s) { return hasReceived(s, s.enemy, ECreatureEvent::Cure, 0.25f, 2); }},
    {{A::AddMaxHp, 2, 0.5f},
     [](SkillFixture& s) { return hasReceived(s, s.enemy, ECreatureEvent::AddMaxHp, 0.5f, 2); }},
    {{A::AddExtraHp, 2}, [](SkillFixture& s) { return hasReceived(s, s.enemy, ECreatureEvent::AddExtraHp, 2); }},
    {{A::AddShield, 3, 0.5f, 30, 31},
     [](SkillFixture& s) { return hasReceived(s, s.enemy, ECreatureEvent::AddShield, 3, 0.5f); }},
    {{A::AddShieldCoolDown, -2},
     [](SkillFixture& s) { return hasReceived(s, s.hero, ECreatureEvent::AddShieldCoolDown, -2); }},
    {{A::AddShieldRecoveryTimer, 2},
     [](SkillFixture& s) {
       // The shield's timer is changed through an event, and the user interface is told
       // separately. The notice is expected with both parameters at 0, so it does not carry the 2
       // seconds.
       return hasReceived(s, s.hero, ECreatureEvent::AddShieldRecoveryTimer, 2) &&
              hasNotifiedUi(s, EEventCommand::ShieldTimerAdd);
     }},
    {{A::HeartToBlack},
     [](SkillFixture& s) {
       // Two events form the exchange: 5 hit points are added as extra ones, and the maximum is
       // lowered by the same 5. The second event uses Param2, the flat amount, and leaves the
       // share in Param1 at 0.
       return hasReceived(s, s.hero, ECreatureEvent::AddExtraHp, 5) &&
              hasReceived(s, s.hero, ECreatureEvent::AddMaxHp, 0, -5);
     }},
    {{A::Execution, 0.2f, 30},
     [](SkillFixture& s) {
       // The enemy has 20 of 100 hit points, a share of exactly 0.2, so the limit itself still
       // counts as low enough. In the next row, the limit of 0.1 is below the share and the enemy
       // lives.
       return s.world.isEnabled<EnterDieTag>(s.enemy) && effect(s) && isNear(effect(s)->Pos, s.enemyPos);
     }},
    {{A::Execution, 0.1f}, [](SkillFixture& s) { return !s.world.isEnabled<EnterDieTag>(s.enemy); }},
    {{A::ImmediatelyDie}, [](SkillFixture& s) { return s.world.isEnabled<EnterDieTag>(s.enemy); }},
    {{A::ImmediatelyDie}, [](SkillFixture& s) { return !s.world.isEnabled<EnterDieTag>(s.hero); }, true},

    // ---- movement, aim and appearance
    {{A::Dash, 8, 30, 4, 9, 3},
     [](SkillFixture& s) {
       // The dash ends at (1.8, 2.4), which is 3 * (0.6, 0.8): 3 units along the way to an enemy 5
       // units away. The skill to cast on arrival is the fourth parameter, and the enemy is
       // remembered as the previous target for it.
       const auto& dash = *s.world.get<SkillDashAction>(s.hero);
       return s.world.isEnabled<SkillDashAction>(s.hero) && isNear(dash.Pos, {1.8f, 2.4f, 0}) &&
              dash.AfterSkillId == 9 && dash.PrevTarget == s.enemy;
     }},
    {{A::Transport},
     [](SkillFixture& s) { return isNear(only(s.list<CreatureEvents>(s.hero))->ParamFloat3, s.enemyPos); }},
    {{A::StopMove, 2, 1, 1, 1},
     [](SkillFixture& s) {
       // One action leads to four results: the tag that stops movement for 2 seconds, the tag
       // against being pushed, and one event each for aiming and turning. The last three are
       // switched on by the parameters with a value of 1.
       return s.world.isEnabled<DisableMoveTag>(s.hero) && s.world.get<DisableMoveTag>(s.hero)->DestroyDelay == 2 &&
              s.world.isEnabled<DisableHitForceTag>(s.hero) &&
              hasReceived(s, s.hero, ECreatureEvent::DisableAutoTarget, 1) &&
              hasReceived(s, s.hero, ECreatureEvent::BanTurn, 1);
     }},
    {{A::DisableAutoTarget, 1},
     [](SkillFixture& s) { return hasReceived(s, s.hero, ECreatureEvent::DisableAutoTarget, 1); }},
    {{A::AddScale, 0.5f}, [](SkillFixture& s) { return hasReceived(s, s.hero, ECreatureEvent::AddScale, 0.5f); }},
    {{A::PauseFps, 1}, [](SkillFixture& s) { return hasReceived(s, s.hero, ECreatureEvent::PauseFps, 1); }},
    {{A::AddViewRange, 0.5f},
     [](SkillFixture& s) { return hasReceived(s, s.hero, ECreatureEvent::AddViewRange, 0.5f); }},
    {{A::AddViewRange, 0.5f}, [](SkillFixture& s) { return s.list<CreatureEvents>(s.enemy).empty(); }, true},
    {{A::ViewRangeColor, 1, 0.5f},
     [](SkillFixture& s) { return hasReceived(s, s.hero, ECreatureEvent::ViewRangeColor, 1, 0.5f); }},
    {{A::Blind, 1}, [](SkillFixture& s) { return hasReceived(s, s.hero, ECreatureEvent::Blind, 1); }},

    // ---- guns and nearby enemies
    {{A::AddClip, 3.9f},
     [](SkillFixture& s) {
       // The event goes to the gun's entity and not to the hero. Bullets are whole, so 3.9 is cut
       // to 3 and not rounded to 4.
       return only(s.list<GunEvents>(s.gun))->Type == EGunEvent::AddClip && s.list<GunEvents>(s.gun)[0].Param1 == 3;
     }},
    {{A::BanShoot, 1},
     [](SkillFixture& s) { return s.creature(s.hero).DisableShoot && s.world.isEnabled<GunStopShootTag>(s.gun); }},
    {{A::Taunt, 1, 3},
     [](SkillFixture& s) {
       // The point that the enemy is forced to aim at is its own position, where the skill's
       // target is, and not that of the hero.
       return s.world.isEnabled<ForceTargetTag>(s.enemy) &&
              isNear(s.world.get<ForceTargetTag>(s.enemy)->Target, s.enemyPos);
     }},
    {{A::AbsorbEnemy, 3, 5, 2, 0.5f},
     [](SkillFixture& s) {
       // The pull belongs to the creature that uses the skill, so the component is expected on the
       // hero. The parameters come in the order radius, speed, duration, interval, which differs
       // from the order of the fields in AttackerAbsorbTag.
       const auto& pull = *s.world.get<AttackerAbsorbTag>(s.hero);
       return s.world.isEnabled<AttackerAbsorbTag>(s.hero) && pull.Radius == 3 && pull.Speed == 5 &&
              pull.ContTime == 2 && pull.Interval == 0.5f;
     }},
    {{A::DestroyViewRangeBullet},
     [](SkillFixture& s) { return s.world.pendingDestroy(s.nearBullet) && !s.world.pendingDestroy(s.farBullet); }},
    {{A::TheWorld, 2.7f, 50},
     [](SkillFixture& s) {
       // The pause is a singleton, so it holds for the whole battle and not for one target. Its
       // duration is cut to whole seconds, from 2.7 to 2.
       const auto& freeze = *s.world.singleton<GlobalMonsterPause>();
       return freeze.InMonsterPause && freeze.PauseMonsterTag && freeze.ContTime == 2 && freeze.SoundId == 50;
     }},

    // ---- skills, creatures and drops
    {{A::CastSkill, 9, 0.5f},
     [](SkillFixture& s) {
       // A skill that is cast by another skill keeps track of its origin: the root skill, the
       // depth of the chain, which is 1 for the first follow-up, and the target of the skill
       // before it.
       const auto* cast = only(s.requests<CreateSkillBuffer>());
       return cast && cast->IsFromSkill && cast->CastDelay == 0.5f && cast->Recursion == 1 &&
              cast->RootSkillId == SkillFixture::kSkill && cast->PrevTarget.Target == s.enemy;
     }},
    {{A::BindSkill, 9},
     [](SkillFixture& s) {
       // Binding uses the same type of request as casting. The flag IsFromSkill makes the
       // difference: it is unset for a skill that is bound.
       return only(s.requests<CreateSkillBuffer>()) && !s.requests<CreateSkillBuffer>()[0].IsFromSkill;
     }},
    {{A::UnbindSkill, 9},
     [](SkillFixture& s) {
       // Removing a skill is a request of this type as well, marked by Remove and identified by
       // the skill's id.
       return only(s.requests<CreateSkillBuffer>())->Remove && s.requests<CreateSkillBuffer>()[0].SkillId == 9;
     }},
    {{A::SummonMonster, 60},
     [](SkillFixture& s) { return summon(s) && summon(s)->MonsterId == 60 && summon(s)->DelayDestroy == 0; }},
    {{A::SummonMonster, 60, 1},
     [](SkillFixture& s) { return summon(s) && summon(s)->DelayDestroy == SkillFixture::kReload; }},
    {{A::SummonSelf, 0.5f, 8},
     [](SkillFixture& s) {
       // The enemy uses this skill, so the summoned monster has the enemy's own id and the enemy
       // as its parent. It disappears after 8 seconds, the second parameter.
       return summon(s) && summon(s)->MonsterId == SkillFixture::kMonster && summon(s)->Parent == s.enemy &&
              summon(s)->DelayDestroy == 8 && summon(s)->BSetType;
     },
     true},
    {{A::CreateMonster, 60, 2},
     [](SkillFixture& s) {
       // Both monsters are covered by one request with a Count of 2. The row gives no factor for
       // the hit points, and the request then has 1, not 0.
       const auto* monsters = only(s.requests<CreateMonsterBuffer>());
       return monsters && monsters->Count == 2 && monsters->HpFac == 1 && isNear(monsters->BornPos, s.enemyPos);
     }},
    {{A::SpawnFormation, 60, 2, 1, 1.5f, 4, 5, 6},
     [](SkillFixture& s) {
       // The whole formation is one request. Its monsters are not created yet, so the check looks
       // at the description of the formation.
       const auto* formation = only(s.requests<SpawnFormationBuffer>());
       return formation && formation->Shape == ESpawnShape::Rectangle && formation->Hp == 2 && formation->BanDrop;
     }},
    {{A::DropItem, 70, 0}, [](SkillFixture& s) { return only(s.requests<DropItemCreateBuffer>())->Count == 1; }},

    // ---- presentation
    {{A::PlayMasterRim, 0.5f}, [](SkillFixture& s) { return hasHybridEvent(s, EHybridEvent::PlayMasterRim, 0.5f); }},
    {{A::PlayShootAni, 2}, [](SkillFixture& s) { return hasHybridEvent(s, EHybridEvent::PlayShoot, 2); }},
    {{A::PlayShootAni2, 1}, [](SkillFixture& s) { return hasHybridEvent(s, EHybridEvent::PlayShoot2, 1); }},
    {{A::PlayAtkAni}, [](SkillFixture& s) { return hasHybridEvent(s, EHybridEvent::MonsterEnterAtk); }},
    {{A::ExitAtkAni}, [](SkillFixture& s) { return hasHybridEvent(s, EHybridEvent::MonsterExitAtk); }},
    {{A::SetMasterActive, 1}, [](SkillFixture& s) { return hasHybridEvent(s, EHybridEvent::Active, 1); }},
    {{A::PlaySound, 50}, [](SkillFixture& s) { return only(s.requests<PlaySoundBuffer>())->SoundId == 50; }},
    {{A::CameraShake, 4},
     [](SkillFixture& s) {
       // The shake is a tag on the global entity, since there is one camera for the battle and it
       // belongs to no creature. The value 4 selects the type Big.
       return s.world.isEnabled<PlayCameraShakeTag>(s.global()) &&
              s.world.get<PlayCameraShakeTag>(s.global())->Type == ECameraShake::Big;
     }},
    {{A::UI_ActiveSkillDebris, 2.5f, 3},
     [](SkillFixture& s) { return hasNotifiedUi(s, EEventCommand::UI_GetSkillDebris, 2.5, 3); }},
    {{A::UI_ActiveFireKill, 2.9f, 5},
     [](SkillFixture& s) { return hasNotifiedUi(s, EEventCommand::UpdateFireKill, 2, 5); }},
    {{A::UI_ActiveBloodSkill, 2, 5},
     [](SkillFixture& s) { return hasNotifiedUi(s, EEventCommand::UpdateBloodKill, 2, 5); }},
    {{A::UI_AddSkillLayerIcon},
     [](SkillFixture& s) { return hasNotifiedUi(s, EEventCommand::AddSkillLayerIcon, SkillFixture::kSkill); }},
};

TEST(Actions, EachActionHasItsEffect) {
  // Several actions have more than one row, for example Explosion and AddBuff. A set counts them
  // once, so its size can be compared with the number of actions. That comparison holds while the
  // actions are numbered from 1 without gaps.
  std::set<A> testedActions;
  for (const Case& c : kCases) {
    // A new battle for each row, so that requests, tags and events of one action cannot satisfy
    // the check of another.
    SkillFixture fixture;
    // The target is searched within 10 units, and hero and enemy are 5 units apart, so both find
    // each other.
    fixture.giveSkill(c.byEnemy ? fixture.enemy : fixture.hero,
                      {.Target = {ESkillTarget::NearEnemy, 10}, .End1 = c.action});
    // Stops when the action has run. Many checks read requests and events that are still queued,
    // and further frames would handle and remove them.
    fixture.runFrames(SkillFixture::kToAction);
    EXPECT_TRUE(c.check(fixture)) << enumName(c.action.Action) << " " << c.action.Param1;
    testedActions.insert(c.action.Action);
  }
  // CameraShake is the last action, so this checks that every action has a case.
  EXPECT_EQ(testedActions.size(), static_cast<std::size_t>(A::CameraShake));
}

// A creature that targets itself has no direction to its target, because both positions are the
// same. The shot then has to take its direction from FaceForward.
TEST(Actions, SelfTargetedShotsFollowFacingDirection) {
  // Covers one action for plain shots, one that fires a ring, here of eight bullets 45 degrees
  // apart, and the laser, whose bullet is the second parameter.
  const SkillActionConfig shots[] = {{A::ShootBullet, SkillFixture::kBullet},
                                     {A::ShootBulletMuzzle, SkillFixture::kBullet, 0, 8},
                                     {A::ShootLaser, 0, SkillFixture::kBullet, 0, 8, 2}};
  for (const SkillActionConfig& shot : shots) {
    SkillFixture fixture;
    // Points down, while the hero at the origin lies to the lower left of the enemy. Aiming at the
    // hero would therefore give another direction.
    const vec3 facing{0, -1, 0};
    fixture.creature(fixture.enemy).FaceForward = facing;
    fixture.giveSkill(fixture.enemy, {.Target = {ESkillTarget::Self}, .End1 = shot});
    fixture.runSeconds(0.3f);
    // Becomes the greatest distance that a bullet has covered in the facing direction. Bullets
    // that fly sideways or backwards add nothing, and without a bullet the value stays 0 and the
    // check fails.
    float ahead = 0;
    fixture.world.each<BulletProperties, LocalTransform>([&](const BulletProperties&, const LocalTransform& transform) {
      ahead = std::max(ahead, glm::dot(transform.position - fixture.enemyPos, facing));
    });
    EXPECT_GT(ahead, 1) << enumName(shot.Action);
  }
}

// StopMove stops movement and, optionally, turning and aiming. If a second StopMove that stops only movement overlaps
// the first one, turning and aiming must still be restored.
TEST(Actions, OverlappingStopMovesRestoreTurningAndAiming) {
  SkillFixture fixture;
  // Gives the enemy a skill that stops its movement for some seconds. The last argument is passed
  // on twice, as the switch for aiming and as the one for turning, so both are stopped together or
  // not at all.
  const auto stopMove = [&](int skill, float seconds, float stopsAimAndTurn) {
    fixture.giveSkill(fixture.enemy, {.Id = skill,
                                      .Target = {ESkillTarget::Self},
                                      .End1 = {ESkillAction::StopMove, seconds, 0, stopsAimAndTurn, stopsAimAndTurn}});
    fixture.runFrames(10);
  };
  stopMove(1, 0.5f, 1);
  EXPECT_TRUE(fixture.creature(fixture.enemy).BanTurn);
  EXPECT_TRUE(fixture.creature(fixture.enemy).DisableAutoTarget2);
  // Starts 10 frames after the first one and lasts just as long, so it is the last to end. The
  // following second is longer than what remains of either.
  stopMove(2, 0.5f, 0);
  fixture.runSeconds(1);
  EXPECT_FALSE(fixture.creature(fixture.enemy).BanTurn);
  EXPECT_FALSE(fixture.creature(fixture.enemy).DisableAutoTarget2);
}

} // namespace
