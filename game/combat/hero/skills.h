// A skill is an entity attached to its creature. Its work passes through these stages, one frame each: event, fired
// trigger, target, cast result, action. Each stage is a list on the skill.
#pragma once

#include "engine/ecs/world.h"
#include "game/combat/world/config.h"
#include "game/combat/world/creature.h"
#include "game/shell/table_enums.h"

#include <cstdint>
#include <vector>

namespace Combat {
using namespace engine;

struct SkillStartInfo {
  bool IsBindSkill = false; // added automatically with another skill of the same BindingGroup
  bool IsFromSkill = false; // cast by another skill or a dash: acts once
  Entity StartEntity;
  vec3 StartPos{0}; // used if StartEntity has no position
};

// Target of the skill that cast this one.
struct SkillPrevTarget {
  bool Enable = false;
  Entity Target;
  vec3 Pos{0};
};

struct SkillTag {
  int Id = 0;
  Entity Master;
  int RootSkillId = 0; // the first skill of a chain of skills that cast skills
  float CreateTime = 0;
  bool IsOver = false;
  int TriggeredCount = 0;
  int RecursionCount = 0;
  float CdTimer = 0;
  // Share of the master's hit points lost since OnHpLoss last fired.
  float SumFlag = 0;
  Entity TargetCacheEntity; // the last target cast at
  vec3 TargetCachePos{0};
  Combat::AtkValue AtkValue;
  SkillStartInfo StartInfo;
  SkillPrevTarget PrevTarget;
  // Time at which OnHit last fired.
  float CacheTime = 0;
  // Events counted toward the next firing.
  float TriggerCounter = 0;
  float OverTime = 0; // time of the last cast after IsOver was set
};

// List of events for the skill's trigger. Switched on while SkillTriggerSystem has to update the skill.
struct SkillTriggerData {
  ESkillTrigger Type = ESkillTrigger::None;
  int BulletId = 0;
  Entity EntityValue;
  vec3 Pos{0};
  int IntValue1 = 0, IntValue2 = 0;
  bool BoolValue1 = false;
  float BeforeValue = 0, AfterValue = 0;
  float BeforePercent = 0, AfterPercent = 0;
  int RootSkillId = 0;
  bool IsSummon = false;
};

// List: a fired trigger, with the entity and position of its event.
struct SkillTargetTags {
  Entity EntityValue;
  vec3 PosValue{0};
  float CastDelay = 0;
};

// List: a chosen target.
struct SkillTargetBuffer {
  vec3 Pos{0};
  engine::Entity Entity;
  float CastDelay = 0;
  float CreateTime = 0;
};

// List: a cast result, which starts the skill's actions.
struct SkillEndBuffer {
  vec3 Pos{0};
  engine::Entity Entity;
  Combat::AtkValue AtkValue;
};

struct SkillActionBuffer {
  SkillActionConfig Config;
  vec3 Pos{0};
  engine::Entity Entity;
  Combat::AtkValue AtkValue;
};

// List on the creature: its skills in the order of their creation.
struct SkillEntities {
  Entity Value;
};

// On the creature: a cache of the events that its skills listen to. Outdated if Last is not the creature's newest
// skill.
struct SkillListeners {
  struct Listener {
    Entity Skill;
    ESkillTrigger Event = ESkillTrigger::None;
  };
  Entity Last;
  uint64_t Events = 0; // one bit for each event type
  std::vector<Listener> All;
};

} // namespace Combat
