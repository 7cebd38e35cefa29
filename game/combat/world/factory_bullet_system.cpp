// Creates bullets from their table row, the request and the shooter's buffs.
#include "engine/base/log.h"
#include "engine/base/maths.h"
#include "engine/ecs/transform.h"
#include "game/combat/actors/buff_helper.h"
#include "game/combat/actors/bullet_helper.h"
#include "game/combat/actors/guns.h"
#include "game/combat/monsters/monsters.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/cache_helper.h"
#include "game/combat/world/factory_helper.h"
#include "game/combat/world/systems.h"

#include <algorithm>

namespace Combat {
namespace {

// Limits, because bullets that split repeatedly would fill the memory.
constexpr uint32_t kMaxBullets = 5000;
constexpr int kMaxSplitParts = 100; // most bullets in a fan, and most parallel bullets in a shot

// A factor of 0 or less counts as not set and leaves the value alone: 10 with factor 1.5 gives 15,
// but 10 with factor 0 stays 10.
float scaled(float value, float factor) { return factor > 0 ? value * factor : value; }

// The shot's own id is the check value for the buff lookup. CreateBullet loads the row of the id
// returned here, so a replaced bullet also takes its speed, split, behaviours and resource from
// the replacement.
int bulletIdOf(World& world, const BulletCreateBuffer& shot) {
  const BuffResult replacement =
      BuffHelper::GetBuffResult(world, shot.ParentCreature, ::BuffType::ChangeBulletId, {.checkInt = shot.BulletId});
  return replacement.HasMatch ? toInt(replacement.Param1) : shot.BulletId;
}

BulletDirectMove makeDirectMove(World& world, const BulletConfig& config, const BulletCreateBuffer& shot) {
  const BulletSpeed speed = BulletHelper::CalcBulletVelocity(world, shot.ParentCreature, shot.DisableBuff, config);
  BulletDirectMove move;
  // The shot's factor changes the starting speed only; the acceleration stays as
  // CalcBulletVelocity returned it.
  move.Velocity = scaled(speed.Velocity, shot.SpeedFactor);
  move.Acceleration = speed.Acceleration;
  // ForceDistance replaces the row's distance and is not multiplied by DistanceFactor. With a row
  // distance of 8 and a factor of 1.5 the bullet flies 12, but with a ForceDistance of 5 it flies
  // 5.
  move.MaxDist = shot.ForceDistance > 0 ? shot.ForceDistance : scaled(config.Dist, shot.DistanceFactor);
  // This must come after the line above, because a forced target that has a transform overrides
  // ForceDistance as well.
  if (world.get<LocalTransform>(shot.ForceHitCreature)) move.MaxDist = 10;
  move.TurnSpeed = config.ClockwiseSpeed;
  move.Clockwise = config.Clockwise;
  move.BanTurn = config.BanTurn;
  move.LRTurn = config.LRTurn;
  return move;
}

// Returns the direction of a bullet, and how often it can bounce and penetrate. Only bullets from a gun get a bonus. A
// count of -1 in the bullet's row rules out the bonus from buffs, but not ExtraPenetrationCount.
BulletRunningData makeRunningData(World& world, const BulletConfig& config, const BulletCreateBuffer& shot) {
  // With count 1, extra 2 and a buff bonus of 1 the total is 4. With count -1 and extra 2 it is 2,
  // because the function returns before buffs are read. Without a gun the count is returned
  // unchanged, even if it is -1.
  const auto total = [&](int count, int extra, ::BuffType type) {
    if (!shot.Gun) return count;
    // Raising a count of -1 to 0 first keeps it from using up one of the extra penetrations.
    const int baseCount = extra > 0 ? std::max(count, 0) + extra : count;
    if (shot.DisableBuff || count == -1) return baseCount;
    return baseCount + toInt(BuffHelper::GetBuffResult(world, shot.ParentCreature, type).AddValue);
  };
  BulletRunningData data;
  data.Direction = shot.Direction;
  // If bouncing or penetrating is disabled, the field keeps the default of BulletRunningData;
  // neither the row nor buffs are read.
  if (!shot.DisableBounce) data.MaxBounceCount = total(config.BounceCount, 0, ::BuffType::BulletBounce);
  if (!shot.DisablePene)
    data.MaxPenetratingCount =
        total(config.PenetratingCount, shot.ExtraPenetrationCount, ::BuffType::BulletPenetratingCount);
  return data;
}

// Only records how the bullet splits. No further bullets are created here, so one call of
// CreateBullet creates one bullet entity.
void addSplit(World& world, Entity bullet, const BulletConfig& config, const BulletCreateBuffer& shot) {
  if (shot.DisableSplit) return;
  // Buffs take part in the fan only if the shot allows both buffs in general and split buffs.
  const BulletFan fan = BulletHelper::CalcSplitInfo(world, config, shot, !shot.DisableBuff && !shot.DisableSplitBuff,
                                                    shot.ParentCreature);
  BulletSplit split;
  split.SplitCount = std::min(fan.SplitCount, kMaxSplitParts);
  split.SplitAngle = fan.SplitAngle;
  // A row without a split bullet splits into its own kind. NextCanSplit is then false, and it is
  // true only if the row names another bullet.
  split.SplitBulletId = config.SplitBulletId > 0 ? config.SplitBulletId : config.Id;
  split.NextCanSplit = config.SplitBulletId > 0;
  // The bullet itself counts as one, so a buff bonus adds parallel bullets to it: a row count of 0
  // and a bonus of 2 give 3.
  split.HorizCount = std::max(config.HorizCount, 1);
  split.HorizDist = config.HorizParam;
  if (!shot.DisableSplitBuff) {
    const BuffResult horizontal = BuffHelper::GetBuffResult(world, shot.ParentCreature, ::BuffType::BulletSplitHoriz);
    split.HorizCount += toInt(horizontal.AddFactor);
    // The distance from the row has priority; the buff's distance is used only if the row has
    // none.
    if (config.HorizParam <= 0) split.HorizDist = horizontal.Param1;
  }
  // The limit is applied after the bonus, otherwise buffs could raise the count above it.
  split.HorizCount = std::min(split.HorizCount, kMaxSplitParts);
  // A single bullet gets no BulletSplit at all, so code that reads the component must expect it to
  // be absent.
  if (split.SplitCount > 1 || split.HorizCount > 1) world.initEnd.put(bullet, split);
}

BulletProperties propertiesOf(World& world, const BulletConfig& config, const BulletCreateBuffer& shot, float scale) {
  // Both pointers can be null if the entity lacks the component. The root skill is then 0 and
  // DontCheckMaster is false.
  const SkillTag* skill = world.get<SkillTag>(shot.SkillEntity);
  const CreatureProperties* master = world.get<CreatureProperties>(shot.ParentCreature);
  BulletProperties bullet;
  bullet.BulletId = config.Id;
  // The width follows the final scale, which already includes buffs: a scale of 1.5 gives a width
  // of 0.6.
  bullet.Width = scale * 0.4f;
  // A forced radius is used as it is. Otherwise the row's radius is multiplied by the shot's
  // factor first, and CalcBulletBombRadius works on that product.
  bullet.BombRadius = shot.ForceBombRange > 0
                          ? shot.ForceBombRange
                          : BulletHelper::CalcBulletBombRadius(world, scaled(config.BombRadius, shot.BombRangeFactor),
                                                               config.Id, shot.DisableBuff, shot.ParentCreature,
                                                               shot.ImmediatelyBomb, shot.ForceHitCreature);
  bullet.AtkValue = shot.AtkValue;
  bullet.MasterCreature = shot.ParentCreature;
  bullet.HitForce = shot.DisableHitForce ? 0 : config.HitForce;
  bullet.ForceHitCreature = shot.ForceHitCreature;
  bullet.SkillEntity = shot.SkillEntity;
  bullet.IsSkillBullet = shot.IsSkillBullet;
  bullet.FromSkillId = shot.FromSkillId;
  bullet.AllowSkillEndAction = shot.AllowSkillEndAction;
  bullet.RootSkillId = skill ? skill->RootSkillId : 0;
  bullet.DamageWith = config.DamageWith;
  bullet.BanBuff = shot.DisableBuff;
  bullet.ScaleFactor = shot.ScaleFactor;
  bullet.Gun = shot.Gun;
  bullet.BanHit = config.BanHit;
  bullet.BombFlag = shot.ImmediatelyBomb;
  // The shot's damage type has priority; None means that the row decides.
  bullet.DamageType = shot.DamageType != EDamageType::None ? shot.DamageType : config.DamageClass;
  bullet.DontCheckMaster = master && master->BulletDontCheckMaster;
  return bullet;
}

} // namespace

// Resolves the row first, then records the entity and its components in world.initEnd. It does not
// check kMaxBullets, so a direct call bypasses the limit that FactoryBulletSystem::run keeps.
void FactoryHelper::CreateBullet(World& world, const BulletCreateBuffer& shot) {
  const BulletConfig* config = CacheHelper::GetBulletConfig(world, bulletIdOf(world, shot));
  // Without a row, or if the shooter has no transform, the shot is dropped without a message and
  // nothing is created.
  if (!config || !world.get<LocalTransform>(shot.ParentCreature)) return;
  const ResourceConfig* resource = CacheHelper::GetResourceConfig(world, config->ResourceId);
  // A missing resource counts as scale 1. The bullet is still created, but hasView below is then
  // false.
  const float scale = BulletHelper::CalcBulletScale(world, shot.ParentCreature, shot.DisableBuff, config->Scale,
                                                    resource ? resource->Scale : 1, shot.ScaleFactor);
  const bool isFromMonster = shot.AtkValue.Team == ETeamId::Monster;
  CommandBuffer& changes = world.initEnd;

  const Entity bullet = changes.create(world.singleton<GlobalTemplates>()->Bullet);
  // A bullet that must not turn gets a fixed rotation instead of one along its flight direction.
  // With LRTurn it is mirrored instead, and only for a negative x, so a shot with x 0 is not
  // mirrored.
  const quat rotation = config->BanTurn ? quat(1, 0, 0, 0) : BulletHelper::CalcRotation(shot.Direction);
  changes.put(bullet, LocalTransform{shot.ShootPos, scale, rotation});
  if (config->BanTurn && config->LRTurn) changes.put(bullet, MatCommon{.InLeft = shot.Direction.x < 0});
  changes.put(bullet, makeDirectMove(world, *config, shot));
  changes.put(bullet, makeRunningData(world, *config, shot));
  changes.put(bullet, propertiesOf(world, *config, shot, scale));
  addSplit(world, bullet, *config, shot);
  // The lookup uses config->Id and not shot.BulletId, because a buff may have replaced the bullet.
  for (const BulletBehaviourConfig* behaviour : CacheHelper::GetBulletBehaviourByBullet(world, config->Id))
    changes.append(bullet, BulletBehavioursTrigger{behaviour->Id});
  if (isFromMonster && config->CanDestroy) changes.put(bullet, MonsterBulletTag{});
  changes.append(shot.Gun, GunBulletEntities{bullet});

  // Bullets that explode at once, have a forced target or have no distance in their row get no
  // view. They keep all their other components, so this affects only what is shown.
  const bool hasView = resource && scale > 0 && !shot.ForceHitCreature && !shot.ImmediatelyBomb && config->Dist > 0;
  if (hasView)
    changes.put(bullet, HybridLinkTag{.Id = resource->Id,
                                      .Type = HybridType::Bullet,
                                      .Scale = scale,
                                      .AllowAlpha = !isFromMonster && world.get<SummonParent>(shot.ParentCreature)});
}

void FactoryBulletSystem::run(World& world) {
  List<BulletCreateBuffer>& shots = *world.get<List<BulletCreateBuffer>>(GlobalEntity(world));
  uint32_t bulletCount = world.count<BulletProperties>();
  for (const BulletCreateBuffer& shot : shots) {
    // Each shot is counted before it is created, even if CreateBullet then rejects it. With 4999
    // bullets in flight the first shot still passes as number 5000, and the second ends the loop.
    if (++bulletCount > kMaxBullets) {
      log(Log::Error, "Too many bullets in flight; dropping the remaining shots");
      break;
    }
    FactoryHelper::CreateBullet(world, shot);
  }
  // This also removes the shots after the break, so they are not tried again in the next run.
  shots.clear();
}

} // namespace Combat
