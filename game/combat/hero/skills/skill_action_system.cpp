// Carries out what skills do, each kind of action by its function.
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "game/combat/hero/skills/actions.h"
#include "game/combat/hero/skills/skill_systems.h"
#include "game/combat/world/cache_helper.h"

#include <array>

namespace Combat {
namespace {

// By ESkillAction.
constexpr auto kActions = std::to_array<Actions::Action*>({
    nullptr,
    Actions::Doodad,
    Actions::UnbindDoodad,
    Actions::ShootDoodad,
    Actions::ShootBullet,
    Actions::ShootBulletMuzzle,
    Actions::ShootBulletCurrGun,
    Actions::ShootBulletCurrGunNoPene,
    Actions::ShootBulletCurrGunPlayFx,
    Actions::ShootAllBullet,
    Actions::ShootLaser,
    Actions::Explosion,
    Actions::AddBuff,
    Actions::AddRandomBuff,
    Actions::AddBuffRange,
    Actions::RemoveBuff,
    Actions::CastSkill,
    Actions::Cure,
    Actions::PlayEffect,
    Actions::PlayMasterRim,
    Actions::PlayMuzzleEffect,
    Actions::Dash,
    Actions::SummonMonster,
    Actions::CreateMonster,
    Actions::SummonSelf,
    Actions::Damage,
    Actions::DamageAoe,
    Actions::AddViewRange,
    Actions::ViewRangeDamage,
    Actions::ViewRangeColor,
    Actions::DestroyViewRangeBullet,
    Actions::Blind,
    Actions::StopMove,
    Actions::DisableAutoTarget,
    Actions::WarningLine,
    Actions::WarningLaser,
    Actions::WarningCircle,
    Actions::AbsorbEnemy,
    Actions::Taunt,
    Actions::AddClip,
    Actions::AddMaxHp,
    Actions::AddExtraHp,
    Actions::AddShield,
    Actions::AddScale,
    Actions::Execution,
    Actions::DropItem,
    Actions::PlaySound,
    Actions::PlayShootAni,
    Actions::PlayShootAni2,
    Actions::PlayAtkAni,
    Actions::ExitAtkAni,
    Actions::ImmediatelyDie,
    Actions::PauseFps,
    Actions::BindSkill,
    Actions::UnbindSkill,
    Actions::Transport,
    Actions::SpawnFormation,
    Actions::TheWorld,
    Actions::SetMasterActive,
    Actions::BanShoot,
    Actions::CalcDot,
    Actions::AddDotTimer,
    Actions::SetDotDamageFac,
    Actions::CalcSpore,
    Actions::UI_ActiveSkillDebris,
    Actions::UI_ActiveFireKill,
    Actions::UI_AddSkillLayerIcon,
    Actions::UI_ActiveBloodSkill,
    Actions::AddShieldCoolDown,
    Actions::AddShieldRecoveryTimer,
    Actions::HeartToBlack,
    Actions::CameraShake,
});
static_assert(kActions.size() == static_cast<std::size_t>(ESkillAction::CameraShake) + 1);

void act(World& world, Entity skill, const SkillTag& tag, const SkillConfig& config, const SkillActionBuffer& action) {
  const auto kind = static_cast<std::size_t>(action.Config.Action);
  if (kind == 0 || kind >= kActions.size())
    return log(Log::Error, compose("配置了不存在的SkillAction:{0}", static_cast<int>(action.Config.Action)));
  const auto placeOf = [&](Entity entity, vec3 otherwise) {
    const auto* transform = world.get<LocalTransform>(entity);
    return transform ? transform->position : otherwise;
  };
  kActions[kind]({world, skill, tag, config, action.Config, tag.Master,
                  placeOf(tag.StartInfo.StartEntity, tag.StartInfo.StartPos), action.Entity,
                  placeOf(action.Entity, action.Pos), action.Pos, action.AtkValue});
}

} // namespace

void SkillActionSystem::run(World& world) {
  world.each<List<SkillActionBuffer>, SkillTag>(
      [&](Entity skill, List<SkillActionBuffer>& actions, const SkillTag& tag) {
        const SkillConfig* config = CacheHelper::GetSkillConfig(world, tag.Id);
        if (!config) return;
        for (std::size_t i = actions.size(); i-- > 0;) act(world, skill, tag, *config, actions[i]);
        actions.clear();
        world.set<List<SkillActionBuffer>>(skill, false);
      });
}

} // namespace Combat
