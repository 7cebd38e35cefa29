// Components through which the simulation controls the views. A view is the node tree that displays an entity. "Hybrid"
// in a name means that it connects entities with their views.
#pragma once

#include "engine/base/types.h"
#include "engine/ecs/world.h"

namespace Combat {
using namespace engine;

// Kind of view that displays an entity.
enum class HybridType : int {
  None,
  Player,
  Monster,
  Map,
  DamageNumber,
  ProgressBar,
  Effects,
  DropItem,
  Bullet,
  Doodad
};

// Requests a view for the entity. Removed when the view has been created.
struct HybridLinkTag {
  int Id = 0;  // row id in "Resource", for a hero in "Character", for a map piece in "MapList"
  int Id2 = 0; // a hero's gun id, or a map piece's scene id
  HybridType Type{};
  float Scale = 0;
  float Outline = 0; // thickness of the outline
  int Tile = 0;      // glyph of a damage number
  vec4 Color{0};
  int FpsStart = 0;        // above 0: first picture of the animation
  bool AllowAlpha = false; // nearly transparent if the player has chosen so for effects
  bool IsLocal = false;    // the hero that the player steers
};

// Events that the simulation sends to the view of an entity.
enum class EHybridEvent : int {
  CreateMonsterHud, // shows the names of affixes; Param1 to Param3: their row ids in "MonsterWord"
  MonsterEnterAtk,  // starts the attack animation
  MonsterExitAtk,   // ends the attack animation
  ChangeGun,        // Param1 gun id
  Shoot,            // Param1 recoil
  Active,           // Param1 = 1: shows the view, else hides it
  StartReload,      // Param1 seconds
  StopReload,
  Dead,
  UpdateClip,      // Param1 current ammunition, Param2 maximum
  UpdateHp,        // hit points: Param1 current, Param2 maximum, Param3 extra
  UpdateViewRange, // Param1 radius of the light, Param2 relative change
  ViewRangeColor,  // Param1 to Param4: colour of the hero's light
  Blind,           // Param1 = 1: turns off the global light, else on
  SetGlobalLight,  // Param1 to Param4: colour
  ResetGlobalLight,
  PlayMasterRim, // leaves a cyan copy of the hero behind for Param1 seconds
  PlayShoot,     // first shooting animation; Param1: idle animation that follows (1 or 2)
  PlayShoot2,    // second shooting animation; Param1 as for PlayShoot
  Fall,          // Param1 = 1: the hero lies on the ground, else he gets up
  Sunrise        // turns night into day after a victory
};

// An event for the view of an entity. The entity has a list of them.
struct HybridEvent {
  EHybridEvent Event{};
  float Param1 = 0, Param2 = 0, Param3 = 0, Param4 = 0;
};

// ---- materials: a value is sent to the view when it differs from the one sent last, which is in its _Prev field

// Mirroring, animation speed and stretch of a view.
struct MatCommon {
  bool InLeft = false; // mirrored, because the creature looks left
  float FpsFactor = 0; // speed factor of the animation; 0: paused
  float FpsFactor_Prev = 0;
  float ScaleY = 0; // above 0: replaces the vertical scale, for stretched effects such as beams
};

// Colour that covers the sprite, and its opacity (Value, 0 to 1).
struct MatBlend {
  vec4 Color{0};
  float Value = 0;
  vec4 Color_Prev{0};
  float Value_Prev = 0;
};

// The value of a progress display. Bars: from -0.5 (empty) to 0.5 (full). Rows of dots: the number of visible dots.
struct MatProgressFill {
  float Value = 0;
  float Value_Prev = 0;
};

// Which part of the texture an effect shows: offset and number of repetitions.
struct MatOffsetTile {
  vec2 Offset{0};
  vec2 Tile{0};
  vec2 Offset_Prev{0};
  vec2 Tile_Prev{0};
};

// ---- effects

struct EffectProperties {
  int ResourceId = 0; // row id in "Resource"
  uint32_t Uid = 0;   // id by which the effect can be removed; 0: none
};

// The effect ends when the creature `Link` dies.
struct EffectLinkTag {
  Entity Link;
};

// Enabled for effects with a limited lifetime, in seconds.
struct EffectDelayDestroy {
  float DelayDestroy = 0; // lifetime
  float AliveTime = 0;    // age
};

struct EffectAutoForward {}; // the effect flips with its parent's direction

// Requests the removal of a child effect. Each entity holds its requests in a list component, which is disabled while
// there are none.
struct DestroyEffectChild {
  uint32_t Uid = 0;     // of the effect
  int MissedFrames = 0; // number of frames in which the effect was not found
};

// ---- animations of effects: each has a ...Data struct for the request, and a component that is created from it

// Makes an effect follow an entity.
struct AnimationFollowData {
  bool Enable = false;
  Entity FollowEntity;
  float FollowSpeed = 0; // units a second
};

struct EntityFollowAnimation {
  Entity Target;
  float Speed = 0; // units a second
};

// Makes an effect grow.
struct AnimationScaleData {
  bool Enable = false;
  float ScaleMultiple = 0; // the effect grows to its scale multiplied by this
  float UseTime = 0;       // duration in seconds
};

struct EntityScaleAnimation {
  float OriginScale = 0;
  float ScaleMultiple = 0; // the effect grows from 0 to OriginScale * ScaleMultiple
  float MaxTime = 0;       // duration in seconds
  float Timer = 0;         // seconds since the start
};

// Stretches a beam from StartPos to its target.
struct AnimationStretchData {
  bool Enable = false;
  Entity TargetEntity; // TargetPos is used if this entity doesn't exist
  vec3 TargetPos{0};
  vec3 StartPos{0};
  float Time = 0;  // seconds until the beam reaches the target
  float Width = 0; // length after which the beam's texture repeats
};

struct EntityStretchAnimation {
  Entity TargetEntity; // TargetPos is used if this entity doesn't exist
  vec3 TargetPos{0};
  vec3 StartPos{0};
  float NeedTime = 0;  // duration in seconds
  float Width = 0;     // length after which the texture repeats
  float CurTime = 0;   // seconds since the start
  float AddedDist = 0; // distance of the beam's centre from StartPos
};

// Swings an effect around a point.
struct AnimationRotateData {
  bool Enable = false;
  float Speed = 0;               // degrees a second
  float Radius = 0;              // distance from that point
  bool WithMonsterPause = false; // stops while the monsters are paused
};

struct AnimationRotateComponent {
  float Speed = 0;               // degrees a second
  float Radius = 0;              // distance from the point around which the entity swings
  bool WithMonsterPause = false; // stops while the monsters are paused
};

struct EntityRotateAnimation {
  vec3 Speed{0}; // degrees a second about each axis
};

// ---- damage numbers: a moving entity with one child entity per glyph

struct DamageNumberProperties {
  float lifeTime = 0; // seconds
  vec3 flyDir{0};     // direction in which the number rises
  float flySpeed = 0;
  float toScale = 0;  // scale to which the number grows while it rises
  float MoveTime = 0; // age in seconds
  bool Init = false;  // set in the number's first frame, when its position has been chosen
  vec3 Velocity{0};
  float ScaleTime = 0;   // seconds for which the number has been growing
  vec2 DisplayOffset{0}; // moves the number to a spot where it can be read
  bool Hidden = false;
};

struct DamageNumberChildTag {}; // marks one glyph of a damage number

} // namespace Combat
