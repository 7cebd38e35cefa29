// Skill triggers that depend on time, and the removal of finished skills.
#include "game/combat/hero/skills/skill_trigger_system.h"

#include "engine/base/log.h"
#include "engine/base/log_context.h"
#include "engine/base/maths.h"
#include "engine/base/text.h"
#include "engine/ecs/transform.h"
#include "game/combat/actors/buff_helper.h"
#include "game/combat/actors/states.h"
#include "game/combat/hero/skills/skill_helper.h"
#include "game/combat/monsters/monsters.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/cache_helper.h"
#include "game/shell/data_transfer.h"

namespace Combat {
namespace {

// Seconds until a finished skill is removed, because its bullets and delayed actions may still need it.
constexpr float kGracePeriod = 5;

void endSkill(const TriggerContext& m) {
  m.tag.IsOver = true;
  m.tag.OverTime = m.now;
}

// Returns whether the trigger needs an update every frame. The others sleep until the next event.
bool runsByTime(ESkillTrigger method) {
  return method == ESkillTrigger::Delay || method == ESkillTrigger::Interval || method == ESkillTrigger::PressKey ||
         method == ESkillTrigger::OnNearbyHatred;
}

bool hasWork(World& world, Entity skill) {
  const auto holds = [](const auto* list) { return list && !list->empty(); };
  return holds(world.get<List<SkillTargetTags>>(skill)) || holds(world.get<List<SkillTargetBuffer>>(skill)) ||
         holds(world.get<List<SkillEndBuffer>>(skill)) || holds(world.get<List<SkillActionBuffer>>(skill));
}

void removeWhenDone(const TriggerContext& m) {
  const float since = std::max(m.tag.CreateTime, m.tag.OverTime);
  if (m.now - since <= kGracePeriod || hasWork(m.world, m.skill)) return;
  RequestDestroy(m.world, m.skill);
}

void showCooldown(const TriggerContext& m, EEventCommand command, float passed, float total) {
  if (m.world.get<LocalPlayerTag>(m.tag.Master))
    m.world.frameEnd.append(m.tag.Master, UIUpdateBuffer{command, passed, total});
}

// Returns an interval in seconds after its frequency has changed by `factor`.
float scaleInterval(float seconds, float factor) {
  return seconds > 0 ? 1 / BuffHelper::CalcFactor(1 / seconds, factor) : seconds;
}

struct OnCreate {
  float HpShare = 0; // only if the master has at most this share of its hit points; 0: always
  FIELDS(OnCreate, HpShare)
};
void run(const TriggerContext& m, const OnCreate& p) {
  const auto* master = m.world.get<CreatureProperties>(m.tag.Master);
  if (p.HpShare <= 0 || (master && master->CurHp / master->MaxHp <= p.HpShare)) m.fire();
  m.tag.IsOver = true;
}

struct Delay {
  float Seconds = 0;
  FIELDS(Delay, Seconds)
};
void run(const TriggerContext& m, const Delay& p) {
  if (m.now - m.tag.CreateTime < p.Seconds) return;
  m.fire();
  endSkill(m);
}

struct Interval {
  float Period = 0, FirstWait = 0;
  bool WithShield = false; // only while the master has one
  FIELDS(Interval, Period, FirstWait, WithShield)
};
void run(const TriggerContext& m, const Interval& p) {
  if (p.WithShield) {
    const auto* master = m.world.get<CreatureProperties>(m.tag.Master);
    if (!master || master->Shield.Value <= 0) return;
  }
  const float frequency =
      BuffHelper::GetBuffResult(m.world, m.tag.Master, BuffType::SkillTriggerInterval, {.checkInt = m.tag.Id})
          .AddFactor;
  const float firstWait = scaleInterval(p.FirstWait, frequency);
  if (const float age = m.now - m.tag.CreateTime; age < firstWait)
    return showCooldown(m, EEventCommand::SetSkillCdAuto, age, firstWait);

  m.tag.CdTimer -= m.deltaTime;
  float period = scaleInterval(p.Period, BuffHelper::GetSummonAtkSpeedFactor(m.world, m.tag.Master));
  period = scaleInterval(period, frequency);
  if (m.tag.CdTimer <= 0) {
    m.tag.CdTimer = period;
    m.fire();
  }
  showCooldown(m, EEventCommand::SetSkillCdAuto, period - m.tag.CdTimer, period);
}

struct PressKey {
  float Cooldown = 0;
  FIELDS(PressKey, Cooldown)
};
void run(const TriggerContext& m, const PressKey& p, const List<SkillTriggerData>& events) {
  float cooldown =
      p.Cooldown +
      BuffHelper::GetBuffResult(m.world, m.tag.Master, BuffType::SkillPressKeyCd, {.checkInt = m.tag.Id}).AddValue;
  if (cooldown <= 0) cooldown = 1;
  if (m.tag.CdTimer > 0) m.tag.CdTimer -= m.deltaTime;
  showCooldown(m, EEventCommand::SetSkillCd, cooldown - m.tag.CdTimer, cooldown);
  if (m.tag.CdTimer > 0) return;
  for (const SkillTriggerData& event : events)
    if (event.Type == ESkillTrigger::PressKey) {
      m.tag.CdTimer = cooldown;
      return m.fire();
    }
}

struct OnNearbyHatred {
  float Chance = 0; // 0 counts as 1
  float Distance = 0, Pause = 0, FirstWait = 0;
  FIELDS(OnNearbyHatred, Chance, Distance, Pause, FirstWait)
};
void run(const TriggerContext& m, const OnNearbyHatred& p) {
  if (m.now - m.tag.CreateTime < p.FirstWait) return;
  m.tag.CdTimer -= m.deltaTime;
  if (m.tag.CdTimer > 0) return;
  const auto* target = m.world.get<MonsterTarget>(m.tag.Master);
  const auto* transform = m.world.get<WorldTransform>(m.tag.Master);
  if (!target || !target->HasTarget || !transform) return;
  if (glm::length(target->Pos - transform->position) > p.Distance) return;
  m.tag.CdTimer = p.Pause;
  if (m.world.singleton<RandomSeeds>()->unit() < (p.Chance > 0 ? p.Chance : 1)) m.fire();
}

// Returns false if the skill can sleep until the next event.
bool evaluate(const TriggerContext& m, const List<SkillTriggerData>& events) {
  const ESkillTrigger method = m.config.Trigger.Method;
  if (method == ESkillTrigger::PressKey && !m.world.get<LocalPlayerTag>(m.tag.Master)) {
    log(Log::Error, "指令触发技能PressKey 只能给主角使用");
    return false;
  }
  if (method > ESkillTrigger::OnDotHitEnemy) {
    log(Log::Error, formatText("配置了不存在的SkillTrigger:{0}", static_cast<int>(method)));
    return false;
  }
  switch (method) {
  case ESkillTrigger::OnCreate: run(m, m.params<OnCreate>()); break;
  case ESkillTrigger::Delay: run(m, m.params<Delay>()); break;
  case ESkillTrigger::Interval: run(m, m.params<Interval>()); break;
  case ESkillTrigger::PressKey: run(m, m.params<PressKey>(), events); break;
  case ESkillTrigger::OnNearbyHatred: run(m, m.params<OnNearbyHatred>()); break;
  default: answerEvents(m, events);
  }
  return m.tag.IsOver || runsByTime(method);
}

} // namespace

bool SkillTriggerSystem::CalcCountAndProb(World& world, SkillTag& tag, int neededCount, float probability, int added) {
  tag.TriggerCounter += static_cast<float>(added);
  if (tag.TriggerCounter < static_cast<float>(neededCount)) return false;
  tag.TriggerCounter = 0;
  return world.singleton<RandomSeeds>()->unit() < (probability > 0 ? probability : 1);
}

void SkillTriggerSystem::run(World& world) {
  const GlobalTime& time = *world.singleton<GlobalTime>();
  const bool frozen = world.singleton<GlobalMonsterPause>()->InMonsterPause;

  world.each<List<SkillTriggerData>, SkillTag>([&](Entity skill, List<SkillTriggerData>& events, SkillTag& tag) {
    const SkillConfig* config = CacheHelper::GetSkillConfig(world, tag.Id);
    if (!config) return;
    if (frozen) {
      const auto* master = world.get<CreatureProperties>(tag.Master);
      if (master && master->AtkValue.Team == ETeamId::Monster) return;
    }
    const LogContext source("Skill", tag.Id, enumName(config->Trigger.Method));
    const TriggerContext context{world, skill, tag, *config, time.Time, FrameDelta(world)};
    if (tag.IsOver) return removeWhenDone(context);
    if (tag.StartInfo.IsFromSkill) {
      context.fire();
      tag.IsOver = true;
      return;
    }
    if (world.isEnabled<SkillAutoShootAllBullet>(tag.Master) &&
        SkillHelper::CheckSkillEndContains(*config, ESkillAction::ShootAllBullet))
      return;
    const bool again = evaluate(context, events);
    events.clear();
    if (!again) world.setEnabled<List<SkillTriggerData>>(skill, false);
  });
}

} // namespace Combat
