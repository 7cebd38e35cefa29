// Chooses the targets of a fired trigger: creatures, or only positions.
#include "engine/base/log.h"
#include "engine/base/log_context.h"
#include "engine/base/maths.h"
#include "engine/base/text.h"
#include "engine/ecs/transform.h"
#include "game/combat/actors/buff_helper.h"
#include "game/combat/hero/skills.h"
#include "game/combat/hero/skills/skill_helper.h"
#include "game/combat/hero/skills/skill_systems.h"
#include "game/combat/monsters/formations.h"
#include "game/combat/monsters/monsters.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/cache_helper.h"
#include "game/combat/world/physics_helper.h"
#include "game/shell/math_helper.h"

namespace Combat {
namespace {

// Number of retries after the first attempt, so up to eight positions are drawn.
constexpr int kBornRandomTries = 7;

// Everything a target method needs for one fired trigger. It mostly holds references to data of
// the running loop, so it must not outlive that trigger. The reference to picked lets methods add
// to it although the context itself is const.
struct TargetContext {
  World& world;
  Entity skill;
  const SkillTag& tag;
  const SkillTargetConfig& params;
  const SkillTargetTags& trigger;
  vec3 start;                // position at which the skill starts
  FrameList<Entity>& picked; // enemies that this cast has already chosen
  float now;

  Random& random() const { return *world.singleton<RandomSeeds>(); }
  // Returns the entity's position, or null.
  const vec3* positionOf(Entity entity) const {
    const auto* transform = world.get<WorldTransform>(entity);
    return transform ? &transform->position : nullptr;
  }
  // A target without an entity is a mere position. The current time is stored with it, because
  // SkillCastSystem counts the delay from there.
  void addTarget(vec3 pos, Entity entity = {}) const {
    world.frameEnd.append(skill, SkillTargetBuffer{pos, entity, trigger.CastDelay, now});
  }
};

// A share of 0 gives min and a share of 1 gives max; 2, 6 and 0.25 give 3.
float lerp(float min, float max, float share) { return min + (max - min) * share; }

// Returns a position in a random direction from `centre`, `min` to `max` away.
vec3 scattered(const TargetContext& c, vec3 centre, float min, float max) {
  const vec3 direction = MathHelper::GetForwardByAngle(360 * c.random().unit());
  return centre + direction * lerp(min, max, c.random().unit());
}

// Adds one target per summon of the master. A Param1 of 0 accepts them all, another value only
// summons with that monster id.
void targetSummons(const TargetContext& c) {
  const auto* summons = c.world.get<List<SummonEntities>>(c.tag.Master);
  if (!summons) return;
  const int monsterId = toInt(c.params.Param1);
  for (const auto& [summon] : *summons) {
    const auto* monster = c.world.get<MonsterProperties>(summon);
    const vec3* pos = c.positionOf(summon);
    if (monster && pos && (monsterId == 0 || monster->Id == monsterId)) c.addTarget(*pos, summon);
  }
}

// Param2 has two meanings: with randomPoint it is the smallest distance of the point from the
// enemy, otherwise a value of 1 reduces the target to the enemy's position. If no enemy is found
// there is no target, yet the firing still counts.
void targetNearestEnemy(const TargetContext& c, bool randomPoint) {
  const Entity enemy = PhysicsHelper::GetNearestEnemy(c.world, c.tag.Master, c.start, c.params.Param1);
  const vec3* pos = c.positionOf(enemy);
  if (!pos) return;
  if (randomPoint) c.addTarget(scattered(c, *pos, c.params.Param2, c.params.Param3));
  else c.addTarget(*pos, toInt(c.params.Param2) == 1 ? Entity{} : enemy);
}

void targetCircle(const TargetContext& c) {
  const vec3* master = c.positionOf(c.tag.Master);
  if (!master) return;
  // At least one position is used, which also keeps the division below away from 0. A count of 4
  // gives the angles 0, 90, 180 and 270, around the master and not around the start of the skill.
  const int count = clampCount(std::max(1, toInt(c.params.Param2)), kMaxPerAction, c.tag.Id);
  for (int i = 0; i < count; ++i)
    c.addTarget(*master +
                MathHelper::GetCirclePos(360.0f / static_cast<float>(count) * static_cast<float>(i), c.params.Param1));
}

// Chooses a random enemy that this cast has not chosen yet. If Param3 is 1, a summon searches around its owner.
void targetRandomEnemy(const TargetContext& c) {
  Entity searcher = c.tag.Master;
  vec3 centre = c.start;
  bool forSummon = false;
  // The search moves to the owner only if the owner has a position; otherwise it stays with the
  // summon and the skill's start.
  if (const auto* summon = c.world.get<SummonParent>(c.tag.Master); summon && toInt(c.params.Param3) == 1)
    if (const vec3* owner = c.positionOf(summon->Value)) {
      searcher = summon->Value;
      centre = *owner;
      forSummon = true;
    }
  const int bannedBuffId = toInt(c.params.Param4);
  const auto fits = [&](Entity enemy) {
    const vec3* pos = c.positionOf(enemy);
    if (!pos || (bannedBuffId >= 1 && BuffHelper::CheckHasBuffId(c.world, bannedBuffId, enemy))) return false;
    // This ban applies only when a summon searches around its owner.
    if (forSummon && c.world.get<CreatureProperties>(enemy)->BanSummonTarget) return false;
    // The minimum distance is measured from the start of the skill, even if the search is centred
    // on the owner. Squares are compared, so no root is needed: with a Param1 of 3, an enemy 2.9
    // away gives 8.41, which is not above 9, and is rejected.
    const vec3 offset = *pos - c.start;
    return glm::dot(offset, offset) > c.params.Param1 * c.params.Param1 &&
           std::find(c.picked.begin(), c.picked.end(), enemy) == c.picked.end();
  };
  FrameList<Entity> candidates;
  for (const Entity enemy :
       PhysicsHelper::OverlapEnemies(c.world, searcher, centre, c.params.Param2, false, true, true))
    if (fits(enemy)) candidates.push(enemy);
  // Once all fitting enemies are picked, further rounds add nothing: a CastCount of 5 with three
  // enemies gives three targets.
  if (candidates.empty()) return;
  const Entity enemy = candidates[c.random().index(static_cast<uint32_t>(candidates.size()))];
  // The position can be used unchecked, because fits has rejected enemies without one.
  c.addTarget(*c.positionOf(enemy), enemy);
  c.picked.push(enemy);
}

void targetNearHero(const TargetContext& c) {
  const vec3* player = c.positionOf(LocalPlayer(c.world));
  if (!player) return;
  // The size is drawn once and sets both extents of the ellipse: from 4 to 8 with a share of 0.5
  // it is 6, which passes 3 and 6.
  const float size = lerp(c.params.Param1, c.params.Param2, c.random().unit());
  c.addTarget(CreatureHelper::RandomEllipsePosition(c.world, *player, size * 0.5f, size, 0));
}

void targetNearSpawnPoint(const TargetContext& c) {
  const auto* monster = c.world.get<MonsterProperties>(c.tag.Master);
  if (!monster) return;
  const float minDistance = c.params.Param3; // from the hero
  const vec3* player = minDistance > 0 ? c.positionOf(LocalPlayer(c.world)) : nullptr;
  const vec3 avoided = player ? *player : vec3(0);
  // Draws positions until one is far enough from the hero. The last attempt is accepted whatever
  // its distance, so the loop ends and a target is added. Without a minimum distance the first
  // position is taken.
  for (int tries = 0;; ++tries) {
    const float size = lerp(c.params.Param1, c.params.Param2, c.random().unit());
    const vec3 pos = CreatureHelper::RandomEllipsePosition(c.world, monster->BornPos, size * 0.5f, size, 0);
    if (minDistance <= 0 || tries == kBornRandomTries || glm::length(pos - avoided) >= minDistance)
      return c.addTarget(pos);
  }
}

// The member pointer selects which direction of the master is used, facing or movement. The
// distance is drawn between Param1 and Param2 and applied from the start of the skill, which need
// not be where the master is.
void targetAhead(const TargetContext& c, vec3 CreatureProperties::*forward, float turn) {
  const auto* master = c.world.get<CreatureProperties>(c.tag.Master);
  if (!master) return;
  const float distance = lerp(c.params.Param1, c.params.Param2, c.random().unit());
  const vec3 direction = master->*forward;
  const vec3 turned = turn == 0 ? direction : turn == 180 ? -direction : MathHelper::RotateAngle(direction, turn);
  c.addTarget(c.start + turned * distance);
}

void targetPrevious(const TargetContext& c) {
  if (!c.tag.StartInfo.IsFromSkill)
    return log(Log::Error,
               formatText("PrevTarget技能API,只能给从CastSkill放出的技能使用, 无法直接调用, SkillId:{0}", c.tag.Id));
  const SkillPrevTarget& previous = c.tag.PrevTarget;
  if (!previous.Enable)
    return log(Log::Error,
               formatText("PrevTarget技能API,找不到PrevTarget, 确认上一个技能是否有有效目标:{0}", c.tag.Id));
  // A Param1 of 1 asks for the recorded position even if the previous target still exists.
  // Otherwise the target is followed to where it is now, and the recorded position serves only if
  // it has none any more.
  const vec3* pos = toInt(c.params.Param1) == 1 ? nullptr : c.positionOf(previous.Target);
  if (pos) c.addTarget(*pos, previous.Target);
  else c.addTarget(previous.Pos);
}

// A null centre switches the radius off, so enemies at any distance are added.
void targetAllEnemies(const TargetContext& c, const vec3* centre, float radius) {
  c.world.each<MonsterProperties, CreatureProperties, WorldTransform>(
      [&](Entity enemy, const MonsterProperties&, const CreatureProperties& creature, const WorldTransform& transform) {
        if (creature.Type == ECreatureType::Box || creature.Type == ECreatureType::Fence) return;
        if (creature.AtkValue.Team != ETeamId::Monster) return;
        // The conversion to vec2 drops z, so height does not count: an offset of (3,4,10) is a
        // distance of 5.
        if (centre && glm::length(vec2(transform.position - *centre)) > radius) return;
        c.addTarget(transform.position, enemy);
      });
}

void targetEnemiesInView(const TargetContext& c) {
  const auto* player = c.world.get<PlayerProperties>(c.tag.Master);
  const vec3* pos = c.positionOf(c.tag.Master);
  // ViewRange belongs to the player's properties, so this method works only for skills whose
  // master is a player.
  if (!player || !pos) return log(Log::Error, "ViewRangeEnemies error, master is not player");
  targetAllEnemies(c, pos, player->ViewRange);
}

// Each known method returns from its case, so the error at the end is reached only by values
// without one. A method may add no target, one or many.
void chooseTargets(const TargetContext& c) {
  switch (c.params.Method) {
  case ESkillTarget::None: return log(Log::Error, formatText("SkillTarget沒配置, id:{0}", c.tag.Id));
  case ESkillTarget::Self: return c.addTarget(c.start, c.tag.StartInfo.StartEntity);
  case ESkillTarget::SelfSummon: return targetSummons(c);
  case ESkillTarget::NearEnemy: return targetNearestEnemy(c, false);
  case ESkillTarget::NearEnemyRandomPoint: return targetNearestEnemy(c, true);
  case ESkillTarget::SelfCircle: return targetCircle(c);
  case ESkillTarget::RandomEnemy: return targetRandomEnemy(c);
  case ESkillTarget::RandomPoint: return c.addTarget(scattered(c, c.start, c.params.Param1, c.params.Param2));
  case ESkillTarget::LocalPlayerRandom: return targetNearHero(c);
  case ESkillTarget::BornRandom: return targetNearSpawnPoint(c);
  case ESkillTarget::SelfFaceForward: return targetAhead(c, &CreatureProperties::FaceForward, 0);
  case ESkillTarget::SelfBackForward: return targetAhead(c, &CreatureProperties::FaceForward, 180);
  case ESkillTarget::SelfLeftForward: return targetAhead(c, &CreatureProperties::FaceForward, 90);
  case ESkillTarget::SelfRightForward: return targetAhead(c, &CreatureProperties::FaceForward, -90);
  case ESkillTarget::SelfMoveForward: return targetAhead(c, &CreatureProperties::MoveForward, 0);
  case ESkillTarget::PrevTarget: return targetPrevious(c);
  case ESkillTarget::TriggerTarget:
    if (const vec3* pos = c.positionOf(c.trigger.EntityValue)) c.addTarget(*pos, c.trigger.EntityValue);
    return;
  case ESkillTarget::TriggerPos:
    // A zero vector counts as no position, so a trigger at the exact origin gives no target.
    if (!MathHelper::IsZero(c.trigger.PosValue)) c.addTarget(c.trigger.PosValue);
    return;
  case ESkillTarget::StartPos: return c.addTarget(c.start);
  case ESkillTarget::AllEnemies: return targetAllEnemies(c, nullptr, 0);
  case ESkillTarget::ViewRangeEnemies: return targetEnemiesInView(c);
  }
  log(Log::Error, formatText("配置了不存在的SkillTarget:{0} skillId:{1}", static_cast<int>(c.params.Method), c.tag.Id));
}

// Returns whether the skill has reached its MaxTriggerCount. Checked before each firing, because a skill can fire
// several times in one frame.
bool isSpent(const SkillTag& tag, const SkillConfig& config) {
  // A MaxTriggerCount of 0 or less means that there is no limit.
  return config.MaxTriggerCount > 0 && tag.TriggeredCount >= config.MaxTriggerCount;
}

// Counts the firing whether or not it found a target. With a limit of 3, the third firing ends the
// skill; OverTime is set just once here, since a skill that is already over returns early.
void countFiring(World& world, Entity skill, SkillTag& tag, const SkillConfig& config, float now) {
  ++tag.TriggeredCount;
  if (tag.IsOver || !isSpent(tag, config)) return;
  tag.IsOver = true;
  tag.OverTime = now;
  world.setEnabled<List<SkillTriggerData>>(skill, true); // keeps updating the skill until it can be removed
}

} // namespace

void SkillTargetSystem::run(World& world) {
  const GlobalTime& time = *world.singleton<GlobalTime>();
  world.each<List<SkillTargetTags>, SkillTag>([&](Entity skill, List<SkillTargetTags>& triggers, SkillTag& tag) {
    const SkillConfig* config = CacheHelper::GetSkillConfig(world, tag.Id);
    if (!config) return;
    // The limit is checked again before each trigger. With a limit of 3, two firings done and four
    // triggers waiting, one more fires and the other three are discarded by the clear below.
    for (std::size_t i = triggers.size(); i-- > 0 && !isSpent(tag, *config);) {
      const LogContext source("Skill", tag.Id, enumName(config->Target.Method));
      const auto* start = world.get<WorldTransform>(tag.StartInfo.StartEntity);
      // Created anew for each trigger but shared by its rounds, so one trigger does not pick the
      // same random enemy twice, while two triggers may.
      FrameList<Entity> picked;
      const TargetContext context{world,          skill,       tag,
                                  config->Target, triggers[i], start ? start->position : tag.StartInfo.StartPos,
                                  picked,         time.Time};
      // Each round chooses targets afresh with the same context. A CastCount of 0 or less runs no
      // round, but the firing is still counted.
      for (int round = clampCount(config->CastCount, kMaxPerAction, tag.Id); round > 0; --round) chooseTargets(context);
      countFiring(world, skill, tag, *config, time.Time);
    }
    triggers.clear();
    world.setEnabled<List<SkillTargetTags>>(skill, false);
  });
}

} // namespace Combat
