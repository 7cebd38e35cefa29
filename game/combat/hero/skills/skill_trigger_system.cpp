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

// Seconds for which a finished skill is kept, because its bullets and delayed actions may still need it.
constexpr float kGracePeriod = 5;

// Marks the skill as over and records the moment, so that removeWhenDone counts the grace period
// from the end of the skill and not from its creation.
void endSkill(const TriggerContext& c) {
  c.tag.IsOver = true;
  c.tag.OverTime = c.now;
}

// Returns whether the trigger needs an update every frame. Other triggers are updated only when an event arrives.
bool runsByTime(ESkillTrigger method) {
  return method == ESkillTrigger::Delay || method == ESkillTrigger::Interval || method == ESkillTrigger::PressKey ||
         method == ESkillTrigger::OnNearbyHatred;
}

// A missing list counts as empty, so a skill needs none of the four lists to be removable.
bool hasWork(World& world, Entity skill) {
  const auto holds = [](const auto* list) { return list && !list->empty(); };
  return holds(world.get<List<SkillTargetTags>>(skill)) || holds(world.get<List<SkillTargetBuffer>>(skill)) ||
         holds(world.get<List<SkillEndBuffer>>(skill)) || holds(world.get<List<SkillActionBuffer>>(skill));
}

// Called once a skill is over. Code that sets only IsOver leaves OverTime alone, so the later of
// the two times counts: created at 10 and ended at 18, a skill stays until the time exceeds 23,
// and longer while hasWork finds entries.
void removeWhenDone(const TriggerContext& c) {
  const float since = std::max(c.tag.CreateTime, c.tag.OverTime);
  if (c.now - since <= kGracePeriod || hasWork(c.world, c.skill)) return;
  RequestDestroy(c.world, c.skill);
}

void showCooldown(const TriggerContext& c, EEventCommand command, float passed, float total) {
  if (c.world.get<LocalPlayerTag>(c.tag.Master))
    c.world.frameEnd.append(c.tag.Master, UIUpdateBuffer{command, passed, total});
}

// Returns an interval in seconds after its frequency has changed by `factor`.
float scaleInterval(float seconds, float factor) {
  // The factor applies to casts per second, so the interval is inverted, scaled and inverted back:
  // 2 seconds are 0.5 casts per second, and if CalcFactor makes that 1, the result is 1 second. An
  // interval of 0 is returned unchanged, which avoids a division by zero.
  return seconds > 0 ? 1 / BuffHelper::CalcFactor(1 / seconds, factor) : seconds;
}

struct OnCreate {
  float HpShare = 0; // only if the master has at most this share of its hit points; 0: always
  FIELDS(OnCreate, HpShare)
};
// The condition is checked once, because the skill is over whether it fires or not. With HpShare
// 0.25, a master with 25 of 100 hit points passes and one with 26 does not.
void run(const TriggerContext& c, const OnCreate& p) {
  const auto* master = c.world.get<CreatureProperties>(c.tag.Master);
  if (p.HpShare <= 0 || (master && master->CurHp / master->MaxHp <= p.HpShare)) c.fire();
  c.tag.IsOver = true;
}

struct Delay {
  float Seconds = 0;
  FIELDS(Delay, Seconds)
};
void run(const TriggerContext& c, const Delay& p) {
  if (c.now - c.tag.CreateTime < p.Seconds) return;
  c.fire();
  endSkill(c);
}

struct Interval {
  float Period = 0, FirstWait = 0; // seconds between two casts, and before the first one
  bool WithShield = false;         // only while the master has a shield
  FIELDS(Interval, Period, FirstWait, WithShield)
};
// Without a shield the method returns before CdTimer changes, so the wait between casts pauses,
// while FirstWait goes on because it is measured from CreateTime.
void run(const TriggerContext& c, const Interval& p) {
  if (p.WithShield) {
    const auto* master = c.world.get<CreatureProperties>(c.tag.Master);
    if (!master || master->Shield.Value <= 0) return;
  }
  const float frequencyBonus =
      BuffHelper::GetBuffResult(c.world, c.tag.Master, BuffType::SkillTriggerInterval, {.checkInt = c.tag.Id})
          .AddFactor;
  const float firstWait = scaleInterval(p.FirstWait, frequencyBonus);
  if (const float age = c.now - c.tag.CreateTime; age < firstWait)
    return showCooldown(c, EEventCommand::SetSkillCdAuto, age, firstWait);

  c.tag.CdTimer -= c.deltaTime;
  float period = scaleInterval(p.Period, BuffHelper::GetSummonAtkSpeedFactor(c.world, c.tag.Master));
  period = scaleInterval(period, frequencyBonus);
  // The timer restarts at the full period and drops any overshoot, so a long frame yields at most
  // one cast. A bonus that changes during a wait affects only the length of the next one.
  if (c.tag.CdTimer <= 0) {
    c.tag.CdTimer = period;
    c.fire();
  }
  // CdTimer counts down, but the display gets the elapsed time: with a period of 2 and 0.5 left,
  // that is 1.5 of 2.
  showCooldown(c, EEventCommand::SetSkillCdAuto, period - c.tag.CdTimer, period);
}

struct PressKey {
  float Cooldown = 0;
  FIELDS(PressKey, Cooldown)
};
void run(const TriggerContext& c, const PressKey& p, const List<SkillTriggerData>& events) {
  float cooldown =
      p.Cooldown +
      BuffHelper::GetBuffResult(c.world, c.tag.Master, BuffType::SkillPressKeyCd, {.checkInt = c.tag.Id}).AddValue;
  // A buff can shorten the cooldown but not remove it: a Cooldown of 3 with an AddValue of -3
  // gives 1 second.
  if (cooldown <= 0) cooldown = 1;
  if (c.tag.CdTimer > 0) c.tag.CdTimer -= c.deltaTime;
  showCooldown(c, EEventCommand::SetSkillCd, cooldown - c.tag.CdTimer, cooldown);
  // Key presses during the cooldown are lost, because SkillTriggerSystem::run clears the events
  // after this call.
  if (c.tag.CdTimer > 0) return;
  for (const SkillTriggerData& event : events)
    if (event.Type == ESkillTrigger::PressKey) {
      c.tag.CdTimer = cooldown;
      return c.fire();
    }
}

struct OnNearbyHatred {
  float Chance = 0; // 0 counts as 1
  // Distance: maximum distance to the target; Pause: seconds between two casts; FirstWait: seconds before the first
  // one.
  float Distance = 0, Pause = 0, FirstWait = 0;
  FIELDS(OnNearbyHatred, Chance, Distance, Pause, FirstWait)
};
void run(const TriggerContext& c, const OnNearbyHatred& p) {
  if (c.now - c.tag.CreateTime < p.FirstWait) return;
  c.tag.CdTimer -= c.deltaTime;
  if (c.tag.CdTimer > 0) return;
  // Without a target in range the timer stays at or below 0, so the skill tries again in the next
  // frame and not after another Pause.
  const auto* target = c.world.get<MonsterTarget>(c.tag.Master);
  const auto* transform = c.world.get<WorldTransform>(c.tag.Master);
  if (!target || !target->HasTarget || !transform) return;
  if (glm::length(target->Pos - transform->position) > p.Distance) return;
  // The pause starts before the roll, so a failed roll costs it too: with Chance 0.25 and Pause 2,
  // the skill rolls about every 2 seconds and casts about every 8 on average.
  c.tag.CdTimer = p.Pause;
  if (c.world.singleton<RandomSeeds>()->unit() < (p.Chance > 0 ? p.Chance : 1)) c.fire();
}

// Returns false if the skill can sleep until the next event.
bool evaluate(const TriggerContext& c, const List<SkillTriggerData>& events) {
  const ESkillTrigger method = c.config.Trigger.Method;
  if (method == ESkillTrigger::PressKey && !c.world.get<LocalPlayerTag>(c.tag.Master)) {
    log(Log::Error, "指令触发技能PressKey 只能给主角使用");
    return false;
  }
  // Has to precede the switch, whose default would pass an unknown value on to fireForEvents.
  if (method > ESkillTrigger::OnDotHitEnemy) {
    log(Log::Error, formatText("配置了不存在的SkillTrigger:{0}", static_cast<int>(method)));
    return false;
  }
  switch (method) {
  case ESkillTrigger::OnCreate: run(c, c.params<OnCreate>()); break;
  case ESkillTrigger::Delay: run(c, c.params<Delay>()); break;
  case ESkillTrigger::Interval: run(c, c.params<Interval>()); break;
  case ESkillTrigger::PressKey: run(c, c.params<PressKey>(), events); break;
  case ESkillTrigger::OnNearbyHatred: run(c, c.params<OnNearbyHatred>()); break;
  default: fireForEvents(c, events);
  }
  // A finished skill has to stay awake even if its trigger listens to events, since it is removed
  // during a later visit.
  return c.tag.IsOver || runsByTime(method);
}

} // namespace

// The counter restarts at 0 even if the roll fails, and a surplus is dropped: with neededCount 3
// and a counter of 2, adding 5 gives 7, one roll and then 0.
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
    // During a monster pause, skills of the monster team are neither evaluated nor removed, and
    // their events stay in the list.
    if (frozen) {
      const auto* master = world.get<CreatureProperties>(tag.Master);
      if (master && master->AtkValue.Team == ETeamId::Monster) return;
    }
    const LogContext source("Skill", tag.Id, enumName(config->Trigger.Method));
    const TriggerContext context{world, skill, tag, *config, time.Time, FrameDelta(world)};
    if (tag.IsOver) return removeWhenDone(context);
    // Such a skill ignores its configured trigger and fires once. This comes before the next
    // check, so SkillAutoShootAllBullet does not hold it back.
    if (tag.StartInfo.IsFromSkill) {
      context.fire();
      tag.IsOver = true;
      return;
    }
    // Returns without clearing the events, so they are kept, and CdTimer stands still, until the
    // skill is evaluated again.
    if (world.isEnabled<SkillAutoShootAllBullet>(tag.Master) &&
        SkillHelper::CheckSkillEndContains(*config, ESkillAction::ShootAllBullet))
      return;
    const bool needsUpdate = evaluate(context, events);
    // Events count for one evaluation; left in the list, they could fire the trigger again in the
    // next frame.
    events.clear();
    if (!needsUpdate) world.setEnabled<List<SkillTriggerData>>(skill, false);
  });
}

} // namespace Combat
