// Every action that a skill can name, set off by a skill of its own: what it must leave for the next frame.
#include "game/combat/actors/bullets.h"
#include "game/combat/actors/guns.h"
#include "game/combat/actors/states.h"
#include "game/combat/monsters/monsters.h"
#include "game/combat/presentation/views.h"
#include "game/shell/data_transfer.h"
#include "tests/game/combat/hero/stage.h"

namespace {

using A = ESkillAction;

// The hero stands at the origin and looks to the right, the foe at (3, 4): 5 away, a small monster with 20 of 100 hit
// points. The skill's target is the foe.
struct Case {
  SkillActionConfig action;
  bool (*done)(Stage&);
  bool byFoe = false; // the foe has the skill, and the hero is its target
};

template<class T> const T* only(const List<T>& list) { return list.size() == 1 ? &list[0] : nullptr; }

bool near(vec3 a, vec3 b) { return glm::length(a - b) < 1e-4f; }

bool told(Stage& s, Entity creature, ECreatureEvent type, float param1 = 0, float param2 = 0) {
  for (const CreatureEvents& event : s.list<CreatureEvents>(creature))
    if (event.Type == type && event.Param1 == param1 && event.Param2 == param2) return true;
  return false;
}

bool shown(Stage& s, EHybridEvent event, float param1 = 0) {
  for (const HybridEvent& shown : s.list<HybridEvent>(s.hero))
    if (shown.Event == event && shown.Param1 == param1) return true;
  return false;
}

bool noticed(Stage& s, EEventCommand command, double param1 = 0, double param2 = 0) {
  for (const UIUpdateBuffer& notice : s.list<UIUpdateBuffer>(s.hero))
    if (notice.Type == command && notice.Param1 == param1 && notice.Param2 == param2) return true;
  return false;
}

// So many shots wait on the hero, the last one turned and delayed like this.
bool volley(Stage& s, std::size_t count, int bulletId, float angle, float delay) {
  const auto& shots = s.list<CreatureShootBullet>(s.hero);
  return shots.size() == count && shots.back().BulletId == bulletId &&
         s.world.isEnabled<List<CreatureShootBullet>>(s.hero) &&
         near(shots.back().Direction, MathHelper::RotateAngle(shots[0].Direction, angle)) &&
         std::abs(shots.back().ShootTimer - delay) < 1e-5f;
}

const BulletCreateBuffer* bullet(Stage& s) { return only(s.requests<BulletCreateBuffer>()); }
const EffectCreateBuffer* effect(Stage& s) { return only(s.requests<EffectCreateBuffer>()); }
const CreateBuffData* buff(Stage& s) { return only(s.requests<CreateBuffData>()); }
const SummonMonsterCreateBuffer* summon(Stage& s) { return only(s.requests<SummonMonsterCreateBuffer>()); }

const Case kCases[] = {
    // ---- shooting
    {{A::ShootBullet, 5, 3, 0.2f, 15}, [](Stage& s) { return volley(s, 3, 5, 30, 0.4f); }},
    {{A::ShootBullet, 0, 0}, [](Stage& s) { return volley(s, 1, Stage::kBullet, 0, 0); }},
    {{A::ShootBulletMuzzle, 5, 9, 4},
     [](Stage& s) { return volley(s, 4, 5, 270, 0) && s.list<CreatureShootBullet>(s.hero)[0].MuzzleId == 9; }},
    {{A::ShootBulletCurrGun, 2, 0.1f, 20, 0, 2, 3, 4, 5},
     [](Stage& s) {
       const auto& shot = s.list<CreatureShootBullet>(s.hero).back();
       return volley(s, 2, Stage::kBullet, 20, 0.1f) && !shot.DisablePene && shot.FromSkillId == Stage::kSkill &&
              shot.ScaleFactor == 2 && shot.DamageFactor == 3 && shot.RangeFactor == 4 && shot.SpeedFactor == 5;
     }},
    {{A::ShootBulletCurrGun, 0}, [](Stage& s) { return s.list<CreatureShootBullet>(s.hero).empty(); }},
    {{A::ShootBulletCurrGunNoPene, 1},
     [](Stage& s) { return volley(s, 1, Stage::kBullet, 0, 0) && s.list<CreatureShootBullet>(s.hero)[0].DisablePene; }},
    {{A::ShootBulletCurrGunPlayFx, 1},
     [](Stage& s) {
       const auto& shot = s.list<CreatureShootBullet>(s.hero)[0];
       return shot.MuzzleId == Stage::kMuzzle && shot.SoundId == Stage::kShotSound;
     }},
    {{A::ShootAllBullet, 2, 1, 30, 4},
     [](Stage& s) {
       const auto& all = *s.world.get<SkillAutoShootAllBullet>(s.hero);
       return s.world.isEnabled<SkillAutoShootAllBullet>(s.hero) && all.FireRate == 2 && all.RandomForward &&
              all.EffectId == 30 && all.AddClip == 4;
     }},
    {{A::ShootLaser, 30, 5, 31, 6, 2, 3, 90, 0.5f},
     [](Stage& s) {
       const auto& laser = *s.world.get<CreatureShootLaser>(s.hero);
       return s.world.isEnabled<CreatureShootLaser>(s.hero) && laser.BulletId == 5 && laser.MuzzleId == 31 &&
              laser.SplitCount == 3 && near(laser.Forward, {0.6f, 0.8f, 0});
     }},

    // ---- damage
    {{A::Explosion, 5, 2},
     [](Stage& s) {
       const auto* b = bullet(s);
       return b && b->ImmediatelyBomb && b->ForceBombRange == 2 && near(b->ShootPos, s.foePos);
     }},
    {{A::Explosion, 5, -1}, [](Stage& s) { return bullet(s) && bullet(s)->ForceBombRange == Stage::kViewRange; }},
    {{A::Damage, 5},
     [](Stage& s) { return bullet(s) && bullet(s)->ForceHitCreature == s.foe && !bullet(s)->ImmediatelyBomb; }},
    {{A::DamageAoe, 5, 2}, [](Stage& s) { return bullet(s) && bullet(s)->ForceHitCreature == s.foe; }},
    {{A::ViewRangeDamage, 5}, [](Stage& s) { return bullet(s) && bullet(s)->ForceHitCreature == s.foe; }},
    {{A::CalcSpore, 5},
     [](Stage& s) { // the foe carries spores worth 30
       return bullet(s) && bullet(s)->AtkValue.Atk == 30 && bullet(s)->DamageType == EDamageType::Element;
     }},

    // ---- doodads, effects and warnings
    {{A::Doodad, 12, 4},
     [](Stage& s) {
       const auto* doodad = only(s.requests<DoodadCreateBuffer>());
       return doodad && doodad->DoodadId == 12 && doodad->ContTime == 4 && doodad->Parent == s.foe;
     }},
    {{A::ShootDoodad, 12, 4, 6, 1},
     [](Stage& s) {
       const auto* doodad = only(s.requests<DoodadCreateBuffer>());
       return doodad && doodad->MoveInfo.Enable && near(doodad->MoveInfo.Forward, {0.6f, 0.8f, 0}) &&
              near(doodad->Position, {});
     }},
    {{A::UnbindDoodad, 12}, [](Stage& s) { return told(s, s.hero, ECreatureEvent::UnbindDoodad, 12); }},
    {{A::PlayEffect, 30, 2, 1},
     [](Stage& s) {
       return effect(s) && effect(s)->ResourceId == 30 && !effect(s)->Parent && near(effect(s)->Pos, s.foePos);
     }},
    {{A::PlayMuzzleEffect, 30, 2}, [](Stage& s) { return effect(s) && effect(s)->Parent == s.hero; }},
    {{A::WarningLine, 1, 0.5f, 0, 0, 3},
     [](Stage& s) { // the other two run beside it, 2 away
       const auto& lines = s.requests<EffectCreateBuffer>();
       return lines.size() == 3 && near(lines[0].StretchData.TargetPos, s.foePos) &&
              lines[0].StretchData.Time == 0.9f && !lines[1].StretchData.TargetEntity &&
              near(lines[1].Pos, {1.6f, -1.2f, 0}) && near(lines[2].Pos, {-1.6f, 1.2f, 0});
     }},
    {{A::WarningLaser, 1, 8, 1, 4},
     [](Stage& s) {
       return s.requests<EffectCreateBuffer>().size() == 4 && s.requests<EffectCreateBuffer>()[0].Length == 8 &&
              told(s, s.hero, ECreatureEvent::SetInLaser, 1);
     }},
    {{A::WarningCircle, 1, 3},
     [](Stage& s) { return effect(s) && effect(s)->Scale == 3 && effect(s)->Link == s.hero; }},

    // ---- buffs
    {{A::AddBuff, 40, 3},
     [](Stage& s) { return buff(s) && buff(s)->Master == s.foe && buff(s)->BuffId == 40 && buff(s)->ContTime == 3; }},
    {{A::AddBuff, 40, 3, 1}, [](Stage& s) { return buff(s) && buff(s)->Master == s.hero; }},
    {{A::AddRandomBuff, 0, 41}, [](Stage& s) { return buff(s) && buff(s)->BuffId == 41; }},
    {{A::AddBuffRange, 40, 3, 1}, [](Stage& s) { return buff(s) && buff(s)->Master == s.foe; }},
    {{A::RemoveBuff, Stage::kSporeBuff},
     [](Stage& s) {
       const auto& updates = s.list<BuffUpdateBuffer>(s.spores);
       return updates.size() == 1 && updates[0].Value == EBuffUpdate::Remove;
     }},
    {{A::CalcDot, 40, 0, 1},
     [](Stage& s) {
       const auto* dot = only(s.list<CreatureDotAction>(s.foe));
       return dot && dot->Type == EDotAction::CalcDot && dot->AddFac == 1 && dot->IsMelt && !dot->IsCurse;
     }},
    {{A::AddDotTimer, 40, 0.5f},
     [](Stage& s) { return only(s.list<CreatureDotAction>(s.foe))->Type == EDotAction::AddDotTimer; }},
    {{A::SetDotDamageFac, 40, 2},
     [](Stage& s) { return only(s.list<CreatureDotAction>(s.foe))->Type == EDotAction::SetDotDamageFac; }},

    // ---- hit points and shields
    {{A::Cure, 0.25f, 2.9f}, [](Stage& s) { return told(s, s.foe, ECreatureEvent::Cure, 0.25f, 2); }},
    {{A::AddMaxHp, 2, 0.5f}, [](Stage& s) { return told(s, s.foe, ECreatureEvent::AddMaxHp, 0.5f, 2); }},
    {{A::AddExtraHp, 2}, [](Stage& s) { return told(s, s.foe, ECreatureEvent::AddExtraHp, 2); }},
    {{A::AddShield, 3, 0.5f, 30, 31}, [](Stage& s) { return told(s, s.foe, ECreatureEvent::AddShield, 3, 0.5f); }},
    {{A::AddShieldCoolDown, -2}, [](Stage& s) { return told(s, s.hero, ECreatureEvent::AddShieldCoolDown, -2); }},
    {{A::AddShieldRecoveryTimer, 2},
     [](Stage& s) {
       return told(s, s.hero, ECreatureEvent::AddShieldRecoveryTimer, 2) && noticed(s, EEventCommand::ShieldTimerAdd);
     }},
    {{A::HeartToBlack},
     [](Stage& s) {
       return told(s, s.hero, ECreatureEvent::AddExtraHp, 5) && told(s, s.hero, ECreatureEvent::AddMaxHp, 0, -5);
     }},
    {{A::Execution, 0.2f, 30},
     [](Stage& s) { return s.world.isEnabled<EnterDieTag>(s.foe) && effect(s) && near(effect(s)->Pos, s.foePos); }},
    {{A::Execution, 0.1f}, [](Stage& s) { return !s.world.isEnabled<EnterDieTag>(s.foe); }},
    {{A::ImmediatelyDie}, [](Stage& s) { return s.world.isEnabled<EnterDieTag>(s.foe); }},
    {{A::ImmediatelyDie}, [](Stage& s) { return !s.world.isEnabled<EnterDieTag>(s.hero); }, true},

    // ---- movement, aim and looks
    {{A::Dash, 8, 30, 4, 9, 3},
     [](Stage& s) {
       const auto& dash = *s.world.get<SkillDashAction>(s.hero);
       return s.world.isEnabled<SkillDashAction>(s.hero) && near(dash.Pos, {1.8f, 2.4f, 0}) && dash.AfterSkillId == 9 &&
              dash.PrevTarget == s.foe;
     }},
    {{A::Transport}, [](Stage& s) { return near(only(s.list<CreatureEvents>(s.hero))->ParamFloat3, s.foePos); }},
    {{A::StopMove, 2, 1, 1, 1},
     [](Stage& s) {
       return s.world.isEnabled<DisableMoveTag>(s.hero) && s.world.get<DisableMoveTag>(s.hero)->DestroyDelay == 2 &&
              s.world.isEnabled<DisableHitForceTag>(s.hero) && told(s, s.hero, ECreatureEvent::DisableAutoTarget, 1) &&
              told(s, s.hero, ECreatureEvent::BanTurn, 1);
     }},
    {{A::DisableAutoTarget, 1}, [](Stage& s) { return told(s, s.hero, ECreatureEvent::DisableAutoTarget, 1); }},
    {{A::AddScale, 0.5f}, [](Stage& s) { return told(s, s.hero, ECreatureEvent::AddScale, 0.5f); }},
    {{A::PauseFps, 1}, [](Stage& s) { return told(s, s.hero, ECreatureEvent::PauseFps, 1); }},
    {{A::AddViewRange, 0.5f}, [](Stage& s) { return told(s, s.hero, ECreatureEvent::AddViewRange, 0.5f); }},
    {{A::AddViewRange, 0.5f}, [](Stage& s) { return s.list<CreatureEvents>(s.foe).empty(); }, true},
    {{A::ViewRangeColor, 1, 0.5f}, [](Stage& s) { return told(s, s.hero, ECreatureEvent::ViewRangeColor, 1, 0.5f); }},
    {{A::Blind, 1}, [](Stage& s) { return told(s, s.hero, ECreatureEvent::Blind, 1); }},

    // ---- guns, and enemies around
    {{A::AddClip, 3.9f},
     [](Stage& s) {
       return only(s.list<GunEvents>(s.gun))->Type == EGunEvent::AddClip && s.list<GunEvents>(s.gun)[0].Param1 == 3;
     }},
    {{A::BanShoot, 1},
     [](Stage& s) { return s.creature(s.hero).DisableShoot && s.world.isEnabled<GunStopShootTag>(s.gun); }},
    {{A::Taunt, 1, 3},
     [](Stage& s) {
       return s.world.isEnabled<ForceTargetTag>(s.foe) && near(s.world.get<ForceTargetTag>(s.foe)->Target, s.foePos);
     }},
    {{A::AbsorbEnemy, 3, 5, 2, 0.5f},
     [](Stage& s) {
       const auto& pull = *s.world.get<AttackerAbsorbTag>(s.hero);
       return s.world.isEnabled<AttackerAbsorbTag>(s.hero) && pull.Radius == 3 && pull.Speed == 5 &&
              pull.ContTime == 2 && pull.Interval == 0.5f;
     }},
    {{A::DestroyViewRangeBullet},
     [](Stage& s) { return s.world.pendingDestroy(s.nearBullet) && !s.world.pendingDestroy(s.farBullet); }},
    {{A::TheWorld, 2.7f, 50},
     [](Stage& s) {
       const auto& freeze = *s.world.singleton<GlobalMonsterPause>();
       return freeze.InMonsterPause && freeze.PauseMonsterTag && freeze.ContTime == 2 && freeze.SoundId == 50;
     }},

    // ---- skills, creatures and drops
    {{A::CastSkill, 9, 0.5f},
     [](Stage& s) {
       const auto* cast = only(s.requests<CreateSkillBuffer>());
       return cast && cast->IsFromSkill && cast->CastDelay == 0.5f && cast->Recursion == 1 &&
              cast->RootSkillId == Stage::kSkill && cast->PrevTarget.Target == s.foe;
     }},
    {{A::BindSkill, 9},
     [](Stage& s) { return only(s.requests<CreateSkillBuffer>()) && !s.requests<CreateSkillBuffer>()[0].IsFromSkill; }},
    {{A::UnbindSkill, 9},
     [](Stage& s) {
       return only(s.requests<CreateSkillBuffer>())->Remove && s.requests<CreateSkillBuffer>()[0].SkillId == 9;
     }},
    {{A::SummonMonster, 60},
     [](Stage& s) { return summon(s) && summon(s)->MonsterId == 60 && summon(s)->DelayDestroy == 0; }},
    {{A::SummonMonster, 60, 1}, [](Stage& s) { return summon(s) && summon(s)->DelayDestroy == Stage::kReload; }},
    {{A::SummonSelf, 0.5f, 8},
     [](Stage& s) {
       return summon(s) && summon(s)->MonsterId == Stage::kMonster && summon(s)->Parent == s.foe &&
              summon(s)->DelayDestroy == 8 && summon(s)->BSetType;
     },
     true},
    {{A::CreateMonster, 60, 2},
     [](Stage& s) {
       const auto* monsters = only(s.requests<CreateMonsterBuffer>());
       return monsters && monsters->Count == 2 && monsters->HpFac == 1 && near(monsters->BornPos, s.foePos);
     }},
    {{A::SpawnFormation, 60, 2, 1, 1.5f, 4, 5, 6},
     [](Stage& s) {
       const auto* formation = only(s.requests<SpawnFormationBuffer>());
       return formation && formation->Shape == ESpawnShape::Rectangle && formation->Hp == 2 && formation->BanDrop;
     }},
    {{A::DropItem, 70, 0}, [](Stage& s) { return only(s.requests<DropItemCreateBuffer>())->Count == 1; }},

    // ---- seen and heard
    {{A::PlayMasterRim, 0.5f}, [](Stage& s) { return shown(s, EHybridEvent::PlayMasterRim, 0.5f); }},
    {{A::PlayShootAni, 2}, [](Stage& s) { return shown(s, EHybridEvent::PlayShoot, 2); }},
    {{A::PlayShootAni2, 1}, [](Stage& s) { return shown(s, EHybridEvent::PlayShoot2, 1); }},
    {{A::PlayAtkAni}, [](Stage& s) { return shown(s, EHybridEvent::MonsterEnterAtk); }},
    {{A::ExitAtkAni}, [](Stage& s) { return shown(s, EHybridEvent::MonsterExitAtk); }},
    {{A::SetMasterActive, 1}, [](Stage& s) { return shown(s, EHybridEvent::Active, 1); }},
    {{A::PlaySound, 50}, [](Stage& s) { return only(s.requests<PlaySoundBuffer>())->SoundId == 50; }},
    {{A::CameraShake, 4},
     [](Stage& s) {
       return s.world.isEnabled<PlayCameraShakeTag>(s.global()) &&
              s.world.get<PlayCameraShakeTag>(s.global())->Type == ECameraShake::Big;
     }},
    {{A::UI_ActiveSkillDebris, 2.5f, 3}, [](Stage& s) { return noticed(s, EEventCommand::UI_GetSkillDebris, 2.5, 3); }},
    {{A::UI_ActiveFireKill, 2.9f, 5}, [](Stage& s) { return noticed(s, EEventCommand::UpdateFireKill, 2, 5); }},
    {{A::UI_ActiveBloodSkill, 2, 5}, [](Stage& s) { return noticed(s, EEventCommand::UpdateBloodKill, 2, 5); }},
    {{A::UI_AddSkillLayerIcon}, [](Stage& s) { return noticed(s, EEventCommand::AddSkillLayerIcon, Stage::kSkill); }},
};

TEST(Actions, EachDoesWhatItSays) {
  std::set<A> reached;
  for (const Case& c : kCases) {
    Stage stage;
    stage.giveSkill(c.byFoe ? stage.foe : stage.hero, {.Target = {ESkillTarget::NearEnemy, 10}, .End1 = c.action});
    stage.frames(Stage::kToAction);
    EXPECT_TRUE(c.done(stage)) << enumName(c.action.Action) << " " << c.action.Param1;
    reached.insert(c.action.Action);
  }
  EXPECT_EQ(reached.size(), static_cast<std::size_t>(A::CameraShake));
}

TEST(Actions, WhoAimsAtHimselfShootsWhereHeLooks) {
  const SkillActionConfig shots[] = {{A::ShootBullet, Stage::kBullet},
                                     {A::ShootBulletMuzzle, Stage::kBullet, 0, 8},
                                     {A::ShootLaser, 0, Stage::kBullet, 0, 8, 2}};
  for (const SkillActionConfig& shot : shots) {
    Stage stage;
    const vec3 facing{0, -1, 0};
    stage.creature(stage.foe).FaceForward = facing;
    stage.giveSkill(stage.foe, {.Target = {ESkillTarget::Self}, .End1 = shot});
    stage.seconds(0.3f);
    float ahead = 0;
    stage.world.each<BulletProperties, LocalTransform>([&](const BulletProperties&, const LocalTransform& place) {
      ahead = std::max(ahead, glm::dot(place.position - stage.foePos, facing));
    });
    EXPECT_GT(ahead, 1) << enumName(shot.Action);
  }
}

// A second hold, which says nothing of turning and aiming, must not make the first one's last for ever.
TEST(Actions, TurningAndAimingReturnAfterOverlappingHolds) {
  Stage stage;
  const auto hold = [&](int skill, float seconds, float alsoAimAndTurn) {
    stage.giveSkill(stage.foe, {.Id = skill,
                                .Target = {ESkillTarget::Self},
                                .End1 = {ESkillAction::StopMove, seconds, 0, alsoAimAndTurn, alsoAimAndTurn}});
    stage.frames(10);
  };
  hold(1, 0.5f, 1);
  EXPECT_TRUE(stage.creature(stage.foe).BanTurn);
  EXPECT_TRUE(stage.creature(stage.foe).DisableAutoTarget2);
  hold(2, 0.5f, 0);
  stage.seconds(1);
  EXPECT_FALSE(stage.creature(stage.foe).BanTurn);
  EXPECT_FALSE(stage.creature(stage.foe).DisableAutoTarget2);
}

} // namespace
