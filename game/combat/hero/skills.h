// A skill is a small entity below its master. Its work passes from list to list, one frame each:
// event, fired trigger, target, cast result, action.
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
  bool IsBindSkill = false; // came along with another skill of its binding group
  bool IsFromSkill = false; // cast by another skill or a dash: acts once
  Entity StartEntity;
  vec3 StartPos{0}; // counts while StartEntity has no place
};

// What the casting skill aimed at.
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
  float SumFlag = 0;
  Entity TargetCacheEntity; // the last target cast at
  vec3 TargetCachePos{0};
  Combat::AtkValue AtkValue;
  SkillStartInfo StartInfo;
  SkillPrevTarget PrevTarget;
  float CacheTime = 0;
  float TriggerCounter = 0;
  float OverTime = 0; // what it did last after IsOver was set
};

// An event that a skill may answer. The list is switched on while the skill needs to be looked at.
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

// A trigger that has fired.
struct SkillTargetTags {
  Entity EntityValue;
  vec3 PosValue{0};
  float CastDelay = 0;
};

// A chosen target.
struct SkillTargetBuffer {
  vec3 Pos{0};
  engine::Entity Entity;
  float CastDelay = 0;
  float CreateTime = 0;
};

// A cast result.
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

// On the creature: its skills in the order of their creation.
struct SkillEntities {
  Entity Value;
};

// On the creature: which of its skills answer which events. Good as long as Last is the creature's newest skill.
struct SkillListeners {
  struct Listener {
    Entity Skill;
    ESkillTrigger Event = ESkillTrigger::None;
  };
  Entity Last;
  uint64_t Events = 0; // one bit for each kind of event
  std::vector<Listener> All;
};

} // namespace Combat
