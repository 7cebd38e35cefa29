// A skill is an entity attached to its creature. It is cast in stages, one per frame: an event arrives, the trigger
// fires, targets are chosen, the cast finishes, the actions run. For each stage, the skill has a list of pending
// entries.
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
  bool IsFromSkill = false; // cast by another skill or after a dash; acts only once
  Entity StartEntity;
  vec3 StartPos{0}; // used if StartEntity has no position
};

// Target of the skill that cast this one.
struct SkillPrevTarget {
  bool Enable = false; // false if no other skill cast this one
  Entity Target;
  vec3 Pos{0};
};

struct SkillTag {
  int Id = 0;             // row id in the table "Skill"
  Entity Master;          // creature that has the skill
  int RootSkillId = 0;    // id of the first skill in a chain of skills that cast each other
  float CreateTime = 0;   // battle time
  bool IsOver = false;    // the skill does not fire again
  int TriggeredCount = 0; // how often the skill has fired
  int RecursionCount = 0; // number of skills before this one in the chain
  float CdTimer = 0;      // seconds until the trigger can fire again
  // Trigger OnHpLoss: share of the master's hit points lost since the trigger last fired.
  float SumFlag = 0;
  Entity TargetCacheEntity; // the last target at which the skill was cast
  vec3 TargetCachePos{0};
  Combat::AtkValue AtkValue;
  SkillStartInfo StartInfo;
  SkillPrevTarget PrevTarget;
  // Trigger OnHit: time at which the trigger last fired.
  float CacheTime = 0;
  // Events counted toward the next firing.
  float TriggerCounter = 0;
  float OverTime = 0; // time at which the skill ended or, if later, was last cast
};

// An entry in the skill's list of events for its trigger. The list is enabled while SkillTriggerSystem has to update
// the skill.
struct SkillTriggerData {
  ESkillTrigger Type = ESkillTrigger::None;
  int BulletId = 0;
  Entity EntityValue; // creature that the event is about
  vec3 Pos{0};
  int IntValue1 = 0, IntValue2 = 0;          // ids, enum values or counts; depend on Type
  bool BoolValue1 = false;                   // depends on Type
  float BeforeValue = 0, AfterValue = 0;     // hit points before and after a change
  float BeforePercent = 0, AfterPercent = 0; // hit points before and after a change, as shares of the maximum
  int RootSkillId = 0;
  bool IsSummon = false; // caused by a summon
};

// An entry in the skill's list of fired triggers, with the entity and position of the event that fired the trigger.
struct SkillTargetTags {
  Entity EntityValue;
  vec3 PosValue{0};
  float CastDelay = 0; // seconds until the skill is cast
};

// An entry in the skill's list of chosen targets.
struct SkillTargetBuffer {
  vec3 Pos{0};
  engine::Entity Entity;
  float CastDelay = 0;  // seconds until the skill is cast
  float CreateTime = 0; // battle time
};

// A finished cast at one target or position. The skill has a list of them, and its actions run for each.
struct SkillEndBuffer {
  vec3 Pos{0};
  engine::Entity Entity;
  Combat::AtkValue AtkValue;
};

// An entry in the skill's list of actions to run in the next frame.
struct SkillActionBuffer {
  SkillActionConfig Config;
  vec3 Pos{0};
  engine::Entity Entity;
  Combat::AtkValue AtkValue;
};

// An entry in the creature's list of skills, oldest first.
struct SkillEntities {
  Entity Value;
};

// Caches the events that a creature's skills listen to. Outdated if Last is not the creature's newest skill.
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
