// The triggers that answer something that has happened in the battle. A parameter that picks an id lets everything
// through when it is 0.
#include "engine/base/maths.h"
#include "game/combat/actors/buff_helper.h"
#include "game/combat/actors/gun_helper.h"
#include "game/combat/hero/hero.h"
#include "game/combat/hero/skills/skill_trigger_system.h"
#include "game/combat/world/creature.h"
#include "game/combat/world/enums.h"
#include "game/shell/data_transfer.h"

namespace Combat {
namespace {

bool matches(float wanted, int value) { return toInt(wanted) == 0 || toInt(wanted) == value; }

bool count(const SkillMoment& m, int needed, int added = 1) {
  return SkillTriggerSystem::CalcCountAndProb(m.world, m.tag, needed, m.config.Trigger.Param1, added);
}

bool carries(const SkillMoment& m, Entity creature, float buffType) {
  return toInt(buffType) == 0 ||
         BuffHelper::CheckHasBuffType(m.world, static_cast<BuffType>(toInt(buffType)), creature);
}

bool onHit(const SkillMoment& m) {
  const float pause = m.config.Trigger.Param1;
  if (pause <= 0) return true;
  if (m.now - m.tag.CacheTime <= pause) return false;
  m.tag.CacheTime = m.now;
  return true;
}

bool bulletHitEnemy(const SkillMoment& m, const SkillTriggerData& event) {
  const SkillTriggerConfig& p = m.config.Trigger;
  if (event.RootSkillId == m.tag.RootSkillId) return false; // its own bullets
  if (event.IsSummon && toInt(p.Param7) != 1) return false;
  if (event.BoolValue1 && toInt(p.Param4) != 1) return false;
  if (!matches(p.Param3, event.BulletId) || !carries(m, event.EntityValue, p.Param6)) return false;
  if (const int clip = toInt(p.Param8); clip >= 1) {
    const GunProperties* gun = GunHelper::GetGun(m.world, m.tag.Master);
    if (!gun || gun->MaxClip <= clip) return false;
  }
  return count(m, toInt(p.Param2));
}

bool addBuffToEnemy(const SkillMoment& m, const SkillTriggerData& event) {
  const SkillTriggerConfig& p = m.config.Trigger;
  if (event.IntValue1 != toInt(p.Param2)) return false;
  if (toInt(p.Param3) == 1) {
    const auto* creature = m.world.get<CreatureProperties>(event.EntityValue);
    if (!creature || creature->Type != ECreatureType::Small) return false;
  }
  if (const int buffId = toInt(p.Param5); buffId >= 1) {
    if (!BuffHelper::CheckHasBuffId(m.world, buffId, event.EntityValue)) return false;
    const int layers = toInt(p.Param6);
    if (layers >= 1 && BuffHelper::GetBuffLayer(m.world, buffId, event.EntityValue) < layers) return false;
  }
  return count(m, 1);
}

bool killEnemy(const SkillMoment& m, const SkillTriggerData& event) {
  const SkillTriggerConfig& p = m.config.Trigger;
  if (p.Param5 >= 1 && event.IntValue2 == toInt(p.Param5)) return false;
  if (!carries(m, event.EntityValue, p.Param2)) return false;
  const auto source = static_cast<EDamageFrom>(event.IntValue1);
  if (toInt(p.Param3) >= 1 && (source == EDamageFrom::Bullet || source == EDamageFrom::SkillBullet) &&
      event.BulletId != toInt(p.Param3))
    return false;
  const int needed = toInt(p.Param4);
  const bool fires = count(m, needed);
  const int shown = toInt(p.Param8);
  if ((shown == 1 || shown == 2) && m.world.get<LocalPlayerTag>(m.tag.Master)) {
    const auto notice = shown == 1 ? EEventCommand::UpdateFireKill : EEventCommand::UpdateBloodKill;
    m.world.frameEnd.append(m.tag.Master, UIUpdateBuffer{notice, m.tag.TriggerCounter, static_cast<double>(needed)});
  }
  return fires;
}

// Crossing a share of the hit points, or a number of them.
bool hpFell(const SkillTriggerConfig& p, const SkillTriggerData& event) {
  if (p.Param1 > 0) return event.BeforePercent > p.Param1 && p.Param1 >= event.AfterPercent;
  return p.Param2 > 0 && event.BeforeValue > p.Param2 && p.Param2 >= event.AfterValue;
}

bool hpRose(const SkillTriggerConfig& p, const SkillTriggerData& event) {
  if (p.Param1 > 0) return event.BeforePercent < p.Param1 && p.Param1 <= event.AfterPercent;
  return p.Param2 > 0 && event.BeforeValue < p.Param2 && p.Param2 <= event.AfterValue;
}

bool hpLost(const SkillMoment& m, const SkillTriggerData& event) {
  if (event.AfterValue >= event.BeforeValue) return false;
  const float needed = m.config.Trigger.Param2;
  const auto* master = m.world.get<CreatureProperties>(m.tag.Master);
  if (needed > 0 && master && master->MaxHp > 0) {
    m.tag.SumFlag += (event.BeforeValue - event.AfterValue) / master->MaxHp;
    if (m.tag.SumFlag < needed) return false;
    m.tag.SumFlag = 0;
  }
  return count(m, 1);
}

bool answers(const SkillMoment& m, const SkillTriggerData& event) {
  const SkillTriggerConfig& p = m.config.Trigger;
  switch (p.Method) {
  case ESkillTrigger::OnHit: return onHit(m);
  case ESkillTrigger::BulletHitEnemy: return bulletHitEnemy(m, event);
  case ESkillTrigger::SummonHitEnemy: return matches(p.Param2, event.IntValue1) && count(m, 1);
  case ESkillTrigger::OnShootBulletCount:
  case ESkillTrigger::OnAddClip: return count(m, toInt(p.Param2), event.IntValue1);
  case ESkillTrigger::AddBuffToEnemy: return addBuffToEnemy(m, event);
  case ESkillTrigger::KillEnemy: return killEnemy(m, event);
  case ESkillTrigger::KillEnemyViaBuff: return event.IntValue1 == toInt(p.Param2) && count(m, toInt(p.Param3));
  case ESkillTrigger::AfterSkillCast: return event.IntValue1 == toInt(p.Param1);
  case ESkillTrigger::OnHpLessThan: return hpFell(p, event);
  case ESkillTrigger::OnHpMoreThan: return hpRose(p, event);
  case ESkillTrigger::OnHpLoss: return hpLost(m, event);
  case ESkillTrigger::OnMove1M:
  case ESkillTrigger::OnPickupExp:
  case ESkillTrigger::OnPickupGold:
  case ESkillTrigger::OnLevelUp:
  case ESkillTrigger::OnShieldBreak:
  case ESkillTrigger::OnCrit:
  case ESkillTrigger::OnSummonCrit: return count(m, toInt(p.Param2));
  case ESkillTrigger::OnPickHp: return toInt(p.Param1) != 1 || event.BoolValue1;
  case ESkillTrigger::OnRevive:
  case ESkillTrigger::OnHeartToBlackCure: return true;
  case ESkillTrigger::OnBulletBounce:
    return matches(p.Param2, event.BulletId) && (toInt(p.Param3) != 1 || event.BoolValue1) && count(m, 1);
  case ESkillTrigger::OnBulletPene:
  case ESkillTrigger::OnBulletExplosion:
  case ESkillTrigger::OnTrapTrigger: return matches(p.Param2, event.BulletId) && count(m, 1);
  case ESkillTrigger::OnSummonMonster:
    return (toInt(p.Param3) <= 0 || event.IntValue1 == toInt(p.Param3)) && count(m, toInt(p.Param2));
  case ESkillTrigger::OnDotHitEnemy: return event.IntValue1 == toInt(p.Param1);
  case ESkillTrigger::OnShootLastBullet:
  case ESkillTrigger::OnReload:
  case ESkillTrigger::AfterReload:
  case ESkillTrigger::AfterCure:
  case ESkillTrigger::OnDead: return count(m, 1);
  default: return false;
  }
}

// What the firing tells the choice of targets.
SkillTargetTags handOn(const SkillMoment& m, const SkillTriggerData& event) {
  switch (m.config.Trigger.Method) {
  case ESkillTrigger::BulletHitEnemy:
  case ESkillTrigger::SummonHitEnemy:
  case ESkillTrigger::AddBuffToEnemy:
  case ESkillTrigger::KillEnemy:
  case ESkillTrigger::KillEnemyViaBuff:
  case ESkillTrigger::OnCrit:
  case ESkillTrigger::OnSummonCrit:
  case ESkillTrigger::OnSummonMonster:
  case ESkillTrigger::OnDotHitEnemy: return {.EntityValue = event.EntityValue};
  case ESkillTrigger::OnShootBulletCount:
  case ESkillTrigger::OnBulletBounce:
  case ESkillTrigger::OnBulletPene:
  case ESkillTrigger::OnBulletExplosion: return {.PosValue = event.Pos};
  case ESkillTrigger::AfterSkillCast: return {.PosValue = event.Pos, .CastDelay = m.config.Trigger.Param2};
  default: return {};
  }
}

// A gun that runs dry or reloads does so once, however often it is told.
bool oncePerFrame(ESkillTrigger method) {
  return method == ESkillTrigger::OnShootLastBullet || method == ESkillTrigger::OnReload ||
         method == ESkillTrigger::AfterReload;
}

} // namespace

void answerEvents(const SkillMoment& m, const List<SkillTriggerData>& events) {
  const SkillTriggerConfig& params = m.config.Trigger;
  for (const SkillTriggerData& event : events) {
    if (answers(m, event)) {
      if (params.Method == ESkillTrigger::AfterSkillCast && toInt(params.Param3) == 1) {
        m.tag.StartInfo.StartEntity = event.EntityValue;
        m.tag.StartInfo.StartPos = event.Pos;
      }
      m.fire(handOn(m, event));
    }
    if (oncePerFrame(params.Method)) return;
  }
}

} // namespace Combat
