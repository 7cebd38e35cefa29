// Handles the events that shooters, skills and buffs queue on guns.
#include "engine/base/log.h"
#include "engine/base/maths.h"
#include "engine/base/text.h"
#include "game/combat/actors/buff_helper.h"
#include "game/combat/actors/guns.h"
#include "game/combat/actors/systems.h"
#include "game/combat/hero/skills/skill_helper.h"
#include "game/combat/world/cache_helper.h"

#include <algorithm>
#include <cmath>

namespace Combat {
namespace {

// Works through each gun's queued events in order and writes the results straight into
// GunProperties. ResetClip and AddClip both end in addClip, which keeps the bullet count and the
// capacity consistent, while the other events set reload, shooting or fire rate fields. The
// BulletCost from the gun's config serves as the smallest capacity.
void addClip(World& world, GunProperties& gun, int bullets, int capacityChange, int bulletsPerShot) {
  const int newMax = std::max(gun.MaxClip + capacityChange, bulletsPerShot);
  // Loaded bullets move along with the capacity. With 10 of 30 loaded, 5 bullets and 10 capacity
  // make 25 of 40. At least 1 bullet stays loaded.
  const int newClip = std::max(std::min(newMax, gun.CurrClip + bullets + capacityChange), 1);
  // Triggers only if the count really grows, and before the gun is updated. The skill gets the
  // requested number of bullets, which is 0 after ResetClip.
  if (newClip > gun.CurrClip)
    SkillHelper::DoSkillTrigger(world, gun.Master, {.Type = ESkillTrigger::OnAddClip, .IntValue1 = bullets});
  gun.CurrClip = newClip;
  gun.MaxClip = newMax;
}

// Returns the clip capacity with the buffs of the gun's master. A factor of -0.5 removes as many bullets as 0.5 adds.
int clipCapacity(World& world, const GunProperties& gun) {
  const BuffResult forced = BuffHelper::GetBuffResult(world, gun.Master, ::BuffType::ForceSetClipCount);
  // A forced count replaces the whole calculation, including the lower limit of 1.
  if (forced.HasMatch) return toInt(forced.Param1);
  const BuffResult sum = BuffHelper::GetBuffResult(world, gun.Master, ::BuffType::ClipCount);
  // Takes the bonus from the absolute factor and applies the sign afterwards. If 30 bullets become
  // 45, the bonus is 15, and a negative factor gives 15.
  const int bonus =
      toInt(BuffHelper::CalcFactor(static_cast<float>(gun.MaxClipOrigin), std::abs(sum.AddFactor))) - gun.MaxClipOrigin;
  return std::max(gun.MaxClipOrigin + (sum.AddFactor < 0 ? -bonus : bonus) + toInt(sum.AddValue), 1);
}

void apply(World& world, GunProperties& gun, const GunEvents& event, int bulletsPerShot) {
  switch (event.Type) {
  case EGunEvent::ResetClip:
    if (const int change = clipCapacity(world, gun) - gun.MaxClip; change != 0)
      addClip(world, gun, 0, change, bulletsPerShot);
    break;
  case EGunEvent::AddClip: addClip(world, gun, toInt(event.Param1), toInt(event.Param2), bulletsPerShot); break;
  case EGunEvent::ManualReload:
    gun.InReload = true;
    gun.InReloadTime = event.Param1;
    break;
  case EGunEvent::Sync:
    gun.InShoot = event.InShoot;
    gun.ShootDirection = event.Dir;
    gun.StopShootTimestamp = event.Param1;
    break;
  case EGunEvent::EnableForceRate:
    if (event.Param1 <= 0) break; // ignores invalid rates
    // Also resets the wait for the next shot: 4 shots per second give 0.25.
    gun.NextShootTime = 1 / event.Param1;
    gun.ForceShootRate = event.Param1;
    break;
  case EGunEvent::DisableForceRate: gun.ForceShootRate = 0; break;
  default: log(Log::Error, formatText("A gun got an unknown event: {0}", static_cast<int>(event.Type)));
  }
}

} // namespace

void GunEventSystem::run(World& world) {
  world.each<Present<List<GunEvents>>, GunProperties>([&](List<GunEvents>& events, GunProperties& gun) {
    if (events.empty()) return;
    const GunConfig* const config = CacheHelper::GetGunConfig(world, gun.Id);
    // Leaves the events queued, so they are handled once the config can be found.
    if (config == nullptr) return;
    for (const GunEvents& event : events) apply(world, gun, event, config->BulletCost);
    events.clear();
  });
}

} // namespace Combat
