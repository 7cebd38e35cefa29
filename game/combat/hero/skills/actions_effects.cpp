// Doodads, effects, and the marks that warn of an attack.
#include "game/combat/actors/states.h"
#include "game/combat/hero/skills/actions.h"
#include "game/combat/hero/skills/skill_helper.h"
#include "game/combat/world/creature_helper.h"
#include "game/combat/world/requests.h"
#include "game/shell/math_helper.h"

namespace Combat {
namespace {

constexpr float kStretchLead = 0.1f; // a warning line has its full length so long before it goes

DoodadCreateBuffer doodadAt(const ActionContext& c, int doodadId, vec3 pos) {
  DoodadCreateBuffer doodad;
  doodad.DoodadId = doodadId;
  doodad.ContTime = c.params.Param2;
  doodad.Position = pos;
  doodad.Attacker = c.master;
  doodad.AtkValue = c.atkValue;
  doodad.SkillEntity = c.skill;
  return doodad;
}

void warningLine(const ActionContext& c, vec3 from, vec3 to, Entity followed = {}) {
  EffectCreateBuffer line;
  line.ResourceId = static_cast<int>(EResourceId::WarningLine);
  line.Pos = from;
  line.DelayDestroy = c.params.Param1;
  line.StretchData = {.Enable = true,
                      .TargetEntity = followed,
                      .TargetPos = to,
                      .StartPos = from,
                      .Time = c.params.Param1 - kStretchLead,
                      .Width = c.params.Param2 * skillScale(c)};
  line.Link = c.master;
  Request(c.world, line);
}

// Where a living master is.
const vec3* livingPlace(const ActionContext& c) {
  const CreatureProperties* master = creature(c, c.master);
  return master && !master->InDead ? place(c, c.master) : nullptr;
}

} // namespace

namespace Actions {

void Doodad(const ActionContext& c) {
  const int other = toInt(c.params.Param4);
  const bool takeOther = other >= 1 && c.world.one<RandomSeeds>()->unit() < 0.5f;
  const int doodadId = takeOther ? other : toInt(c.params.Param1);
  if (doodadId < 1) return;
  DoodadCreateBuffer doodad = doodadAt(c, doodadId, c.point);
  if (!isOne(c.params.Param3)) doodad.Parent = c.target;
  doodad.ScaleFactor = skillScale(c);
  Request(c.world, doodad);
}

void UnbindDoodad(const ActionContext& c) {
  if (toInt(c.params.Param1) >= 1)
    c.world.frameEnd.append(c.master,
                            CreatureEvents{.Type = ECreatureEvent::UnbindDoodad, .Param1 = whole(c.params.Param1)});
}

void ShootDoodad(const ActionContext& c) {
  const int doodadId = toInt(c.params.Param1);
  if (doodadId < 1) return;
  DoodadCreateBuffer doodad = doodadAt(c, doodadId, c.startPoint);
  doodad.MoveInfo = {.Enable = true,
                     .Speed = c.params.Param3,
                     .Acc = c.params.Param4,
                     .Forward = unit(c.point - c.startPoint),
                     .RunTime = 0};
  Request(c.world, doodad);
}

void PlayEffect(const ActionContext& c) {
  const SkillActionConfig& p = c.params;
  if (toInt(p.Param1) < 1) return;
  const CreatureProperties* master = creature(c, c.master);
  EffectCreateBuffer effect;
  effect.ResourceId = toInt(p.Param1);
  effect.Pos = c.point;
  effect.DelayDestroy = p.Param2;
  effect.Scale = p.Param5 > 0 ? p.Param5 : 1;
  effect.IgnoreParentScale = isOne(p.Param6);
  effect.AutoFlip = isOne(p.Param4);
  effect.FlipToLeft = effect.AutoFlip && master && master->FaceForward.x <= 0;
  if (!isOne(p.Param3)) effect.Parent = c.target;
  Request(c.world, effect);
}

void PlayMuzzleEffect(const ActionContext& c) {
  EffectCreateBuffer effect;
  effect.ResourceId = toInt(c.params.Param1);
  if (creature(c, c.master)) effect.Pos = CreatureHelper::GetLocalMuzzlePos(c.world, c.master);
  effect.DelayDestroy = 1;
  effect.Scale = c.params.Param2;
  effect.Parent = c.master;
  Request(c.world, effect);
}

// One line to the target, which it follows; the others lie in pairs on both sides, parallel or as a fan.
void WarningLine(const ActionContext& c) {
  const SkillActionConfig& p = c.params;
  const vec3* master = livingPlace(c);
  if (!master) return;
  const vec3 from = *master;
  const vec3 direction = unit(planar(c.point - from));
  const vec3 to = p.Param4 > 0 ? from + direction * p.Param4 : vec3(c.point.x, c.point.y, from.z);
  warningLine(c, from, to, isOne(p.Param3) ? Entity{} : c.target);

  const int lines = limited(toInt(p.Param5), kMostAtOnce, c.tag.Id);
  const float spacing = p.Param6 > 0 ? p.Param6 : 2;
  const float length = glm::length(to - from);
  for (int i = 1; i < lines; ++i) {
    const float side = i % 2 == 0 ? 1 : -1;
    const float away = spacing * static_cast<float>((i + 1) / 2);
    if (isOne(p.Param7)) warningLine(c, from, from + MathHelper::RotateAngle(direction, side * away) * length);
    else {
      const vec3 start = from + MathHelper::RotateAngle(direction, side * 90) * away;
      warningLine(c, start, start + direction * length);
    }
  }
}

void WarningLaser(const ActionContext& c) {
  const SkillActionConfig& p = c.params;
  const vec3* master = livingPlace(c);
  if (!master) return;
  const vec3 direction = aimFrom(c, *master);
  EffectCreateBuffer laser;
  laser.ResourceId = static_cast<int>(EResourceId::WarningLaser);
  laser.Pos = *master + CreatureHelper::GetLocalMuzzlePos(c.world, c.master);
  laser.DelayDestroy = p.Param1;
  laser.Scale = (p.Param5 > 0 ? p.Param5 : 1) * skillScale(c);
  laser.Length = p.Param2;
  laser.Link = c.master;
  const int count = limited(std::max(1, toInt(p.Param4)), kMostAtOnce, c.tag.Id);
  for (int i = 0; i < count; ++i) {
    const float angle = 360.0f / static_cast<float>(count) * static_cast<float>(i);
    laser.Rotation = MathHelper::GetQuaternionByForward(MathHelper::RotateAngle(direction, angle));
    Request(c.world, laser);
  }
  if (isOne(p.Param3))
    c.world.frameEnd.append(c.master, CreatureEvents{.Type = ECreatureEvent::SetInLaser, .Param1 = 1});
}

void WarningCircle(const ActionContext& c) {
  const int own = toInt(c.params.Param4);
  EffectCreateBuffer circle;
  circle.ResourceId = own > 0 ? own : static_cast<int>(EResourceId::WarningCircle);
  circle.Pos = c.point;
  circle.DelayDestroy = c.params.Param1;
  circle.Scale = c.params.Param2 * skillScale(c);
  circle.Link = c.master;
  Request(c.world, circle);
}

} // namespace Actions
} // namespace Combat
