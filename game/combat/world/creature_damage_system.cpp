// Applies all hits: reduces the shield or the hit points, shows damage numbers, knocks back, triggers skills and kills.
#include "engine/base/maths.h"
#include "engine/ecs/transform.h"
#include "game/combat/actors/buff_helper.h"
#include "game/combat/actors/gun_helper.h"
#include "game/combat/actors/states.h"
#include "game/combat/hero/skills/skill_helper.h"
#include "game/combat/monsters/monsters.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/cache_helper.h"
#include "game/combat/world/creature_helper.h"
#include "game/combat/world/requests.h"
#include "game/combat/world/systems.h"
#include "game/shell/data_transfer.h"
#include "game/shell/math_helper.h"

#include <algorithm>

namespace Combat {
namespace {

// Works through the hits queued for each creature and turns them into lost shield or hit points,
// feedback, skill triggers and deaths. Each hit is first resolved to a rounded amount and to the
// owner who gets the credit, then taken from the shield or from the hit points, then shown, and
// only then checked for a kill. Changes to the victim's values take effect at once, so the next
// hit in the same list sees them, while numbers, events and death tags go through frameEnd. The
// list is emptied even if the victim was immune or dodged.
struct Victim {
  Entity entity;
  CreatureProperties& creature;
  bool isHero; // heroes lose hearts instead of hit points, and take at most one hit per frame
};

// Holds a reference into the victim's hit list, so it must not be kept after that list is cleared
// or changed.
struct ResolvedHit {
  const DamageBuffer& hit;
  Entity owner;     // the attacker, or its master if it is a summon
  bool ownerIsHero; // the player gets the credit for damage and kills
  bool fromSummon;
  int summonId = 0; // row id of the summon in the table "Monster"
  int amount = 0;   // rounded damage
};

void triggerSkills(World& world, Entity creature, const SkillTriggerData& event) {
  SkillHelper::DoSkillTrigger(world, creature, event);
}

// Falls back to the x axis if either side has no transform, for example because the attacker is
// gone.
vec3 directionOf(World& world, Entity victim, Entity attacker) {
  const LocalTransform* to = world.get<LocalTransform>(victim);
  const LocalTransform* from = world.get<LocalTransform>(attacker);
  return to && from ? MathHelper::GetForward(to->position, from->position) : vec3(1, 0, 0);
}

// Returns whether the victim dodges. Rolls once for all hits of a frame.
bool dodges(World& world, Entity victim) {
  const float chance = BuffHelper::GetBuffResult(world, victim, ::BuffType::Dodge).AddFactor;
  // A chance of 0.3 dodges on a roll of 0.25 but not on 0.31. Without a dodge buff no random
  // number is drawn.
  if (chance <= 0 || world.singleton<RandomSeeds>()->unit() > chance) return false;
  world.frameEnd.append(victim, CreateDamageNumberBuffer{.IsDodge = true, .Dir = {1, 0, 0}});
  return true;
}

// Rounds half up, and clamps to the largest float that fits an int.
int roundDamage(float damage) { return damage > 0 ? toInt(std::min(damage + 0.5f, 0x7fffff80p0f)) : 0; }

// Works out once what the later steps share. The summon's id stays 0 unless the attacker is a
// summon with MonsterProperties.
ResolvedHit resolveHit(World& world, const Victim& victim, const DamageBuffer& hit) {
  const SummonParent* summon = world.get<SummonParent>(hit.Attacker);
  const MonsterProperties* monster = summon ? world.get<MonsterProperties>(hit.Attacker) : nullptr;
  const Entity owner = CreatureHelper::OwnerOf(world, hit.Attacker);
  float damage = hit.Damage;
  // A hero loses one heart, or two with PlayerDoubleHurt, however large the damage was: 37.4
  // becomes 1. A hit of 0 stays 0.
  if (victim.isHero && damage > 0)
    damage = BuffHelper::HasRow(world, victim.entity, ::BuffType::PlayerDoubleHurt) ? 2 : 1;
  const bool ownerIsHero = world.get<PlayerProperties>(owner) != nullptr;
  // The statistics get the damage before rounding and before the shield or the remaining hit
  // points limit it.
  if (ownerIsHero) world.frameEnd.append(LocalPlayer(world), DpsCalcBuffer{damage});
  return {hit, owner, ownerIsHero, summon != nullptr, monster ? monster->Id : 0, roundDamage(damage)};
}

// The shield takes the whole hit, and what exceeds it is lost: a shield of 5 hit for 12 breaks,
// and the other 7 don't reach the hit points.
void damageShield(World& world, const Victim& victim, int amount) {
  Shield& shield = victim.creature.Shield;
  shield.Value -= float(amount);
  if (shield.Value > 0) return;
  shield.Value = 0;
  // Recovery is timed from the break, so the timer has to restart here together with InBreak.
  shield.RecoveryTimer = 0;
  shield.InBreak = true;
  // Clearing the id while reading it makes sure that the same effect isn't destroyed again at the
  // next break.
  if (const uint32_t effect = std::exchange(shield.ShieldEffectUid, 0u); effect != 0)
    world.frameEnd.append(victim.entity, DestroyEffectChild{effect});
  if (shield.BreakSound >= 1) Request(world, PlaySoundBuffer{shield.BreakSound});
  triggerSkills(world, victim.entity, {.Type = ESkillTrigger::OnShieldBreak});
}

// Lets a summon die instead of its master, the victim. Returns false if the victim has no summon or no sacrifice left.
bool sacrificeSummon(World& world, const Victim& victim, const DamageBuffer& hit) {
  const List<SummonEntities>* summons = world.get<List<SummonEntities>>(victim.entity);
  // The checks come before the count is lowered, so a sacrifice isn't used up while the creature
  // has no summon.
  if (victim.creature.Sacrifice < 1 || !summons || summons->empty()) return false;
  --victim.creature.Sacrifice;
  const uint32_t chosenIndex = world.singleton<RandomSeeds>()->index(uint32_t(summons->size()));
  // The summon dies through the same tag as a creature that is killed, and takes over the
  // direction of the hit meant for its master.
  world.frameEnd.put((*summons)[chosenIndex].Value, EnterDieTag{.HitForward = hit.Display.HitForward});
  if (victim.entity == LocalPlayer(world))
    world.frameEnd.append(victim.entity, UIUpdateBuffer{EEventCommand::OnSacrifice});
  // One hit point is enough to keep takeHit from killing the victim right afterwards.
  victim.creature.CurHp = 1;
  return true;
}

// One hit reduces only one pool. With ExtraHp 3, CurHp 10, MaxHp 10 and an amount of 5, ExtraHp
// drops to 0 and CurHp stays 10. HpChange then reports 13 before and 10 after, but 100 percent
// both times, because ExtraHp counts in the maximum as well.
void damageHp(World& world, const Victim& victim, const ResolvedHit& resolved) {
  CreatureProperties& creature = victim.creature;
  const float before = creature.CurHp + creature.ExtraHp, maxBefore = creature.MaxHp + creature.ExtraHp;
  float& hitPoints = creature.ExtraHp > 0 ? creature.ExtraHp : creature.CurHp;
  hitPoints = std::max(0.0f, hitPoints - float(resolved.amount));
  const float after = creature.CurHp + creature.ExtraHp, maxAfter = creature.MaxHp + creature.ExtraHp;
  // Has to precede the trigger: if a summon dies instead, skills get no HpChange event for this
  // hit.
  if (after <= 0 && sacrificeSummon(world, victim, resolved.hit)) return;
  triggerSkills(world, victim.entity,
                {.Type = ESkillTrigger::HpChange,
                 .BeforeValue = before,
                 .AfterValue = after,
                 .BeforePercent = maxBefore > 0 ? before / maxBefore : 0,
                 .AfterPercent = maxAfter > 0 ? after / maxAfter : 0});
}

// A style set by the sender wins. Otherwise the source decides how FromParam is read, so buffs
// must be handled before the bullet ids: a BuffType with the same number as a bullet would get
// that bullet's style.
ENumberType numberStyleOf(World& world, const DamageBuffer& hit) {
  if (hit.Display.NumberType != ENumberType::None) return hit.Display.NumberType;
  if (hit.DamageFrom == EDamageFrom::Buff) {
    switch (::BuffType(hit.FromParam)) {
    case ::BuffType::Curse: return ENumberType::Curse;
    case ::BuffType::FireDot: return ENumberType::Fire;
    case ::BuffType::PoisonDot: return ENumberType::Poison;
    default: return ENumberType::None;
    }
  }
  // These sources carry no bullet id, so FromParam must not be looked up for them.
  if (hit.DamageFrom == EDamageFrom::None || hit.DamageFrom == EDamageFrom::Collision) return ENumberType::None;
  constexpr int kThunderbolt = 20, kStatic = 25, kMushroom = 224; // row ids in the table "Bullet"
  if (hit.FromParam == kThunderbolt || hit.FromParam == kStatic) return ENumberType::Lighting;
  if (hit.FromParam == kMushroom) return ENumberType::Poison;
  const BulletConfig* bullet = CacheHelper::GetBulletConfig(world, hit.FromParam);
  return bullet && bullet->DamageClass == EDamageType::Range ? ENumberType::Range : ENumberType::None;
}

// A share replaces the amount: Percent 0.25 is shown as 25 with the percent flag, and without crit
// marks or a style.
void showNumber(World& world, const Victim& victim, const ResolvedHit& resolved) {
  if (resolved.amount == 0 || world.singleton<SettingData>()->BanHurtNumber) return;
  const DamageBuffer& hit = resolved.hit;
  CreateDamageNumberBuffer number;
  number.Dir = directionOf(world, victim.entity, hit.Attacker);
  if (hit.Percent > 0) {
    number.Value = toInt(hit.Percent * 100);
    number.IsPercent = true;
  } else {
    number.Value = resolved.amount;
    number.IsCrit = hit.IsCrit;
    number.IsSuperCrit = hit.IsSuperCrit;
    number.Type = numberStyleOf(world, hit);
  }
  world.frameEnd.append(victim.entity, number);
}

void showHitEffect(World& world, Entity victim, int effect) {
  const LocalTransform* transform = world.get<LocalTransform>(victim);
  if (effect > 0 && transform)
    Request(world, EffectCreateBuffer{.ResourceId = effect, .Pos = transform->position, .LimitGroup = 1});
}

// Knocks the victim back, unless the attacker is far away.
void knockBack(World& world, const Victim& victim, const ResolvedHit& resolved) {
  const DamageDisplay& display = resolved.hit.Display;
  // Heroes are pushed only by hits that ask for it with HitForcePlayer.
  if ((victim.isHero && !display.HitForcePlayer) || MathHelper::IsZero(display.HitForce)) return;
  const LocalTransform* from = world.get<LocalTransform>(resolved.owner);
  const LocalTransform* to = world.get<LocalTransform>(victim.entity);
  // The range is measured from the owner, so for a summon's hit it is the master who must be near.
  // If one of the transforms is missing, the test is skipped and the force applies.
  if (from && to && !MathHelper::CheckPosInOval(from->position, to->position, 12)) return;
  world.frameEnd.append(victim.entity,
                        CreatureEvents{.Type = ECreatureEvent::AddForce, .ParamFloat3 = display.HitForce});
}

// Runs after the damage was taken, so the view receives the new hit points. It also runs for hits
// that the shield absorbed.
void showHit(World& world, const Victim& victim, const ResolvedHit& resolved) {
  const DamageBuffer& hit = resolved.hit;
  const CreatureProperties& creature = victim.creature;
  showNumber(world, victim, resolved);
  world.frameEnd.append(victim.entity,
                        HybridEvent{EHybridEvent::UpdateHp, creature.CurHp, creature.MaxHp, creature.ExtraHp});
  // With Max 3, a fourth effect in quick succession is left out until
  // CreatureHitEffectControlSystem lowers Count. Enabling the component is what starts that
  // countdown. Each creature that can be hit needs this component, as the pointer isn't checked.
  if (CreatureHitEffect* effects = world.get<CreatureHitEffect>(victim.entity); effects->Count < effects->Max) {
    ++effects->Count;
    world.setEnabled<CreatureHitEffect>(victim.entity, true);
    showHitEffect(world, victim.entity, hit.Display.HitEffectId);
  }
  if (hit.Display.HitSoundId >= 1) Request(world, PlaySoundBuffer{hit.Display.HitSoundId});
  world.frameEnd.put(victim.entity, EnterHitTag{hit.Attacker});
  knockBack(world, victim, resolved);
}

// Attack events go to the owner, so a master's skills react to its summons' hits, while OnHit goes
// to the victim. Events for a crit, a buff and a summon are independent, and one hit can cause all
// three.
void triggerHitSkills(World& world, const Victim& victim, const ResolvedHit& resolved) {
  const DamageBuffer& hit = resolved.hit;
  if (hit.IsCrit)
    triggerSkills(world, resolved.owner,
                  {.Type = resolved.fromSummon ? ESkillTrigger::OnSummonCrit : ESkillTrigger::OnCrit,
                   .EntityValue = victim.entity});
  if (hit.DamageFrom == EDamageFrom::Buff)
    triggerSkills(world, resolved.owner,
                  {.Type = ESkillTrigger::OnDotHitEnemy, .EntityValue = victim.entity, .IntValue1 = hit.FromParam});
  triggerSkills(world, victim.entity, {.Type = ESkillTrigger::OnHit});
  if (resolved.fromSummon)
    triggerSkills(
        world, resolved.owner,
        {.Type = ESkillTrigger::SummonHitEnemy, .EntityValue = victim.entity, .IntValue1 = resolved.summonId});
}

// Reports a kill for the lobby's statistics.
void reportKill(World& world, const Victim& victim, const ResolvedHit& resolved) {
  // The gun is looked up on the direct attacker, not on the owner, so it need not be the hero's
  // own gun when a summon kills.
  const GunProperties* gun = GunHelper::GetGun(world, resolved.hit.Attacker);
  const MonsterProperties* monster = world.get<MonsterProperties>(victim.entity);
  // A killed summon is reported with 0 as type and id, so that it doesn't count as a monster.
  const bool isSummon = victim.creature.IsSummon;
  CreatureEvents killEvent{.Type = ECreatureEvent::KillEnemy};
  killEvent.Param1 = gun ? float(gun->Id) : 0;
  killEvent.Param2 = float(resolved.summonId);
  killEvent.Param3 = isSummon ? 0 : float(victim.creature.Type);
  killEvent.Param4 = isSummon || !monster ? 0 : float(monster->Id);
  // Relies on the caller having checked ownerIsHero, which means that the owner has
  // PlayerProperties.
  killEvent.Param5 = world.get<PlayerProperties>(resolved.owner)->Id;
  world.frameEnd.append(LocalPlayer(world), killEvent);
}

// The victim dies in any case, but triggers and the report need an owner that still exists. A kill
// by a buff raises both KillEnemy and KillEnemyViaBuff.
void kill(World& world, const Victim& victim, const ResolvedHit& resolved) {
  const DamageBuffer& hit = resolved.hit;
  world.frameEnd.put(victim.entity, EnterDieTag{.HitForward = hit.Display.HitForward});
  if (!world.get<LocalTransform>(resolved.owner)) return; // the attacker no longer exists
  triggerSkills(world, resolved.owner,
                {.Type = ESkillTrigger::KillEnemy,
                 .BulletId = hit.FromParam,
                 .EntityValue = victim.entity,
                 .IntValue1 = int(hit.DamageFrom),
                 .IntValue2 = hit.FromSkillId});
  if (hit.DamageFrom == EDamageFrom::Buff)
    triggerSkills(world, resolved.owner,
                  {.Type = ESkillTrigger::KillEnemyViaBuff, .EntityValue = victim.entity, .IntValue1 = hit.FromParam});
  if (resolved.ownerIsHero) reportKill(world, victim, resolved);
}

// Applies one hit. Returns true if the victim's other hits of this frame have no effect.
bool takeHit(World& world, const Victim& victim, const DamageBuffer& hit) {
  const ResolvedHit resolved = resolveHit(world, victim, hit);
  // Must be read before the damage, which may bring the shield to 0. A hit that met a shield can't
  // kill, even if it breaks it.
  const bool hadShield = victim.creature.Shield.Value > 0;
  if (hadShield) damageShield(world, victim, resolved.amount);
  else damageHp(world, victim, resolved);
  showHit(world, victim, resolved);
  triggerHitSkills(world, victim, resolved);

  if (!hadShield && victim.creature.CurHp + victim.creature.ExtraHp <= 0) {
    // This extra effect for a fatal hit bypasses the limit in showHit, and it also appears when
    // ImmuneDie then keeps the victim alive.
    if (!world.singleton<SettingData>()->LowEffect) showHitEffect(world, victim.entity, hit.Display.HitEffectId);
    if (!BuffHelper::HasRow(world, victim.entity, ::BuffType::ImmuneDie)) {
      kill(world, victim, resolved);
      return true;
    }
  }
  // Protects a hero from the hits of the next 0.2 s, since cannotBeHurt looks for this tag.
  if (victim.isHero) world.frameEnd.put(victim.entity, DisableHurtTag{.ContTime = 0.2f});
  return victim.isHero;
}

// EnterDieTag is tested as well as InDead because a killed creature has the tag before it is
// marked dead. Without that test it could be killed twice.
bool cannotBeHurt(World& world, Entity victim, const CreatureProperties& creature) {
  return creature.InDead || world.isEnabled<EnterDieTag>(victim) || world.isEnabled<DisableHurtTag>(victim) ||
         BuffHelper::HasRow(world, victim, ::BuffType::Invincible);
}

} // namespace

void CreatureDamageSystem::run(World& world) {
  world.each<List<DamageBuffer>, CreatureProperties>(
      [&](Entity entity, List<DamageBuffer>& hits, CreatureProperties& creature) {
        // Immunity is tested first, so an immune creature neither rolls for a dodge nor shows one.
        if (!cannotBeHurt(world, entity, creature) && !dodges(world, entity)) {
          const Victim victim{entity, creature, creature.Type == ECreatureType::Character};
          // Starts with the hit queued last. If three hits wait for a hero, hits[2] is applied and
          // the other two are dropped. Other creatures take them all until one kills.
          for (std::size_t i = hits.size(); i-- > 0;)
            if (takeHit(world, victim, hits[i])) break;
        }
        // Hits that were dodged, blocked or left over must go too, or they would strike in a later
        // frame.
        hits.clear();
        world.setEnabled<List<DamageBuffer>>(entity, false);
      });
}

} // namespace Combat
