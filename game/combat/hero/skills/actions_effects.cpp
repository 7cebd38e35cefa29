// Skill actions that create doodads, effects, and marks that warn of an attack.
#include "game/combat/actors/states.h"
#include "game/combat/hero/skills/actions.h"
#include "game/combat/hero/skills/skill_helper.h"
#include "game/combat/world/creature_helper.h"
#include "game/combat/world/requests.h"
#include "game/shell/math_helper.h"

namespace Combat {
namespace {

DoodadCreateBuffer doodadAt(const ActionContext& c, int doodadId, float seconds, vec3 pos) {
  DoodadCreateBuffer doodad;
  doodad.DoodadId = doodadId;
  doodad.ContTime = seconds;
  doodad.Position = pos;
  doodad.Attacker = c.master;
  doodad.AtkValue = c.atkValue;
  doodad.SkillEntity = c.skill;
  return doodad;
}

struct Doodad {
  NeededRow<"Bullet"> Id;
  float Seconds = 0;        // 0: duration in the doodad's table row
  bool OnTheGround = false; // stays where it was created, else moves along with the target
  RowOf<"Bullet"> Other;    // if set, replaces Id with a chance of 50 %
  FIELDS(Doodad, Id, Seconds, OnTheGround, Other)
};
void act(const ActionContext& c, const Doodad& p) {
  const bool takeOther = p.Other >= 1 && c.world.singleton<RandomSeeds>()->unit() < 0.5f;
  const int doodadId = takeOther ? p.Other : p.Id;
  if (doodadId < 1) return;
  DoodadCreateBuffer doodad = doodadAt(c, doodadId, p.Seconds, c.point);
  if (!p.OnTheGround) doodad.Parent = c.target;
  doodad.ScaleFactor = skillScale(c);
  Request(c.world, doodad);
}
ACTION(Doodad)

// Removes a doodad that is attached to the master.
struct UnbindDoodad {
  NeededRow<"Bullet"> Doodad;
  FIELDS(UnbindDoodad, Doodad)
};
void act(const ActionContext& c, const UnbindDoodad& p) {
  if (p.Doodad >= 1)
    c.world.frameEnd.append(c.master, CreatureEvents{.Type = ECreatureEvent::UnbindDoodad, .Param1 = float(p.Doodad)});
}
ACTION(UnbindDoodad)

struct ShootDoodad {
  NeededRow<"Bullet"> Doodad;
  float Seconds = 0; // 0: duration in the doodad's table row
  float Speed = 0, Acceleration = 0;
  FIELDS(ShootDoodad, Doodad, Seconds, Speed, Acceleration)
};
void act(const ActionContext& c, const ShootDoodad& p) {
  if (p.Doodad < 1) return;
  DoodadCreateBuffer doodad = doodadAt(c, p.Doodad, p.Seconds, c.startPoint);
  doodad.MoveInfo = {.Enable = true,
                     .Speed = p.Speed,
                     .Acc = p.Acceleration,
                     .Forward = normalizeOrZero(c.point - c.startPoint),
                     .RunTime = 0};
  Request(c.world, doodad);
}
ACTION(ShootDoodad)

// ---- effects

struct PlayEffect {
  NeededRow<"Resource"> Effect;
  float Seconds = 0;
  bool OnTheGround = false;     // stays where it was created, else moves along with the target
  bool FacesWithMaster = false; // mirrored if the master faces left
  float Scale = 0;              // 0 counts as 1
  bool KeepsItsSize = false;    // ignores the scale of its parent
  FIELDS(PlayEffect, Effect, Seconds, OnTheGround, FacesWithMaster, Scale, KeepsItsSize)
};
void act(const ActionContext& c, const PlayEffect& p) {
  if (p.Effect < 1) return;
  const CreatureProperties* master = creature(c, c.master);
  EffectCreateBuffer effect;
  effect.ResourceId = p.Effect;
  effect.Pos = c.point;
  effect.DelayDestroy = p.Seconds;
  effect.Scale = p.Scale > 0 ? p.Scale : 1;
  effect.IgnoreParentScale = p.KeepsItsSize;
  effect.AutoFlip = p.FacesWithMaster;
  effect.FlipToLeft = effect.AutoFlip && master && master->FaceForward.x <= 0;
  if (!p.OnTheGround) effect.Parent = c.target;
  Request(c.world, effect);
}
ACTION(PlayEffect)

struct PlayMuzzleEffect {
  NeededRow<"Resource"> Effect;
  float Scale = 0;
  FIELDS(PlayMuzzleEffect, Effect, Scale)
};
void act(const ActionContext& c, const PlayMuzzleEffect& p) {
  EffectCreateBuffer effect;
  effect.ResourceId = p.Effect;
  if (creature(c, c.master)) effect.Pos = CreatureHelper::GetLocalMuzzlePos(c.world, c.master);
  effect.DelayDestroy = 1;
  effect.Scale = p.Scale;
  effect.Parent = c.master;
  Request(c.world, effect);
}
ACTION(PlayMuzzleEffect)

// ---- warnings

// Returns the master's position, or null if the master is dead.
const vec3* livingMasterPosition(const ActionContext& c) {
  const CreatureProperties* master = creature(c, c.master);
  return master && !master->InDead ? positionOf(c, c.master) : nullptr;
}

struct WarningLine {
  float Seconds = 0, Width = 0;
  bool StaysWhereItPoints = false; // else the line follows its target
  float Length = 0;                // 0: to the target
  int Lines = 0;
  float Spacing = 0; // units between the lines, or degrees if Fan is set; 0 counts as 2
  bool Fan = false;
  FIELDS(WarningLine, Seconds, Width, StaysWhereItPoints, Length, Lines, Spacing, Fan)
};

void warn(const ActionContext& c, const WarningLine& p, vec3 from, vec3 to, Entity followed = {}) {
  constexpr float kFullLengthSeconds = 0.1f; // seconds for which the line stays at full length
  EffectCreateBuffer line;
  line.ResourceId = static_cast<int>(EResourceId::WarningLine);
  line.Pos = from;
  line.DelayDestroy = p.Seconds;
  line.StretchData = {.Enable = true,
                      .TargetEntity = followed,
                      .TargetPos = to,
                      .StartPos = from,
                      .Time = p.Seconds - kFullLengthSeconds,
                      .Width = p.Width * skillScale(c)};
  line.Link = c.master;
  Request(c.world, line);
}

// Draws one line to the target and the others in pairs on both sides of it, parallel or as a fan.
void act(const ActionContext& c, const WarningLine& p) {
  const vec3* masterPosition = livingMasterPosition(c);
  if (!masterPosition) return;
  const vec3 from = *masterPosition;
  const vec3 direction = normalizeOrZero(withoutZ(c.point - from));
  const vec3 to = p.Length > 0 ? from + direction * p.Length : vec3(c.point.x, c.point.y, from.z);
  warn(c, p, from, to, p.StaysWhereItPoints ? Entity{} : c.target);

  const int lines = clampCount(p.Lines, kMaxPerAction, c.tag.Id);
  const float spacing = p.Spacing > 0 ? p.Spacing : 2;
  const float length = glm::length(to - from);
  for (int i = 1; i < lines; ++i) {
    const float side = i % 2 == 0 ? 1 : -1;
    const float away = spacing * static_cast<float>((i + 1) / 2);
    if (p.Fan) warn(c, p, from, from + MathHelper::RotateAngle(direction, side * away) * length);
    else {
      const vec3 start = from + MathHelper::RotateAngle(direction, side * 90) * away;
      warn(c, p, start, start + direction * length);
    }
  }
}
ACTION(WarningLine)

struct WarningLaser {
  float Seconds = 0, Length = 0;
  bool HoldsStill = false; // the master does not turn during the warning
  int Beams = 0;
  float Scale = 0; // 0 counts as 1
  FIELDS(WarningLaser, Seconds, Length, HoldsStill, Beams, Scale)
};
void act(const ActionContext& c, const WarningLaser& p) {
  const vec3* masterPosition = livingMasterPosition(c);
  if (!masterPosition) return;
  const vec3 direction = aimFrom(c, *masterPosition);
  EffectCreateBuffer laser;
  laser.ResourceId = static_cast<int>(EResourceId::WarningLaser);
  laser.Pos = *masterPosition + CreatureHelper::GetLocalMuzzlePos(c.world, c.master);
  laser.DelayDestroy = p.Seconds;
  laser.Scale = (p.Scale > 0 ? p.Scale : 1) * skillScale(c);
  laser.Length = p.Length;
  laser.Link = c.master;
  const int count = clampCount(std::max(1, p.Beams), kMaxPerAction, c.tag.Id);
  for (int i = 0; i < count; ++i) {
    const float angle = 360.0f / static_cast<float>(count) * static_cast<float>(i);
    laser.Rotation = MathHelper::GetQuaternionByForward(MathHelper::RotateAngle(direction, angle));
    Request(c.world, laser);
  }
  if (p.HoldsStill) c.world.frameEnd.append(c.master, CreatureEvents{.Type = ECreatureEvent::SetInLaser, .Param1 = 1});
}
ACTION(WarningLaser)

struct WarningCircle {
  float Seconds = 0, Scale = 0;
  Unused Third;
  RowOf<"Resource"> Effect; // replaces the usual circle; 0: usual circle
  FIELDS(WarningCircle, Seconds, Scale, Third, Effect)
};
void act(const ActionContext& c, const WarningCircle& p) {
  EffectCreateBuffer circle;
  circle.ResourceId = p.Effect > 0 ? p.Effect : static_cast<int>(EResourceId::WarningCircle);
  circle.Pos = c.point;
  circle.DelayDestroy = p.Seconds;
  circle.Scale = p.Scale * skillScale(c);
  circle.Link = c.master;
  Request(c.world, circle);
}
ACTION(WarningCircle)

} // namespace
} // namespace Combat
