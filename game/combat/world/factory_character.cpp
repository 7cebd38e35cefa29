// Creates heroes and guns.
#include "engine/base/maths.h"
#include "engine/ecs/transform.h"
#include "game/combat/actors/guns.h"
#include "game/combat/actors/states.h"
#include "game/combat/hero/hero.h"
#include "game/combat/hero/skills/skill_helper.h"
#include "game/combat/world/cache_helper.h"
#include "game/combat/world/factory_helper.h"

namespace Combat {
namespace {

constexpr int kReticleResourceId = int(EResourceId::AimResourceId);

// Without the reticle's resource the hero gets no PlayerAutoShoot component at all, not one with
// an empty effect.
void addReticle(World& world, Entity hero) {
  const ResourceConfig* resource = CacheHelper::GetResourceConfig(world, kReticleResourceId);
  if (!resource) return;
  PlayerAutoShoot aim;
  // IsLoop matters here: CreateEffects gives an effect that does not loop a lifetime of 1 if no
  // delay is set, and the reticle would disappear.
  aim.AimEffect = FactoryHelper::CreateEffects(world, {.ResourceId = kReticleResourceId, .IsLoop = true});
  aim.AimEffectOriginScale = resource->Scale;
  world.initEnd.put(hero, aim);
}

// The hero's components need not be complete at this point, but the entity must exist, because
// each skill is added to it. The gun's skill comes after the five from the hero's row and is left
// out if the gun has no row.
void addSkills(World& world, Entity hero, const PlayerConfig& config, const GunConfig* gun, const AtkValue& atkValue,
               vec3 bornPos) {
  for (const int skill : {config.Skill1, config.Skill2, config.Skill3, config.Skill4, config.Skill5})
    SkillHelper::AddSkill(world, hero, skill, atkValue, bornPos);
  if (gun) SkillHelper::AddSkill(world, hero, gun->SkillId, atkValue, bornPos);
}

// Fills everything that comes from the request and the gun. SlotId is not part of either, so
// CreateCharacter sets it before it stores the component.
PlayerProperties playerProperties(const InitCharacters& info, bool isLocalPlayer, const GunConfig* gun) {
  const ChrProps& props = info.Props;
  PlayerProperties player;
  player.Id = info.ChrId;
  player.IsLocalPlayer = isLocalPlayer;
  // A hero whose gun has no row sees 4 units far.
  player.ViewRange = gun ? gun->ViewRange : 4;
  player.MoveSpeed = props.MoveSpeed;
  player.MaxHp = props.MaxHp;
  player.PickRange = props.PickRange;
  player.BulletAtk = props.BulletAtk;
  player.BulletFactor = props.BulletFactor;
  player.ElementAtk = props.ElementAtk;
  player.ElementFactor = props.ElementFactor;
  player.RangeAtk = props.RangeAtk;
  player.RangeFactor = props.RangeFactor;
  player.SummonAtk = props.SummonAtk;
  player.SummonFactor = props.SummonFactor;
  player.DamageFactor = props.DamageFactor;
  player.Weak = info.Weak;
  return player;
}

GunProperties gunProperties(const GunConfig& config, const BulletConfig* bullet, const AtkValue& atkValue,
                            Entity master) {
  GunProperties gun;
  gun.Id = config.Id;
  gun.Master = master;
  gun.AtkValue = atkValue;
  gun.MuzzleLoop = config.MuzzleLoop;
  // The damage is the bullet's factor times the attack: a factor of 1.5 and an attack of 2 give 3.
  // Without a bullet row the attack is used unchanged and the default bullet is 0.
  gun.BulletSourceDamage = bullet ? bullet->DamageFactor * atkValue.Atk : atkValue.Atk;
  gun.DefaultBulletId = bullet ? bullet->Id : 0;
  // The gun starts with a full clip. MaxClipOrigin holds the row's count separately from MaxClip.
  gun.CurrClip = gun.MaxClip = gun.MaxClipOrigin = config.ClipCount;
  return gun;
}

} // namespace

// Creates the hero together with the gun, the reticle and the skills. The hero entity comes first,
// because the gun and the skills refer to it as their owner.
Entity FactoryHelper::CreateCharacter(World& world, const InitCharacters& info, bool isLocalPlayer, vec3 bornPos,
                                      int ringSlot) {
  const PlayerConfig* config = CacheHelper::GetPlayerConfig(world, info.ChrId);
  // This returns before anything is created, so an unknown hero id leaves no stray gun or effect
  // behind.
  if (!config) return {};
  // The gun's row can be null. The helpers accept that, and CreateGun then returns an empty
  // entity, so the hero is created unarmed.
  const GunConfig* gun = CacheHelper::GetGunConfig(world, info.GunId);
  // Gun and skills start from this fixed value. The attack values in info.Props do not change it;
  // they go into PlayerProperties.
  const AtkValue atkValue{1, 0, ETeamId::Player};
  CommandBuffer& changes = world.initEnd;

  const Entity hero = changes.create(world.singleton<GlobalTemplates>()->Player);
  if (isLocalPlayer) changes.put(hero, LocalPlayerTag{});
  changes.put(hero, LocalTransform{.position = bornPos});

  CreatureProperties creature;
  creature.Type = ECreatureType::Character;
  creature.AtkValue = atkValue;
  // The hero starts with full health, and all three fields begin with the same value.
  creature.OriginMaxHp = creature.CurHp = creature.MaxHp = info.Props.MaxHp;
  // The gun goes into the same command buffer as the hero, and its entity must be known before the
  // creature component is stored.
  creature.EquipGun = CreateGun(world, changes, info.GunId, atkValue, hero);
  creature.DefaultGunId = info.GunId;
  creature.RepelDistFactor = 1;
  creature.MoveSpeed = info.Props.MoveSpeed;
  creature.Sacrifice = info.Sacrifice;
  changes.put(hero, creature);

  addReticle(world, hero);
  addSkills(world, hero, *config, gun, atkValue, bornPos);

  PlayerProperties player = playerProperties(info, isLocalPlayer, gun);
  player.SlotId = ringSlot;
  changes.put(hero, player);
  changes.put(hero, PlayerInitTag{});
  return hero;
}

// Returns an empty entity if the gun id has no row. A missing bullet row does not stop the
// creation; gunProperties has fallbacks for it.
Entity FactoryHelper::CreateGun(World& world, CommandBuffer& changes, int gunId, const AtkValue& atkValue,
                                Entity master) {
  const GunConfig* config = CacheHelper::GetGunConfig(world, gunId);
  if (!config) return {};
  const BulletConfig* bullet = CacheHelper::GetBulletConfig(world, config->BulletId);

  const Entity gun = changes.create(world.singleton<GlobalTemplates>()->Gun);
  changes.put(gun, gunProperties(*config, bullet, atkValue, master));
  // A gun gets exactly one of the two mode components. The meaning of the FireModeParam columns
  // depends on the mode: the first is a bullet id here, but a number of shots in the other branch.
  if (config->FireMode == EFireMode::Charge) {
    GunChargeMode mode;
    mode.BulletId = config->BulletId;
    mode.ChargeBulletId = toInt(config->FireModeParam1);
    mode.OriginNeedTime = config->FireModeParam2;
    mode.EffectId = toInt(config->FireModeParam3);
    mode.ChargeSoundId = toInt(config->FireModeParam5);
    changes.put(gun, mode);
  } else {
    GunDefaultMode mode;
    mode.BulletId = config->BulletId;
    // Fire modes other than Charge share this component. The change of bullet is switched on only
    // for ChangeBullet: with parameters 5 and 2001, NeedShootCount is 5 and the next bullet is
    // 2001. In other modes the values are copied too, but Enable is false.
    mode.ChangeNextBullet.Enable = config->FireMode == EFireMode::ChangeBullet;
    mode.ChangeNextBullet.BulletId = toInt(config->FireModeParam2);
    mode.ChangeNextBullet.NeedShootCount = toInt(config->FireModeParam1);
    changes.put(gun, mode);
  }
  return gun;
}

} // namespace Combat
