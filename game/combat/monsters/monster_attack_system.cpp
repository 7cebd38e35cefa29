// Runs the attacks of monsters. A monster with a gun aims and fires; the others strike in cycles of a fixed length.
#include "engine/ecs/transform.h"
#include "game/combat/actors/guns.h"
#include "game/combat/actors/states.h"
#include "game/combat/monsters/monsters.h"
#include "game/combat/monsters/systems.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/creature_helper.h"
#include "game/combat/world/requests.h"

namespace Combat {
namespace {

// Each frame, run bundles references to one monster's components in an Attacker, so the helpers
// change that monster in place. Shoot mode goes through shoot and stopShooting, which keep
// creature.InShoot in step with the tags of gun and monster. Melee mode goes through updateMelee,
// which keeps its cycle in CdTimer, AtkFlag and InAttacking and calls strike once its delay has
// passed. Component fields change at once, while tags and events are recorded in world.frameEnd.
struct Attacker {
  World& world;
  Entity entity;
  CreatureProperties& creature;
  MonsterAttackTag& attack;
  const LocalTransform& transform;
  const MonsterTarget& target;
};

void notifyView(const Attacker& monster, EHybridEvent event) {
  monster.world.frameEnd.append(monster.entity, HybridEvent{event});
}

// ---- Guns

void aimGun(const Attacker& monster, bool isShooting, vec3 direction, float stopTime) {
  GunEvents event{EGunEvent::Sync};
  // Zero while shooting; stopShooting passes the current game time instead.
  event.Param1 = stopTime;
  event.InShoot = isShooting;
  event.Dir = direction;
  monster.world.frameEnd.append(monster.creature.EquipGun, event);
}

// Acts only if InShoot is set, so run can call it every frame for a monster without a target and
// the gun still gets a single stop.
void stopShooting(const Attacker& monster) {
  if (!monster.creature.InShoot) return;
  monster.creature.InShoot = false;
  monster.world.frameEnd.setEnabled<GunStopShootTag>(monster.creature.EquipGun, true);
  monster.world.frameEnd.setEnabled<MonsterAttacking>(monster.entity, false);
  aimGun(monster, false, vec3(0), monster.world.singleton<GlobalTime>()->Time);
}

void shoot(const Attacker& monster) {
  World& world = monster.world;
  CreatureProperties& creature = monster.creature;
  const GunProperties* gun = world.get<GunProperties>(creature.EquipGun);
  // This return leaves InShoot and the tags as they are; it does not stop a gun that is firing.
  if (!gun || world.isEnabled<SkillAutoShootAllBullet>(monster.entity)) return;

  const vec3 muzzle = world.get<CreatureMuzzleLocal>(monster.entity)->Value;
  // The muzzle changes sides with LookingLeft. Range check and aim both start from it, not from
  // the monster's centre.
  const vec3 offset = monster.target.Pos - (monster.transform.position + (creature.LookingLeft ? -muzzle : muzzle));
  // Compares squares, which needs no root: with Range 5, a target is in range up to a squared
  // distance of 25.
  if (gun->InReload || glm::dot(offset, offset) > monster.attack.Range * monster.attack.Range)
    return stopShooting(monster);
  // The start tags are set only on the first frame of a burst, whereas the aim below is sent on
  // every frame.
  if (!creature.InShoot) {
    creature.InShoot = true;
    world.frameEnd.setEnabled<GunStartShootTag>(creature.EquipGun, true);
    world.frameEnd.setEnabled<MonsterAttacking>(monster.entity, true);
  }
  // A target exactly at the muzzle gives a zero direction instead of a division by zero.
  aimGun(monster, true, normalizeOrZero(offset), 0);
  CreatureHelper::UpdateMonsterForward(world, monster.transform.position, monster.target.Pos, creature,
                                       world.get<MatCommon>(monster.entity));
}

// ---- Melee

void strike(const Attacker& monster) {
  BulletCreateBuffer bullet;
  bullet.BulletId = monster.attack.BulletId;
  bullet.DisableSplit = true;
  bullet.ShootPos = monster.transform.position;
  bullet.ParentCreature = monster.entity;
  bullet.AtkValue = monster.creature.AtkValue;
  bullet.BombRangeFactor = monster.transform.scale;
  // The strike is a bullet that goes off where the monster stands, so it needs no target position.
  bullet.ImmediatelyBomb = true;
  Request(monster.world, bullet);
}

void setStriking(const Attacker& monster, bool striking) {
  // Without this check, the per-frame calls would send the view an enter or exit event every
  // frame.
  if (monster.attack.InAttacking == striking) return;
  monster.attack.InAttacking = striking;
  monster.world.frameEnd.setEnabled<MonsterAttacking>(monster.entity, striking);
  notifyView(monster, striking ? EHybridEvent::MonsterEnterAtk : EHybridEvent::MonsterExitAtk);
}

// Runs the cycle of a melee attack. A cycle that has started is completed even if the target moves away.
void updateMelee(const Attacker& monster, float dt) {
  MonsterAttackTag& attack = monster.attack;
  // With Cd 1 and Delay 0.3, the strike comes about 0.3 seconds into the cycle, and the range is
  // tested again only after the timer has reached 1.
  if (attack.InAttacking && attack.CdTimer < attack.Cd) {
    attack.CdTimer += dt;
    // AtkFlag limits a cycle to one strike. Delay must not exceed Cd, or the cycle can end before
    // the strike.
    if (attack.AtkFlag || attack.CdTimer < attack.Delay) return;
    attack.AtkFlag = true;
    return strike(monster);
  }
  // Reached when idle or when a cycle is over. If the target is still in range, InAttacking stays
  // true and the next cycle starts without new view events.
  attack.CdTimer = 0;
  attack.AtkFlag = false;
  const vec3 offset = monster.target.Pos - monster.transform.position;
  setStriking(monster, glm::dot(offset, offset) <= monster.transform.scale * attack.Range * attack.Range);
}

} // namespace

void MonsterAttackSystem::run(World& world) {
  const bool monstersPaused = world.singleton<GlobalMonsterPause>()->InMonsterPause;
  const float dt = FrameDelta(world);
  world.each<MonsterAttackTag, MonsterTarget, CreatureProperties, LocalTransform>(
      [&](Entity entity, MonsterAttackTag& attack, const MonsterTarget& target, CreatureProperties& creature,
          const LocalTransform& transform) {
        // Paused monsters keep their timers and gun state; summons go on fighting.
        if (monstersPaused && !creature.IsSummon) return;
        const Attacker monster{world, entity, creature, attack, transform, target};
        // A frozen melee monster enters neither branch, so its cycle stands still and resumes
        // later.
        const bool canAct = !creature.InDead && !creature.InFreeze;
        if (attack.Mode == EMonsterAttackMode::Shoot) {
          // A gun fires until it is stopped, so a monster that can no longer act has to stop it.
          if (canAct && target.HasTarget) shoot(monster);
          else stopShooting(monster);
        } else if (attack.Mode == EMonsterAttackMode::Melee && canAct) {
          // Losing the target breaks the cycle off, whereas a target that merely leaves the range
          // does not.
          if (target.HasTarget) updateMelee(monster, dt);
          else setStriking(monster, false);
        }
      });
}

} // namespace Combat
