// Components by which the simulation controls its views: the kind of view, events, and values for tint, scale and
// animation. "Hybrid" in a name means that it connects entities with their views.
#pragma once

#include "engine/base/types.h"
#include "engine/ecs/world.h"

namespace Combat {
using namespace engine;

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

// Requests a view. Removed when the view has been created.
struct HybridLinkTag {
  int Id = 0;  // row of "Resource"; for a hero of "Character", for the map of "MapList"
  int Id2 = 0; // the hero's gun, or the map's scene
  HybridType Type{};
  float Scale = 0;
  float Outline = 0;
  int Tile = 0; // glyph of a damage number
  vec4 Color{0};
  int FpsStart = 0;        // above 0: first picture of the animation
  bool AllowAlpha = false; // drawn nearly transparent if the player has chosen so for effects
  bool IsLocal = false;
};

enum class EHybridEvent : int {
  CreateMonsterHud,
  MonsterEnterAtk,
  MonsterExitAtk,
  ChangeGun,   // Param1 gun
  Shoot,       // Param1 recoil
  Active,      // Param1 = 1: shown
  StartReload, // Param1 seconds
  StopReload,
  Dead,
  UpdateClip,
  UpdateHp,        // current, maximum, extra
  UpdateViewRange, // Param1 range, Param2 factor
  ViewRangeColor,
  Blind,
  SetGlobalLight, // colour
  ResetGlobalLight,
  PlayMasterRim,
  PlayShoot,
  PlayShoot2,
  Fall, // Param1 = 1: the hero lies on the ground, else he gets up
  Sunrise
};

// List item: an event for the entity's view.
struct HybridEvent {
  EHybridEvent Event{};
  float Param1 = 0, Param2 = 0, Param3 = 0, Param4 = 0;
};

// ---- materials; a value is sent to the view when it differs from its _Prev

struct MatCommon {
  bool InLeft = false;
  float FpsFactor = 0; // speed of the animation, 0 holds it
  float FpsFactor_Prev = 0;
  float ScaleY = 0; // above 0: length of the effect
};

struct MatBlend {
  vec4 Color{0};
  float Value = 0;
  vec4 Color_Prev{0};
  float Value_Prev = 0;
};

struct MatProgressFill {
  float Value = 0;
  float Value_Prev = 0;
};

struct MatOffsetTile {
  vec2 Offset{0};
  vec2 Tile{0};
  vec2 Offset_Prev{0};
  vec2 Tile_Prev{0};
};

// ---- effects

struct EffectProperties {
  int ResourceId = 0;
  uint32_t Uid = 0;
};

// The effect ends with this creature.
struct EffectLinkTag {
  Entity Link;
};

// Enabled for effects with a limited lifetime.
struct EffectDelayDestroy {
  float DelayDestroy = 0;
  float AliveTime = 0;
};

struct EffectAutoForward {}; // flips with its parent's direction

// List item: a child effect of this entity to remove. The list is enabled while it has items.
struct DestroyEffectChild {
  uint32_t Uid = 0;
  int MissedFrames = 0; // number of frames in which the effect was not found
};

// ---- animations of effects: a ...Data struct in the request, and the component created from it

struct AnimationFollowData {
  bool Enable = false;
  Entity FollowEntity;
  float FollowSpeed = 0;
};

struct EntityFollowAnimation {
  Entity Target;
  float Speed = 0;
};

struct AnimationScaleData {
  bool Enable = false;
  float ScaleMultiple = 0;
  float UseTime = 0;
};

struct EntityScaleAnimation {
  float OriginScale = 0;
  float ScaleMultiple = 0;
  float MaxTime = 0;
  float Timer = 0;
};

struct AnimationStretchData {
  bool Enable = false;
  Entity TargetEntity;
  vec3 TargetPos{0};
  vec3 StartPos{0};
  float Time = 0;
  float Width = 0;
};

struct EntityStretchAnimation {
  Entity TargetEntity; // TargetPos is used if this entity doesn't exist
  vec3 TargetPos{0};
  vec3 StartPos{0};
  float NeedTime = 0;
  float Width = 0; // length after which the texture repeats
  float CurTime = 0;
  float AddedDist = 0;
};

struct AnimationRotateData {
  bool Enable = false;
  float Speed = 0;
  float Radius = 0;
  bool WithMonsterPause = false;
};

struct AnimationRotateComponent {
  float Speed = 0; // degrees a second
  float Radius = 0;
  bool WithMonsterPause = false;
};

struct EntityRotateAnimation {
  vec3 Speed{0}; // degrees a second about each axis
};

// ---- damage numbers: a moving entity with one child entity per glyph

struct DamageNumberProperties {
  float lifeTime = 0;
  vec3 flyDir{0};
  float flySpeed = 0;
  float toScale = 0;
  float MoveTime = 0;
  bool Init = false;
  vec3 Velocity{0};
  float ScaleTime = 0;
  vec2 DisplayOffset{0}; // moves the number to a spot where it can be read
  bool Hidden = false;
};

struct DamageNumberChildTag {};

} // namespace Combat
