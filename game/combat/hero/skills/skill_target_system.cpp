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

constexpr int kBornRandomTries = 7;

struct TargetContext {
  World& world;
  Entity skill;
  const SkillTag& tag;
  const SkillTargetConfig& params;
  const SkillTargetTags& trigger;
  vec3 start;                // position at which the skill starts
  FrameList<Entity>& picked; // enemies that earlier rounds of this trigger have taken
  float now;

  Random& random() const { return *world.singleton<RandomSeeds>(); }
  // Returns the entity's position, or null.
  const vec3* positionOf(Entity entity) const {
    const auto* transform = world.get<WorldTransform>(entity);
    return transform ? &transform->position : nullptr;
  }
  void addTarget(vec3 pos, Entity entity = {}) const {
    world.frameEnd.append(skill, SkillTargetBuffer{pos, entity, trigger.CastDelay, now});
  }
};

float lerp(float min, float max, float share) { return min + (max - min) * share; }

// Returns a position in a random direction from `centre`, `min` to `max` away.
vec3 scattered(const TargetContext& a, vec3 centre, float min, float max) {
  const vec3 direction = MathHelper::GetForwardByAngle(360 * a.random().unit());
  return centre + direction * lerp(min, max, a.random().unit());
}

void selfSummon(const TargetContext& a) {
  const auto* summons = a.world.get<List<SummonEntities>>(a.tag.Master);
  if (!summons) return;
  const int monsterId = toInt(a.params.Param1);
  for (const auto& [summon] : *summons) {
    const auto* monster = a.world.get<MonsterProperties>(summon);
    const vec3* pos = a.positionOf(summon);
    if (monster && pos && (monsterId == 0 || monster->Id == monsterId)) a.addTarget(*pos, summon);
  }
}

void nearEnemy(const TargetContext& a, bool randomPoint) {
  const Entity enemy = PhysicsHelper::GetNearestEnemy(a.world, a.tag.Master, a.start, a.params.Param1);
  const vec3* pos = a.positionOf(enemy);
  if (!pos) return;
  if (randomPoint) a.addTarget(scattered(a, *pos, a.params.Param2, a.params.Param3));
  else a.addTarget(*pos, toInt(a.params.Param2) == 1 ? Entity{} : enemy);
}

void selfCircle(const TargetContext& a) {
  const vec3* master = a.positionOf(a.tag.Master);
  if (!master) return;
  const int count = clampCount(std::max(1, toInt(a.params.Param2)), kMaxPerAction, a.tag.Id);
  for (int i = 0; i < count; ++i)
    a.addTarget(*master +
                MathHelper::GetCirclePos(360.0f / static_cast<float>(count) * static_cast<float>(i), a.params.Param1));
}

// Chooses a random enemy that no earlier round has chosen. With a Param3 of 1, a summon searches around its owner.
void randomEnemy(const TargetContext& a) {
  Entity searcher = a.tag.Master;
  vec3 centre = a.start;
  bool forSummon = false;
  if (const auto* summon = a.world.get<SummonParent>(a.tag.Master); summon && toInt(a.params.Param3) == 1)
    if (const vec3* owner = a.positionOf(summon->Value)) {
      searcher = summon->Value;
      centre = *owner;
      forSummon = true;
    }
  const int banned = toInt(a.params.Param4);
  const auto fits = [&](Entity enemy) {
    const vec3* pos = a.positionOf(enemy);
    if (!pos || (banned >= 1 && BuffHelper::CheckHasBuffId(a.world, banned, enemy))) return false;
    if (forSummon && a.world.get<CreatureProperties>(enemy)->BanSummonTarget) return false;
    const vec3 offset = *pos - a.start;
    return glm::dot(offset, offset) > a.params.Param1 * a.params.Param1 &&
           std::find(a.picked.begin(), a.picked.end(), enemy) == a.picked.end();
  };
  FrameList<Entity> candidates;
  for (const Entity enemy :
       PhysicsHelper::OverlapEnemies(a.world, searcher, centre, a.params.Param2, false, true, true))
    if (fits(enemy)) candidates.push(enemy);
  if (candidates.empty()) return;
  const Entity enemy = candidates[a.random().index(static_cast<uint32_t>(candidates.size()))];
  a.addTarget(*a.positionOf(enemy), enemy);
  a.picked.push(enemy);
}

void localPlayerRandom(const TargetContext& a) {
  const vec3* player = a.positionOf(LocalPlayer(a.world));
  if (!player) return;
  const float size = lerp(a.params.Param1, a.params.Param2, a.random().unit());
  a.addTarget(CreatureHelper::RandomEllipsePosition(a.world, *player, size * 0.5f, size, 0));
}

void bornRandom(const TargetContext& a) {
  const auto* monster = a.world.get<MonsterProperties>(a.tag.Master);
  if (!monster) return;
  const float distance = a.params.Param3; // minimum distance from the hero
  const vec3* player = distance > 0 ? a.positionOf(LocalPlayer(a.world)) : nullptr;
  const vec3 avoided = player ? *player : vec3(0);
  for (int tries = 0;; ++tries) {
    const float size = lerp(a.params.Param1, a.params.Param2, a.random().unit());
    const vec3 pos = CreatureHelper::RandomEllipsePosition(a.world, monster->BornPos, size * 0.5f, size, 0);
    if (distance <= 0 || tries == kBornRandomTries || glm::length(pos - avoided) >= distance) return a.addTarget(pos);
  }
}

void ahead(const TargetContext& a, vec3 CreatureProperties::*forward, float turn) {
  const auto* master = a.world.get<CreatureProperties>(a.tag.Master);
  if (!master) return;
  const float distance = lerp(a.params.Param1, a.params.Param2, a.random().unit());
  const vec3 direction = master->*forward;
  const vec3 turned = turn == 0 ? direction : turn == 180 ? -direction : MathHelper::RotateAngle(direction, turn);
  a.addTarget(a.start + turned * distance);
}

void prevTarget(const TargetContext& a) {
  if (!a.tag.StartInfo.IsFromSkill)
    return log(Log::Error,
               formatText("PrevTarget技能API,只能给从CastSkill放出的技能使用, 无法直接调用, SkillId:{0}", a.tag.Id));
  const SkillPrevTarget& previous = a.tag.PrevTarget;
  if (!previous.Enable)
    return log(Log::Error,
               formatText("PrevTarget技能API,找不到PrevTarget, 确认上一个技能是否有有效目标:{0}", a.tag.Id));
  const vec3* pos = toInt(a.params.Param1) == 1 ? nullptr : a.positionOf(previous.Target);
  if (pos) a.addTarget(*pos, previous.Target);
  else a.addTarget(previous.Pos);
}

void allEnemies(const TargetContext& a, const vec3* centre, float radius) {
  a.world.each<MonsterProperties, CreatureProperties, WorldTransform>(
      [&](Entity enemy, const MonsterProperties&, const CreatureProperties& creature, const WorldTransform& transform) {
        if (creature.Type == ECreatureType::Box || creature.Type == ECreatureType::Fence) return;
        if (creature.AtkValue.Team != ETeamId::Monster) return;
        if (centre && glm::length(vec2(transform.position - *centre)) > radius) return;
        a.addTarget(transform.position, enemy);
      });
}

void viewRangeEnemies(const TargetContext& a) {
  const auto* player = a.world.get<PlayerProperties>(a.tag.Master);
  const vec3* pos = a.positionOf(a.tag.Master);
  if (!player || !pos) return log(Log::Error, "ViewRangeEnemies error, master is not player");
  allEnemies(a, pos, player->ViewRange);
}

void choose(const TargetContext& a) {
  switch (a.params.Method) {
  case ESkillTarget::None: return log(Log::Error, formatText("SkillTarget沒配置, id:{0}", a.tag.Id));
  case ESkillTarget::Self: return a.addTarget(a.start, a.tag.StartInfo.StartEntity);
  case ESkillTarget::SelfSummon: return selfSummon(a);
  case ESkillTarget::NearEnemy: return nearEnemy(a, false);
  case ESkillTarget::NearEnemyRandomPoint: return nearEnemy(a, true);
  case ESkillTarget::SelfCircle: return selfCircle(a);
  case ESkillTarget::RandomEnemy: return randomEnemy(a);
  case ESkillTarget::RandomPoint: return a.addTarget(scattered(a, a.start, a.params.Param1, a.params.Param2));
  case ESkillTarget::LocalPlayerRandom: return localPlayerRandom(a);
  case ESkillTarget::BornRandom: return bornRandom(a);
  case ESkillTarget::SelfFaceForward: return ahead(a, &CreatureProperties::FaceForward, 0);
  case ESkillTarget::SelfBackForward: return ahead(a, &CreatureProperties::FaceForward, 180);
  case ESkillTarget::SelfLeftForward: return ahead(a, &CreatureProperties::FaceForward, 90);
  case ESkillTarget::SelfRightForward: return ahead(a, &CreatureProperties::FaceForward, -90);
  case ESkillTarget::SelfMoveForward: return ahead(a, &CreatureProperties::MoveForward, 0);
  case ESkillTarget::PrevTarget: return prevTarget(a);
  case ESkillTarget::TriggerTarget:
    if (const vec3* pos = a.positionOf(a.trigger.EntityValue)) a.addTarget(*pos, a.trigger.EntityValue);
    return;
  case ESkillTarget::TriggerPos:
    if (!MathHelper::IsZero(a.trigger.PosValue)) a.addTarget(a.trigger.PosValue);
    return;
  case ESkillTarget::StartPos: return a.addTarget(a.start);
  case ESkillTarget::AllEnemies: return allEnemies(a, nullptr, 0);
  case ESkillTarget::ViewRangeEnemies: return viewRangeEnemies(a);
  }
  log(Log::Error, formatText("配置了不存在的SkillTarget:{0} skillId:{1}", static_cast<int>(a.params.Method), a.tag.Id));
}

// Returns whether the skill has fired as often as it may. Checked before each firing, because several can come in one
// frame.
bool isSpent(const SkillTag& tag, const SkillConfig& config) {
  return config.MaxTriggerCount > 0 && tag.TriggeredCount >= config.MaxTriggerCount;
}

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
    for (std::size_t i = triggers.size(); i-- > 0 && !isSpent(tag, *config);) {
      const LogContext source("Skill", tag.Id, enumName(config->Target.Method));
      const auto* start = world.get<WorldTransform>(tag.StartInfo.StartEntity);
      FrameList<Entity> picked;
      const TargetContext context{world,          skill,       tag,
                                  config->Target, triggers[i], start ? start->position : tag.StartInfo.StartPos,
                                  picked,         time.Time};
      for (int round = clampCount(config->CastCount, kMaxPerAction, tag.Id); round > 0; --round) choose(context);
      countFiring(world, skill, tag, *config, time.Time);
    }
    triggers.clear();
    world.setEnabled<List<SkillTargetTags>>(skill, false);
  });
}

} // namespace Combat
